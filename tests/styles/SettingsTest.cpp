// Which package a style takes, what the user's settings do to it, and what is left after a damaged one.
#include <gtest/gtest.h>

#include <random>

#include "io/xml/MResourcePackage.h"
#include "styles/PlainStyle.h"
#include "styles/textured/Sections.h"
#include "styles/userSettings.h"
#include "support/UserFolder.h"
#include "support/seed.h"
#include "support/throws.h"

namespace {

// `style` starts without package or settings, so what a test installs and loads decides what it
// becomes. Packages are written to the folder of `user`, where the style looks for them.
class StyleSettingsTest : public testing::Test {
 protected:
  // The package is known by its layout space.
  void Install(const std::string& file, int32_t mark) {
    PlainPackage package;
    package.root.SetAttributeInt("deflayoutspace", mark);
    package.root.SetAttribute("ResizeX", "2");
    user.Write(kFolder + file, package.GetBytes());
  }
  void Load(const std::string& attributes) {
    style.LoadSettings(ParseXml("<s " + attributes + "/>"));
    style.Initialize(nullptr);
  }
  static int32_t MarkOf(const MStyle& marked) { return marked.GetMetric(MStdMetric::DefLayoutSpace); }
  // The key is required, so a setting that was not saved at all fails the test with an exception.
  static MString Saved(const MStyle& saving, const char* key) {
    MXMLItem settings;
    saving.SaveSettings(settings);
    return settings.GetRequiredAttribute(key);
  }

