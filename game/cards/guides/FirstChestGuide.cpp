// The way of a new player: the first match, his first chest, a truck that grows, the second match. And the request for
// a rating.
#include "game/cards/collection/CollectionWidgets.h"
#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/collection/StatsWindow.h"
#include "game/cards/collection/lineup/RosterSection.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/chests/ChestContainer.h"
#include "game/shared/ui/Fader.h"
#include "game/shared/ui/RatePromptGate.h"
#include "services/Reviews.h"

namespace {

using StandardUI::Utils::Constants::firstGuidedCard;
constexpr int neverShown = -1, shown = 0;  // what PlayerPrefsHandler::IsTutorialEverShown() says of the first match

constexpr float seeItGrown = 1.2f;  // seconds
constexpr int winsBeforeRating = 10;

bool RecordsLoaded() { return UserData::FinishedLoading() && Inventory::FinishedLoading(); }

void Light(Rect* part) {
  if (StandardUIController* menu = StandardUIController::IfAvailable()) menu->HighlightRect(part, part != nullptr);
}

// The player's first chest, unless he has begun with another one: then that one counts down or is ready.
Rect* GuidedChest(ChestFTUEState state) {
  const ChestContainer* view = ChestContainer::IfAvailable();
  const ChestSaveContainer* chests = ChestSaveContainer::IfAvailable();
  if (!view || !chests || view->slots.empty()) return nullptr;
  const auto& all = chests->chestSlotInfos.slots;
  const auto begun = std::ranges::find_if(all, [state](const ChestSlotInfo& chest) {
    if (state == ChestFTUEState::ChestUnlockTimerStart) return chest.IsCounting();
    return state == ChestFTUEState::ChestUnlockTimerEnd && chest.readyToOpen;
  });
  return Rect::Of(view->slots[begun == all.end() ? 0 : size_t(begun - all.begin())].Get());
}

// The first chest opens within seconds. A player who has begun a larger one instead can't begin it now, and has hours
// to wait.
bool LargerChestCounts() {
  constexpr int soon = 60;  // seconds
  const ChestSaveContainer* chests = ChestSaveContainer::IfAvailable();
  return chests && std::ranges::any_of(chests->chestSlotInfos.slots, [](const ChestSlotInfo& chest) {
           return chest.IsCounting() && chest.TimeRemainingInSeconds() > soon;
         });
}

// Whether the player can upgrade the truck of his first chest, and has not done so yet.
bool FirstTruckWaits() {
  const PlayerInfoStatic* truck = Inventory::Instance()->GetPlayerInfoStatic(firstGuidedCard);
  return truck && truck->Level() == 0 && truck->IsUpgradeable() &&
         UserData::Instance->FreemiumCurrency() >= truck->GetUpgradeCurrencyCost();
}

}  // namespace

// Guided matches

std::optional<MatchType> GameController::DueTutorial() {
  const MenuTutorialController* guides = MenuTutorialController::IfAvailable();
  if (!guides || !RecordsLoaded()) return {};
  constexpr auto onMenu = MenuTutorialController::AssetTiming::OnMenu;
  if (guides->RunPVPAsset() && guides->CheckPVPAssetTiming() == onMenu) return MatchType::Tutorial2;
  if (guides->RunCoopAsset() && guides->CheckCoopAssetTiming() == onMenu) return MatchType::CoopTutorial;

  const PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();
  if (prefs.TutorialOneComplete() < 1) {
    const UserData& user = *UserData::Instance;
    const bool hasPlayed =
        user.WinCount() != 0 || user.LossCount() != 0 || user.FreemiumCurrency() != UserData::newPlayerCoins;
    if (hasPlayed && prefs.IsTutorialEverShown() != neverShown) return {};
    return MatchType::Tutorial;
  }
  if (prefs.TutorialTwoComplete() >= 1 || FirstTruckWaits()) return {};
  return MatchType::Tutorial2;
}

// Until it is known whether a match begins at once, the menu stays covered.
Routine GameController::CheckForTutorial(int waitFrames) {
  Fader::Hold();
  for (int frame = 0; frame < waitFrames; ++frame) co_await NextFrame{};
  if (!MenuTutorialController::Available()) {
    Fader::Release();
    co_return;
  }
  while (!RecordsLoaded()) co_await NextFrame{};
  const std::optional<MatchType> due = DueTutorial();
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!due || !menu) {
    Fader::Release();
    ResumeFirstUpgrade();
  } else if (*due == MatchType::Tutorial2 && MenuTutorialController::Instance()->ForceGame()) {
    Fader::Release();  // he has come back: the match begins when he taps PLAY, not while he looks elsewhere
    matchType = MatchType::Tutorial;
    SetChestFTUECurrentState(ChestFTUEState::HomeClicked);
  } else if (*due == MatchType::CoopTutorial) {
    menu->StartMatchmaking(*due, -1);
  } else {
    InitTutorialOne(*due == MatchType::Tutorial);
  }
}

