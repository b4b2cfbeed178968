/*
 * Measures how a first session begins and sends the figures as the event first_session_info. The
 * component is created before the first scene and listens to sent events: View starts the click
 * timing and Level Complete ends the reporting. Updates add up the time between clicks, and a
 * pause reports the totals so far.
 */
#include "game/shared/analytics/FirstSessionTaxonomy.h"

#include "engine/base/Crypto.h"
#include "engine/platform/Input.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/ThisRun.h"

REGISTER(FirstSessionTaxonomy)

namespace {

const AtStartup bootstrap(StartupPhase::BeforeFirstScene, [] {
  if (!FirstSessionTaxonomy::Available()) (new SceneObject("FirstSessionTaxonomy"))->Add<FirstSessionTaxonomy>();
});

std::string SecondsText(double seconds) { return seconds < 0 ? "-1" : fmt::format("{:.2f}", seconds); }

}  // namespace

void FirstSessionTaxonomy::OnCreate() {
  StrictSingleton::OnCreate();
  // One id for the component's lifetime lets the reports of several pauses be matched.
  _sessionId = NewGuid();
  StandardModule::PlayerStat::OnEventSent.Add(this, &FirstSessionTaxonomy::OnEventSent);
}

void FirstSessionTaxonomy::OnEventSent(const std::string& name) {
  if (name == "View" && _firstViewRealtime < 0) _firstViewRealtime = _lastInteractionRealtime = Time::RealNow();
  if (name == "Level Complete") _reportingDisabled = true;
}

void FirstSessionTaxonomy::OnUpdate() {
  if (_startupSeconds < 0 && ThisRun().stage == LoadingStage::EndOfStartup) {
    _startupSeconds = Time::RealNow();
    // There is nothing to measure in later sessions, so the object goes away as soon as startup
    // ends.
    if (!ThisRun().IsFirstSession) return Destroy(object);
  }
  if (_firstViewRealtime < 0 || !Input::PointerPressed()) return;
  const double now = Time::RealNow();
  // With View at 10 s and clicks at 12 s and 17 s, the sum is 2 + 5 = 7 over two clicks, so the
  // report shows 3.50.
  _idleSum += now - _lastInteractionRealtime;
  _lastInteractionRealtime = now;
  ++_idleCount;
}

// Coming back restarts the interval, so that time spent in the background doesn't count as
// hesitation.
void FirstSessionTaxonomy::OnPause(bool paused) {
  if (paused)
    Report();
  else
    _lastInteractionRealtime = Time::RealNow();
}

void FirstSessionTaxonomy::Report() const {
  if (_reportingDisabled || _startupSeconds < 0) return;
  const double sinceFirstView = _firstViewRealtime < 0 ? -1 : Time::RealNow() - _firstViewRealtime;
  const double averageIdle = _idleCount ? _idleSum / _idleCount : -1;
  StandardModule::PlayerStat({.counter = _sessionId,
                              .type = SecondsText(sinceFirstView),
                              .type_2 = SecondsText(_startupSeconds) + "_" + SecondsText(averageIdle),
                              .game_mode = "-1",  // this game doesn't use this field or the next
                              .game_mode_2 = "-1"})
      .SendFirebaseEvent("first_session_info");
}
