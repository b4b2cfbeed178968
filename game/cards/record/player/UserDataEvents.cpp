#include "game/cards/record/CardReport.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/events/SpecialEventInfo.h"
#include "game/cards/record/matches/MatchType.h"
#include "game/cards/record/player/UserData.h"

namespace {

// The player's results in an event; null if the player hasn't entered it.
const UserSpecialEventsData* EnteredEvent(const UserDataInfo& info, EventID eventID) {
  if (!info.userSpecialEventsData || int(eventID) == markerKey) return nullptr;
  return Lookup(*info.userSpecialEventsData, eventID);
}

int EventNumber(const UserDataInfo& info, EventID eventID, int UserSpecialEventsData::* number) {
  const UserSpecialEventsData* event = EnteredEvent(info, eventID);
  return event ? event->*number : -1;
}

// Like EnteredEvent(), but for writing. Logs a warning if the player hasn't entered the event.
UserSpecialEventsData* EventToChange(UserData& player, EventID eventID, const char* warning) {
  UserSpecialEventsData* event =
      player.HasStartedEvent(eventID) ? Lookup(player.UserSpecialEventsDataDict(), eventID) : nullptr;
  if (!event) LogWarning("{} : {}", warning, int(eventID));
  return event;
}

constexpr const char* notFound = "Event ID not found in UserData";
constexpr const char* notRegistered = "This event is not registered";

}  // namespace

// Progress

bool UserData::HasStartedEvent(EventID eventID) const { return EnteredEvent(userDataInfo, eventID); }

bool UserData::HasStartedEvent(const std::string& uniqueID) const {
  if (!userDataInfo.userSpecialEventsData) return false;
  bool started = false;
  ForEachEntry(*userDataInfo.userSpecialEventsData,
               [&](EventID, const UserSpecialEventsData& event) { started |= event.lastUniqueID == uniqueID; });
  return started;
}

int UserData::SpecialEventWins(EventID eventID) const {
  return EventNumber(userDataInfo, eventID, &UserSpecialEventsData::totalWin);
}
int UserData::SpecialEventLoses(EventID eventID) const {
  return EventNumber(userDataInfo, eventID, &UserSpecialEventsData::totalLose);
}
int UserData::SpecialEventMaxWins(EventID eventID) const {
  return EventNumber(userDataInfo, eventID, &UserSpecialEventsData::maxWins);
}
int UserData::SpecialEventMaxLoses(EventID eventID) const {
  return EventNumber(userDataInfo, eventID, &UserSpecialEventsData::maxLoses);
}
int UserData::SpecialEventRetries(EventID eventID) const {
  return EventNumber(userDataInfo, eventID, &UserSpecialEventsData::totalRetry);
}
int UserData::SpecialEventUniqueEventID(EventID eventID) const {
  return EventNumber(userDataInfo, eventID, &UserSpecialEventsData::uniqueEventID);
}

bool UserData::HasFinishedEvent(EventID eventID) const {
  const UserSpecialEventsData* event = EnteredEvent(userDataInfo, eventID);
  return event && (event->totalWin >= event->maxWins || event->totalLose >= event->maxLoses || event->retired);
}

std::string UserData::SpecialEventUniqueID(EventID eventID) const {
  const UserSpecialEventsData* event = EnteredEvent(userDataInfo, eventID);
  return event ? event->lastUniqueID : "";
}

std::vector<int> UserData::SpecialEventRewardProgress(EventID eventID) const {
  const UserSpecialEventsData* event = EnteredEvent(userDataInfo, eventID);
  return event ? event->rewardProgress : std::vector<int>();
}

bool UserData::HasReceivedSpecialEventReward(EventID eventID, int wins) const {
  const UserSpecialEventsData* event = EnteredEvent(userDataInfo, eventID);
  return event && Contains(event->rewardProgress, wins);
}

