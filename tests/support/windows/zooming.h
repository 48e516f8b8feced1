#pragma once

#include "gui/system/MWindows.h"
#include "io/xml/MXMLItem.h"
#include "styles/MBaseStyle.h"
#include "support/windows/Desktop.h"

// As the style's window does it, with all windows staying open.
inline void ZoomStyle(Desktop& desktop, double zoom) {
  auto& style = dynamic_cast<MBaseStyle&>(*g_Windows->GetStyle());
  MXMLItem settings;
  for (const char* key : {"ResizeX", "ResizeY"}) settings.SetAttributeDouble(key, zoom);
  style.Reconfigure([&] { style.MBaseStyle::LoadSettings(settings); });
  g_Windows->RefreshStyle(&style);
  desktop.Settle();
}
