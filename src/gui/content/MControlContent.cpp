#include "gui/content/MControlContent.h"

MControlContent::MControlContent(MControl* parentControl, const MString& controlName, MContentDataRef content)
    : MControl(parentControl, controlName), m_content(std::move(content)) {}

void MControlContent::SetContent(MContentDataRef content) {
  AssignContent(std::move(content));
  Invalidate();
}

void MControlContent::AssignContent(MContentDataRef content) {
  m_content = std::move(content);
  OnContentChange(m_content);
}

MContentDataRef MControlContent::GetContent() const { return m_content; }

void MControlContent::OnContentChange(MContentDataRef&) {}

void MControlContent::LoadFromXML(MXMLItem& element) {
  MControl::LoadFromXML(element);
  m_content.LoadFromXML(element);
}

// The handle that these three hold keeps the content as it is, whatever is assigned meanwhile.

MSize MControlContent::GetMinimalContentSize() {
  const MContentDataRef content = GetContent();
  const MMeasureDrawer drawer(*this);
  if (flags.plastic) return {content->GetMinimalWidth(*drawer), content->GetHeight(*drawer)};
  return content->GetMinimalSize(*drawer);
}

int32_t MControlContent::ComputePlasticSize(MPlasticGiven given, int32_t extent) {
  const MContentDataRef content = GetContent();
  const MMeasureDrawer drawer(*this);
  return given == MPlasticGiven::Height ? content->GetWidthForHeight(*drawer, extent)
                                        : content->GetHeightForWidth(*drawer, extent);
}

void MControlContent::Paint(MDrawer& drawer) {
  const MContentDataRef content = GetContent();
  content->Draw(drawer, GetContentRect());
}

void MControlContent::DrawBackground(MDrawer& drawer) {
  if (!flags.temporaryInversion) return MControl::DrawBackground(drawer);
  const MColor inverted = drawer.GetColor(MStdColor::Shape).Inverted().Faded(drawer.GetStateMetric());
  drawer.FillRectangle(GetOwnRect(), inverted, MColorOp::Alphablend);
}
