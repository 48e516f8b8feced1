/*
 * Walks an effect's parameter lists and adds an adapter to the plug-in for each entry that hosts
 * can set. Plain records become EffectParameterAdapters, which pass changes on to the effect and
 * its editor under the effect's own number. Special objects such as envelopes get the adapter
 * class that suits their type, or are adapters already. Permanent lists go first and temporary
 * ones behind them, and the order of adding is the order in the plug-in's list.
 */
#include "plugin/automation/BuildEffectParameters.h"

#include <memory>

#include "core/text/words.h"
#include "dsp/curves/MEnvelopeGraphModel.h"
#include "plugin/MAudioPlugin.h"
#include "plugin/automation/MPluginParameterAdapter.h"
#include "plugin/automation/ParameterADSR.h"
#include "plugin/automation/ParameterEnvelope.h"
#include "plugin/automation/ParameterSignalGenerator.h"
#include "plugin/effect/MPlugin.h"

namespace {

// The effect hears of changes, and its editor shows them.
class EffectParameterAdapter final : public MPluginParameterAdapter {
 public:
  EffectParameterAdapter(MAudioPlugin& plugin, MPlugin& effect, MPluginParameter& record, int32_t index)
      : MPluginParameterAdapter(plugin, record, {}, record.orderKey), m_effect(effect), m_index(index) {}

  // The base class stores the value first, so the effect finds it when it is told. With `noNotify`
  // the effect hears nothing here, and the caller has to call Actualise.
  void SetParameter(int32_t i, double value, bool noNotify) override {
    MPluginParameterAdapter::SetParameter(i, value, noNotify);
    if (noNotify) return;
    m_effect.ParameterChanged(m_index);
    // The release store makes the new value visible to a thread that reads this flag with acquire.
    if (parameter.needsActualise) m_effect.parameterBlock.actualisePending.store(true, std::memory_order_release);
    owner->NeedUpdateEditor(this);
  }
  void UpdateEditor() override {
    MEditorLink* const editor = owner->editor;
    if (!editor) return;
    // A group's switch can change what the editor has to show, so a new layout is made instead of
    // one control being redrawn.
    if (parameter.kind == MPluginParameter::Group) {
      editor->Relayout();
    } else {
      editor->UpdateParameter(m_index);
    }
  }
  void Randomize(double amount) override { parameter.Randomize(amount); }

 private:
  MPlugin& m_effect;
  const int32_t m_index;  // the effect's number for the parameter
};

// Whether the parameter has a value that hosts can set.
bool HasValue(const MPluginParameter& parameter) {
  switch (parameter.kind) {
    case MPluginParameter::Button:
    case MPluginParameter::None:
    case MPluginParameter::Text: return false;
    case MPluginParameter::Continuous:
    case MPluginParameter::Integer:
    case MPluginParameter::List:
    case MPluginParameter::Switch: return true;
    // A group without a switch of its own is only a heading, and gets no adapter.
    case MPluginParameter::Group: return parameter.group.enabled;
  }
  // Reached only by a value outside the enumeration, since each case above returns.
  throw MException("", "Invalid plugin parameter type.", MExceptionGeneral);
}

// Takes the parameters of one list after the other.
class Publisher {
 public:
  Publisher(MAudioPlugin& plugin, MPlugin& effect, bool isTemporary)
      : m_plugin(plugin), m_effect(effect), m_isTemporary(isTemporary) {}

  void Add(const MList<MPluginParameter*>& parameters, int32_t firstIndex) {
    MString group;
    for (int32_t i = 0; i < parameters.Count(); ++i) {
      MPluginParameter& parameter = *parameters[i];
      // This comes before the check for automation, so a parameter that hosts don't see still ends
      // the group.
      if (parameter.endsGroup) group.Clear();
      if (!parameter.isAutomated) continue;
      // The name is taken before HasValue is asked: a group without a switch still appears in the
      // paths of the parameters behind it.
      if (parameter.kind == MPluginParameter::Group) group = parameter.name;
      if (!HasValue(parameter)) continue;
      // Skipped parameters count in i, which keeps the number equal to the effect's own. With
      // firstIndex 12, the fourth entry is 15 even if the three before it got no adapter.
      auto adapter = std::make_unique<EffectParameterAdapter>(m_plugin, m_effect, parameter, firstIndex + i);
      adapter->pathText = JoinWithDash(parameter.section, group);
      adapter->isTemporary = m_isTemporary;
      m_plugin.AddAutomationAdapter(std::move(adapter));
    }
  }
  void Add(const MList<MPluginSpecialParameter*>& specials) {
    for (const MPluginSpecialParameter* special : specials) {
      // The type that the variant holds selects the AddObject overload; a new type in it needs an
      // overload here.
      std::visit([&](auto* object) { AddObject(*special, *object); }, special->object);
    }
  }

