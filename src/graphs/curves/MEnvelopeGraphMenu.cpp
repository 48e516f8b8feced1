/*
 * Builds the context menu of an envelope graph and carries out what is chosen in it. The
 * constructor keeps those clicked points that still exist and adds the rows and panels that suit
 * them. Most controls act while the menu is open, through ChangePoints for points and
 * ChangeSetting for the envelope; inserting and clearing points instead come back as modal
 * results, which ExecuteMenu acts on after closing. The editor may be deleted during any modal
 * call, so m_editorAlive is tested before the graph or the editor is used again.
 */
#include "graphs/curves/MEnvelopeGraphMenu.h"

#include "core/ShieldEntry.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "graphs/MGraphEditor.h"
#include "graphs/curves/MEnvelopeGraph.h"
#include "graphs/curves/MStepSequencerEditor.h"
#include "graphs/curves/curvePictures.h"
#include "gui/controls/MPanel.h"
#include "gui/layouts/layouts.h"
#include "widgets/buttons/MButtonWithInfo.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/buttons/buttonRows.h"
#include "widgets/menus/MMenu.h"
#include "widgets/tabs/MSelector.h"

namespace {

// The menu offers fewer units than an envelope may hold: a count of 40 stays in force, but no
// entry is marked for it.
constexpr int32_t kMostUnitsOffered = 16;

MString GetMenuCaption(int32_t listed, int32_t all) {
  // Tested first, so the only point of an envelope counts as all of them, while one of five gets
  // the caption for a single point.
  if (listed == all) return Translate("Properties of all points");
  if (listed == 1) return Translate("Point properties");
  return Format(Translate("Properties of {0} points"), listed);
}

MButton& AddCommand(MLayout& row, const char* name, const char* title, const char* info, MStdIcon icon,
                    MButton::Handler onClick = {}) {
  // Without a handler the button is finished by the caller, which sets a modal value or connects
  // to the click event of the returned button.
  return row.Add<MButtonWithInfo>(name, Translate(title), Translate(info), icon, std::move(onClick));
}

MPanel& AddPanel(MControl& window, const char* name) {
  // The name doubles as the key of the translated caption.
  auto& panel = window.AddLayout<MLayoutTop>().Add<MPanel>(name, MPanel::Framed);
  panel.SetCaption(Translate(name));
  return panel;
}

}  // namespace

MEnvelopeGraphMenu::MEnvelopeGraphMenu(MGraphEditor& editor, MEnvelopeGraph& graph, MPoint position,
                                       const MEnvelopeGraphModel::PointList& points, bool showInsert)
    : MWindowMenu("EnvelopeMenu"), m_editor(editor), m_editorAlive(editor), m_graph(graph), m_position(position) {
  Point first;
  bool allLocked = true;
  int32_t count;
  {
    const MLockGuard guard(graph.lock);
    count = graph.envelope->points.Count();
    for (Point* point : points) {
      // The menu opens some time after the click, so a point may have been deleted since. It must
      // be looked up before anything is read through the pointer.
      if (graph.IndexOf(point) < 0) continue;
      // A copy, because the panels below take their initial values from it after the lock is
      // released.
      if (m_points.IsEmpty()) first = *point;
      m_points.Append(point);
      // One unlocked point is enough to clear the box: locked, unlocked, locked gives false.
      allLocked &= point->Has(Point::Locked);
    }
  }
  ShareStyle(&editor);
  SetCaption(GetMenuCaption(m_points.Count(), count));
  SetControlType(MControlType::Window);
  MOkCancelButtons::Create(*this, MOkCancelButtons::OkOnly);

  auto& modes = AddLayout<MLayoutTop>();
  AddBox(modes, "DrawingMode", "Drawing mode",
         "Drawing mode hides smoothing and curvatures and lets you draw the shape.",
         ReadSetting(&MEnvelope::drawingMode), [this](bool on) { ChangeSetting(&MEnvelope::drawingMode, on); });
  AddFlagBox(modes, "Locked", "Locked", "Locked points cannot be moved or changed.", allLocked, Point::Locked);

  auto& snapping = AddLayout<MLayoutTop>();
  const MEnvelopeGraph::View view = graph.GetView(editor);
  // Snapping is offered only for an axis that has grid lines.
  if (!view.gridX.IsEmpty()) {
    AddSnapBox(snapping, "SnaptogridX", "Snap to grid X", &MEnvelope::snapToGridX, &MEnvelope::overrideUnitsX);
  }
  if (!view.gridY.IsEmpty()) {
    AddSnapBox(snapping, "SnaptogridY", "Snap to grid Y", &MEnvelope::snapToGridY, &MEnvelope::overrideUnitsY);
  }
  AddEnvelopeCommands(showInsert, count < graph.maxPointCount);

  // What follows works on points, so a menu without any ends here.
  if (m_points.IsEmpty()) {
    AddLayout<MLayoutOccupyBorder>(0, 2, 0, 0);
    return;
  }
  AddPointCommands(count > graph.minPointCount);
  AddCurvaturePanel(first);
  AddSmoothingPanel(first);
}

