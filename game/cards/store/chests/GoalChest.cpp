#include "game/cards/store/chests/GoalChest.h"

#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/chests/ChestPurchaseWindow.h"
#include "game/shared/core/Renewal.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(GoalChest)

namespace {

constexpr Colour silhouette{0.35f, 0.4f, 0.52f, 1};  // similar to `greyed` of trucks in ui/cards/card.json

ChestInfo* GoalChestOfPlayer() {
  if (!UserData::FinishedLoading()) return nullptr;
  return Chests::Instance()->GetChestInfo(ChestType::GoalChest, UserData::Instance->Arena());
}

}  // namespace

int64_t GoalChest::LastChestOpen() { return ParseInteger(QvPrefs::GetString(Chests::goalOpenedKey, "0")).value_or(0); }

void GoalChest::OnEnable() {
  if (StandardUIController* menu = StandardUIController::IfAvailable())
    menu->coopChestButtonTransform = Rect::Of(object);
  Subscribe(UserData::OnGoalProgressChange, &GoalChest::UpdateGoalDisplay);
  UpdateGoalDisplay(PlayerPrefsHandler::Instance()->GoalTarget());
}

void GoalChest::OnUpdate() {
  if (Chests::Instance()->GetGoalChestInfo().Cooldown() > 0 && QvPrefs::GetInt(Chests::goalCoolingKey) == 1)
    IsChestReady();
}

void GoalChest::UpdateGoalDisplay(int newAmount) {
  const int target = Chests::Instance()->GetGoalChestInfo().Target();
  if (progressBar) progressBar->amount = float(std::min(newAmount, target)) / float(target);
  SetText(progressText, Format("{0}/{1}", newAmount, target));
  IsChestReady();
}

void GoalChest::IsChestReady() {
  const GoalChestInfo& goal = Chests::Instance()->GetGoalChestInfo();
  const Renewal next{LastChestOpen(), goal.Cooldown() * TimeSpan::perHour};
  const bool cooling = goal.Cooldown() > 0 && QvPrefs::GetInt(Chests::goalCoolingKey) == 1 && !next.Due();
  const bool complete = !cooling && RedeemableChests() > 0;
  SetText(goalChestText, cooling ? TimeText(int(next.Left().TotalSeconds())) : goal.ChestName());
  ShowPart(progressText, !cooling);  // goalChestText has two lines during the cooldown
  ShowPart(progressCompleteImage, complete);
  if (button) button->interactable = !cooling;
  if (chestImage) {
    chestImage->grey = cooling;
    chestImage->colour = cooling ? silhouette : Colour{1, 1, 1, 1};
  }
  QvPrefs::SetInt(Chests::goalCoolingKey, cooling ? 1 : 0);
}

std::string GoalChest::TimeText(int seconds) {
  const int hours = seconds / 3600, minutes = seconds % 3600 / 60;
  if (hours > 0) return Say("Next In:\n{0}h, {1}m", hours, minutes);
  return minutes > 0 ? Say("Next In:\n{0}m, {1}s", minutes, seconds % 60) : Say("Next In:\n\t{0}s", seconds % 60);
}

void GoalChest::ClickChest() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  ChestInfo* chest = GoalChestOfPlayer();
  if (!menu || !menu->chestWindowPrefab || !chest) return;
  SceneObject* window = CopyObject(menu->chestWindowPrefab.Get(), menu->contentContainer.Get());
  window->Get<ChestPurchaseWindow>()->Initialize(*chest, /*gems*/ 0, chestImage, /*showPurchaseButton*/ false,
                                                 /*isDailyDeal*/ false, ChestOrigin::GoalChest);
  if (MenuTutorialController* guides = MenuTutorialController::IfAvailable())
    guides->CheckContinueAction(MenuTutorialStep::CoopChestClicked);
}

int GoalChest::RedeemableChests() {
  return PlayerPrefsHandler::Instance()->GoalTarget() / Chests::Instance()->GetGoalChestInfo().Target();
}

void GoalChest::RedeemAllGoalChests(bool skipChestOpen) {
  const int count = skipChestOpen ? RedeemableChests() : std::min(RedeemableChests(), 1);
  ChestInfo* chest = GoalChestOfPlayer();
  if (count <= 0 || !chest || !Chests::CanBeOpened()) return;
  Chests::RemoveChestCost(ChestOrigin::GoalChest, count);
  Chests::Instance()->OpenChest(*chest, UserData::Instance->Arena(), /*giveRuby*/ true, ChestOrigin::GoalChest, {},
                                count);
}
