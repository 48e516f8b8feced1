/*
 * Builds a tree of the plug-in's parameters from the parts of their IDs, each entry carrying its
 * parameter's number as its value, and runs it as a modal window.
 */
#include "modulation/editor/targets/SelectParameter.h"

#include "core/text/Translate.h"
#include "plugin/MAudioPlugin.h"
#include "widgets/lists/MStringListBoxWithTree.h"

int32_t SelectParameter(MAudioPlugin& plugin, MControl& owner, int32_t current) {
  MStringListBoxWithTreeWindow selector("ParameterSelector", Translate("Select parameter"), Translate("Global"));
  selector.SaveOnlyPlacement();
  for (int32_t i = 0; i < plugin.GetParameterCount(); ++i) {
    MStringList path;
    plugin.GetParameterID(i).SplitByString(" - ", path);
    selector.AddString(path, i);
  }
  selector.SelectValue(current);
  // The owner can go while the window is open, so the guard is set up before ShowModal and read
  // only after it returns.
  const MLifeGuard alive(owner);
  return selector.ShowModal(&owner) == MModalValue::Ok && alive ? selector.GetSelectedValue() : -1;
}
