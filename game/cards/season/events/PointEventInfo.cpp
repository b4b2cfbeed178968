#include "game/cards/season/events/PointEventInfo.h"

#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/events/YearlyEvent.h"
#include "game/cards/record/player/RewardLists.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/events/PointEventController.h"
#include "game/cards/season/rewards/ClaimAll.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/NetworkInfo.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

namespace {

template <class T>
T PointEventAsset(const PointEventInfo* info, const char* what, const char* asset,
                  T (StandardModule::DataAssets::*load)(int)) {
  if (!info || !AssetManager::Available()) return nullptr;
  T found = (AssetManager::Instance()->*load)(info->eventGraphicIndex);
  if (!found) LogWarning("No {} found with name {}_{}", what, asset, info->eventGraphicIndex);
  return found;
}

PointEventInfos ReadPointEvents() {
  if (!AssetManager::Available()) return {};
  return RewardLists::Read<PointEventInfos>(AssetManager::Instance()->LoadPointEventData(), "PointEventData")
      .value_or(PointEventInfos());
}

}  // namespace

void PointEventInfo::MoveToThisYear() {
  if (everyYear) Move(YearlyEvent::YearsToNext(eventEndTimeTicks));
}

void PointEventInfo::Move(int years) {
  constexpr int idsPerYear = 100;  // 202701 is January 2027
  if (years == 0) return;
  YearlyEvent::Move(eventStartTimeTicks, years);
  YearlyEvent::Move(eventEndTimeTicks, years);

  // Points are saved by id and claims by name, so each year needs its own.
  eventId += years * idsPerYear;
  originalName = eventName;
  eventName += fmt::format(" {}", DateTime(eventStartTimeTicks).Year());
}

std::string PointEventInfo::EventName() const {
  std::string words;
  for (const char letter : OriginalName()) {
    if (!words.empty() && std::islower(uint8_t(words.back())) && std::isupper(uint8_t(letter))) words += ' ';
    words += letter;
  }
  return words;
}

std::string PointEventInfo::EventDescription() const {
  std::string tag = OriginalName();
  std::erase(tag, ' ');
  return LocalizationManager::Translate(tag, eventDescription, XMLDatabase::Data);
}

const PointEventInfo& PointEventInfos::GetActiveEvent() const {
  const int64_t now = GameClock::UtcNowTicks();
  const auto running = std::ranges::find_if(infos, [&](const PointEventInfo& info) { return info.IsRunning(now); });
  return running == infos.end() ? infos.at(0) : *running;
}

PointEventInfoHandler::PointEventInfoHandler() {
  auto events = ReadPointEvents();
  if (events.infos.empty()) return;
  for (PointEventInfo& event : events.infos) event.MoveToThisYear();
  const PointEventInfo& event = events.GetActiveEvent();  // the first one if none is running
  if (event.IsRunning(GameClock::UtcNowTicks())) *this = PointEventInfoHandler(event);
}

PointEventInfoHandler::PointEventInfoHandler(const PointEventInfo& event) {
  // Use the event's own rewards, or the shared ones if it has none. A yearly event has a new id each time, so rewards
  // of its own need a file for each year.
  TextAsset text = AssetManager::Instance()->LoadPointEventRewards(event.eventId);
  if (!text) text = AssetManager::Instance()->LoadPointEventRewards(0);
  auto list = RewardLists::Read<PointEventRewardCatalog>(text, "PointEventRewards");
  if (!list) return;
  RewardLists::DropUnknown(list->rewards, "PointEventRewards");
  for (PointEventRewardInfo& reward : list->rewards) reward.rewardArena = RewardLists::PlayersArena();
  info = event;
  rewards = std::move(list->rewards);
}

void PointEventInfoHandler::ClaimEnded() {
  if (!UserData::Instance || !NetworkInfo::Instance()->InternetReachable()) return;
  for (const PointEventInfo& firstRun : ReadPointEvents().infos) {
    if (firstRun.eventEndTimeTicks > GameClock::UtcNowTicks()) continue;
    // The player may have been away for more than a year, so go through all runs that are over.
    const int endedRuns = firstRun.everyYear ? YearlyEvent::YearsToNext(firstRun.eventEndTimeTicks) : 1;
    for (int year = endedRuns - 1; year >= 0; --year) {
      PointEventInfo event = firstRun;
      event.Move(year);
      if (UserData::Instance->GetEventPoints(std::to_string(event.eventId)) > 0)
        PointEventInfoHandler(event).ClaimReached();
    }
  }
}

int PointEventInfoHandler::Points() const {
  return info && UserData::Instance ? UserData::Instance->GetEventPoints(std::to_string(info->eventId)) : 0;
}

