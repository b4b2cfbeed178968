#include "game/cards/matches/controller/GameController.h"

#include "game/cards/matches/controller/LosingStreak.h"
#include "game/cards/matches/controller/MatchGuidance.h"
#include "game/cards/matches/lineup/LineUps.h"
#include "game/cards/matches/streets/MatchScreen.h"
#include "game/cards/matches/streets/StreetMatch.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/online/RoomSyncListener.h"
#include "game/cards/record/matches/BoostedModes.h"
#include "game/cards/record/matches/MatchRules.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/SceneChange.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/startup/QvGameManager.h"
#include "services/rooms/RoomClient.h"

REGISTER(GameController)

namespace {

const rooms::RoomClient::CurrentRoom* PresentRoom() {
  return QvPhotonManager::Instance ? QvPhotonManager::Instance->Rooms().Room() : nullptr;
}

bool RoomIsCustom() {
  const auto* room = PresentRoom();
  return room && room->properties.value(QvPhotonManager::ArenaKey, Json()) == QvPhotonManager::CustomMatchArenaKey;
}

}  // namespace

const MatchFacts& ThisMatch() {
  static const MatchFacts none;
  return GameController::Instance ? *GameController::Instance : none;
}

void GameController::OnCreate() {
  if (!Instance) {
    Instance = this;
    MatchEnded.Add(this, &GameController::OnMatchEnded);
    MatchEnded.Add(this, &LosingStreak::Remember);
    return;
  }
  if (Instance == this) return;
  LogWarning("Cannot recreate GameController - It already exists");
  Destroy(object);
}

// Quitting during an event match counts as a loss. In all other matches, the cost of a loss was deducted at the start.
void GameController::OnQuit() {
  if (Instance != this || !underWay) return;
  if (MatchScreen* match = Find<MatchScreen>()) match->SettleNow();
  if (underWay && matchType == MatchType::SpecialEvent)
    GameOverEconomyGrant(MatchResult::Lose, /*bonusCoinGrant*/ 0, /*arena*/ -1);
}

bool GameController::MatchIsPvP(MatchType match) { return MatchRules::Of(match).ranked; }
bool GameController::MatchIsCoop(MatchType match) { return MatchRules::Of(match).coop; }
bool GameController::IsMultiplayerMatchtype(MatchType match) { return MatchRules::Of(match).online; }
bool GameController::IsTutorialMatchtype(MatchType match) { return MatchRules::Of(match).guided; }

bool GameController::IsMultiplayerGame() { return Instance && IsMultiplayerMatchtype(Instance->matchType); }
bool GameController::IsCoopGame() { return Instance && MatchIsCoop(Instance->matchType); }
bool GameController::IsPVPGame() { return Instance && MatchIsPvP(Instance->matchType); }
bool GameController::IsTutorialGame() { return Instance && IsTutorialMatchtype(Instance->matchType); }
bool GameController::IsBoostedGame() { return Instance && Instance->boosted; }
bool GameController::IsTutorialGameOrTutorialCassette() {
  return ThisGuidance().RecordingFromQueue() || IsTutorialGame();
}

bool GameController::IsMasterClient() {
  return !IsMultiplayerGame() || !QvPhotonManager::Instance || QvPhotonManager::Instance->Rooms().IsMaster();
}
void GameController::SetIsPlayerHost(bool value) {
  _isPlayerHost = value;
  _isPlayerHostSet = true;
}
void GameController::ResetHostState() {
  _isPlayerHost = true;
  _isPlayerHostSet = false;
}
bool GameController::IsInCustomMatch() {
  if (!Instance || Scene::Named("StandardMenu")) return RoomIsCustom();
  return Instance->custom;  // the room of this match may be closed by now
}

void GameController::SetMatchType(MatchType currentMatchType, int eventID) {
  if (currentMatchType == MatchType::SpecialEvent && eventID == -1) {
    LogError("Need Special event's event ID.");
    return;
  }
  if (IsPractice()) currentArena.reset();  // the new match is not practice
  // These may be left over from a match that never started.
  MatchupsLocked = false;
  tasteShown = false;
  searchTime.reset();
  matchType = currentMatchType;
  SpecialEventID = eventID;
  matchSeed = Random::Next();
}

uint64_t GameController::MatchSeed() const {
  const auto* room = PresentRoom();
  if (!IsMultiplayerMatchtype(matchType) || !room) return matchSeed;
  uint64_t hash = 14695981039346656037u;  // FNV-1a, which is the same on all machines
  for (char c : room->name) hash = (hash ^ uint8_t(c)) * 1099511628211u;
  return hash;
}

int GameController::TasteOf(const std::string& kind) const {
  return StreetMatch::Taste(MatchSeed())[StreetMatch::KindOf(kind)];
}

void GameController::SetEventOverrides(float critOverride, int resourceOverride) {
  eventCriticalDamage = critOverride;
  eventStartingResources = resourceOverride;
}

void GameController::StartGame(const std::string& scene) {
  if (QvGameManager* manager = QvGameManager::IfAvailable()) manager->StopConnectionPings();

  if (IsMultiplayerGame() && RoomSyncListener::Instance) {
    const Action<> whenReady(this, [this, scene] { Begin(scene); });
    const Action<> whenFailed(this, &GameController::GiveUpStart);
    Run(RoomSyncListener::Instance->SyncRoomInformation(whenReady, whenFailed));
    return;
  }
  QvPhotonManager::LeaveRoom();
  SetIsPlayerHost(true);
  Begin(scene);
}

void GameController::GiveUpStart() {
  QvPhotonManager::LeaveRoom();
  Scene::Load("StandardMenu");
}

void GameController::Begin(const std::string& scene) {
  Log("Is Player Host? {}", _isPlayerHost);
  underWay = true;
  custom = RoomIsCustom();
  const int stake = currentArena ? currentArena->betAmount : 0;  // reported even if nothing is paid
  const MatchRules::Entry entry = MatchRules::Of(matchType).entry;
  UserData* user = UserData::Instance.Get();
  if (entry == MatchRules::Entry::PlayTogether && !IsPractice()) PlayerPrefsHandler::Instance()->DeductCoopTurnCount();
  if (entry == MatchRules::Entry::Coins && user && stake > 0)
    user->SetFreemiumCurrency(user->FreemiumCurrency() - stake);
  GameStartDeductTrophies(matchType);

  matchSeed = MatchSeed();  // stored, since the room may be closed later
  // PLAY starts a match of type New, or of type Multiplayer if it has found a real player. Its boost applies to both.
  const bool foundByPlay = matchType == MatchType::Multiplayer && !custom;
  boosted = BoostedModes::GetMatchTypeIsBoosted(foundByPlay ? MatchType::New : matchType);
  guestsWon = streetsFed = 0;
  ThisGuidance().GameStartDequeue();
  StandardModule::PlayerStat::Report("Search", {.counter = "currency_grant",
                                                .type = "game_start",
                                                .game_mode = fmt::format("{}_0_{}_0_0", -stake, gameStartTrophyDeduct),
                                                .price = float(user ? user->Arena() : 0)});
  if (user && matchType == MatchType::SpecialEvent) user->OnSpecialEventGameStart(EventID(SpecialEventID));
  FadeToNewScene(scene, {0, 0, 0, 1}, 2);
}
