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

// After a match, the bar rises only once: on the result screen if it has a bar, otherwise in the menu as the trophies
// fly in.
constexpr float menuBarDelay = 1.9f;    // seconds until the trophies have reached the menu's bar
constexpr float resultBarDelay = 0.7f;  // seconds before the bar of the result screen rises
constexpr float barRiseSeconds = 0.9f;
int trophiesShown = -1;  // by the bar; −1 = none yet

std::string WinsNeededText(int trophiesNeeded, int trophiesPerWin) {
  const PlayerPrefsHandler* flags = PlayerPrefsHandler::Instance();
  if (flags && flags->TutorialTwoComplete() < 1) return "";  // no estimate yet: the second guided match pays less
  const int wins = std::max((trophiesNeeded + trophiesPerWin - 1) / trophiesPerWin, 1);
  return wins == 1 ? SayTagged("txtNextWinBrings", "One more win!")
                   : SayTagged("txtWinsToReward", "{0} more wins", wins);
}

// The amount of a currency reward, as text. Other rewards only have a picture.
std::string AmountOf(const TrophyRewardInfo& reward) {
  static const std::map<RewardType, const char*> icons = {
      {RewardType::Gold, "<sprite=1>"}, {RewardType::Gem, "<sprite=0>"}, {RewardType::EventTicket, "<sprite=12>"}};
  const auto* icon = Lookup(icons, reward.Kind());
  return icon ? Format("  +{0:N0} {1}", reward.amount, *icon) : "";
}

}  // namespace

void ArenaRoadDisplay::OnEnable() {
  Subscribe(UserData::OnTrophyChange, &ArenaRoadDisplay::UpdateDisplay);
  Subscribe(UserData::OnTrophyRewardChange, &ArenaRoadDisplay::UpdateDisplay);
  Subscribe(UserData::OnNewSeason, &ArenaRoadDisplay::UpdateDisplay);  // the upper rewards can be earned again
  Subscribe(UserData::OnFinishedLoading, &ArenaRoadDisplay::UpdateDisplay);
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
  const int trophies = UserData::Instance->TotalTrophies();
  const ArenaInfo& arena = Arena::instance->GetArenaInfo(Arena::instance->GetCurrentArenaLevel(trophies));
  SetText(arenaName, arena.Name());
  SetText(arenaNumber, SayTagged("txtArenaNumber", "Arena {0}", arena.id + 1));
  if (arenaPicture) arenaPicture->picture = Arena::GetArenaIcon(arena.id);
  SetText(trophyCount, Format("<sprite=trophy> {0:N0}", trophies));
  constexpr int highArenasFrom = StandardUI::Utils::Constants::maxTrophiesKept;
  if (baseButtonImage)
    baseButtonImage->colour = trophies >= highArenasFrom ? highArenaBaseButtonSprite : normalBaseButtonSprite;

  // The last arena is only announced and can't be reached, so the bar that leads to it ends at the last reward of the
  // road.
  const int currentThreshold = Arena::instance->GetCurrentArenaTrophy(trophies);
  int nextThreshold = Arena::instance->GetNextArenaTrophy(trophies);
  const std::vector<TrophyRewardInfo>& rewards = ArenaRoad::ArenaRoadData().Rewards();
  const auto last = std::ranges::max_element(rewards, {}, &TrophyRewardInfo::trophy);
  if (last != rewards.end() && last->trophy > currentThreshold) nextThreshold = std::min(nextThreshold, last->trophy);
  ShowTrophies(trophies, currentThreshold, nextThreshold);
  ShowReward(trophies, currentThreshold, nextThreshold, arena.trophyWin);
}

