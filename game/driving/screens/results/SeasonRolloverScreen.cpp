#include "game/driving/screens/results/SeasonRolloverScreen.h"

#include "engine/interface/Layout.h"
#include "game/driving/progression/racepass/RacePassListItem.h"
#include "game/shared/core/text/Say.h"

REGISTER(SeasonRolloverScreen)

void SeasonRolloverScreen::Init(const std::vector<PlayerInfo::RacePassItemObtained>& obtainedItems, int seasonNumber) {
  Discard(spawnedRewards);
  scrollResetCoroutine.Stop();

  seasonText->SetWords(Say("Season {0}", seasonNumber + 1));
  collectText->SetActive(!obtainedItems.empty());
  collectButtonText->SetWords(obtainedItems.empty() ? Say("Continue") : Say("Collect"));
  if (obtainedItems.empty()) return;

  OrderedMap<std::string, PlayerInfo::RacePassItemObtained> premium, free;
  for (const PlayerInfo::RacePassItemObtained& item : obtainedItems) {
    auto& group = item.IsPremium ? premium : free;
    // The `Quantity` of a mod is its tier, so mods are never added up.
    const std::string key = item.BonusPart ? fmt::format("Mod{}", group.size()) : item.UniqueId();
    auto [known, isNew] = group.try_emplace(key, item);
    if (!isNew) known.value().Quantity += item.Quantity;
  }
  for (const auto* group : {&premium, &free})
    for (const auto& [id, item] : *group) {
      SceneObject* reward = CopyObject(premiumRewardPrefab.Get(), rewardParent.Get());
      spawnedRewards.emplace_back(reward);
      reward->GetInChildren<RacePassListItem>(Inactive::Include)->DisplayObtainedItem(item);
      reward->SetActive(true);
    }
  scrollResetCoroutine = Run(ResetScroll());
}

Routine SeasonRolloverScreen::ResetScroll() {
  co_await NextFrame();  // the rewards are laid out at the end of this frame
  if (scrollRect) scrollRect->SetOffset(vec2(0));
}

void SeasonRolloverScreen::PopupDismissed() {
  object->SetActive(false);
  onPopupDismissed.Raise();
}