std::optional<std::vector<CardAndLevel>> UserData::GetSpecialEventPlayerRoster(EventID eventID) const {
  const UserSpecialEventsData* event = EnteredEvent(userDataInfo, eventID);
  if (!event) {
    LogWarning("{} : {}", notRegistered, int(eventID));
    return {};
  }
  std::vector<CardAndLevel> roster;
  for (const StoredCardAndLevel& stored : event->playerRosterAndLevel)
    if (const PlayerInfoStatic* card = Inventory::Instance()->GetPlayerInfoStatic(stored.Item1.id))
      roster.push_back({card, stored.Item2});
  return roster;
}

bool UserData::GetIsPlayerEventLocked(EventID eventID, int playerID) const {
  const UserSpecialEventsData* event = EnteredEvent(userDataInfo, eventID);
  if (!event) return false;
  const size_t cards = std::min(event->playerRosterAndLevel.size(), event->rosterFeaturedStatus.size());
  for (size_t i = 0; i < cards; ++i)
    if (event->playerRosterAndLevel[i].Item1.id == playerID) return event->rosterFeaturedStatus[i];
  return false;
}

bool UserData::HasPlayedAIOpponentProfileID(EventID eventID, int aiOpponentProfileID) const {
  const UserSpecialEventsData* event = EnteredEvent(userDataInfo, eventID);
  if (!event) LogWarning("{} : {}", notRegistered, int(eventID));
  return event && Contains(event->aiOpponentProfileID, aiOpponentProfileID);
}

// Entering, playing, leaving

void UserData::OnNewSpecialEventStarted(const SpecialEventInfo& specialEventInfo) {
  const EventID type = specialEventInfo.eventTypeID;
  if (HasStartedEvent(type)) {
    LogWarning("This event is already started : {}", NameOf(type));
    return;
  }
  UserSpecialEventsDataDict()[type] = {.maxWins = specialEventInfo.maxWins,
                                       .maxLoses = specialEventInfo.maxLoses,
                                       .totalMatches = specialEventInfo.totalMatches,
                                       .lastUniqueID = specialEventInfo.uniqueID,
                                       .uniqueEventID = specialEventInfo.eventGraphicIndex};
  ++userDataInfo.userSpecialEventsHistory[specialEventInfo.uniqueID];
  SaveUserData(true);
  OnSpecialEventDataChange.Raise(type);
}

void UserData::OnSpecialEventGameStart(EventID eventID) {
  OnSpecialEventMatchLose(eventID);  // until it is won
  SaveUserData(true);
}

void UserData::OnSpecialEventGameOver(EventID eventID, MatchResult matchResult) {
  if (matchResult == MatchResult::Win) {
    UndoOnSpecialEventMatchLose(eventID);
    OnSpecialEventMatchWin(eventID);
  }
  SaveUserData(true);
  OnSpecialEventDataChange.Raise(eventID);
}

void UserData::OnSpecialEventDevMenu(EventID eventID, MatchResult matchResult) {
  if (matchResult == MatchResult::Win) OnSpecialEventMatchWin(eventID);
  if (matchResult == MatchResult::Lose) OnSpecialEventMatchLose(eventID);
  SaveUserData(true);
  OnSpecialEventDataChange.Raise(eventID);
}

void UserData::OnSpecialEventMatchWin(EventID eventID) {
  if (UserSpecialEventsData* event = EventToChange(*this, eventID, notFound)) ++event->totalWin;
}
void UserData::OnSpecialEventMatchLose(EventID eventID) {
  if (UserSpecialEventsData* event = EventToChange(*this, eventID, notFound)) ++event->totalLose;
}
void UserData::UndoOnSpecialEventMatchLose(EventID eventID) {
  if (UserSpecialEventsData* event = EventToChange(*this, eventID, notFound))
    event->totalLose = std::max(0, event->totalLose - 1);  // a retry may have cleared the losses since
}

void UserData::RetireFromSpecialEvent(EventID eventID) {
  if (UserSpecialEventsData* event = EventToChange(*this, eventID, notFound)) event->retired = true;
  SaveUserData(true);
  OnSpecialEventDataChange.Raise(eventID);
}

