#include "richtext/help/MDocumentationWriter.h"

#include <string>

#include "core/ShieldEntry.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "graphics/SaveNewPicture.h"
#include "gui/content/MContentDataRef.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MControl.h"
#include "gui/controls/MWindowData.h"
#include "gui/style/MStyle.h"
#include "gui/system/MDrawerUsingStyle.h"
#include "gui/system/MWindows.h"
#include "io/files/MFile.h"
#include "io/streams/MStdFileStream.h"
#include "richtext/help/helpTags.h"

namespace {

constexpr int32_t kSmallestWithBigHeading = 8;  // pixels
constexpr int32_t kLongestNameInFileName = 56;
constexpr int32_t kNumberedFiles = 9;

constexpr char kSpecificationIntroduction[] =
    "<p>Here we will discuss the general properties of all application controls. As a most important rule you should "
    "note, that you can always use any question mark button or F1 key with mouse cursor at a specified control to get "
    "detailed information about what it does and how to use it. If the F1 key does not work, it is possible that some "
    "other application is using it, so please try holding Ctrl, Alt, Shift or any combination.</p>";

// Answers whether there was one.
template <class MakeReplacement>
bool ReplaceIcons(MString& text, MakeReplacement makeReplacement) {
  MString result;
  int32_t done = 0;
  for (int32_t start; done < text.Length() && (start = text.FindNoCase("<img icon", done)) >= 0;) {
    result.Append(text.Mid(done, start - done) + makeReplacement());
    const int32_t end = text.IndexOf('>', start);
    done = end < 0 ? text.Length() : end + 1;
  }
  text = result + text.Mid(done);
  return done > 0;
}

MString InlinePicture(const MString& address) { return "<img src=\"" + address + "\" />"; }
MString CentredPicture(const MString& address) { return "<img src=\"" + address + "\" align=\"center\" />"; }

MString HeadingWithPicture(const MString& title, const MString& address) {
  return "\n\n<h3>" + InlinePicture(address) + "\n" + title + "</h3>";
}

// The heading has the picture already: "<img icon=save> button saves" reads "the button saves".
MString Paragraph(MString info) {
  if (info.IsEmpty()) return info;
  ConvertHelpTagsToHtml(info);
  ReplaceIcons(info, [] { return "the"; });
  return "\n<p>\n" + info + "\n</p>";
}

bool IsContainer(const MControl& control) {
  return control.controlType == MControlType::Window || control.controlType == MControlType::Panel ||
         control.controlType == MControlType::Control;
}

}  // namespace

MDocumentationWriter::MDocumentationWriter(MControl& window, const MString& path, const MModuleData& module)
    : m_window(window),
      m_module(module),
      m_path(path),
      m_pictures(CombinePath(GetPathDirectory(path), "images")),
      m_kindPictures(CombinePath(m_pictures.GetPath(), "controls")) {}

void MDocumentationWriter::Write() {
  ShieldEntry("MDocumentationWriter::Write", [&] {
    if (PathExists(GetPathDirectory(m_path))) MFile::CreatePath(m_pictures.GetPath());
  });
  g_Windows->GetWindowSystem().CopyWindowImage(*m_window.root, m_windowImage);

  WriteHead();
  AppendFileToStream("C:/GENDOC_INTRO.txt", m_page);
  WriteLine(m_module.LoadDocumentation("DBEGIN"));
  if (m_window.flags.mainWindow) WriteLine(m_module.LoadDocumentation("DBEGINMAIN"));
  WriteHelpSection(m_window);
  for (const MString& file : m_module.documentationExports) AppendFileToStream(file, m_page);
  for (int32_t i = 1; i <= kNumberedFiles; ++i) AppendFileToStream(Format("C:/GENDOC_{0}.txt", i), m_page);
  if (TellsOfKinds()) WriteControlSpecification();
  WriteLine(m_module.LoadDocumentation("DEND"));
  AppendFileToStream("C:/GENDOC_OUTRO.txt", m_page);
  WriteLine("</body>");
  m_page.Seek(0, MStream::FromStart);
  ReplaceFile(m_path,
              [&](MStream& file) { file.Write(m_page.GetCurrentData(), static_cast<int32_t>(m_page.GetSize())); });
}

