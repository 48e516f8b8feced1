// Ties settings to the library of their kind: loads presets into them, steps through the library, stores them, and
// mixes random ones. The owner of the settings holds its manager as a member:
//
//   MPresetManagerT<MColorEditor> presets{*this, "mcolor", MPresetNames::None};
//   void StorePreset(MXMLItem& preset);
//   bool LoadPreset(MXMLItem& preset);   // false when the preset wasn't taken
//
// Nothing of the library is kept between two calls. They run on any thread but the audio thread, with no lock held that
// it waits for; the owner's two functions take the locks that its settings need. The windows are in presets/editor.
#pragma once

#include <optional>

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "core/threading/MLock.h"
#include "presets/MPresetLibrary.h"

struct MXMLExchange;

// Presets without names are shown as pictures.
enum class MPresetNames { Asked, None };

// Settings that were crossed from several presets, and wait to be loaded.
struct MPresetMix {
  MXMLItem settings;
  int32_t choices = 0;  // how many presets there were to choose from, squared when many were crossed; 0: too few
};

class MPresetManagerBase : public MEventTarget {
 public:
  MPresetLibrary library;
  const MPresetNames names;
  // Posted whenever a preset was taken.
  MEvent<MOnNotifyParams> presetChanged;
  // Of the online exchange; empty when it doesn't run by itself. The window thread's.
  MString exchangeAddress;

  // --- The current preset: the one that was loaded or stored last

  MPresetReference GetCurrentPreset() const;
  void SetCurrentPreset(const MPresetReference& preset);
  // In a library's document; null when there is none.
  MXMLItem* FindCurrentPreset(MXMLItem& root);
  // For the owner's own storage.
  void StoreCurrentPresetIndex(const MXMLExchange& exchange);

  // A library may hold presets that are not for these settings, though of their kind. Whoever lists presets, or chooses
  // one for the user, leaves them out. Settings tell them apart by a function of their own: bool FitsPreset(const
  // MXMLItem& preset) const.
  virtual bool Fits(const MXMLItem& preset) const = 0;

  // --- Loading. These throw for a damaged preset, and nothing has changed then.

  // Loads a "preset" element of either form. The current one stays.
  bool ApplyPreset(const MXMLItem& preset);

  int32_t GetPresetCount() const;
  // These make it the current one. The first gets an element of a library's document; the others answer nothing, or
  // false, when the library has no such preset.
  void LoadPreset(MXMLItem& preset);
  std::optional<MPresetEntry> LoadPreset(int32_t index);
  bool StepPreset(int32_t step);  // -1 is the previous one; the ends meet. A damaged one is left behind.
  bool LoadAnyRandomPreset();

  // Crosses a few presets of the folder "Randomizer", or more of "Randomizer Multi"; without both, of the whole
  // library.
  MPresetMix MixRandomPreset() const;
  // The two answer the mix's `choices`, 0 when nothing was loaded. The first reads no file, and may run under any lock.
  int32_t LoadMix(MPresetMix& mix);
  int32_t LoadRandomPreset();

  // --- Storing the present settings. Both answer as the library does, and leave the current preset alone.

  // The name counts only for presets that have one.
  MPresetReference AddPreset(const MString& name, const MPresetFolder& folder = {});
  // The preset keeps its name and place.
  std::optional<MPresetReference> StoreCurrentPreset(const MPresetEntry& replaced);

 protected:
  MPresetManagerBase(const MString& prefix, MPresetNames presetNames) : library(prefix), names(presetNames) {}

 private:
  virtual void StoreSettings(MXMLItem& preset) = 0;
  virtual bool LoadSettings(MXMLItem& preset) = 0;

  bool Apply(MXMLItem& settings);
  // `choose` gets at least one preset, and answers an index.
  std::optional<MPresetEntry> Load(const std::function<int32_t(const MList<MXMLItem*>& presets)>& choose);

  mutable MLock m_currentLock;  // taken last
  MPresetReference m_current GUARDED_BY(m_currentLock);
  std::optional<MPresetReference> m_damaged GUARDED_BY(m_currentLock);  // that a step has come upon since
};

template <class T>
class MPresetManagerT final : public MPresetManagerBase {
 public:
  MPresetManagerT(T& settings, const MString& prefix, MPresetNames presetNames = MPresetNames::Asked)
      : MPresetManagerBase(prefix, presetNames), m_settings(settings) {}

  bool Fits(const MXMLItem& preset) const override {
    if constexpr (requires { m_settings.FitsPreset(preset); }) {
      return m_settings.FitsPreset(preset);
    } else {
      return true;
    }
  }

 private:
  void StoreSettings(MXMLItem& preset) override { m_settings.StorePreset(preset); }
  bool LoadSettings(MXMLItem& preset) override { return m_settings.LoadPreset(preset); }

  T& m_settings;
};
