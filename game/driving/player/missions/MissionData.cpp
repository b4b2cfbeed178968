#include "game/driving/player/missions/MissionData.h"

#include "engine/base/Format.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/missions/JumpGrades.h"
#include "game/driving/player/missions/MissionRawData.h"
#include "game/shared/core/text/Say.h"

namespace {

// Adds the pairs whose key is a value of E to `table`, and skips the others. If `kind` is given, skipped pairs are
// logged, and a duplicate key throws. Otherwise the last value counts.
template <class E, class V>
void AddPairs(OrderedMap<E, V>& table, const std::vector<DictItem>& pairs, const char* kind) {
  for (const DictItem& pair : pairs) {
    const std::optional<E> key = Parse<E>(pair.key);
    if (!key) {
      if (kind) LogError("Wrong {} type found in the mission data = {}", kind, pair.key);
      continue;
    }
    if (kind && table.count(*key)) throw std::runtime_error("twice in one mission: " + pair.key);
    table[*key] = V(pair.value);
  }
}

}  // namespace

MissionData::MissionData(const MissionRawData& raw)
    : MissionNumber(raw.MissionNumber),
      description(raw.Description),
      titleText(raw.TitleText),
      light(raw.Light),
      people(raw.People),
      npcCarIds(raw.NpcCarIds) {
  if (const auto type = Parse<MissionType>(raw.Type))
    mType = *type;
  else
    LogError("Wrong mission type found in the mission data = {}", raw.Type);
  const auto currency = Parse<ResourceType>(raw.CostType);
  // GetMissionPlayableInfo() only checks these currencies. A mission with any other price would start even if the
  // player can't pay it.
  const bool supported = currency && IsOneOf(*currency, {ResourceType::Gas, ResourceType::Coin, ResourceType::Diamond,
                                                         ResourceType::EventAttempt});
  if (!supported && raw.CostValue) LogError("Wrong cost type found in the mission data = {}", raw.CostType);
  cost = {currency.value_or(ResourceType::Gas), raw.CostValue};
  AddPairs(conditions, raw.Conditions, "condition");
  AddPairs(rewards, raw.Rewards, "resource");
  AddPairs(oneTimeRewards, raw.OneTimeRewards, "resource");
  AddPairs(requires_, raw.Requires, "upgrade item");
  AddPairs(recommends, raw.Recommends, "upgrade item");
  for (const NpcAIConfigRaw& npc : raw.NpcAIConfigs) {
    if (!npc.AISettings) continue;
    Conditions settings;
    AddPairs(settings, *npc.AISettings, nullptr);
    npcAIConfigs[npc.NpcIndex] = settings;
  }
}

float MissionData::Condition(ConditionType type, float defaultValue) const {
  return LookupOr(conditions, type, defaultValue);
}

std::string MissionData::BossName() const {
  return markerType == MissionMarkerType::TutorialBoss ? Say("Silver Sid") : Say(titleText);
}

std::string MissionData::GetGoalContentText() const {
  switch (mType) {
    case MissionType::PickUp:
    case MissionType::Taxi:
    case MissionType::Race:
    case MissionType::Obstacle:
      return Say("{0} sec", NumberText(Condition(ConditionType::Time)));
    case MissionType::Speed:
      return NumberText(Condition(ConditionType::Speed)) + " mph";
    case MissionType::FloorJump:
      return ConvertDistanceToTier(int(Condition(ConditionType::Floor)));
    case MissionType::DistanceJump:
      return ConvertDistanceToTier(int(Condition(ConditionType::Distance)));
    case MissionType::Boss:
    case MissionType::FreeRoam:
    case MissionType::Completed:
    case MissionType::Locked:
    case MissionType::TutorialBoss:
      break;
  }
  return "";
}