void GameController::InitTutorialOne(bool isFirstTutorial) {
  if (StandardUIController* menu = StandardUIController::IfAvailable())
    menu->StartMatchmaking(isFirstTutorial ? MatchType::Tutorial : MatchType::Tutorial2, -1);
}

void GameController::RememberGuidedMatch(const MatchSummary& match) {
  if (match.type == MatchType::Tutorial) PlayerPrefsHandler::Instance()->SetIsTutorialEverShown(shown);
  if (match.type == MatchType::Tutorial2) PlayerPrefsHandler::Instance()->SetTutorialTwoComplete(1);
  // A player who has just won and knows the game may be asked how he likes it, if it is not too soon.
  if (Instance && match.result == MatchResult::Win && UserData::Instance &&
      UserData::Instance->WinCount() >= winsBeforeRating)
    Instance->checkRateOnReturnToMenu = true;
}

// The first chest

bool GameController::GuidesFirstChest() {
  return Instance && Instance->matchType == MatchType::Tutorial &&
         Instance->chestFTUEstate < ChestFTUEState::PlayClicked;
}

// A player who left before the end goes on according to the chest in his first place.
void GameController::ResumeFirstChest() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();
  if (menu) menu->OnPageChanged.Add(this, &GameController::FirstChestPageChanged);
  if (GuidesFirstChest() && chestFTUEstate >= ChestFTUEState::RewardsCollected)
    return SetChestFTUECurrentState(chestFTUEstate);
  if (prefs.TutorialOneComplete() >= 1 || prefs.IsTutorialEverShown() == neverShown) return;

  ChestSaveContainer* chests = ChestSaveContainer::IfAvailable();
  const ChestSlotInfo* chest = chests ? chests->Slot(0) : nullptr;
  if (!chest || chest->chestId != int(ChestType::WoodenChest)) return prefs.SetTutorialOneComplete(1);
  // A player who has left his chest alone for the second match sees other guides and greetings, too.
  MenuTutorialController* guides = MenuTutorialController::IfAvailable();
  const bool canGoOn = chest->readyToOpen || !LargerChestCounts();
  const bool hasTurn = canGoOn && (!guides || guides->TakeTurn("FirstChest"));
  if (!hasTurn && prefs.TutorialTwoComplete() >= 1) {
    chestFTUEstate = ChestFTUEState::Resting;
    return;
  }
  matchType = MatchType::Tutorial;
  if (chest->readyToOpen)
    SetChestFTUECurrentState(ChestFTUEState::ChestUnlockTimerEnd);
  else
    SetChestFTUECurrentState(chests->InCountdown() ? ChestFTUEState::ChestUnlockTimerStart
                                                   : ChestFTUEState::ShowFirstChest);
}

// A player who opened his first chest and then left for the driving game is led to the truck when he comes back.
void GameController::ResumeFirstUpgrade() {
  const PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();
  if (prefs.TutorialOneComplete() < 1 || prefs.TutorialTwoComplete() >= 1 || !FirstTruckWaits()) return;
  matchType = MatchType::Tutorial;
  SetChestFTUECurrentState(ChestFTUEState::RewardsCollected);
}

void GameController::SetChestFTUECurrentState(ChestFTUEState state) {
  chestFTUEstate = state;
  if (state == ChestFTUEState::ChestUnlockTimerStart && LargerChestCounts()) {
    chestFTUEstate = ChestFTUEState::Resting;
    matchType = MatchType::New;
  }
  if (state == ChestFTUEState::RewardsCollected) {
    PlayerPrefsHandler::Instance()->SetTutorialOneComplete(1);
    PlayerPrefsHandler::Instance()->SetIsTutorialEverShown(shown);
    if (!FirstTruckWaits()) chestFTUEstate = ChestFTUEState::HomeClicked;  // it has grown already, or can't yet
  }
  OnChestFtueStateChanged();
}

