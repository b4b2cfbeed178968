#include "game/cards/arenas/road/ArenaRoadSection.h"

#include "engine/base/Format.h"
#include "game/cards/arenas/ArenaIconDisplay.h"
#include "game/cards/arenas/road/MiniArenaWindow.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/text/Say.h"

REGISTER(ArenaRoadSection)
REGISTER(ArenaRoadSectionReward)
REGISTER(ArenaRoadSectionThreshold)
REGISTER(ArenaRoadRewardVis)
REGISTER(ArenaRoadTrophyResetDisplay)

using StandardUI::Utils::Constants::maxTrophiesKept;

// All steps

void ArenaRoadSection::SetSectionInfo(const ArenaRoadSectionInfo& info, ArenaRoad& road) {
  sectionInfo = info;
  arenaRoad = &road;
  const bool reached = ArenaRoadData::ReachedByTrophies(info.trophy);
  SetText(sectionTrophy, Format("{0:N0}", info.trophy));
  if (sectionTrophy) sectionTrophy->colour = reached ? reachedText : aheadText;
  if (sectionMark) sectionMark->colour = reached ? reachedMark : aheadMark;
  SetText(sectionUpgradeLevel, ArenaRoadData::UseUpgradeRoad() ? fmt::format("{}%", info.upgradeLevel) : "");
  SetDisplay();
}

void ArenaRoadSection::Follow(ScrollRectOccludeCanvasGroups& view) {
  auto* occludee = view.GetOccludee(Rect::Of(object));
  if (!occludee) return;
  occludee->OnVisible.Add(this, &ArenaRoadSection::OnVisible);
  OnVisible(occludee->IsVisible());
}

void ArenaRoadSection::OnVisible(bool visible) {
  inView = visible;
  ShowParts(onVisibleObjects, visible);
}

// Rewards

void ArenaRoadSectionReward::SetDisplay() {
  if (!sectionInfo.trophyRewardInfo) {
    LogError("Reward section at {} has no reward info", sectionInfo.trophy);
    return;
  }
  if (!rewardVis || !UserData::Instance) return;
  if (Rect* rect = Rect::Of(rewardVis->object))
    rect->SetAt({sectionInfo.rewardIndex % 2 == 0 ? -asideBy : asideBy, rect->At().y});
  const TrophyRewardInfo& reward = *sectionInfo.trophyRewardInfo;
  rewardVis->SetRewardInfo(reward, UserData::Instance->HasReceivedReward(reward.uniqueID),
                           ArenaRoadData::Reached(reward), {arenaRoad.Get(), &ArenaRoad::OnRewardBtnClicked},
                           sectionInfo.rewardIndex, *arenaRoad);
}

void ArenaRoadRewardVis::SetRewardInfo(const TrophyRewardInfo& rewardInfo, bool received, bool receivable,
                                       ArenaRoad::RequestRewardHandler requestListener, int index,
                                       ArenaRoad& arenaRoad) {
  rewardHandler = std::move(requestListener);
  trophy = rewardInfo.trophy;
  upgradeLevel = rewardInfo.upgradeLevel;
  if (requestRewardButton) requestRewardButton->SetScrollRect(arenaRoad.ScrollRect());
  if (trophy >= maxTrophiesKept) {
    if (baseButtonImage) baseButtonImage->colour = highArenaBaseButtonSprite;
    if (receivableButtonImage) receivableButtonImage->border = highArenaReceivableButtonSprite;
  }
  SetRewardDisplay(rewardInfo.rewardType, rewardInfo.amount, rewardInfo.rewardId, rewardInfo.rewardArena, received,
                   receivable, index, /*showState*/ true);
  if (canvasGroup) canvasGroup->alpha = receivable ? 1 : 0.6f;
}

std::string ArenaRoadRewardVis::CannotReceive() const {
  const bool needsTrophies = !ArenaRoadData::ReachedByTrophies(trophy);
  const bool needsCrit = ArenaRoadData::UseUpgradeRoad() && !ArenaRoadData::ReachedByUpgrades(upgradeLevel);
  if (needsTrophies && !needsCrit) return SayTagged("txtRewardUnlocksAt", "Reward unlocks at {0} trophies!", trophy);
  if (needsCrit && !needsTrophies)
    return SayTagged("txtRewardUnlocksAtBonus", "Reward unlocks at {0}% crit level!", upgradeLevel);
  return SayTagged("txtRewardUnlocksAtBoth", "Reward unlocks at {0} trophies and {1}% crit level!", trophy,
                   upgradeLevel);
}

// Arenas

