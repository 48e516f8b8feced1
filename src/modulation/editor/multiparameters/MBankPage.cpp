/*
 * Builds and runs the page on which the banks of a multiparameter are edited. Refresh compares the
 * targets and the number of banks with what the columns were built for, and rebuilds the columns
 * only if they differ; it then calls Actualise, which fetches values and moves the light. Edits go
 * through two sets of bindings: the bank count under the plugin's processing lock, everything else
 * under the multiparameter's lock. Commands that run for long or open a menu check afterwards that
 * their controls still exist.
 */
#include "modulation/editor/multiparameters/MBankPage.h"

#include "core/text/Translate.h"
#include "graphics/drawer/MDrawer.h"
#include "gui/controls/MSpacer.h"
#include "gui/layouts/layouts.h"
#include "modulation/editor/outputGain.h"
#include "modulation/editor/targets/MTargetValue.h"
#include "widgets/buttons/MButton.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/dialogs/messages.h"
#include "widgets/menus/MMenu.h"
#include "widgets/scrolling/MScroller.h"

namespace {

constexpr char kInterpolateHelp[] =
    "<name>Interpolate values</name> makes the parameter move smoothly between the banks.<p><example>With bank A at "
    "0% and bank B at 100%, a multiparameter value of 30% gives 30% when interpolating, and otherwise 0%, the value "
    "of the nearest bank.</example>";
constexpr char kBankControlHelp[] =
    "<name>Bank control panel</name> holds the banks. Set the number of banks, set the plugin's parameters as you "
    "want them for a bank and press that bank's <img icon=save> button. Use a bank's <img icon=load> button to recall "
    "it, before you change and save it again.";
constexpr char kBankCountHelp[] =
    "<name>Number of banks</name> defines how many banks there are. Changing it spreads the range from 0% to 100% "
    "over a different number of banks, which changes what automated values of the multiparameter mean.";
constexpr char kSortUpHelp[] =
    "<name><img icon=up> Sort banks button</name> reorders the banks so that values of selected parameters are "
    "increasing.";
constexpr char kSortDownHelp[] =
    "<name><img icon=down> Sort banks button</name> reorders the banks so that values of selected parameters are "
    "decreasing.";
constexpr char kReverseHelp[] =
    "<name>Reverse button</name> reverses the order of banks, so that the first bank contains values of the "
    "previously last one and vice versa.";
constexpr char kAutoGainHelp[] =
    "<name>Auto-gain button</name> sets the output gain of each bank so that it is as loud as the input. The main "
    "gain parameter must be one of the targets, and audio must be playing. It takes several seconds, depending on the "
    "number of banks.";
constexpr char kLoadHelp[] =
    "<name><img icon=load> button</name> loads the bank settings by settings all associated parameters to the values "
    "in particular bank.";
constexpr char kSaveHelp[] =
    "<name><img icon=save> button</name> saves the bank settings by storing current values of all associated "
    "parameters into the particular bank.";
constexpr char kProcessHelp[] =
    "<name><img icon=Process> button</name> provides some additional options related to the bank.";

}  // namespace

// --- A column

class MBankColumn::Label final : public MControl {
 public:
  // The label only displays, so the keyboard focus skips it.
  Label(MControl* column, const MString& labelName) : MControl(column, labelName) {
    controlType = MControlType::NoBackground;
    flags.tabStop = false;
    SetMinClientSize(56, 18);
  }

  void Paint(MDrawer& drawer) override {
    // The cast holds because Label is private to MBankColumn and is created only in its
    // constructor, with the column as parent.
    const auto& column = static_cast<const MBankColumn&>(*parent);
    // The light stays translucent, so that the number can be read on it in every style.
    const MColor light = GetColor(MStdColor::Highlight).Faded(kFullLightOpacity).Faded(column.GetHighlight());
    drawer.FillRectangle(clientRect, GetColor(MStdColor::Shape).Faded(kGroundOpacity), MColorOp::Alphablend);
    drawer.FillRectangle(clientRect, light, MColorOp::Alphablend);
    // Drawn last, over both fills. The column's name is the bank's number, so it needs no text of
    // its own.
    MContentDataRef(column.name, MContentDataRef::kCentered)->Draw(drawer, clientRect);
  }

 private:
  static constexpr int32_t kGroundOpacity = 15, kFullLightOpacity = 110;
};

MBankColumn::MBankColumn(MControl* parentControl, const MString& number)
    : MContainer(parentControl, number), m_label(AddLayout<MLayoutTop>().Add<Label>("Label")) {}

// Repaints only on a change. Actualise sets the light of every column each time, and mostly the
// level stays as it was.
void MBankColumn::SetHighlight(uint8_t level) {
  if (std::exchange(m_highlight, level) != level) m_label.Invalidate();
}

// --- Building the page

