/*
 * Spreads one value from 0 to 1 over a list of target parameters. Changes by the user, the host or
 * the running button end in Apply, which works out a result for each target that has an effect,
 * either from its range or from its bank values. For a button, Ramp advances a separate position
 * over time and Apply uses that instead of the value. The same mapping is run backwards to
 * understand typed text. The button's state and the banks are guarded by the container's lock,
 * while Apply also takes the plug-in's processing lock.
 */
#include "modulation/multiparameters/MMultiParameter.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <span>
#include <vector>

#include "core/MRandom.h"
#include "core/SolveByBisection.h"
#include "core/rounding.h"
#include "io/xml/MXMLExchangeDocument.h"
#include "modulation/MRecursionGuard.h"
#include "values/ExchangeEnum.h"
#include "values/textcallbacks.h"
#include "values/typedText.h"
#include "values/units.h"

MMultiParameter::MMultiParameter(MModulationOwner& owner, int32_t index)
    : MParameterToEditContainer(owner, MModulationKind::MultiParameter, index) {
  enabled.DefineSwitch("Enabled", {}, "", false);
  // One function serves both directions: empty text asks for the value's text, other text is
  // parsed into x. Text that can't be parsed leaves x as it was.
  value.DefineContinuous("Value", {}, "", 0, 1, 0.5, [this](double& x, const MString& typed) {
    if (typed.IsEmpty()) return FormatValue(x);
    x = ParseValue(typed).value_or(x);
    return MString();
  });
  switchTime.DefineContinuous("Switch time", {}, "", 0, 60, 1);
  // Has to come after the definitions above, as it records their initial values for Reset to load.
  Store({true, &m_initialSettings});
}

void MMultiParameter::Reset() {
  MLockGuard processing(&m_owner.plugin.processingLock);
  MXMLItem initial = m_initialSettings;
  Store({false, &initial});
  MLockGuard guard(&GetLock());
  // Loading the initial value of 0.5 makes SettleButton count it as on and leave the position at
  // 1, so it is put back here.
  m_position = 0;
}

void MMultiParameter::Store(const MXMLExchange& exchange) {
  const bool isLoading = !exchange.storing;
  MLockGuard processing(&m_owner.plugin.processingLock);
  // The targets are read first, since damaged ones throw.
  auto newMode = isLoading ? MMultiParameterMode::Normal : mode.Get();
  // Loading starts from the defaults and not from the present settings. The results stay in locals
  // until the targets are read, so an exception leaves the mode and bank count as they were.
  int32_t newBankCount = isLoading ? 4 : bankCount.Get();
  ExchangeEnum(exchange, "Mode", newMode);
  const bool hasBanks = newMode == MMultiParameterMode::Banks;
  if (hasBanks) exchange.ExchangeUnlessDefault("BankCount", newBankCount, 4);
  // At least 2, because positions are divided by bankCount - 1.
  newBankCount = std::clamp(newBankCount, 2, kLargestBankCount);
  StoreTargets(exchange, [&](const MXMLExchange& part, MMultiParameterParameter& target) {
    target.Store(part, m_owner);
    if (hasBanks) target.StoreBanks(part, newBankCount);
  });
  mode = newMode;
  bankCount = newBankCount;

  exchange.ExchangeUnlessDefault("Name", name);
  exchange.ExchangeUnlessDefault("Enabled", enabled.toggle.value);
  exchange.ExchangeUnlessDefault("Group", group);
  exchange.ExchangeUnlessDefault("Info", info);
  if (isLoading) valueMode = {};
  ExchangeEnum(exchange, "ValueMode", valueMode);
  exchange.ExchangeUnlessDefault("SwitchTime", switchTime.continuous.value, 1);
  exchange.ExchangeValue("Value", value.continuous.value);
  exchange.ExchangeUnlessDefault("DefaultValue", value.continuous.defaultValue, 0.5);
  MLockGuard guard(&GetLock());
  // A button that is on its way gets there, unless modulators have pressed it.
  const bool isOnItsWay = !isLoading && m_isSwitching && GetMovers() == 0;
  // A position of -1 stands for a button at rest.
  double position = isOnItsWay ? m_position : -1;
  bool isFalling = isOnItsWay && m_direction < 0;
  exchange.ExchangeUnlessDefault("Position", position, -1);
  exchange.ExchangeUnlessDefault("Falling", isFalling);
  if (!isLoading) return;
  switchTime.Clamp();
  value.Clamp();
  value.continuous.defaultValue = std::clamp(value.continuous.defaultValue.Get(), 0.0, 1.0);
  StopRecording();
  // Needs the new mode and the clamped value, and has to precede the lines below: it stops any
  // movement, which a stored position then starts again.
  SettleButton();
  // Written as a negated range so that NaN is refused as well.
  if (!IsButton() || !(position >= 0 && position <= 1)) return;
  m_isSwitching = true;
  m_position = position;
  m_direction = isFalling ? -1 : 1;
}

