#include "graphs/curves/MEnvelopeEditor.h"

#include "widgets/buttons/buttonRows.h"

MEnvelopeEditor::MEnvelopeEditor(const MString& name, const MString& caption, MEnvelope& envelope, MSynchronizer* lock,
                                 const MSameState& same)
    : MWindow(nullptr, name, caption), m_same(same), m_view(*this, "graph", &envelope, lock) {
  SetCaptionType(MCaptionType::Normal);
  SetCaptionButtons(MCaptionHelp);
  SaveOnlyPlacement();
  {
    const MLockGuard guard(lock);
    m_backup = envelope;
  }
  // The button alone takes the changes back: a window is also cancelled when the user turns to the host.
  MButton& cancel = *MOkCancelButtons::Create(*this).cancel;
  cancel.modalValue = MModalValue::None;
  cancel.clickEvent.Connect(this, [this] { OnCancel(); });
}

void MEnvelopeEditor::OnCancel() {
  {
    const MLockGuard guard(m_view.graph.lock);
    if (m_same) *m_view.graph.envelope = m_backup;
  }
  Close(MModalValue::Cancel);
}
