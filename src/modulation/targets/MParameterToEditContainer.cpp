/*
 * Keeps the list of targets in step with the host's parameters, the editor and stored states.
 * Changes to the list follow one path: SyncTargets fetches what the host has set, RemoveTarget or
 * AppendTarget alters the list, and PublishRanges shows the result, mostly by way of
 * NotifyReplaced, which also deletes the removed records. Where both locks are needed, the
 * plug-in's processing lock comes before m_lock. Learning uses the same list: RecordAutomation
 * feeds and extends it, and EndLearn sorts out what stays.
 */
#include "modulation/targets/MParameterToEditContainer.h"

#include <algorithm>
#include <cmath>

#include "core/text/MFormat.h"
#include "io/xml/MXMLExchange.h"
#include "modulation/MRecursionGuard.h"
#include "values/textcallbacks.h"
#include "values/units.h"

namespace {

// In the order of GetRange, since both are walked with the same index. The names also form the
// attributes in StoreIdleRanges, so a new name would no longer match stored states.
constexpr struct {
  const char* name;
  double defaultValue;
} kRangeDefinitions[] = {{"Value", 0.5}, {"MaxValue", 0.5}, {"Range", 1}};

}  // namespace

template <class Target>
MParameterToEditContainer<Target>::MParameterToEditContainer(MModulationOwner& owner, MModulationKind kind,
                                                             int32_t index)
    : m_owner(owner),
      m_kind(kind),
      m_index(index),
      m_lock(kind == MModulationKind::Modulator ? owner.modulatorLock : owner.multiParameterLock) {
  for (int32_t target = 1; target < kPublishedTargets; ++target) {
    const MString prefix = Format("Parameter {0} ", target + 1);
    PublishedRange& published = m_published[target - 1];
    for (int32_t i = 0; i < 3; ++i) {
      const auto& [name, defaultValue] = kRangeDefinitions[i];
      published.settings[i].DefineContinuous(prefix + name, {}, "", 0, 1, defaultValue, TextCallbackPercent);
      // Equal to the setting's default, so that the first SyncTargets sees no change by the host.
      published.taken[i] = defaultValue;
    }
  }
  AppendTarget().enabled = false;
}

// Takes 0 to 3. The pointers remain good while the container lives: the first record is never
// replaced, and the other settings lie in m_published.
template <class Target>
auto MParameterToEditContainer<Target>::GetPublishedRange(int32_t target) -> RangeSettings {
  if (target == 0) {
    const MLockGuard guard(&m_lock);
    return GetRange(*targets[0]);
  }
  auto& settings = m_published[target - 1].settings;
  return {&settings[0], &settings[1], &settings[2]};
}

template <class Target>
void MParameterToEditContainer<Target>::SyncTargets() {
  MLockGuard guard(&m_lock);
  for (int32_t i = 1; i < std::min(targets.Count(), kPublishedTargets); ++i) {
    PublishedRange& published = m_published[i - 1];
    const RangeSettings settings = GetRange(*targets[i]);
    for (int32_t k = 0; k < 3; ++k) {
      const double value = published.settings[k].GetProcessedValue();
      if (value == published.taken[k]) continue;
      published.taken[k] = settings[k]->continuous.value = value;
    }
  }
}

template <class Target>
void MParameterToEditContainer<Target>::PublishRanges() {
  MLockGuard processing(&m_owner.plugin.processingLock), guard(&m_lock);
  for (int32_t i = 1; i < kPublishedTargets; ++i) {
    PublishedRange& published = m_published[i - 1];
    for (int32_t k = 0; k < 3; ++k) {
      auto& setting = published.settings[k].continuous;
      const double value = i < targets.Count() ? GetRange(*targets[i])[k]->continuous.value : setting.defaultValue;
      // Noted even when the host has this value already; else the next SyncTargets could take it
      // for a change by the host.
      published.taken[k] = value;
      if (value == setting.value) continue;
      setting.value = value;
      m_owner.plugin.restartInterpolation = true;  // the target is there already
    }
  }
}

