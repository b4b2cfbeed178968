#include "game/cards/arenas/road/TrophyReward.h"

#include <cmath>

#include "engine/base/Format.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/matches/ArenaRoadData.h"
#include "game/cards/record/player/RewardLists.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/rewards/RewardRow.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(TrophyReward)
REGISTER(TrophyRewardPrefab)

namespace {

constexpr int arenaEntryId = -1;  // `uniqueID` of an arena's entry

int TrophiesNow() { return UserData::Instance ? UserData::Instance->TotalTrophies() : 0; }
int ArenaWith(int trophies) { return Arena::instance ? Arena::instance->GetCurrentArenaLevel(trophies) : 0; }

}  // namespace

// Entries and progress

std::vector<TrophyRewardInfo> TrophyReward::WithArenas(std::vector<TrophyRewardInfo> rewards,
                                                       const std::vector<ArenaInfo>& arenas) {
  if (rewards.empty()) return rewards;
  const int top = std::ranges::max_element(rewards, {}, &TrophyRewardInfo::trophy)->trophy;
  // The id of the first arena beyond all rewards, since ids count from 0.
  const auto firstBeyond =
      std::ranges::count_if(arenas, [&](const ArenaInfo& arena) { return arena.trophyMin <= top; });
  const std::vector<TrophyRewardInfo> originalRewards = rewards;
  for (const ArenaInfo& arena : arenas) {
    const bool hasReward =
        std::ranges::find(originalRewards, arena.trophyMin, &TrophyRewardInfo::trophy) != originalRewards.end();
    if (arena.trophyMin == 0 || arena.id > int(firstBeyond) || hasReward) continue;
    TrophyRewardInfo arenaEntry;
    arenaEntry.trophy = arena.trophyMin;
    arenaEntry.rewardArena = arena.id;
    arenaEntry.uniqueID = arenaEntryId;
    rewards.push_back(arenaEntry);
  }
  std::ranges::stable_sort(rewards, {}, &TrophyRewardInfo::trophy);
  return rewards;
}

int TrophyReward::Reached(const std::vector<TrophyRewardInfo>& entries, int trophies) {
  const auto ahead =
      std::ranges::find_if(entries, [&](const TrophyRewardInfo& entry) { return entry.trophy > trophies; });
  return int(ahead - entries.begin()) - 1;
}

float TrophyReward::BarValue(const std::vector<TrophyRewardInfo>& entries, int trophies) {
  const int count = int(entries.size()), reached = Reached(entries, trophies);
  if (count == 0) return 0;
  const float base = std::max(0.f, (float(reached) + 0.5f) / float(count));  // the centre of the last entry reached
  if (reached + 1 >= count) return base;
  const int lower = reached < 0 ? 0 : entries[reached].trophy, upper = entries[size_t(reached) + 1].trophy;
  const float step = (reached < 0 ? 0.5f : 1.f) / float(count);
  return glm::clamp(base + step * float(trophies - lower) / float(upper - lower), 0.f, 1.f);
}

// The screen

void TrophyReward::OnCreate() {
  if (auto current = GetCurrentRewards()) rewards = std::move(*current);
}

void TrophyReward::OnEnable() {
  Subscribe(UserData::OnTrophyChange, &TrophyReward::UpdateRewardProgress);
  if (hss) Subscribe(hss->onScrollEnded, &TrophyReward::PageChanged);
}

void TrophyReward::OnStart() {
  if (Arena::instance) rewardsAndArenas = WithArenas(rewards, Arena::instance->arenas);
  if (hss && UserData::Instance) hss->startingPage = std::max(0, GetHighestRewardLevel());
  PopulateRewardContainer();
}

