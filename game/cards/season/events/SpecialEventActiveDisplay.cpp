#include "game/cards/season/events/SpecialEventActiveDisplay.h"

#include "engine/base/Format.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/OfferCheck.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/events/EventEntry.h"
#include "game/cards/season/events/SpecialEventDisplay.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/NetworkInfo.h"
#include "game/shared/core/text/Say.h"

REGISTER(SpecialEventActiveDisplay)

void SpecialEventActiveDisplay::OnEnable() {
  Subscribe(UserData::OnSpecialEventDataChange, &SpecialEventActiveDisplay::SpecialEventDataChanged);
}

void SpecialEventActiveDisplay::InitializeActiveSpecialEvent(SpecialEventDisplay& card) {
  parent = &card;
  if (card.Info().maxLoses > int(losses.size()))
    LogError("[Events] {} ends after {} losses, but its card has marks for only {}", card.Info().uniqueID,
             card.Info().maxLoses, losses.size());
  if (Group* group = object->Get<Group>()) group->alpha = 1;
  if (currentRewardRoad) currentRewardRoad->InitEventRewardRoad(card.Info(), card.Rewards());
  Show();
}

void SpecialEventActiveDisplay::SpecialEventDataChanged(EventID eventID) {
  if (!parent || eventID != parent->EventId() || !UserData::Instance->HasStartedEvent(eventID)) return;
  if (currentRewardRoad) currentRewardRoad->UpdateRewardProgress();
  Show();
}

void SpecialEventActiveDisplay::Show() {
  const SpecialEventInfo& info = parent->Info();
  const UserData& player = *UserData::Instance;
  SetEventRoster();
  UpdateEventPerformanceText();
  const bool finished = player.HasFinishedEvent(info.eventTypeID), canEnterAgain = info.EntriesRemaining();
  const bool mayRetry = player.SpecialEventWins(info.eventTypeID) < player.SpecialEventMaxWins(info.eventTypeID) &&
                        info.allowRetryEvent && info.RetriesRemaining();
  ShowPart(continueButton, !finished);
  ShowPart(finishButton, finished && canEnterAgain);
  ShowPart(retryButton, finished && mayRetry && !canEnterAgain);
  ShowPart(eventCompleteContainer, finished && !canEnterAgain && !mayRetry);
}

void SpecialEventActiveDisplay::SetEventRoster() {
  const SpecialEventInfo& info = parent->Info();
  const auto roster = UserData::Instance->GetSpecialEventPlayerRoster(info.eventTypeID);
  const bool known = info.eventTypeID != EventID::Mirror && roster && !roster->empty();
  const bool shown = known && !UserData::IsBackupRoster;
  ShowPart(unknownRosterContainer, !shown);
  ShowPart(eventRosterDisplay, shown);
  UserData::IsBackupRoster = false;  // applies only once, to the line-up that was saved last
  if (!known || !eventRosterDisplay) return;
  CardList cards;
  for (const CardAndLevel& card : *roster) cards.push_back(card.Item1);
  eventRosterDisplay->ManualInitializeWithLevel(cards, info);
}

void SpecialEventActiveDisplay::UpdateEventPerformanceText() {
  const EventID kind = parent->EventId();
  const int wins = UserData::Instance->SpecialEventWins(kind), defeats = UserData::Instance->SpecialEventLoses(kind);
  const int maxLosses = UserData::Instance->SpecialEventMaxLoses(kind);
  SetText(winCount, wins < 0 ? "?" : std::to_string(wins));
  SetText(winWord, wins == 1 ? SayTagged("txtWin", "Win") : SayTagged("txtWins", "Wins"));
  SetText(loseCount, defeats < 0 ? "?/?" : fmt::format("{}/{}", defeats, maxLosses));
  for (int i = 0; i < int(losses.size()); ++i) {
    const Ref<Image>& mark = losses[i];
    ShowPart(mark, i < maxLosses);
    if (mark) mark->colour = i < defeats ? lost : notLost;
  }
}

// Playing

bool SpecialEventActiveDisplay::HasClaimableReward() const {
  if (!parent || !UserData::Instance || !parent->Info().collectRewardsEachMatch) return false;
  const int wins = UserData::Instance->SpecialEventWins(parent->EventId());
  if (wins < 1 || wins > int(parent->Rewards().size())) return false;
  return UserData::CanAddReward(parent->Rewards()[size_t(wins) - 1]) &&
         !UserData::Instance->HasReceivedSpecialEventReward(parent->EventId(), wins);
}

