/*
 * Shows coloured areas of the frequency range in a graph, and edits them in a window of their own.
 * The areas are kept as XML in m_stored, which the graph holds on to: Load replaces the XML and
 * has the graph read it again, while edits in the window are written back to it. Tests check the
 * pixels of the plot, the graph's items, or a second graph built from m_stored, which shows what
 * has really been stored. The editing window is modal, so what is to happen in it has to be set up
 * before it is opened.
 */
#include <gmock/gmock.h>

#include "graphics/MBitmap.h"
#include "graphs/MGraphEditor.h"
#include "graphs/areas/MAreasEditor.h"
#include "support/windows/WindowTest.h"
#include "support/windows/choosing.h"
#include "support/windows/typing.h"
#include "support/xml.h"
#include "widgets/colors/MColorEditorField.h"

namespace {

using testing::ElementsAre;

// From 200 Hz to 2 kHz: the middle third of the plot.
std::string Area(const std::string& name, const std::string& attributes) {
  // The ends are logarithms: 3.30103 for 2000 Hz and 2.30103 for 200 Hz. Min holds the greater
  // one, so drawing such an area also depends on the ends being put in order.
  return "<Item Name='" + name + "' " + attributes + "><Min value='3.30103'/><Max value='2.30103'/></Item>";
}

// Lets the tests write attributes in single quotes, which need no escapes in a C++ string.
MXMLItem Parse(std::string text) {
  std::ranges::replace(text, '\'', '"');
  return ParseXml(text);
}

std::string Written(const MXMLItem& item) {
  ByteStream stream;
  item.SaveToStream(stream, true, "utf-8");
  return stream.bytes;
}

class Areas : public WindowTest {
 protected:
  void OpenGraph() {
    m_window = &MakeWindow();
    m_window->SetMinClientSize(500, 260);
    m_editor = &m_window->AddClient<MGraphEditor>("Graph");
    m_graph = &m_editor->EmplaceGraph<MAreasGraph>(m_stored, nullptr);
    Open(*m_window);
  }
  void Load(const std::string& settings, const std::string& items) {
    if (!m_window) OpenGraph();
    // Assigning keeps the object that the graph refers to and changes its content, so Reload finds
    // the new areas.
    m_stored = Parse("<Areas " + settings + ">" + items + "</Areas>");
    m_graph->Reload();
    Settle();
  }
  // The lowest and the highest line of the plot, from its bottom, that is filled with the colour.
  std::vector<int32_t> Filled(MColor color) {
    const MRect plot = m_editor->GetPlot();
    const MBitmap picture = Picture(*m_editor);
    std::vector<int32_t> lines;
    for (int32_t y = plot.bottom; y >= plot.top; --y) {
      // The area begins at a third of the width, so 35 percent lies just inside it. The comparison
      // is exact: a translucent area is not found, which is why the caller sets Alpha to 1.
      if (picture.GetPixel(plot.left + plot.Width() * 35 / 100, y) == color) lines.push_back(plot.bottom - y);
    }
    return lines.empty() ? lines : std::vector{lines.front(), lines.back()};
  }
  // Opens the window, runs act in it and closes it with Ok. WhenModal comes first, because
  // OpenAreasEditor does not return before the window is closed.
  void Edit(std::function<void(MControl& window)> act) {
    WhenModal([this, act](MControl& window) {
      act(window);
      Click(FindByText(window, "Ok"));
    });
    OpenAreasEditor(*m_editor, *m_graph);
    Settle();
  }
  static MListBoxBase& List(MControl& window) { return Find<MListBoxBase>(window, "ListBox"); }

