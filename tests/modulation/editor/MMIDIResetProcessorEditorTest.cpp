/*
 * Opens the editor of a MIDI reset processor as a window without a parent or a plug-in's editor
 * around it. Clicks and typed text have to reach the processor, and grey controls have to follow
 * its switches.
 */
#include "modulation/editor/modulators/MMIDIResetProcessorEditor.h"
#include "plugin/midi/MMIDIResetProcessor.h"
#include "support/windows/WindowTest.h"

namespace {

struct Processor final : MMIDIResetProcessor {
  void Reset() override {}
};

using MIDIResetEditor = WindowTest;

TEST_F(MIDIResetEditor, IsAWindowOfItsOwnWithoutAParent) {
  Processor reset;
  reset.phase = 0.5;
  MMIDIResetProcessorEditor editor(nullptr, "MIDIResetEditor", reset, nullptr, MValueControlKind::Tracker);
  Open(editor);
  SavePicture(editor, "midi-reset");
  EXPECT_FALSE(Find(editor, "NoteOff").IsEnabled());

  Click(FindCaptionButton(editor, "enabled"));
  EXPECT_FALSE(Find(editor, "NoteOffOnlyLast").IsEnabled());
  Click(Find(editor, "NoteOff"));
  EXPECT_TRUE(Find(editor, "NoteOffOnlyLast").IsEnabled());
  // In degrees: 90 / 360 is the 0.25 found in the processor below.
  Find<MControlValue>(editor, "Phase").EnterText("90");
  Settle();
  EXPECT_TRUE(reset.enabled);
  EXPECT_TRUE(reset.onNoteOff);
  EXPECT_EQ(reset.phase, 0.25);

  // Written behind the editor's back, so it shows only after Actualise.
  reset.enabled = false;  // as by a preset
  editor.Actualise();
  Settle();
  EXPECT_FALSE(Find(editor, "NoteOff").IsEnabled());
}

}  // namespace
