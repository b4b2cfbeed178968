#include "game/tester/PerformanceMetricsOverlay.h"

#include <imgui.h>
#include <malloc.h>

#include "engine/draw/MeshRenderer.h"
#include "engine/draw/View.h"
#include "engine/interface/Canvas.h"
#include "engine/platform/Device.h"
#include "game/driving/player/MobileQualityPolicy.h"
#include "game/shared/core/FrameRateController.h"
#include "game/tester/BatteryHistory.h"

namespace {

BatteryHistory battery;

const AtFrame readBattery(FramePhase::End, [] {
  const DeviceProfile& device = Device::Profile();
  if (device.batteryStatus != BatteryStatus::Unknown) battery.Add(Time::RealNow(), device.batteryLevel);
});

std::string MemoryLines() {
  const struct mallinfo2 heap = ::mallinfo2();
  return fmt::format("Heap Reserved: {} MB\nHeap Used: {} MB\nProgram Memory: {} MB\nFree Memory: {} MB\n",
                     heap.arena >> 20, heap.uordblks >> 20, SystemReadings::Now().usedMemoryMiB,
                     SystemReadings::Now().freeMemoryMiB);
}

std::string ObjectLines() {
  int objects = 0;
  for (const auto& scene : Scene::All())
    for (const SceneObject* root : scene->Roots())
      root->Visit([&](const SceneObject& o) {
        objects += o.Active();
        return true;  // go on with its children
      });
  const size_t meshes = FindAll<MeshRenderer>().size();  // there are no skinned meshes
  return fmt::format(
      "Scene Objects: {0}\nRenderers: {1}\nMeshes (static): {1}\nMeshes (skinned): 0\nMeshes (total): {1}\n"
      "Drawn: {2} calls, {3} triangles\nUI Canvases: {4}\n",
      objects, meshes, View::last.calls, View::last.triangles, FindAll<Canvas>().size());
}

std::string DeviceLines() {
  const DeviceProfile& device = Device::Profile();
  constexpr const char* qualities[] = {"Low", "Medium", "High"};
  static_assert(std::size(qualities) == MobileQualityPolicy::highest + 1);
  std::error_code error;
  const std::filesystem::directory_iterator threads("/proc/self/task", error);
  const std::string level = device.batteryLevel < 0 ? "N/A" : fmt::format("{:.0f}%", device.batteryLevel * 100);
  std::string lines = fmt::format(
      "Threads: {}\nQuality: {}\nPlatform: {}\nDevice: {}\nOS: {}\nShader Level: 330\nGraphics API: {}\nBattery: {} "
      "({})\n",
      std::distance(begin(threads), end(threads)),
      qualities[std::clamp(View::Quality(), 0, int(std::size(qualities)) - 1)], NameOf(device.platform), device.model,
      device.systemText, device.graphicsInterface, level, NameOf(device.batteryStatus));
  if (device.batteryStatus != BatteryStatus::Unknown) {
    const std::array<float, 4> used = battery.Used(Time::RealNow());
    for (size_t i = 0; i < used.size(); ++i)
      lines +=
          fmt::format("Battery Usage ({:.0f}m): {:.0f}%\n", BatteryHistory::windows[i] / 60, std::ceil(used[i] * 100));
  }
  const float temperature = SystemReadings::Now().temperature;
  return lines + (temperature < 0 ? "Temperature: N/A" : fmt::format("Temperature: {:.1f} °C", temperature));
}

}  // namespace

// Counting takes time itself, so the slow lines are only updated once a second.
void PerformanceMetricsOverlay::Draw() {
  static std::string slowLines;
  static double updatedAt = -1;
  if (Time::RealNow() - updatedAt > 1) {
    slowLines = MemoryLines() + ObjectLines() + DeviceLines();
    updatedAt = Time::RealNow();
  }
  const std::string text =
      fmt::format("FPS: {:.1f}\nCPU Frame Time: {:.2f} ms\nGPU Frame Time: {:.2f} ms\nWorld Picture: {:.0f}%\n",
                  FrameRateController::CurrentFrameRate(), Time::unscaledDelta * 1000, View::last.milliseconds,
                  View::renderScale * 100) +
      slowLines;
  constexpr float margin = 10;  // pixels
  ImGui::SetNextWindowPos({ImGui::GetIO().DisplaySize.x - margin, margin}, ImGuiCond_Always, {1, 0});
  ImGui::SetNextWindowBgAlpha(0.85f);
  ImGui::Begin("Performance", nullptr,
               ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoInputs | ImGuiWindowFlags_AlwaysAutoResize);
  ImGui::TextUnformatted(text.c_str());
  ImGui::End();
}
