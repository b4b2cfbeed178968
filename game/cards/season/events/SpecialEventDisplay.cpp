#include "game/cards/season/events/SpecialEventDisplay.h"

#include "engine/base/Format.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/OfferCheck.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/events/PlayerEvent.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/events/EventEntry.h"
#include "game/cards/season/events/SpecialEventActiveDisplay.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(SpecialEventDisplay)

EventTotals EventTotals::Of(const SpecialEventInfo& info, const std::vector<EventRewardInfo>& rewards) {
  EventTotals totals;
  if (!info.collectRewardsEachMatch) {
    totals.AddChest(ChestType::EventChest, info.maxWins);  // see SpecialEventActiveDisplay::FinalRewardText
    return totals;
  }
  for (const EventRewardInfo& reward : rewards) {
    const RewardType kind = reward.Kind();
    if (kind == RewardType::Gold) totals.coins += reward.amount;
    if (kind == RewardType::Gem) totals.gems += reward.amount;
    if (kind == RewardType::CardGrant) totals.AddCards(reward.rewardId, reward.amount);
    const auto chest = Parse<ChestType>(reward.rewardId);
    if (kind != RewardType::Chest || !chest) continue;
    totals.inChests.AddChest(*chest, UserData::Instance ? UserData::Instance->Arena() : 0);
    ++totals.chests;
    totals.bestChest = reward.rewardId;
  }
  return totals;
}

std::string EventTotals::Words() const {
  std::string text = "<nobr>";
  const auto add = [&](int count, const char* format) {
    if (count > 0) text += Format(format, count);
  };
  add(commons + inChests.commons, " {0} <sprite=10>");
  add(rares + inChests.rares, " {0} <sprite=11>");
  add(epics + inChests.epics, " {0} <sprite=8>");
  add(legendaries + inChests.legendaries, " {0} <sprite=9>");
  text += "</nobr>\n<nobr>";
  add(gems + inChests.gems, " {0}  <sprite=0>");
  add(coins + inChests.coins, " {0}  <sprite=1>");
  return text + "</nobr>";
}

// The event card

void SpecialEventDisplay::OnEnable() {
  Subscribe(UserData::OnEventTicketChange, &SpecialEventDisplay::SetEventLockedVisuals);
  Subscribe(UserData::OnArenaChanged, &SpecialEventDisplay::SetEventLockedVisuals);
  Subscribe(UserData::OnSpecialEventDataChange, &SpecialEventDisplay::SpecialEventDataChanged);
}

void SpecialEventDisplay::SetEventDisplay(const SpecialEventInfo& newSpecialEventInfo,
                                          const std::vector<EventRewardInfo>& newRewards) {
  info = newSpecialEventInfo;
  rewards = newRewards;
  SetText(eventNameMesh, info.EventName());
  const auto words = info.EventDescription();
  SetText(eventWords, words.empty() ? "" : words.front().Message());
  SetText(eventWins, fmt::format("{} {}", info.maxWins, SayTagged("txtWins", "Wins")));
  ShowTotals();
  if (info.eventGraphicIndex < 1) {
    LogWarning("No graphic index set for {}", info.eventName);
  } else if (AssetManager* assets = AssetManager::IfAvailable(); assets && eventImage) {
    if (const Sprite picture = assets->LoadSpecialEventImage(info.eventGraphicIndex)) eventImage->picture = picture;
  }
  SetEventLockedVisuals();

  const bool locked = GetLockState() != SpecialEventLockState::Unlocked;
  ShowPart(specialEventActive, false);
  ShowPart(specialEventInactive, true);
  if (UserData::Instance && UserData::Instance->HasStartedEvent(info.eventTypeID)) {
    // An entry lasts until the event ends. If the event hasn't begun, the player entered it while the clock was ahead,
    // and keeps the entry.
    if (!locked)
      InitializeActiveDisplay();
    else if (info.startTime < GameClock::UtcNowTicks())
      UserData::Instance->FinishSpecialEvent(info.eventTypeID, /*forceFinish*/ true);
  }
  SpecialEventDataChanged(info.eventTypeID);
}

void SpecialEventDisplay::ShowTotals() {
  const EventTotals totals = EventTotals::Of(info, rewards);
  ShowPart(chestTotal, totals.chests > 0);
  ShowPart(gemTotal, totals.gems > 0);
  ShowPart(coinTotal, totals.coins > 0);
  SetText(chestTotalText, fmt::format("x{}", totals.chests));
  SetText(gemTotalText, std::to_string(totals.gems));
  SetText(coinTotalText, std::to_string(totals.coins));
  const auto chest = Parse<ChestType>(totals.bestChest);
  if (chest && chestTotalImage) chestTotalImage->picture = AssetManager::GetSprite(Chests::GetChestSprite(*chest));
}

