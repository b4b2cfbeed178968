#include "game/driving/liverace/LiveRaceProgressBar.h"

#include "game/driving/liverace/LiveRaceRewardsSystem.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"

REGISTER(LiveRaceProgressBar)

namespace {

using WinRewards = LiveRaceRewardsSystem;
constexpr int goals[] = {WinRewards::LIVE_RACE_FIRST_REWARD_THRESHOLD, WinRewards::LIVE_RACE_SECOND_REWARD_THRESHOLD,
                         WinRewards::LIVE_RACE_THIRD_REWARD_THRESHOLD};

void SetNumber(const Ref<Text>& text, int number) {
  if (text) text->SetWords(std::to_string(number));
}

// The fraction of the bar's width at which content has placed a milestone
float MilestonePosition(const Ref<SceneObject>& marker) {
  const Rect* rect = marker ? Rect::Of(marker.Get()) : nullptr;
  return rect ? rect->AnchorMin().x : 0;
}

void SetMilestone(const Ref<SceneObject>& marker, const Ref<SceneObject>& done, const Ref<SceneObject>& reward,
                  bool reached) {
  if (marker) marker->SetActive(true);
  if (done) done->SetActive(reached);
  if (reward) reward->SetActive(!reached);
}

}  // namespace

void LiveRaceProgressBar::UpdateProgress() {
  WinRewards* rewards = WinRewards::IfAvailable();
  if (!rewards) return LogError("Live race rewards system is not available!");
  rewards->CheckForDailyReset();  // a new day may have begun while the player was in the city
  const int wins = rewards->GetNumLiveRacesCompleted();
  SetNumber(firstThresholdGoalText, goals[0]);
  SetNumber(secondThresholdGoalText, goals[1]);
  SetNumber(thirdThresholdGoalText, goals[2]);
  SetNumber(firstThresholdRewardText, Remote().OnlineRaceFirstRewardBronzeKeys);
  SetNumber(secondThresholdRewardText, Remote().OnlineRaceSecondRewardBronzeKeys);
  SetNumber(thirdThresholdRewardText, Remote().OnlineRaceThirdRewardSilverKeys);
  ResetMilestoneVisuals();
  const float fraction = CalculateProgressWidth(wins, goals[0], goals[1], goals[2]);  // also updates the milestones
  if (progressBar) progressBar->SetAnchorMax({fraction, progressBar->AnchorMax().y});
  if (progressText) progressText->SetWords(fmt::format("{}/{}", wins, goals[2]));
  if (fullProgressText)
    fullProgressText->SetWords(Say("Live Race Wins") + fmt::format(": <color=#55EC53>{}</color>/{}", wins, goals[2]));
}

float LiveRaceProgressBar::CalculateProgressWidth(int numWins, int first, int second, int third) {
  SetMilestoneVisuals(numWins >= first, numWins >= second, numWins >= third);
  const float firstPosition = MilestonePosition(firstThreshold), secondPosition = MilestonePosition(secondThreshold);
  const auto progressBetween = [&](int from, int to) { return float(numWins - from) / float(to - from); };
  if (numWins >= third) return 1;  // its marker is at the end of the bar
  if (numWins >= second) return secondPosition + progressBetween(second, third) * (1 - secondPosition);
  if (numWins >= first) return firstPosition + progressBetween(first, second) * (secondPosition - firstPosition);
  return progressBetween(0, first) * firstPosition;
}

void LiveRaceProgressBar::SetMilestoneVisuals(bool first, bool second, bool third) {
  SetMilestone(firstThreshold, firstThresholdComplete, firstThresholdRewardDisplay, first);
  SetMilestone(secondThreshold, secondThresholdComplete, secondThresholdRewardDisplay, second);
  SetMilestone(thirdThreshold, thirdThresholdComplete, thirdThresholdRewardDisplay, third);
}

void LiveRaceProgressBar::OnUpdate() {
  if (timeUntilResetText) timeUntilResetText->SetWords(FormatTimeUntilReset());
}

std::string LiveRaceProgressBar::FormatTimeUntilReset() const {
  const WinRewards* rewards = WinRewards::IfAvailable();
  if (!rewards) return {};
  const DateTime now = GameClock::UtcNow();
  const TimeSpan day = TimeSpan::Days(1);
  DateTime reset = rewards->GetStartTime().Date() + day;
  if (now > reset) reset = now.Date() + day;  // the last reset was before today
  return FormatTimeSpan(reset - now);
}

std::string LiveRaceProgressBar::FormatTimeSpan(TimeSpan span) {
  const auto minutes = int64_t(span.TotalMinutes());
  const int64_t days = minutes / (24 * 60), hours = minutes / 60 % 24;
  if (days > 0) return fmt::format("{}d {}h {}m", days, hours, minutes % 60);
  if (hours > 0) return fmt::format("{}h {}m", hours, minutes % 60);
  if (minutes > 0) return fmt::format("{}m", minutes);
  return "< 1m";
}
