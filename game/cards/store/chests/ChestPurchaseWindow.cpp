#include "game/cards/store/chests/ChestPurchaseWindow.h"

#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/OfferCheck.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/ShopAd.h"
#include "game/cards/store/chests/ChestContainer.h"
#include "game/cards/store/deals/DailyDeals.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(ChestPurchaseWindow)

namespace {

constexpr bool boughtHasGems = false;  // ShowCurrencies() relies on it

void TellGuides(MenuTutorialStep step) {
  if (MenuTutorialController* guides = MenuTutorialController::IfAvailable()) guides->CheckContinueAction(step);
}

ChestFTUEState FirstChestState() {
  return GameController::Instance ? GameController::Instance->ChestFTUECurrentState() : ChestFTUEState::PlayClicked;
}

void SetFirstChestState(ChestFTUEState state) {
  if (GameController::Instance) GameController::Instance->SetChestFTUECurrentState(state);
}

}  // namespace

ChestSlotInfo* ChestPurchaseWindow::Slot() const { return chestSlotPrefab ? chestSlotPrefab->ChestSlot() : nullptr; }

void ChestPurchaseWindow::OnEnable() {
  QvWindow::OnEnable();
  if (StandardUIController* menu = StandardUIController::IfAvailable())
    Subscribe(menu->OnPageChanged, &ChestPurchaseWindow::PageChanged);
}

// One of the player's chests

void ChestPurchaseWindow::InitializeSlotChest(ChestInfo& chest, int gems, ChestSlotPrefab& view) {
  chestInfo = &chest;
  chestSlotPrefab = &view;
  price = gems;
  origin = ChestOrigin::ChestSlot;
  SetInfo();
  if (const ChestSlotInfo* slot = Slot()) Chests::SetChestSprite(ChestType(slot->chestId), chestImage.Get());
  for (const auto& part : {shopPurchaseButton, openButtonContainer, goalProgressContainer}) ShowPart(part, false);
  ShowPart(openAllButton, false);
  ShowSlotButtons();

  firstChest = GameController::Instance && GameController::Instance->matchType == MatchType::Tutorial &&
               FirstChestState() == ChestFTUEState::ChestPrefabClicked;
  ShowPart(closeButton, !firstChest);
  allowedToClose = !firstChest;
  if (firstChest) highlightUnlockButton = true;
}

void ChestPurchaseWindow::ShowSlotButtons() {
  const ChestSlotInfo* slot = Slot();
  if (!slot) return;
  const bool passOwner = UserData::FinishedLoading() && UserData::Instance->IsBattlePassUnlocked();
  const bool counting = slot->IsCounting(), otherIsCounting = !counting && ChestSaveContainer::HasAnyCountdown();
  ShowPart(openNowContainer, counting || otherIsCounting);
  ShowPart(speedUpContainer, counting && !slot->IsQueued() && !passOwner);
  ShowPart(queueContainer, otherIsCounting && passOwner);
  ShowPart(startUnlockContainer, !counting && !otherIsCounting);
  ShowPart(unlockingTextContainer, true);
  ShowOthersWait(!counting && !otherIsCounting && !slot->IsSmall());
  ShowCurrencies();
  SetText(timeToOpen,
          ChestSlotPrefab::TimeText(counting ? slot->TimeRemaining() : TimeSpan::Seconds(slot->timeToOpen)));
}

// Warns the player before a long countdown, because the other chests have to wait for it.
void ChestPurchaseWindow::ShowOthersWait(bool show) {
  ShowPart(othersWait, show);
  if (!show) return;
  ChestSaveContainer& chests = *ChestSaveContainer::Instance();
  bool hasSmallOne = false;
  for (size_t i = 0; i < ChestSlotInfos::slotCount; ++i)
    if (const ChestSlotInfo* other = chests.Slot(int(i)); other && other->IsSmall() && !other->readyToOpen)
      hasSmallOne = true;
  SetText(othersWait, hasSmallOne
                          ? SayTagged("txtSmallOnesFirst", "Open your picnic baskets first, or they'll have to wait!")
                          : SayTagged("txtOthersWait", "Your other chests wait until this one is open."));
}

void ChestPurchaseWindow::OnUpdate() {
  if (chestSlotPrefab) {
    const ChestSlotInfo* slot = Slot();
    if (!slot || slot->readyToOpen) return FinishClose();
    ShowSlotButtons();  // another chest may have become ready
    if (slot->IsCounting()) {
      price = chestSlotPrefab->GetCostToOpen();
      UpdatePriceText();
    }
  }
  if (FinishedOpen()) ShowHighlights();
  QvWindow::OnUpdate();
}