bool MissionData::HasCourse() const {
  switch (mType) {
    case MissionType::PickUp:
    case MissionType::Taxi:
    case MissionType::FreeRoam:
    case MissionType::Completed:
    case MissionType::Locked:
      return false;
    case MissionType::Race:
    case MissionType::Speed:
    case MissionType::Obstacle:
    case MissionType::Boss:
    case MissionType::TutorialBoss:
    case MissionType::FloorJump:
    case MissionType::DistanceJump:
      break;
  }
  return true;
}

std::string MissionData::GetObjectiveText() const {
  if (!PlayerInfo::IsTutorialShown()) {
    if (mType != MissionType::Race) return "";
    const int step = PlayerInfo::Available() ? PlayerInfo::Instance()->PlayerTutorialLevel() : FirstSteps::FirstDrive;
    if (step == FirstSteps::FirstDrive) return Say("Get to the <color=#FFE258>Safe House</color>");
    if (step == FirstSteps::FirstStar) return Say("Race to the <color=#07C42C>Finish Line to beat the Boss</color>");
    return "";
  }
  const std::string goal = "<color=#FFE258>" + GetGoalContentText() + "</color>";
  switch (mType) {
    case MissionType::Race:
      return Say("Race to the <color=#07C42C>Finish Line</color>");
    case MissionType::Speed:
      return Say("Cross the line with a speed of {0} or higher", goal);
    case MissionType::FloorJump:
      return Say("Land on floor {0} or higher", goal);
    case MissionType::DistanceJump:
      return Say("Reach {0} or further", goal);
    case MissionType::PickUp:
    case MissionType::Taxi:
    case MissionType::Obstacle:
    case MissionType::Boss:
    case MissionType::FreeRoam:
    case MissionType::Completed:
    case MissionType::Locked:
    case MissionType::TutorialBoss:
      break;
  }
  return "";
}

std::string MissionData::GetPlaceText() const {
  if (mType != MissionType::Race) return "";
  const PositionRewardConfig places = PositionRewardConfig::FromMissionData(*this);
  const bool onlyFirst = !places.enabled || places.progressThreshold <= 1;
  const std::string place = onlyFirst ? Say("Finish first") : Say("Finish in the top {0}", places.progressThreshold);
  return conditions.contains(ConditionType::Time) ? place + " · " + GetGoalContentText() : place;
}

std::string MissionData::ConvertDistanceToTier(int value) {
  if (value == -1) return "N/A";
  return value >= 1 && value <= int(std::size(jumpGrades)) ? jumpGrades[value - 1] : "F";
}

std::string MissionDataUtil::ToDisplayString(MissionMarkerType type) {
  switch (type) {
    case MissionMarkerType::Boss:
    case MissionMarkerType::TutorialBoss:
      return Say("Boss");
    case MissionMarkerType::Grind:
      return Say("Side Mission");
    case MissionMarkerType::Story:
      return Say("Story");
    case MissionMarkerType::FreeRoam:
      return Say("Free Roaming");
    case MissionMarkerType::Tutorial:
      return Say("Tutorial");
    case MissionMarkerType::Event:
      return Say("Special Event");
    case MissionMarkerType::LiveRace:  // no mission has it
      break;
  }
  return std::string(NameOf(type));
}

PositionRewardConfig PositionRewardConfig::FromMissionData(const MissionData& m) {
  if (m.Condition(ConditionType::PositionRewardsEnabled) < 0.5f) return {};
  return {.enabled = true,
          .position1stMult = m.Condition(ConditionType::Position1stRewardMult, 1),
          .position2ndMult = m.Condition(ConditionType::Position2ndRewardMult, 0.75f),
          .position3rdMult = m.Condition(ConditionType::Position3rdRewardMult, 0.5f),
          .position4thMult = m.Condition(ConditionType::Position4thRewardMult, 0),
          .progressThreshold = int(m.Condition(ConditionType::PositionProgressThreshold, 3))};
}

float PositionRewardConfig::GetMultiplierForPosition(int position) const {
  if (position == 1) return position1stMult;
  if (position == 2) return position2ndMult;
  if (position == 3) return position3rdMult;
  return position4thMult;
}
