#pragma once
#include "game/cards/matches/streets/HandCard.h"
#include "game/cards/matches/streets/StreetRival.h"
#include "game/cards/matches/streets/StreetTile.h"
#include "game/cards/record/matches/MatchType.h"
#include "game/shared/core/TimeHold.h"

class EmoteDisplayManager;
class GenericPopup;
class PostGameUIController;
class StreetMusic;

// The match as the player sees it. What is at stake was settled when it began (GameController); this screen lets both
// sides send their trucks, shows who wins each street, and hands the result back. A tap shortens whatever is only
// shown. Of two who play online, each sees it at his own pace: the next street waits for both their trucks.
class MatchScreen : public Component {
 public:
  // Seconds
  float tasteLasts = 1.7f;  // until the numbers on the cards run up
  float streetLasts = 15;   // well below `silenceAllowed` in StreetWire.cpp
  float rollIn = 0.4f;      // its sound lasts as long: RollIn() in tools/sounds/Match.cpp
  float applause = 0.3f, verdict = 0.25f, guestsArrived = 0.1f;

  Ref<Image> opponentAvatar;
  Ref<Text> opponentName, opponentTrophies, myCaption, theirCaption;
  Ref<Text> myCrowds, theirCrowds, clockText, hint;
  Ref<SceneObject> clock, leaveButton, tasteBanner, hintPlate;
  Ref<Control> board;                 // takes the taps that shorten what is shown
  Ref<Rect> tastePlace;               // where it stays for the rest of the match …
  std::vector<Ref<Text>> tasteWords;  // … without these, the names of the kinds
  std::vector<Ref<Text>> tasteChips;  // what the bay's taste adds, by kind
  std::vector<Ref<HandCard>> hand;
  std::vector<Ref<MatchCard>> theirCards;
  std::vector<Ref<StreetTile>> tiles;
  Ref<GenericPopup> question;
  Ref<EmoteDisplayManager> emotes;
  Ref<StreetMusic> music;
  Ref<PostGameUIController> result;

  void Leave();  // asks first
  const StreetMatch* Match() const { return match.get(); }
  bool Over() const { return over; }
  bool CanSend() const { return open && !myPick; }
  void Send(int truck);
  void Hurry() { hurried = true; }
  void SettleNow();  // The game is closed: a decided match counts, and two who play together keep what was fed.

  void OnStart() override;
  void OnUpdate() override;
  void OnLateUpdate() override;
  MEMBERS(MatchScreen, Component, tasteLasts, streetLasts, rollIn, applause, verdict, guestsArrived, opponentAvatar,
          opponentName, opponentTrophies, myCaption, theirCaption, myCrowds, theirCrowds, clockText, hint, hintPlate,
          clock, leaveButton, tasteBanner, board, tastePlace, tasteWords, tasteChips, hand, theirCards, tiles, question,
          emotes, music, result, Leave, Send, Hurry)

 private:
  static constexpr float streetsHeight = 34;  // canvas units above the middle of the screen
  static constexpr float hardestShake = 26;   // canvas units
  void Prepare();
  void ShowOpponent();
  void ShowStreets();
  void LayStreets();
  void ShowCrowds();
  void ShowLead(const Ref<Text>& caption, const Ref<Text>& crowds, int who, bool leads);
  void ShowBeats();
  void SettleScores();
  void Beckon();
  void ShowClock();
  void WaitForPlayer();
  void ShowHint();
  std::string WhatTheStreetWants() const;
  int Hasty() const { return match->Weakest(me); }  // the truck that drives off when the time is over
  Routine Play();
  Routine ShowTaste();
  void SettleTaste();
  int TasteRank(int kind) const;
  Routine SortTrucks();
  bool OrderIsNews() const;  // his first two matches had 1 to 5 guests, street by street
  Routine MixStreets();
  void LayByStrength(float seconds);
  Routine Show(float seconds);  // or until he taps
  Routine Reveal(Ref<StreetTile> tile, StreetMatch::Street played, bool decides);
  Routine Collide(Ref<StreetTile> tile, StreetMatch::Picks pulls, bool decides);
  Routine Declare(Ref<StreetTile> tile, StreetMatch::Street played);
  bool LastTruck() const;  // of the round: there is nothing to choose
  bool Thrilling() const;  // the last trucks decide the match, and are about as strong
  Routine PlayStreet();
  void Want(std::optional<int> truck);
  void ShowOther(StreetTile& tile, int truck);
  MatchResult Outcome() const;  // once it is decided
  void Finish(MatchResult outcome);
  void GoHome();
  StreetTile& TileOf(int street) { return *tiles[size_t(street) % tiles.size()]; }
  std::shared_ptr<Texture> TruckPicture(int side, int truck) const;
  int Other() const { return 1 - me; }
  StreetMatch::Picks AsSeen(const StreetMatch::Picks& bySide) const;  // mine first

  std::unique_ptr<StreetMatch> match;
  std::unique_ptr<StreetRival> rival;
  int me = 0;         // the player's side
  bool open = false;  // the present street takes trucks
  bool over = false;
  double closes = 0;     // game time at which the present street closes
  double beckons = 0;    // game time from which on the trucks hop, asking to be sent
  bool tooLate = false;  // a truck has driven off by itself
  bool hurried = false;  // he has tapped while something was shown
  int lastTick = 0;      // the second for which the clock has ticked last
  Tint clockColour;      // while there is time
  std::optional<int> myPick, theirPick;
  int shownMine = 0, shownTheirs = 0;  // guests that have arrived
  double heardGuests = 0;              // game time at which some have arrived last: a tap brings all at once
  float myJump = 0, theirJump = 0;     // of the scores when a guest arrives, 1 to 0
  float mixed = 1;                     // how far the streets are on the way from that order to today's, 0 to 1
  float shake = 0;                     // of the streets when a truck is hit, in canvas units
  TimeHold whileAway;
};
