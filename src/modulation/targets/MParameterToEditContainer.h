// The targets of a modulator or a multiparameter, and what the user does with them: choosing, adding and deleting, or
// teaching them by moving their parameters.
//
// There is always a first target, whose record stays the same, because parameters of the host lie in it. The host also
// has the ranges of the next three, as parameters that belong to the owner: SyncTargets brings what the host changed to
// the targets, and PublishRanges shows the host what changed here.
#pragma once

#include <array>
#include <atomic>
#include <functional>

#include "core/MObject.h"
#include "core/containers/MList.h"
#include "io/xml/HasSameContent.h"
#include "io/xml/MXMLItem.h"
#include "modulation/MModulationOwner.h"
#include "modulation/targets/MParameterTarget.h"

template <class Target>
class MParameterToEditContainer : public MObject {
 public:
  static constexpr int32_t kPublishedTargets = 4;

  MOwnedList<Target> targets GUARDED_BY(m_lock);  // never empty
  MFairLock& GetLock() const RETURN_CAPABILITY(m_lock) { return m_lock; }
  bool HasInitialSettings(const MXMLItem& stored) const { return HasSameContent(stored, m_initialSettings); }
  int32_t GetIndex() const { return m_index; }  // among its kind, from 0

  // What the host has of a target: value, maximum value and range.
  using RangeSettings = std::array<MPluginParameter*, 3>;
  RangeSettings GetPublishedRange(int32_t target);
  void SyncTargets();
  void PublishRanges();

  // Normalised values as those of the first target's parameter, and back.
  MString FormatModulationTargetValue(double value) const;
  double ParseModulationTargetValue(const MString& text) const;

  // Whether a target that is ticked drives the parameter.
  bool Drives(int32_t parameter) const;

  // --- Editing. A position is a place in the list, a parameter a number of the plug-in's.

  void ChooseParameter(int32_t position, int32_t parameter);
  void EnableTarget(int32_t position, bool on);
  void AddTarget(int32_t position, int32_t parameter);  // the first target stays the first
  // False for the only one, which stays.
  bool DeleteTarget(int32_t position);
  // Looks all parameters up again. Targets without one go; the only one is switched off instead.
  void ValidateTargets();

  // --- Teaching. Meanwhile nothing is driven.

  void StartLearn(bool clear);
  void EndLearn();
  bool IsRecording() const { return m_isRecording; }
  // The host was sent a parameter's value.
  void RecordAutomation(int32_t parameter, double value);

  // For a state, when everything is loaded: the parameters stand where they had been moved when it was saved.
  void KeepLoadedTargetsMoved();

 protected:
  MParameterToEditContainer(MModulationOwner& owner, MModulationKind kind, int32_t index);

  // The modulators that move the targets with this, as MAudioPlugin has them: a multiparameter that was set sets them.
  virtual uint32_t GetMovers() REQUIRES(m_owner.plugin.processingLock) = 0;
  // What they have moved returns to its own value. In the next block they move what is a target then.
  void ReleaseTargets() REQUIRES(m_owner.plugin.processingLock) {
    m_owner.plugin.ReleaseParameters(GetMovers(), false);
  }

  // Whether the target has a say: it is on, and no later one moves the same parameter. Multiparameters that name each
  // other many times would otherwise multiply their work until a block takes hours.
  bool HasEffect(int32_t position) const REQUIRES(m_lock);
  // The one that has it for this parameter; null when there is none.
  Target* FindTargetOf(int32_t parameter) const REQUIRES(m_lock);
  // For texts, which any thread asks for while the list may change.
  int32_t GetFirstParameter() const { return m_first->index; }
  Target& AppendTarget() REQUIRES(m_lock);
  // These take targets out of the list. They are deleted by NotifyReplaced, which follows when the list is complete.
  void KeepFirstTarget() REQUIRES(m_owner.plugin.processingLock, m_lock);
  // The second one takes the place of the first.
  void RemoveTarget(int32_t position) REQUIRES(m_owner.plugin.processingLock, m_lock);
  void NotifyReplaced() REQUIRES(m_owner.plugin.processingLock, m_lock);
  // What is loaded takes the place of the present targets; when that throws, they stay.
  void StoreTargets(const MXMLExchange& exchange,
                    const std::function<void(const MXMLExchange& part, Target& target)>& storeTarget)
      REQUIRES(m_owner.plugin.processingLock);
  void StopRecording() { m_isRecording = false; }
  // What a new one stores. A state leaves those out that still have it.
  MXMLItem m_initialSettings;

  MModulationOwner& m_owner;

 private:
  struct PublishedRange {
    std::array<MPluginParameter, 3> settings;
    std::array<double, 3> taken;  // by the target
  };

  static RangeSettings GetRange(Target& target) { return {&target.value, &target.maxValue, &target.range}; }
  void Link(Target& target);
  void StoreBaseValue(const MXMLExchange& exchange, Target& target) REQUIRES(m_owner.plugin.processingLock);
  void StoreIdleRanges(const MXMLExchange& exchange) REQUIRES(m_lock);
  template <class Predicate>
  void KeepTargets(Predicate isKept) REQUIRES(m_owner.plugin.processingLock, m_lock);

  const MModulationKind m_kind;
  const int32_t m_index;
  MFairLock& m_lock;
  const Target* m_first = nullptr;
  MOwnedList<Target> m_removed;                                   // the editor may still show them
  std::array<PublishedRange, kPublishedTargets - 1> m_published;  // from the second target on
  std::atomic<bool> m_isRecording = false;
};