template <class Target>
bool MParameterToEditContainer<Target>::HasEffect(int32_t position) const {
  const Target& target = *targets[position];
  const auto overrules = [&](const Target* later) { return later->enabled && later->index == target.index; };
  return target.enabled && std::none_of(targets.begin() + position + 1, targets.end(), overrules);
}

// As HasEffect lets only the last enabled target of a parameter through, at most one can match.
template <class Target>
Target* MParameterToEditContainer<Target>::FindTargetOf(int32_t parameter) const {
  for (int32_t i = 0; i < targets.Count(); ++i) {
    if (targets[i]->index == parameter && HasEffect(i)) return targets[i];
  }
  return nullptr;
}

template <class Target>
bool MParameterToEditContainer<Target>::Drives(int32_t parameter) const {
  const MLockGuard guard(&m_lock);
  return FindTargetOf(parameter) != nullptr;
}

// --- The texts of the values are those of the first target's parameter.

template <class Target>
void MParameterToEditContainer<Target>::Link(Target& target) {
  // One function serves both directions: empty text asks for the value's text, any other is parsed
  // into value. It holds this container and isn't part of CopyFrom, so every new record needs its
  // own Link.
  const auto text = [this](double& value, const MString& typed) {
    if (typed.IsEmpty()) return FormatModulationTargetValue(value);
    value = ParseModulationTargetValue(typed);
    return MString();
  };
  target.value.valueText = text;
  target.maxValue.valueText = text;
}

// The first target's parameter may take its own text from this container again. The nested call
// answers in percents, which ends the circle.
template <class Target>
MString MParameterToEditContainer<Target>::FormatModulationTargetValue(double value) const {
  const MRecursionGuard guard(this);
  return guard.IsNested() ? FormatPercents(value)
                          : m_owner.plugin.GetParameterValueNameFrom01(GetFirstParameter(), value);
}

template <class Target>
double MParameterToEditContainer<Target>::ParseModulationTargetValue(const MString& text) const {
  const MRecursionGuard guard(this);
  return guard.IsNested() ? ParsePercents(text) : m_owner.plugin.ParseParameterValueName(GetFirstParameter(), text);
}

// --- Editing

template <class Target>
Target& MParameterToEditContainer<Target>::AppendTarget() {
  auto target = std::make_unique<Target>();
  Target& appended = *target;
  Link(appended);
  targets.Append(std::move(target));
  // Set once, because GetFirstParameter reads it without the lock. That is why no method may take
  // the first record out of the list.
  if (!m_first) m_first = targets[0];
  return appended;
}

// Needs at least two targets. Of A, B and C, removing position 0 copies B into the first record
// and takes out the second, which leaves B and C.
template <class Target>
void MParameterToEditContainer<Target>::RemoveTarget(int32_t position) {
  ReleaseTargets();
  if (position == 0) {
    targets[0]->CopyFrom(*targets[1]);
    position = 1;
  }
  m_removed.Append(targets[position]);
  targets.Remove(position);
}

// Goes from the back, so that the first target never receives the settings of another.
template <class Target>
void MParameterToEditContainer<Target>::KeepFirstTarget() {
  while (targets.Count() > 1) RemoveTarget(targets.Count() - 1);
}

// The view hears of the change before the records are deleted, as it may show them until then.
template <class Target>
void MParameterToEditContainer<Target>::NotifyReplaced() {
  PublishRanges();
  m_owner.GetView().TargetsReplaced(m_kind, m_index);
  m_removed.Clear();
}

template <class Target>
void MParameterToEditContainer<Target>::ChooseParameter(int32_t position, int32_t parameter) {
  const MUserStep step(m_owner.plugin);
  MLockGuard guard(&m_lock);
  ReleaseTargets();
  targets[position]->Assign(parameter, m_owner.plugin);
}

template <class Target>
void MParameterToEditContainer<Target>::EnableTarget(int32_t position, bool on) {
  const MUserStep step(m_owner.plugin);
  MLockGuard guard(&m_lock);
  // Only switching off can leave a parameter moved that nothing drives any more.
  if (!on) ReleaseTargets();
  targets[position]->enabled = on;
}

