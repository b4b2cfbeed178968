// Guides a new player through the first match, the first chest, the first upgrade and the second match. "FTUE" in names
// means "first-time user experience". Also asks for a rating.
#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/collection/StatsWindow.h"
#include "game/cards/collection/lineup/RosterCardContainer.h"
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
constexpr int neverShown = -1, shown = 0;  // values of PlayerPrefsHandler::IsTutorialEverShown()

constexpr float upgradeViewSeconds = 1.2f;  // how long the player sees the upgraded card
constexpr int winsBeforeRating = 10;

bool SaveDataLoaded() { return UserData::FinishedLoading() && Inventory::FinishedLoading(); }

void SetSpotlight(Rect* part) {
  if (StandardUIController* menu = StandardUIController::IfAvailable()) menu->HighlightRect(part, part != nullptr);
}

void SetSpotlightOnTab(StandardUIController& menu, StandardMenuPage page) {
  const vec2 size = MenuTutorialController::Instance()->navIconMaskSize;
  menu.HighlightUIElement(true, TabOf(menu, page), vec2(0), size, /*overrideCanvasSorting*/ false);
}

// The chest to point at: the player's first one, unless they have started to open another one instead.
Rect* GuidedChest(ChestFTUEState state) {
  const ChestContainer* view = ChestContainer::IfAvailable();
  const ChestSaveContainer* chests = ChestSaveContainer::IfAvailable();
  if (!view || !chests || view->slots.empty()) return nullptr;
  const auto& chestSlots = chests->chestSlotInfos.slots;
  const auto opened = std::ranges::find_if(chestSlots, [state](const ChestSlotInfo& chest) {
    if (state == ChestFTUEState::ChestUnlockTimerStart) return chest.IsCounting();
    return state == ChestFTUEState::ChestUnlockTimerEnd && chest.readyToOpen;
  });
  const size_t slot = opened == chestSlots.end() ? 0 : size_t(opened - chestSlots.begin());
  return Rect::Of(view->slots[slot].Get());
}

// Whether the player is unlocking a larger chest, which takes hours. The first chest only takes seconds, but can't be
// unlocked in the meantime.
bool UnlocksLargerChest() {
  constexpr int shortUnlock = 60;  // seconds
  const ChestSaveContainer* chests = ChestSaveContainer::IfAvailable();
  return chests && std::ranges::any_of(chests->chestSlotInfos.slots, [](const ChestSlotInfo& chest) {
           return chest.IsCounting() && chest.TimeRemainingInSeconds() > shortUnlock;
         });
}

// Whether the player can upgrade the truck from the first chest, and hasn't done so yet.
bool CanUpgradeFirstTruck() {
  const PlayerInfoStatic* truck = Inventory::Instance()->GetPlayerInfoStatic(firstGuidedCard);
  return truck && truck->Level() == 0 && truck->IsUpgradeable() &&
         UserData::Instance->FreemiumCurrency() >= truck->GetUpgradeCurrencyCost();
}

}  // namespace

// Guided matches

std::optional<MatchType> GameController::DueTutorial() {
  const MenuTutorialController* guides = MenuTutorialController::IfAvailable();
  if (!guides || !SaveDataLoaded()) return {};
  constexpr auto onMenu = MenuTutorialController::AssetTiming::OnMenu;
  if (guides->RunPVPAsset() && guides->CheckPVPAssetTiming() == onMenu) return MatchType::Tutorial2;
  if (guides->RunCoopAsset() && guides->CheckCoopAssetTiming() == onMenu) return MatchType::CoopTutorial;

  const PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();
  if (prefs.TutorialOneComplete() < 1) {
    const UserData& user = *UserData::Instance;
    const bool hasPlayed =
        user.WinCount() != 0 || user.LossCount() != 0 || user.FreemiumCurrency() != UserData::newPlayerCoins;
    if (hasPlayed && prefs.IsTutorialEverShown() != neverShown) return {};  // the first chest comes next
    return MatchType::Tutorial;
  }
  if (prefs.TutorialTwoComplete() >= 1 || CanUpgradeFirstTruck()) return {};
  return MatchType::Tutorial2;
}

