#include "game/cards/store/chests/ChestContainer.h"

#include "engine/motion/Animator.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/PopupManager.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/store/chests/ChestPurchaseWindow.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/ui/Fader.h"

REGISTER(ChestContainer)
REGISTER(ChestSlotPrefab)

namespace {

constexpr float autoOpenDelay = 0.4f;  // seconds for which a small chest is shown as ready before it opens by itself

}  // namespace

// The slots

void ChestContainer::OnCreate() {
  StrictSingleton::OnCreate();
  ChestSaveContainer::OnPlaced.Add(this, &ChestContainer::AddChestToMenuSlot);
}

void ChestContainer::OnStart() {
  StrictSingleton::OnStart();
  if (slots.size() < ChestSlotInfos::slotCount)  // chests without a slot here are never shown, and never become ready
    LogError("[ChestContainer] There are places for {} chests only, the player has {}", slots.size(),
             ChestSlotInfos::slotCount);
  if (StandardUIController* menu = StandardUIController::IfAvailable(); menu && !slots.empty())
    menu->chestSlotTransform = Rect::Of(slots[0].Get());
  ChestSaveContainer* chests = ChestSaveContainer::IfAvailable();
  for (const Ref<SceneObject>& slotObject : slots) ShowPart(slotObject, !Remote().AutoOpenChests);
  ShowPart(byThemselves, Remote().AutoOpenChests);
  if (!chests || Remote().AutoOpenChests) return;
  chests->PopulateStandardMenuChests();
  if (GameController::Instance) GameController::Instance->ResumeFirstChest();
}

ChestSlotPrefab* ChestContainer::Shown(int slotId) const {
  if (slotId < 0 || slotId >= int(slots.size()) || !slots[slotId]) return nullptr;
  for (SceneObject* child : slots[slotId]->Children())
    if (ChestSlotPrefab* view = child->Get<ChestSlotPrefab>(); view && child->Alive()) return view;
  return nullptr;
}

void ChestContainer::AddChestToMenuSlot(int slotId) {
  if (Remote().AutoOpenChests || slotId < 0 || slotId >= int(slots.size()) || !chestSlotPrefab) return;
  if (ChestSlotPrefab* old = Shown(slotId)) Destroy(old->object);
  ChestSlotPrefab* view = Copy(chestSlotPrefab.Get(), slots[slotId].Get());
  view->Initialize(slotId);
}

// A chest

ChestSlotInfo* ChestSlotPrefab::ChestSlot() const {
  ChestSaveContainer* chests = ChestSaveContainer::IfAvailable();
  return chests ? chests->Slot(slotId) : nullptr;
}

void ChestSlotPrefab::Initialize(int slot) {
  slotId = slot;
  SetInfo();
  SetState();
}

void ChestSlotPrefab::SetInfo() {
  const ChestSlotInfo* chest = ChestSlot();
  if (!chest) return;
  const ChestType type = ChestType(chest->chestId);
  const ChestInfo* info = Chests::Instance()->GetChestInfo(type, chest->arenaId);
  SetText(chestNameText, info ? Chests::ChestName(*info) : Chests::GetChestNameFromType(type));
  SetText(arenaText, Say("Arena {0}", chest->arenaId + 1));
  SetText(waitingTime, TimeText(TimeSpan::Seconds(chest->timeToOpen)));
  Chests::SetChestSprite(type, normalChestImage.Get());
  if (const std::string open = Chests::GetChestSprite(type, /*open*/ true); readyToOpenChestImage && !open.empty())
    readyToOpenChestImage->picture = Texture::Load(open);
}

void ChestSlotPrefab::OnUpdate() { SetState(); }

