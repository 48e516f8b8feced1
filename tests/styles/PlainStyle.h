// A style whose every pixel is known: flat colours, the block font, and a few pictures of one colour. A test replaces
// what it is about:
//
//   PlainPackage package;
//   package.Set(R"(<button contentmovey="2"><image><normal color="FF0000"/></image></button>)");
//   package.root.SetAttribute("ResizeX", "2");
//   auto style = package.MakeStyle();
#pragma once

#include <algorithm>
#include <memory>
#include <string>

#include "io/streams/MMemoryStream.h"
#include "io/xml/MXMLItem.h"
#include "styles/MTexturedStyle.h"
#include "support/BlockFont.h"
#include "support/print.h"
#include "support/printGraphics.h"

inline constexpr MColor kBlack(0, 0, 0), kWhite(255, 255, 255), kRed(255, 0, 0), kGreen(0, 255, 0), kBlue(0, 0, 255);

// Apostrophes stand for quotation marks.
inline MXMLItem ParseXml(std::string text) {
  // `text` is a copy, so it can be changed here, and it outlives the stream that reads from it. No
  // value can contain an apostrophe.
  std::ranges::replace(text, '\'', '"');
  MMemoryStream stream(text.data(), static_cast<int32_t>(text.size()));
  MXMLItem item;
  item.LoadFromStream(stream);
  return item;
}

// An element that fills its rectangle with one colour.
inline std::string Flat(const std::string& name, const std::string& color, const std::string& keys = "") {
  // The gradient is switched off at the state because an element does not pass that key down, and
  // the default would shade the colour.
  return "<" + name + " " + keys + "><normal Gradient='0' color='" + color + "'/></" + name + ">";
}

// Keeps a package in two parts that belong together: the XML tree in `root`, and in `m_data` the
// bytes to which its resource entries point. The constructor supplies all that Initialize asks
// for, so a test has to touch just what it examines. GetBytes joins both parts into the form that
// LoadPackage reads.
class PlainPackage {
 public:
  PlainPackage() {
    const std::string body = Flat("image", "FF0000", "borderx='3' bordery='2'");
    const std::string rows = Flat("selector", "00FF00", "rectangleborderx='2'") + Flat("selecteditem", "0000FF");
    std::string captions, fonts;
    // The three heights differ from each other and from "height", so a test can tell which value
    // was used.
    for (const auto& [name, height] : {std::pair("small", "10"), {"normal", "20"}, {"large", "30"}}) {
      captions += Flat(name + std::string("caption"), "0000FF",
                       std::string("height='60' topborder='1' captionheight='") + height + "'");
    }
    for (const char* name : {"normal", "bold", "italic", "small", "large1", "large2", "large3", "large4"}) {
      fonts += std::string("<") + name + " id='font'/>";
    }

    Section("fonts", fonts);
    for (const char* name : {"window", "panel", "control", "edit"}) Section(name, body + captions);
    Section("menu", body + captions + Flat("selector", "000000") + Flat("selecteditem", "FFFFFF"));
    for (const char* name : {"button", "captionbutton"}) Section(name, body);
    Section("checkbox", body + Flat("on", "00FF00") + Flat("off", "000000") + Flat("grayed", "0000FF"));
    for (const char* name : {"tracker", "progressbar"})
      Section(name, body + Flat("selector", "00FF00"), "bordersize='4'");
    for (const char* name : {"hscrollbar", "vscrollbar"}) {
      Section(name, body + Flat("locator", "00FF00", "height='9'"), "arrowsize='5'");
    }
    for (const char* name : {"tabset", "menubar"}) {
      Section(name, body + Flat("item", "00FF00") + Flat("selecteditem", "0000FF"));
    }
    Section("listcontrol", rows);
    Section("splitter", Flat("vimage", "00FF00") + Flat("himage", "0000FF"));
    Set("<controlcheckbox iconon='green' iconoff='red' icongrayed='blue'/>");
    Set("<colors text='FFFFFF' shape='000000' highlight='FFFF00' light='C0C0C0' dark='404040' red='FF0000' "
        "green='00FF00' blue='0000FF' disabledalpha='0.5' clickedalpha='3'/>");
    for (const char* name : {"treecontrol", "defaultcontrolsizes", "minimalcontrolsizes"}) Section(name, "");

    AddResource("font", BlockFont::MakeData());
    AddPicture("red", {10, 10}, kRed);
    AddPicture("green", {30, 12}, kGreen);
    AddPicture("blue", {4, 4}, kBlue);
    // A missing cursor makes Initialize throw, so each one gets a picture, if only of one pixel.
    for (const char* name : IdentifiersOf(MStdCursor())) AddPicture(std::string("cursor") + name, {1, 1}, kBlack);
  }