void MEnvelopeGraphMenu::AddBox(MLayout& row, const char* boxName, const char* title, const char* info, bool checked,
                                std::function<void(bool)> onChange) {
  auto& box = row.Add<MCheckBoxWithInfo>(boxName, Translate(title), Translate(info), checked);
  // The handler takes its own copy of onChange, because the parameter ends with this call.
  box.changeEvent.Connect(&m_editor, [&box, onChange] { onChange(box.IsChecked()); });
}

void MEnvelopeGraphMenu::AddFlagBox(MLayout& row, const char* boxName, const char* title, const char* info,
                                    bool checked, Point::Flag flag) {
  // Sets the flag to the state of the box instead of toggling it, so points that differed before
  // are all alike afterwards.
  AddBox(row, boxName, title, info, checked,
         [this, flag](bool on) { ChangePoints([=](Point& point) { point.Set(flag, on); }); });
}

void MEnvelopeGraphMenu::AddSnapBox(MLayout& row, const char* boxName, const char* title, bool MEnvelope::*snaps,
                                    int32_t MEnvelope::*units) {
  AddBox(row, boxName, title, "In snap to grid mode most operations are moved to the nearest grid.", ReadSetting(snaps),
         [this, snaps](bool on) { ChangeSetting(snaps, on); });
  // AddBox returns nothing, so the new box is fetched as the last child. This must follow the call
  // directly, before another control is added.
  MControl& box = *children[children.Count() - 1];
  box.AddLayout<MLayoutRight>()
      .Add<MButton>("Menu", MStdIcon::Process, [this, units] { OnUnitsMenu(units); })
      .SetHelpText(Translate("<name><img icon=process> button</name> lets you choose the distance of the grid lines."));
}

void MEnvelopeGraphMenu::AddEnvelopeCommands(bool showInsert, bool hasRoom) {
  auto& row = AddLayout<MLayoutTop>();
  if (showInsert) {
    auto& insert = AddCommand(row, "Insert", "Insert point", "Creates a point at mouse position.", MStdIcon::Pencil);
    // There is no click handler: the result ends the menu, and ExecuteMenu then inserts the point
    // at the place of the click.
    insert.modalValue = ResultInsertPoint;
    insert.SetEnabled(hasRoom);
  }
  AddCommand(row, "StepSequencer", "Step sequencer", "Generates the envelope from step sequencer.", MStdIcon::Process,
             [this] { OnStepSequencer(); });
}

