// The base of the controls that show a content: labels, buttons, check boxes. It takes its size from the content and
// paints it.
#pragma once

#include "gui/content/MContentDataRef.h"
#include "gui/controls/MControl.h"

class MControlContent : public MControl {
 public:
  MControlContent(MControl* parent, const MString& name, MContentDataRef content = {});

  // Replaces the content and repaints. The control keeps its size.
  void SetContent(MContentDataRef content);
  // The same without repainting.
  void AssignContent(MContentDataRef content);
  // What is shown at present.
  virtual MContentDataRef GetContent() const;

  void LoadFromXML(MXMLItem& element) override;
  MSize GetMinimalContentSize() override;
  int32_t ComputePlasticSize(MPlasticGiven given, int32_t extent) override;
  void DrawBackground(MDrawer& drawer) override;
  void Paint(MDrawer& drawer) override;

 protected:
  // Called with a handle of the control that has just been given another content.
  virtual void OnContentChange(MContentDataRef& content);

  MContentDataRef m_content;
};
