#include "game/shared/ui/RatePromptGate.h"

#include "engine/base/Format.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/Renewal.h"
#include "game/shared/save/QvPrefs.h"

namespace {

constexpr const char *countKey = "RatePromptGate.popupcount", *enabledKey = "RatePromptGate.enabled",
                     *shownKey = "RatePromptGate.FakeReviewPopupShownAndroid";
constexpr const char* nextKey = "RatePromptGate.lastRateTicks";  // in spite of its name, the time of the next question
constexpr int maxPrompts = 3;

}  // namespace

int RatePromptGate::RatePopupCount() { return QvPrefs::GetInt(countKey); }
void RatePromptGate::SetRatePopupCount(int count) {
  QvPrefs::SetInt(countKey, count);
  Log("[Rating] RatePromptGate popup count set to {}", count);
}

bool RatePromptGate::RateEnabled() { return QvPrefs::GetInt(enabledKey, 1) == 1; }
void RatePromptGate::SetRateEnabled(bool enabled) {
  QvPrefs::SetInt(enabledKey, enabled);
  Log("[Rating] RatePromptGate enabled set to {}", enabled ? "True" : "False");
}

int64_t RatePromptGate::NextRateTicks() { return ParseInteger(QvPrefs::GetString(nextKey, "0")).value_or(0); }
void RatePromptGate::SetNextRateTicks(int64_t ticks) {
  QvPrefs::SetString(nextKey, std::to_string(ticks));
  Log("[Rating] RatePromptGate lastRateTicks set to {}", ticks);
}

bool RatePromptGate::IsFakeReviewPopupShownAndroid() { return QvPrefs::GetBool(shownKey); }
void RatePromptGate::SetFakeReviewPopupShownAndroid() { QvPrefs::SetBool(shownKey, true); }

bool RatePromptGate::BaseCheck() {
  const int64_t now = GameClock::UtcNowTicks();
  // Ignores a cooldown that is longer than possible, because it began while the clock was wrong.
  const auto cooldown = Renewal::Until(NextRateTicks(), Remote().askLaterDaysForReviewPopup * TimeSpan::perDay);
  if (!RateEnabled())
    Log("[Rating] : RatePromptGate.Check is disabled via a playerpref");
  else if (now < NextRateTicks() && !cooldown.Due())
    Log("[Rating] : RatePromptGate.Check rejected because cooldown not expired. NextRateTicks: {}, UtcNowTicks: {}",
        NextRateTicks(), now);
  else if (RatePopupCount() >= maxPrompts)
    Log("[Rating] : RatePromptGate.Check rejected because max popups reached ({}/{})", RatePopupCount(), maxPrompts);
  else
    return true;
  return false;
}

bool RatePromptGate::Check(int metricValue) {
  if (!BaseCheck()) return false;
  const int64_t requiredZone = Remote().ShowRateDialog;
  const bool reached = metricValue >= requiredZone;
  Log("[Rating] : RatePromptGate.Check {}: metricValue {} {} ShowRateDialog {}", reached ? "success" : "rejected",
      metricValue, reached ? ">=" : "<", requiredZone);
  return reached;
}

void RatePromptGate::AskLater() {
  const int days = Remote().askLaterDaysForReviewPopup;
  Log("[Rating] : RatePromptGate asks again in {} days", days);
  SetNextRateTicks(GameClock::UtcNow().AddDays(days).Ticks());
}

void RatePromptGate::RegisterUserRated() {
  Log("[Rating] : RatePromptGate has its rating and asks no more");
  SetRateEnabled(false);
}
