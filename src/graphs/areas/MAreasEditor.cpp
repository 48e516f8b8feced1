/*
 * Lets the user edit the areas of an MAreasGraph in a window whose controls work on the graph's
 * own fields and items, with no copy in between. A change is written to the graph first and then
 * handed on by Commit, either through the callback of m_bindings or in the handlers for the list,
 * the name and the color. The other way, a load raises loadedEvent, and Actualise refreshes the
 * list and then the properties. The graph has to outlive the controls, so its deletingEvent takes
 * them down.
 */
#include "graphs/areas/MAreasEditor.h"

#include "core/text/Translate.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MPanel.h"
#include "gui/layouts/layouts.h"
#include "io/xml/MXMLExchange.h"
#include "presets/editor/MPresetBar.h"
#include "values/UnitValues.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/buttons/buttonRows.h"
#include "widgets/colors/MColorButton.h"
#include "widgets/edits/MEdit.h"
#include "widgets/values/valueControls.h"

namespace {

constexpr int32_t kColumnWidth = 200;
// Bounds the trackers for row and height, not the data: Item::Store takes both from XML as they
// are.
constexpr int32_t kMostRows = 16;

// Each entry becomes a check box in AddGlobals, bound to its flag through the pointer to member. A
// further flag also needs a line in MAreasGraph::Exchange, or it would not be stored.
constexpr struct {
  const char* name;
  const char* title;
  const char* description;
  bool MAreasGraph::*flag;
} kSwitches[] = {
    {"MaximizeRows", "Maximize rows", "Makes the rows covert the entire area if possible.", &MAreasGraph::maximizeRows},
    {"FromTop", "Start on the top", "Makes the first row at the top of the editor as opposed to bottom.",
     &MAreasGraph::fromTop},
    {"InvertRows", "Invert rows", "Inverts the row order making the bottom one appear at the top.",
     &MAreasGraph::invertRows},
};

MControlValue& AddTracker(MControl& panel, const char* name, const char* label, MValueHolder value, const char* help) {
  MControlValue& tracker = AddValueControl(panel, MValueControlKind::Tracker, Translate(label), name, std::move(value));
  tracker.SetHelpText(Translate(help));
  return tracker;
}

MValueHolder MakeInteger(int32_t initial, int32_t least, int32_t most) {
  return std::make_unique<MValueNumber<int32_t>>(initial, least, most);
}

// Values are log10 of hertz, so the default of 2 is 100 Hz, and the tracker runs from 20 Hz to 20
// kHz.
MValueHolder MakeFrequency() {
  return std::make_unique<MValueFrequencyLog>(MAreasGraph::kDefaultFrequency, MAreasGraph::kFrequencies.min,
                                              MAreasGraph::kFrequencies.max);
}

}  // namespace

void OpenAreasEditor(MControl& owner, MAreasGraph& graph) {
  const MLifeGuard alive(owner);
  MAreasEditor window(&owner, "MEqualizerAreasEditor", graph);
  // The order of the operands matters: the owner can go while the menu is open, so alive must be
  // read after the menu returns.
  if (window.GetPresetBar().ShowPresetMenu(&owner) && alive) window.ShowModal(kKeepOwner);
}

// --- Building

MAreasEditor::MAreasEditor(MControl* ownerControl, const MString& windowName, MAreasGraph& graph)
    : MWindow(ownerControl, windowName, Translate("Area settings")),
      m_graph(graph),
      m_presets(*this, windowName),
      m_presetBar(std::make_unique<MPresetBar>(*this, m_presets)),
      m_bindings(nullptr, [this] { m_graph.Commit(); }) {
  SaveOnlyPlacement();
  m_presetBar->CreatePresetBar(true, false);
  AddGlobals(AddLayout<MLayoutTop>());
  MOkCancelButtons::Create(*this, MOkCancelButtons::OkOnly);
  AddList(AddLayout<MLayoutLeft>());
  AddProperties();

  // Connected after the controls are built, because Actualise goes on to ShowItem, which uses the
  // name, color and property controls without a test for null.
  m_graph.loadedEvent.Connect(this, [this] { Actualise(); });
  m_graph.deletingEvent.Connect(this, [this] { OnGraphDeleting(); });
  Actualise();
}

// Defined here because the header only declares MPresetBar, and the unique_ptr needs the complete
// type to delete it.
MAreasEditor::~MAreasEditor() = default;

void MAreasEditor::AddGlobals(MLayout& layout) {
  MPanel& panel = layout.Add<MPanel>("Globals", MPanel::Framed);
  panel.SetCaption(Translate("Global settings"));
  MLayoutGrid& grid = panel.AddLayout<MLayoutGrid>(2);
  m_bindings.Bind(AddTracker(panel, "RowHeight", "Row height", MakeInteger(MAreasGraph::kDefaultRowHeight, 2, 64),
                             "<name>Row height</name> defines how high a row is, unless the rows are maximized."),
                  m_graph.rowHeight);
  m_bindings.Bind(
      AddTracker(panel, "Opacity", "Opacity", std::make_unique<MValuePercents>(MAreasGraph::kDefaultOpacity, 0, 1),
                 "<name>Opacity</name> defines how clearly the areas are visible."),
      m_graph.areaOpacity);
  for (const auto& row : kSwitches) {
    auto& box = grid.Add<MCheckBoxWithInfo>(row.name, Translate(row.title), Translate(row.description));
    grid.SetHSpan(m_bindings.Bind(box, m_graph.*row.flag), 2);
  }
}

