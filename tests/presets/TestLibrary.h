// A library of the tests' own, in a user's folder that starts empty. Its settings are one number.
#pragma once

#include <gtest/gtest.h>

#include <sstream>

#include "core/text/paths.h"
#include "io/xml/MXMLExchange.h"
#include "presets/MPresetManager.h"
#include "presets/presetItems.h"
#include "support/ByteStream.h"
#include "support/UserFolder.h"
#include "support/print.h"

struct TestSettings {
  void StorePreset(MXMLItem& preset) { preset.SetAttribute("v", value); }
  bool LoadPreset(MXMLItem& preset) {
    if (keepsReference) presets.StoreCurrentPresetIndex({false, &preset});
    value = preset.GetAttributeDefault("v", "none");
    return true;
  }

  MString value = "1";
  bool keepsReference = true;  // among its settings, as the plug-in does
  MPresetManagerT<TestSettings> presets{*this, "Test"};
};

inline MXMLItem ParseXML(const std::string& text) {
  ByteStream stream(text);
  MXMLItem item;
  item.LoadFromStream(stream);
  return item;
}

// As the state of an old version has it.
inline void SetPresetNumber(MPresetManagerBase& presets, int32_t number) {
  MXMLItem state;
  state.SetAttributeInt("CurrentPresetIndex", number);
  presets.StoreCurrentPresetIndex({false, &state});
}

// "a b:3 Drums[x]": presets, with their exchange index where they have one, and folders.
inline std::string Describe(const MXMLItem& folder) {
  std::string text;
  for (const MXMLItem* item : folder.GetSubItems()) {
    if (!text.empty()) text += ' ';
    if (item->name == kFolderElement) {
      text += Utf8(GetFolderName(*item)) + "[" + Describe(*item) + "]";
    } else {
      text += Utf8(item->GetAttributeDefault("name", "?"));
      if (const MString* index = item->FindAttribute("ExchangeIndex")) text += ":" + Utf8(*index);
    }
  }
  return text;
}

// A plain preset whose value is its name.
inline std::string Preset(const std::string& name, const std::string& attributes = "") {
  return "<preset name=\"" + name + "\" v=\"" + name + "\" " + attributes + "/>";
}
inline std::string Folder(const std::string& name, const std::string& contents) {
  return "<Directory Name=\"" + name + "\">" + contents + "</Directory>";
}

class TestLibrary : public testing::Test {
 protected:
  static constexpr const char* kFile = "Vantorel/Testpresets.xml";

  void WriteLibrary(const std::string& contents, const std::string& attributes = "") {
    m_folder.Write(kFile, "<Testpresets " + attributes + ">" + contents + "</Testpresets>");
  }
  std::string ReadBytes(const std::string& name = kFile) const {
    return (std::ostringstream() << std::ifstream(m_folder.Native() / name, std::ios::binary).rdbuf()).str();
  }
  bool Exists(const std::string& name) const { return std::filesystem::exists(m_folder.Native() / name); }
  std::string Contents() const { return Describe(m_library.Read()); }

  UserFolder m_folder;
  TestSettings m_settings;
  MPresetManagerBase& m_presets = m_settings.presets;
  const MPresetLibrary& m_library = m_presets.library;
};