void ChestSlotPrefab::SetState() {
  ChestSlotInfo* chest = ChestSlot();
  if (!chest) return;
  if (chest->readyToOpen)
    currentState = ChestSlotState::ReadyToOpen;
  else if (chest->inCountdown)
    currentState = ChestSlotState::CountingDown;
  else
    currentState = ChestSaveContainer::HasAnyCountdown() ? ChestSlotState::Locked : ChestSlotState::TapToUnlock;

  const auto showIn = [this](const auto& part, std::initializer_list<ChestSlotState> states) {
    ShowPart(part, IsOneOf(currentState, states));
  };
  using enum ChestSlotState;
  showIn(normalChestImage, {TapToUnlock, Locked, CountingDown});
  showIn(waitingTime, {TapToUnlock, Locked});
  showIn(tapToUnlockOverlay, {TapToUnlock});
  showIn(lockedOverlay, {Locked});
  showIn(countdownOverlay, {CountingDown});
  showIn(readyToOpenChestImage, {ReadyToOpen});
  showIn(readyToOpenOverlay, {ReadyToOpen});
  SetAnimated(IsNext(*chest));
  if (currentState == CountingDown) ShowCountdown(*chest);

  if (chest->isNew && object->Active()) {
    chest->isNew = false;
    ChestSaveContainer::Instance()->SaveChestSlots();
  }
}

// Returns whether this is the first chest that is ready or, if none is, the first one that can be started.
bool ChestSlotPrefab::IsNext(const ChestSlotInfo& chest) const {
  const auto& allSlots = ChestSaveContainer::Instance()->chestSlotInfos.slots;
  const auto ready = std::ranges::find_if(allSlots, &ChestSlotInfo::readyToOpen);
  if (ready != allSlots.end()) return &*ready == &chest;
  const auto firstChest = std::ranges::find_if(allSlots, [](const ChestSlotInfo& other) { return !other.IsFree(); });
  return currentState == ChestSlotState::TapToUnlock && &*firstChest == &chest;
}

void ChestSlotPrefab::SetAnimated(bool animated) {
  for (const Ref<Image>& image : {normalChestImage, readyToOpenChestImage}) {
    Animator* animator = image ? image->Get<Animator>() : nullptr;
    if (!animator || animator->Enabled() == animated) continue;
    animator->SetEnabled(animated);
    if (!animated) image->transform->SetAngles(vec3(0));
  }
}

// Shows the countdown, and ends it when its time is up. Nothing else does that, so chests only become ready while the
// menu is open.
void ChestSlotPrefab::ShowCountdown(ChestSlotInfo& chest) {
  ReportLongCountdown(chest);
  ChestSaveContainer::Instance()->BeginQueue();
  GameController* match = GameController::Instance.Get();
  const bool firstMatch = match && match->matchType == MatchType::Tutorial;
  SetText(costToOpenText, firstMatch ? "" : Format("<sprite=0> {0}", GetCostToOpen()));
  SetText(timeToOpen, TimeText(chest.TimeRemaining()));
  const bool hasTimeLeft = chest.TimeRemaining().ticks > 0;
  countdownSeen = countdownSeen || hasTimeLeft;
  if (hasTimeLeft || !SeasonCalendar::TimeIsTrusted()) return;
  chest.FinishCountdown();
  if (countdownSeen && chest.IsSmall()) Later(autoOpenDelay, &ChestSlotPrefab::AutoOpen);
  if (firstMatch && match->ChestFTUECurrentState() == ChestFTUEState::ChestUnlockTimerStart)
    match->SetChestFTUECurrentState(ChestFTUEState::ChestUnlockTimerEnd);
}

// If the player has waited for a small chest, it opens without another tap.
void ChestSlotPrefab::AutoOpen() {
  const StandardUIController* menu = StandardUIController::IfAvailable();
  const bool homePageInView = StandardUIController::MainMenuActive() &&
                              menu->CurrentPage() == StandardMenuPage::MainMenu && !QvModal::ModalOpen() &&
                              !PopupManager::PopupsBlocked && !Fader::Covering();
  if (homePageInView && currentState == ChestSlotState::ReadyToOpen) OnChestClickedListener();
}