template <class Target>
void MParameterToEditContainer<Target>::AddTarget(int32_t position, int32_t parameter) {
  MLockGuard processing(&m_owner.plugin.processingLock), guard(&m_lock);
  // Published ranges belong to positions. What the host has set must reach its target before the
  // move shifts the later ones by one.
  SyncTargets();
  AppendTarget().Assign(parameter, m_owner.plugin);
  targets.Move(targets.Count() - 1, std::max(position, 1));
  PublishRanges();
}

template <class Target>
bool MParameterToEditContainer<Target>::DeleteTarget(int32_t position) {
  const MUserStep step(m_owner.plugin);
  MLockGuard guard(&m_lock);
  if (targets.Count() < 2) return false;
  SyncTargets();
  RemoveTarget(position);
  NotifyReplaced();
  return true;
}

// After a removal, i stays, because the next target has moved up; at position 0 its settings are
// now in the first record. If none of A, B and C is kept, C's settings remain there, switched off.
template <class Target>
template <class Predicate>
void MParameterToEditContainer<Target>::KeepTargets(Predicate isKept) {
  SyncTargets();
  for (int32_t i = 0; i < targets.Count();) {
    if (isKept(*targets[i])) {
      ++i;
    } else if (targets.Count() > 1) {
      RemoveTarget(i);
    } else {
      targets[i++]->enabled = false;
    }
  }
  NotifyReplaced();
}

template <class Target>
void MParameterToEditContainer<Target>::ValidateTargets() {
  MLockGuard processing(&m_owner.plugin.processingLock), guard(&m_lock);
  // A failed Resolve has already pointed the target at the first parameter, so a sole target must
  // be switched off or it would drive that one.
  KeepTargets([&](Target& target) { return target.Resolve(m_owner.plugin); });
}

// --- Learning

template <class Target>
void MParameterToEditContainer<Target>::StartLearn(bool clear) {
  m_owner.GetView().CloseEditor(m_kind, m_index);
  {
    const MUserStep step(m_owner.plugin);
    MLockGuard guard(&m_lock);
    m_isRecording = true;
    ReleaseTargets();
    if (clear) KeepFirstTarget();
    for (Target* target : targets) target->StartLearning(clear);
    NotifyReplaced();
  }
  m_owner.GetView().RefreshCaptions();
}

template <class Target>
void MParameterToEditContainer<Target>::EndLearn() {
  {
    const MUserStep step(m_owner.plugin);
    MLockGuard guard(&m_lock);
    // Cleared under the lock: a RecordAutomation that waits for it finds this at its second check
    // and adds nothing to the finished list.
    m_isRecording = false;
    KeepTargets([](Target& target) { return target.EndLearning(); });
  }
  m_owner.GetView().RefreshCaptions();
}

template <class Target>
void MParameterToEditContainer<Target>::RecordAutomation(int32_t parameter, double value) {
  // Spares the lock while nothing is being taught. The answer may change during the wait for it,
  // hence the same check below.
  if (!m_isRecording) return;
  MLockGuard guard(&m_lock);
  if (!m_isRecording) return;
  const auto found = std::find_if(targets.begin(), targets.end(), [&](Target* t) { return t->index == parameter; });
  Target* target = found == targets.end() ? nullptr : *found;
  if (!target) {
    // The new target stays only if its parameter moves: 0.2 and then 0.7 make an interval, 0.2
    // alone is dropped by EndLearning.
    target = &AppendTarget();
    target->Assign(parameter, m_owner.plugin);
  }
  target->RecordLearnValue(value);
}

// --- Storage