void MDocumentationWriter::WriteHead() {
  WriteLine(R"(<!DOCTYPE HTML PUBLIC "-//W3C//DTD HTML 4.01 Transitional//EN">)");
  WriteLine(R"(<?xml version="1.0" encoding="iso-8859-1"?><html xmlns="http://www.w3.org/1999/xhtml">)");
  WriteLine("<head>");
  WriteLine("<title>" + m_module.name + "</title>");
  WriteLine(m_module.LoadDocumentation("DTAGS"));
  WriteLine(R"(<link rel="stylesheet" href="styles.css" type="text/css" />)");
  WriteLine("</head>");
  WriteLine("<body>");
}

// A dialog leaves that to the documentation of its owner.
bool MDocumentationWriter::TellsOfKinds() const { return m_window.GetWindowData().owner == nullptr; }

void MDocumentationWriter::WriteControlSpecification() {
  WriteLine("\n\n\n\n<br /><h1>Control specification</h1><br />\n");
  WriteLine(Translate(kSpecificationIntroduction));
  m_kinds.ForEach([&](const MNameValue<MString>& kind) { WriteLine(kind.value + "\n\n"); });
}

// In the character set that the page declares; what that lacks goes by its number.
void MDocumentationWriter::WriteText(const MString& text) {
  std::string bytes;
  for (int32_t i = 0; i < text.Length(); ++i) {
    char32_t code = text[i];
    if ((code & 0xFC00) == 0xD800 && (text[i + 1] & 0xFC00) == 0xDC00) {
      code = 0x10000 + ((code & 0x3FF) << 10 | (text[++i] & 0x3FF));
    }
    if (code <= 0xFF) {
      bytes += static_cast<char>(code);
    } else {
      bytes += "&#" + std::to_string(code) + ";";
    }
  }
  m_page.Write(bytes.data(), static_cast<int32_t>(bytes.size()));
}

// --- Sections

void MDocumentationWriter::WriteHelpSection(MControl& control) {
  if (!control.flags.listedInParentHelp) return;
  MXMLItem help;
  control.FillHelp(help);
  const MString info = EscapeForeignTags(help.GetAttributeDefault("info", {}));
  if (!info.IsEmpty() || IsContainer(control)) WriteControlSection(control, info);
  if (control.captionType != MCaptionType::None) {
    for (MCaptionButton* button : control.captionButtonList) {
      if (button->visible) WriteCaptionButtonSection(control, *button);
    }
  }
  if (TellsOfKinds()) NoteKind(control, help);
  for (MControl* child : control.children) {
    // What keeps enabled is a caption, whose buttons have their sections already.
    if (child->flags.visible && !child->flags.keepsEnabled) WriteHelpSection(*child);
  }
}

void MDocumentationWriter::WriteControlSection(MControl& control, const MString& info) {
  const bool isWindow = control.controlType == MControlType::Window;
  MString title = control.flags.mainWindow ? m_module.name : GetHelpTitle(info);
  if (title.IsEmpty() && isWindow) title = EscapeForeignTags(control.GetName());
  if (title.IsEmpty() && info.IsEmpty()) return;

  const bool hasPicture = ReplaceIcons(title, [&] { return InlinePicture(ExportImage(control)); });
  MString heading;
  if ((IsContainer(control) || control.flags.partOfParentHelp) &&
      std::max(control.GetWidth(), control.GetHeight()) >= kSmallestWithBigHeading) {
    const MString level = isWindow ? "h1>" : "h2>";
    heading = "\n\n<" + level + title + "</" + level + "\n" + CentredPicture(ExportImage(control)) + "\n";
  } else {
    heading = hasPicture ? "\n\n<h3>" + title + "</h3>" : HeadingWithPicture(title, ExportImage(control));
  }
  WriteText(heading + Paragraph(info));
}

void MDocumentationWriter::WriteCaptionButtonSection(MControl& control, MCaptionButton& button) {
  const MString info = EscapeForeignTags(button.infoText);
  MString title = GetHelpTitle(info);
  if (title.IsEmpty()) return;
  const bool hasPicture = ReplaceIcons(title, [&] { return InlinePicture(ExportCaptionButtonImage(control, button)); });
  const MString heading =
      hasPicture ? "\n<h3>" + title + "</h3>\n" : HeadingWithPicture(title, ExportCaptionButtonImage(control, button));
  WriteText(heading + Paragraph(info));
}

// The first control of a kind stands for all.
void MDocumentationWriter::NoteKind(MControl& control, MXMLItem& help) {
  const MString kind = help.GetAttributeDefault("controlname", {});
  if (kind.IsEmpty() || m_kinds.Find(kind)) return;
  MFile::CreatePath(m_kindPictures.GetPath());
  const MString picture = m_kindPictures.Add(control.ExportImage(m_windowImage, m_kindPictures.GetPath()));
  MString text = "<h2>" + kind + "</h2>\n\n" + CentredPicture("images/controls/" + picture) +
                 "\n\n<div class=\"controltypeinfo\">" + help.GetAttributeDefault("control", {}) + "</div>\n\n<ul>";
  for (MXMLItemIterator hints(&help, "controlitem"); const MXMLItem* hint = hints.Next();) {
    text.Append("<li>" + hint->text + "</li>\n");
  }
  text.Append("</ul>");
  ConvertHelpTagsToHtml(text);
  m_kinds.Insert({kind, text});
}

// --- Pictures

MString MDocumentationWriter::ExportImage(const MControl& control) {
  return "images/" + m_pictures.Add(control.ExportImage(m_windowImage, m_pictures.GetPath()));
}

MString MDocumentationWriter::ExportCaptionButtonImage(const MControl& control, MCaptionButton& button) {
  MStyle& style = control.GetStyle();
  if (const MControl* shown = style.GetCaptionButtonControl(button)) return ExportImage(*shown);

  MBitmap picture;
  MDrawerUsingStyle drawer(nullptr, style, &picture);
  const MSize size = button.content->GetMinimalSize(drawer);
  picture.SetSize(size.width, size.height);
  button.content->Draw(drawer, {0, 0, size.width - 1, size.height - 1});

  const MString base = control.GetFullName(kLongestNameInFileName) + "_" + button.name;
  return "images/" + m_pictures.Add(SaveNewPicture(picture, m_pictures.GetPath(), base));
}