void SpecialEventActiveDisplay::ContinueSpecialEvent() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  GameController* match = GameController::Instance.Get();
  if (!menu || !match || !parent || !UserData::Instance) return;
  if (!NetworkInfo::Instance()->InternetReachable())
    return ToastInMenu(SayTagged("txtNoInternet", "No internet - Please try again!"));
  if (HasClaimableReward())
    return ToastInMenu(SayTagged("txtPleaseClaimAvailable", "Please claim available reward before continuing!"));

  const SpecialEventInfo& info = parent->Info();
  MatchupList cards;
  for (const CardAndLevel& card :
       UserData::Instance->GetSpecialEventPlayerRoster(info.eventTypeID).value_or(std::vector<CardAndLevel>()))
    cards.emplace_back(card.Item1, PlayerInfoInGame{.cardLevel = card.Item2});
  if (cards.empty()) return LogError("[Events] {} has no line-up", info.uniqueID);
  match->SetMatchType(MatchType::SpecialEvent, int(info.eventTypeID));
  match->SetDraftEvenMatchup(cards);
  match->SetEventOverrides(info.critOverride, info.startingResources);
  menu->StartFindingOpponent(MatchType::SpecialEvent, /*custom*/ false, int(info.eventTypeID));
}

// The end

void SpecialEventActiveDisplay::FinishButtonClick() {
  if (HasClaimableReward())
    return ToastInMenu(SayTagged("txtPleaseClaimAvailable2", "Please claim available reward before finishing!"));
  FinishEvent(/*checkRetry*/ true);
}

void SpecialEventActiveDisplay::FinishEvent(bool checkRetry) {
  if (!parent || !UserData::Instance) return;
  const SpecialEventInfo& info = parent->Info();
  const UserData& player = *UserData::Instance;
  const bool hasLost = player.SpecialEventLoses(info.eventTypeID) >= player.SpecialEventMaxLoses(info.eventTypeID);
  if (checkRetry && hasLost && info.allowRetryEvent && info.retryEventCostGems > 0 && info.RetriesRemaining())
    return AskRetry({this, &SpecialEventActiveDisplay::Abandon}, SayTagged("txtCancelBtnAbandon", "Abandon"));
  ShowWinPopUp();
}

void SpecialEventActiveDisplay::RetryButtonClick() { AskRetry({}, SayTagged("txtCancelBtnLater", "Later")); }

void SpecialEventActiveDisplay::AskRetry(Action<> cancelCallback, const std::string& cancelButtonText) {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu || !parent) return;
  const SpecialEventInfo& info = parent->Info();
  const std::string left = info.maxRetries >= 1 ? SayTagged("txtRetryPopupRetryString", "\nRetries remaining: {0}",
                                                            info.NumRetriesRemaining())
                                                : "";
  std::string words = SayTagged("txtRetryPopupContinue",
                                "Pay <b>{0}  <sprite=0></b> to reset your losses and continue {1} with "
                                "your current progress?{2}",
                                info.retryEventCostGems, info.EventName(), left);
  if (info.timeRestricted)
    words += "\n" +
             SayTagged("EventEndsInText", "Event ends in {0}",
                       StandardModule::ExtensionMethods::ToCustomString(DateTime(info.endTime) - GameClock::UtcNow()));
  menu->ShowGenericPopup(
      {.title = info.EventName(),
       .messages = {{words, performanceSprite}},
       .ok = fmt::format("{} {} <sprite=0>", SayTagged("txtContinue", "Continue"), info.retryEventCostGems),
       .cancel = cancelButtonText,
       .onOk = {this, &SpecialEventActiveDisplay::RetryEvent},
       .onCancel = cancelCallback,
       .okCosts = true,
       .callCancelOnTapOff = false,
       .alreadyLocalized = true});
}

void SpecialEventActiveDisplay::RetryEvent() {
  const SpecialEventInfo& info = parent->Info();
  if (!ConnectionCheck() || !OfferCheck(info.IsActive() && info.RetriesRemaining())) return;
  if (EventEntry::BuyRetry(info)) return;
  if (StandardUIController* menu = StandardUIController::IfAvailable()) menu->ShowPinchPopup(/*isGems*/ true);
}

