// What happens when the player presses PLAY.
#include "game/cards/arenas/ArenaPrefab.h"
#include "game/cards/friends/QuickMatchPopup.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/QvGameManager.h"

namespace {

bool ReminderEnabled(const char* experiment) {
  QvGameManager* manager = QvGameManager::IfAvailable();
  return !manager || manager->GetExperimentValue(experiment) == 1;
}

}  // namespace

bool Arena::NextMatchIsGuided() {
  const auto* guides = MenuTutorialController::IfAvailable();
  if (!guides) return false;
  return guides->ForceGame() ? GameController::IsTutorialMatchtype(guides->ForceMatchType()) : guides->RunPVPAsset();
}

void Arena::StartGame() {
  auto* menu = StandardUIController::IfAvailable();
  auto* guides = MenuTutorialController::IfAvailable();
  if (!menu) return;
  constexpr int noEvent = -1;
  if (guides && guides->ForceGame()) return menu->StartMatchmaking(guides->ForceMatchType(), noEvent);
  if (!currentArena) return;

  const bool guided = guides && guides->RunPVPAsset();
  if (guided && guides->CheckPVPAssetTiming() == TutorialDB::TutorialAssetTiming::OnButton)
    return menu->StartMatchmaking(MatchType::Tutorial2, noEvent);
  const bool showsPopup = quickMatchPopupPrefab && (guided || showMatchPopup);
  if (!showsPopup) return StartGameWithCurrentArena();

  auto* popup = CopyObject(quickMatchPopupPrefab.Get(), menu->contentContainer.Get())->Get<QuickMatchPopup>();
  if (guided)
    popup->Init(MatchType::Tutorial2, Say("PvP Mode"), Action<>(menu, &StandardUIController::StartTutorialMatchmaking));
  else
    popup->Init(MatchType::Multiplayer, Say("PvP Mode"), Action<>(this, &Arena::StartGameWithCurrentArena));
}

// Before the match starts, the player is told once if today's wins no longer pay a prize, if all chest slots are full,
// or if the daily limit of hearts (the points of the season pass) is reached.
void Arena::StartGameWithCurrentArena() {
  auto* menu = StandardUIController::IfAvailable();
  if (!currentArena || !menu) return;
  GenericPopup::Question question;
  question.titleColour = GenericPopup::Red;
  question.okColour = GenericPopup::Green;
  question.ok = SayTagged("txtYes", "Yes");
  question.cancel = SayTagged("txtNo", "No");
  question.cancelColour = GenericPopup::Red;
  question.manualCloseOnly = true;
  question.alreadyLocalized = true;
  question.onOk = Action<>(currentArena.Get(), &ArenaPrefab::StartGame);
  question.okCosts = true;

  static int64_t remindedOn = 0;  // the day, as stored in the save data
  const int64_t today = UserData::Instance ? UserData::Instance->userDataInfo.dailyWinTimestampTicks : 0;
  if (!NextWinPays() && remindedOn != today) {
    remindedOn = today;
    question.title = SayTagged("txtPlayForNoPrize", "Play without a prize?");
    static_assert(UserData::maxDailyWinCount == 20, "txtMatchPaidOut names this number in every language");
    question.message =
        SayTagged("txtMatchPaidOut", "You've earned coins for 20 wins today. Come back tomorrow for more!");
    return menu->ShowGenericPopup(question);
  }

  const auto* chestSlots = ChestSaveContainer::IfAvailable();
  const bool slotsFull = showChests && chestSlots && chestSlots->SlotsFull();
  if (slotsFull && ReminderEnabled("showChestFullPopup") && !Chests::chestsFullReminderShown) {
    Chests::chestsFullReminderShown = true;
    question.title = SayTagged("ChestSlotsFull", "Chest Slots Full!");
    question.message = SayTagged("ChestSlotsFullMsg", "You cannot receive new chests. Start a new battle anyway?");
    return menu->ShowGenericPopup(question);
  }

  const bool heartLimitReached = UserData::Instance && UserData::Instance->HasHitBattlePassDailyLimit();
  if (ReminderEnabled("showHeartLimitReachPopup") && heartLimitReached && !GameController::heartLimitReminderShown) {
    GameController::heartLimitReminderShown = true;
    question.title = SayTagged("HeartLimitReached", "Heart Limit Reached!");
    question.message = SayTagged(
        "HeartLimitReachedMsg", "You have earned the maximum amount of   <sprite=13>today. Start a new battle anyway?");
    question.cancel = SayTagged("txtVexelPass", "Vexel Pass");
    question.cancelColour = GenericPopup::Yellow;
    question.onCancel = Action<>(menu, &StandardUIController::ShowBattlePassPurchasePopup);
    return menu->ShowGenericPopup(question);
  }
  currentArena->StartGame();
}