  MXMLItem m_stored{"Areas"};
  MWindow* m_window = nullptr;
  MGraphEditor* m_editor = nullptr;
  MAreasGraph* m_graph = nullptr;
};

// Rows are 20 high by default, so row 2 reaches from 40 to 60. Inverted, rows 2 and 3 change
// places; maximised, these two share the whole height. The red area in row 5 is switched off: if
// it were counted, both results would differ, and if it were drawn, its pixels would be found.
TEST_F(Areas, RowsAreLaidOutAsTheSettingsSay) {
  OpenGraph();
  const int32_t top = m_editor->GetPlot().Height() - 1, middle = (top + 1) / 2;
  const struct {
    const char* settings;
    int32_t from, to;  // of the red area's outline
  } cases[] = {
      {"", 40, 60},
      {"RowHeight='30'", 60, 90},
      {"InvertRows='1'", 60, 80},
      {"FromTop='1'", top - 60, top - 40},
      {"MaximizeRows='1'", 0, middle},
      {"MaximizeRows='1' InvertRows='1'", middle, top},
  };
  for (const auto& test : cases) {
    Load(std::string("Alpha='1' ") + test.settings, Area("", "Color='FF0000' Row='2'") +
                                                        Area("", "Color='00FF00' Row='3'") +
                                                        Area("", "Color='FF0000' Row='5' Enabled='0'"));
    // The outline has another colour than the filling, so the first and the last red line lie one
    // pixel inside.
    EXPECT_THAT(Filled({255, 0, 0}), ElementsAre(test.from + 1, test.to - 1)) << test.settings;
  }
}

TEST_F(Areas, LeaveThePlotPaleAndTheirNamesAtItsTop) {
  const auto paint = [this](const std::string& items) {
    Load("MaximizeRows='1'", items);
    return Picture(*m_editor);
  };
  const MBitmap empty = paint(""), plain = paint(Area("", "Color='FF0000'"));
  const MRect& plot = m_editor->GetPlot();
  const MPoint beside = {plot.left + plot.Width() * 35 / 100, plot.top + plot.Height() * 45 / 100};
  const int32_t before = empty.GetPixel(beside.x, beside.y).green, after = plain.GetPixel(beside.x, beside.y).green;
  EXPECT_LT(after, before);
  // The area darkens the ground by less than a third, so that curves and grid can still be read.
  EXPECT_GT(after, before * 2 / 3);

  std::vector<int32_t> lowest;
  for (const std::string name : {"Voice", "VoiceVoiceVoiceVoiceVoiceVoiceVoice"}) {
    const MBitmap named = paint(Area(name, "Color='FF0000'"));
    int32_t strongest = 0;
    lowest.push_back(plot.top);
    for (int32_t y = plot.top; y <= plot.bottom; ++y) {
      for (int32_t x = plot.left; x <= plot.right; ++x) {
        // The two pictures differ in the name alone, so each difference is ink of the text, and
        // the last line with ink is its lower end.
        const int32_t ink = std::abs(named.GetPixel(x, y).green - plain.GetPixel(x, y).green);
        if (ink > 0) lowest.back() = y;
        strongest = std::max(strongest, ink);
      }
    }
    EXPECT_GT(strongest, 100);
  }
  EXPECT_LT(lowest[0], plot.top + plot.Height() / 4);
  EXPECT_EQ(lowest[1], lowest[0]) << "a word that is too long stays in its line";
}

// The numbers are the limits of 32-bit integers and powers far beyond any frequency; row plus
// height alone would overflow in 32 bits. Drawing must not reach the pixel two steps left of the
// plot.
TEST_F(Areas, SenselessNumbersAreDrawnInsideThePlot) {
  OpenGraph();
  const Spot beside(*m_editor, m_editor->GetPlot().left - 2, m_editor->GetPlot().top + 30);
  const MColor before = PixelAt(beside);
  for (const char* settings : {"MaximizeRows='1' InvertRows='1' Alpha='1e300'", "RowHeight='2147483647'"}) {
    Load(settings, Area("a", "Height='0'"));
    Load(settings, Area("a", "Row='2147483647' Height='2147483647'") +
                       "<Item Row='-2147483648' Height='2147483647'><Min value='-1e300'/><Max value='1e300'/></Item>");
    EXPECT_EQ(PixelAt(beside), before);
  }
}

TEST_F(Areas, WhatIsMissingInAFileHasItsDefault) {
  Load("", "<Item/>" + Area("Voice", "Color='00FF0080' Enabled='0' Row='3' Height='2'"));
  // Writes the areas back into m_stored, with each default spelled out. The ends of Voice stay as
  // they were given, the greater one in Min.
  m_graph->Commit();
  const MXMLItem expected = Parse(
      "<Areas><Item Color='000000FF' Enabled='1' Row='0' Height='1' Name='Undefined'><Min value='2'/><Max value='2'/>"
      "</Item>" +
      Area("Voice", "Color='00FF0080' Enabled='0' Row='3' Height='2'") + "</Areas>");
  EXPECT_EQ(Written(m_stored), Written(expected));
}

TEST_F(Areas, EveryEditInTheWindowIsStored) {
  Load("MaximizeRows='1'", "");
  // Reads the XML afresh at each call, so a check sees what has been stored while the window is
  // still open.
  const auto stored = [this] { return std::make_unique<MAreasGraph>(m_stored, nullptr); };
  Edit([&](MControl& window) {
    EXPECT_FALSE(Find(window, "Min").IsEnabled());
    // Deleting from an empty list must do no harm.
    Click(FindCaptionButton(List(window), "Delete"));
    for (const char* name : {"Bass", "Voice", "Air"}) {
      Click(FindCaptionButton(List(window), "Add"));
      // A new area's name can be typed at once, without a click into the list.
      Type(name);
    }
    EXPECT_EQ(stored()->items[2]->name, "Air");
    // The area added last is still selected, so "Air" goes and "Bass" and "Voice" stay.
    Click(FindCaptionButton(List(window), "Delete"));
    EXPECT_EQ(stored()->items.Count(), 2);

    Click(RowSpot(List(window), "Bass"));
    TypeValue(*this, Find(window, "Max"), "1000");
    TypeValue(*this, Find(window, "Row"), "40");
    // The field takes 1000 Hz and stores its logarithm, 3. A row of 40 is limited to 16.
    EXPECT_NEAR(stored()->items[0]->to, 3, 1e-9);
    EXPECT_EQ(stored()->items[0]->row, 16);
    // The colour window is modal inside a modal window, so its answer too has to be ready before
    // the click that opens it.
    WhenModal([&](MControl& colors) {
      Click(Spot::Across(*FindAll<MColorEditorField>(colors).at(0), 0.3, 0.3));
      Click(Find(colors, "buttonok"));
    });
    Click(Find(window, "Color"));
    EXPECT_NE(stored()->items[0]->color, stored()->items[1]->color);

    Click(CheckBoxSpot(List(window), "Voice"));
    EXPECT_FALSE(stored()->items[1]->IsShown());
    Drag(RowSpot(List(window), "Voice"), RowSpot(List(window), "Bass"));
    EXPECT_EQ(stored()->items[0]->name, "Voice");
    Click(Find(window, "MaximizeRows"));
    EXPECT_FALSE(stored()->maximizeRows);
  });

  // The window remembers nothing that would overwrite other areas.
  Load("MaximizeRows='1'", Area("Voice", "Row='1'"));
  // Closing the window with Ok and no change must leave the newly loaded areas and settings alone.
  Edit([](MControl&) {});
  EXPECT_TRUE(m_graph->maximizeRows);
  EXPECT_TRUE(m_graph->items[0]->IsShown());
}

TEST_F(Areas, TheWindowFollowsALoadAndOutlivesItsOwner) {
  Load("", Area("Bass", "") + Area("Voice", ""));
  WhenModal([&](MControl& window) {
    Click(RowSpot(List(window), "Voice"));
    // The selected area vanishes while the window is open. The window has to show the new list,
    // and the height typed next has to reach the new area.
    Load("", Area("Drums", ""));
    EXPECT_THAT(RowTexts(List(window)), ElementsAre("Drums"));
    TypeValue(*this, Find(window, "Height"), "3");
    EXPECT_EQ(m_graph->items[0]->height, 3);
    // The graph and its editor go while their window is still open. The window has to close by
    // itself, which is why Edit with its click on Ok is not used here; m_editor and m_graph must
    // not be touched afterwards.
    Destroy(*m_window);
  });
  OpenAreasEditor(*m_editor, *m_graph);
  EXPECT_TRUE(OpenWindows().empty());
}

TEST_F(Areas, APresetIsLoadedFromTheMenuWithoutTheWindow) {
  Load("RowHeight='33'", Area("Voice", ""));
  // A temporary editor provides the settings for the preset. The graph is then emptied, so that a
  // row height of 33 can come from the preset alone.
  MPresetManagerT<MAreasEditor>(Make<MAreasEditor>(nullptr, "other", *m_graph), "MEqualizerAreasEditor")
      .AddPreset("Singers");
  Load("", "");
  AnswerMenu(*this, {"Singers"});
  OpenAreasEditor(*m_editor, *m_graph);
  // Read from the XML, not from the graph: the preset must be stored, not just shown.
  const MAreasGraph stored(m_stored, nullptr);
  EXPECT_EQ(stored.rowHeight, 33);
  EXPECT_EQ(stored.items.Count(), 1);
}

TEST_F(Areas, TheWindowShowsTheSelectedAreaInBothLooks) {
  for (const Look look : {Look::Dark, Look::Light}) {
    const std::string suffix = look == Look::Dark ? "-dark" : "-light";
    SetLook(look);
    // Load opens a graph only while m_window is null, and after the first round it still holds the
    // old address. So each round opens its own.
    OpenGraph();
    // The last area has no Max and gets the default 2, which makes it reach from 1.5 to 2.
    Load("MaximizeRows='1'", Area("Voice", "Color='FF000064'") + Area("Piano", "Color='2080FF64' Row='1' Height='2'") +
                                 "<Item Name='Bass drum' Color='00600064' Row='1'><Min value='1.5'/></Item>");
    SavePicture(*m_window, "areas" + suffix);
    Edit([&](MControl& window) {
      Click(RowSpot(List(window), "Piano"));
      EXPECT_EQ(Find<MControlValue>(window, "Height").GetValue()->GetText(), "2");
      SavePicture(window, "areas-window" + suffix);
    });
    Destroy(*m_window);
  }
}

}  // namespace
