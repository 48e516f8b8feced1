/*
 * Passes the questions of a drawer on to the style, and adds the control and a stored state where
 * the answer depends on them. The constructor reads that state once. SetState replaces it, which
 * changes later colours and state metrics but leaves the text shadow that the constructor has set.
 */
#include "gui/system/MDrawerUsingStyle.h"

#include "gui/controls/MControl.h"
#include "gui/style/MStyle.h"

MDrawerUsingStyle::MDrawerUsingStyle(MControl* control, MStyle& style, MBitmap* target)
    : MDrawerToMBitmap(target),
      m_control(control),
      m_style(style),
      m_state(control ? control->GetDrawState() : uint8_t{MDrawEnabled}) {
  if (control && control->flags.textShadow) textShadowAlpha = style.GetTextShadowAlpha(*control);
}

// An inverted part, such as the chosen one of flat tabs, is filled with about the colour of the icons.
MBitmap* MDrawerUsingStyle::GetBitmap(MStdIcon icon) {
  MBitmap* bitmap = m_style.GetIcon(icon);
  if (!bitmap || !m_control || !m_control->flags.temporaryInversion) return bitmap;
  // The picture belongs to the style, so a copy is inverted, once for each icon in this drawer.
  // Entries of a std::map stay in place, so the pointer holds until the drawer is destroyed.
  const auto [entry, isNew] = m_invertedIcons.try_emplace(icon);
  if (isNew) {
    entry->second.CopyFrom(*bitmap);
    entry->second.InvertColors();
  }
  return &entry->second;
}

MBitmap* MDrawerUsingStyle::GetSecondaryBitmap(MStdBitmap bitmap) { return m_style.GetBitmap(bitmap); }

MFont* MDrawerUsingStyle::GetFont(MStdFont font) {
  if (font == kControlFont) font = m_control ? m_control->font : MStdFont::Normal;
  return m_style.GetFont(font);
}

MColor MDrawerUsingStyle::GetColor(MStdColor color) { return m_style.GetColor(color, m_control, m_state); }

int32_t MDrawerUsingStyle::GetMetric(MStdMetric metric) { return m_style.GetMetric(metric); }

int32_t MDrawerUsingStyle::GetStateMetric() {
  return m_style.GetMetric(m_state & MDrawEnabled ? MStdMetric::AlphaEnabled : MStdMetric::AlphaDisabled);
}

int32_t MDrawerUsingStyle::ScaleX(int32_t size) { return m_style.ScaleX(size); }

int32_t MDrawerUsingStyle::ScaleY(int32_t size) { return m_style.ScaleY(size); }