// Reports a countdown that is too long for its type of chest, once per run. The clock has probably been changed.
void ChestSlotPrefab::ReportLongCountdown(const ChestSlotInfo& chest) const {
  static bool reported = false;
  ChestSlotInfo fresh = chest;
  fresh.InitializeAttributes();
  if (reported || chest.IsQueued() || chest.TimeRemaining() <= TimeSpan::Seconds(fresh.timeToOpen)) return;
  reported = true;
  StandardModule::PlayerStat::Report("Tutorial Complete",
                                     {.counter = "bug_track",
                                      .type = "chest_timer",
                                      .game_mode = Format("0_{0}_1_{1}_2_{2}_3_{3}", TimeText(chest.TimeRemaining()),
                                                          chest.TimeRemaining().Text("d\\.hh\\:mm\\:ss"),
                                                          DateTime(chest.CountdownEnd()).Text("yyyy-MM-ddTHH:mm:ss"),
                                                          GameClock::UtcNow().Text("yyyy-MM-ddTHH:mm:ss"))});
}

// Each quarter of an hour costs two gems within the first hour, and one gem beyond it. UnlockingOf() in
// ChestSlotInfo.cpp has the prices before the countdown starts.
int ChestSlotPrefab::GetCostToOpen(float minutesLeft) {
  const int quarters = int(std::ceil(minutesLeft / 15));
  return quarters >= 5 ? 8 + (quarters - 4) : std::max(1, 2 * quarters);
}

int ChestSlotPrefab::GetCostToOpen() const {
  const ChestSlotInfo* chest = ChestSlot();
  if (!chest) return 0;
  const bool began = chest->inCountdown && !chest->IsQueued();
  return began ? GetCostToOpen(float(chest->TimeRemaining().TotalMinutes())) : chest->costToOpen;
}

std::string ChestSlotPrefab::TimeText(TimeSpan left) {
  const int hours = int(left.TotalHours());
  if (hours > 0 || left.Minutes() > 0) return Format("{0}h, {1}m", hours, left.Minutes());
  return Format("{0}s", std::max(0, left.Seconds()));
}

void ChestSlotPrefab::OnChestClickedListener() {
  const ChestSlotInfo* chest = ChestSlot();
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!chest || !menu) return;
  GameController* match = GameController::Instance.Get();
  const bool firstMatch = match && match->matchType == MatchType::Tutorial;
  if (firstMatch && chest->IsCounting()) return;  // it takes a few seconds, and can't be skipped with gems
  if (firstMatch && match->ChestFTUECurrentState() == ChestFTUEState::ShowFirstChest)
    match->SetChestFTUECurrentState(ChestFTUEState::ChestPrefabClicked);
  if (!chest->readyToOpen) {
    ChestInfo* info = Chests::Instance()->GetChestInfo(ChestType(chest->chestId), chest->arenaId);
    if (!info || !chestPreviewPrefab) return LogError("[Chests] There is nothing to show for {}", chest->ToString());
    SceneObject* window = CopyObject(chestPreviewPrefab.Get(), menu->contentContainer.Get());
    window->Get<ChestPurchaseWindow>()->InitializeSlotChest(*info, GetCostToOpen(), *this);
    if (MenuTutorialController* guides = MenuTutorialController::IfAvailable())
      guides->CheckContinueAction(MenuTutorialStep::ChestSlotSelected);
    return;
  }

  if (!ConnectionCheck()) return;
  const bool opened = ChestSaveContainer::Instance()->OpenChest(slotId, /*giveRuby*/ true);
  if (!opened) return;
  if (firstMatch && match->ChestFTUECurrentState() == ChestFTUEState::ChestUnlockTimerEnd)
    match->SetChestFTUECurrentState(ChestFTUEState::ChestOpenForRewardCollection);
  DestroyChestPrefab();
}

void ChestSlotPrefab::DestroyChestPrefab() {
  Log("Destroy chest");
  Destroy(object);
}
