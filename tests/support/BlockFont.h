// A font whose every pixel is known: each letter from a to h, and the space, moves the pen by 10. Lines are 12 high,
// with the baseline below the tenth row. A letter is a box of 9 by 3 pixels that stands on the baseline, empty inside.
#pragma once

#include <string>

#include "graphics/text/MFont.h"

class BlockFont : public MFont {
 public:
  BlockFont() {
    LoadFromMemory(m_data.data(), m_data.size());
    SetSizeD(12, 0);
  }
  ~BlockFont() override { Close(); }

  // The font file.
  static std::string MakeData() {
    std::string data =
        "STARTFONT 2.1\nFONT -test-Blocks-Medium-R-Normal--12-120-72-72-C-100-ISO10646-1\nSIZE 12 72 72\n"
        "FONTBOUNDINGBOX 10 12 0 -2\nSTARTPROPERTIES 9\nFAMILY_NAME \"Blocks\"\nWEIGHT_NAME \"Medium\"\nSLANT \"R\"\n"
        "CHARSET_REGISTRY \"ISO10646\"\nCHARSET_ENCODING \"1\"\nPIXEL_SIZE 12\nPOINT_SIZE 120\nFONT_ASCENT 10\n"
        "FONT_DESCENT 2\nENDPROPERTIES\nCHARS 9\n";
    for (const char letter : std::string(" abcdefgh")) {
      data += "STARTCHAR " + std::to_string(letter) + "\nENCODING " + std::to_string(letter) +
              "\nSWIDTH 833 0\nDWIDTH 10 0\n" +
              (letter == ' ' ? "BBX 0 0 0 0\nBITMAP\n" : "BBX 9 3 0 0\nBITMAP\nFF80\n8080\nFF80\n") + "ENDCHAR\n";
    }
    return data + "ENDFONT\n";
  }

 private:
  std::string m_data = MakeData();
};
