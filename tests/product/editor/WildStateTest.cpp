// States from strangers are well-formed, and hold what no control would set.
#include "io/xml/MXMLParser.h"
#include "product/editor/Way.h"
#include "support/ProductEditorTest.h"
#include "support/xml.h"

namespace {

// A count of zero or less gives an empty text.
std::string Repeated(const std::string& text, int32_t count) {
  std::string all;
  while (count-- > 0) all += text;
  return all;
}

class WildState : public WindowTest {
 protected:
  // Compares the size with the first monitor and leaves the position alone. The name tells which
  // window failed.
  void ExpectFits(MControl& window) {
    const RECT screen = GetBackend().monitors[0];
    EXPECT_LE(window.GetWidth(), screen.Width()) << Utf8(window.name);
    EXPECT_LE(window.GetHeight(), screen.Height()) << Utf8(window.name);
  }
  // States are written with single quotes and get double ones here, before the name goes in, so
  // that quotes in the name stay as they are. Each @ becomes the name. The search starts again
  // from the front after each one, so a name must not hold an @ itself.
  static void Load(HostedProduct& product, std::string state, const std::string& name = "") {
    std::ranges::replace(state, '\'', '"');
    for (size_t at; (at = state.find('@')) != state.npos;) state.replace(at, 1, name);
    product.LoadState(ParseXml(state));
  }

  // The module must be in use before OpenAllWays is called, and stays so until the test is over.
  MModuleUse m_module;
};

// The limits stand the wrong way round, with the minimum above the maximum, and 1e300 is more than
// a float can hold. One name goes to an area, a multiparameter with its group, and to whatever
// refers to a parameter.
constexpr char kWild[] = R"(<settings ControllersEnabled='1'>
<Areas Alpha='1e300'><Item Name='@'><Min value='300'/><Max value='-1e300'/></Item></Areas>
<LFOs><LFO0 Enabled='1'><Parameter ParameterName='@'/><Parameter ParameterName='Output gain'/>
  <MIDIReset MinVelocity='1e300' MaxVelocity='-1e300' Phase='1e300'/>
  <Signal EnvelopeDepth='1e300'><Step StepDepth='1e300'/></Signal></LFO0></LFOs>
<MultiParameters><MultiParameter0 Name='@' Group='@'><Parameter ParameterName='@'/></MultiParameter0></MultiParameters>
<Controllers><Controller0 Enabled='1' ParameterName='@'/></Controllers></settings>)";

TEST_F(WildState, LeavesEveryWindowOnTheScreenAndKeepsItsNames) {
  OpenAllWays();
  // Has to come before the plug-ins in the loop are made, since only later ones get the
  // performance view.
  WriteActivePresets(std::vector(1, MXMLItem("settings")));
  // One name is very wide, the other very high: the character reference is a line feed, so it has
  // a hundred lines.
  for (const std::string& name : {Repeated("W", 300), Repeated("a&#10;", 100)}) {
    HostedProduct product(*this);
    MControl& editor = product.Editor();
    Load(product, kWild, name);
    EXPECT_TRUE(std::isfinite(product.PlaySine(1000, 0.1, 50)));

    // The box is modal, so what is done in it is handed over before the click that opens it.
    WhenModal([&](MControl& areas) {
      Click(Spot(Find(areas, "ListBox"), 100, 40));
      ExpectFits(areas);
      Click(FindByText(areas, "Ok"));
    });
    Click(FindByText(editor, "Areas"));
    for (const auto& [button, window] :
         {std::pair("lfo0", "ModulatorEditor1"), {"multiparam0", "MultiParameterEditor1"}}) {
      Click(Find(editor, button));
      ExpectFits(FindWindow(window));
      FindWindow(window).Close(MModalValue::Cancel);
    }
    Click(FindCaptionButton(editor, "settings"));
    ChooseFromMenu(*this, {"MIDI settings"});
    ExpectFits(FindWindow("MIDISettings"));
    FindWindow("MIDISettings").Close(MModalValue::Cancel);

    MXMLItem stored = product.SaveState();
    // The second name is 100 times a letter and a line feed, which makes 200 characters; neither
    // name may come back shorter.
    EXPECT_GE(product.plugin.modulation.multiParameters[0].name.Length(), 200);
    stored.GetOrAddSubItem("ActivePreset")->SetAttribute("Edit", "0");
    product.LoadState(stored);
    EXPECT_TRUE(Find(editor, "Selector").IsShowing());
    ExpectFits(editor);
  }
}

TEST_F(WildState, CanBeReadAgainAfterItHasMovedIntoASlot) {
  HostedProduct product(*this);
  // The elements settings and Areas are the other two levels, so this state is exactly as deep as
  // the parser's limit.
  const int32_t depth = MXMLParser::kDeepest - 2;
  Load(product, "<settings><Areas>" + Repeated("<a>", depth) + Repeated("</a>", depth) + "</Areas></settings>");
  product.plugin.SelectPreset(1);
  ByteStream stored;
  product.SaveState().SaveToStream(stored, true, "utf-8");
  EXPECT_NO_THROW(ParseXml(stored.bytes));
}

// If every target counted, one move would set the gain a thousand million times.
TEST_F(WildState, DoesNotHangOnMultiparametersThatMultiplyEachOther) {
  // Elements count from 0 and parameter names from 1, so element 0 drives element 1 and so on to
  // the gain. With 180 targets in each of four links that is 180 to the fourth, 1049760000.
  const auto multiParameter = [](const std::string& index, const std::string& target) {
    const std::string element = "MultiParameter" + index;
    return "<" + element + ">" + Repeated("<Parameter FullRange='4' Value='0' ParameterName='" + target + "'/>", 180) +
           "</" + element + ">";
  };
  HostedProduct product(*this);
  Load(product, "<settings><MultiParameters>" + multiParameter("0", "MultiParameter 2") +
                    multiParameter("1", "MultiParameter 3") + multiParameter("2", "MultiParameter 4") +
                    multiParameter("3", "Output gain") + "</MultiParameters></settings>");
  product.Automate(product.plugin.FindParameterByID("MultiParameter 1"), 0.75);
  EXPECT_NEAR(product.plugin.GetParameter(product.plugin.FindParameterByID("Output gain")), 0.75, 1e-3);
}

}  // namespace
