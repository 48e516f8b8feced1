/*
 * Passes the calls that reach the effect on to its MOmbrellEditor, and does nothing with them
 * while m_editor is null, before CreateEditor and after DestroyEditor.
 */
#include "product/editor/OmbrellEffectWithEditor.h"

#include "product/editor/MOmbrellEditor.h"

void OmbrellEffectWithEditor::CreateEditor(MControl* parent) {
  {
    // A host may open the editor before it starts processing.
    const MLockGuard guard(lockPointer);
    // Has to be done before the controls are made, because the cut lines lock through it in their
    // constructors.
    if (equalizer.lock != lockPointer) equalizer.lock = lockPointer;
  }
  m_editor = &parent->AddClient<MOmbrellEditor>("Equalizer", *this);
}

void OmbrellEffectWithEditor::DestroyEditor(MControl*) { m_editor = nullptr; }

void OmbrellEffectWithEditor::SetEditorOpened(bool opened) {
  if (!m_editor) return;
  opened ? m_editor->Actualise() : m_editor->OnHostClosed();
}

void OmbrellEffectWithEditor::ProcessUpdate() {
  if (m_editor) m_editor->OnTick();
}

void OmbrellEffectWithEditor::InitProcessingGUI() {
  if (m_editor) m_editor->Actualise();
}
