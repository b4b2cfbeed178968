#include "game/cards/record/events/SpecialEventInfo.h"

#include "game/cards/record/Inventory.h"
#include "game/cards/record/events/YearlyEvent.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/GameClock.h"

namespace {

int TimesEntered(const std::string& uniqueID) {
  return UserData::Instance ? LookupOr(UserData::Instance->UserSpecialEventsHistory(), uniqueID, 0) : 0;
}

// The localization tag of one of the event's texts: "Title", "Message0" …
std::string TextTag(const SpecialEventInfo& info, const std::string& text) {
  return (info.firstID.empty() ? info.uniqueID : info.firstID) + "|" + text;
}

}  // namespace

void SpecialEventInfo::MoveToThisYear() {
  const int years = everyYear && timeRestricted ? YearlyEvent::YearsToNext(endTime) : 0;
  if (years == 0) return;

  // Entries are counted by this id. With a new id each year, limits and the free first entry start again.
  firstID = uniqueID;
  const int firstYear = DateTime(startTime).Year();
  const std::string yearInId = std::to_string(firstYear), newYear = std::to_string(firstYear + years);
  const size_t yearPosition = uniqueID.find(yearInId);
  if (yearPosition == std::string::npos)
    uniqueID += "_" + newYear;
  else
    uniqueID.replace(yearPosition, yearInId.size(), newYear);
  for (int64_t* time : {&startTime, &endTime, &previewTime}) YearlyEvent::Move(*time, years);
}

std::string SpecialEventInfo::EventName() const {
  return LocalizationManager::Translate(TextTag(*this, "Title"), eventName, XMLDatabase::SpecialEvents);
}

std::vector<GenericPopupMessage> SpecialEventInfo::EventDescription() const {
  constexpr int maxMessages = 20;
  std::vector<GenericPopupMessage> messages;
  for (int i = 0; i < maxMessages; ++i) {
    const std::string text =
        LocalizationManager::Translate(TextTag(*this, fmt::format("Message{}", i)), "", XMLDatabase::SpecialEvents);
    if (text.empty()) break;
    messages.emplace_back(text, "", std::vector<std::string>(), /*alreadyLocalized*/ true);
  }
  if (messages.empty())
    for (const SpecialEventMessage& message : eventDescription)
      messages.emplace_back(message.message, message.icon, std::vector<std::string>(), /*alreadyLocalized*/ true);
  return messages;
}

bool SpecialEventInfo::EntriesRemaining() const {
  return maxEntry < 0 || TimesEntered(uniqueID) < std::max(1, maxEntry);
}

bool SpecialEventInfo::IsFree() const {
  if (firstEntryFree && TimesEntered(uniqueID) == 0) return true;
  return (allowUseTickets ? eventCostTickets : eventCostGems) == 0;
}

bool SpecialEventInfo::IsActive() const {
  const int64_t now = GameClock::UtcNowTicks();
  return !timeRestricted || (startTime <= now && now <= endTime);
}

bool SpecialEventInfo::EventOver() const { return timeRestricted && GameClock::UtcNowTicks() >= endTime; }

bool SpecialEventInfo::RetriesRemaining() const {
  if (maxRetries < 0) return true;
  const int used = UserData::Instance ? UserData::Instance->SpecialEventRetries(eventTypeID) : -1;
  return 0 <= used && used < maxRetries;
}

int SpecialEventInfo::NumRetriesRemaining() const {
  if (maxRetries < 0 || !UserData::Instance) return 0;
  return maxRetries - UserData::Instance->SpecialEventRetries(eventTypeID);
}

int SpecialEventInfo::GetLevel(const std::string& rarity, int id) const {
  if (rosterIncludesInventory && Inventory::FinishedLoading() && Inventory::Instance()->IsPlayerUnlocked(id))
    return Inventory::Instance()->GetPlayerLevel(id);
  const int levels[] = {commonLevel, rareLevel, epicLevel, legendaryLevel};
  static_assert(std::size(levels) == std::size(cardRarities));  // in the same order
  return levels[std::max(RarityRank(rarity), 0)];
}
