#include "game/cards/record/events/SpecialEventsDataHandler.h"

#include "game/cards/record/player/RewardLists.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/startup/bundles/AssetManager.h"

TextAsset SpecialEventsDataHandler::LoadLocalEventData() {
  return AssetManager::Available() ? AssetManager::Instance()->LoadSpecialEventsData() : TextAsset();
}

TextAsset SpecialEventsDataHandler::LoadLocalRewardData() {
  return AssetManager::Available() ? AssetManager::Instance()->LoadSpecialEventRewardsData() : TextAsset();
}

SpecialEventsDataHandler* SpecialEventsDataHandler::Instance() {
  static SpecialEventsDataHandler handler;
  // Load again if bundles or save data were missing, and after a day, because yearly events depend on the date.
  const int64_t age = GameClock::UtcNowTicks() - handler.loadedAt;  // below 0: the clock was ahead
  if (handler.specialEventData.empty() || age < 0 || age > TimeSpan::perDay) handler.Load();
  handler.UpdateChestArenas();
  return &handler;
}

// Events with a reward after each match give chests of the player's current arena. For other events, the content sets
// the arena.
void SpecialEventsDataHandler::UpdateChestArenas() {
  for (auto event = specialEventData.begin(); event != specialEventData.end(); ++event)
    if (event.value().info.collectRewardsEachMatch)
      for (EventRewardInfo& reward : event.value().rewards) reward.rewardArena = RewardLists::PlayersArena();
}

void SpecialEventsDataHandler::Load() {
  if (!UserData::Instance) {
    LogError("Cannot populate data dictionary if UserData.Instance is null");
    return;
  }
  auto events = RewardLists::Read<SpecialEventsInfo>(LoadLocalEventData(), "SpecialEventsData");
  const auto rewards = RewardLists::Read<EventRewardCatalogArray>(LoadLocalRewardData(), "SpecialEventRewards");
  if (!events || !rewards) return;
  loadedAt = GameClock::UtcNowTicks();

  std::set<int> loaded;
  for (::SpecialEventInfo& event : events->specialEventInfos) {
    const auto knownType = Parse<EventID>(event.eventType);
    if (!knownType && !event.eventType.empty())
      LogWarning("[Events] {} is of the unknown kind \"{}\"", event.uniqueID, event.eventType);
    if (knownType && int(*knownType) > 0) event.eventTypeID = *knownType;
    if (!loaded.insert(event.eventGraphicIndex).second) {
      LogWarning("Repeating GraphicIndexes in SpecialEventInfo sheet");
      continue;
    }
    const auto list =
        std::ranges::find(rewards->eventRewardCatalogs, int(event.eventTypeID), &EventRewardCatalog::eventId);
    if (list == rewards->eventRewardCatalogs.end() || list->rewards.empty()) {
      LogWarning("No rewards found for event {}", NameOf(event.eventTypeID));
      continue;
    }
    event.MoveToThisYear();
    specialEventData[event.eventGraphicIndex] = {event, list->rewards};  // in place, since callers may loop over them
  }
}

const SpecialEventInfo* SpecialEventsDataHandler::GetEventInfo(int eventGraphicIndex) const {
  if (const auto* found = Lookup(specialEventData, eventGraphicIndex)) return &found->info;
  LogWarning("No event info found for eventGraphicIndex {}", eventGraphicIndex);
  return nullptr;
}

const std::vector<EventRewardInfo>* SpecialEventsDataHandler::GetRewards(int eventGraphicIndex) const {
  if (const auto* found = Lookup(specialEventData, eventGraphicIndex)) return &found->rewards;
  LogWarning("No rewards found for eventGraphicIndex {}", eventGraphicIndex);
  return nullptr;
}