// --- Use

void MMultiParameter::Apply(bool notifyHost) {
  {
    MLockGuard processing(&m_owner.plugin.processingLock), guard(&GetLock());
    // A target may be this one's own value.
    if (IsRecording() || m_isApplying) return;
    // Setting a target below may lead back into Apply on the same thread. The flag ends that inner
    // call at once, and has to be cleared before the locks are released.
    m_isApplying = true;
    SyncTargets();
    const uint32_t movers = GetMovers();
    const double x = std::clamp(IsButton() ? m_position : value.GetValue(), 0.0, 1.0);
    for (int32_t i = 0; i < targets.Count(); ++i) {
      if (!HasEffect(i)) continue;
      MMultiParameterParameter* target = targets[i];
      // Ranges work from -1 to 1, so x = 0.25 goes in as -0.5. Banks take x as it is.
      const double result =
          mode == MMultiParameterMode::Banks ? GetBankValue(*target, x) : target->Compute(2 * x - 1, *targets[0]);
      // When modulators move the value, the targets are moved in their name instead of being set
      // outright.
      if (movers) {
        m_owner.plugin.MoveParameter(target->index, result, movers);
      } else {
        m_owner.plugin.SetParameter(target->index, result, false);
      }
    }
    m_isApplying = false;
  }
  // Sent only after both locks are released.
  if (notifyHost && value.adapter) value.adapter->SendAllAutomation();
}

uint32_t MMultiParameter::GetMovers() {
  return value.adapter ? m_owner.plugin.GetMovers(value.adapter->firstIndex) : 0;
}

double MMultiParameter::GetBankValue(const MMultiParameterParameter& target, double x) const {
  const double position = x * (bankCount - 1);
  // With 4 banks, x = 0.5 lies at position 1.5. Without interpolation that rounds to bank 2; with
  // it, banks 1 and 2 count half each.
  if (!target.interpolate) return target.bankValues[RoundHalfUp(position)];
  const auto bank = static_cast<int32_t>(position);
  const double fraction = position - bank;
  return target.bankValues[bank] * (1 - fraction) + target.bankValues[bank + 1] * fraction;
}

// --- The button

void MMultiParameter::Toggle() {
  // Press and IsSwitchedOn take this lock again, so it has to allow nesting.
  MLockGuard guard(&GetLock());
  Press();
  // The value must agree with the new state, or IsPressedByHost would see another press in the
  // next Ramp. A trigger never counts as switched on, so its value goes back to 0.
  value.SetValue(IsSwitchedOn() ? 1 : 0);
}

void MMultiParameter::Press() {
  MLockGuard guard(&GetLock());
  // At rest, the button heads for the farther end. On its way, a switch turns round at each press,
  // while a trigger only turns when it is already falling; a press while it rises changes nothing.
  if (!m_isSwitching) {
    m_isSwitching = true;
    m_direction = m_position < 0.5 ? 1 : -1;
  } else if (mode == MMultiParameterMode::Switch || m_direction < 0) {
    m_direction = -m_direction;
  }
}

void MMultiParameter::SettleButton() {
  MLockGuard guard(&GetLock());
  m_isSwitching = false;
  m_position = value.continuous.value >= 0.5 ? 1 : 0;
  // A trigger rests only at 0, so a loaded value of 0.5 or more is dropped instead of starting a
  // run.
  if (mode == MMultiParameterMode::Trigger && m_position == 1) value.continuous.value = m_position = 0;  // not pressed
}

bool MMultiParameter::IsSwitchedOn() const {
  MLockGuard guard(&GetLock());
  // On its way, a switch counts as what it is heading for, so the state flips at the press and not
  // halfway through.
  return mode == MMultiParameterMode::Switch && (m_isSwitching ? m_direction > 0 : m_position >= 0.5);
}

bool MMultiParameter::IsRamping() const {
  if (!IsButton() || IsRecording()) return false;
  MLockGuard guard(&GetLock());
  return m_isSwitching || IsPressedByHost();
}

