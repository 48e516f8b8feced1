// The window "Area settings": how the areas of a graph are laid out, their list, and the properties of the one that is
// selected. Every edit goes to the graph at once. Setups are kept in a preset library of the window's name.
#pragma once

#include "graphs/areas/MAreasGraph.h"
#include "gui/controls/MWindow.h"
#include "presets/MPresetManager.h"
#include "widgets/lists/MListBoxT.h"
#include "widgets/values/MBindings.h"

class MColorButton;
class MEdit;
class MPresetBar;

class MAreasEditor : public MWindow {
 public:
  // When the graph is deleted, the window closes.
  MAreasEditor(MControl* ownerControl, const MString& windowName, MAreasGraph& graph);
  ~MAreasEditor() override;

  MPresetBar& GetPresetBar() const { return *m_presetBar; }
  void StorePreset(MXMLItem& preset);
  bool LoadPreset(MXMLItem& preset);

  void Actualise() override;

 private:
  using Item = MAreasGraph::Item;

  void AddGlobals(MLayout& layout);
  void AddList(MLayout& layout);
  void AddProperties();
  // To that field of whichever area is selected.
  template <class T>
  void BindProperty(MControlValue& control, T Item::*field);
  // Without areas, one that nobody sees.
  Item& GetItem();
  void ShowItem();

  void OnAdd();
  void OnDelete();
  void OnNameEdited();
  void OnColorEdited();
  void OnGraphDeleting();

  MAreasGraph& m_graph;
  Item m_noItem;
  MPresetManagerT<MAreasEditor> m_presets;
  std::unique_ptr<MPresetBar> m_presetBar;
  MBindings m_bindings;

  MListBoxT<Item>* m_list = nullptr;
  MControl* m_properties = nullptr;
  MEdit* m_name = nullptr;
  MColorButton* m_color = nullptr;
};

// What the button "Areas" does: the menu of the setups, and after its "Edit" the window. Both are modal, so the owner,
// which the graph goes with, may be gone on return.
void OpenAreasEditor(MControl& owner, MAreasGraph& graph);
