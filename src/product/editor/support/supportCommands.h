// The user's dealings with the maker: asking for updates, and sending a note, a preset or a mail. Each tells the user
// how it went, and returns when that box is closed. Without the maker's address they throw, and nothing is started.
#pragma once

#include "product/MVantorelAudioEffectPlugin.h"

void CheckForUpdates(MVantorelAudioEffectPlugin::MCustomEditor& editor);
void MailToSupport(MVantorelAudioEffectPlugin::MCustomEditor& editor);

// In the user's browser.
void OpenWebPage(const MString& path);

// These two ask first what to send, and also throw when it could not be sent.
void SendNoteToMaker(MVantorelAudioEffectPlugin::MCustomEditor& editor);
void SendPresetToMaker(MVantorelAudioEffectPlugin::MCustomEditor& editor);
