// Ties controls to the settings of one band. An edit is written under the equalizer's lock and then handed to the band
// editor; whatever changes the band, the controls follow.
//
//   m_bindings.Bind(row.Add<MTracker>("gain", MakeBandValue(band, band.y)), band.y);
#pragma once

#include "dsp/editor/equalizer/MBandEditor.h"
#include "dsp/equalizer/bandSettings.h"
#include "widgets/values/MBindings.h"

template <class Equalizer>
class MBandBindings : public MEventTarget {
 public:
  using Band = typename Equalizer::BandPoint;

  MBandBindings(MBandEditor<Equalizer>& bandEditor, int32_t bandIndex)
      : editor(bandEditor),
        index(bandIndex),
        band(editor.equalizer.bands[index]),
        m_bindings(editor.equalizer.lock, [this] { editor.OnBandChanged(index, m_editedParameter); }) {
    editor.refreshEvent.Connect(this, [this] { m_bindings.Refresh(); });
  }

  MBandEditor<Equalizer>& editor;
  const int32_t index;
  Band& band;

  // The setting is one of the band's. Its row tells the host's parameter, if there is one.
  template <class T>
  void Bind(MBindings::Copy copy, T& setting) {
    const MBandSetting* row = FindBandSetting(band, setting);
    Bind(
        std::move(copy), [&setting] { return setting; }, [&setting](T edited) { setting = edited; },
        row ? row->parameter : kNoBandParameter);
  }
  template <class Getter, class Setter>
  void Bind(MBindings::Copy copy, Getter get, Setter set, int32_t parameter) {
    m_bindings.BindCopy(std::move(copy), get, [this, set, parameter](decltype(get()) edited) {
      set(edited);
      KeepEdit(parameter);
      m_editedParameter = parameter;
    });
  }

  // For changes that no bound control makes.
  template <class Change>
  void Edit(int32_t parameter, Change change) {
    {
      const MLockGuard guard(editor.equalizer.lock);
      change();
      KeepEdit(parameter);
    }
    editor.OnBandChanged(index, parameter);
  }

  template <class T>
  MUnshared<T> Read(const T& setting) const {
    const MLockGuard guard(editor.equalizer.lock);
    return setting;
  }

 private:
  void KeepEdit(int32_t parameter) {
    if (editor.options.keepEdit && parameter >= 0) editor.options.keepEdit(index, parameter);
  }

  int32_t m_editedParameter = kNoBandParameter;
  MBindings m_bindings;
};