MBankPage::MBankPage(MControl* parentControl, const MString& pageName, MModulationEditor& editor,
                     MMultiParameter& multiParameter, TargetPanel& targets)
    : MContainer(parentControl, pageName), m_editor(editor), m_multiParameter(multiParameter), m_targets(targets) {
  // The target is looked up anew at each read and write, so the check box follows the selection in
  // the target panel.
  m_values
      .Bind(
          AddLayout<MLayoutTop>().Add<MCheckBox>("Interpolate", Translate("Interpolate values")),
          [this] { return m_targets.GetSelectedTarget().interpolate; },
          [this](bool on) { m_targets.GetSelectedTarget().interpolate = on; })
      .SetHelpText(Translate(kInterpolateHelp));

  auto& panel = AddClient<MPanel>("Banks", Framed);
  panel.SetCaption(Translate("Bank control"), MCaptionType::Small);
  panel.SetHelpText(Translate(kBankControlHelp));

  auto& settings = panel.AddLayout<MLayoutTop>().Add<MContainer>("Settings");
  auto& count = settings.Add<MTracker>(
      "Banks", std::make_unique<MValueNumber<int32_t>>(4, 2, MMultiParameter::kLargestBankCount));
  count.SetHelpText(Translate(kBankCountHelp));
  // The count has bindings of its own because it needs the processing lock and a refresh of the
  // editor's captions after an edit, neither of which the bank values use.
  settings.AddLabeledControl(Translate("Number of banks"), m_bankCount.Bind(count, multiParameter.bankCount));

  AddCommands(panel.AddLayout<MLayoutTop>());
  m_scroller = &panel.AddClient<MScroller>("Scroller");
  m_scroller->SetMinClientSize(0, 180);
  // Has to come last, since it fills m_scroller. The list of columns is still empty, so a positive
  // bank count leads to the first build.
  Refresh();
}

void MBankPage::AddCommands(MLayout& row) {
  row.Add<MButton>("SortUp", MContentDataRef(Translate("Sort banks"), MStdIcon::Up), [this] { OnSort(false); })
      .SetHelpText(Translate(kSortUpHelp));
  row.Add<MButton>("SortDown", MContentDataRef(Translate("Sort banks"), MStdIcon::Down), [this] { OnSort(true); })
      .SetHelpText(Translate(kSortDownHelp));
  row.Add<MButton>("Reverse", Translate("Reverse"), [this] { m_multiParameter.ReverseBanks(); })
      .SetHelpText(Translate(kReverseHelp));
  // Commands that do not depend on gain correction belong above this line, as the return skips
  // whatever follows.
  if (!m_editor.plugin.CanCorrectGain()) return;
  row.Add<MButton>("Auto-gain", Translate("Auto-gain"), [this] { OnAutoGain(); }).SetHelpText(Translate(kAutoGainHelp));
}

// Banks are counted from 0 in the code and from 1 on the screen, so bank 0 gets the caption "1".
void MBankPage::AddColumn(MLayout& row, int32_t bank) {
  auto& column = row.Add<MBankColumn>(MString::FromInt64(bank + 1));
  m_columns.push_back(&column);
  const auto addButton = [&](const char* buttonName, const MContentDataRef& content, const char* help) -> MButton& {
    auto& button = column.AddLayout<MLayoutTop>().Add<MButton>(buttonName, content);
    button.SetHelpText(Translate(help));
    // The buttons are the same in every column, so only the first column's are listed in the
    // parent's help.
    button.flags.listedInParentHelp = bank == 0;
    return button;
  };
  addButton("Load", MStdIcon::Load, kLoadHelp).clickEvent.Connect(this, [=, this] { m_multiParameter.LoadBank(bank); });
  addButton("Save", MStdIcon::Save, kSaveHelp).clickEvent.Connect(this, [=, this] { OnSaveBank(bank); });
  addButton("Random", "R", "<name>R button</name> loads random settings to the bank.")
      .clickEvent.Connect(this, [=, this] { m_multiParameter.RandomizeBank(bank); });
  MButton& process = addButton("Process", MStdIcon::Process, kProcessHelp);
  // The bank is captured by copy, but the button by reference: it is a control owned by the
  // layout, not a local object, and it is what the menu is opened on.
  process.clickEvent.Connect(this, [this, bank, &process] { ShowProcessMenu(bank, process); });

  column.AddLayout<MLayoutTop>().Add<MSpacer>("gap", MSize{4, 4});
  auto& values = column.AddLayout<MLayoutTop>().Add<MContainer>("values");
  for (int32_t position = 0; position < std::ssize(m_parameters); ++position) {
    // The parameter's index is copied into the lambda, so the value keeps showing the parameter
    // that the column was built for.
    auto value = std::make_unique<MTargetValue>(m_editor.plugin, 0.5,
                                                [parameter = m_parameters[position]] { return parameter; });
    auto& targets = m_multiParameter.targets;  // which may have become fewer meanwhile
    auto& button = values.AddLayout<MLayoutTop>().Add<MValueButton>(MString::FromInt64(position), std::move(value));
    button.SetHelpText(Translate("<name>Bank values</name> are what the bank sets the parameters to."));
    button.flags.listedInParentHelp = bank == 0 && position == 0;
    // The position is checked at each access, because a target can be removed before Refresh
    // rebuilds the columns. With columns built for three targets and one removed, the button at
    // position 2 reads 0 and its edits are dropped, where an unchecked access would go past the
    // end.
    m_values.Bind(
        button, [=, &targets] { return position < targets.Count() ? targets[position]->bankValues[bank] : 0.f; },
        [=, &targets](float edited) {
          if (position < targets.Count()) targets[position]->bankValues[bank] = edited;
        });
  }
}

