// What the editor calls the channel modes.
#pragma once

#include "core/text/Translate.h"
#include "plugin/processing/channelmodes.h"

// Pairs each channel mode with a short label, a full name and a help sentence. GetChannelModeTexts
// looks the texts up by the mode's number, and ChannelModeEntryText joins the name and the
// translated help into markup.
struct MChannelModeTexts {
  const char* shortName;
  const char* name;
  const char* help;
};

inline const MChannelModeTexts& GetChannelModeTexts(MChannelMode mode) {
  // The rows must stand in the order of the enum, as the mode's value is the index. The assertion
  // below checks only their number, so two swapped rows would still compile.
  static constexpr MChannelModeTexts kTexts[] = {
      {"L+R", "Left + Right", "Default setting for stereo (or mono) processing."},
      {"L", "Left", "Processes the left channel only."},
      {"R", "Right", "Processes the right channel only."},
      {"M", "Mid", "Processes mono content."},
      {"S", "Side", "Processes stereo content."},
      {"M+S", "Mid + Side", "Processes mono & stereo contents separately."},
      {"L+R-", "Left + Right (neg)", "Processes both channels, but inverts the right one."},
      {"7.1", "Surround", "Surround processing of up to 8 channels."},
  };
  static_assert(std::size(kTexts) == kMemberCount<MChannelMode>, "each mode has its texts");
  return kTexts[static_cast<int32_t>(mode)];
}

// Markup for a menu.
inline MString ChannelModeEntryText(MChannelMode mode) {
  const MChannelModeTexts& texts = GetChannelModeTexts(mode);
  return MString("<p><b>") + texts.name + "</b><p>" + Translate(texts.help);
}
