/*
 * Clicks a clipboard manager's save and load buttons with prepared dialog answers, to show that a
 * band survives the trip through a file and that a damaged file alters nothing.
 */
#include "dsp/editor/equalizer/MClipboardManagerT.h"
#include "support/TemporaryFolder.h"
#include "support/windows/WindowTest.h"
#include "support/windows/choosing.h"

namespace {

using BandFiles = WindowTest;

TEST_F(BandFiles, KeepABandAndADamagedOneChangesNothing) {
  const TemporaryFolder folder;
  MStaticBandPoint band;
  MWindow& window = MakeWindow();
  window.SetMinClientSize(300, 50);
  MClipboardManagerT manager(window, band, nullptr, {.loadAndSave = true});
  int32_t changes = 0;
  manager.changedEvent.Connect(&window, [&] { ++changes; });
  Open(window);

  band.y = 6;
  // The answer has to be in place before the click that asks for the file.
  AnswerFileDialog(*this, folder.Path("boost.vovi"));
  Click(FindCaptionButton(window, "save"));
  band.y = 0;
  AnswerFileDialog(*this, folder.Path("boost.vovi"));
  Click(FindCaptionButton(window, "load"));
  EXPECT_EQ(band.y, 6);

  folder.Write("damaged.vovi", "no band");
  AnswerFileDialog(*this, folder.Path("damaged.vovi"));
  AnswerModal("Close");
  Click(FindCaptionButton(window, "load"));
  EXPECT_EQ(band.y, 6);
  // One change for three clicks: the good load counts, the save and the failed load do not.
  EXPECT_EQ(changes, 1);
}

}  // namespace
