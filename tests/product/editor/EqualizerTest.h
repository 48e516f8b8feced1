// The product's editor, with the places on its equalizer that a user aims at.
#pragma once

#include "graphs/MGraphEditor.h"
#include "product/editor/MOmbrellEditor.h"
#include "product/hostIndex.h"
#include "support/ProductEditorTest.h"

class EqualizerTest : public ProductEditorTest {
 protected:
  // Bands count from 1 here, as on the screen.
  MDynamicBandPoint& Band(int32_t band) { return Effect().equalizer.bands[band - 1]; }

  MOmbrellEditor& Equalizer() { return Find<MOmbrellEditor>(Editor(), "Equalizer"); }
  MGraphEditor& Graph() { return Equalizer().GetGraph(); }
  // The horizontal axis is the logarithm of the frequency: 1000 Hz is x = 3. The result is a whole
  // pixel, so what a drag to it sets is only near the values given.
  Spot At(double frequency, double gain) {
    const MPoint pixel = Equalizer().GetEqualizerGraphs().bands.ToPixel({.x = std::log10(frequency), .y = gain});
    return {Graph(), pixel.x, pixel.y};
  }
  // Reads the band's present values, so a spot kept from before a change may be out of date. The
  // offsets are plain pixels, not scaled with the zoom.
  Spot Point(int32_t band, int32_t dx = 0, int32_t dy = 0) {
    const Spot centre = At(std::pow(10, Band(band).x), Band(band).y);
    return {Graph(), centre.point.x + dx, centre.point.y + dy};
  }

  MControl& InPanel(const MString& name) { return Find(Editor(), "Bands/" + name); }
  MControl& OpenBandWindow(int32_t band) {
    Click(InPanel("type" + MString::FromInt64(band)));
    return FindWindow("EqBandSettingsDynamic");
  }
  // Settles before it returns, so that a caller can check the result at once.
  void Enter(MControl& scope, const MString& path, const MString& text) {
    Find<MControlValue>(scope, path).EnterText(text);
    Settle();
  }
};
