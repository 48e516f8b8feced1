// Named ranges of frequencies, the ranges of instruments for example, as translucent bars in rows behind an equalizer's
// curves. The equalizer keeps them as XML; this is the window thread's copy of them, so painting needs no lock.
//
//   auto& areas = editor.EmplaceGraph<MAreasGraph>(equalizer.areas, equalizer.lock);
//   areas.Reload();                    after the equalizer has loaded settings
//   OpenAreasEditor(editor, areas);
#pragma once

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "graphs/MGraph.h"
#include "widgets/lists/MListBoxItem.h"

class MSynchronizer;
struct MXMLExchange;

class MAreasGraph : public MGraph {
 public:
  // Frequencies are log10 of hertz.
  static constexpr MGraphRange kFrequencies = {1.3010299956639813, 4.301029995663981};
  static constexpr double kDefaultFrequency = 2;
  static constexpr int32_t kDefaultRowHeight = 20;
  static constexpr double kDefaultOpacity = 0.5;

  // It is drawn while it is checked.
  struct Item : MListBoxItemBaseWithFeatures {
    Item() { SetCheck(MCheckBoxState::On); }

    MString name = "Undefined";
    double from = kDefaultFrequency, to = kDefaultFrequency;  // in either order
    MColor color = {255, 0, 0, 100};
    int32_t row = 0;
    int32_t height = 1;  // in rows

    bool IsShown() const { return GetCheck() != MCheckBoxState::Off; }
    MContentDataRef GetContent() const { return name; }
    MString GetText() const { return name; }
    void Store(const MXMLExchange& exchange);
  };

  // The element and its lock, which may be null, outlive the graph.
  MAreasGraph(MXMLItem& stored, MSynchronizer* lock);
  ~MAreasGraph() override { deletingEvent.Raise({nullptr, this}); }

  // Call Commit after a change.
  MOwnedList<Item> items;
  int32_t rowHeight = kDefaultRowHeight;  // before the style's zoom
  bool fromTop = false;
  bool invertRows = false;
  bool maximizeRows = true;  // the rows in use share the plot's height
  double areaOpacity = kDefaultOpacity;

  MEvent<MOnNotifyParams> loadedEvent;  // raised at once: all items are new
  MEvent<MOnNotifyParams> deletingEvent;

  // These read and write the equalizer's element, and repaint.
  void Reload();
  void Commit();
  void Exchange(const MXMLExchange& exchange);

  MGraphRanges GetRanges() const override { return {kFrequencies, {}}; }
  void Paint(MGraphEditor& editor, MDrawer& drawer) override;
  void AddMarks(MDrawer& drawer, std::vector<MRect>& marks) const override;

 private:
  // Those that are shown, with where they lie in the plot or beyond it.
  std::vector<std::pair<const Item*, MRect>> PlaceItems(const MGraphEditor& editor, MDrawer& drawer) const;
  void PaintItem(MDrawer& drawer, const Item& item, const MRect& rect) const;
  void Invalidate();

  MXMLItem& m_stored;
  MSynchronizer* const m_lock;
};
