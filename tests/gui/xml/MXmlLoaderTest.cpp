/*
 * Builds windows from short XML descriptions and checks the controls, layouts and values that
 * result. The fixture parses a description and loads it into a new window, and the tests then look
 * controls up by their id. Wrong descriptions have to fail with a fixed message and code. The last
 * test also opens, resizes and destroys a window, then loads the same description again to see
 * what was remembered.
 */
#include <fstream>

#include "gui/layouts/MLayoutGrid.h"
#include "gui/xml/MXmlLoader.h"
#include "support/throws.h"
#include "support/windows/WindowTest.h"
#include "support/xml.h"
#include "values/MValue.h"

namespace {

struct XmlLoader : WindowTest {
  MWindow& Load(const std::string& description) {
    MXMLItem element = ParseXml(description);
    MWindow& window = MakeWindow();
    window.LoadFromXML(element);
    return window;
  }
};

TEST_F(XmlLoader, ReadsWhatEveryControlHas) {
  MControl& control =
      Find(Load(R"(<w><Control id="c" visible="0" controltype="BUTTON" enabled="0" tabstop="0" font="bold"
      posx="3" sizey="300" minclientsizex="2000000000" layoutratiox="12px" layoutratioy="px" layoutplacement="right,top"
      caption="Title" captiontype="large" help="Text" collapsed="1" enablesavestate="0"/></w>)"),
           "c");
  const MControlFlags& flags = control.flags;
  // placedByLayout has no attribute of its own in the description, nor has adaptSize below; both
  // have to follow from the others.
  EXPECT_FALSE(flags.visible || flags.enabled || flags.tabStop || flags.enableSaveState || flags.placedByLayout);
  EXPECT_TRUE(flags.collapsed && flags.adaptSize);
  EXPECT_EQ(std::tuple(control.controlType, control.font, control.layoutPlacement, control.captionType),
            std::tuple(MControlType::Button, MStdFont::Bold, MAlignment::RightTop, MCaptionType::Large));
  // Sizes are capped at 32767. A number is read up to its first other character, so "12px" gives
  // 12 and "px" gives 0.
  EXPECT_EQ(
      std::vector({control.posX, control.sizeY, control.minClientSizeX, control.layoutRatioX, control.layoutRatioY}),
      std::vector({3, 300, 32767, 12, 0}));
  EXPECT_EQ(control.caption + control.helpText, "TitleText");
}

TEST_F(XmlLoader, NestingDecidesWhoPlacesAControl) {
  MWindow& window = Load(R"(<w clientlayout="1"><unknown><control id="lost"/></unknown>
      <grid columns="4" verticalfill="256"><control id="a" hspan="3"/><control id="client" clientlayout="1"/>
        <control id="b"/><top><control id="c" space="7"/></top><control id="d"/></grid></w>)");
  // The grid comes first, then the top layout nested in it; the unknown element adds none.
  ASSERT_EQ(window.layouts.Count(), 2);
  const auto& grid = dynamic_cast<MLayoutGrid&>(*window.layouts[0]);
  // These are a, client, b, c and d. The control inside the unknown element is not created.
  EXPECT_EQ(window.children.Count(), 5);
  // 256 reads as false here, although it is not zero; its lowest byte is.
  EXPECT_FALSE(grid.verticalFill);
  // "a" spans columns 0 to 2 and client takes no cell, which leaves column 3 for "b".
  EXPECT_EQ(grid.GetCell(3, 0), &Find(window, "b"));
  EXPECT_EQ(Find(window, "client").owningLayout, nullptr);
  EXPECT_EQ(Find(window, "c").space, 7);
  // "d" is written after the closing tag of top, yet it belongs to that layout and not to the
  // grid.
  EXPECT_EQ(Find(window, "d").owningLayout, window.layouts[1]);
}

TEST_F(XmlLoader, SaysWhatIsWrong) {
  const struct {
    const char* xml;
    const char* message;
    // Cases that leave the code out expect the general one.
    int32_t code = MExceptionGeneral;
  } cases[] = {
      {R"(<control layoutplacement="up"/>)", "Invalid MAlignment identifier to parse (up)."},
      {"<corner><control/></corner>", "Could not find required attribute (target)."},
      {R"(<corner><control target="middle"/></corner>)", "Invalid target for corner layout."},
      {"<knob><value/></knob>", "Could not find required attribute (type)."},
      {"<occupyborder><control/></occupyborder>", "Service \"add control to occupy-space layout\" is not implemented.",
       MExceptionNotImplemented},
  };
  for (const auto& c : cases) EXPECT_THROWS(Load(std::string("<w>") + c.xml + "</w>"), c.message, c.code);
}

TEST_F(XmlLoader, MakesValuesByType) {
  const auto create = [](const std::string& attributes) {
    MXMLItem element = ParseXml("<value " + attributes + "/>");
    return MXmlLoader::CreateValue(element);
  };
  EXPECT_EQ(create(R"(type="FREQUENCY")")->GetText(), "1000 Hz");
  // 5 on a scale that ends at 10 gives 0.5, so the scale starts at 0 when no minimum is named.
  EXPECT_EQ(create(R"(type="int16" max="10" value="5")")->Get01(), 0.5);
  EXPECT_EQ(create(R"(type="captiontype")")->GetCount(), 4);
  // An unknown type yields null, not an exception.
  EXPECT_EQ(create(R"(type="colour")"), nullptr);
}

TEST_F(XmlLoader, AWindowWithEveryLayoutFollowsItsSizeAndComesBackAsItWasLeft) {
  std::ifstream file(FUZZ_SEEDS "/controls/layouts");
  const std::string description(std::istreambuf_iterator<char>(file), {});
  MWindow& window = Load(description);
  Open(window);
  SavePicture(window, "layouts-smallest");
  const int32_t width = Find(window, "frequency").GetWidth();
  const MSize larger = {window.GetWidth() + 100, window.GetHeight() + 60};
  Resize(window, larger);
  // The control takes up the whole extra width.
  EXPECT_EQ(Find(window, "frequency").GetWidth(), width + 100);
  Click(Spot::Across(Find(window, "frequency"), 0.2, 0.5));
  const MString chosen = TextOf(Find(window, "frequency"));
  SavePicture(window, "layouts-larger");
  PressKey(VK_ESCAPE);
  Destroy(window);

  MWindow& again = Load(description);
  // Loading alone must not bring the chosen value back; opening the window does, together with its
  // size.
  EXPECT_NE(TextOf(Find(again, "frequency")), chosen);
  Open(again);
  EXPECT_EQ(again.GetSize(), larger);
  EXPECT_EQ(TextOf(Find(again, "frequency")), chosen);
}

}  // namespace
