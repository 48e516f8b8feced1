// What a window remembers between two openings, in a file of its own; and pictures of controls.
#include <algorithm>

#include "core/MException.h"
#include "core/text/MFormat.h"
#include "core/text/paths.h"
#include "graphics/MBitmap.h"
#include "graphics/SaveNewPicture.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MControl.h"
#include "gui/controls/MWindowData.h"
#include "gui/system/MWindows.h"
#include "gui/xml/attributes.h"
#include "io/files/MFile.h"
#include "io/files/MModuleData.h"
#include "io/streams/MStdFileStream.h"

namespace {

// Brings one direction of a window into the work area. False when it was so far off that the monitors must have
// changed.
bool FitIntoWorkArea(int32_t& position, int32_t& size, int32_t start, int32_t extent) {
  const int64_t end = int64_t{position} + size;
  if (position < -extent || end > int64_t{2} * extent || size < 1) return false;
  position = std::max({std::min(position, start + extent - size), start, 0});
  size = std::min(size, extent);
  return true;
}

}  // namespace

bool MControl::SaveState(MXMLItem& state) {
  bool isWorthKeeping = flags.collapsable;
  if (flags.collapsable) state.SetAttributeInt("collapsed", flags.collapsed);
  for (const MCaptionButton* button : captionButtonList) button->Save(state);
  if (IsRoot() && flags.saveWindowPos) {
    state.SetAttributeInt("windowposx", posX);
    state.SetAttributeInt("windowposy", posY);
    isWorthKeeping = true;
  }
  if (IsRoot() && flags.saveWindowSize) {
    if (IsMaximized()) {
      state.SetAttributeInt("maximized", 1);
    } else {
      state.RemoveAttribute("maximized");
      state.SetAttributeInt("windowsizex", sizeX);
      state.SetAttributeInt("windowsizey", sizeY);
    }
  }
  if (!flags.saveSubControlState) return isWorthKeeping;
  for (MControl* child : children) {
    if (!child->flags.enableSaveState) continue;
    const bool isShared = state.FindSubItem(child->name);  // with another child of that name
    MXMLItem* own = state.GetOrAddSubItem(child->name);
    if (child->SaveState(*own)) {
      isWorthKeeping = true;
    } else if (!isShared) {
      own->Delete();
    }
  }
  return isWorthKeeping;
}

void MControl::LoadState(MXMLItem& state) {
  if (flags.collapsable) SetCollapsed(FindIntAttribute(state, "collapsed").value_or(0));
  if (flags.saveSubControlState) {
    for (MCaptionButton* button : captionButtonList) button->Load(state);
  }
  if (IsRoot() && (flags.saveWindowPos || flags.saveWindowSize)) LoadPlacement(state);
  if (!flags.saveSubControlState) return;
  for (int32_t i = 0; i < children.Count(); ++i) {
    MXMLItem* own = children[i]->flags.enableSaveState ? state.FindSubItem(children[i]->name) : nullptr;
    if (own) children[i]->LoadState(*own);
  }
}

void MControl::LoadPlacement(MXMLItem& state) {
  if (FindIntAttribute(state, "maximized").value_or(0)) {
    // The place that Restore goes back to: a new window is one pixel in the corner of the screen.
    if (!flags.minimalSizeComputed) ComputeMinimalSizes();
    if (flags.moveToScreenCenter) CenterOnOwner();
    flags.placementRestored = true;
    Maximize();
    return;
  }
  const std::optional<int32_t> x = FindIntAttribute(state, "windowposx");
  if (!x) return;
  if (!flags.minimalSizeComputed) ComputeMinimalSizes();
  MPoint position = {*x, FindIntAttribute(state, "windowposy").value_or(posY)};
  MSize size = {FindIntAttribute(state, "windowsizex").value_or(sizeX),
                FindIntAttribute(state, "windowsizey").value_or(sizeY)};
  const MRect area = g_Windows->GetWindowSystem().GetWorkArea(&position);
  if (!FitIntoWorkArea(position.x, size.width, area.left, area.Width()) ||
      !FitIntoWorkArea(position.y, size.height, area.top, area.Height())) {
    return;
  }
  sizeX = size.width;
  sizeY = size.height;
  UpdateCollapsedSize();
  flags.placementRestored = true;  // before the window is laid out for its new size
  SetWindowRect(GetOwnRect().MovedBy(position));
}

// --- The file

MString MControl::GetStateFileName() const {
  const MModuleData* module = g_Windows->GetModule();
  return module ? CombinePath(module->GetDataPath(), Format("{0}.winstate", name)) : MString();
}

bool MControl::SaveWindowState() {
  try {
    const MString file = GetStateFileName();
    if (file.IsEmpty()) return false;
    MXMLItem state("ControlState");
    SaveState(state);
    // The user may have typed what is in it.
    ReplaceFile(
        file, [&](MStream& stream) { state.SaveToStream(stream, true, "utf-8"); }, true);
    return true;
  } catch (const MException&) {
    return false;
  }
}

void MControl::SaveStateOnHiding() {
  const MModalValue modalResult = GetWindowData().modalResult;
  const bool isDeclined = modalResult != MModalValue::None && modalResult != MModalValue::Ok;
  if (!flags.autoSaveState || (flags.saveStateOnResultOnly && isDeclined)) return;
  // The window manager may have moved it, and tells nobody.
  if (!flags.hostAttached && !IsMaximized() && !g_Windows->GetWindowSystem().IsMinimized(*this))
    SyncWithNativeWindow(false);
  SaveWindowState();
}

bool MControl::LoadWindowState() {
  try {
    const MString file = GetStateFileName();
    MXMLItem state;
    if (file.IsEmpty() || !PathExists(file) || !state.LoadFromFile(file)) return false;
    LoadState(state);
    return true;
  } catch (const MException&) {
    return false;
  }
}

// --- Pictures

MString MControl::ExportImage(const MBitmap& windowImage, const MString& folder) const {
  if (windowImage.IsEmpty()) return {};
  MBitmap picture(GetWidth(), GetHeight(), true);
  picture.CopyRect(GetOwnRect(), windowImage, {originX, originY});
  return SaveNewPicture(picture, folder, GetFullName(56));
}
