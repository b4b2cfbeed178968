#include "game/cards/season/events/EventMatches.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/record/events/SpecialEventsDataHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/events/EventEntry.h"
#include "game/cards/season/events/PointEventController.h"
#include "game/shared/core/GameClock.h"

REGISTER(EventMatches)

namespace {

// The current point event. The one loaded for the menu may be over by now, or a new one may have begun.
const PointEventInfo* RunningPointEvent() {
  const auto running = [] {
    const PointEventInfo* info = PointEventController::InfoHandler().Info();
    return info && info->IsRunning(GameClock::UtcNowTicks()) ? info : nullptr;
  };
  if (const PointEventInfo* info = running()) return info;
  PointEventController::LoadInfo();
  return running();
}

// The index of a random preset of the event other than the one just played, or −1 for any of them.
int AnotherPreset(const SpecialEventInfo& info, const UserData& player) {
  std::vector<int> playedIds;
  if (const auto cards = player.GetSpecialEventPlayerRoster(info.eventTypeID))
    for (const CardAndLevel& card : *cards) playedIds.push_back(card.Item1->id);
  const auto& presets = info.eventRosters;
  const int playedIndex = int(std::ranges::find(presets, playedIds, &SpecialEventRosterIds::ids) - presets.begin());
  if (playedIndex == int(presets.size()) || presets.size() < 2) return -1;
  const int drawn = Random::Range(0, int(presets.size()) - 1);
  return drawn < playedIndex ? drawn : drawn + 1;  // skips the played one
}

}  // namespace

void EventMatches::OnEnable() { Subscribe(GameController::MatchEnded, &EventMatches::OnMatchEnded); }

void EventMatches::OnMatchEnded(const MatchSummary& match) {
  UserData* player = UserData::Instance.Get();
  if (!player) return;

  // Custom matches earn no points. Otherwise two friends could arrange the results and get all rewards in an evening.
  if (match.guests > 0 && !match.isCustom)
    if (const PointEventInfo* event = RunningPointEvent())
      player->GrantEventPoints(std::to_string(event->eventId), match.guests);

  if (match.type != MatchType::SpecialEvent || !player->HasStartedEvent(EventID::Mirror)) return;
  if (!GameController::Instance || EventID(GameController::Instance->SpecialEventID) != EventID::Mirror) return;
  const auto* info =
      SpecialEventsDataHandler::Instance()->GetEventInfo(player->SpecialEventUniqueEventID(EventID::Mirror));
  if (info) EventEntry::SaveLineUp(*info, AnotherPreset(*info, *player));
}