SpecialEventDisplay::SpecialEventLockState SpecialEventDisplay::GetLockState() const {
  using enum SpecialEventLockState;
  const UserData* player = UserData::Instance.Get();
  const bool underWay = player && player->HasStartedEvent(info.eventTypeID);  // players who have entered may play on
  if (!info.EntriesRemaining() && !underWay) return NoEntries;
  if (player && player->Arena() < info.arenaUnlock && !underWay) return LowArena;
  if (!info.timeRestricted) return Unlocked;
  const int64_t now = GameClock::UtcNowTicks();
  if (now < info.startTime) return HasntStarted;
  return info.endTime < now ? AlreadyPassed : Unlocked;
}

void SpecialEventDisplay::SetEventLockedVisuals() {
  const SpecialEventLockState state = GetLockState();
  const bool open = state == SpecialEventLockState::Unlocked;
  ShowPart(eventButton, open);
  ShowPart(lockedButton, !open);
  if (eventImage) eventImage->grey = !open;
  if (face && !faces.empty()) {
    const Face& colours = open ? faces[size_t(std::max(0, info.eventGraphicIndex - 1)) % faces.size()] : lockedFace;
    face->colour = colours.top;
    face->lower = colours.foot;
  }
  if (state == SpecialEventLockState::LowArena)
    SetText(lockedText,
            "<sprite=locked>  " + SayTagged("EventUnlockedAt", "Unlocked at Arena {0}", info.arenaUnlock + 1));
  else
    SetText(lockedText, "<sprite=locked>");  // OnUpdate adds the time if the event hasn't begun
  if (eventButton) {
    const std::string price = EventEntry::PaysWithTickets(info) ? fmt::format("<sprite=12> {}", info.eventCostTickets)
                                                                : fmt::format("<sprite=0> {}", info.eventCostGems);
    eventButton->label = info.IsFree() ? SayTagged("txtPlayFree", "PLAY FREE") : "";
    eventButton->aside = info.IsFree() ? "" : price;
  }
  sinceTimeUpdate = 1;  // update the time texts in the next frame
}

void SpecialEventDisplay::OnUpdate() {
  sinceTimeUpdate += Time::unscaledDelta;
  if (sinceTimeUpdate < 1) return;
  sinceTimeUpdate = 0;
  const bool locked = lockedButton && lockedButton->object->ActiveSelf();
  if (locked && GetLockState() == SpecialEventLockState::Unlocked) SetEventLockedVisuals();  // the event has just begun
  const int64_t now = GameClock::UtcNowTicks(), until = now < info.startTime ? info.startTime : info.endTime;
  const std::string left = "<sprite=timer> " + StandardModule::ExtensionMethods::ToCustomString(TimeSpan{until - now});
  const bool opensLater = locked && GetLockState() == SpecialEventLockState::HasntStarted;
  if (opensLater) SetText(lockedText, left);
  ShowPart(timeContainer, info.timeRestricted && now < until && !opensLater);
  SetText(timeText, left);
}

SpecialEventDisplay::Highlight SpecialEventDisplay::GetHighlight() const {
  if (specialEventActive && specialEventActive->object->ActiveSelf())
    return UserData::Instance->HasFinishedEvent(info.eventTypeID) ? Highlight::Finished : Highlight::UnderWay;
  return info.IsFree() && GetLockState() == SpecialEventLockState::Unlocked ? Highlight::FreeEntry : Highlight::None;
}

void SpecialEventDisplay::SetHighlighted(bool highlighted) {
  if (eventButton) eventButton->look = highlighted ? "next" : "normal";
  if (!specialEventActive) return;
  // A claimable reward takes precedence.
  const char* look = highlighted && !specialEventActive->HasClaimableReward() ? "next" : "normal";
  for (const Ref<Button>& button : {specialEventActive->continueButton, specialEventActive->finishButton})
    if (button) button->look = look;
}

void SpecialEventDisplay::InitializeActiveDisplay() {
  if (!specialEventActive) return;
  ShowPart(specialEventInactive, false);
  ShowPart(specialEventActive, true);
  specialEventActive->InitializeActiveSpecialEvent(*this);
}

void SpecialEventDisplay::ResetEventDisplay() {
  ShowPart(specialEventActive, false);
  ShowPart(specialEventInactive, true);
  SetEventLockedVisuals();
  SpecialEventDataChanged(info.eventTypeID);
}

void SpecialEventDisplay::SpecialEventDataChanged(EventID eventID) {
  const UserData* player = UserData::Instance.Get();
  if (eventID != info.eventTypeID || !player) return;
  const bool underWay = player->HasStartedEvent(eventID) && !player->HasFinishedEvent(eventID) &&
                        !player->GetSpecialEventPlayerRoster(eventID)->empty();
  // Without another entry, retiring would also waste the retries that the player can still buy.
  ShowPart(retireButton, underWay && (info.EntriesRemaining() || !info.allowRetryEvent));
}

