// Events that the guides listen to, from code that doesn't know about guides.
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/QvWindow.h"

void MenuTutorialController::Listen() {
  QvWindow::anyClosing.Add(this, [this] { CheckContinueAction(MenuTutorialStep::PopupClosed); });
  PopupControl::anyEnabled.Add(this, [](PopupControl& popup) {
    if (VisualTutorialRunning()) popup.SetManualClose(true);
  });
  GameController::MatchDecided.Add(this, [this](MatchType type, MatchResult result) {
    CheckContinueAction(MenuTutorialStep::GameFinished);
    if (GameController::MatchIsPvP(type)) CheckContinueAction(MenuTutorialStep::PVPFinished);
    if (GameController::MatchIsCoop(type)) CheckContinueAction(MenuTutorialStep::CoopFinished);
    CheckContinueAction(result == MatchResult::Win ? MenuTutorialStep::GameWon : MenuTutorialStep::GameLost);
  });
  GameController::ChestDue.Add(this, [this](int cycleIndex) {
    CheckTutorialStart(TriggerTiming::DetermineReward, {std::to_string(cycleIndex)});
  });
  Inventory::OnChestOpening.Add(this, [this](ChestType chest, std::vector<Inventory::BonusCards>& cards) {
    CheckTutorialStart(TriggerTiming::ChestOpened, {std::to_string(int(chest))});
    while (AddBonusCardsToChest()) {  // true as long as cards are queued
      const int id = GetChestCardID(), quantity = GetChestCardQuantity();
      cards.push_back({id, quantity, IsCardReplacement()});
    }
  });
  UserData::OnTrophyRewardChange.Add(this, [this] { CheckContinueAction(MenuTutorialStep::ArenaRewardClaimed); });
  // The guide leads to the events page. A player who is already there would be locked in, so it waits for the next
  // menu.
  UserData::OnTicketSeen.Add(this, [this] {
    const StandardUIController* open = StandardUIController::IfAvailable();
    if (!open || open->CurrentPage() != StandardMenuPage::Events) CheckTutorialStart(TriggerTiming::TicketEarned);
  });
}
