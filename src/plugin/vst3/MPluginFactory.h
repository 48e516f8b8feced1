// What a VST 3 host asks the module for: a factory that tells of the module's one class and makes its instances. Hosts
// count references to it, but it stays until the module is unloaded.
#pragma once

#include <atomic>

#include "plugin/vst3/vst3.h"

// The class, as hosts list it.
struct MPluginClass {
  char id[17];  // 16 characters
  const char* name;
  const char* subCategories;
  const char* version;
  vst3::FUnknown* (*create)();  // the caller holds the reference; null when it fails
};

class MPluginFactory final : public vst3::IPluginFactory3 {
 public:
  constexpr MPluginFactory(const char* vendor, const MPluginClass& product) : m_vendor(vendor), m_class(product) {}

  int32_t queryInterface(const vst3::Id* id, void** object) override;
  uint32_t addRef() override { return ++m_references; }
  uint32_t release() override;

  int32_t getFactoryInfo(vst3::FactoryInfo* info) override;
  int32_t countClasses() override { return 1; }
  int32_t getClassInfo(int32_t index, vst3::ClassInfo* info) override;
  int32_t createInstance(const vst3::Id* classId, const vst3::Id* interfaceId, void** object) override;
  int32_t getClassInfo2(int32_t index, vst3::ClassInfo2* info) override;
  int32_t getClassInfoUnicode(int32_t index, vst3::ClassInfoW* info) override;
  int32_t setHostContext(vst3::FUnknown*) override { return vst3::NotImplemented; }

 private:
  template <class Info>
  int32_t GetInfo(int32_t index, Info* info) const;

  const char* m_vendor;
  MPluginClass m_class;
  std::atomic<uint32_t> m_references = 0;
};