void TrophyReward::PopulateRewardContainer() {
  if (!UserData::Instance || rewardsAndArenas.empty() || !rewardPrefab || !rewardContainer) return;
  const int trophies = TrophiesNow();
  SetText(trophyCount, Format("{0:N0}", trophies));
  ShowRows(items, rewardsAndArenas, rewardPrefab.Get(), rewardContainer->object,
           [&](TrophyRewardPrefab& item, const TrophyRewardInfo& entry) {
             if (entry.uniqueID == arenaEntryId) return item.SetAsArenaThreshold(entry.rewardArena, entry.trophy);
             const auto first = std::ranges::find(rewards, entry.uniqueID, &TrophyRewardInfo::uniqueID);
             item.SetRewardPrefabInfo(entry, UserData::Instance->HasReceivedReward(entry.uniqueID),
                                      trophies >= entry.trophy, {this, &TrophyReward::OnRewardBtnClicked},
                                      int(first - rewards.begin()), hss.Get());
           });
  UpdateRewardProgress();
  if (hss) hss->Setup();
  Later(0.1f, &TrophyReward::GoToCurrentTrophies);
}

int TrophyReward::GetHighestRewardLevel() const { return Reached(rewardsAndArenas, TrophiesNow()); }

void TrophyReward::UpdateRewardProgress() {
  if (!UserData::Instance || rewards.empty() || !rewardProgressBarImage) return;
  rewardProgressBarImage->SetValue(BarValue(rewardsAndArenas, TrophiesNow()));
}

void TrophyReward::OnLateUpdate() {
  if (rewardContainer && rewardProgressBarContainer && !items.empty())
    AlignBarWithRow(*rewardProgressBarContainer, *rewardContainer, *Rect::Of(items.front()->object));
}

void TrophyReward::OnRewardBtnClicked(int index) {
  Log("reward requested : {}", index);
  if (!UserData::Instance || index < 0 || index >= int(rewards.size())) return;
  const TrophyRewardInfo& reward = rewards[index];
  if (TrophiesNow() < reward.trophy) return Log("Request is available at {} trophy", reward.trophy);
  UserData::Instance->RequestReward(index, reward);
}

// Scrolling

void TrophyReward::GoToCurrentTrophies() {
  if (hss) hss->LerpToPage(std::max(0, GetHighestRewardLevel()));
}

void TrophyReward::GoToArena(int arena) {
  const auto first = std::ranges::find_if(
      rewardsAndArenas, [&](const TrophyRewardInfo& entry) { return ArenaWith(entry.trophy) == arena; });
  if (hss && first != rewardsAndArenas.end()) hss->LerpToPage(int(first - rewardsAndArenas.begin()));
}

void TrophyReward::PageChanged(int page) {
  constexpr float beyondMask = 100;  // UI units outside the mask that still count as visible
  const float itemWidth = items.empty() ? 0 : Rect::Of(items.front()->object)->Extent().x;
  const int extraVisible =
      itemWidth > 0 && maskArea ? int(std::nearbyint((maskArea->Extent().x * 0.5f + beyondMask) / itemWidth)) : 0;
  const int reached = GetHighestRewardLevel();
  ShowPart(goToTrophiesNext, page < reached);
  ShowPart(goToTrophiesPrev, page > reached);
  ShowPart(nextArenaContainer, false);
  ShowPart(prevArenaContainer, false);
  if (page >= reached) SetNextArena(page, extraVisible);
  if (page <= reached) SetPreviousArena(page, extraVisible);
}

// SetNextArena() finds the first arena beyond the right edge of the view, SetPreviousArena() the last one before its
// left edge. `extraVisible` entries are in view on each side of `page`.
void TrophyReward::SetNextArena(int page, int extraVisible) {
  const int count = int(rewardsAndArenas.size()), edge = page + extraVisible;
  ShowPart(nextArenaContainer, edge < count - 1);
  if (edge >= count - 1) return;
  const int current = ArenaWith(rewardsAndArenas[edge].trophy);
  nextArena = current;
  for (int i = edge; i < count && nextArena <= current; ++i) nextArena = ArenaWith(rewardsAndArenas[i].trophy);
  SetText(nextArenaText, std::to_string(nextArena + 1));
  if (nextArenaIcon) nextArenaIcon->picture = Arena::GetArenaIcon(nextArena);
}

