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

// In one direction. What was further off than that stood on a monitor that is gone.
bool IsNear(int64_t position, int64_t size, int64_t start, int64_t extent) {
  // Up to one extent off on either side is accepted. With a start of 0 and an extent of 1920, a
  // window of 800 at 2500 ends at 3300, within 3840, and passes. The 64 bits keep the sum from
  // overflowing for a position of INT32_MAX, which LoadPlacement uses.
  return size > 0 && position >= start - extent && position + size <= start + 2 * extent;
}

}  // namespace

// Returns whether the item holds something worth keeping, so that the parent can delete the items
// of children that had nothing to say. What the caption buttons save does not count towards that.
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
    // A maximized window stores no size. LoadPlacement then falls back on the size the window has
    // at that time.
    if (IsMaximized()) {
      state.SetAttributeInt("maximized", 1);
    } else {
      // The caller's item may still have it from an earlier save.
      state.RemoveAttribute("maximized");
      const auto& [size, zoom] = GetWindowData().size.GetChoice();
      state.SetAttributeInt("windowsizex", size.width);
      state.SetAttributeInt("windowsizey", size.height);
      state.SetAttributeInt("windowzoomx", zoom.width);
      state.SetAttributeInt("windowzoomy", zoom.height);
    }
  }
  if (!flags.saveSubControlState) return isWorthKeeping;
  for (MControl* child : children) {
    if (!child->flags.enableSaveState) continue;
    // Must be asked before GetOrAddSubItem, after which an item of that name exists in any case.
    // Deleting a shared one would lose what the other child has written.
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
  // Without the attribute the control is expanded.
  if (flags.collapsable) SetCollapsed(FindIntAttribute(state, "collapsed").value_or(0));
  if (flags.saveSubControlState) {
    for (MCaptionButton* button : captionButtonList) button->Load(state);
  }
  if (IsRoot() && (flags.saveWindowPos || flags.saveWindowSize)) LoadPlacement(state);
  if (!flags.saveSubControlState) return;
  for (int32_t i = 0; i < children.Count(); ++i) {
    // Children that share a name read the same item.
    MXMLItem* own = children[i]->flags.enableSaveState ? state.FindSubItem(children[i]->name) : nullptr;
    if (own) children[i]->LoadState(*own);
  }
}

// The window is measured and brought onto the screen later.
void MControl::LoadPlacement(MXMLItem& state) {
  if (IsMaximized()) return;  // a window may load its state in two steps
  const auto read = [&](const char* key, int32_t otherwise) {
    return FindIntAttribute(state, key).value_or(otherwise);
  };
  // Without a stored x the default fails the test in IsNear, and the window keeps its present
  // place and size.
  const MPoint corner = {read("windowposx", INT32_MAX), read("windowposy", posY)};
  const MSize size = {read("windowsizex", sizeX), read("windowsizey", sizeY)};
  const MRect area = g_Windows->GetWindowSystem().GetWorkArea(&corner);
  if (IsNear(corner.x, size.width, area.left, area.Width()) && IsNear(corner.y, size.height, area.top, area.Height())) {
    // A place was found, so PlaceWindow must not centre the window later but just keep it inside
    // the work area.
    flags.moveToScreenCenter = false;
    sizeX = size.width;
    sizeY = size.height;
    UpdateCollapsedSize();
    SetWindowRect(GetOwnRect().MovedBy(corner));
    const MSize zoom = GetWindowData().size.GetZoom();
    GetWindowData().size.Choose({size, {read("windowzoomx", zoom.width), read("windowzoomy", zoom.height)}});
  }
  // Comes last, when the window has its normal place and size. It also counts if the stored place
  // was refused.
  if (read("maximized", 0)) Maximize();
}

// --- The file

MString MControl::GetStateFileName() const {
  const MModuleData* module = g_Windows->GetModule();
  // Without a module there is no file. Saving and loading both take the empty name as a reason to
  // give up quietly.
  return module ? CombinePath(module->GetDataPath(), Format("{0}.winstate", name)) : MString();
}

bool MControl::SaveWindowState() {
  try {
    const MString file = GetStateFileName();
    if (file.IsEmpty()) return false;
    MXMLItem state("ControlState");
    // The result is not needed here: the file is written even if nothing in it was worth keeping.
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
  // A window closed without a result counts as accepted. With saveStateOnResultOnly, None and Ok
  // save the state, and the other results, such as Cancel, leave the file as it was.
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
    // A missing file is normal on the first opening, so it is tested before loading.
    if (file.IsEmpty() || !PathExists(file) || !state.LoadFromFile(file)) return false;
    // If this throws, what was loaded up to then stays in effect although the answer is false.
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
  // The image shows the whole window; the control's part of it begins at its origin there.
  picture.CopyRect(GetOwnRect(), windowImage, {originX, originY});
  return SaveNewPicture(picture, folder, GetFullName(56));
}
