// Analytics reports about matches.
#include "engine/base/Format.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/recorded/CassettePlayer.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/events/EventID.h"
#include "game/cards/record/player/UserData.h"

namespace {

constexpr size_t longestGameMode = 100;  // the service truncates longer texts

const char* EndState(MatchResult result) {
  switch (result) {
    case MatchResult::Win:
      return "success";
    case MatchResult::Lose:
      return StandardModule::PlayerStat::lost;
    case MatchResult::Draw:
      return "draw";
    case MatchResult::None:
      break;
  }
  return "unknown";
}

}  // namespace

void GameController::SendEventLevelComplete(MatchResult setMatchResult, const std::string& customType,
                                            const std::string&, const std::string& customGameMode2,
                                            const std::string& customType2) {
  // `price`: the arena's id, or negative in the first matches and in events. `moves`: the trophies before the match.
  static const std::map<MatchType, float> prices = {
      {MatchType::Tutorial, -1.f}, {MatchType::Tutorial2, -2.f}, {MatchType::SpecialEvent, -3.f}};
  CardReport::Values values =
      CardReport::WithPlayerStatus({.counter = "game_completion",
                                    .type = customType,
                                    .type_2 = customType2.empty() ? "" : customType2 + RosterStats(),
                                    .game_mode = Event_Game_Mode(),
                                    .game_mode_2 = customGameMode2,
                                    .end_state = EndState(setMatchResult),
                                    .boss_info = Event_BossInfo()});
  values.price = LookupOr(prices, matchType, float(currentArena ? currentArena->id : 0));
  values.currentLevel = Inventory::FinishedLoading() ? int(Inventory::Instance()->upgradeableCards.size()) : 0;
  values.moves = previousTrophies;
  StandardModule::PlayerStat::Report("Level Complete", std::move(values));
}

void GameController::SendEventReportComplete(const std::string& type, const std::string& type2,
                                             const std::string& gameMode2, const std::string& bossInfo,
                                             const std::string& endState) {
  StandardModule::PlayerStat::Report("Tutorial Complete", {.counter = "report_user",
                                                           .type = type,
                                                           .type_2 = type2,
                                                           .game_mode = ReportUserTracking(),
                                                           .game_mode_2 = gameMode2,
                                                           .end_state = endState,
                                                           .boss_info = bossInfo});
}

std::string GameController::ReportUserTracking() const { return Rosters("_"); }

std::string GameController::Event_Game_Mode() const {
  std::string text = Rosters("_");
  Log("Level Complete game_mode is set to {}", text);
  if (text.size() > longestGameMode)
    LogError("game_mode length is greater than {} (is len {})! (Gets cut off) - {}", longestGameMode, text.size(),
             text);
  return text;
}

std::string GameController::RosterStats() const {
  std::string text = "_Z";
  if (!UserData::Instance) return text;
  for (const auto& [card, state] : GetMatchupRoster(true)) {
    const float rate = MatchIsCoop(matchType)
                           ? UserData::Instance->GetTowerAvgWaves(card->id, RecordCategory::ThisSeason)
                           : UserData::Instance->GetTowerWinrate(card->id, RecordCategory::ThisSeason);
    text += fmt::format("_{}_{:.0f}", card->id, rate);
  }
  return text;
}

std::string GameController::Event_BossInfo() const {
  constexpr int stages = 3;
  return UserData::Instance ? UserData::Instance->userDataInfo.userRecords.GetBossStatsAsString(stages) : "";
}

std::string GameController::Event_Type() const {
  // An event without a row is reported as "specialevent".
  static const std::map<EventID, std::string> events = {
      {EventID::Feature, "towerfeature"},  {EventID::Mirror, "mirrormatch"},  {EventID::MergeBonus, "mergebonus"},
      {EventID::MoveTowers, "movetowers"}, {EventID::TrapMatch, "trapmatch"}, {EventID::BossBlitz, "bossblitz"},
      {EventID::MultiDeck, "multideck"}};
  const std::string name = LowerCase(std::string(NameOf(matchType)));
  return matchType == MatchType::SpecialEvent ? LookupOr(events, EventID(SpecialEventID), name) : name;
}

// The type of the room is sent as its number in CustomMatchStatus, so that it can be compared with earlier reports.
std::string GameController::Event_Type_2() const {
  return fmt::format("a_{:d}_b_{:d}_c_{:d}", IsBoostedGame(), UserData::isBoostAvailable,
                     int(QvPhotonManager::GetCustomMatchStatus()));
}

std::string GameController::Event_Game_Mode_2() const {
  std::string text = "_F_" + (searchTime ? std::to_string(*searchTime) : "null");
  if (const std::string& recording = CassettePlayer::Instance().CassetteMetadata.uuid; !recording.empty())
    text += "_U_" + recording;
  return text;
}

std::string GameController::Event_Cosmetics() const {
  std::string text = "emotes_";
  if (!UserData::Instance) return text;
  const std::vector<int>& emotes = UserData::Instance->CurrentEmotes();
  const size_t slots = StandardUI::Utils::Constants::DEFAULT_CURRENT_EMOTES().size();
  for (size_t i = 0; i < slots; ++i) text += fmt::format("{}_", i < emotes.size() ? emotes[i] : -1);
  return text + fmt::format("avatar_{}", UserData::Instance->CurrentAvatar());
}