void ArenaRoadSectionThreshold::SetDisplay() {
  if (!sectionInfo.thresholdInfo) {
    LogError("Arena Threshold section at {} has no arena info", sectionInfo.trophy);
    return;
  }
  const ArenaInfo& arena = sectionInfo.thresholdInfo->arenaInfo;
  const auto& arenas = Arena::instance->arenas;
  const bool reached = ArenaRoadData::ReachedByTrophies(arena.trophyMin);
  SetText(arenaName, arena.Name());
  SetText(arenaNumber, SayTagged("txtArenaNumber", "Arena {0}", arena.id + 1));
  SetText(arenaTrophies, Arena::instance->OpensAt(arena));
  if (face) {
    face->colour = reached ? reachedFace : aheadFace;
    face->lower = reached ? reachedFaceLower : aheadFaceLower;
  }
  if (arenaInfoButton) arenaInfoButton->SetScrollRect(arenaRoad->ScrollRect());
  ShowPart(unlockedCardsContainer, !sectionInfo.thresholdInfo->unlockedCards.empty());

  // The arena of a player with `maxTrophiesKept` trophies shows the notice about the end of the season. That is never
  // the last one, which is still "coming soon".
  const bool hasResetNotice = arena.trophyMin <= maxTrophiesKept && !Arena::instance->IsComingSoon(arena) &&
                              maxTrophiesKept < arenas[size_t(arena.id) + 1].trophyMin;
  if (!hasResetNotice || !trophyResetDisplay || trophyResetDisplay->object->ActiveSelf()) return;
  ShowPart(trophyResetDisplay, true);
  if (arenaInfoContainer) arenaInfoContainer->SetAt(arenaInfoContainer->At() + vec2(0, trophyResetInfoOffset));
}

// Adds the picture and the cards when the arena is first in view. Adding those of all arenas at once would delay the
// opening of the window.
void ArenaRoadSectionThreshold::OnVisible(bool visible) {
  ArenaRoadSection::OnVisible(visible);
  if (!visible || seen) return;
  seen = true;
  MakeSlots();
  Run(ShowCards());
}

// Continues if the window was closed before all cards were shown.
void ArenaRoadSectionThreshold::OnEnable() {
  ArenaRoadSection::OnEnable();
  for (PlayerPrefab* card : object->AllInChildren<PlayerPrefab>(Inactive::Include))
    if (!card->playerInfo->IsLocked()) card->CentreName();  // it may have been found since the window was closed
  if (cardsShown < cardSlots.size()) Run(ShowCards());
}

void ArenaRoadSectionThreshold::MakeSlots() {
  if (!sectionInfo.thresholdInfo) return;
  if (arenaPicture) arenaPicture->picture = Arena::GetArenaView(sectionInfo.thresholdInfo->arenaInfo);
  const StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu || !menu->playerPrefab || !unlockedCardsGridContainer || !unlockedCardHolder) return;
  const size_t cards = sectionInfo.thresholdInfo->unlockedCards.size();
  const bool compact = int(cards) > mostLargeCards;  // in two rows
  shownScale = compact ? compactCardScale : cardScale;
  StackLayout& grid = *unlockedCardsGridContainer;
  grid.cell *= shownScale;
  const size_t columns = compact ? (cards + 1) / 2 : cards;
  Rect::Of(grid.object)->SetSize({float(columns) * (grid.cell.x + grid.gap.x) - grid.gap.x, grid.cell.y});
  for (size_t i = 0; i < cards; ++i) {
    cardSlots.emplace_back(CopyObject(unlockedCardHolder.Get(), unlockedCardsGridContainer->object));
    cardSlots.back()->SetActive(true);
  }
}

// Adds one card per frame, so that the road keeps scrolling smoothly.
Routine ArenaRoadSectionThreshold::ShowCards() {
  const Ref<SceneObject> card = StandardUIController::Instance()->playerPrefab;
  while (cardsShown < cardSlots.size()) {
    const size_t i = cardsShown++;
    ShowCard(*sectionInfo.thresholdInfo->unlockedCards[i], *CopyObject(card.Get(), cardSlots[i].Get()), shownScale);
    co_await NextFrame();
  }
}

void ArenaRoadSectionThreshold::ShowCard(const PlayerInfoStatic& card, SceneObject& tile, float scale) {
  if (Rect* rect = Rect::Of(&tile)) {
    rect->SetAnchor(vec2(0.5f));
    rect->SetAt({0, 0});
    rect->SetScale(vec3(scale));
  }
  PlayerPrefab* view = tile.Get<PlayerPrefab>();
  if (!view) return;
  view->Initialize(&card, {.hideProgress = true});
  ShowPart(view->battlepassLock, card.VIPExclusive());
  if (!card.IsLocked() && !card.VIPExclusive()) view->CentreName();
  if (!view->button) return;
  view->button->onClick.Clear();
  view->button->onClick.Add(this, &ArenaRoadSectionThreshold::OnCardClick);
}

void ArenaRoadSectionThreshold::OnCardClick() {
  if (ArenaRoadData::ReachedByTrophies(sectionInfo.trophy))
    return ToastInMenuNow(SayTagged("txtChanceInChests", "Has chance to appear in Chests!"));
  ToastInMenuNow(SayTagged("txtUnlocksAtTrophies", "Unlocks at {0} trophies!", sectionInfo.trophy));
}

void ArenaRoadSectionThreshold::OnArenaIconClick() {
  if (!miniArenaWindow || !sectionInfo.thresholdInfo) return;
  SceneObject* bubble = CopyObject(miniArenaWindow.Get(), miniArenaWindowContainer.Get());
  bubble->SetActive(true);
  if (MiniArenaWindow* window = bubble->Get<MiniArenaWindow>()) window->SetInfo(sectionInfo.thresholdInfo->arenaInfo);
}

void ArenaRoadTrophyResetDisplay::OnEnable() {
  if (UserData::Instance) SetText(resetTrophyCount, Format("{0:N0}", UserData::Instance->GetResetTrophies()));
  const TimeSpan left = SeasonCalendar::TimeLeft();
  SetText(timeTilReset,
          left.ticks < 0 ? SayTagged("txtSeasonSoon", "Soon") : StandardModule::ExtensionMethods::ToCustomString(left));
}