// --- Showing

void MBankPage::Refresh() {
  std::vector<int32_t> parameters;
  int32_t count;
  {
    // Both locks are held while the targets and the count are read, so that the two belong
    // together. The controls are built after the locks are released.
    const MLockGuard processing(&m_editor.plugin.processingLock), guard(&m_multiParameter.GetLock());
    // In any other mode the count is 0, which removes all columns.
    count = m_multiParameter.mode == MMultiParameterMode::Banks ? m_multiParameter.bankCount.Get() : 0;
    for (const MParameterTarget* target : m_multiParameter.targets) parameters.push_back(target->index);
  }
  // Only indices and the count are compared. A changed bank value does not rebuild anything, so
  // the controls survive while the user is editing them.
  if (parameters != m_parameters || count != std::ssize(m_columns)) {
    m_parameters = std::move(parameters);
    // The pointers go before the controls they point to are deleted, so that none is left
    // dangling.
    m_columns.clear();
    {
      // Holds back redrawing while the columns are replaced. Its scope ends before the scroller is
      // actualised.
      const MRootRedrawGuard building(*this);
      m_scroller->GetContainer().DeleteChildren();
      auto& row = m_scroller->GetContainer().AddLayout<MLayoutTop>();
      for (int32_t bank = 0; bank < count; ++bank) AddColumn(row, bank);
    }
    m_scroller->Actualise();
  }
  Actualise();
}

void MBankPage::Actualise() {
  m_bankCount.Refresh();
  m_values.Refresh();
  ShowBankPosition();
}

// The two banks between which the value lies share the light.
void MBankPage::ShowBankPosition() {
  // With 5 columns and a value of 0.3 the position is 4 * 0.3 = 1.2. So below is 1 and share is
  // 0.2 * 255 = 51: the column at index 1 gets 204, the one at index 2 gets 51 and the rest 0. At
  // a value of 1 the position is 4, share is 0 and the last column has the full light.
  const double position = (std::ssize(m_columns) - 1) * m_multiParameter.value.GetValue();
  const auto below = static_cast<int32_t>(position);
  const auto share = static_cast<uint8_t>(RoundHalfUp((position - below) * 255));
  for (int32_t bank = 0; bank < std::ssize(m_columns); ++bank) {
    m_columns[bank]->SetHighlight(bank == below ? 255 - share : bank == below + 1 ? share : 0);
  }
}

// --- What the user does

void MBankPage::OnSaveBank(int32_t bank) {
  {
    // The lock keeps processing out while the current parameter values are captured. It is
    // released before Actualise, which takes the locks of the bindings itself.
    const MLockGuard processing(&m_editor.plugin.processingLock);
    m_multiParameter.CaptureBank(bank);
  }
  Actualise();
}

void MBankPage::ShowProcessMenu(int32_t bank, MControl& button) {
  MMenu menu(nullptr, "PresetProcessMenu");
  // The entry's result is the zero-based place, which MoveBank takes as it is. The bank's own
  // place is listed but disabled, so the entries still match the columns.
  for (int32_t place = 0; place < std::ssize(m_columns); ++place) {
    menu.AddEntry(Translate("Move to bank ") + MString::FromInt64(place + 1), MStdIcon::Process, place).enabled =
        place != bank;
  }
  // The page can be rebuilt or closed while the menu is open, which deletes the button. In that
  // case the && stops before any member is touched, and the bank number, which may no longer
  // apply, is not used.
  const MLifeGuard alive(button);
  if (menu.ShowModal(&button) == MModalValue::Ok && alive) m_multiParameter.MoveBank(bank, menu.GetResultValue());
}

void MBankPage::OnSort(bool descending) {
  // The step is opened before the lock is taken, and as locals are destroyed in reverse order, it
  // ends after the lock is released.
  const MUserStep step(m_editor.plugin);
  const MLockGuard guard(&m_multiParameter.GetLock());
  // The banks are ordered by the values of the target selected in the target panel, so the result
  // depends on that selection.
  m_multiParameter.SortBanks(m_targets.GetSelectedPosition(), descending);
}

void MBankPage::OnAutoGain() {
  // Levelling takes several seconds, and the window may be closed meanwhile. The guard is
  // therefore checked before each later use of the page, in the error message as well as at the
  // end.
  const MLifeGuard alive(*this);
  try {
    LevelAllBanks(m_editor.plugin, m_multiParameter, *this);
  } catch (const MException& error) {
    if (alive) ShowErrorMessage(error, this);
  }
  // Also reached after a reported error, so the page shows whatever the banks hold by then.
  if (alive) Actualise();
}