void MAreasEditor::AddList(MLayout& layout) {
  m_list = &layout.Add<MListBoxT<Item>>("ListBox");
  m_list->SetCaption(Translate("Areas"));
  m_list->minClientSizeX = kColumnWidth;
  m_list->itemChecks = m_list->itemMovable = true;
  // The list works on the graph's items themselves. A check or a move has therefore already
  // changed the graph when its event arrives, and only Commit is left to do.
  m_list->SetItemList(&m_graph.items);
  m_list->SelectEvent.Connect(this, [this] { ShowItem(); });
  m_list->CheckEvent.Connect(this, [this] { m_graph.Commit(); });
  m_list->MoveEvent.Connect(this, [this] { m_graph.Commit(); });

  MCaptionButton& add = m_list->AddCaptionButton("Add", MStdIcon::Plus);
  add.infoText = Translate("<name><img icon=plus> button</name> adds a new area.");
  add.clickEvent.Connect(this, [this] { OnAdd(); });
  MCaptionButton& remove = m_list->AddCaptionButton("Delete", MStdIcon::Minus);
  remove.infoText = Translate("<name><img icon=minus> button</name> deletes selected area.");
  remove.clickEvent.Connect(this, [this] { OnDelete(); });
}

void MAreasEditor::AddProperties() {
  MPanel& panel = AddClient<MPanel>("Properties", MPanel::Framed);
  m_properties = &panel;
  panel.SetCaption(Translate("Area properties"));
  panel.minClientSizeX = kColumnWidth;

  m_name = &panel.Add<MEdit>("Name");
  m_name->SetHelpText(Translate("<name>Name</name> is what the area is called in the graph."));
  m_name->changeEvent.Connect(this, [this] { OnNameEdited(); });
  panel.AddLabeledControl(Translate("Name"), *m_name);
  m_color = &panel.Add<MColorSelectButton>("Color");
  m_color->SetHelpText(Translate("<name>Color</name> is the color of the area in the graph."));
  m_color->changeEvent.Connect(this, [this] { OnColorEdited(); });
  panel.AddLabeledControl(Translate("Color"), *m_color);
  BindProperty(
      AddTracker(panel, "Min", "Min", MakeFrequency(), "<name>Min</name> is the frequency at which the area begins."),
      &Item::from);
  BindProperty(
      AddTracker(panel, "Max", "Max", MakeFrequency(), "<name>Max</name> is the frequency at which the area ends."),
      &Item::to);
  BindProperty(AddTracker(panel, "Row", "Row", MakeInteger(0, 0, kMostRows),
                          "<name>Row</name> defines in which row the area stands, so that areas need not overlap."),
               &Item::row);
  BindProperty(AddTracker(panel, "Height", "Height", MakeInteger(1, 1, kMostRows),
                          "<name>Height</name> defines how many rows the area is high."),
               &Item::height);
}

// Both lambdas call GetItem each time they run, so one control serves whichever area is selected.
// A new selection needs no new binding, only the Refresh in ShowItem.
template <class T>
void MAreasEditor::BindProperty(MControlValue& control, T Item::*field) {
  m_bindings.Bind(
      control, [this, field] { return GetItem().*field; }, [this, field](T value) { GetItem().*field = value; });
}

// --- Showing

MAreasGraph::Item& MAreasEditor::GetItem() {
  Item* item = m_list->GetCurrentItem();
  // With nothing selected, reads and writes end up in m_noItem, so callers need no test for null.
  // Don't keep the reference: deleting or loading items can end its life.
  return item ? *item : m_noItem;
}

void MAreasEditor::Actualise() {
  // Null before AddList has run and again after OnGraphDeleting.
  if (!m_list) return;
  m_list->Actualise();
  ShowItem();
}

void MAreasEditor::ShowItem() {
  const Item* item = m_list->GetCurrentItem();
  const MString itemName = item ? item->name : MString();
  // A text that is already there is left alone, so a refresh does not rewrite the field that the
  // user is typing in.
  if (m_name->GetText() != itemName) m_name->SetText(itemName);
  m_color->SetColor(GetItem().color);
  m_properties->SetEnabled(item != nullptr);
  m_bindings.Refresh();
}

// --- Editing

void MAreasEditor::OnAdd() {
  m_list->EmplaceItem();
  // The new item is the last one: with three before, the count is now 4 and the index 3.
  m_list->SetSelected(m_list->GetCount() - 1, false);
  m_graph.Commit();
  ShowItem();
  // Comes after ShowItem has put in the name, so that the whole "Undefined" is selected and typing
  // replaces it.
  m_name->SetFocus();
  m_name->SelectAll();
}

void MAreasEditor::OnDelete() {
  m_list->DeleteItemAt(m_list->GetCurrentIndex());
  m_graph.Commit();
  // The fields would otherwise go on showing the deleted area.
  ShowItem();
}

void MAreasEditor::OnNameEdited() {
  GetItem().name = m_name->GetText();
  // The list shows the names, so it has to follow each edit; a color needs no such step.
  m_list->Actualise();
  m_graph.Commit();
}

void MAreasEditor::OnColorEdited() {
  GetItem().color = m_color->GetShownColor();
  m_graph.Commit();
}

// The controls point into the graph, and may have edits queued for it.
void MAreasEditor::OnGraphDeleting() {
  // The event is raised in the body of the graph's destructor, so the items still exist while the
  // list that points to them is deleted.
  HideWindow();
  DeleteChildren();
  // Makes a later Actualise return at once instead of reaching for deleted controls.
  m_list = nullptr;
}

void MAreasEditor::StorePreset(MXMLItem& preset) { m_graph.Exchange({true, &preset}); }

bool MAreasEditor::LoadPreset(MXMLItem& preset) {
  m_graph.Exchange({false, &preset});
  // Exchange has filled the graph and refreshed the window through loadedEvent, but has not
  // touched the equalizer's element. Without Commit the next Reload would bring the old areas
  // back.
  m_graph.Commit();
  return true;
}