void GameController::OnChestFtueStateChanged() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  using enum ChestFTUEState;
  menu->SetActiveChestFtueAcceptRewardPanel(chestFTUEstate == ShowFirstChest);
  menu->SetActiveUpgradeFtueAcceptPanel(chestFTUEstate == RewardsCollected);
  menu->SetActiveEquippedFtueAcceptPanel(chestFTUEstate == CardSelected);
  menu->SetActiveRosterFingerPoint(false);
  Light(nullptr);

  Rect* chest = GuidedChest(chestFTUEstate);
  switch (chestFTUEstate) {
    case ShowFirstChest:
    case ChestUnlockTimerEnd:
      Light(chest);
      return menu->SetActiveRosterFingerPoint(chest != nullptr, chest);
    case ChestUnlockTimerStart:  // it counts down: nothing to do but to look
      return Light(chest);
    case RewardsCollected:
      Light(TabOf(*menu, StandardMenuPage::Inventory));
      return menu->SetActiveUpgradeFingerPoint(true);
    case OpenUpgradePage:
      return PointAtFirstCard();
    case CardSelected:
      Light(TabOf(*menu, StandardMenuPage::MainMenu));
      return menu->SetActiveHomeFingerPoint(true);
    case HomeClicked:
      return menu->SetActivePlayFingerPoint(true);
    default:  // nothing to point at
      return;
  }
}

// In the line-up, as soon as the page with the cards has come.
void GameController::PointAtFirstCard() {
  Run([this]() -> Routine {
    const auto card = []() -> Ref<RosterCardContainer> {
      const InventoryDisplay* page = InventoryDisplay::Instance.Get();
      if (!page || !page->rosterSection) return nullptr;
      return page->rosterSection->GetRosterCardContainer(Inventory::Instance()->GetPlayerInfoStatic(firstGuidedCard),
                                                         0);
    };
    while (!card()) {
      co_await NextFrame{};
      if (chestFTUEstate != ChestFTUEState::OpenUpgradePage || !StandardUIController::Available()) co_return;
    }
    InventoryDisplay::Instance->ScrollToTopScreen();
    Light(Rect::Of(card()->object));
    StandardUIController::Instance()->SetActiveRosterFingerPoint(true, Rect::Of(card()->object));
  });
}

void GameController::FirstChestPageChanged(StandardMenuPage page) {
  if (!GuidesFirstChest()) return;
  using enum ChestFTUEState;
  const bool cards = page == StandardMenuPage::Inventory, home = page == StandardMenuPage::MainMenu;
  if (chestFTUEstate == RewardsCollected && cards)
    SetChestFTUECurrentState(OpenUpgradePage);
  else if (chestFTUEstate == OpenUpgradePage && !cards)
    SetChestFTUECurrentState(RewardsCollected);
  else if (chestFTUEstate == CardSelected && home)
    SetChestFTUECurrentState(HomeClicked);
}

void GameController::FirstChestHears(MenuTutorialStep step) {
  if (!GuidesFirstChest()) return;
  using enum ChestFTUEState;
  if (step == MenuTutorialStep::PopupClosed && chestFTUEstate == RosterClicked)
    SetChestFTUECurrentState(OpenUpgradePage);
  // The card is in the line-up already, so nobody has to choose it: it has been seen growing, that is all.
  if (step == MenuTutorialStep::CardUpgradeFinished &&
      IsOneOf(chestFTUEstate, {OpenUpgradePage, RosterClicked, CardUpgraded})) {
    SetChestFTUECurrentState(CardSelected);
    Run([]() -> Routine {
      co_await RealSeconds(seeItGrown);
      for (StatsWindow* window : FindAll<StatsWindow>()) window->CloseWindow();
    });
  }
  if (step == MenuTutorialStep::PvpButtonClicked && chestFTUEstate == HomeClicked)
    SetChestFTUECurrentState(PlayClicked);
}

// The request for a rating

void GameController::ShowRateDialog(bool forceStoreOpen) {
  checkRateOnReturnToMenu = false;
  StandardUIController* menu = StandardUIController::IfAvailable();
  constexpr int anyZone = INT_MAX;  // those of the driving game don't matter here
  if (!menu || (!forceStoreOpen && !RatePromptGate::Check(anyZone))) return;
  if (!forceStoreOpen) {  // however he closes it, it does not come again at once
    RatePromptGate::SetRatePopupCount(RatePromptGate::RatePopupCount() + 1);
    RatePromptGate::AskLater();
  }
  menu->ShowRatePopup();
}

void GameController::StartGoogleReview() { Run(AskForReview()); }

Routine GameController::AskForReview() {
  const Task<int> request = Reviews::Request();
  co_await request;
  if (!request.Succeeded() || request.Value() != 0) co_return;
  RatePromptGate::AskLater();
  co_await Reviews::Launch();
}