void ChestPurchaseWindow::ShowHighlights() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  const auto point = [&](bool wanted, const Ref<SceneObject>& button) {
    if (!wanted || !menu || !button) return;
    Rect* highlighted = dynamic_cast<Rect*>(windowRect.Get());  // includes the contents of the chest
    menu->HighlightUIElement(true, highlighted, vec2(0), highlighted ? highlighted->Extent() : vec2(0),
                             /*overrideCanvasSorting*/ true);
    menu->SetActiveRosterFingerPoint(true, Rect::Of(button.Get()));
  };
  point(highlightUnlockButton, startUnlockContainer);
  point(highlightBuyButton, chestSlotPrefab ? openNowContainer : shopPurchaseButton);
  highlightUnlockButton = highlightBuyButton = false;
}

void ChestPurchaseWindow::StartCountdown() {
  ChestSlotInfo* slot = Slot();
  if (!slot) return;
  if (!ConnectionCheck()) return AllowClosing();  // the countdown needs trusted time
  slot->StartCountdown();
  allowedToClose = true;
  if (FirstChestState() == ChestFTUEState::ChestPrefabClicked)
    SetFirstChestState(ChestFTUEState::ChestUnlockTimerStart);
  TellGuides(MenuTutorialStep::UnlockStarted);
  CloseWindow();
}

// Lets the player close the window if they can't open their first chest now.
void ChestPurchaseWindow::AllowClosing() {
  allowedToClose = true;
  ShowPart(closeButton, true);
}

void ChestPurchaseWindow::QueueChest() {
  if (!ConnectionCheck()) return;
  if (ChestSlotInfo* slot = Slot()) slot->QueueChest();
  CloseWindow();
}

// The ad may end long after this window was closed, when another chest may be in the slot.
void ChestPurchaseWindow::SpeedUp() {
  const ChestSlotInfo* slot = Slot();
  if (!slot) return;
  const auto onWatched = [id = slot->slotId, kind = slot->chestId, arena = slot->arenaId] {
    ChestSaveContainer* chests = ChestSaveContainer::IfAvailable();
    ChestSlotInfo* chest = chests ? chests->Slot(id) : nullptr;
    if (!chest || chest->chestId != kind || chest->arenaId != arena || !chest->IsCounting()) return;
    chest->SpeedUpCountdown();
    static_assert(ChestSlotInfo::speedUpSeconds == 30 * 60, "this text and txtSpeedUp say so in every language");
    ToastInMenu(Say("Speed Up Chest: -30m"));
  };
  ShopAd::Show(onWatched, "speed_chest");
}

void ChestPurchaseWindow::FinishClose() {
  // The player has left without starting the countdown, so the guide shows them the chest again.
  if (firstChest && FirstChestState() == ChestFTUEState::ChestPrefabClicked)
    SetFirstChestState(ChestFTUEState::ShowFirstChest);
  firstChest = false;
  QvWindow::FinishClose();
}

// A chest for sale, and the goal chest

void ChestPurchaseWindow::Initialize(ChestInfo& chest, int gems, const Ref<Image>& image, bool showPurchaseButton,
                                     bool isDailyDeal, ChestOrigin chestOrigin) {
  chestInfo = &chest;
  price = gems;
  dailyDeal = isDailyDeal && DailyDeals::Instance;
  if (dailyDeal) dealsRow = DailyDeals::Instance->Row();
  origin = chestOrigin;
  SetInfo();
  if (chestImage && image) chestImage->picture = image->picture;
  for (const auto& part : {startUnlockContainer, openNowContainer, speedUpContainer, queueContainer,
                           unlockingTextContainer, openButtonContainer, goalProgressContainer})
    ShowPart(part, false);
  ShowPart(openAllButton, false);
  ShowPart(shopPurchaseButton, showPurchaseButton);
  if (chest.chestType == ChestType::GoalChest) {
    UpdateGoalChestDisplay(PlayerPrefsHandler::Instance()->GoalTarget());
    Subscribe(UserData::OnGoalProgressChange, &ChestPurchaseWindow::UpdateGoalChestDisplay);
  }
  TellGuides(MenuTutorialStep::ChestWindowOpened);
}

