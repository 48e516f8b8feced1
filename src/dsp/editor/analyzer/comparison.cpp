/*
 * Carries a spectrum through a memory stream under one registered clipboard format, which the
 * copying and the pasting side have to share by name.
 */
#include "dsp/editor/analyzer/comparison.h"

#include "core/MException.h"
#include "dsp/analyzer/MSpectralAnalyzerAdvanced.h"
#include "gui/system/clipboard.h"
#include "io/streams/MMemoryStream.h"

namespace {

uint32_t GetFormat() { return RegisterClipboardFormatByName(MSpectralAnalyzerAdvanced::kClipboardFormat); }

}  // namespace

void CopySpectrumToClipboard(MSpectralAnalyzerAdvanced& analyser, int32_t kind) {
  try {
    MMemoryStream data;
    // Without a spectrum to copy, the clipboard is left alone.
    if (analyser.CopySpectrum(kind, data)) WriteClipboardStream(GetFormat(), data);
  } catch (const MException&) {
  }
}

void PasteComparisonFromClipboard(MSpectralAnalyzerAdvanced& analyser) {
  try {
    MMemoryStream data;
    ReadClipboardStream(GetFormat(), data);
    analyser.PasteComparison(data);
  } catch (const MException&) {
  }
}
