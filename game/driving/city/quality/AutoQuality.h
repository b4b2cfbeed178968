#pragma once
#include <filesystem>

#include "game/Game.h"

// Finds out what the device can do.
class DeviceRating : public Component {
 public:
  float total = 0, average = 0;  // from about 1 for the slowest phones; 8 and more with a good graphics card
  virtual void DetectScore();
  MEMBERS(DeviceRating, Component)
};

// Chooses the quality once, as soon as the player's data are there: his own setting, else the level that was found on
// this device before, else the one that fits its hardware.
class AutoQuality : public Component {
 public:
  bool runOnStart = true, useAverage = true, useCache = true;
  // The place of the first one above the score is the level; places after that of the highest level stand for it, too.
  std::vector<float> qualityBands = {2, 4, 6, 8, 10, 12};
  std::string relativeFileCachePath = "/DeviceRating/", relativeFileCache = "qualitycache.txt";  // in the data folder
  std::string cacheContents;
  static inline bool scriptEn = true;  // hardware is rated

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
  void runAll();
  void detectQuality();
  std::optional<int> FindTier();
  std::optional<float> TryGetHardwareScore();
  std::filesystem::path CacheFile() const;
  void ReadCache();
  void StoreCache(std::string contents);

  static inline Ref<AutoQuality> instance;
  bool _initializationRequested = false, _userDataReady = false, _cacheRead = false, _detectionPending = false;
  bool _hardwareFailureReported = false;
  std::optional<float> _hardwareScore;
  double _nextHardwareAttempt = 0;  // real seconds
};

namespace StandardModules::PerformanceRules {

// What kind of thing an object is, for code that decides what may be left out. None asks so far.
enum class PerformanceObjectIntentKind { Decorative, Movable };
class PerformanceObjectIntent : public Component {
 public:
  PerformanceObjectIntentKind Intent() const { return _intent; }
  void Configure(PerformanceObjectIntentKind intent) { _intent = intent; }
  PerformanceObjectIntentKind _intent = PerformanceObjectIntentKind::Decorative;
  MEMBERS(PerformanceObjectIntent, Component, _intent)
};

}  // namespace StandardModules::PerformanceRules
