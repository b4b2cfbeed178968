#pragma once
#include <filesystem>

#include "game/Game.h"

// Rates the performance of the device.
class DeviceRating : public Component {
 public:
  float total = 0, average = 0;  // 8 with a graphics card; otherwise from about 1, depending on the processor
  virtual void DetectScore();
  MEMBERS(DeviceRating, Component)
};

// Chooses the quality level once, as soon as the player's save data is loaded: the player's own setting if there is
// one, otherwise the level found earlier on this device, otherwise the one that suits the hardware.
class AutoQuality : public Component {
 public:
  bool runOnStart = true, useAverage = true, useCache = true;
  // The index of the first band above the score is the quality level, limited to the highest level.
  std::vector<float> qualityBands = {2, 4, 6, 8, 10, 12};
  std::string relativeFileCachePath = "/DeviceRating/", relativeFileCache = "qualitycache.txt";  // in the data folder
  std::string cacheContents;
  static inline bool scriptEn = true;  // false: the hardware is never rated

  static void RunMe();
  static void writeQuality(int qualSet);
  static void wipeCache();
  int getSetting(float score) const;

  void OnCreate() override;
  void OnEnable() override;
  void OnUpdate() override { detectQuality(); }
  MEMBERS(AutoQuality, Component, runOnStart, useAverage, useCache, qualityBands, relativeFileCachePath,
          relativeFileCache)

 private:
  void runAll();         // starts to choose the level
  void detectQuality();  // sets it as soon as everything needed is known
  std::optional<int> FindTier();
  std::optional<float> TryGetHardwareScore();
  std::filesystem::path CacheFile() const;
  void ReadCache();
  void StoreCache(std::string contents);

  static inline Ref<AutoQuality> instance;
  bool _initializationRequested = false, _userDataReady = false, _cacheRead = false, _detectionPending = false;
  bool _hardwareFailureReported = false;
  std::optional<float> _hardwareScore;
  double _nextHardwareAttempt = 0;  // real time, in seconds
};

namespace StandardModules::PerformanceRules {

// Marks an object as decorative or movable, for code that decides what can be left out. Nothing reads this yet.
enum class PerformanceObjectIntentKind { Decorative, Movable };
class PerformanceObjectIntent : public Component {
 public:
  PerformanceObjectIntentKind Intent() const { return _intent; }
  void Configure(PerformanceObjectIntentKind intent) { _intent = intent; }
  PerformanceObjectIntentKind _intent = PerformanceObjectIntentKind::Decorative;
  MEMBERS(PerformanceObjectIntent, Component, _intent)
};

}  // namespace StandardModules::PerformanceRules
