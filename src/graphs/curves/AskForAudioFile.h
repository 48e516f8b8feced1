// The audio files that the user chooses.
#pragma once

#include "core/text/Translate.h"
#include "io/audio/MSampleData.h"
#include "widgets/dialogs/WaitForThread.h"
#include "widgets/files/MFileDialog.h"

// The file dialog for the samples of a signal generator. Answers nothing when the user cancels, and when the owner was
// deleted meanwhile.
inline std::optional<MString> AskForAudioFile(MControl& owner, const MString& title) {
  return AskForFileToOpen(owner, "AudioFileAnalysis", title,
                          {MakeFileFilter(Translate("Audio files"), {"flac", "mp3", "wav"})});
}

// A long file takes seconds, and one on a server that is gone takes minutes: so another thread reads it, as
// WaitForThread says.
[[nodiscard]] inline bool WaitForAudioFile(MControl& owner, std::function<void(MProgress&)> read) {
  return WaitForThread(owner, Translate("Loading the file..."), std::move(read), kQuietFileMs);
}

// Null when the user has had enough, and when the owner was deleted meanwhile. Throws when the file can't be read.
inline std::shared_ptr<const MSampleData> ReadAudioFile(MControl& owner, const MString& path) {
  const auto sample = std::make_shared<MSampleData>();
  return WaitForAudioFile(owner, [=](MProgress&) { sample->LoadFromFile(path); }) ? sample : nullptr;
}
