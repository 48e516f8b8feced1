/*
 * Describes the class to a host in three record forms, filled by one template, and makes instances
 * of it. A host reads a record by index and passes its id to createInstance. Only the reference
 * count changes after construction.
 */
#include "plugin/vst3/MPluginFactory.h"

#include <algorithm>

#include "plugin/MHostAdapter.h"

int32_t MPluginFactory::queryInterface(const vst3::Id* id, void** object) {
  if (!id || !object) return vst3::InvalidArgument;
  // One pointer serves all four, since each interface extends the one before.
  const bool isKnown = *id == vst3::FUnknown::kId || *id == vst3::IPluginFactory::kId ||
                       *id == vst3::IPluginFactory2::kId || *id == vst3::IPluginFactory3::kId;
  *object = isKnown ? this : nullptr;
  if (!isKnown) return vst3::NoInterface;
  addRef();
  return vst3::Ok;
}

// A surplus release finds 0 and stays there instead of wrapping round to 4294967295.
uint32_t MPluginFactory::release() {
  uint32_t count = m_references;
  while (count > 0 && !m_references.compare_exchange_weak(count, count - 1)) {
  }
  return count > 0 ? count - 1 : 0;
}

int32_t MPluginFactory::getFactoryInfo(vst3::FactoryInfo* info) {
  if (!info) return vst3::InvalidArgument;
  *info = {};
  CopyToHost(m_vendor, info->vendor);
  info->flags = vst3::kUnicodeFactory;
  return vst3::Ok;
}

template <class Info>
int32_t MPluginFactory::GetInfo(int32_t index, Info* info) const {
  if (index != 0 || !info) return vst3::InvalidArgument;
  *info = {};
  std::copy_n(m_class.id, sizeof(info->id), info->id);
  info->cardinality = vst3::kManyInstances;
  CopyToHost("Audio Module Class", info->category);
  CopyToHost(m_class.name, info->name);
  // ClassInfo ends with the name; only the two longer records have these fields.
  if constexpr (requires { info->version; }) {
    CopyToHost(m_class.subCategories, info->subCategories);
    CopyToHost(m_class.version, info->version);
    CopyToHost("VST 3.5.2", info->sdkVersion);
  }
  return vst3::Ok;
}

int32_t MPluginFactory::getClassInfo(int32_t index, vst3::ClassInfo* info) { return GetInfo(index, info); }
int32_t MPluginFactory::getClassInfo2(int32_t index, vst3::ClassInfo2* info) { return GetInfo(index, info); }
int32_t MPluginFactory::getClassInfoUnicode(int32_t index, vst3::ClassInfoW* info) { return GetInfo(index, info); }

int32_t MPluginFactory::createInstance(const vst3::Id* classId, const vst3::Id* interfaceId, void** object) {
  if (!classId || !interfaceId || !object) return vst3::InvalidArgument;
  *object = nullptr;
  if (std::memcmp(classId, m_class.id, sizeof(*classId)) != 0) return vst3::NoInterface;
  vst3::FUnknown* instance = m_class.create();
  if (!instance) return vst3::OutOfMemory;
  // The query takes the host's reference, then the maker's is given back. If the query fails, no
  // reference remains here.
  const int32_t result = instance->queryInterface(interfaceId, object);
  instance->release();
  return result;
}
