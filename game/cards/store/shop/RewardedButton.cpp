#include "game/cards/store/shop/RewardedButton.h"

#include "game/cards/record/CardReport.h"
#include "game/cards/record/player/UserData.h"

REGISTER(RewardedButton)

constexpr int rewardedCoins = 50;

void RewardedButton::OnRewardedVideoClickedEvent(const std::string&) { Log("Win onRewardedVideoClickedEvent: "); }

void RewardedButton::OnRewardedVideoFailedToPlayEvent(const std::string&, const std::string& errorMsg) {
  Log("Win onRewardedVideoFailedToPlayEvent: {}", errorMsg);
  w2eFailed();
}

void RewardedButton::OnRewardedVideoReceivedRewardEvent(const std::string&, const std::string&, float) {
  Log("Win onRewardedVideoReceivedRewardEvent: ");
  shouldReward = true;
}

void RewardedButton::OnRewardedVideoClosedEvent(const std::string&) {
  Log("Win onRewardedVideoClosedEvent: ");
  if (shouldReward)
    w2eSuccess();
  else
    w2eFailed();
}

void RewardedButton::OnRewardedVideoLeavingApplicationEvent(const std::string&) {
  Log("win onRewardedVideoLeavingApplicationEvent: ");
}

void RewardedButton::w2eSuccess() {
  Log("w2e success");
  shouldReward = false;
  ShowPart(rewardedButton, false);
  if (!UserData::FinishedLoading()) return;
  UserData& user = *UserData::Instance;
  user.Give(UserData::Currency::Coins, rewardedCoins);
  CardReport::Send("Search", {.counter = "currency_grant",
                              .type = "rewarded_coins",
                              .game_mode = fmt::format("{}_0_0_0_0", rewardedCoins),
                              .currentLevel = user.Arena()});
}
