#include "game/cards/record/CardReport.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/record/events/PlayerEvent.h"
#include "game/cards/record/player/UserData.h"

namespace {

std::string EventReportType(const char* action, EventID type) {  // "start_draft"
  const std::string name = PlayerEvent::NameInReports(type);
  return name.empty() ? "" : fmt::format("{}_{}", action, name);
}

std::string WinsAndLosses(EventID type) {
  const UserData* player = UserData::Instance.Get();
  return player ? fmt::format("{}_{}", player->SpecialEventWins(type), player->SpecialEventLoses(type)) : "-1_-1";
}

}  // namespace

// A new event type that can be played also needs the origin of its chests, in UserData::AddReward()
// (UserDataRewards.cpp), and a name for its matches, in GameController::Event_Type() (MatchReports.cpp).
std::string PlayerEvent::NameInReports(EventID eventType) {
  static const std::map<EventID, std::string> names = {
      {EventID::Draft, "draft"}, {EventID::Feature, "feature"}, {EventID::Mirror, "mirror"}};
  return LookupOr(names, eventType, "");
}

void PlayerEvent::StartSpecialEvent(EventID eventType, int gemEntryCost, int ticketEntryCost) {
  CardReport::Send("Search",
                   {.counter = "currency_grant",
                    .type = EventReportType("start", eventType),
                    .game_mode = fmt::format("0_{}_0_{}_0", -std::max(0, gemEntryCost), -std::max(0, ticketEntryCost)),
                    .price = -1});
}

void PlayerEvent::StartSpecialEventPinch(EventID eventType, int gemEntryCost) {
  CardReport::Send("Registration Complete", {.counter = "pinch",
                                             .type = "start_special_event",
                                             .game_mode = fmt::format("0_{}_0_0_0", gemEntryCost),
                                             .game_mode_2 = std::to_string(int(eventType))});
}

void PlayerEvent::RetrySpecialEvent(EventID eventType, int gemRetryCost) {
  CardReport::Send("Search", {.counter = "currency_grant",
                              .type = EventReportType("retry", eventType),
                              .type_2 = WinsAndLosses(eventType),
                              .game_mode = fmt::format("0_{}_0_0_0", -gemRetryCost),
                              .price = -1});
}

// Here `game_mode_2` is the name of the event type, in the other reports its number. Both stay as they are, to match
// the reports that have been sent before.
void PlayerEvent::RetrySpecialEventPinch(EventID eventType, int gemRetryCost) {
  CardReport::Send("Registration Complete", {.counter = "pinch",
                                             .type = "retry_special_event",
                                             .type_2 = WinsAndLosses(eventType),
                                             .game_mode = fmt::format("0_{}_0_0_0", gemRetryCost),
                                             .game_mode_2 = std::string(NameOf(eventType))});
}

void PlayerEvent::RetireFromSpecialEvent(EventID eventType) {
  CardReport::Send("Achievement", {.counter = "retire",
                                   .type = "retire_special_event",
                                   .type_2 = WinsAndLosses(eventType),
                                   .game_mode = GetUserRosterForTaxonomy(eventType),
                                   .game_mode_2 = std::to_string(int(eventType))});
}

std::string PlayerEvent::GetUserRosterForTaxonomy(EventID eventType) {
  std::string text = "playerroster";
  const UserData* player = UserData::Instance.Get();
  if (!player || !player->HasStartedEvent(eventType)) return text;
  const auto roster = player->GetSpecialEventPlayerRoster(eventType);
  for (const auto& [card, level] : roster.value_or(std::vector<CardAndLevel>()))
    if (level >= 0 && level < int(card->overall.size())) text += fmt::format("_{}_{}", card->id, card->overall[level]);
  return text;
}
