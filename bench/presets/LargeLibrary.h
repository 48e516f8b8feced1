// A library of 5,000 presets of the size that the plug-in's have, in a user's folder of its own.
#pragma once

#include "presets/MPresetManager.h"
#include "presets/presetItems.h"
#include "support/UserFolder.h"

struct LargeLibrary {
  LargeLibrary() {
    presets.AddPreset("First");
    presets.library.Update([](MXMLItem& root) {
      const MXMLItem first = *root.FindSubItem(kPresetElement);
      for (int32_t i = 1; i < 5000; ++i) root.AddSubItem(std::make_unique<MXMLItem>(first));
      return true;
    });
  }
  void StorePreset(MXMLItem& preset) {
    for (int32_t i = 0; i < 100; ++i) preset.SetAttributeDouble("parameter" + MString::FromInt64(i), 1.0 / (i + 3));
  }
  bool LoadPreset(MXMLItem&) { return true; }

  UserFolder folder;
  MPresetManagerT<LargeLibrary> presets{*this, "Bench"};
};
