// What the right button opens on an envelope: a small modal window with the settings of the envelope and the
// properties of some of its points. Every change is made at once, and stays however the window is closed.
//
// It lives on the stack for one ExecuteMenu. The graph must live as long as its editor does.
#pragma once

#include <functional>
#include <vector>

#include "dsp/curves/MEnvelopeGraphModel.h"
#include "widgets/menus/MWindowMenu.h"

class MEnvelopeGraph;
class MGraphEditor;
class MLayout;

class MEnvelopeGraphMenu : public MWindowMenu {
 public:
  using Point = MEnvelope::Point;

  // The position is that of the mouse in the editor, where a point may be inserted.
  MEnvelopeGraphMenu(MGraphEditor& editor, MEnvelopeGraph& graph, MPoint position,
                     const MEnvelopeGraphModel::PointList& points, bool showInsert);

  // Shows it at the mouse, and then does what it was closed for.
  void ExecuteMenu();

 private:
  static constexpr auto ResultInsertPoint = static_cast<MModalValue>(10);
  static constexpr auto ResultClearPoints = static_cast<MModalValue>(12);

  void AddSnapBox(MLayout& row, const char* boxName, const char* title, bool MEnvelope::*snaps,
                  int32_t MEnvelope::*units);
  void AddEnvelopeCommands(bool showInsert, bool hasRoom);
  void AddPointCommands(bool canClear);
  void AddCurvaturePanel(const Point& first);
  void AddSmoothingPanel(const Point& first);
  void AddBox(MLayout& row, const char* boxName, const char* title, const char* info, bool checked,
              std::function<void(bool)> onChange);
  void AddFlagBox(MLayout& row, const char* boxName, const char* title, const char* info, bool checked,
                  Point::Flag flag);

  void ChangePoints(const std::function<void(Point&)>& change);
  template <class Value>
  Value ReadSetting(Value MEnvelope::*setting) const;
  template <class Value>
  void ChangeSetting(Value MEnvelope::*setting, std::type_identity_t<Value> value);
  void OnUnitsMenu(int32_t MEnvelope::*units);
  void OnStepSequencer();

  MGraphEditor& m_editor;
  const MLifeGuard m_editorAlive;
  MEnvelopeGraph& m_graph;
  const MPoint m_position;
  MEnvelopeGraphModel::PointList m_points;
  std::vector<std::shared_ptr<MBitmap>> m_typeIcons;
};
