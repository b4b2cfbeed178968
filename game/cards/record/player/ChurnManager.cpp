#include "game/cards/record/player/ChurnManager.h"

#include "engine/base/Format.h"
#include "engine/base/Task.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(ChurnManager)

struct ChurnManager::ChurnList {
  std::vector<ChurnData> churnData;
};
FIELDS(ChurnManager::ChurnList, churnData)

namespace {

ChurnTracker& Tracker() { return UserData::Instance->ChurnTracker(); }

bool ValidTimeframe(const ChurnData& rule) {
  const int64_t now = GameClock::UtcNowTicks();
  return !rule.timeRestricted || (rule.startTime <= now && now <= rule.endTime);
}

// The name is not case-sensitive. An unknown one means FireChurn.
ChurnStartCase StartCaseOf(const ChurnData& rule) {
  return ParseAnyCase<ChurnStartCase>(rule.startCase).value_or(ChurnStartCase::FireChurn);
}

// Logs misspelt words. Otherwise, nobody would notice that they do nothing or start the rule for the wrong players.
void LogRuleErrors(const ChurnData& rule) {
  const auto check = [&](bool known, const std::string& word) {
    if (!known) LogError("[ChurnManager] Rule {} has the unknown word \"{}\"", rule.id, word);
  };
  check(ParseAnyCase<ChurnStartCase>(rule.startCase).has_value(), rule.startCase);
  for (const std::string& word : rule.endCases) check(Parse<ChurnEndCase>(word).has_value(), word);
  for (const std::string& word : rule.cardOrigins) check(Parse<ChestOrigin>(word).has_value(), word);
  for (const std::string& word : rule.cardRarities) check(Contains(cardRarities, word), word);
  if (rule.dailyDealChurn && !IsOneOf(StartCaseOf(rule), {ChurnStartCase::FireChurn, ChurnStartCase::FireChurnPayer}))
    LogError("[ChurnManager] Rule {} changes no deals: there are none for {}", rule.id, rule.startCase);
}

bool StartCaseMet(const ChurnData& rule) {
  const int season = UserData::Instance->userDataInfo.currentBattlePassSeason;
  switch (StartCaseOf(rule)) {
    case ChurnStartCase::FireChurn:
      return Remote().FireChurn > 0;
    case ChurnStartCase::FireChurnPayer:
      return Remote().FireChurnPayer > 0;
    case ChurnStartCase::AlwaysStart:
      return true;
    case ChurnStartCase::NewUser:
      return season == 0;
    case ChurnStartCase::ReturningUser:
      return season >= 1 &&
             season <= ProjectControl::GetCurrentSeasonOffset() - ChurnManager::RETURNING_USER_SEASON_COUNT;
  }
  return false;
}

// Checks the remaining time itself, because rules that have ended stay in the list until the save data is loaded again.
bool IsRunning(const ActiveChurn& churn) { return churn.time.Left() > 0; }

bool IsActiveOrCoolingDown(const ChurnTracker& tracker, int id) {
  return std::ranges::any_of(tracker.activeChurns, [&](const ActiveChurn& churn) { return churn.data.id == id; }) ||
         std::ranges::any_of(tracker.churnCooldowns, [&](const ChurnCooldown& churn) { return churn.id == id; });
}

std::vector<int> EndCaseCounts(const ChurnData& rule) {
  std::vector<int> counts = rule.endCaseCount;
  counts.resize(rule.endCases.size(), 1);
  return counts;
}

// Counts one occurrence of an end case. Returns whether that ends the rule.
bool EndCaseMet(ActiveChurn& churn, std::string_view endCase) {
  if (!churn.activeEndCaseCount) churn.activeEndCaseCount = EndCaseCounts(churn.data);
  std::vector<int>& remaining = *churn.activeEndCaseCount;
  for (size_t i = 0; i < churn.data.endCases.size(); ++i) {
    if (churn.data.endCases[i] != endCase) continue;
    if (i >= remaining.size() || --remaining[i] < 1) return true;  // a missing count means 1
  }
  return false;
}

void ReportChurn(const ChurnData& rule, const char* type, const std::string& endCase, int days) {
  const ChurnStartCase start = StartCaseOf(rule);
  const auto flags = [](bool first, bool second) { return fmt::format("{}_{}", int(first), int(second)); };
  CardReport::Send("Achievement",
                   {.counter = "churn",
                    .type = type,
                    .type_2 = flags(start == ChurnStartCase::FireChurn, start == ChurnStartCase::FireChurnPayer),
                    .game_mode = flags(rule.dailyDealChurn, rule.newCardChurn),
                    .game_mode_2 = endCase,
                    .end_state = std::to_string(days),
                    .boss_info = std::to_string(rule.id)});
}

}  // namespace

