#include "dsp/curves/MEnvelopePresetBase.h"

#include "core/threading/MLock.h"
#include "dsp/curves/MEnvelope.h"
#include "io/xml/MXMLExchange.h"

void MEnvelopePresetBase::StorePreset(MXMLItem& preset) {
  MLockGuard guard(GetLock());
  MEnvelope& envelope = *GetEnvelope();
  envelope.Store({true, &preset});
  // They tell which presets fit an envelope. Its own attributes of these names are gone by now.
  preset.SetAttributeDouble("minx", envelope.minX);
  preset.SetAttributeDouble("maxx", envelope.maxX);
  preset.SetAttributeDouble("miny", envelope.minY);
  preset.SetAttributeDouble("maxy", envelope.maxY);
}

bool MEnvelopePresetBase::LoadPreset(MXMLItem& preset) {
  MLockGuard guard(GetLock());
  GetEnvelope()->Store({false, &preset});
  NotifyChanged();
  return true;
}
