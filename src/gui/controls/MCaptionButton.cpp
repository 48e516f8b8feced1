#include "gui/controls/MCaptionButton.h"

#include "core/text/Translate.h"
#include "gui/xml/attributes.h"

void MCaptionButton::Save(MXMLItem& state) const {
  if (switchable) state.SetAttributeInt(name, IsOn());
}

void MCaptionButton::Load(MXMLItem& state) {
  if (switchable) SetOn(FindIntAttribute(state, name).value_or(IsOn()));
}

MCaptionButtonEnable::MCaptionButtonEnable(MValueRef<bool> variable, MControl* target)
    : MCaptionButton("Enable", MStdIcon::Enable, Switch, variable), m_target(target) {
  infoText = Translate("<name><img icon=enable> button</name> enables or disables everything in this panel.");
  UpdateTarget();
}

void MCaptionButtonEnable::SetOn(bool on) {
  MCaptionButton::SetOn(on);
  UpdateTarget();
}

void MCaptionButtonEnable::UpdateTarget() {
  if (m_target) m_target->SetChildrenEnabled(IsOn());
}