void MMultiParameter::Ramp(int32_t n) {
  if (!IsRamping()) return;
  // GetMovers needs this lock, so the caller must hold it already.
  m_owner.plugin.processingLock.AssertHeld();
  MLockGuard guard(&GetLock());
  // What modulators have there is theirs.
  if (IsPressedByHost()) GetMovers() ? Press() : Toggle();
  const double samples = switchTime.continuous.value * m_sampleRate;
  // At 48000 Hz and a switch time of 1 s, 480 samples move it by 0.01. A time of 0 goes the whole
  // way in one call.
  m_position += m_direction * (samples > 0 ? n / samples : 1);
  if (m_direction < 0 && m_position <= 0) {
    m_position = 0;
    m_isSwitching = false;
  } else if (m_direction > 0 && m_position >= 1) {
    m_position = 1;
    if (mode == MMultiParameterMode::Switch) {
      m_isSwitching = false;
    } else {
      // A trigger turns back at the top but stays there for this call, so the targets do receive
      // the full value even when the switch time is 0.
      m_direction = -1;
    }
  }
  Apply(false);
}

// --- Text

// What the value gives the first target.
double MMultiParameter::MapFirstTarget(double x) {
  MLockGuard guard(&GetLock());
  return mode == MMultiParameterMode::Banks ? GetBankValue(*targets[0], x)
                                            : targets[0]->Compute(2 * x - 1, *targets[0]);
}

MString MMultiParameter::GetValueText() {
  return valueMode == MMultiParameterValueMode::ByFirstParameter
             ? m_owner.plugin.GetParameterValueName(GetFirstParameter())
             : FormatValue(value.continuous.value);
}

MString MMultiParameter::FormatValue(double x) {
  // The first target may be this very value, whose text would then ask for itself without end. The
  // nested call falls through to the plain format.
  const MRecursionGuard guard(this);
  if (valueMode == MMultiParameterValueMode::ByFirstParameter && !guard.IsNested()) {
    return m_owner.plugin.GetParameterValueNameFrom01(GetFirstParameter(), MapFirstTarget(std::clamp(x, 0.0, 1.0)));
  }
  return mode == MMultiParameterMode::Banks ? MString::FromDouble(x * (bankCount - 1) + 1, 2) : FormatPercents(x);
}

void MMultiParameter::ParseValueText(const MString& text) {
  const std::optional<double> typed = ParseValue(text);
  {
    const MUserStep step(m_owner.plugin);
    // Text that can't be understood leaves the value alone, but the targets are still applied.
    if (typed) value.SetValue(*typed);
    Apply(false);
  }
  if (value.adapter) value.adapter->SendAllAutomation();
}

// None for what the value can't reach.
std::optional<double> MMultiParameter::ParseValue(const MString& text) {
  const bool hasBanks = mode == MMultiParameterMode::Banks;
  std::optional<double> x;
  if (valueMode == MMultiParameterValueMode::Percents) {
    // The reverse of FormatValue: with 4 banks, typing 2.5 gives 1.5 / 3 = 0.5. Text that yields
    // NaN is turned away below.
    x = hasBanks ? (ParseTyped(text) - 1) / (bankCount - 1) : ParsePercents(text);
  } else if (const double typed = ParseModulationTargetValue(text); std::isnan(typed)) {
    return {};
  } else if (hasBanks) {
    x = FindBankPosition(typed);
  } else {
    x = SolveByBisection(
        typed, 0, 1, [this](double place) { return MapFirstTarget(place); }, 1e-10);
    // Bisection comes back with some place even when the typed value is out of reach, so the place
    // is mapped again and kept only if it really gives that value.
    if (std::fabs(MapFirstTarget(*x) - typed) >= 1e-8) return {};
  }
  if (!x || std::isnan(*x)) return {};
  return std::clamp(*x, 0.0, 1.0);
}

std::optional<double> MMultiParameter::FindBankPosition(double firstTargetValue) const {
  MLockGuard guard(&GetLock());
  const auto& values = targets[0]->bankValues;
  // Looks for the first pair of neighbouring banks that encloses the value. With 4 banks starting
  // 0.2 and 0.8, a typed 0.5 lies halfway through the first pair, at 0.5 / 3 = 0.167. Equal
  // neighbours answer with the start of the pair, which avoids dividing by zero.
  for (int32_t bank = 1; bank < bankCount; ++bank) {
    const double start = values[bank - 1], end = values[bank];
    if (firstTargetValue < std::min(start, end) || firstTargetValue > std::max(start, end)) continue;
    return (bank - 1 + (start == end ? 0 : (firstTargetValue - start) / (end - start))) / (bankCount - 1);
  }
  return {};
}

