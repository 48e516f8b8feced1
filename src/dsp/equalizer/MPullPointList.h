// The bands of an equalizer. There are always as many as its kind of band tells.
#pragma once

#include <array>

#include "io/xml/MXMLExchange.h"

template <class Band>
struct MPullPointList : std::array<Band, Band::kCount> {
  // As "point" elements. Loading gives the first ones to the first bands; the others stay as they are.
  void Exchange(const MXMLExchange& exchange) {
    if (exchange.storing) {
      exchange.item->ClearSubItems();
      for (Band& band : *this) band.Store({true, exchange.item->AddSubItem("point")});
    } else {
      MXMLItemIterator points(exchange.item, "point");
      for (Band& band : *this) {
        if (!points.Next()) break;
        band.Store({false, points.GetCurrent()});
      }
    }
  }
};