template <class Target>
void MParameterToEditContainer<Target>::StoreTargets(
    const MXMLExchange& exchange, const std::function<void(const MXMLExchange&, Target&)>& storeTarget) {
  constexpr const char* kItem = "Parameter";
  if (exchange.storing) {
    SyncTargets();
    MLockGuard guard(&m_lock);
    exchange.item->RemoveSubItems(kItem);
    // While it learns, a state holds what would come of ending that here.
    bool hasOne = false;
    for (Target* target : targets) {
      const bool wasEnabled = target->enabled;
      // EndLearning is only tried out here: it changes nothing but the tick, which is put back
      // below. If no target would stay, the last is written, switched off, just as KeepTargets
      // would leave it.
      if (!m_isRecording || target->EndLearning() || (!hasOne && target == targets[targets.Count() - 1])) {
        const MXMLExchange part{true, exchange.item->AddSubItem(kItem)};
        storeTarget(part, *target);
        StoreBaseValue(part, *target);
        hasOne = true;
      }
      target->enabled = wasEnabled;
    }
    StoreIdleRanges(exchange);
    return;
  }
  MOwnedList<Target> loaded;
  const auto load = [&](MXMLItem* item) {
    m_owner.plugin.processingLock.AssertHeld();
    auto target = std::make_unique<Target>();
    storeTarget({false, item}, *target);
    StoreBaseValue({false, item}, *target);
    Link(*target);
    loaded.Append(std::move(target));
  };
  // Nobody has more. Looking for parameters that are no more takes long.
  constexpr int32_t kMostTargets = 1000;
  for (MXMLItemIterator it(exchange.item, kItem); it.Next() && loaded.Count() < kMostTargets;) load(it.GetCurrent());
  // Old settings have a single target, beside everything else.
  if (loaded.IsEmpty()) load(exchange.item);

  // The items have been read by now, so an exception from them has left the present targets alone.
  // At least one target is loaded, so loaded[0] exists.
  MLockGuard guard(&m_lock);
  ReleaseTargets();
  KeepFirstTarget();
  targets[0]->CopyFrom(*loaded[0]);
  loaded.Delete(0);
  loaded.MoveTo(targets);
  NotifyReplaced();
  // Must follow NotifyReplaced, whose PublishRanges sets the idle ranges to their defaults.
  StoreIdleRanges(exchange);
}

// The state holds parameters where they are.
template <class Target>
void MParameterToEditContainer<Target>::StoreBaseValue(const MXMLExchange& exchange, Target& target) {
  // A base value is only stored when modulators of this container move the parameter; -1 stands
  // for none, and loading keeps anything negative as that.
  const bool isMoved = exchange.storing && (m_owner.plugin.GetMovers(target.index) & GetMovers());
  double baseValue = isMoved ? m_owner.plugin.GetBaseValue(target.index) : -1;
  exchange.ExchangeUnlessDefault("ValueBackup", baseValue, -1);
  if (!exchange.storing) target.loadedBaseValue = std::min(baseValue, 1.0);
}

template <class Target>
void MParameterToEditContainer<Target>::KeepLoadedTargetsMoved() {
  MLockGuard processing(&m_owner.plugin.processingLock), guard(&m_lock);
  const uint32_t movers = GetMovers();
  for (const Target* target : targets) {
    if (!movers || !target->enabled || target->loadedBaseValue < 0) continue;
    m_owner.plugin.KeepParameterMoved(target->index, target->loadedBaseValue, movers);
  }
}

// Hosts also set the ranges of targets that there aren't, and want them back.
template <class Target>
void MParameterToEditContainer<Target>::StoreIdleRanges(const MXMLExchange& exchange) {
  // With three targets, only the fourth range is idle, under names like "Parameter4Value". The
  // ranges of existing targets are stored with them.
  for (int32_t i = targets.Count(); i < kPublishedTargets; ++i) {
    PublishedRange& published = m_published[i - 1];
    for (int32_t k = 0; k < 3; ++k) {
      const auto& [name, defaultValue] = kRangeDefinitions[k];
      auto& value = published.settings[k].continuous.value;
      exchange.ExchangeUnlessDefault("Parameter" + MString::FromInt64(i + 1) + name, value, defaultValue);
      published.taken[k] = value;
    }
  }
}

// The members are defined in this file alone, so another kind of target needs its own line here to
// link.
template class MParameterToEditContainer<MLFOParameter>;
template class MParameterToEditContainer<MMultiParameterParameter>;
