#pragma once
#include <span>

#include "game/shared/analytics/StartupElapsedTime.h"
#include "game/shared/core/Singleton.h"

// Measures how long the game takes to start. Reports it after the four milestones, if it takes too long, and if the
// player quits before it is done. Also records the hour of each day's first start.
class StartupTracking : public Singleton<StartupTracking> {
 public:
  void BeginStartup();
  void FirebaseStart() { _firebaseStartSeconds = _elapsedTime.Seconds(); }
  void FirebaseComplete(bool success);
  void AttributionPartnerStart() { _attributionStartSeconds = _elapsedTime.Seconds(); }
  void AttributionPartnerStartupComplete();
  void UMPConsentComplete(bool complete);
  void EndStartup(bool offlineMode);
  void SetDeviceExclusionReason(const std::string& reason);
  void SetAttributedNetwork(const std::string& networkName) { attributedNetworkName = networkName; }
  static void SendTooLongStartupEvent(std::span<const float> elapsedPerStage);

  static inline bool IsFirstDailyStartup = false;
  static int GetAverageStartupHour();  // of the first start in a day, UTC

  void OnUpdate() override;
  void OnFocus(bool focused) override;
  void OnPause(bool paused) override;
  void OnQuit() override;
  MEMBERS(StartupTracking, Component)

 private:
  void RecordDailyStart();
  void SendLaunchEvent();
  std::string QuitReport() const;
  static void StoreQuitReport(const std::string& report);
  void SendQuitReport(const std::string& text, bool fromEarlierRun) const;

  StartupElapsedTime _elapsedTime;
  std::string deviceExclusionReasonStr;  // not reported by any event so far
  std::string attributedNetworkName;     // never set so far, so that part of the launch event is empty
  double _firebaseStartSeconds = 0, _firebaseEndSeconds = 0, _attributionStartSeconds = 0, _attributionEndSeconds = 0;
  // The four milestones
  bool _fbComplete = false;   // remote values were fetched, or can't be
  bool _kcComplete = false;   // attribution requests were sent
  bool _sceneLoaded = false;  // the main scene was entered
  bool _umpComplete = false;  // the question for consent is over
  bool _firebaseSuccess = false, _offlineStartup = false, _eventSent = false;
  bool _coldStart = false;   // the first start since the device was switched on
  int _backgroundCount = 0;  // how often the player left the game during the start
};
