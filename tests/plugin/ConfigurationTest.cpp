/*
 * Checks how settings, default sizes, default states and preset lists are kept in files in the
 * user's folder, and what happens when such a file is missing, cut short or written by two threads
 * at once. The tests change settings through a plugin and read the file, or change the file and
 * read through the plugin, so a getter must not answer from an old copy. The fixture makes the
 * folder first, then the module and then the plugin, and they go in the reverse order.
 */
#include <gtest/gtest.h>

#include <thread>

#include "io/xml/MXMLExchange.h"
#include "plugin/TestPlugin.h"
#include "plugin/module/MModule.h"
#include "plugin/module/library.h"
#include "support/ByteStream.h"
#include "support/Bytes.h"
#include "support/UserFolder.h"
#include "support/print.h"

namespace {

// Keeps one number in its state.
struct StoringPlugin : TestPlugin {
  // One method serves both saving and loading, depending on the exchange it is given, so the two
  // cannot differ in what they hold.
  void Store(MXMLExchange& exchange) override {
    exchange.ExchangeValue("Number", number);
    TestPlugin::Store(exchange);
  }
  int32_t number = 0;
};

class Configuration : public testing::Test {
 protected:
  UserFolder m_folder;
  MModuleUse m_module;
  StoringPlugin m_plugin;
};

TEST_F(Configuration, ReadsDefaultsWithoutAFile) {
  m_plugin.defaultEditorMode = 1;
  // Begins with 7 so that the zeros below show that both numbers were really written.
  int32_t size[2] = {7, 7};
  m_plugin.GetDefaultSize(size);
  EXPECT_FALSE(MAudioPlugin::GetSurround());
  EXPECT_TRUE(MAudioPlugin::GetConfirmationEnabled());
  EXPECT_EQ(m_plugin.GetEditorMode(), 1);
  EXPECT_EQ(size[0], 0);
  EXPECT_EQ(size[1], 0);
  EXPECT_FALSE(m_plugin.LoadDefaultSettings());

  // The file breaks off inside a tag. A setting it does not hold still has its default.
  m_folder.Write("Vantorel/MPluginConfiguration.xml", "<Configuration Surround=\"1\"><");
  EXPECT_TRUE(MAudioPlugin::GetConfirmationEnabled());
}

TEST_F(Configuration, ChangesOneSettingAndKeepsTheOthers) {
  MAudioPlugin::SetSurround(true);
  MAudioPlugin::SetConfirmationEnabled(false);
  MXMLItem document;
  // Reads the file itself, since the getters alone would not show that anything was saved.
  document.LoadFromFile(m_folder.Path("Vantorel/MPluginConfiguration.xml"));
  EXPECT_EQ(document.name, "Configuration");
  EXPECT_EQ(document.GetRequiredAttribute("Surround"), "1");
  EXPECT_TRUE(MAudioPlugin::GetSurround());
  EXPECT_FALSE(MAudioPlugin::GetConfirmationEnabled());

  m_plugin.SetEditorMode(2);
  EXPECT_EQ(m_plugin.GetEditorMode(), 2);
  // The mode is stored as a word: 2 is "Buttons", and "Dials" is read back as 0.
  MAudioPlugin::ChangeGlobalConfiguration([](MXMLItem& global) {
    EXPECT_EQ(global.GetRequiredAttribute("EditorMode"), "Buttons");
    global.SetAttribute("EditorMode", "Dials");
  });
  EXPECT_EQ(m_plugin.GetEditorMode(), 0);
}

TEST_F(Configuration, HasADefaultSizeForEachProduct) {
  int32_t size[2] = {900, 800};
  m_plugin.productName = "A";
  m_plugin.SetDefaultSize(size);
  // Product B has no size of its own, so it gets zeros and not the 900 by 800 of A.
  m_plugin.productName = "B";
  m_plugin.GetDefaultSize(size);
  EXPECT_EQ(size[0], 0);
  m_plugin.productName = "A";
  m_plugin.GetDefaultSize(size);
  EXPECT_EQ(size[0], 900);
  EXPECT_EQ(size[1], 800);
  m_plugin.ClearDefaultSize();
  m_plugin.GetDefaultSize(size);
  EXPECT_EQ(size[1], 0);

  // The attribute's name ends with the product's name, and its value is width and height with a
  // semicolon between.
  MAudioPlugin::ChangeGlobalConfiguration([](MXMLItem& document) { document.SetAttribute("DefaultSizeA", "800;600"); });
  m_plugin.GetDefaultSize(size);
  EXPECT_EQ(size[0], 800);
  EXPECT_EQ(size[1], 600);
}

TEST_F(Configuration, GivesNewInstancesTheDefaultSettings) {
  m_plugin.number = 7;
  m_plugin.SetDefaultSettingsToCurrent();
  // Saving again replaces the earlier defaults, so a new instance begins with 8 and not with 7.
  m_plugin.number = 8;
  m_plugin.SetDefaultSettingsToCurrent();
  StoringPlugin other;
  EXPECT_TRUE(other.LoadDefaultSettings());
  EXPECT_EQ(other.number, 8);
}

TEST_F(Configuration, LosesNothingBetweenInstancesNorIsItSeenHalfWritten) {
  // Set before the threads begin, so the reader below knows what it must see. A file caught half
  // written would give false, the default.
  MAudioPlugin::SetSurround(true);
  const auto writeFifty = [](const char* name) {
    return [=] {
      for (int i = 0; i < 50; ++i) MAudioPlugin::SetConfigurationAttribute(name + MString::FromInt64(i), "1");
    };
  };
  {
    // Both threads are joined at the end of this block, so the count below comes after the last
    // write.
    const std::jthread one(writeFifty("a")), other(writeFifty("b"));
    for (int i = 0; i < 300; ++i) ASSERT_TRUE(MAudioPlugin::GetSurround());
  }
  MXMLItem document;
  MAudioPlugin::LoadPluginConfiguration(document);
  // Fifty from each thread, plus Surround. Two writers that read the same old file would lose one
  // of their changes.
  EXPECT_EQ(document.GetAttributes().Count(), 101);
}

TEST_F(Configuration, KeepsWhatADamagedFileHolds) {
  const std::string damaged = "<Configuration Surround=\"1\"><DefaultSettings>78DA";
  m_folder.Write("Vantorel/MPluginConfiguration.xml", damaged);
  EXPECT_TRUE(MAudioPlugin::GetSurround());
  // This write replaces the damaged file. The setting that could still be read is carried over,
  // and the old bytes are kept in a copy beside it.
  MAudioPlugin::SetConfirmationEnabled(false);
  EXPECT_TRUE(MAudioPlugin::GetSurround());
  std::ifstream copy(m_folder.Native() / "Vantorel/MPluginConfiguration.xml.damaged");
  EXPECT_EQ(std::string(std::istreambuf_iterator<char>(copy), {}), damaged);
}

TEST_F(Configuration, KeepsThePresetsWhenAFileIsNoLibrary) {
  m_plugin.LoadPresetList(
      m_folder.Write("presets.xml", "<presets><preset name=\"One\"/><preset name=\"Two\"/></presets>"));
  EXPECT_EQ(m_plugin.GetPresetsDocument().GetSubItems().Count(), 2);
  // Neither a file without XML nor a missing one may clear the two presets loaded before.
  m_plugin.LoadPresetList(m_folder.Write("broken.xml", "no presets"));
  m_plugin.LoadPresetList(m_folder.Path("missing.xml"));
  EXPECT_EQ(m_plugin.GetPresetsDocument().GetSubItems().Count(), 2);
}

TEST_F(Configuration, BeginsWithThePresetsOfTheModule) {
  const std::string presets = "<presets><preset/><preset/><preset/></presets>";
  const std::string size = std::to_string(presets.size());
  const std::string index =
      "<a><resources><resource id=\"mpresets\" offset=\"0\" size=\"" + size + "\"/></resources></a>";
  // The package begins with three numbers of four bytes: 0, the length of the index and the length
  // of the data. The index and the data follow, and the offset 0 in the index is the beginning of
  // the data.
  ByteStream package(Bytes().Little32(0).Little32(index.size()).Little32(presets.size()).Text(index).Text(presets));
  g_Module->resources.LoadFromStream(package);
  // A new plugin is made because the fixture's own was there before the module had these presets.
  EXPECT_EQ(StoringPlugin().GetPresetsDocument().GetSubItems().Count(), 3);
}

}  // namespace
