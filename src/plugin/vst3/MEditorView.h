// The view through which a VST 3 host shows the plug-in's editor. Hosts make and release views freely; the editor is
// the plug-in's, and outlives them. A view keeps its component alive. The host's user-interface thread.
#pragma once

#include "plugin/vst3/MAudioPluginVST3Adapter.h"

class MAudioPluginVST3Adapter::MEditor final : public vst3::IPlugView, public vst3::ITimerHandler {
 public:
  // The maker holds the first reference.
  explicit MEditor(MAudioPluginVST3Adapter& adapter);

  void AskForSize(MEditorSize size);

  // --- FUnknown
  int32_t queryInterface(const vst3::Id* id, void** object) override;
  uint32_t addRef() override { return ++m_references; }
  uint32_t release() override;

  // --- IPlugView. Hosts don't look at the answers of onSize and setFrame.
  int32_t isPlatformTypeSupported(const char* type) override;
  int32_t attached(void* parent, const char* type) override;
  int32_t removed() override;
  int32_t onWheel(float) override { return vst3::False; }
  int32_t onKeyDown(char16_t character, int16_t key, int16_t) override;
  int32_t onKeyUp(char16_t character, int16_t key, int16_t) override;
  int32_t getSize(vst3::ViewRect* rect) override;
  int32_t onSize(vst3::ViewRect* rect) override;
  int32_t onFocus(bool) override { return vst3::False; }
  int32_t setFrame(vst3::IPlugFrame* frame) override;
  int32_t canResize() override { return vst3::Ok; }
  int32_t checkSizeConstraint(vst3::ViewRect* rect) override;

  // --- ITimerHandler
  void onTimer() override;

 private:
  static constexpr uint64_t kTimerMs = 20;

  ~MEditor();

  bool StartTimer();
  void StopTimer();

  MAudioPluginVST3Adapter& m_adapter;
  std::atomic<uint32_t> m_references = 1;
  vst3::IPlugFrame* m_frame = nullptr;  // no reference is held
  vst3::IRunLoop* m_loop = nullptr;     // while the timer runs
  MEditorSize m_sizeOfHost;             // the view's, as far as the host knows
  bool m_isAsking = false;              // for another one
  bool m_isTold = false;                // since then
};
