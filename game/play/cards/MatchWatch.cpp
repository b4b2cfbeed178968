// Checks that the card game shows what was played, from PLAY to the result, and in the match history.
#include <cstdio>

#include "engine/base/Format.h"
#include "engine/sound/SoundSource.h"
#include "game/cards/arenas/CanvasFindingOpponent.h"
#include "game/cards/arenas/history/MatchHistory.h"
#include "game/cards/collection/lineup/StaticRosterDisplay.h"
#include "game/cards/matches/MatchCard.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/matches/streets/HandCard.h"
#include "game/cards/matches/streets/MatchScreen.h"
#include "game/cards/matches/streets/PostGameUIController.h"
#include "game/cards/matches/streets/StreetMatch.h"
#include "game/cards/matches/streets/StreetMusic.h"
#include "game/cards/matches/streets/StreetTile.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestSlotInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/matches/MatchHistoryFile.h"
#include "game/cards/record/player/UserData.h"
#include "game/play/cards/CardWatch.h"
#include "game/play/shared/PlayEyes.h"
#include "game/shared/core/audio/AudioManager.h"
#include "services/rooms/RoomClient.h"

namespace CardWatch {

namespace {

// --- Before a match

void CheckSide(const VersusSide& side, const std::string& name, int avatar, const MatchupList& roster) {
  ExpectWithin("a name before a match", side.nickname, name);
  Expect("a face before a match", NameOfPicture(side.avatar), PictureOfAvatar(avatar));
  for (size_t i = 0; i < std::min(side.cards.size(), roster.size()); ++i)
    Expect("a truck before a match", side.cards[i]->Card() == roster[i].first, true);
}

void CheckVersusScreen(const GameController& game, const OpponentProfile& opponent, const UserData& player) {
  const CanvasFindingOpponent* versus = Find<CanvasFindingOpponent>();
  if (!versus || !IsShown(versus->canvasOpponentFound)) return;
  CheckSide(versus->player, player.Nickname(), player.CurrentAvatar(), game.GetMatchupRoster(/*isPlayer*/ true));
  CheckSide(versus->opponent, opponent.nickname, opponent.avatar, game.GetMatchupRoster(/*isPlayer*/ false));
  ExpectWithin("the other's trophies", versus->opponent.trophies, Format("{0:N0}", opponent.trophies));
  if (!game.currentArena || !IsShown(versus->prize)) return;
  Expect("the arena of a match", versus->arenaName->Words(), game.currentArena->Name());
  ExpectWithin("the prize of a match", versus->prizeAmount,
               Format("{0:N0}", Arena::Prize(game.currentArena->betAmount)));
}

// --- The match

// The match as one player sees it. Each field is calculated from those above it.
struct MatchView {
  const MatchScreen& screen;
  const StreetMatch& match = *screen.Match();
  // The player's own side, 0 or 1.
  size_t me = GameController::IsPlayerHost() ? 0 : 1;
  bool coop = match.GetKind() == StreetMatch::Kind::Together;
  // The number of finished streets, without one that is still counting up.
  int settled = std::max(match.StreetIndex() - (screen.CanSend() || screen.Over() ? 0 : 1), 0);
  // The first street that the screen shows. Only co-op matches go on with five more streets after the first five.
  int roundStart = coop ? match.StreetIndex() / StreetMatch::size * StreetMatch::size : 0;
};

void CheckLineUps(const MatchView& view, const GameController& game) {
  const MatchScreen& screen = view.screen;
  for (size_t i = 0; i < screen.hand.size(); ++i) {
    const MatchCard& card = *screen.hand[i]->card;
    const StreetMatch::Truck& truck = view.match.Trucks(int(view.me))[i];
    const StreetMatch::Truck& other = view.match.Trucks(int(1 - view.me))[i];
    if (!card.Card()) continue;
    if (game.matchType != MatchType::SpecialEvent)  // special events lend the trucks
      Expect("what the player's trucks draw", std::to_string(truck.pull - view.match.TasteOf(truck.kind)),
             std::to_string(card.Card()->CurrentOverall()));
    if (const services::rooms::RoomPlayer* roomPlayer = QvPhotonManager::ThisPlayer())
      Expect("which of the player's trucks the opponent sees", roomPlayer->properties.value(card.Card()->type, -1),
             card.Card()->id);
    if (truck.sent) Expect("whether a truck has gone", screen.hand[i]->Sent(), true);
    if (!screen.CanSend()) continue;
    Expect("which of the player's trucks have gone", screen.hand[i]->group->alpha < 1, truck.sent);
    Expect("the number of the player's truck", card.pull->Words(), std::to_string(truck.pull), atOnce);
    Expect("the number of the other's truck", screen.theirCards[i]->pull->Words(), std::to_string(other.pull), atOnce);
    if (!view.coop)
      Expect("which of the other's trucks have gone", screen.theirCards[i]->Get<Group>()->alpha < 1, other.sent);
  }
}

void CheckStreets(const MatchView& view) {
  for (int i = view.roundStart; i < view.settled; ++i) {
    const StreetTile& tile = *view.screen.tiles[i - view.roundStart];
    const StreetMatch::Street& street = view.match.Streets()[i];
    for (const size_t side : {view.me, 1 - view.me}) {
      const bool mine = side == view.me;
      const StreetTile::Side& shown = mine ? tile.mine : tile.theirs;
      const int sent = street.picks[side];
      const PlayerInfoStatic* card = sent < 0 ? nullptr : view.match.Trucks(int(side))[sent].card;
      if (card)
        Expect(mine ? "the player's truck in a street" : "the other truck in a street", NameOfPicture(shown.truck),
               card->Picture());
      Expect("whose truck stays in a street", Colour(shown.truck->colour).a > 0.5f,
             view.coop || street.winner == int(side));
      const int applause = street.applause[side];
      Expect("what a truck has drawn", shown.score->Words(),
             std::to_string(street.numbers[side] - applause) + (applause > 0 ? " <sprite=applause>" : ""));
      Expect("whether a number is left in a street", IsShown(shown.plate), false);
      Expect("whether applause is left in a street", IsShown(shown.applause), false);
    }
  }
  const int contested = view.coop ? 0 : view.settled;  // in co-op, nobody wins a street
  for (int i = 0; i < contested; ++i) {
    const StreetTile& tile = *view.screen.tiles[i];
    const int winner = view.match.Streets()[i].winner;
    StreetState state = winner < 0 ? StreetState::Nobody : StreetState::Theirs;
    if (winner == int(view.me)) state = StreetState::Mine;
    Expect("whose street it is", tile.face->colour.value == tile.looks.at(state).colour.value, true);
  }
  for (size_t kind = 0; kind < view.screen.tasteChips.size(); ++kind)
    Expect("the taste of the day", view.screen.tasteChips[kind]->Words(),
           fmt::format("+{}", view.match.TasteOf(int(kind))));
  if (view.coop || !view.screen.CanSend()) return;  // after a tie, the guests are still moving
  for (int i = view.match.StreetIndex(); i < StreetMatch::size; ++i) {
    const StreetTile& tile = *view.screen.tiles[i];
    const int guests = view.match.Streets()[i].worth;
    Expect("the guests of a street", std::atoi(tile.worthText->Words().c_str()), guests);
    Expect("who waits in a street", int(std::ranges::count_if(tile.crowd->Children(), &SceneObject::ActiveSelf)),
           guests);
  }
}

// Checks what is shown around the streets.
void CheckTable(const MatchView& view, const OpponentProfile& opponent) {
  const MatchScreen& screen = view.screen;
  ExpectWithin("whom the player plays", screen.opponentName, opponent.nickname);
  Expect("the face of whom the player plays", NameOfPicture(screen.opponentAvatar), PictureOfAvatar(opponent.avatar));
  ExpectWithin("the other's trophies in a match", screen.opponentTrophies, Format("{0:N0}", opponent.trophies));
  if (screen.Over()) return;
  constexpr float explanationTime = 4;  // seconds
  Expect("whether the player is asked for a truck", IsShown(screen.hint), screen.CanSend(), explanationTime);
  if (!screen.CanSend()) return;
  Expect("whether the taste still covers the streets", IsShown(screen.tasteBanner), false);
  for (const size_t side : {view.me, 1 - view.me}) {
    const bool mine = side == view.me, leads = view.match.GuestsWon(int(side)) > view.match.GuestsWon(int(1 - side));
    const SceneObject* plate = (mine ? screen.myCrowds : screen.theirCrowds)->object->Parent();
    if (!view.coop)
      Expect(mine ? "whether the player leads" : "whether the other leads",
             plate->Get<Image>()->colour.value == screen.tiles.front()->ColourOf(mine ? 1 : -1).value, leads);
  }
  if (!view.coop) return;
  Expect("the streets that are fed", std::atoi(screen.myCrowds->Words().c_str()), view.match.FedStreets());
  Expect("the streets that stay hungry", std::atoi(screen.theirCrowds->Words().c_str()), view.match.HungryStreets());
}

// While a street is counting up, or waiting for the opponent's truck, the next instrument may or may not have started.
void CheckBand(const MatchView& view) {
  const AudioManager* audio = AudioManager::instance.Get();
  const bool silent = view.screen.Over() || (audio && audio->MuteMusic());
  if (!view.screen.CanSend() && !silent) return;
  const auto plays =
      std::ranges::count_if(view.screen.music->instruments, [](const auto& one) { return PlayEyes::CanHear(*one); });
  Expect("how many play in the band", int(plays), silent ? 0 : view.match.StreetIndex() % StreetMatch::size + 1);
}

void CheckClock(const MatchView& view) {
  static std::string before;
  if (view.screen.CanSend() && IsShown(view.screen.clock))
    Expect("whether the clock runs", view.screen.clockText->Words() != before, true);
  before = view.screen.clockText->Words();
}

// Whether this sound from audio_manager.json is playing. Throws if it doesn't exist, since it would never be heard.
bool IsHeard(const char* name) {
  const AudioFile* sound = AudioManager::instance->Find(name);
  if (!sound || !sound->audioClip) throw std::runtime_error(fmt::format("there is no sound {}", name));
  return Sound::CountPlaying(sound->audioClip->path) > 0;
}

// The sound of the opposite outcome must not be playing.
void ExpectSound(const std::string& what, bool good, const char* won, const char* lost) {
  Expect("whether the player hears the opposite of how " + what + " went", IsHeard(good ? lost : won), false, 0);
}

void CheckSounds(const MatchView& view) {
  if (!AudioManager::instance) return;
  if (view.screen.CanSend() && view.match.StreetIndex() > 0) {
    const StreetMatch::Street& last = view.match.Streets()[view.match.StreetIndex() - 1];
    ExpectSound("a street", last.winner == int(view.me) || last.fed, "Match_StreetWon", "Match_StreetLost");
  }
  if (view.screen.Over() && view.match.Over())
    ExpectSound("the match", view.coop || view.match.Winner() == int(view.me), "Match_Won", "Match_Lost");
}

// Whether a text like "Street 4 decided it, 81 to 54." gives the opponent the higher number. Also true without numbers.
bool SaysOpponentHadMore(const std::string& words) {
  int more = 0, fewer = 0;
  const size_t numbers = words.find(", ");
  return numbers == std::string::npos || std::sscanf(&words[numbers], ", %d to %d", &more, &fewer) < 2 || more > fewer;
}

void CheckResult(const MatchView& view, const GameController& game, const OpponentProfile& opponent) {
  const PostGameUIController& result = *view.screen.result;
  const bool won = view.match.Winner() == int(view.me);
  if (IsShown(result.currencyGrantContainer))
    Expect("the coins of a match", result.currencyGranted->Words(), fmt::format("+{}", game.currencyGrant), atOnce);
  if (IsShown(result.chestRewardSlot) && game.latestGrantedChest)
    Expect("the chest of a match", NameOfPicture(result.chestImage),
           Chests::GetChestSprite(ChestType(game.latestGrantedChest->chestId)), atOnce);
  if (IsShown(result.canvasTogether))
    ExpectWithin("the streets fed together", result.fedStreets, std::to_string(view.match.FedStreets()), atOnce);
  if (!IsShown(result.canvasMultiplayer) || !view.match.Over()) return;
  Expect("whether the player has lost", IsShown(result.canvasMultiplayerLose), !won, atOnce);
  if (!won)
    Expect("whether the reason is that the other had more", SaysOpponentHadMore(result.lostTip->Words()), true, atOnce);
  for (const Ref<SceneObject>& one : result.party) Expect("whether a win is celebrated", IsShown(one), won, atOnce);
  if (IsShown(result.opponentPlusMinus))
    Expect("whether the opponent loses only what they have",
           std::atoi(result.opponentPlusMinus->Words().c_str()) >= -opponent.trophies, true, atOnce);
  ExpectWithin("whom the player has played", result.theirName, opponent.nickname, atOnce);
  Expect("the face of whom the player has played", NameOfPicture(result.theirAvatar), PictureOfAvatar(opponent.avatar),
         atOnce);
  Expect("the player's own face", NameOfPicture(result.myAvatar), PictureOfAvatar(UserData::Instance->CurrentAvatar()),
         atOnce);
  for (const Ref<Text>* number : {&view.screen.myCrowds, &result.myCrowds})
    Expect("the guests the player has won", std::atoi((*number)->Words().c_str()), view.match.GuestsWon(int(view.me)),
           atOnce);
  for (const Ref<Text>* number : {&view.screen.theirCrowds, &result.theirCrowds})
    Expect("the guests the other has won", std::atoi((*number)->Words().c_str()),
           view.match.GuestsWon(int(1 - view.me)), atOnce);
}

// --- Afterwards

void CheckLevels(const DisplayedMatch::Side& side, int trophies, const std::vector<int>& levels) {
  ExpectWithin("whose trophies stand in the history", side.trophies, Format("{0:N0}", trophies), atOnce);
  for (size_t i = 0; i < std::min(side.cardLevels.size(), levels.size()); ++i)
    Expect("the levels in the history", side.cardLevels[i]->Words(), std::to_string(levels[i]), atOnce);
}

void CheckHistory() {
  const MatchHistory* history = Find<MatchHistory>();
  if (!history) return;
  const std::vector<DisplayedMatch*> rows = history->matchContainer->AllInChildren<DisplayedMatch>();
  const std::vector<MatchData> matches = MatchHistoryFile::Newest(MatchHistory::DISPLAYED_MATCHES);
  Expect("the matches in the history", int(rows.size()), int(matches.size()), atOnce);
  Expect("whether the history says that it is empty", IsShown(history->noMatches), matches.empty(), atOnce);
  for (size_t i = 0; i < std::min(rows.size(), matches.size()); ++i) {
    ExpectTrucks("the player's trucks in the history", *rows[i]->player.roster, matches[i].playerTowerIDs);
    ExpectTrucks("the other's trucks in the history", *rows[i]->opponent.roster, matches[i].opponentTowerIDs);
    ExpectWithin("an opponent in the history", rows[i]->OpponentName, matches[i].opponentName, atOnce);
    CheckLevels(rows[i]->player, matches[i].playerTrophies, matches[i].playerTowerLevels);
    CheckLevels(rows[i]->opponent, matches[i].opponentTrophies, matches[i].opponentTowerLevels);
    if (GameController::MatchIsCoop(MatchType(matches[i].type))) continue;
    Expect("whether a match was won", rows[i]->VictoryObject->ActiveSelf(),
           MatchResult(matches[i].result) == MatchResult::Win, atOnce);
    Expect("whether a match was lost", rows[i]->DefeatObject->ActiveSelf(),
           MatchResult(matches[i].result) == MatchResult::Lose, atOnce);
    ExpectWithin("the trophies of a match", rows[i]->TrophyDiff, std::to_string(matches[i].trophyDiff), atOnce);
  }
}

}  // namespace

void CheckMatches() {
  CheckHistory();
  const GameController* game = GameController::Instance.Get();
  const OpponentProfile* opponent = OpponentProfile::Instance.Get();
  if (!game || !opponent) return;
  CheckVersusScreen(*game, *opponent, *UserData::Instance);
  const MatchScreen* screen = Find<MatchScreen>();
  if (!screen || !screen->Match()) return;
  const MatchView view{*screen};
  if (GameController::IsInCustomMatch())
    Expect("the player's wins in a row, in a duel for fun", UserData::Instance->WinStreak(), game->pregameWinStreak);
  CheckTable(view, *opponent);
  CheckLineUps(view, *game);
  CheckStreets(view);
  CheckBand(view);
  CheckClock(view);
  CheckSounds(view);
  CheckResult(view, *game, *opponent);
}

}  // namespace CardWatch