void UserData::RetrySpecialEvent(EventID eventID) {
  if (!HasStartedEvent(eventID)) return;
  UserSpecialEventsData& event = *Lookup(UserSpecialEventsDataDict(), eventID);
  event.retired = false;
  event.totalLose = 0;
  ++event.totalRetry;
  SaveUserData(true);
  OnSpecialEventDataChange.Raise(eventID);
}

void UserData::FinishSpecialEvent(EventID eventID, bool forceFinish) {
  if (!forceFinish && !HasFinishedEvent(eventID)) return;
  UserSpecialEventsDataDict().erase(eventID);
  SaveUserData(true);
}

// Puts the entered event aside if `uniqueID` has replaced it. If `uniqueID` itself was put aside before, because the
// clock was ahead, it continues.
void UserData::CheckSpecialEventUniqueID(EventID eventID, const std::string& uniqueID) {
  constexpr size_t maxReplaced = 4;  // replaced events that are kept
  const std::string entered = SpecialEventUniqueID(eventID);
  if (uniqueID.empty() || entered == uniqueID) return;
  std::vector<UserSpecialEventsData>& replaced = userDataInfo.eventsLeft;
  if (!entered.empty()) {
    CardReport::Send("Achievement", {.counter = "event",
                                     .type = "force_finish_special_event",
                                     .game_mode = std::string(NameOf(eventID)),
                                     .game_mode_2 = entered,
                                     .end_state = uniqueID});
    replaced.push_back(*EnteredEvent(userDataInfo, eventID));
    if (replaced.size() > maxReplaced) replaced.erase(replaced.begin());
    FinishSpecialEvent(eventID, true);
  }
  const auto resumed = std::ranges::find(replaced, uniqueID, &UserSpecialEventsData::lastUniqueID);
  if (resumed == replaced.end()) return;
  UserSpecialEventsDataDict()[eventID] = *resumed;
  replaced.erase(resumed);
  SaveUserData(true);
}

void UserData::SetSpecialEventPlayerRoster(EventID eventID, const std::vector<CardAndLevel>& playerRoster,
                                           bool isBackup) {
  UserSpecialEventsData* event = EventToChange(*this, eventID, notRegistered);
  if (!event) return;
  IsBackupRoster = isBackup;
  event->playerRosterAndLevel.clear();
  for (const CardAndLevel& card : playerRoster)
    if (card.Item1) event->playerRosterAndLevel.push_back({{card.Item1->id}, card.Item2});
  SaveUserData(true);
  OnSpecialEventDataChange.Raise(eventID);
}

void UserData::SetSpecialEventPlayerRoster(EventID eventID, const std::vector<CardAndLevel>& playerRoster,
                                           const std::vector<bool>& featuredStatus) {
  if (HasStartedEvent(eventID)) Lookup(UserSpecialEventsDataDict(), eventID)->rosterFeaturedStatus = featuredStatus;
  SetSpecialEventPlayerRoster(eventID, playerRoster, false);
}

void UserData::AddAIOpponentProfileID(EventID eventID, int aiOpponentProfileID) {
  UserSpecialEventsData* event = EventToChange(*this, eventID, notRegistered);
  if (!event) return;
  if (HasPlayedAIOpponentProfileID(eventID, aiOpponentProfileID)) {
    LogWarning("Already Played with this AI profile ID : {}", aiOpponentProfileID);
    return;
  }
  event->aiOpponentProfileID.push_back(aiOpponentProfileID);
  SaveUserData(true);
  OnSpecialEventDataChange.Raise(eventID);
}

void UserData::RequestEventReward(EventID eventID, const EventRewardInfo& rewardInfo, int wins) {
  if (!HasStartedEvent(eventID) || HasReceivedSpecialEventReward(eventID, wins)) return;
  if (!ConnectionCheck() || !CanAddReward(rewardInfo)) return;
  Lookup(UserSpecialEventsDataDict(), eventID)->rewardProgress.push_back(wins);
  AddReward(eventID, rewardInfo);
  SaveUserData(true);
  OnSpecialEventDataChange.Raise(eventID);
}
