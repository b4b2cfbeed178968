#pragma once
#include "game/cards/matches/streets/HandCard.h"
#include "game/cards/matches/streets/StreetOpponent.h"
#include "game/cards/matches/streets/StreetTile.h"
#include "game/cards/record/matches/MatchType.h"
#include "game/shared/core/TimeHold.h"

class EmoteDisplayManager;
class GameController;
class GenericPopup;
class PostGameUIController;
class StreetMusic;

// The screen of a match, whose rules are in StreetMatch. It lets both sides send their trucks, shows who wins each
// street, and passes the result on to GameController, which took the stake when the match began. A tap skips whatever
// is only being shown. Online, each player watches at their own pace: the next street is played once both have sent a
// truck.
class MatchScreen : public Component {
 public:
  // Seconds
  float tasteLasts = 1.7f;     // how long today's taste is shown, before it is added to the cards
  float streetLasts = 15;      // time to choose a truck; well below `maxSilence` in StreetWire.cpp
  float rollIn = 0.4f;         // as long as its sound: see RollIn() in tools/sounds/Match.cpp
  float applause = 0.3f;       // how long the applause lasts
  float verdict = 0.25f;       // pause before the guests run to the winner
  float guestsArrived = 0.1f;  // pause after they have arrived

  Ref<Image> opponentAvatar;
  Ref<Text> opponentName, opponentTrophies, myCaption, theirCaption;
  Ref<Text> myCrowds, theirCrowds, clockText, hint;
  Ref<SceneObject> clock, leaveButton, tasteBanner, hintPlate;
  Ref<Control> board;                 // receives the taps that skip what is being shown
  Ref<Rect> tastePlace;               // where the taste stays for the rest of the match
  std::vector<Ref<Text>> tasteWords;  // names of the types; only shown at the beginning
  std::vector<Ref<Text>> tasteChips;  // taste bonus for each type
  std::vector<Ref<HandCard>> hand;
  std::vector<Ref<MatchCard>> theirCards;
  std::vector<Ref<StreetTile>> tiles;
  Ref<GenericPopup> question;
  Ref<EmoteDisplayManager> emotes;
  Ref<StreetMusic> music;
  Ref<PostGameUIController> result;

  // The match that GameController has set up, without its screen, and how a computer opponent plays in it.
  static StreetMatch NewMatch(const GameController& game);
  static StreetComputer::Manner OpponentManner(const GameController& game);
  static void RememberOrder(const StreetMatch& match, int side);  // opponents learn the player's habits from it

  void Leave();  // asks for confirmation first
  const StreetMatch* Match() const { return match.get(); }
  bool Over() const { return over; }
  bool CanSend() const { return open && !myPick; }
  void Send(int truck);  // between two streets, queues it for the next one
  void Hurry() { hurried = true; }
  void SettleNow();  // for when the game is closed: a decided match counts, and in co-op the fed streets do

  void OnStart() override;
  void OnUpdate() override;
  void OnLateUpdate() override;
  MEMBERS(MatchScreen, Component, tasteLasts, streetLasts, rollIn, applause, verdict, guestsArrived, opponentAvatar,
          opponentName, opponentTrophies, myCaption, theirCaption, myCrowds, theirCrowds, clockText, hint, hintPlate,
          clock, leaveButton, tasteBanner, board, tastePlace, tasteWords, tasteChips, hand, theirCards, tiles, question,
          emotes, music, result, Leave, Send, Hurry)

 private:
  static constexpr float streetsHeight = 34;  // canvas units above the centre of the screen
  static constexpr float hardestShake = 26;   // canvas units
  void Prepare();
  void ShowOpponent();
  void ShowStreets();
  void PlaceStreets();
  void ShowCrowds();
  void ShowLead(const Ref<Text>& caption, const Ref<Text>& guests, int who, bool leads);
  void ShowBeats();
  void AnimateScores();
  void Hop();
  void ShowClock();
  void PauseWhileAway();
  void ShowHint();
  std::string CoopHint() const;
  int AutomaticTruck() const { return match->Weakest(me); }  // sent automatically if the time runs out
  Routine Play();
  Routine ShowTaste();
  void PlaceTaste();
  int TasteRank(int kind) const;
  Routine ShowSorting();
  // Whether the streets come in an order that is new to a newcomer: in the first two matches they have 1, 2, 3, 4 and 5
  // guests.
  bool IsOrderNew() const;
  Routine MixStreets();
  void SortByPull(float seconds);
  Routine WaitUnlessHurried(float seconds);  // ends early if the player taps
  Routine Reveal(Ref<StreetTile> tile, StreetMatch::Street played, bool showdown);
  Routine Collide(Ref<StreetTile> tile, StreetMatch::PerSide pulls, bool showdown);
  Routine Declare(Ref<StreetTile> tile, StreetMatch::Street played);
  bool LastTruck() const;   // of the round, so there is nothing to choose
  bool IsShowdown() const;  // the last trucks decide the match, and are almost equally strong
  Routine PlayStreet();
  void OpenStreet(bool showdown);
  void FinishEarly(StreetOpponent::End end);
  void QueueTruck(std::optional<int> truck);
  void ShowTheirTruck(StreetTile& tile, int truck);
  MatchResult Outcome() const;  // once it is decided
  void Finish(MatchResult outcome);
  void ShowResult(MatchResult outcome);
  void GoHome();
  StreetTile& TileOf(int street) { return *tiles[size_t(street) % tiles.size()]; }
  std::shared_ptr<Texture> TruckPicture(int side, int truck) const;
  int Other() const { return 1 - me; }
  bool IsCoop() const { return match->GetKind() == StreetMatch::Kind::Together; }
  StreetMatch::PerSide AsSeen(const StreetMatch::PerSide& bySide) const;  // mine first

  std::unique_ptr<StreetMatch> match;
  std::unique_ptr<StreetOpponent> opponent;
  int me = 0;         // the player's side
  bool open = false;  // whether the current street accepts trucks
  bool over = false;
  double deadline = 0;   // game time at which the player's truck is sent automatically
  double hopsFrom = 0;   // game time from which the trucks hop to attract attention
  bool tooLate = false;  // a truck was sent automatically
  bool hurried = false;  // the player has tapped to skip what is being shown
  int lastTick = 0;      // seconds left at the last tick of the clock; 0 before the first one
  Tint clockColour;      // while there is enough time
  std::optional<int> myPick, theirPick;
  int shownMine = 0;    // the player's guests that have already arrived
  int shownTheirs = 0;  // the opponent's guests that have already arrived
  // Game time at which the last guest arrived. A tap makes all of them arrive at once, with a single sound.
  double lastArrival = 0;
  float myJump = 0;     // how much the player's score is still enlarged after a guest has arrived, 1 to 0
  float theirJump = 0;  // the same for the opponent's score
  float mixed = 1;      // progress of the streets from the order of the first matches to the new one, 0 to 1
  float shake = 0;      // of the streets when a truck is hit, in canvas units
  TimeHold whileAway;
};