void ChestPurchaseWindow::UpdateGoalChestDisplay(int points) {
  const int target = Chests::Instance()->GetGoalChestInfo().Target(), chests = Chests::GetMaxChests(origin);
  ShowPart(goalProgressContainer, true);
  SetText(goalProgressText, Format("{0}/{1}", points, target));
  if (goalProgressBar) goalProgressBar->amount = std::min(1.f, float(points) / float(target));
  ShowPart(openButtonContainer, chests > 0);
  ShowPart(howToFill, chests == 0);
  ShowPart(openAllButton, chests >= 2);
  SetText(openAllText, SayTagged("txtOpenCoopChestAll", "OPEN x{0}\n<sprite=0> {1}", chests, chests * target));
}

void ChestPurchaseWindow::OpenAllChests() { OpenGoalChests(Chests::GetMaxChests(origin)); }

void ChestPurchaseWindow::OpenGoalChests(int count) {
  if (origin != ChestOrigin::GoalChest || !ConnectionCheck() || !Chests::CanBeOpened()) return;
  const int arena = UserData::Instance->Arena();
  ChestInfo* chest = Chests::Instance()->GetChestInfo(ChestType::GoalChest, arena);
  if (!chest || count < 1 || count > Chests::GetMaxChests(origin)) return;
  Chests::RemoveChestCost(origin, count);
  Chests::Instance()->OpenChest(*chest, arena, /*giveRuby*/ true, origin, {}, count);
  if (Chests::GetMaxChests(origin) < 1) CloseWindow();
}

// Buying

void ChestPurchaseWindow::UpdatePriceText() {
  const std::string text = price == 0 ? SayTagged("txtFree", "Free") : Format("{0} <sprite=0>", price);
  for (const Ref<Text>& label : priceTexts) SetText(label, text);
}

void ChestPurchaseWindow::PurchaseChest() {
  if (!ConnectionCheck() || !Chests::CanBeOpened() || !chestInfo) return;
  if (dailyDeal && !OfferCheck(DailyDeals::Instance && DailyDeals::Instance->IsCurrentRow(dealsRow)))
    return CloseWindow();
  const int kind = int(chestInfo->chestType);
  if (!UserData::Instance->Pay(UserData::Currency::Gems, price)) {
    if (StandardUIController* menu = StandardUIController::IfAvailable())
      menu->ShowPinchPopup(/*isGems*/ true, {this, &ChestPurchaseWindow::CloseWindow});
    return CardReport::Send("Registration Complete", {.counter = "pinch", .type = "buy_chest", .currentLevel = kind});
  }

  ChestSlotInfo* slot = Slot();
  const bool counting = slot && slot->IsCounting();
  CardReport::Send("Search",
                   {.counter = "currency_grant",
                    .type = counting ? "speed_chest" : "buy_chest",
                    .type_2 = dailyDeal ? "daily_deal" : "",
                    .game_mode = Format("0_{0}_0_0_0", -price),
                    .currentLevel = kind},
                   counting ? slot->arenaId : UserData::Instance->Arena());
  if (slot)
    OpenOwnChest(*slot);
  else
    OpenSoldChest();
  AudioManager::PlayPresetSFX(AudioManager::ReceiveChest);
  CloseWindow();
}

void ChestPurchaseWindow::OpenOwnChest(ChestSlotInfo& slot) {
  if (slot.IsCounting()) {
    QvPrefs::SetInt("tutChestcomplete", 1);  // nothing reads it so far
    slot.FinishCountdown();                  // chests queued behind it start sooner
  }
  if (IsOneOf(FirstChestState(), {ChestFTUEState::ChestUnlockTimerStart, ChestFTUEState::ChestUnlockTimerEnd}))
    SetFirstChestState(ChestFTUEState::ChestOpenForRewardCollection);
  if (ChestSaveContainer::Instance()->OpenChest(slot.slotId, boughtHasGems)) chestSlotPrefab->DestroyChestPrefab();
}

void ChestPurchaseWindow::OpenSoldChest() {
  if (dailyDeal) DailyDeals::Instance->PurchaseChest(chestInfo);
  Chests::Instance()->OpenChest(*chestInfo, UserData::Instance->Arena(), boughtHasGems,
                                dailyDeal ? ChestOrigin::DailyDeal : ChestOrigin::Shop);
}

// For guides

bool ChestPurchaseWindow::Chest_ReadyToOpen() const { return Slot() && Slot()->readyToOpen; }
bool ChestPurchaseWindow::Chest_InCountdown() const { return Slot() && Slot()->inCountdown; }
int ChestPurchaseWindow::Chest_TimeToOpen() const { return Slot() ? Slot()->TimeRemainingInSeconds() : 0; }
