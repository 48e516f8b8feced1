/*
 * Reads the parameter values of four slots once and blends them by position. `m_same` ties the
 * backup to the state it was taken from: ApplyMorph takes a new backup when another state has been
 * loaded, and Cancel then restores nothing.
 */
#include "product/MABCDMorph.h"

#include <cmath>

#include "plugin/MToldChanges.h"

MABCDMorph::MABCDMorph(MVantorelAudioEffectPlugin& plugin) : m_plugin(plugin), m_same(&plugin.stateLoads) {
  if (const int32_t slot = plugin.GetPresetIndex(); slot < kCorners) {
    // Slot 2 gives x 0 and y 1, the bottom left; from slot 4 on the middle remains.
    x = slot % 2;
    y = slot / 2;
  }
  std::array<MXMLItem, kCorners> states;
  {
    const MLockGuard slots(&plugin.GetSlotLock());
    plugin.StorePresetSlot();
    for (int32_t corner = 0; corner < kCorners; ++corner) states[corner].CopyFrom(plugin.GetPresetSlot(corner));
  }
  KeepState();

  // The slots are loaded into a twin, so that reading them leaves the playing plug-in alone.
  const std::unique_ptr<MVantorelAudioEffectPlugin> reader = plugin.CreateTwin();
  m_values.AppendFill(plugin.GetParameterCount(), {});
  for (int32_t corner = 0; corner < kCorners; ++corner) {
    reader->StoreSettings({false, &states[corner]});
    for (int32_t i = 0; i < m_values.Count(); ++i) {
      // The user may have chosen another order since this one was made.
      m_values[i][corner] = reader->GetBaseValue(reader->FindParameterByID(plugin.GetParameterID(i)));
    }
  }
}

void MABCDMorph::KeepState() {
  m_same = MSameState(&m_plugin.stateLoads);
  m_backup.Clear();
  m_plugin.StoreSettings({true, &m_backup});
}

void MABCDMorph::ApplyMorph() {
  if (!m_same) KeepState();  // it is the new slot that the blend replaces now
  MList<int32_t> changed;
  {
    const MUserStep step(m_plugin);
    for (int32_t i = 0; i < m_values.Count(); ++i) {
      const auto& [a, b, c, d] = m_values[i];
      // First down both sides, then across: with a 0, b 1, c 0.4, d 0.6 and x and y at 0.5, the
      // sides give 0.2 and 0.8, and the result is 0.5.
      const double value = std::lerp(std::lerp(a, c, y), std::lerp(b, d, y), x);
      if (std::fabs(value - m_plugin.GetBaseValue(i)) <= 1e-5) continue;
      m_plugin.LoadParameter(i, value);
      changed.Append(i);
    }
    m_plugin.restartInterpolation = true;
    m_plugin.GetEffect().ProcessUpdate();
  }
  // Sent after the step has ended, and only for parameters that really moved.
  for (const int32_t i : changed) m_plugin.SendAutomation(i, m_plugin.GetBaseValue(i));
  m_plugin.RelayoutEditor();
}

void MABCDMorph::Cancel() {
  const MLockGuard slots(&m_plugin.GetSlotLock());
  if (!m_same) return;
  const MToldChanges changes(m_plugin);
  m_plugin.StoreSettings({false, &m_backup});
}
