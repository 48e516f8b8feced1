#pragma once

#include "core/text/Translate.h"
#include "widgets/files/MFileDialog.h"

// The file dialog for the samples of a signal generator. Answers nothing when the user cancels, and when the owner was
// deleted meanwhile.
inline std::optional<MString> AskForAudioFile(MControl& owner, const MString& title) {
  return AskForFileToOpen(owner, "AudioFileAnalysis", title,
                          {MakeFileFilter(Translate("Audio files"), {"flac", "mp3", "wav"})});
}
