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
// sides send their trucks, shows who wins each street, and hands the result back. No animation holds up the match:
// while the guests of a street still hop, the next one is open.
class MatchScreen : public Component {
 public:
  // Seconds
  float tasteLasts = 1.5f, tasteLastsAfterSearch = 0.5f;  // until the first truck can be sent
  float streetLasts = 8;                                  // well below `silenceAllowed` in StreetWire.cpp
  float rollIn = 0.4f, countUp = 0.8f;  // their sounds last as long: RollIn() and Count() in tools/sounds/Match.cpp
  float applause = 0.3f, verdict = 0.45f;

  Ref<Image> opponentAvatar;
  Ref<Text> opponentName, opponentTrophies, myCaption, theirCaption;
  Ref<Text> myCrowds, theirCrowds, clockText, hint;
  Ref<SceneObject> clock, leaveButton, tasteBanner;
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
  void SettleNow();  // The game is closed: a decided match counts, and two who play together keep what was fed.

  void OnStart() override;
  void OnUpdate() override;
  void OnLateUpdate() override;
  MEMBERS(MatchScreen, Component, tasteLasts, tasteLastsAfterSearch, streetLasts, rollIn, countUp, applause, verdict,
          opponentAvatar, opponentName, opponentTrophies, myCaption, theirCaption, myCrowds, theirCrowds, clockText,
          hint, clock, leaveButton, tasteBanner, tasteChips, hand, theirCards, tiles, question, emotes, music, result,
          Leave, Send)

 private:
  void Prepare();
  void ShowOpponent();
  void ShowStreets();
  void LayStreets();
  void ShowCrowds();
  void SettleScores();
  void Beckon();
  void ShowClock();
  void WaitForPlayer();
  void ShowHint();
  std::string WhatTheStreetWants() const;
  int Hasty() const;  // the truck that drives off when the time is over
  Routine Play();
  Routine ShowTaste();
  Routine PlayStreet();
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
  int lastTick = 0;      // the second for which the clock has ticked last
  std::optional<int> myPick, theirPick;
  int shownMine = 0, shownTheirs = 0;  // guests that have arrived
  float myJump = 0, theirJump = 0;     // of the scores when a guest arrives, 1 to 0
  bool weakestFirst = true;            // the player has always sent his weakest truck
  RoutineHandle playing;
  TimeHold whileAway;
};
