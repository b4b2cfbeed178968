#include "game/cards/arenas/road/ArenaRoadDisplay.h"

#include "engine/base/Format.h"
#include "game/cards/arenas/road/ArenaRoad.h"
#include "game/cards/arenas/road/MiniArenaRoadReward.h"
#include "game/cards/menus/AvatarPrefab.h"
#include "game/cards/menus/MenuEmotePrefab.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(ArenaRoadDisplay)
REGISTER(MiniArenaRoadReward)

namespace {

// The bar rises once for what a match has brought: in its result, else at home as the trophies fly in.
constexpr float trophiesArrive = 1.9f, resultRead = 0.7f, barRises = 0.9f;  // seconds
int trophiesSeen = -1;                                                      // in the bar; below 0: none yet

std::string WinsTo(int missing, int trophiesOfWin) {
  const PlayerPrefsHandler* flags = PlayerPrefsHandler::Instance();
  if (flags && flags->TutorialTwoComplete() < 1) return "";  // that match pays less, and only once
  const int wins = std::max((missing + trophiesOfWin - 1) / trophiesOfWin, 1);
  return wins == 1 ? SayTagged("txtNextWinBrings", "One more win!")
                   : SayTagged("txtWinsToReward", "{0} more wins", wins);
}

// Its picture tells what it is; of what is counted, this tells how much.
std::string AmountOf(const TrophyRewardInfo& reward) {
  static const std::map<RewardType, const char*> signs = {
      {RewardType::Gold, "<sprite=1>"}, {RewardType::Gem, "<sprite=0>"}, {RewardType::EventTicket, "<sprite=12>"}};
  const auto* sign = Lookup(signs, reward.Kind());
  return sign ? Format("  +{0:N0} {1}", reward.amount, *sign) : "";
}

}  // namespace

void ArenaRoadDisplay::OnEnable() {
  Hear(UserData::OnTrophyChange, &ArenaRoadDisplay::UpdateDisplay);
  Hear(UserData::OnTrophyRewardChange, &ArenaRoadDisplay::UpdateDisplay);
  Hear(UserData::OnNewSeason, &ArenaRoadDisplay::UpdateDisplay);  // the upper rewards can be earned again
  Hear(UserData::OnFinishedLoading, &ArenaRoadDisplay::UpdateDisplay);
}

void ArenaRoadDisplay::OnStart() { UpdateDisplay(); }

void ArenaRoadDisplay::OnArenaDisplayClick() {
  if (StandardUIController* menu = StandardUIController::IfAvailable()) menu->OpenArenaRoad();
}

void ArenaRoadDisplay::DisplayProgress(Image& bar, int trophies, int currentTrophyThreshold, int nextTrophyThreshold) {
  const int whole = nextTrophyThreshold - currentTrophyThreshold;
  bar.amount = whole == 0 ? 1 : glm::clamp(float(trophies - currentTrophyThreshold) / float(whole), 0.f, 1.f);
}

