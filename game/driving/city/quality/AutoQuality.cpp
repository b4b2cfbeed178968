#include "game/driving/city/quality/AutoQuality.h"

#include "engine/base/Format.h"
#include "engine/draw/View.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/Window.h"
#include "game/driving/player/MobileQualityPolicy.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/shared/core/Singleton.h"

REGISTER(DeviceRating)
REGISTER(AutoQuality)
REGISTER(StandardModules::PerformanceRules::PerformanceObjectIntent)

namespace {

constexpr double retryDelay = 0.25, delayAfterFailure = 1;  // seconds

// Runs `body` and returns the name of the exception if it fails in a way that is expected of file access or a rating.
// Other exceptions are bugs and pass through.
template <class F>
std::optional<std::string> FailureOf(F&& body) {
  try {
    body();
    return {};
  } catch (const std::system_error& error) {
    return FullName(typeid(error));
  } catch (const std::invalid_argument& error) {
    return FullName(typeid(error));
  }
}

}  // namespace

// A graphics card can handle every quality level. Without one the processor does the drawing, so its speed counts.
void DeviceRating::DetectScore() {
  constexpr float scoreWithCard = 8, gigahertzPerPoint = 4;
  const DeviceProfile& device = Device::Profile();
  const float gigahertz = float(device.processorCount * device.processorMhz) / 1000;
  total = average = Window::SoftwareRenderer() ? gigahertz / gigahertzPerPoint : scoreWithCard;
}

void AutoQuality::RunMe() {
  if (instance) instance->runAll();
}
void AutoQuality::writeQuality(int qualSet) {
  if (instance) instance->StoreCache(std::to_string(qualSet));
}
void AutoQuality::wipeCache() {
  if (instance) instance->StoreCache("");
}

void AutoQuality::OnCreate() {
  instance = this;
  if (runOnStart) runAll();
}

void AutoQuality::OnEnable() {
  _nextHardwareAttempt = 0;
  detectQuality();
}

void AutoQuality::runAll() {
  _hardwareFailureReported = false;
  _detectionPending = true;
  _hardwareScore.reset();
  _nextHardwareAttempt = 0;
  if (!_cacheRead) ReadCache();
  if (_initializationRequested) return detectQuality();
  _initializationRequested = true;
  const auto onUserDataReady = [this] {
    _userDataReady = true;
    detectQuality();
  };
  PlayerInfo::Instance()->AddUserDataInitializedCallback({this, onUserDataReady});
}

void AutoQuality::detectQuality() {
  if (!_detectionPending || !_userDataReady || !Active()) return;
  const std::optional<int> tier = FindTier();
  if (!tier) return;
  _detectionPending = false;
  View::SetQuality(*tier);
}

std::optional<int> AutoQuality::FindTier() {
  const int preference = PlayerInfo::Instance()->userData->SavedGraphicSetting();
  if (preference >= 0) return preference;
  const auto known = useCache ? ParseInteger(Trimmed(cacheContents)) : std::nullopt;
  if (known && std::in_range<int>(*known))
    if (const int level = MobileQualityPolicy::NormalizePreference(int(*known)); level >= 0) return level;
  const std::optional<float> score = scriptEn ? TryGetHardwareScore() : std::nullopt;
  if (!score) return {};
  const int tier = MobileQualityPolicy::ClampTier(getSetting(*score));
  StoreCache(std::to_string(tier));
  return tier;
}

int AutoQuality::getSetting(float score) const {
  if (qualityBands.size() < 2) {
    LogWarning("Auto Quality: Quality band array set to 0, auto quality will not run. Setting quality to 0.");
    return 0;
  }
  return int(std::ranges::find_if(qualityBands, [&](float band) { return band > score; }) - qualityBands.begin());
}

std::optional<float> AutoQuality::TryGetHardwareScore() {
  if (_hardwareScore) return _hardwareScore;
  const double now = Time::RealNow();
  if (now < _nextHardwareAttempt) return {};
  _nextHardwareAttempt = now + retryDelay;
  DeviceRating* rating = Get<DeviceRating>();
  if (!rating || !rating->Active()) rating = Find<DeviceRating>();
  if (!rating) return {};
  if (const auto failure = FailureOf([&] { rating->DetectScore(); })) {
    _nextHardwareAttempt = now + delayAfterFailure;
    if (!_hardwareFailureReported)
      LogWarning("Auto Quality: hardware calculation unavailable ({}). Keeping current quality and retrying.",
                 *failure);
    _hardwareFailureReported = true;
    return {};
  }
  _hardwareFailureReported = false;
  const float score = useAverage ? rating->average : rating->total;
  if (std::isfinite(score)) _hardwareScore = score;
  return _hardwareScore;
}

std::filesystem::path AutoQuality::CacheFile() const {
  return Files::DataFolder() / std::filesystem::path(relativeFileCachePath).relative_path() / relativeFileCache;
}

void AutoQuality::ReadCache() {
  _cacheRead = true;
  cacheContents.clear();
  const std::filesystem::path file = CacheFile();
  const auto failure = FailureOf([&] {
    if (!std::filesystem::exists(file)) return;
    const std::optional<std::string> text = Files::Read(file);
    if (!text) throw std::system_error(std::make_error_code(std::errc::io_error));
    cacheContents = *text;
  });
  if (failure) LogWarning("Auto Quality: optional cache read failed ({}). Quality selection will continue.", *failure);
}

void AutoQuality::StoreCache(std::string contents) {
  cacheContents = std::move(contents);
  _cacheRead = true;
  const std::filesystem::path file = CacheFile();
  const auto failure = FailureOf([&] {
    if (cacheContents.empty() && !std::filesystem::exists(file)) return;
    std::filesystem::create_directories(file.parent_path());
    if (!Files::Write(file, cacheContents)) throw std::system_error(std::make_error_code(std::errc::io_error));
  });
  if (failure)
    LogWarning("Auto Quality: optional cache write failed ({}). The in-memory value remains available.", *failure);
}