// --- Banks

void MMultiParameter::LoadBank(int32_t bank) {
  {
    const MUserStep step(m_owner.plugin);
    // The inverse of the position in GetBankValue: bank 1 of 4 lies at 1/3.
    value.SetValue(static_cast<double>(bank) / (bankCount - 1));
    Apply(false);
  }
  m_owner.GetView().RefreshCaptions();
}

void MMultiParameter::CaptureBank(int32_t bank) {
  MLockGuard guard(&GetLock());
  for (MMultiParameterParameter* target : targets) {
    target->bankValues[bank] = static_cast<float>(m_owner.plugin.GetParameter(target->index));
  }
}

void MMultiParameter::CaptureBankValue(int32_t bank, int32_t parameter) {
  MLockGuard guard(&GetLock());
  if (MMultiParameterParameter* target = FindTargetOf(parameter)) {
    target->bankValues[bank] = static_cast<float>(m_owner.plugin.GetParameter(parameter));
  }
}

// Everything but the bank stays as it is.
void MMultiParameter::RandomizeBank(int32_t bank) {
  // The indexes are copied so that the lock isn't held while the settings are visited.
  std::vector<int32_t> parameters;
  {
    MLockGuard guard(&GetLock());
    for (const MMultiParameterParameter* target : targets) parameters.push_back(target->index);
  }
  std::vector<float> values;
  m_owner.VisitRandomSettings([&] {
    for (const int32_t parameter : parameters) {
      values.push_back(static_cast<float>(m_owner.plugin.GetParameter(parameter)));
    }
  });
  const MUserStep step(m_owner.plugin);
  {
    MLockGuard guard(&GetLock());
    // The targets may have changed since their indexes were copied, so no more than both lists
    // have are written.
    const auto count = std::min(static_cast<int32_t>(values.size()), targets.Count());
    for (int32_t i = 0; i < count; ++i) targets[i]->bankValues[bank] = values[i];
  }
  LoadBank(bank);
}

void MMultiParameter::MoveBank(int32_t from, int32_t to) {
  from = std::clamp(from, 0, kLargestBankCount - 1);
  to = std::clamp(to, 0, kLargestBankCount - 1);
  const MUserStep step(m_owner.plugin);
  {
    MLockGuard guard(&GetLock());
    for (MMultiParameterParameter* target : targets) {
      const auto first = target->bankValues.begin();
      // The banks in between close up by one: moving 0 to 2 turns A B C into B C A, and moving 2
      // to 0 turns it into C A B.
      if (from < to) {
        std::rotate(first + from, first + from + 1, first + to + 1);
      } else {
        std::rotate(first + to, first + from, first + from + 1);
      }
    }
  }
  LoadBank(to);
}

void MMultiParameter::SortBanks(int32_t position, bool descending) {
  OrderBanks([&](std::span<int32_t> order) {
    // OrderBanks calls this with the lock held and writes no bank until it returns, so the keys
    // stay put during the sort. Banks with equal keys keep their order.
    GetLock().AssertHeld();
    const auto& keys = targets[position]->bankValues;
    std::stable_sort(order.begin(), order.end(),
                     [&](int32_t a, int32_t b) { return descending ? keys[a] > keys[b] : keys[a] < keys[b]; });
  });
}

void MMultiParameter::ReverseBanks() {
  OrderBanks([](std::span<int32_t> order) { std::reverse(order.begin(), order.end()); });
}

// Sorts bank numbers first and then applies that one order to every target, so the values of a
// bank stay together. Ascending keys 0.9, 0.1, 0.5 give the order 1, 2, 0. Banks beyond bankCount
// keep their values.
template <class Sort>
void MMultiParameter::OrderBanks(Sort sort) {
  {
    const MUserStep step(m_owner.plugin);
    MLockGuard guard(&GetLock());
    std::array<int32_t, kLargestBankCount> order;
    std::iota(order.begin(), order.end(), 0);
    sort(std::span(order).first(bankCount));
    for (MMultiParameterParameter* target : targets) {
      // A copy, since the loop overwrites values that it still has to read.
      const auto old = target->bankValues;
      for (int32_t bank = 0; bank < bankCount; ++bank) target->bankValues[bank] = old[order[bank]];
    }
    // The value stays where it is, but the bank at that place may now hold other values.
    Apply(false);
  }
  m_owner.GetView().RefreshCaptions();
}
