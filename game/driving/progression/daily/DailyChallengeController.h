#pragma once
#include "engine/base/DateTime.h"
#include "game/driving/player/DailyChallengeUserInfo.h"
#include "game/shared/core/Singleton.h"

namespace StandardModule {
class PlayerStat;
}

namespace Standardmodules::QvDailyChallenge {

// Implemented by a game that offers the challenges. This game offers none.
class IDailyChallengeCallbacks {
 public:
  virtual ~IDailyChallengeCallbacks() = default;
  virtual void ShowDailyChallenge(bool isFirstTimePlayingCurrentChallenge,
                                  const std::string& currentDailyChallengeProgress) = 0;
  virtual void OnPlayClicked() = 0;
  virtual void OnCheckClicked() = 0;
  virtual void OnCloseClicked() = 0;
};

// Connects the calendar to the game that offers the challenges. Until a game has called Attach(), selecting a day shows
// no challenge.
class DailyChallengeController : public StandardModules::Scripts::AbstractSingleton<DailyChallengeController> {
 public:
  DateTime currentDailyChallengeDate;                 // the selected day
  static inline Event<int, int, int> OnDateSelected;  // day, month, year

  void Attach(std::shared_ptr<DailyChallengeUserInfo> record, std::shared_ptr<IDailyChallengeCallbacks> game) {
    userInfo = std::move(record);
    callbacks = std::move(game);
  }

  // The key under which a day's progress is saved. Keys up to October 2024 have no leading zeros, so that progress from
  // that time is still found.
  static std::string FormatAsSaveKey(int day, int month, int year);
  std::string GetCurrentDailyChallengeKey() const;
  std::string GetSavedChallenge(const std::string& date);  // the progress of that day, or empty
  static int GetCompletedDays(int month, int year);

  // Called by the calendar
  void OnNewDateSelected(int year, int month, int day);
  void OnPlayClicked();
  void OnCheckClicked();
  void OnCloseClicked();

  void init() override;

 private:
  static void ReportFirst(const StandardModule::PlayerStat& stat);
  void Notify(void (IDailyChallengeCallbacks::*callback)(), const char* caller);
  std::shared_ptr<DailyChallengeUserInfo> userInfo;
  std::shared_ptr<IDailyChallengeCallbacks> callbacks;
};

}  // namespace Standardmodules::QvDailyChallenge

using Standardmodules::QvDailyChallenge::DailyChallengeController;
using Standardmodules::QvDailyChallenge::IDailyChallengeCallbacks;