void ArenaRoadDisplay::UpdateDisplay() {
  if (!UserData::FinishedLoading() || !Arena::instance || Arena::instance->arenas.empty()) return;
  const UserData& player = *UserData::Instance;
  const int trophies = player.TotalTrophies();
  const int current = Arena::instance->GetCurrentArenaTrophy(trophies);
  const int nextArena = Arena::instance->GetNextArenaTrophy(trophies);
  // The last arena is only announced, so before it the bar ends at the road's last reward.
  const std::vector<TrophyRewardInfo>& rewards = ArenaRoad::ArenaRoadData().Rewards();
  const auto last = std::ranges::max_element(rewards, {}, &TrophyRewardInfo::trophy);
  const int next = last != rewards.end() && last->trophy > current ? std::min(nextArena, last->trophy) : nextArena;
  const ArenaInfo& arena = Arena::instance->GetArenaInfo(Arena::instance->GetCurrentArenaLevel(trophies));
  Write(arenaName, arena.Name());
  Write(arenaNumber, SayTagged("txtArenaNumber", "Arena {0}", arena.id + 1));
  if (arenaPicture) arenaPicture->picture = Arena::GetArenaIcon(arena.id);
  const int before = trophiesSeen;
  trophiesSeen = trophies;
  if (before != trophies) rising.Kill();
  if (progressBar && !rising.Playing()) DisplayProgress(*progressBar, trophies, current, next);
  if (progressBar && before >= 0 && before < trophies) {
    const float full = progressBar->amount;
    DisplayProgress(*progressBar, before, current, next);
    rising = Tween::Of(this);
    rising.Wait(afterMatch ? resultRead : trophiesArrive)
        .Append(barRises, Ease::OutCubic, [bar = progressBar, from = progressBar->amount, full](float t) {
          if (bar) bar->amount = Lerp(from, full, t);
        });
  }

  const TrophyRewardInfo* ahead = ArenaRoad::ArenaRoadData().NextReward();
  const int claimable = ArenaRoad::GetNextClaimableRewardIndex();  // what he can take now is shown before the next one
  Write(trophyCount, Format("<sprite=trophy> {0:N0}", trophies));

  const TrophyRewardInfo* reward = claimable >= 0 ? &rewards[size_t(claimable)] : ahead;
  const bool shown = reward && !player.HasReceivedReward(reward->uniqueID);
  ShowPart(nextReward, shown);
  if (nextRewardProgressBar) nextRewardProgressBar->amount = 0;
  if (shown && nextReward) nextReward->SetRewardDisplay(*reward);
  if (shown && nextRewardProgressBar) {
    DisplayProgress(*nextRewardProgressBar, reward->trophy, current, next);
    if (nextRewardRT && nextRewardBarRT)
      nextRewardRT->SetAt(
          {std::max(nextRewardRT->Size().x / 2, nextRewardBarRT->Extent().x * nextRewardProgressBar->amount),
           nextRewardRT->At().y});
  }
  ShowPart(unclaimedCountContainer, claimable >= 0);
  if (claimable >= 0)
    Write(winsToReward, SayTagged("txtRewardWaits", "A reward waits!"));
  else if (shown && arena.trophyWin > 0)
    Write(winsToReward, WinsTo(reward->trophy - trophies, arena.trophyWin) + AmountOf(*reward));
  else
    Write(winsToReward, "");
  constexpr int highArenasFrom = StandardUI::Utils::Constants::mostTrophiesKept;
  if (baseButtonImage)
    baseButtonImage->colour = trophies >= highArenasFrom ? highArenaBaseButtonSprite : normalBaseButtonSprite;
}

void MiniArenaRoadReward::SetRewardDisplay(const TrophyRewardInfo& rewardInfo) {
  const std::string& id = rewardInfo.rewardId;
  rewardType = rewardInfo.Kind();
  if (rewardType == RewardType::CardGrant) {
    const std::optional<int64_t> cardId = ParseWhole(id);  // none: it names a rarity
    const PlayerInfoStatic* card =
        cardId && Inventory::FinishedLoading() ? Inventory::Instance()->GetPlayerInfoStatic(int(*cardId)) : nullptr;
    rewardType = CardsOfRarity(card ? card->rarity : id);
  }
  if (rewardType == RewardType::Chest) {
    const auto kind = Parse<ChestType>(id);
    if (kind && chestImage) chestImage->picture = AssetManager::GetSprite(Chests::GetChestSprite(*kind));
  }
  if (rewardType == RewardType::Emote && emotePrefab && CosmeticResources::EmotesFound())
    emotePrefab->Init(std::atoi(id.c_str()), nullptr, false, false);
  if (rewardType == RewardType::Avatar) {
    const AvatarCosmetic* avatar = CosmeticResources::GetAvatar(std::atoi(id.c_str()));
    if (avatarPrefab && avatar) avatarPrefab->Init(avatar, nullptr, false, false, false);
  }

  // A kind of reward that has no part here leaves the tile empty.
  const std::pair<RewardType, Ref<SceneObject>> parts[] = {{RewardType::Gold, coinReward},
                                                           {RewardType::Gem, gemReward},
                                                           {RewardType::CommonCard, commonReward},
                                                           {RewardType::RareCard, rareReward},
                                                           {RewardType::EpicCard, epicReward},
                                                           {RewardType::LegendaryCard, legendaryReward},
                                                           {RewardType::EventTicket, eventTicketReward},
                                                           {RewardType::Chest, chestReward}};
  for (const auto& [kind, part] : parts) ShowPart(part, kind == rewardType);
  ShowPart(emotePrefab, rewardType == RewardType::Emote);
  ShowPart(avatarPrefab, rewardType == RewardType::Avatar);
}
