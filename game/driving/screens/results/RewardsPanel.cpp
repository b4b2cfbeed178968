#include "game/driving/screens/results/RewardsPanel.h"

#include "engine/base/Format.h"
#include "engine/interface/Theme.h"
#include "engine/platform/Input.h"
#include "game/driving/player/cars/CarDataManager.h"

REGISTER(RewardsPanel)

void RewardsPanel::SetRewards(const Rewards& rewards) { SetRewards(rewards, /*countUp*/ false, {}); }

void RewardsPanel::SetRewards(const Rewards& rewards, bool countUp,
                              const std::vector<Ref<SceneObject>>& shownWhileCounting) {
  ShowParts(shownWhileCounting, false);  // the player may have continued before the last count was over
  const auto showReward = [&](const Ref<SceneObject>& part, const Ref<Text>& text, int amount) {
    ShowPart(part, amount > 0);
    if (!text || amount <= 0) return;
    if (countUp)
      Run(CountUpToTarget(amount, text, shownWhileCounting));
    else
      text->SetWords(Format("{0:N0}", amount));
  };
  showReward(coinRewardObj, coinAmount, LookupOr(rewards, ResourceType::Coin, 0));
  showReward(diamondRewardObj, diamondAmount, LookupOr(rewards, ResourceType::Diamond, 0));
  ShowKeys(rewards);
  const int carId = LookupOr(rewards, ResourceType::Car, 0);
  const CarDataInfo* car = carId > 0 ? CarDataManager::Instance()->GetCarData(carId) : nullptr;
  ShowPart(carRewardObj, car);
  if (car && carAmount) carAmount->SetWords(car->DisplayName);
}

void RewardsPanel::ShowKeys(const Rewards& rewards) {
  constexpr std::pair<ResourceType, const char*> keyColours[] = {
      {ResourceType::BronzeKey, "bronze"}, {ResourceType::SilverKey, "silver"}, {ResourceType::GoldKey, "gold"}};
  ShowPart(keyRewardObj, false);
  for (const auto& [kind, colour] : keyColours) {
    const int amount = LookupOr(rewards, kind, 0);
    if (amount <= 0) continue;
    ShowPart(keyRewardObj, true);
    SetText(keyAmount, fmt::format("+{}", amount));
    if (keyIcon) keyIcon->colour = Theme::ColourNamed(colour);
  }
}

// Counts up from half the amount, after a pause for the popup's own animation.
Routine RewardsPanel::CountUpToTarget(int target, Ref<Text> text, std::vector<Ref<SceneObject>> shownWhileCounting) {
  ++counting;
  const Finally counted([this] { --counting; });
  const float halfAmount = float(target) / 2;
  text->SetWords(Format("{0:N0}", halfAmount));
  constexpr float pause = 2, duration = 2;  // seconds
  co_await Seconds(pause);
  ShowParts(shownWhileCounting, true);
  float value = halfAmount;
  while (value < float(target)) {
    value = std::min(value + halfAmount * Time::delta / duration, float(target));
    if (Input::PointerPressed()) value = float(target);  // skips the rest
    text->SetWords(Format("{0:N0}", value));
    co_await NextFrame();
  }
  ShowParts(shownWhileCounting, false);
}