// Keeps the menu covered until it is known whether a match starts at once.
Routine GameController::CheckForTutorial(int waitFrames) {
  Fader::Hold();
  for (int frame = 0; frame < waitFrames; ++frame) co_await NextFrame{};
  if (!MenuTutorialController::Available()) {
    Fader::Release();
    co_return;
  }
  while (!SaveDataLoaded()) co_await NextFrame{};
  const std::optional<MatchType> due = DueTutorial();
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!due || !menu) {
    Fader::Release();
    ResumeFirstUpgrade();
  } else if (*due == MatchType::Tutorial2 && MenuTutorialController::Instance()->ForceGame()) {
    Fader::Release();  // a returning player starts the match with PLAY
    matchType = MatchType::Tutorial;
    SetChestFTUECurrentState(ChestFTUEState::HomeClicked);
  } else if (*due == MatchType::CoopTutorial) {
    menu->StartMatchmaking(*due, /*eventID*/ -1);
  } else {
    InitTutorialOne(*due == MatchType::Tutorial);
  }
}

void GameController::InitTutorialOne(bool isFirstTutorial) {
  if (StandardUIController* menu = StandardUIController::IfAvailable())
    menu->StartMatchmaking(isFirstTutorial ? MatchType::Tutorial : MatchType::Tutorial2, /*eventID*/ -1);
}

void GameController::OnMatchEnded(const MatchSummary& match) {
  if (match.type == MatchType::Tutorial) PlayerPrefsHandler::Instance()->SetIsTutorialEverShown(shown);
  if (match.type == MatchType::Tutorial2) PlayerPrefsHandler::Instance()->SetTutorialTwoComplete(1);
  // Players who know the game can be asked for a rating after a win.
  if (Instance && match.result == MatchResult::Win && UserData::Instance &&
      UserData::Instance->WinCount() >= winsBeforeRating)
    Instance->checkRateOnReturnToMenu = true;
}

// The first chest

bool GameController::IsFirstChestGuided() {
  return Instance && Instance->matchType == MatchType::Tutorial &&
         Instance->chestFTUEstate < ChestFTUEState::PlayClicked;
}

// If the player left before the end, the guide continues according to the chest in the first slot.
void GameController::ResumeFirstChest() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();
  if (menu) menu->OnPageChanged.Add(this, &GameController::FirstChestPageChanged);
  if (IsFirstChestGuided() && chestFTUEstate >= ChestFTUEState::RewardsCollected)
    return SetChestFTUECurrentState(chestFTUEstate);  // the chest is already open
  if (prefs.TutorialOneComplete() >= 1 || prefs.IsTutorialEverShown() == neverShown) return;

  ChestSaveContainer* chests = ChestSaveContainer::IfAvailable();
  const ChestSlotInfo* chest = chests ? chests->Slot(0) : nullptr;
  if (!chest || chest->chestId != int(ChestType::WoodenChest)) return prefs.SetTutorialOneComplete(1);  // it was opened
  // If the player has ignored the chest and played the second match, this guide takes turns with the others.
  MenuTutorialController* guides = MenuTutorialController::IfAvailable();
  const bool canGoOn = chest->readyToOpen || !UnlocksLargerChest();
  const bool hasTurn = canGoOn && (!guides || guides->TakeTurn("FirstChest"));
  if (!hasTurn && prefs.TutorialTwoComplete() >= 1) {
    chestFTUEstate = ChestFTUEState::Resting;
    return;
  }
  matchType = MatchType::Tutorial;
  ChestFTUEState state = ChestFTUEState::ShowFirstChest;
  if (chests->InCountdown()) state = ChestFTUEState::ChestUnlockTimerStart;
  if (chest->readyToOpen) state = ChestFTUEState::ChestUnlockTimerEnd;
  SetChestFTUECurrentState(state);
}

// If the player left for the driving game after the first chest, the guide leads to the truck when they return.
void GameController::ResumeFirstUpgrade() {
  const PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();
  if (prefs.TutorialOneComplete() < 1 || prefs.TutorialTwoComplete() >= 1 || !CanUpgradeFirstTruck()) return;
  matchType = MatchType::Tutorial;
  SetChestFTUECurrentState(ChestFTUEState::RewardsCollected);
}