// Entering

std::string SpecialEventDisplay::EntryQuestion() const {
  if (info.IsFree())
    return SayTagged("txtFreeEntryMsg", "Enjoy <style=Green>free entry</style> to {0} for your first attempt!",
                     info.EventName());
  if (EventEntry::PaysWithTickets(info))
    return SayTagged("txtTicketEntryMsg", "Pay <b>{0} <sprite=12></b> to enter {1}?", info.eventCostTickets,
                     info.EventName());
  return SayTagged("txtGemEntryMsg", "Pay <b>{0}  <sprite=0></b> to enter {1}?", info.eventCostGems, info.EventName());
}

void SpecialEventDisplay::OnEventButtonClick() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu || !ConnectionCheck()) return;
  std::vector<GenericPopupMessage> messages = {{EntryQuestion(), entrySprite}};
  if (!rewards.empty())
    messages.emplace_back(SayTagged("txtRewardCardsStr", "Top Rewards:\n") + EventTotals::Of(info, rewards).Words(),
                          topRewardSprite);
  menu->ShowGenericPopup({.title = info.EventName(),
                          .messages = std::move(messages),
                          .ok = SayTagged("txtPlayBtn", "Play!"),
                          .cancel = SayTagged("txtCancelBtn", "Not now"),
                          .onOk = {this,
                                   [this, asked = EntryQuestion()] {
                                     // The question contains the price, which may have changed since.
                                     const bool open = GetLockState() == SpecialEventLockState::Unlocked;
                                     if (OfferCheck(open && asked == EntryQuestion())) OnEventEntryPurchased();
                                   }},
                          .okCosts = !info.IsFree(),
                          .alreadyLocalized = true});
}

// Callers check GetLockState(), because Enter() ignores the player's arena and the remaining entries.
void SpecialEventDisplay::OnEventEntryPurchased() {
  switch (EventEntry::Enter(info)) {
    case EventEntry::Outcome::Entered:
      return InitializeActiveDisplay();
    case EventEntry::Outcome::CannotPay:
      if (StandardUIController* menu = StandardUIController::IfAvailable()) menu->ShowPinchPopup(/*isGems*/ true);
      return;
    case EventEntry::Outcome::NoCards:
      return LogError("[Events] {} has no line-up", info.uniqueID);
    case EventEntry::Outcome::Refused:
      return;
  }
}

void SpecialEventDisplay::OnEventDetailsButtonClick() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  const auto messages = info.EventDescription();
  if (menu && !messages.empty())
    menu->ShowGenericPopup({.title = info.EventName(),
                            .messages = messages,
                            .ok = SayTagged("txtGotItBtn", "Got it!"),
                            .titleColour = info.titleColour,
                            .alreadyLocalized = true});
}

void SpecialEventDisplay::OnLockedBGClick() {
  const UserData* player = UserData::Instance.Get();
  if (!player) return;
  // Players with a ticket aren't told about the arena, although it applies to them, too.
  const bool byTicket = player->EventTickets() > 0 && info.eventCostTickets > 0 && info.allowUseTickets;
  if (player->Arena() < info.arenaUnlock && !byTicket)
    return ToastInMenuNow(SayTagged("EventUnlockedAt", "Unlocked at Arena {0}", info.arenaUnlock + 1));
  const TimeSpan left{info.startTime - GameClock::UtcNowTicks()};
  if (left.ticks > 0)
    ToastInMenuNow(SayTagged("EventStartsIn", "{0} starts in: {1}!", info.EventName(),
                             StandardModule::ExtensionMethods::ToCustomString(left)));
}

// Leaving

void SpecialEventDisplay::RetireFromEvent() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu || !specialEventActive) return;
  if (specialEventActive->HasClaimableReward())
    return ToastInMenu(SayTagged("txtPleaseClaimAvailable3", "Please claim available reward before retiring!"));
  menu->ShowGenericPopup(
      {.title = SayTagged("txtRetireTitle", "Retire from Event?"),
       .message = SayTagged("txtRetireMsg", "If you retire you will end the event with your current rewards!"),
       .ok = SayTagged("txtYes", "Yes"),
       .cancel = SayTagged("txtNo", "No"),
       .onOk = {this, &SpecialEventDisplay::Retire},
       .okCosts = true,
       .titleColour = GenericPopup::Red,
       .okColour = GenericPopup::Red,
       .cancelColour = GenericPopup::Green,
       .alreadyLocalized = true});
}

void SpecialEventDisplay::Retire() {
  if (!UserData::Instance || !specialEventActive) return;
  PlayerEvent::RetireFromSpecialEvent(info.eventTypeID);
  UserData::Instance->RetireFromSpecialEvent(info.eventTypeID);
  specialEventActive->FinishEvent(/*checkRetry*/ false);
}