void TrophyReward::SetPreviousArena(int page, int extraVisible) {
  const int edge = std::min(page - extraVisible, int(rewardsAndArenas.size()) - 1);
  ShowPart(prevArenaContainer, edge >= 2);
  if (edge < 2) return;
  const int current = ArenaWith(rewardsAndArenas[edge].trophy);
  prevArena = current;
  for (int i = edge; i > 0 && prevArena >= current; --i) prevArena = ArenaWith(rewardsAndArenas[i].trophy);
  SetText(prevArenaText, std::to_string(prevArena + 1));
  if (prevArenaIcon) prevArenaIcon->picture = Arena::GetArenaIcon(prevArena);
}

// One item

void TrophyRewardPrefab::SetRewardPrefabInfo(const TrophyRewardInfo& rewardInfo, bool received, bool receivable,
                                             TrophyReward::requestRewardHandler requestListener, int index,
                                             KxScrollSnapBehaviour* scrollSnap) {
  rewardHandler = std::move(requestListener);
  uniqueID = rewardInfo.uniqueID;
  trophy = rewardInfo.trophy;
  ShowPart(rewardBG, true);
  ShowPart(arenaBG, false);
  ShowPart(lockedBanner, !receivable);
  if (requestRewardButton) requestRewardButton->SetScrollSnap(scrollSnap);
  SetText(trophyCount, Format("{0:N0}", trophy));
  SetRewardDisplay(rewardInfo.rewardType, rewardInfo.amount, rewardInfo.rewardId, rewardInfo.rewardArena, received,
                   receivable, index, /*showState*/ true);
  ShowClaimable();

  const ArenaInfo* openingArena = nullptr;
  if (Arena::instance)
    for (const ArenaInfo& arena : Arena::instance->arenas)
      if (!openingArena && arena.trophyMin == trophy) openingArena = &arena;
  ShowPart(arenaLevelContainer, openingArena);
  if (openingArena) SetText(arenaLevel, std::to_string(openingArena->id + 1));
}

void TrophyRewardPrefab::ShowClaimable() {
  const bool claimable = canReceive && !wasReceived;
  ShowPart(availableRewardIcon, claimable);
  ShowPart(availableRewardGradient, claimable);
  if (rewardNameCanvasGroup) rewardNameCanvasGroup->alpha = wasReceived ? 0.8f : 1;
  if (requestRewardButton) requestRewardButton->interactable = !wasReceived;
}

void TrophyRewardPrefab::SetAsArenaThreshold(int arena, int trophies) {
  ShowPart(rewardBG, false);
  ShowPart(arenaBG, true);
  SetText(trophyCount, Format("{0:N0}", trophies));
  SetText(rewardName, SayTagged("txtArenaNumber", "Arena {0}", arena + 1));
  SetText(arenaNumberText, std::to_string(arena + 1));
  if (arenaImage) arenaImage->picture = Arena::GetArenaIcon(arena);
  ShowPart(requestRewardButton, false);
  ShowPart(arenaLevelContainer, false);
  ShowPart(availableRewardIcon, false);
}

bool TrophyRewardPrefab::IsClaimSaved() const {
  return UserData::Instance && UserData::Instance->HasReceivedReward(uniqueID);
}

std::string TrophyRewardPrefab::CannotReceive() const {
  return SayTagged("txtRewardUnlocksAt", "Reward unlocks at {0} trophies!", trophy);
}

void TrophyRewardPrefab::OnUpdate() {
  if (wasReceived && availableRewardIcon && availableRewardIcon->ActiveSelf()) ShowClaimable();  // just claimed
  if (availableRewardIcon && availableRewardIcon->Active()) {
    Rect& icon = *Rect::Of(availableRewardIcon.Get());
    if (!startingPos) startingPos = icon.At();
    constexpr float height = 5, speed = 3;  // units, radians per second
    icon.SetAt(*startingPos + vec2(0, height * std::sin(speed * float(Time::now))));
  }
  if (availableRewardGradient && availableRewardGradient->Active()) {
    constexpr float turn = -0.1f;  // degrees per frame
    Transform& glow = *availableRewardGradient->transform;
    glow.SetRotation(glow.Rotation() * FromEuler({0, 0, turn}));
  }
}