void GameController::SetChestFTUECurrentState(ChestFTUEState state) {
  chestFTUEstate = state;
  if (state == ChestFTUEState::ChestUnlockTimerStart && UnlocksLargerChest()) {
    chestFTUEstate = ChestFTUEState::Resting;
    matchType = MatchType::New;
  }
  if (state == ChestFTUEState::RewardsCollected) {
    PlayerPrefsHandler::Instance()->SetTutorialOneComplete(1);
    PlayerPrefsHandler::Instance()->SetIsTutorialEverShown(shown);
    if (!CanUpgradeFirstTruck()) chestFTUEstate = ChestFTUEState::HomeClicked;  // already upgraded, or not yet possible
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
  SetSpotlight(nullptr);

  Rect* chest = GuidedChest(chestFTUEstate);
  switch (chestFTUEstate) {
    case ShowFirstChest:
    case ChestUnlockTimerEnd:
      SetSpotlight(chest);
      return menu->SetActiveRosterFingerPoint(chest != nullptr, chest);
    case ChestUnlockTimerStart:  // nothing to tap while it counts down
      return SetSpotlight(chest);
    case RewardsCollected:
      SetSpotlightOnTab(*menu, StandardMenuPage::Inventory);
      return menu->SetActiveUpgradeFingerPoint(true);
    case OpenUpgradePage:
      return PointAtFirstCard();
    case CardSelected:
      SetSpotlightOnTab(*menu, StandardMenuPage::MainMenu);
      return menu->SetActiveHomeFingerPoint(true);
    case HomeClicked:
      return menu->SetActivePlayFingerPoint(true);
    default:  // nothing to point at
      return;
  }
}

// Points at the card in the line-up, as soon as the collection page has created it.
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
    SetSpotlight(Rect::Of(card()->object));
    StandardUIController::Instance()->SetActiveRosterFingerPoint(true, Rect::Of(card()->object));
  });
}

void GameController::FirstChestPageChanged(StandardMenuPage page) {
  if (!IsFirstChestGuided()) return;
  using enum ChestFTUEState;
  const bool onCardPage = page == StandardMenuPage::Inventory, onHomePage = page == StandardMenuPage::MainMenu;
  if (chestFTUEstate == RewardsCollected && onCardPage)
    SetChestFTUECurrentState(OpenUpgradePage);
  else if (chestFTUEstate == OpenUpgradePage && !onCardPage)
    SetChestFTUECurrentState(RewardsCollected);
  else if (chestFTUEstate == CardSelected && onHomePage)
    SetChestFTUECurrentState(HomeClicked);
}

void GameController::OnFirstChestAction(MenuTutorialStep action) {
  if (!IsFirstChestGuided()) return;
  using enum ChestFTUEState;
  if (action == MenuTutorialStep::PopupClosed && chestFTUEstate == RosterClicked)
    SetChestFTUECurrentState(OpenUpgradePage);
  // The card is already in the line-up, so the player doesn't have to select it.
  if (action == MenuTutorialStep::CardUpgradeFinished &&
      IsOneOf(chestFTUEstate, {OpenUpgradePage, RosterClicked, CardUpgraded})) {
    SetChestFTUECurrentState(CardSelected);
    Run([]() -> Routine {
      co_await RealSeconds(upgradeViewSeconds);
      for (StatsWindow* window : FindAll<StatsWindow>()) window->CloseWindow();
    });
  }
  if (action == MenuTutorialStep::PvpButtonClicked && chestFTUEstate == HomeClicked)
    SetChestFTUECurrentState(PlayClicked);
}

// The request for a rating

void GameController::ShowRateDialog(bool forceStoreOpen) {
  checkRateOnReturnToMenu = false;
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  if (!forceStoreOpen) {
    constexpr int anyZone = INT_MAX;  // the zones of the driving game don't matter here
    if (!RatePromptGate::Check(anyZone)) return;
    RatePromptGate::SetRatePopupCount(RatePromptGate::RatePopupCount() + 1);
    RatePromptGate::AskLater();  // however the player closes the popup
  }
  menu->ShowRatePopup();
}

void GameController::StartGoogleReview() { Run(AskForReview()); }

Routine GameController::AskForReview() {
  const Task<int> request = Reviews::Request();
  co_await request;
  if (!request.Succeeded() || request.Value() != 0) co_return;  // 0: the dialog is ready
  RatePromptGate::AskLater();
  co_await Reviews::Launch();
}