 private:
  void AddObject(const MPluginSpecialParameter& special, MSignalGenerator& generator) {
    using Part = ParameterSignalGenerator::Part;
    // Harmonics serves as the count here, so the parts numbered from it on are left out. The order
    // of that enumeration therefore matters.
    const int32_t count = special.hasHarmonics ? Part::kPartCount : Part::Harmonics;
    for (int32_t i = 0; i < count; ++i) {
      AddAdapter(special,
                 std::make_unique<ParameterSignalGenerator>(m_plugin, generator, static_cast<Part>(i), special.name));
    }
  }
  void AddObject(const MPluginSpecialParameter& special, MADSR& adsr) {
    AddAdapter(special, std::make_unique<ParameterADSR>(m_plugin, adsr, special.name));
  }
  void AddObject(const MPluginSpecialParameter& special, MEnvelope& envelope) {
    AddAdapter(special, std::make_unique<ParameterEnvelope>(m_plugin, envelope, special.name));
  }
  void AddObject(const MPluginSpecialParameter& special, MEnvelopeGraphModel& graph) {
    AutomationAdapter* adapter =
        AddAdapter(special, std::make_unique<ParameterEnvelope>(m_plugin, *graph.envelope, special.name));
    // Replaces the onSet that AddAdapter has given, and so has to tell the effect itself before it
    // raises the graph's own event. The graph is held by reference and must outlive the adapter.
    adapter->onSet = [&effect = m_effect, &graph] {
      effect.ParameterChanged(-1);
      graph.onChange.Raise({});
    };
  }
  void AddObject(const MPluginSpecialParameter&, AutomationAdapter& adapter) {
    adapter.owner = &m_plugin;
    // The object belongs to the effect's side and not to the plug-in, which must not delete it on
    // removal. Its path, order key and onSet stay as its owner has set them.
    adapter.deleteOnRemoval = false;
    adapter.isTemporary = m_isTemporary;
    m_plugin.AddAutomationAdapter(&adapter);
  }

  AutomationAdapter* AddAdapter(const MPluginSpecialParameter& special, std::unique_ptr<AutomationAdapter> adapter) {
    // The section goes in front of the path that the adapter's constructor has set.
    adapter->pathText = JoinWithDash(special.section, adapter->pathText);
    adapter->orderKey = special.orderKey;
    adapter->isTemporary = m_isTemporary;
    // A special object has no number among the effect's records, hence -1. This runs at once on
    // the thread that sets the value.
    adapter->onSet = [&effect = m_effect] { effect.ParameterChanged(-1); };
    return m_plugin.AddAutomationAdapter(std::move(adapter));
  }

  MAudioPlugin& m_plugin;
  MPlugin& m_effect;
  const bool m_isTemporary;
};

}  // namespace

void BuildEffectParameters(MAudioPlugin& plugin, MPlugin& effect, bool onlyTemporary) {
  // From here on the effect locks with the plug-in's processing lock. This also holds when only
  // the temporary parameters are published.
  effect.lockPointer = &plugin.processingLock;
  const MPluginParameterBlock& block = effect.parameterBlock;
  if (!onlyTemporary) {
    Publisher publisher(plugin, effect, false);
    publisher.Add(block.parameters, 0);
    publisher.Add(block.specials);
  }
  Publisher publisher(plugin, effect, true);
  // Temporary parameters are numbered on from the permanent ones: behind 12 of those, the first is
  // 12.
  publisher.Add(block.temporaryParameters, block.parameters.Count());
  publisher.Add(block.temporarySpecials);
}
