/*
 * Ties the events of the curve editors to automation adapters, so that edits are sent as parameter
 * changes. The part that an adapter stands for decides which events it listens to and how an
 * item's number becomes a parameter's index. The adapter is also the key of its connections, by
 * which Reconnect finds and replaces an old one.
 */
#include "plugin/editor/curveAutomation.h"

#include "graphs/curves/MADSREditor.h"
#include "graphs/curves/MSignalGeneratorEditor.h"
#include "plugin/automation/ParameterSignalGenerator.h"

namespace {

using Item = MOnItemParams<int32_t>;

constexpr int32_t kGeneratorSettings = 10;  // stand in front of the harmonics

// Drops whatever this adapter had on the event, so an event can carry one handler per adapter.
template <class Params, class Handler>
void Reconnect(MEvent<Params>& event, AutomationAdapter& adapter, Handler handler) {
  event.Disconnect(&adapter);
  event.Connect(&adapter, std::move(handler));
}

void Connect(MSignalGeneratorEditor& editor, ParameterSignalGenerator& adapter) {
  const auto sendsAll = [&](MEvent<MOnNotifyParams>& event) {
    Reconnect(event, adapter, [&adapter] { adapter.SendAllAutomation(); });
  };
  // Item k is parameter first + stride * k. Not all harmonics are parameters.
  const auto sendsItem = [&](MEvent<Item>& event, int32_t first, int32_t stride) {
    // `first` and `stride` are copied, as the handler outlives this call. With 10 and 2, item 3 is
    // parameter 16; an adapter with 16 parameters ends at 15 and sends nothing.
    Reconnect(event, adapter, [=, &adapter](Item* changed) {
      const int32_t index = first + stride * changed->item;
      if (index < adapter.parameterCount) adapter.SendAutomation(index);
    });
  };
  switch (adapter.GetPart()) {
    case ParameterSignalGenerator::Main: return sendsAll(editor.valuesChanged);
    case ParameterSignalGenerator::StepValues: return sendsItem(editor.stepChanged, 0, 1);
    case ParameterSignalGenerator::StepTypes:
      return Reconnect(editor.stepTypeChanged, adapter, [&adapter](Item* step) {
        adapter.SendAutomationValueWithChange(step->item, adapter.GetParameter(step->item));
      });
    case ParameterSignalGenerator::Transformations:
      sendsAll(editor.transformChanged);
      return Reconnect(editor.phaseChanged, adapter, [&adapter] { adapter.SendAutomation(0); });
    // The two kinds of value alternate: item 3 has parameters 6 and 7.
    case ParameterSignalGenerator::ShapeHarmonics:
      sendsItem(editor.shapeHarmonicChanged, 0, 2);
      return sendsItem(editor.shapeHarmonicPhaseChanged, 1, 2);
    default:
      // The event doesn't say which setting has changed, so the whole block is sent.
      Reconnect(editor.harmonicsGeneratorChanged, adapter, [&adapter] {
        for (int32_t i = 0; i < kGeneratorSettings; ++i) adapter.SendAutomation(i);
      });
      sendsItem(editor.harmonicMagnitudeChanged, kGeneratorSettings, 2);
      return sendsItem(editor.harmonicPhaseChanged, kGeneratorSettings + 1, 2);
  }
}

}  // namespace

void ConnectEditor(MSignalGeneratorEditor& editor, std::span<ParameterSignalGenerator* const> adapters) {
  for (ParameterSignalGenerator* adapter : adapters) {
    if (adapter) Connect(editor, *adapter);
  }
}

void ConnectEditor(MADSREditor& editor, AutomationAdapter& adapter) {
  Reconnect(editor.changeEvent, adapter, [&adapter] { adapter.SendAllAutomation(); });
}