  // Puts a section in the place of the one with its name.
  void Set(const std::string& xml) {
    // Parsing comes first, so XML that cannot be read leaves the old section in place. The name
    // has to be used before the move empties the pointer.
    auto section = std::make_unique<MXMLItem>(ParseXml(xml));
    root.RemoveSubItems(section->name);
    root.AddSubItem(std::move(section));
  }
  void Section(const std::string& name, const std::string& content, const std::string& keys = "") {
    Set("<" + name + " " + keys + ">" + content + "</" + name + ">");
  }

  // Of two with one id, the first counts.
  MXMLItem& AddResource(const std::string& id, const std::string& bytes) {
    MXMLItem& entry = *root.GetOrAddSubItem("resources")->AddSubItem("resource");
    entry.SetAttribute("id", MString::FromPrintf("%s", id.c_str()));
    // The offset is the length of the data so far, so it must be taken before the bytes are
    // appended. An entry is added even if the id exists; a second call does not replace a picture.
    entry.SetAttributeUInt64("offset", m_data.size());
    entry.SetAttributeUInt64("size", bytes.size());
    m_data += bytes;
    return entry;
  }
  void AddPicture(const std::string& id, MSize size, MColor color) {
    // The header of an uncompressed TGA with 32 bits per pixel and the top row first. Just the low
    // bytes of width and height are set, so neither may exceed 255.
    std::string tga(18, 0);
    tga[2] = 2;
    tga[12] = static_cast<char>(size.width);
    tga[14] = static_cast<char>(size.height);
    tga[16] = 32;
    tga[17] = 0x20;
    // The colour is copied as it lies in memory, which counts on MColor having the byte order of a
    // TGA pixel.
    for (int32_t i = 0; i < size.width * size.height; ++i) tga.append(reinterpret_cast<const char*>(&color), 4);
    AddResource(id, tga);
  }

  std::string GetBytes() const {
    MMemoryStream index;
    root.SaveToStream(index, true, "utf-8");
    index.Seek(0, MStream::FromStart);
    // Three numbers precede the XML and the data: 0 and the two lengths. Offsets count from the
    // start of the data, so the first resource, with offset 0, lies at byte 12 + header[1].
    const int32_t header[] = {0, static_cast<int32_t>(index.GetSize()), static_cast<int32_t>(m_data.size())};
    return std::string(reinterpret_cast<const char*>(header), sizeof(header)) +
           std::string(reinterpret_cast<const char*>(index.GetCurrentData()), header[1]) + m_data;
  }
  void LoadInto(MStyle& style) const {
    // A named variable, because the stream reads from this buffer for as long as the package is
    // being loaded.
    const std::string bytes = GetBytes();
    MMemoryStream stream(bytes.data(), static_cast<int32_t>(bytes.size()));
    style.LoadPackage(stream);
  }
  std::unique_ptr<MTexturedStyle> MakeStyle(MWindows* windows = nullptr) const {
    auto style = std::make_unique<MTexturedStyle>();
    LoadInto(*style);
    style->Initialize(windows);
    return style;
  }

  // Initialised before the body of the constructor runs, which already adds sections to it. Three
  // main colours are opaque; the last is white with an alpha of 0, to test one without effect.
  MXMLItem root = ParseXml(
      "<solution iconcolor='FFFFFF' maincolor0='FF0000FF' maincolor1='00FF00FF' maincolor2='0000FFFF' "
      "maincolor3='FFFFFF00' alphaenabled='255' checkboxiconsize='14'/>");

 private:
  std::string m_data;
};