// If rewards were claimed after each match, there is nothing left to give.
void SpecialEventActiveDisplay::ShowWinPopUp() {
  const SpecialEventInfo& info = parent->Info();
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (info.collectRewardsEachMatch || !menu) return CloseEventDisplay();
  const int wins = UserData::Instance->SpecialEventWins(info.eventTypeID);
  const size_t rewardIndex = size_t(std::max(0, wins - 1));
  if (rewardIndex >= parent->Rewards().size()) {
    LogError("reward info is null for Special event : {}", wins);
    return CloseEventDisplay();
  }

  // Draw a random card now, so that the player gets the one that the dialog shows.
  finalReward = parent->Rewards()[rewardIndex];
  if (finalReward->Kind() == RewardType::CardGrant && Inventory::FinishedLoading()) {
    int cardId = -1;
    Inventory::Instance()->ParseCardRewardID(finalReward->rewardId, cardId);
    if (cardId >= 0) finalReward->rewardId = std::to_string(cardId);
  }

  const std::string performance = SayTagged("txtEventWinsLosses", "Wins: {0}, Loses: {1} / {2}", wins,
                                            UserData::Instance->SpecialEventLoses(info.eventTypeID),
                                            UserData::Instance->SpecialEventMaxLoses(info.eventTypeID));
  menu->ShowGenericPopup({.title = info.EventName(),
                          .messages = {{FinalRewardText(), rewardSprite}, {performance, performanceSprite}},
                          .ok = SayTagged("txtClaimCard", "Claim"),
                          .onOk = {this, &SpecialEventActiveDisplay::ClaimFinalReward},
                          .callCancelOnTapOff = false,
                          .alreadyLocalized = true});
}

std::string SpecialEventActiveDisplay::FinalRewardText() const {
  const EventRewardInfo& reward = *finalReward;
  std::string text = SayTagged("txtEventRewardsOf", "Your {0} Rewards:", parent->Info().EventName()) + "\n";
  const RewardType kind = reward.Kind();
  if (kind == RewardType::CardGrant && Inventory::FinishedLoading()) {
    const PlayerInfoStatic* card = Inventory::Instance()->GetPlayerInfoStatic(std::atoi(reward.rewardId.c_str()));
    return card ? text + Format("x{0} {1} {2}", reward.amount, card->RarityIconString(), card->Name()) : text;
  }
  if (kind == RewardType::Gem) return text + Format(" {0}  <sprite=0>", reward.amount);
  if (kind == RewardType::Gold) return text + Format(" {0}  <sprite=1>", reward.amount);
  // EventTotals only counts single rewards if the event gives one after each match, so pretend that this one does.
  if (reward.rewardId != NameOf(ChestType::EventChest))
    return text + EventTotals::Of({.collectRewardsEachMatch = true}, {reward}).Words();
  // The chest gets fuller with each win: N wins give the chest of arena N. The data must say so in `rewardArena`.
  EventTotals chest;
  chest.AddChest(ChestType::EventChest, UserData::Instance->SpecialEventWins(parent->EventId()));
  return text + chest.Words();
}

// Only end the event once the claim is saved. Otherwise an offline player would lose the reward.
void SpecialEventActiveDisplay::ClaimFinalReward() {
  const EventID kind = parent->EventId();
  const int wins = UserData::Instance->SpecialEventWins(kind);
  if (finalReward) UserData::Instance->RequestEventReward(kind, *finalReward, wins);
  if (UserData::Instance->HasReceivedSpecialEventReward(kind, wins)) CloseEventDisplay();
}

void SpecialEventActiveDisplay::CloseEventDisplay() {
  constexpr float fade = 0.3f;  // seconds
  UserData::Instance->FinishSpecialEvent(parent->EventId(), /*forceFinish*/ false);
  Group* group = object->Get<Group>();
  Tween::Of(this)
      .Unscaled()
      .Append(fade, Ease::Linear,
              [group](float t) {
                if (group) group->alpha = std::min(group->alpha, 1 - t);  // a double click fades it twice
              })
      .Call([this] { AnimatorFinishEvent(); });
}

void SpecialEventActiveDisplay::AnimatorFinishEvent() {
  finalReward.reset();
  if (parent) parent->ResetEventDisplay();
}
