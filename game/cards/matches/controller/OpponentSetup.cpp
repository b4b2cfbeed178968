// Makes the opponent of a match, and the line-ups of both sides.
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/controller/MatchGuidance.h"
#include "game/cards/matches/lineup/LineUps.h"
#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/matches/recorded/CassettePlayer.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/events/EventID.h"
#include "game/cards/record/events/SpecialEventsDataHandler.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/matches/MatchHistoryFile.h"
#include "game/cards/record/matches/MatchRules.h"
#include "game/cards/record/player/UserData.h"
#include "services/rooms/RoomClient.h"

namespace {

constexpr size_t cardsPerSide = Inventory::numCardsInRoster;

// The event that the player has entered. The id alone isn't enough, since several events may share it.
const SpecialEventInfo* EventOf(int eventID) {
  if (!UserData::Instance) return nullptr;
  return SpecialEventsDataHandler::Instance()->GetEventInfo(
      UserData::Instance->SpecialEventUniqueEventID(EventID(eventID)));
}

// A property that the other player in the room has set with QvPhotonManager::SetPlayerCustomProperties(). Empty if it
// is missing or has the wrong type.
template <class T>
std::optional<T> OtherPlayerProperty(const char* key) {
  const rooms::RoomPlayer* other = QvPhotonManager::OtherPlayer();
  if (!other || !other->properties.contains(key)) return {};
  T value{};
  if (!FromJson(other->properties[key], value).empty()) return {};
  return value;
}

bool EndsWithNumber(const std::string& name) { return !name.empty() && std::isdigit(uint8_t(name.back())); }

// Avoids two opponents in a row with the same avatar, or both with a number at the end of their name. Only the last
// opponent is compared: if more avatars were excluded, new players would mostly meet those of season pass owners.
void CreateDifferentOpponent(OpponentProfile& profile, int arenaId) {
  constexpr int mostAttempts = 60;
  const std::vector<MatchData> last = MatchHistoryFile::Newest(1);
  const auto similar = [&] {
    return !last.empty() && (profile.avatar == last.front().opponentAvatar ||
                             (EndsWithNumber(last.front().opponentName) && EndsWithNumber(profile.nickname)));
  };
  for (int attempt = 0; attempt < mostAttempts; ++attempt) {
    profile.SetProfile(arenaId, false);
    if (!similar()) return;
  }
}

}  // namespace

void GameController::SetMatchup(MatchupList matchup) {
  if (MatchupsLocked) {
    Log("Cannot change locked matchup (likely Cassette trying to change multiplayer towers)");
    return;
  }
  _matchup = std::move(matchup);
}

void GameController::SetUserRoster() {
  if (MatchupsLocked) LogError("Trying to set matchup even though it's already locked and set! (SetUserRoster())");
  if (LineUps::Instance) SetMatchup(LineUps::Instance->GetUserRoster());
}

void GameController::SetDraftEvenMatchup(const MatchupList& draftingEventMatchup) {
  if (MatchupsLocked) {
    LogError("Tried to set Draft matchup after matchups were already set and locked! This is VERY bad.");
    return;
  }
  SetMatchup(draftingEventMatchup);
}

bool GameController::MatchupContainsVipTower(bool isPlayer) const {
  const MatchupList roster = GetMatchupRoster(isPlayer);
  return std::any_of(roster.begin(), roster.end(), [](const auto& entry) { return entry.first->VIPExclusive(); });
}

// "A_id_pull…" for the player, then "B_id_pull…" for the opponent.
std::string GameController::Rosters(const std::string& splitChar) const {
  const auto side = [&](const char* name, bool isPlayer) {
    std::string text = name;
    for (const auto& [card, state] : GetMatchupRoster(isPlayer)) {
      if (card->overall.empty()) continue;
      const size_t level = size_t(state.cardLevel);
      text += fmt::format("_{}_{}", card->id, level < card->overall.size() ? card->overall[level] : 0);
    }
    return text;
  };
  return side("A", true) + splitChar + side("B", false);
}

void GameController::CreateOpponent(MatchType setMatchType) {
  const MatchRules::Cards cards = MatchRules::Of(setMatchType).cards;
  if (cards == MatchRules::Cards::Kept) return;
  // SetOpponentLoadout() generates the cards of the second guided match.
  if (setMatchType != MatchType::Tutorial2) CreateOpponentLoadout(setMatchType, cards == MatchRules::Cards::Made);
  SetOpponentLoadout(setMatchType);
  SetOpponentProfile(setMatchType);
  ThisGuidance().SetOpponentProfile();
}