// The bar rises from the trophies that it showed last. An update without new trophies doesn't interrupt it.
void ArenaRoadDisplay::ShowTrophies(int trophies, int currentThreshold, int nextThreshold) {
  const int previousTrophies = std::exchange(trophiesShown, trophies);
  if (previousTrophies == trophies && rising.Playing()) return;
  rising.Kill();
  if (!progressBar) return;
  DisplayProgress(*progressBar, trophies, currentThreshold, nextThreshold);
  if (previousTrophies < 0 || previousTrophies >= trophies) return;  // only a gain is animated
  const float full = progressBar->amount;
  DisplayProgress(*progressBar, previousTrophies, currentThreshold, nextThreshold);
  rising = Tween::Of(this);
  rising.Wait(afterMatch ? resultBarDelay : menuBarDelay)
      .Append(barRiseSeconds, Ease::OutCubic, [bar = progressBar, from = progressBar->amount, full](float t) {
        if (bar) bar->amount = Lerp(from, full, t);
      });
}

void ArenaRoadDisplay::ShowReward(int trophies, int currentThreshold, int nextThreshold, int trophiesPerWin) {
  const TrophyRewardInfo* reward = ArenaRoad::ArenaRoadData().NextReward();
  const int claimable = ArenaRoad::GetNextClaimableRewardIndex();  // takes precedence over the next reward
  if (claimable >= 0) reward = &ArenaRoad::ArenaRoadData().Rewards()[claimable];
  if (reward && UserData::Instance->HasReceivedReward(reward->uniqueID)) reward = nullptr;
  ShowPart(nextReward, reward);
  if (nextRewardProgressBar) nextRewardProgressBar->amount = 0;
  if (reward && nextReward) nextReward->SetRewardDisplay(*reward);
  if (reward && nextRewardProgressBar) {
    DisplayProgress(*nextRewardProgressBar, reward->trophy, currentThreshold, nextThreshold);
    if (nextRewardRT && nextRewardBarRT) {
      const float bar = nextRewardBarRT->Extent().x, half = nextRewardRT->Size().x * nextRewardRT->Scale().x / 2;
      nextRewardRT->SetAt({glm::clamp(bar * nextRewardProgressBar->amount, half, bar - half), nextRewardRT->At().y});
    }
  }
  ShowPart(unclaimedCountContainer, claimable >= 0);
  if (claimable >= 0)
    SetText(winsToReward, SayTagged("txtRewardWaits", "Reward ready!"));
  else if (reward && trophiesPerWin > 0)
    SetText(winsToReward, WinsNeededText(reward->trophy - trophies, trophiesPerWin) + AmountOf(*reward));
  else
    SetText(winsToReward, "");
}

void MiniArenaRoadReward::SetRewardDisplay(const TrophyRewardInfo& rewardInfo) {
  const std::string& id = rewardInfo.rewardId;
  RewardType rewardType = rewardInfo.Kind();
  if (rewardType == RewardType::CardGrant) {
    const std::optional<int64_t> cardId = ParseInteger(id);  // empty if `id` is a rarity
    const PlayerInfoStatic* card =
        cardId && Inventory::FinishedLoading() ? Inventory::Instance()->GetPlayerInfoStatic(int(*cardId)) : nullptr;
    rewardType = CardsOfRarity(card ? card->rarity : id);
  }
  if (rewardType == RewardType::Chest) {
    const auto kind = Parse<ChestType>(id);
    if (kind && chestImage) chestImage->picture = AssetManager::GetSprite(Chests::GetChestSprite(*kind));
  }
  if (rewardType == RewardType::Emote && emotePrefab && CosmeticResources::EmotesFound())
    emotePrefab->Init(std::atoi(id.c_str()), nullptr, false, false);  // no lock or checkmark
  if (rewardType == RewardType::Avatar) {
    const AvatarCosmetic* avatar = CosmeticResources::GetAvatar(std::atoi(id.c_str()));
    if (avatarPrefab && avatar) avatarPrefab->Init(avatar, nullptr, false, false, false);  // no lock, checkmark or taps
  }

  // If a type of reward has no part, the tile stays empty.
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
