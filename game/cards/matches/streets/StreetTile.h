#pragma once
#include <map>

#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/cards/matches/streets/StreetMatch.h"

enum class StreetState { Waiting, Present, Mine, Theirs, Nobody };  // the last three: who has won it

// The face of a street in one of its states.
struct StreetLook {
  Tint colour, lower, border;
  float borderWidth = 2;
  Tint light;  // on its houses
};
FIELDS(StreetLook, colour, lower, border, borderWidth, light)

// One street of a match. It waits small with its guests, grows while both trucks meet there and the guests run over to
// the winner, and shrinks again.
class StreetTile : public Component {
 public:
  static constexpr vec2 smallSize{240, 320}, largeSize{532, 404};

  // What one side shows.
  struct Side {
    Ref<Image> truck;
    Ref<SceneObject> spot;  // where it waits for the other
    Ref<Image> plate;       // with the number that it draws …
    Ref<Text> number;
    Ref<SceneObject> applause;      // … and what luck adds
    Ref<Text> applauseText, score;  // the number again, once the street is over
  };
  std::map<StreetState, StreetLook> looks;
  std::map<std::string, Tint> hours;  // the light on guests and trucks, where it isn't white
  Ref<Image> face, houses, flash;
  Ref<SceneObject> worthPlate, scorePlate, crowd, guestPrefab, readyMark, dust;
  Ref<Text> worthText, call;  // what has just happened here
  Side mine, theirs;
  Tint partnerColour;  // instead of an opponent's

  Event<> guestLanded;

  void Wait(const StreetMatch::Street& street, bool together);
  void Open(bool decides);  // the street that decides the match is larger
  // A truck leaves the hand for this street, from a place on the screen.
  void Send(bool isMine, const std::shared_ptr<Texture>& truck, std::optional<vec3> from);
  void ShowReady();  // the other side has chosen
  void RollIn(float seconds);
  void Tremble(float seconds);                                        // nobody gives way yet
  void StampNumbers(const StreetMatch::Picks& pulls, float seconds);  // mine, theirs
  void Collide(float seconds);  // both trucks drive at each other until they touch
  void Applaud(const StreetMatch::Picks& applause, float seconds);
  // The winner's number grows and his truck pushes away the other, which flies the further the harder it is hit, from 0
  // to 1; after that pause the guests run over to him one by one. Together, they do when they were `fed`.
  void Declare(const StreetMatch::Street& played, int me, float pause, float hit);
  void Cheer() { cheering = true; }        // no truck came: its guests celebrate the end of the match
  void Flash(Tint light, float strength);  // 0 to 1
  void Call(const std::string& words, Tint colour);
  void Settle(const StreetMatch::Street& played, int me);
  float GiveGuestsTo(StreetTile& next);  // nobody has won them: the seconds that they walk
  void Hurry();                          // all that moves is there at once

  // What the truck of a side draws, and a sign if it had applause.
  static std::string Drawn(const StreetMatch::Street& played, int side);
  int Guests() const { return int(guests.size()); }
  static int GuestsOf(const StreetMatch::Street& street, bool together);  // without those who walk on to it
  static std::shared_ptr<Texture> GuestPicture();                         // a picture of one of them
  Tint ColourOf(int who) const;                                           // 1: mine, −1: theirs
  float GuestsNeed() const;                                               // seconds to run over to the winner
  float Width() const;
  int Winner() const { return winner; }  // 1: mine, −1: theirs, 0: nobody
  Tween& Move();                         // begins one of its movements

  void OnUpdate() override;
  MEMBERS(StreetTile, Component, looks, hours, face, houses, flash, worthPlate, scorePlate, crowd, guestPrefab,
          readyMark, dust, worthText, call, mine, theirs, partnerColour)

 private:
  struct Guest {
    Ref<Image> image;
    float hop = 0;             // from the crowd to the winner, 0 to 1
    float phase = 0;           // of his dance
    std::optional<vec2> from;  // the street that he comes from
    float walk = 1;            // of the way from there, 0 to 1
  };
  struct Truck {
    std::optional<vec2> from;                           // in the hand
    float sent = 0, met = 0, charged = 0, settled = 0;  // 0 to 1
    float cheer = 0;                                    // the winner's jump, 0 to 1
    float beaten = 0;                                   // the loser, 0 to 1
    bool shown = false;
  };

  static constexpr float losersPlace = 176;  // canvas units beside the middle
  void Show(StreetState state);
  void ShowWorth(int worth);
  void Lay();
  void LayTruck(const Side& side, const Truck& truck, float way);
  void KeepWithinFrame(const Side& side);
  void RaiseDust(float at, float after);  // canvas units beside the middle, seconds
  void LayGuests();
  void AddGuests(int count);
  float Magnified() const;
  float HopLasts() const;     // seconds
  float BetweenHops() const;  // seconds
  float Doubt() const;        // of the guests, whose truck is the better one: 0 to 1
  Side& Of(bool isMine) { return isMine ? mine : theirs; }

  float grown = 0;             // 0: small
  float thump = 0;             // when it is won, 0 to 1
  float tremble = 0, hit = 0;  // 0 to 1
  bool decisive = false, cheering = false;
  int winner = 0;
  bool together = false;
  Tint light;     // of the hour
  int asked = 0;  // its worth, with that of streets whose guests have walked on to it
  Truck myTruck, theirTruck;
  std::vector<Guest> guests;
  std::vector<Tween> movements;
};
FIELDS(StreetTile::Side, truck, spot, plate, number, applause, applauseText, score)
