/*
 * Plays a sound through the effect on a second thread while the calling thread runs the window and
 * the editor's idle calls; the inner block joins that thread before the editor closes and the
 * effect is switched off.
 */
#include "editor.h"

#include <chrono>
#include <thread>

#include "Window.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kIdlePeriod = 20ms;
constexpr auto kTimeBeforePicture = 1500ms;  // for the analyser and the meters to settle

void Loop(Effect& effect, const Wav& sound, const std::stop_token& stop) {
  const auto start = std::chrono::steady_clock::now();
  for (size_t at = 0; !stop.stop_requested(); at += effect.GetBlock()) {
    effect.ProcessLooped(sound.channels, at);
    // Due times count from the start, so delays don't add up: at 48000 Hz the wait after the block
    // at 25600 ends 0.533 s in.
    std::this_thread::sleep_until(start + std::chrono::duration<double>(static_cast<double>(at) / effect.GetRate()));
  }
}

}  // namespace

void ShowEditor(Effect& effect, const Wav& sound, const std::string& picturePath) {
  Window window("Tessivar");
  effect.SetActive(true);
  effect.OpenEditor(window.GetId(), [&](int32_t width, int32_t height) { window.Resize({width, height}); });
  window.Show();
  {
    const std::jthread audio([&](const std::stop_token& stop) { Loop(effect, sound, stop); });
    const auto pictureTime = std::chrono::steady_clock::now() + kTimeBeforePicture;
    // Without a path only the window ends this loop.
    while (window.ProcessEvents() && (picturePath.empty() || std::chrono::steady_clock::now() < pictureTime)) {
      effect.Idle();
      std::this_thread::sleep_for(kIdlePeriod);
    }
    if (!picturePath.empty()) window.SavePicture(picturePath);
  }
  effect.CloseEditor();
  effect.SetActive(false);
}