void ChurnManager::Preload() {
  AssetManager* assets = AssetManager::IfAvailable();
  const auto text = assets ? assets->LoadChurnData() : std::nullopt;
  if (!text || text->empty()) return Log("Empty content in Churndata Json.");
  const auto reading = Task<ChurnList>::Run([text = *text] {
    ChurnList list;
    FromText(text, "ChurnData", list);
    return list;
  });
  if (QvGameManager* game = QvGameManager::IfAvailable()) game->WaitFor([reading] { return reading.Done(); });
  reading.Then([self = Ref(this)](const Task<ChurnList>& read) {
    if (!read.Succeeded()) return LogError("[ChurnManager] {}", read.Error());
    if (!self) return;
    self->churnList = std::make_shared<const ChurnList>(read.Value());
    for (const ChurnData& rule : self->churnList->churnData) LogRuleErrors(rule);
    if (UserData::FinishedLoading()) Init();
  });
}

void ChurnManager::Init() {
  ChurnManager* self = Instance();
  if (!self || !self->churnList || !UserData::FinishedLoading()) return;
  self->FindRulesToStart();  // must come first, so that a rule that has just ended doesn't start again at once
  self->CheckActiveChurns();
  self->initialized = true;
}

void ChurnManager::FindRulesToStart() {
  churnsToStart.clear();
  const int trophies = UserData::Instance->TotalTrophies();
  for (const ChurnData& rule : churnList->churnData)
    if (rule.enabled && !IsActiveOrCoolingDown(Tracker(), rule.id) &&
        (!rule.experimentChurn || Remote().churnTest == rule.experimentValue) && ValidTimeframe(rule) &&
        rule.minTrophies <= trophies && trophies <= rule.maxTrophies && StartCaseMet(rule))
      churnsToStart.push_back(rule);
}

void ChurnManager::CheckActiveChurns() {
  const auto hasEnded = [](auto& entry) {
    entry.time.UpdateTimeRemaining();
    return entry.time.timeRemaining <= 0;
  };
  std::erase_if(Tracker().activeChurns, hasEnded);
  std::erase_if(Tracker().churnCooldowns, hasEnded);
}

void ChurnManager::OnUpdate() {
  if (!initialized || churnsToStart.empty() || !UserData::FinishedLoading()) return;
  StartChurn(churnsToStart.front());
  churnsToStart.pop_front();
}

void ChurnManager::StartChurn(const ChurnData& rule) {
  Tracker().activeChurns.push_back({rule, QuestTime(float(rule.churnDays) * SECONDS_PER_DAY), EndCaseCounts(rule)});
  ReportChurn(rule, "churn_active", "", rule.churnDays);
}

bool ChurnManager::IsActive() {
  const ChurnManager* self = IfAvailable();
  return self && self->initialized && UserData::FinishedLoading() && !Tracker().activeChurns.empty();
}

bool ChurnManager::AnyDealFor(ChurnStartCase startCase) {
  return IsActive() && std::ranges::any_of(Tracker().activeChurns, [&](const ActiveChurn& churn) {
           return IsRunning(churn) && churn.data.dailyDealChurn && StartCaseOf(churn.data) == startCase;
         });
}

bool ChurnManager::GrantUnownedCard(ChestOrigin origin, const std::string& rarity) {
  return IsActive() && std::ranges::any_of(Tracker().activeChurns, [&](const ActiveChurn& churn) {
           const std::vector<std::string>& origins = churn.data.cardOrigins;
           return IsRunning(churn) &&
                  (Contains(origins, NameOf(origin)) || Contains(origins, NameOf(ChestOrigin::Any))) &&
                  Contains(churn.data.cardRarities, rarity);
         });
}

// Counts the end case for each active rule, the latest first, until that ends one of them.
void ChurnManager::CheckChurnEndCases(ChurnEndCase endCase) {
  if (!IsActive()) return;
  const std::string name(NameOf(endCase));
  std::vector<ActiveChurn>& active = Tracker().activeChurns;
  const auto countAndCheck = [&](ActiveChurn& churn) { return EndCaseMet(churn, name); };
  const auto ended = std::find_if(active.rbegin(), active.rend(), countAndCheck);
  if (ended == active.rend()) return;
  const ChurnData rule = ended->data;
  active.erase(std::next(ended).base());
  Tracker().churnCooldowns.push_back({rule.id, QuestTime(float(rule.cooldownDays) * SECONDS_PER_DAY)});
  ReportChurn(rule, "churn_end", name, rule.cooldownDays);
}