int PointEventInfoHandler::HighestRewardIndex() const {
  const int points = Points();
  for (int i = int(rewards.size()) - 1; i >= 0; --i)
    if (points >= rewards[i].points) return i;
  return -1;
}

const PointEventRewardInfo& PointEventInfoHandler::HighestReward() const {
  static const PointEventRewardInfo none{};
  const int highest = HighestRewardIndex();
  return highest < 0 ? none : rewards[highest];
}

const PointEventRewardInfo* PointEventInfoHandler::NextReward() const {
  const size_t next = size_t(HighestRewardIndex() + 1);
  return next < rewards.size() ? &rewards[next] : nullptr;
}

bool PointEventInfoHandler::IsClaimable(const PointEventRewardInfo& reward) const {
  return reward.points <= Points() &&
         !UserData::Instance->HasReceivedPointEventReward(info->eventName, reward.uniqueID);
}

bool PointEventInfoHandler::IsRewardAvailable() const {
  return info && UserData::Instance &&
         std::ranges::any_of(rewards, [&](const auto& reward) { return IsClaimable(reward); });
}

void PointEventInfoHandler::ClaimReached() {
  ClaimAll(
      int(rewards.size()), [&](int i) { return IsClaimable(rewards[i]); },
      [&](int i) { RequestReward(rewards[i].uniqueID); });
}

const PointEventRewardInfo* PointEventInfoHandler::GetReward(int uniqueId) const {
  if (uniqueId < 0) return nullptr;
  const auto found = std::find_if(rewards.rbegin(), rewards.rend(),
                                  [&](const PointEventRewardInfo& reward) { return reward.uniqueID == uniqueId; });
  return found == rewards.rend() ? nullptr : &*found;
}

bool PointEventInfoHandler::RequestReward(int uniqueId) {
  const PointEventRewardInfo* reward = GetReward(uniqueId);
  return reward && UserData::Instance && reward->points <= Points() &&
         UserData::Instance->RequestPointEventReward(info->eventName, *reward);
}

Sprite PointEventInfoHandler::IconSprite() const {
  return PointEventAsset(Info(), "event icon sprite", "EventIcon", &StandardModule::DataAssets::LoadPointEventIcon);
}
Sprite PointEventInfoHandler::BannerSprite() const {
  return PointEventAsset(Info(), "event banner sprite", "EventBanner",
                         &StandardModule::DataAssets::LoadPointEventBanner);
}
Sprite PointEventInfoHandler::TMPSpriteAsset() const {
  return PointEventAsset(Info(), "event sprite asset", "EventSpriteAsset",
                         &StandardModule::DataAssets::LoadPointEventSpriteAsset);
}
SceneObject* PointEventInfoHandler::GetButtonPrefab() const {
  return PointEventAsset(Info(), "event button prefab", "EventButtonPrefab",
                         &StandardModule::DataAssets::LoadPointEventButtonPrefab);
}
SceneObject* PointEventInfoHandler::GetCollectParticlePrefab() const {
  return PointEventAsset(Info(), "event collect particle prefab", "EventCollectParticlePrefab",
                         &StandardModule::DataAssets::LoadPointEventCollectParticle);
}

int PointEventInfoHandler::Legendaries() const {
  constexpr int summaryArena = 6;  // the summary counts the chests of this arena, whatever the player's arena is
  int legendaries = 0;
  for (const PointEventRewardInfo& reward : rewards) {
    if (reward.Kind() != RewardType::Chest) continue;
    if (const ChestInfo* chest = Chests::FindByName(reward.rewardId, summaryArena))
      legendaries += chest->guaranteedCardsLegendary;
  }
  return legendaries;
}

int PointEventInfoHandler::Emotes() const {
  return int(std::ranges::count(rewards, RewardType::Emote, &PointEventRewardInfo::Kind));
}

std::string PointEventInfoHandler::RewardString() const {
  std::string text = "Event rewards include\n";
  if (const int legendaries = Legendaries()) text += fmt::format("<color=#F5D31C>{0} Legendaries</color>", legendaries);
  if (const int emotes = Emotes()) text += fmt::format(" & {0} Awesome Emotes", emotes);
  return text + "!";
}

std::string PointEventInfoHandler::RewardLocTag() const {
  if (Legendaries() == 0) return "PointEventRewards";
  return Emotes() > 0 ? "PointEventRewards3" : "PointEventRewards2";
}

std::vector<std::string> PointEventInfoHandler::RewardFormatValues() const {
  const int legendaries = Legendaries(), emotes = Emotes();
  if (legendaries == 0) return {};
  if (emotes == 0) return {std::to_string(legendaries)};
  return {std::to_string(legendaries), std::to_string(emotes)};
}
