// Chooses which part of an axis a graph shows: a scroll bar that moves the view, and buttons that zoom it.
//
//   auto& zoomer = editor.Add<MZoomer>("ZoomerX", MOrientation::Horizontal, MZoomerOptions{.minimalPage = 1e-8});
//   zoomer.Bind(&m_viewFrom, &m_viewTo, &editor);
//
// With `notify`, an operation posts the changeEvent and repaints the linked control.
#pragma once

#include "gui/controls/MControl.h"
#include "widgets/MOrientation.h"
#include "widgets/MWeakControl.h"

class MButton;
class MScrollBar;

enum MZoomerButtons : uint8_t {
  MZoomerNoButtons = 0,
  MZoomerZoomIn = 1,
  MZoomerZoomOut = 2,
  MZoomerZoomDefault = 4,
  MZoomerAllButtons = 7,
};

struct MZoomerOptions {
  double min = 0;
  double max = 1;
  double minimalPage = 0.1;  // the least that can be shown
  uint8_t buttons = MZoomerAllButtons;
};

class MZoomer : public MControl {
 public:
  // It starts with all of the range in view.
  MZoomer(MControl* parent, const MString& name, MOrientation orientation, const MZoomerOptions& options = {});
  // Without bar and buttons, which LoadFromXML adds.
  MZoomer(MControl* parent, const MString& name);

  // From the next update on, the variables get the two ends of the view. They must outlive the zoomer. Any of the three
  // may be null.
  void Bind(double* viewStart, double* viewEnd, MControl* linkedControl);

  double GetMinimum() const { return m_min; }
  double GetMaximum() const { return m_max; }
  double GetViewPosition() const { return m_position; }
  double GetViewSize() const { return m_page; }
  MScrollBar* GetScrollBar() const { return m_bar; }

  // These keep the middle of the view in its place.
  void ZoomIn(bool notify);
  void ZoomOut(bool notify);
  void SetZoom(double fractionOfRange, bool notify);
  // These keep x in its place.
  void ZoomInAt(double x, bool notify);
  void ZoomOutAt(double x, bool notify);
  // Shows everything.
  void ZoomDefault(bool notify);

  void SetViewPosition(double position, bool notify);
  void SetViewSize(double page, bool notify);
  void SetRange(double min, double max, double position, double page, bool notify);

  // Limits the view to the range, and passes it on to the bar, the buttons and the variables.
  void Update(bool notify);

  void LoadFromXML(MXMLItem& element) override;
  void FillHelp(MXMLItem& help) override;
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;

 private:
  void AddParts(MOrientation orientation, uint8_t buttons);
  MButton* AddSideButton(const MString& buttonName, MStdIcon icon, void (MZoomer::*zoom)(bool));
  void SetView(double position, double page, bool notify);
  void UpdateScrollBar();
  void OnScroll();

  double m_min = 0;
  double m_max = 1;
  double m_minimalPage = MZoomerOptions().minimalPage;
  double m_position = 0;
  double m_page = 1;

  double* m_boundStart = nullptr;
  double* m_boundEnd = nullptr;
  MWeakControl m_linkedControl;

  // Each may be missing.
  MScrollBar* m_bar = nullptr;
  MButton* m_zoomInButton = nullptr;
  MButton* m_zoomOutButton = nullptr;
  MButton* m_defaultButton = nullptr;
};