void MEnvelopeGraphMenu::AddPointCommands(bool canClear) {
  auto& row = AddLayout<MLayoutTop>();
  // With two points there is none in between that could be spaced out.
  if (m_points.Count() > 2) {
    AddCommand(row, "Distribute", "Distribute points", "Makes all points equally spaced.", MStdIcon::Process)
        .clickEvent.Connect(&m_editor, [this] { m_graph.Distribute(m_points); });
  }
  AddCommand(row, "Randomize", "Randomize", "Modifies Y coordinates slightly.", MStdIcon::Process)
      .clickEvent.Connect(&m_editor, [this] { m_graph.Randomize(m_points); });
  auto& clear = AddCommand(row, "Clear", "Clear points", "Deletes all points.", MStdIcon::Delete);
  // Also left to ExecuteMenu, so that the points are not deleted while other controls of the open
  // menu still work on m_points.
  clear.modalValue = ResultClearPoints;
  clear.SetEnabled(canClear);
}

void MEnvelopeGraphMenu::AddCurvaturePanel(const Point& first) {
  MPanel& panel = AddPanel(*this, "Curvature");
  auto& types = panel.AddLayout<MLayoutTop>().Add<MSelector>("Value");
  // The items are added in the order of the enumeration, so an item's index is also the number of
  // its type. The casts below, in both directions, depend on that.
  for (size_t i = 0; i < IdentifiersOf(MEnvelopePointType{}).size(); ++i) {
    const auto type = static_cast<MEnvelopePointType>(i);
    // The bitmap is owned by m_typeIcons; the item is given a plain pointer to it.
    const MBitmap* icon = m_typeIcons.emplace_back(MakeSegmentIcon(type, m_editor)).get();
    types.AddItem(
        MContentDataRef(EnumToString(type), icon, MImagePlace::Above).WithTextFlags(MContentDataRef::kCentered));
  }
  types.SetHelpText(
      Translate("<name>Curvature</name> defines the shape of the line that follows each of the selected points."));
  types.SetSelection(static_cast<int32_t>(first.type));
  // Connected after the first selection is made, so that merely showing the first point's type
  // can't write it to the others.
  types.changeEvent.Connect(this, [this, &types] {
    ChangePoints([&](Point& point) { point.type = static_cast<MEnvelopePointType>(types.GetSelection()); });
  });
  AddCommand(panel.AddLayout<MLayoutTop>(), "Clear", "Clear curvature",
             "Makes the curvature default value, thus straight line.", MStdIcon::Delete,
             [this] { ChangePoints([](Point& point) { point.cx = point.c = 0; }); });
}

void MEnvelopeGraphMenu::AddSmoothingPanel(const Point& first) {
  using Smoothing = MEnvelopeSmoothingType;
  MPanel& panel = AddPanel(*this, "Smoothing");
  auto& row = panel.AddLayout<MLayoutTop>();
  AddFlagBox(row, "LockSides", "Lock sides", "If enabled smoothing factor will be equal on both sides.",
             first.Has(Point::LockSides), Point::LockSides);
  AddFlagBox(row, "Proportional", "Proportional",
             "If enabled the smoothing area size will be defined by the smaller side.", first.Has(Point::Proportional),
             Point::Proportional);
  // Any type but Mode1 shows as ticked. A click then writes Mode2 or Mode1 to all listed points.
  AddBox(panel.AddLayout<MLayoutTop>(), "FasterSmoothness", "Faster smoothing",
         "Enables slightly faster algorithm, which can however often cause unnecessary curving.",
         first.smoothingType != Smoothing::Mode1, [this](bool on) {
           ChangePoints([on](Point& point) { point.smoothingType = on ? Smoothing::Mode2 : Smoothing::Mode1; });
         });
  AddCommand(panel.AddLayout<MLayoutTop>(), "Clear", "Clear smoothing",
             "Makes the smoothing length zero, thus disabled.", MStdIcon::Delete,
             [this] { ChangePoints([](Point& point) { point.smoothX1 = point.smoothX2 = 0; }); });
}

