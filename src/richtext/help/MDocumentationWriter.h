// Writes the documentation of a window as one HTML page: a section for every control that has help, with its picture
// cut from the window as it is now, and in the end a chapter on the kinds of controls that were met. The pictures go to
// the folder "images" beside the page.
//
//   MDocumentationWriter(window, path, module).Write();
//
// Sections of the module's documentation, and files called "C:/GENDOC_...", frame the page where they exist. Failures
// throw, and leave the page that there was.
#pragma once

#include "core/containers/MNameHash.h"
#include "graphics/MBitmap.h"
#include "io/files/MModuleData.h"
#include "io/streams/MMemoryStream.h"
#include "richtext/help/MPictureFolder.h"

class MCaptionButton;
class MControl;

class MDocumentationWriter {
 public:
  MDocumentationWriter(MControl& window, const MString& path, const MModuleData& module);

  void Write();

 private:
  void WriteHead();
  void WriteControlSpecification();
  void WriteText(const MString& text);
  void WriteLine(const MString& text) { WriteText(text + "\n"); }

  // For the control and all below it.
  void WriteHelpSection(MControl& control);
  void WriteControlSection(MControl& control, const MString& info);
  void WriteCaptionButtonSection(MControl& control, MCaptionButton& button);
  void NoteKind(MControl& control, MXMLItem& help);

  // These save a new picture, and answer its address.
  MString ExportImage(const MControl& control);
  MString ExportCaptionButtonImage(const MControl& control, MCaptionButton& button);

  bool TellsOfKinds() const;

  MControl& m_window;
  const MModuleData m_module;
  const MString m_path;
  MMemoryStream m_page;
  MPictureFolder m_pictures;
  MPictureFolder m_kindPictures;
  MBitmap m_windowImage;
  MNameHash<32, MNameValue<MString>> m_kinds;  // the section of each
};
