#include "product/editor/OmbrellEffectWithEditor.h"

#include "gui/controls/MContainer.h"

void OmbrellEffectWithEditor::CreateEditor(MControl* parent) { m_panel = &parent->AddClient<MContainer>("Equalizer"); }

void OmbrellEffectWithEditor::DestroyEditor(MControl*) { m_panel = nullptr; }