void MEnvelopeGraphMenu::ChangePoints(const std::function<void(Point&)>& change) {
  // The editor's life stands for the graph's as well: once it is gone, neither is touched.
  if (m_editorAlive) m_graph.ChangePoints(m_points, change);
}

// Returns a copy, so the lock is free again before the value is used. The member pointer lets one
// function serve switches, unit counts and limits.
template <class Value>
Value MEnvelopeGraphMenu::ReadSetting(Value MEnvelope::*setting) const {
  const MLockGuard guard(m_graph.lock);
  return m_graph.envelope->*setting;
}

// The owner hears of it as of any other change: the graph may edit a copy.
template <class Value>
void MEnvelopeGraphMenu::ChangeSetting(Value MEnvelope::*setting, std::type_identity_t<Value> value) {
  {
    const MLockGuard guard(m_graph.lock);
    m_graph.envelope->*setting = value;
  }
  // Sent after the lock is released, so that a listener can take it to read the new value.
  m_graph.NotifyChanged();
  m_editor.Invalidate();
}

void MEnvelopeGraphMenu::OnUnitsMenu(int32_t MEnvelope::*units) {
  if (!m_editorAlive) return;
  MMenu menu;
  // The current count is read once, when the lambda is made, and not again for each entry.
  const auto addEntry = [&, current = ReadSetting(units)](const MString& text, int32_t value) {
    menu.AddEntry(text, value == current ? MMenuItem::Icon(MStdIcon::Ok) : MMenuItem::kNoIcon, value);
  };
  // Zero lies below kLeastUnits, so ApplyOverrideUnits then removes the override.
  addEntry(Translate("Disable"), 0);
  for (int32_t n = MEnvelopeGraph::kLeastUnits; n <= kMostUnitsOffered; ++n) addEntry(MString::FromInt64(n), n);
  if (menu.ShowModal(this) != MModalValue::Ok || !m_editorAlive) return;
  ChangeSetting(units, menu.GetResultValue());
  // The new count alone doesn't reach the axes; this gives them the matching renderers.
  m_graph.ApplyOverrideUnits(m_editor);
}

void MEnvelopeGraphMenu::OnStepSequencer() {
  if (!m_editorAlive) return;
  // A copy, because the graph may go while the window is open.
  MStepSequence steps = m_graph.GetSteps();
  MStepSequencerEditor window(
      "EnvelopeStepSequencerEditor", Translate("Step sequencer"), steps,
      {ReadSetting(&MEnvelope::minY), ReadSetting(&MEnvelope::maxY), m_graph.baseValue, m_editor.leftAxis.text});
  const MModalValue result = window.ShowModal(this);
  if (!m_editorAlive) return;
  // The steps are handed back after a cancel too, so the next opening starts from them. Only Ok
  // goes on to rebuild the envelope.
  m_graph.GetSteps() = steps;
  if (result != MModalValue::Ok) return;
  // The list is emptied before the envelope is rebuilt, since its pointers are to the old points.
  m_points.Clear();
  m_graph.BuildFromSteps();
  // Ok is neither of the two results that ExecuteMenu acts on, so nothing more happens to the new
  // points.
  Close(MModalValue::Ok);
}

void MEnvelopeGraphMenu::ExecuteMenu() {
  ShieldEntry("MEnvelopeGraphMenu::ExecuteMenu", [this] {
    const MPoint corner = m_editor.GetScreenPosition();
    // The position is relative to the editor: a click at 30, 20 in an editor at 400, 300 opens the
    // menu at 430, 320.
    MoveWindowOnScreen({corner.x + m_position.x, corner.y + m_position.y});
    const MModalValue result = ShowModal(&m_editor);
    if (!m_editorAlive) return;
    // The view is computed anew, because grid units and other settings may have changed while the
    // menu was open.
    if (result == ResultInsertPoint) m_graph.AddPointAt(m_graph.GetView(m_editor), m_position.x, m_position.y, 0);
    if (result == ResultClearPoints) m_graph.ClearPoints(m_points);
  });
}