// `aiFallbackLoadout`: the computer plays the opponent, even if the search was for another player.
void GameController::CreateOpponentLoadout(MatchType setMatchType, bool aiFallbackLoadout) {
  if (!LineUps::Instance) return;
  LineUps& lineUps = *LineUps::Instance;
  const ArenaInfo arena = currentArena.value_or(ArenaInfo());

  if (!aiFallbackLoadout && IsMultiplayerGame()) {
    SetOtherPlayerJoinedMultiplayerRoom(true);
    CassettePlayer::Instance().SetShutdownReason(ShutdownCode::CreateOpponentLoadoutIsMultiplayer);
    CassettePlayer::Instance().SetUse(false);
    if (MatchupsLocked)
      LogError("Multiplayer game is trying to set matchup even though it's already been set and locked!");
    SetMatchup(lineUps.GenerateMatchup(matchType, arena));
    MatchupsLocked = true;
    return;
  }

  if (setMatchType == MatchType::Multiplayer) setMatchType = MatchType::New;
  if (setMatchType == MatchType::MultiplayerCoop) setMatchType = MatchType::Coop;
  if (MatchupsLocked)
    LogError("CreateOpponentLoadout is updating the matchups even though they've already been set and locked!");
  MatchupList newMatchup = lineUps.GenerateMatchup(setMatchType, arena);

  if (setMatchType == MatchType::SpecialEvent) {
    // The event has already chosen the player's cards. The opponent's cards get the event's levels, too; in a mirror
    // match the opponent plays the same five cards.
    MatchupList ownCards = _matchup;
    if (ownCards.size() > cardsPerSide) ownCards.resize(ownCards.size() / 2);  // without the opponent's
    const SpecialEventInfo* event = EventOf(SpecialEventID);
    if (ownCards.size() == cardsPerSide && newMatchup.size() == 2 * cardsPerSide) {
      const bool mirror = EventID(SpecialEventID) == EventID::Mirror;
      for (size_t i = 0; i < cardsPerSide; ++i) {
        auto& [card, state] = newMatchup[cardsPerSide + i];
        if (mirror)
          newMatchup[cardsPerSide + i] = ownCards[i];
        else if (event)
          state.cardLevel = event->GetLevel(card->rarity, card->id);
        newMatchup[i] = ownCards[i];
      }
    }
  }
  SetMatchup(std::move(newMatchup));
  ProjectControl::SetTutorialProfiles(setMatchType == MatchType::Tutorial2, setMatchType == MatchType::CoopTutorial);
}

void GameController::SetOpponentLoadout(MatchType setMatchType) {
  if (!LineUps::Instance) return;
  LineUps& lineUps = *LineUps::Instance;
  if (setMatchType == MatchType::Tutorial2)
    SetMatchup(lineUps.GenerateMatchup(setMatchType, currentArena.value_or(ArenaInfo())));

  if (OpponentProfile* profile = OpponentProfile::Instance.Get(); profile && !IsMultiplayerMatchtype(setMatchType)) {
    if (CassettePlayer::UseAndReady()) {
      profile->critMul = CassettePlayer::Instance().CassetteMetadata.critical_mul;
    } else {
      profile->experienceLevel = lineUps.enemyExpLevel;
      profile->critMul = lineUps.enemyCritMul;
    }
  }
  AiStatSupressor = lineUps.statSuppressor;
}

float GameController::StrengthOfOpponent() const {
  return IsMultiplayerMatchtype(matchType) || matchType == MatchType::SpecialEvent ? 1 : AiStatSupressor;
}

void GameController::SetOpponentProfile(MatchType setMatchType) {
  OpponentProfile* profile = OpponentProfile::Instance.Get();
  if (!profile || setMatchType == MatchType::Rematch) return;
  if (setMatchType == MatchType::Tutorial) {  // templates/cards/match.json describes the opponent
    currentArena = ArenaInfo();
    return;
  }
  if (setMatchType == MatchType::Tutorial2) {
    profile->SetTutorialProfile();
    if (IsPractice()) return;
    // Nobody pays this stake: it only determines the reward of a win.
    currentArena = ArenaInfo{.trophyWin = ProjectControl::TutorialTrophyWin(), .trophyLose = -2, .betAmount = 50};
    return;
  }

  if (!currentArena) currentArena = ArenaInfo();
  CreateDifferentOpponent(*profile, currentArena->id);
  if (LineUps::Instance && LineUps::Instance->enemyExpLevel == 0) profile->CalculateExpLevel(_matchup);
  if (!IsMultiplayerMatchtype(setMatchType)) return;
  if (const auto level = OtherPlayerProperty<int>("ExpLevel"); level && *level != 0) profile->experienceLevel = *level;
  if (const auto critical = OtherPlayerProperty<float>("CritMul"); critical && *critical != 0)
    profile->critMul = *critical;
  if (const auto arena = OtherPlayerProperty<int>("Arena"); arena && *arena > 0)
    profile->arena = Arena::instance ? std::min(*arena, int(Arena::instance->arenas.size()) - 1) : *arena;
  if (const auto vip = OtherPlayerProperty<bool>("isVip")) profile->isVip = *vip;
}
