/*
 * Opens the modulation windows and carries the model's changes to them and to the button rows.
 * Each window has a fixed place in m_windows. Note gathers changes as bits in m_notes and posts
 * m_noted; FollowNotes then closes or updates the windows and raises one event for the rows.
 * Requests that carry data, such as an error text, travel through m_requested as functions
 * instead.
 */
#include "modulation/editor/MModulationEditor.h"

#include "modulation/editor/midi/ControllerEditor.h"
#include "modulation/editor/modulators/LFOEditor.h"
#include "modulation/editor/modulators/MModulatorButtons.h"
#include "modulation/editor/multiparameters/MActivePresetPanel.h"
#include "modulation/editor/multiparameters/MMultiParameterButtons.h"
#include "modulation/editor/multiparameters/MultiParameterEditor.h"
#include "widgets/dialogs/messages.h"

MModulationEditor::MModulationEditor(MAudioEffectPluginToAudioPluginAdapter& adapter, MControl& mainControl)
    : plugin(adapter), m_mainControl(mainControl) {
  m_noted.Connect(this, [this] { FollowNotes(); });
  m_requested.Connect(this, [](MOnItemParams<std::function<void()>>* request) { request->item(); });
  // Comes last, so that both events have their handlers before the model can call in.
  plugin.SetView(this);
}

MModulationEditor::~MModulationEditor() { plugin.SetView(nullptr); }

MValueControlKind MModulationEditor::GetValueControlKind() const { return ToValueControlKind(plugin.GetEditorMode()); }

// --- The rows

void MModulationEditor::CreateModulatorButtons(MControl& panel) {
  panel.DeleteChildren();
  panel.AddClient<MModulatorButtons>("Buttons", *this);
}

void MModulationEditor::CreateMultiParameterButtons(MControl& panel) {
  panel.DeleteChildren();
  panel.AddClient<MMultiParameterButtons>("Buttons", *this);
}

void MModulationEditor::CreateActivePresetPanel(MControl& panel) {
  panel.DeleteChildren();
  panel.AddClient<MActivePresetPanel>("ActivePreset", *this);
}

// --- The windows

int32_t MModulationEditor::WindowOf(MModulationKind kind, int32_t index) {
  // If kCount were 4, multiparameter 1 would get place 5 and the MIDI window place 8.
  return kind == MModulationKind::Modulator ? index : MModulation::kCount + index;
}

void MModulationEditor::OpenEditor(MModulationKind kind, int32_t index) {
  if (kind == MModulationKind::Modulator) {
    Open(WindowOf(kind, index), std::make_unique<LFOEditor>(*this, plugin.modulation.modulators[index]));
  } else {
    Open(WindowOf(kind, index),
         std::make_unique<MultiParameterEditor>(*this, plugin.modulation.multiParameters[index]));
  }
}

void MModulationEditor::OpenControllerEditor(int32_t controller, bool learn) {
  Open(kMIDIWindow, std::make_unique<ControllerEditor>(plugin, controller, learn));
}

void MModulationEditor::Open(int32_t place, std::unique_ptr<MModulationWindow> window) {
  // The old one writes down where it stood, and the new one opens there.
  if (m_windows[place]) m_windows[place]->HideWindow();
  m_windows[place] = std::move(window);
  // A close still noted for the former window would shut the new one at the next FollowNotes.
  m_notes &= ~(kClose << place);
  // The window is not destroyed inside its own event: this leaves a note, and FollowNotes destroys
  // it later.
  m_windows[place]->closeEvent.Connect(this, [this, place] { Note(kClose << place); });
  m_windows[place]->SetOwner(&m_mainControl);
  m_windows[place]->OpenWindow();
  if (m_windows[place]) m_windows[place]->Activate();
}

// --- What the model says

void MModulationEditor::OpenMIDISettings(int32_t controller, bool learn) {
  m_requested.Post(&g_EventProcessor, {nullptr, this, [=, this] { OpenControllerEditor(controller, learn); }});
}

void MModulationEditor::ShowError(const MString& message) {
  // The function holds its own copy of the message, as the caller's may be gone when it runs.
  m_requested.Post(&g_EventProcessor, {nullptr, this, [=, this] { ShowErrorMessage(message, &m_mainControl); }});
}

void MModulationEditor::Note(uint32_t note) {
  // Only a note that finds no others waiting posts, so a burst of changes costs one event.
  if (m_notes.fetch_or(note) == 0) m_noted.Post(&g_EventProcessor, {nullptr, this});
}

void MModulationEditor::FollowNotes() {
  // Reads and clears in one step: a note that arrives after this finds 0 and posts again.
  const uint32_t notes = m_notes.exchange(0);
  for (int32_t place = 0; place < kWindowCount; ++place) {
    auto& window = m_windows[place];
    if (!window) continue;
    // The strongest note wins: a window about to close is not refreshed, and a Refresh makes
    // Actualise needless.
    if (notes & kClose << place) {
      window->HideWindow();
      window.reset();
    } else if (notes & (kCaptions | kReplaced << place)) {
      window->Refresh();
    } else if (notes & kChanged << place) {
      window->Actualise();
    }
  }
  (notes & kCaptions ? captionsEvent : valuesEvent).Raise({nullptr, this});
}
