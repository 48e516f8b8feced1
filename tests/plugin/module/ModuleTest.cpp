// The module as a whole: what its plug-ins share, and that it comes and goes without a trace.
#include <gmock/gmock.h>
#include <malloc.h>

#include <thread>

#include "io/xml/embeddedResources.h"
#include "plugin/effect/MPlugin.h"
#include "plugin/hosts/Vst2Instance.h"
#include "plugin/hosts/Vst3Instance.h"
#include "plugin/module/MDynamicLibrary.h"
#include "plugin/module/Module.h"
#include "support/CountThreads.h"
#include "support/Eventually.h"
#include "support/UserFolder.h"
#include "support/throws.h"

namespace {

using testing::Each;

// Index of a parameter that a new instance is expected to have at 1.
constexpr int kTime = 4;

// The module is declared first and therefore destroyed last, after both instances that run its
// code. The state passes from one plug-in interface to the other, so both have to use the same
// format.
void UseModuleOnce() {
  const LoadedModule module;
  Vst2Instance effect(module);
  Vst3Instance component(module);
  component.SetState(effect.GetState());
  component.ProcessConstant(0.5f);
}

bool IsLoaded() {
  // RTLD_NOLOAD gives a handle only if the module is already in memory. That handle counts as a
  // use of it, so without the dlclose this check would itself keep the module loaded.
  void* const module = dlopen(HOSTED_MODULE, RTLD_NOW | RTLD_NOLOAD);
  if (module) dlclose(module);
  return module;
}

TEST(Module, LeavesNothingBehind) {
  const auto useOften = [] {
    for (int round = 0; round < 100; ++round) {
      UseModuleOnce();
      // A thread that has told the host something may still be on its way out.
      ASSERT_TRUE(Eventually([] { return !IsLoaded(); }));
    }
  };
  useOften();  // the heap keeps small blocks for reuse, and counts them: at first they become more with every use
  const int64_t threads = CountThreads();
  const size_t memory = mallinfo2().uordblks;
  useOften();
  EXPECT_TRUE(Eventually([&] { return CountThreads() <= threads; }));
  // Spread over 100 rounds, this allows less than 1000 bytes for each, so a larger loss in every
  // round shows.
  EXPECT_LT(mallinfo2().uordblks, memory + 100000);
}

TEST(Module, ServesPluginsOfBothKindsUntilTheLastOneGoes) {
  const LoadedModule module;
  // Each kind gets its turn as the last one left. The short-lived instances in between must not
  // take away what the others share.
  for (const bool endsWithVst2 : {true, false}) {
    auto effect = std::make_unique<Vst2Instance>(module);
    auto component = std::make_unique<Vst3Instance>(module);
    { const Vst2Instance another(module); }
    { const Vst3Instance another(module); }
    endsWithVst2 ? component.reset() : effect.reset();
    Instance& last = endsWithVst2 ? static_cast<Instance&>(*effect) : *component;
    EXPECT_EQ(last.Get(kTime), 1);
    EXPECT_THAT(last.ProcessConstant(0.5f), Each(0.5f));
  }
}

TEST(Module, TakesHostsThatCreatePluginsOnSeveralThreads) {
  const LoadedModule module;
  const auto run = [&] {
    for (int round = 0; round < 100; ++round) {
      // Both threads create and destroy instances at the same time, so the number alive in the
      // module keeps going up and down, possibly to zero, while the other thread is creating one.
      Vst2Instance effect(module);
      EXPECT_EQ(effect.Get(kTime), 1);
      effect.SetState(effect.GetState());
    }
  };
  std::thread other(run);
  run();
  other.join();
}

TEST(Module, UsesNoneOfTheLibrariesOfItsHost) {
  // RTLD_GLOBAL offers the symbols of this library to whatever is loaded later, so it has to come
  // before the module. A module that left such names open would get them from here.
  void* host = dlopen(OTHER_ZLIB, RTLD_NOW | RTLD_GLOBAL);
  ASSERT_NE(host, nullptr) << dlerror();
  {
    const LoadedModule module;
    EXPECT_FALSE(Vst2Instance(module).GetState().empty());
  }
  dlclose(host);
}

// --- Between modules of the framework

TEST(DynamicLibrary, GivesFunctionsWhileItIsLoaded) {
  MDynamicLibrary library;
  EXPECT_THROWS(library.GetFunction("deflate"), "Dynamic link library has not been loaded.", 0);
  EXPECT_THROWS(library.ServiceAccess("", nullptr), "Dynamic link library has not been loaded.", 0);
  // A missing file is an ordinary false, and so is an unknown function a null pointer; only use
  // before loading throws.
  EXPECT_FALSE(library.Load("missing.so"));
  ASSERT_TRUE(library.Load("libz.so.1"));
  EXPECT_NE(library.GetFunction("deflate"), nullptr);
  EXPECT_EQ(library.GetFunction("no such function"), nullptr);
  Module module;
  // The library loads, but has no service entry, so the call below fails with another message than
  // before loading.
  module.DLLLoaded(library);
  EXPECT_THROWS(library.ServiceAccess("", nullptr), "The library does not support Vantorel service access.", 0);
}

TEST(Module, AnswersServiceCallsOfTheModuleThatLoadedIt) {
  Module module;
  module.Initialize();
  EXPECT_EQ(module.name, "Vantorel Tessivar");
  EXPECT_FALSE(module.resources.IsEmpty());

  MDynamicLibrary library;
  ASSERT_TRUE(library.Load(PathFromNative(HOSTED_MODULE)));
  module.DLLLoaded(library);
  ASSERT_NE(library.module, nullptr);
  EXPECT_EQ(library.module->path, PathFromNative(HOSTED_MODULE));
  MPluginArguments text("Style");
  // Upper and lower case don't matter in service names, but the whole name does: the beginning
  // "MWindows" alone gives -1.
  EXPECT_EQ(library.ServiceAccess("mregisterALLplugins", nullptr), 0);
  EXPECT_EQ(library.ServiceAccess("MWindowsCreateStyle", &text), 0);
  EXPECT_EQ(library.ServiceAccess("MWindows", &text), -1);

  // Its own plug-ins don't take it away.
  {
    // A second user of the same file comes and goes. The answer afterwards shows that the module
    // stays initialized for the first one.
    const LoadedModule again;
    const Vst2Instance effect(again);
  }
  EXPECT_EQ(library.ServiceAccess("MRegisterAllPlugins", nullptr), 0);
}

TEST(Module, GivesTheEffectAloneToHostsOfTheFramework) {
  const LoadedModule module;
  auto* entry = module.Find<std::remove_pointer_t<MPluginFunction>>("OmbrellAudioEffectPluginInterface");
  // With 0 in place of an effect, the call creates one. With an existing effect it returns that
  // same one. Nothing here owns the result, so the test ends it with PluginDelete.
  const intptr_t effect = entry(0, PluginGetObject, nullptr);
  ASSERT_NE(effect, 0);
  EXPECT_EQ(entry(effect, PluginGetObject, nullptr), effect);
  const auto* block = reinterpret_cast<MPluginParameterBlock*>(entry(effect, PluginGetParameterBlock, nullptr));
  EXPECT_EQ(block->parameters[0]->name, "Output gain");
  EXPECT_EQ(entry(effect, PluginDelete, nullptr), 0);
}

// --- What it finds on disk

TEST(Module, FindsItsDataAmongTheUsers) {
  const UserFolder user;
  Module module;
  module.Initialize();
  EXPECT_EQ(module.GetDataPath(), user.Path("Vantorel/Vantorel Tessivar"));
  EXPECT_TRUE(std::filesystem::is_directory(user.Native() / "Vantorel/Vantorel Tessivar"));
  EXPECT_EQ(module.LoadDocumentation("FPresets"), "");
  // The length is given because the text contains a zero byte, at which a plain literal would end.
  // Loading turns that byte into a line break.
  user.Write("Vantorel/Data/ZuzUdurara/FPresets.txt", std::string("<p>One\0two", 10));
  EXPECT_EQ(module.LoadDocumentation("FPresets"), "<p>One\ntwo");
}

TEST(Module, FindsResourcesBesideItWhenItCarriesNone) {
  // Overriding the loading with nothing leaves the module without embedded resources, so only a
  // file can fill them.
  struct EmptyModule : MModule {
    void LoadGlobalResources() override {}
  };
  EmptyModule module;
  module.Initialize();
  EXPECT_TRUE(module.resources.IsEmpty());

  const std::string file = std::filesystem::read_symlink("/proc/self/exe").native() + ".mrf";
  // The stream is a temporary, closed at the end of this statement, so the file is complete before
  // the module reads it.
  std::ofstream(file, std::ios::binary)
      .write(reinterpret_cast<const char*>(g_EmbeddedResources.data), g_EmbeddedResources.size);
  module.Initialize();
  // Removed before the check, so that a failure doesn't leave the file for later tests or runs.
  std::filesystem::remove(file);
  EXPECT_FALSE(module.resources.IsEmpty());
}

}  // namespace
