// Carries the settings of one band through the clipboard or a file of its own: the small sibling of a preset manager.
// It is a member of the window whose caption has its buttons. The lock is held only while the band is copied.
#pragma once

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "dsp/equalizer/BandPoint.h"

class MControl;
class MSynchronizer;

struct MClipboardButtons {
  bool copyAndPaste = false;
  bool loadAndSave = false;
};

template <class Band>
class MClipboardManagerT : public MEventTarget {
 public:
  // The lock may be null.
  MClipboardManagerT(MControl& owner, Band& band, MSynchronizer* lock, MClipboardButtons buttons);

  MEvent<MOnNotifyParams> changedEvent;  // posted when the band has got other settings

 private:
  void OnCopy();
  void OnPaste();
  void OnLoad();
  void OnSave();

  Band Read() const;
  void Write(const Band& settings);

  MControl& m_owner;
  Band& m_band;
  MSynchronizer* const m_lock;
};

extern template class MClipboardManagerT<MStaticBandPoint>;
extern template class MClipboardManagerT<MDynamicBandPoint>;
