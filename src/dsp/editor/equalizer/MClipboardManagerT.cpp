/*
 * Moves a whole band between the equalizer and the clipboard or a file when a caption button is
 * clicked. Copying and saving take a snapshot with Read and then work on that alone. Pasting and
 * loading fill such a snapshot and hand it to Write, which replaces the live band in one step and
 * posts changedEvent. Dialogs, XML and file access therefore run without the lock.
 */
#include "dsp/editor/equalizer/MClipboardManagerT.h"

#include "core/MException.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/shownPath.h"
#include "core/threading/MLock.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/system/clipboard.h"
#include "io/xml/MXMLExchange.h"
#include "widgets/dialogs/messages.h"
#include "widgets/files/MFileDialog.h"
#include "widgets/files/fileCommands.h"

namespace {

constexpr const char* kFormatName = "EqBand";  // of the XML element too
constexpr const char* kDialogName = "EqBandio";

MFileFilter MakeBandFilter() { return MakeFileFilter("Equalizer band", {"vovi"}); }

}  // namespace

template <class Band>
MClipboardManagerT<Band>::MClipboardManagerT(MControl& owner, Band& band, MSynchronizer* lock,
                                             MClipboardButtons buttons)
    : m_owner(owner), m_band(band), m_lock(lock) {
  MCaptionButton* last = nullptr;
  // Adds one button and remembers it in last, so that the separator can go to whichever button
  // ends up being the final one.
  const auto add = [&](const char* name, MStdIcon icon, const char* help, void (MClipboardManagerT::*action)()) {
    last = &owner.AddCaptionButton(name, icon);
    last->infoText = Translate(help);
    last->clickEvent.Connect(this, [this, action] { (this->*action)(); });
  };
  if (buttons.copyAndPaste) {
    add("copy", MStdIcon::ClipboardCopy,
        "<name><img icon=ClipboardCopy> button</name> copies the band to the clipboard.", &MClipboardManagerT::OnCopy);
    add("paste", MStdIcon::ClipboardPaste,
        "<name><img icon=ClipboardPaste> button</name> loads the band from the clipboard.",
        &MClipboardManagerT::OnPaste);
  }
  if (buttons.loadAndSave) {
    add("load", MStdIcon::Load, "<name><img icon=load> button</name> loads the band from a file.",
        &MClipboardManagerT::OnLoad);
    add("save", MStdIcon::Save, "<name><img icon=save> button</name> saves the band to a file.",
        &MClipboardManagerT::OnSave);
  }
  // Null when the options ask for neither pair of buttons.
  if (last) last->separated = true;
}

template <class Band>
void MClipboardManagerT<Band>::OnCopy() {
  MXMLItem item(kFormatName);
  // The flag gives the direction: true writes the band into the item, while OnPaste passes false
  // to read it back.
  Read().Store({true, &item});
  SaveXMLItemToClipboard(RegisterClipboardFormatByName(kFormatName), item);
}

template <class Band>
void MClipboardManagerT<Band>::OnPaste() {
  MXMLItem item;
  try {
    LoadXMLItemFromClipboard(RegisterClipboardFormatByName(kFormatName), item);
  } catch (const MException&) {
    return;  // it holds something else
  }
  // The item is read into a copy, so the live band never holds a half-read state.
  Band pasted = Read();
  pasted.Store({false, &item});
  Write(pasted);
}

template <class Band>
void MClipboardManagerT<Band>::OnLoad() {
  const std::optional<MString> path = AskForFileToOpen(m_owner, kDialogName, Translate("Load"), {MakeBandFilter()});
  if (!path) return;
  try {
    // Shared because the task captures by value: a plain Band would be copied into it, and the
    // loaded settings would never get back here. The task's own share also keeps the band alive
    // for as long as the task exists.
    const auto loaded = std::make_shared<Band>(Read());
    // The band is replaced only if the wait reports success; otherwise it keeps its settings.
    if (WaitForFile(m_owner, [=] { LoadBand(*loaded, *path); })) Write(*loaded);
  } catch (const MException&) {
    ShowErrorMessage(Format(Translate("Error loading file \"{0}\"."), ToShownPath(*path)), &m_owner);
  }
}

template <class Band>
void MClipboardManagerT<Band>::OnSave() {
  const std::optional<MString> path = AskForFileToSave(m_owner, kDialogName, Translate("Save"), {MakeBandFilter()});
  if (!path) return;
  try {
    const auto saved = std::make_shared<Band>(Read());
    // The result can be dropped, as nothing here depends on whether the wait was completed.
    // Failures that arrive as exceptions are reported below.
    static_cast<void>(WaitForFile(m_owner, [=] { SaveBand(*saved, *path); }));
  } catch (const MException&) {
    ShowErrorMessage(Format(Translate("Error saving file \"{0}\"."), ToShownPath(*path)), &m_owner);
  }
}

template <class Band>
Band MClipboardManagerT<Band>::Read() const {
  const MLockGuard guard(m_lock);
  // The returned copy is made before the guard is destroyed, so it is complete and consistent.
  return m_band;
}

template <class Band>
void MClipboardManagerT<Band>::Write(const Band& settings) {
  {
    // The inner block ends the lock before the event is posted.
    const MLockGuard guard(m_lock);
    m_band = settings;
  }
  changedEvent.Post(&g_EventProcessor, {nullptr, this});
}

template class MClipboardManagerT<MStaticBandPoint>;
template class MClipboardManagerT<MDynamicBandPoint>;