  const std::string kFolder = "Vantorel/MTexturedStyles/";
  UserFolder user;
  MTexturedStyle style;
};

TEST_F(StyleSettingsTest, TakesTheNamedPackageElseDefaultElseTheFirst) {
  Install("b.mrf", 2);
  Install("A.mrf", 1);
  // Comes first by name but is no package, so it must be neither chosen nor listed.
  user.Write(kFolder + "0.txt");
  Load("");
  // "A" although "b" was installed earlier: the names are sorted.
  EXPECT_EQ(MarkOf(style), 1);
  EXPECT_EQ(Saved(style, "Style"), "A");
  EXPECT_EQ(style.GetStyleNames().Join(","), "A,b");

  Install("Default.mrf", 3);
  Load("Style='gone'");
  // Once there is a "Default", it stands in for an unknown name, even though "A" still comes
  // first.
  EXPECT_EQ(MarkOf(style), 3);
  EXPECT_EQ(style.GetStyleName(), "Default");

  Load("Style='b'");
  EXPECT_EQ(MarkOf(style), 2);
}

TEST_F(StyleSettingsTest, SettingsLieOverThePackage) {
  Install("Default.mrf", 1);
  Load("MainColor2='11223344' ResizeY='1.5'");
  EXPECT_EQ(style.GetMainColors()[0], kRed);
  EXPECT_EQ(style.GetMainColors()[2], MColor(0x11, 0x22, 0x33, 0x44));
  EXPECT_EQ(Saved(style, "maincolor2"), "11223344");
  EXPECT_EQ(Saved(style, "ResizeX"), "1");  // the package's own zoom never counts
  // 7 * 1.5 = 10.5 is cut towards zero, so a distance has the same length in both directions.
  EXPECT_EQ(style.ScaleY(7), 10);
  EXPECT_EQ(style.ScaleY(-7), -10);

  for (const std::string damaged : {"0", "-1", "big", "1e30"}) {
    Load("ResizeX='" + damaged + "'");
    // A zoom that is zero, negative, unreadable or far too large counts as 1.
    EXPECT_EQ(style.ScaleX(100), 100) << damaged;
  }
}

TEST_F(StyleSettingsTest, SaysWhatIsMissing) {
  MXMLItem settings;
  EXPECT_THROWS(style.SaveSettings(settings), "Style resources have not been loaded.", MExceptionGeneral);
  user.Write(kFolder + "readme.txt");
  EXPECT_THROWS(Load(""), "No styles are available. Please reinstall the software.", MExceptionGeneral);
}

TEST_F(StyleSettingsTest, WithoutItsResourceTheModuleLooksBesideItself) {
  MResourcePackage nothing;
  EXPECT_THROWS(style.LoadDefaultPackage(nothing, user.Path(kFolder)), "No style definition has been found.",
                MExceptionGeneral);
  // With nothing in the resources, a file of this name in the given folder is taken.
  Install("mstyle.mrf", 7);
  style.LoadDefaultPackage(nothing, user.Path(kFolder));
  style.Initialize(nullptr);
  EXPECT_EQ(MarkOf(style), 7);
}

TEST_F(StyleSettingsTest, ASavedPackageKeepsTheChangedColors) {
  Install("Default.mrf", 5);
  Load("");
  style.Reconfigure([&] { style.SetMainColors({kBlue, kBlue, kWhite, kBlack}); });
  MMemoryStream saved;
  style.SavePackage(saved);
  // Saving leaves the stream at its end. The other style gets no settings, so the white it shows
  // can only come from the saved package.
  saved.Seek(0, MStream::FromStart);

  MTexturedStyle other;
  other.LoadPackage(saved);
  other.Initialize(nullptr);
  EXPECT_EQ(other.GetMainColors()[2], kWhite);
  EXPECT_EQ(MarkOf(other), 5);
}

TEST_F(StyleSettingsTest, AChangeThatFailsLeavesTheStyleAsItWas) {
  Install("Default.mrf", 1);
  Load("ResizeX='1.5'");
  // Taken before the failures and measured after each: the pointer must remain valid, and three
  // letters of 10 still make 30.
  MFont* font = style.GetFont(MStdFont::Normal);

  // The packages fail in different ways: one has a good green button but no splitter, one names a
  // picture as its font, and one cannot be read at all. The green must not remain in the style
  // after the failure.
  PlainPackage halfGood;
  halfGood.Section("button", Flat("image", "00FF00"));
  halfGood.root.RemoveSubItems("splitter");
  PlainPackage withoutFont;
  withoutFont.Section("fonts", "<normal id='red'/>");
  user.Write(kFolder + "half.mrf", halfGood.GetBytes());
  user.Write(kFolder + "font.mrf", withoutFont.GetBytes());
  user.Write(kFolder + "text.mrf", "This is no package at all.");

  for (const std::string name : {"half", "font", "text"}) {
    SCOPED_TRACE(name);
    EXPECT_THROW(style.Reconfigure([&] {
      // Succeeds before the package fails, so the colours have to be taken back as well.
      style.SetMainColors({kBlue, kBlue, kBlue, kBlue});
      style.LoadSettings(ParseXml("<s Style='" + name + "'/>"));
    }),
                 MException);
    EXPECT_EQ(style.GetStyleName(), "Default");
    EXPECT_EQ(style.ScaleX(10), 15);
    EXPECT_EQ(style.GetMainColors()[0], kRed);
    EXPECT_EQ(style.GetSections().button.image.SelectState(MDrawEnabled).color, kRed);
    EXPECT_EQ(font->GetTextWidth("abc"), 30);
  }
}

TEST_F(StyleSettingsTest, FontsOutliveTheReplacementOfTheirPackage) {
  style.Initialize(nullptr);
  // No Initialize follows, so the font is still the one made from the first package, whose data
  // must not have gone with it.
  PlainPackage().LoadInto(style);
  EXPECT_GT(style.GetFont(MStdFont::Normal)->GetTextWidth("Frequency"), 30);
}

// --- The start of the plug-in

TEST_F(StyleSettingsTest, TheFirstRunIsLightInThePackagesOwnColors) {
  Install("Default.mrf", 1);
  Install("Default (light).mrf", 2);
  for (const char* content : {"", "<<< no settings"}) {
    // The first round leaves the file out altogether; the second has one that cannot be parsed.
    // Both must give the light package, although a plain "Default" is installed.
    if (*content) user.Write("Style.cfg", content);
    const auto first = CreateUserStyle(user.Path());
    first->Initialize(nullptr);
    EXPECT_EQ(MarkOf(*first), 2);
    Load("Style='Default (light)'");
    EXPECT_EQ(Saved(*first, "maincolor0"), Saved(style, "maincolor0"));
  }
}

TEST_F(StyleSettingsTest, TheChoiceComesBackUntilItIsForgotten) {
  Install("Default (light).mrf", 2);
  Install("mine.mrf", 3);
  Load("Style='mine' ResizeX='1.2'");
  SaveUserStyle(style, user.Path());

  auto next = CreateUserStyle(user.Path());
  next->Initialize(nullptr);
  EXPECT_EQ(MarkOf(*next), 3);
  EXPECT_EQ(next->ScaleX(100), 120);

  ForgetUserStyle(user.Path());
  // The second call finds nothing left to forget and must not fail.
  ForgetUserStyle(user.Path());
  next = CreateUserStyle(user.Path());
  next->Initialize(nullptr);
  EXPECT_EQ(MarkOf(*next), 2);
}

TEST_F(StyleSettingsTest, TheModuleDoesWithoutInstalledPackages) {
  // The folder exists but holds no package, a case in which loading the settings directly throws.
  // CreateUserStyle has to turn to what is built in.
  user.Write(kFolder + "readme.txt");
  user.Write("Style.cfg", R"(<s Style="mine" maincolor1="01020304" ResizeY="2"/>)");
  const auto builtIn = CreateUserStyle(user.Path());
  builtIn->Initialize(nullptr);
  EXPECT_GT(builtIn->GetIcon(MStdIcon::Close)->GetHeight(), 16);
  EXPECT_EQ(Saved(*builtIn, "maincolor1"), "01020304");
  // The chosen name is kept although it could not be used, so the choice is not lost when the
  // settings are saved.
  EXPECT_EQ(Saved(*builtIn, "Style"), "mine");
}

// Without a style, no host would show an editor.
TEST_F(StyleSettingsTest, ThereIsAStyleHoweverLittleOfTheChosenPackageHasArrived) {
  user.Write("Style.cfg", R"(<s Style="mine" maincolor1="01020304"/>)");
  const auto expectStyle = [&](const std::string& bytes) {
    user.Write(kFolder + "mine.mrf", bytes);
    const auto style = CreateUserStyle(user.Path());
    style->Initialize(nullptr);
    EXPECT_GT(style->GetFont(MStdFont::Bold)->GetTextWidth("Frequency"), 30);
    EXPECT_EQ(Saved(*style, "maincolor1"), "01020304");
    EXPECT_EQ(Saved(*style, "Style"), "mine");
  };
  const std::string whole = PlainPackage().GetBytes();
  std::minstd_rand random(GetSeed());
  for (int i = 0; i < 20; ++i) {
    // The remainder is less than the size, so at least one byte is missing; the cut can fall into
    // the header, the XML or the data. The trace gives seed and length, enough to repeat a
    // failure.
    const size_t length = random() % whole.size();
    SCOPED_TRACE("seed " + std::to_string(GetSeed()) + ": " + std::to_string(length) + " bytes");
    expectStyle(whole.substr(0, length));
  }
  // These packages arrive whole but lack a section, so they can be read and fail later, in
  // Initialize.
  for (const char* section : {"fonts", "splitter", "colors"}) {
    SCOPED_TRACE(section);
    PlainPackage lacking;
    lacking.root.RemoveSubItems(section);
    expectStyle(lacking.GetBytes());
  }
}

TEST_F(StyleSettingsTest, TheModulesOwnFontStandsInForOneThatOnlyAnotherSystemHas) {
  PlainPackage package;
  std::string fonts;
  for (const char* name : IdentifiersOf(MStdFont())) {
    fonts += std::string("<") + name + " height='20'><face name='No such font'/></" + name + ">";
  }
  package.Section("fonts", fonts);
  package.LoadInto(style);
  style.Initialize(nullptr);
  // Red shows that the rest of the package is still used, and just the fonts are replaced. The
  // wider bold shows that one face does not stand in for all.
  EXPECT_EQ(style.GetSections().button.image.SelectState(MDrawEnabled).color, kRed);
  EXPECT_GT(style.GetFont(MStdFont::Bold)->GetTextWidth("Frequency"),
            style.GetFont(MStdFont::Normal)->GetTextWidth("Frequency"));
}

}  // namespace
