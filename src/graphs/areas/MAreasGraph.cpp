#include "graphs/areas/MAreasGraph.h"

#include "core/threading/MLock.h"
#include "graphics/drawer/MDrawer.h"
#include "graphics/text/MFont.h"
#include "graphs/MGraphEditor.h"
#include "graphs/pixels.h"
#include "io/xml/MXMLExchange.h"

namespace {

constexpr MGraphRange kPlausible = {0, 6};  // 1 Hz to 1 MHz: an area may reach beyond the plot
constexpr int32_t kTallestRow = 10000;

// The same hue, far brighter or far darker.
MColor GetOutlineColor(MColor fill, uint8_t alpha) {
  constexpr int32_t kContrast = 180;
  uint8_t hue, saturation, value;
  fill.ToHSV(hue, saturation, value);
  MColor outline(0, 0, 0, alpha);
  outline.FromHSV(hue, saturation, std::clamp(value < 128 ? value + kContrast : value - kContrast, 0, 255));
  return outline;
}

}  // namespace

void MAreasGraph::Item::Store(const MXMLExchange& exchange) {
  MXMLExchange{exchange.storing, exchange.item->GetOrAddSubItem("Min")}.ExchangeValue("value", from);
  MXMLExchange{exchange.storing, exchange.item->GetOrAddSubItem("Max")}.ExchangeValue("value", to);

  MString colorText = exchange.storing ? color.ToHexText() : MString();
  auto check = static_cast<int32_t>(GetCheck());
  exchange.ExchangeValue("Color", colorText);
  exchange.ExchangeValue("Enabled", check);
  color.FromHexText(colorText);
  SetCheck(CheckStateFromNumber(check));

  exchange.ExchangeValue("Row", row);
  exchange.ExchangeValue("Height", height);
  exchange.ExchangeValue("Name", name);
  if (exchange.storing) return;
  for (double* frequency : {&from, &to}) *frequency = std::clamp(*frequency, kPlausible.min, kPlausible.max);
}

MAreasGraph::MAreasGraph(MXMLItem& stored, MSynchronizer* lock) : m_stored(stored), m_lock(lock) { Reload(); }

// --- Settings

void MAreasGraph::Exchange(const MXMLExchange& exchange) {
  exchange.ExchangeList(items, "Item", true);
  exchange.ExchangeUnlessDefault("RowHeight", rowHeight, kDefaultRowHeight);
  exchange.ExchangeUnlessDefault("FromTop", fromTop);
  exchange.ExchangeUnlessDefault("InvertRows", invertRows);
  exchange.ExchangeUnlessDefault("MaximizeRows", maximizeRows);
  exchange.ExchangeUnlessDefault("Alpha", areaOpacity, kDefaultOpacity);
  if (exchange.storing) return;
  rowHeight = std::clamp(rowHeight, 0, kTallestRow);
  areaOpacity = std::clamp(areaOpacity, 0.0, 1.0);
  loadedEvent.Raise({nullptr, this});
}

void MAreasGraph::Reload() {
  MXMLItem copy;
  {
    const MLockGuard guard(m_lock);
    copy = m_stored;
  }
  Exchange({false, &copy});
  Invalidate();
}

void MAreasGraph::Commit() {
  MXMLItem element("Areas");
  Exchange({true, &element});
  {
    const MLockGuard guard(m_lock);
    m_stored = element;
  }
  Invalidate();
}

void MAreasGraph::Invalidate() {
  if (GetEditor()) GetEditor()->Invalidate();
}

// --- Painting. Rows are reckoned in doubles, because a file may give them any number.

std::vector<std::pair<const MAreasGraph::Item*, MRect>> MAreasGraph::PlaceItems(const MGraphEditor& editor,
                                                                                MDrawer& drawer) const {
  MGraphRange used = {HUGE_VAL, -HUGE_VAL};
  for (const Item* item : items) {
    if (!item->IsShown()) continue;
    used.min = std::min<double>(used.min, item->row);
    used.max = std::max(used.max, static_cast<double>(item->row) + item->height);
  }

  const MRect& plot = editor.GetPlot();
  const double pitch = maximizeRows ? (plot.bottom - plot.top) / std::max(used.Size(), 1.0) : drawer.ScaleY(rowHeight);
  const auto xOf = [&](double frequency) {
    const double inView = editor.GetViewX().FractionOf(kFrequencies.FractionOf(frequency));
    return TruncatePixel(plot.left + (plot.right - plot.left) * inView);
  };
  const auto yOf = [&](double row) {
    return fromTop ? plot.top - RoundPixel(row * -pitch) : plot.bottom - RoundPixel(row * pitch);
  };

  std::vector<std::pair<const Item*, MRect>> places;
  for (const Item* item : items) {
    if (!item->IsShown()) continue;
    double row = invertRows ? used.max + used.min - item->row - item->height : item->row;
    if (maximizeRows) row -= used.min;
    const auto [left, right] = std::minmax({xOf(item->from), xOf(item->to)});
    const auto [top, bottom] = std::minmax({yOf(row), yOf(row + item->height)});
    places.push_back({item, {left, top, right, bottom}});
  }
  return places;
}

void MAreasGraph::Paint(MGraphEditor& editor, MDrawer& drawer) {
  const MDrawerClipGuard clip(drawer, editor.GetPlot(), true);
  for (const auto& [item, rect] : PlaceItems(editor, drawer)) PaintItem(drawer, *item, rect);
}

// The names.
void MAreasGraph::AddMarks(MDrawer& drawer, std::vector<MRect>& marks) const {
  for (const auto& [item, rect] : PlaceItems(*GetEditor(), drawer)) {
    MSize size;
    drawer.GetFont(MStdFont::Small)->MeasureText(item->name, size.width, size.height);
    const int32_t left = (rect.left + rect.right - size.width) / 2;
    marks.push_back(rect.Intersect({left, rect.top, left + size.width, rect.top + size.height}));
  }
}

void MAreasGraph::PaintItem(MDrawer& drawer, const Item& item, const MRect& rect) const {
  const auto alpha = static_cast<uint8_t>(areaOpacity * 255);
  // Areas often fill the whole plot. Squared, the usual opacity leaves it a plot, and the highest still hides it.
  drawer.FillRectangle(rect, item.color.Faded(alpha * alpha / 255), MColorOp::Alphablend);
  drawer.Rectangle(rect, GetOutlineColor(item.color, alpha), MColorOp::Alphablend);
  // The plot shines through, so only the style knows a colour that can be read on it. The name stands at the top, away
  // from the bands, most of which are around the middle.
  const MRect inside = {rect.left + 1, rect.top + 1, rect.right - 1, rect.bottom - 1};
  // A word that is too long ends at the edge: it would go on below, in lines of a few letters.
  MFont& font = *drawer.GetFont(MStdFont::Small);
  MString words = item.name;
  words.ReplaceChar(' ', "\n");
  MSize widest;
  font.MeasureText(words, widest.width, widest.height);
  const MDrawerClipGuard clip(drawer, inside, true);
  drawer.AlignedTextOut(font, inside, item.name, widest.width <= inside.Width() ? MTextCenter : MTextSingleLine,
                        drawer.GetColor(MStdColor::Text).Faded(std::min(2 * alpha, 255)), MColorOp::Alphablend);
}
