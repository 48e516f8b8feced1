// What the preset library needs to know of an object that shows an envelope.
#pragma once

#include "core/MObject.h"

class MEnvelope;
class MSynchronizer;
class MXMLItem;

class MEnvelopePresetBase : public MObject {
 public:
  virtual MEnvelope* GetEnvelope() = 0;
  virtual MSynchronizer* GetLock() = 0;  // held while the envelope is stored or loaded; may be null
  virtual void NotifyChanged() = 0;

  // What the preset manager calls for every type of presets. Envelopes are chosen by their pictures and have no names.
  void StorePreset(MXMLItem& preset);
  bool LoadPreset(MXMLItem& preset);
};
