#pragma once
#include <map>

#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/cards/matches/streets/StreetMatch.h"

// Present: the current street. The last three say who has won it.
enum class StreetState { Waiting, Present, Mine, Theirs, Nobody };

// How a street looks in one of its states.
struct StreetLook {
  Tint colour, lower, border;
  float borderWidth = 2;
  Tint light;  // tint of its houses
};
FIELDS(StreetLook, colour, lower, border, borderWidth, light)

// Shows one street of a match. The tile is large while its street is the current one, and small before and afterwards.
class StreetTile : public Component {
 public:
  static constexpr vec2 smallSize{240, 320}, largeSize{532, 404};

  // The parts that belong to one side.
  struct Side {
    Ref<Image> truck;
    Ref<SceneObject> spot;  // marks where the truck waits for the other one
    Ref<Image> plate;       // shows how many people the truck draws
    Ref<Text> number;
    Ref<SceneObject> applause;      // what luck adds
    Ref<Text> applauseText, score;  // `score` shows the number again, once the street is over
  };
  std::map<StreetState, StreetLook> looks;
  std::map<std::string, Tint> hours;  // tint of guests and trucks by time of day; white if missing
  Ref<Image> face, houses, flash;
  Ref<SceneObject> worthPlate, scorePlate, crowd, guestPrefab, readyMark, dust;
  Ref<Text> worthText, call;  // `call` announces what has just happened
  Side mine, theirs;
  Tint partnerColour;  // replaces the opponent's colour in co-op

  Event<> guestLanded;

  // Sets the tile up for a street that is still to come.
  void Wait(const StreetMatch::Street& street, bool coop);
  void Open(bool isShowdown);  // grows even larger if this street decides the match
  // Drives a truck to this street, from its position in the hand.
  void Send(bool isMine, const std::shared_ptr<Texture>& truck, std::optional<vec3> from);
  void ShowReady();  // the other side has chosen
  void RollIn(float seconds);
  void Tremble(float seconds);                                          // both trucks shake before a close finish
  void StampNumbers(const StreetMatch::PerSide& pulls, float seconds);  // mine, theirs
  void Collide(float seconds);  // both trucks drive at each other until they touch
  void Applaud(const StreetMatch::PerSide& applause, float seconds);
  // Shows the result. The winner's number grows, and its truck knocks the other one away. The larger `howHard` is (0 to
  // 1), the higher that one flies. After `pause` seconds the guests run to the winner one by one. In co-op they run to
  // both trucks if the street was fed.
  void Declare(const StreetMatch::Street& played, int me, float pause, float howHard);
  void Cheer() { cheering = true; }        // its guests celebrate the end of the match; for streets that weren't played
  void Flash(Tint light, float strength);  // 0 to 1
  void Call(const std::string& words, Tint colour);
  // Shows the final result, and makes the tile small again.
  void Settle(const StreetMatch::Street& played, int me);
  float GiveGuestsTo(StreetTile& next);  // after a tie; returns how many seconds they walk
  void Hurry();                          // finishes all animations at once

  // The pull of a side's truck as text, with an icon if it got applause.
  static std::string Drawn(const StreetMatch::Street& played, int side);
  int Guests() const { return int(guests.size()); }
  static int GuestsOf(const StreetMatch::Street& street, bool coop);  // without those from earlier streets
  static std::shared_ptr<Texture> GuestPicture();                     // a random one
  Tint ColourOf(int who) const;                                       // 1: mine, −1: theirs
  float GuestRunSeconds() const;  // seconds until all of them have run to the winner
  float Width() const;
  int Winner() const { return winner; }  // 1: mine, −1: theirs, 0: nobody
  Tween& Move();                         // starts an animation

  void OnUpdate() override;
  MEMBERS(StreetTile, Component, looks, hours, face, houses, flash, worthPlate, scorePlate, crowd, guestPrefab,
          readyMark, dust, worthText, call, mine, theirs, partnerColour)

 private:
  struct Guest {
    Ref<Image> image;
    float hop = 0;             // progress of the run from the crowd to the winner, 0 to 1
    float phase = 0;           // offset of its dance
    std::optional<vec2> from;  // position in the previous street, if the guest comes from there
    float walk = 1;            // progress of the walk from there, 0 to 1
  };
  struct Truck {
    std::optional<vec2> from;  // position in the hand
    float sent = 0;            // driving from the hand to the street, 0 to 1
    float met = 0;             // driving towards the other truck, 0 to 1
    float charged = 0;         // charging at it, 0 to 1
    float settled = 0;         // parking or leaving once the street is over, 0 to 1
    float cheer = 0;           // progress of the winner's jump, 0 to 1
    float beaten = 0;          // progress of the loser being knocked away, 0 to 1
    bool shown = false;
  };

  static constexpr float losersPlace = 176;  // canvas units from the centre
  void Show(StreetState state);
  void ShowWorth(int worth);
  void UpdateLayout();
  struct TruckPose;
  // `way`: −1 for the truck on the left, 1 for the one on the right.
  void PlaceTruck(const Side& side, const Truck& truck, float way);
  void DriveUp(TruckPose& pose, const Truck& truck) const;
  void Crash(TruckPose& pose, const Truck& truck) const;
  void ParkOrLeave(TruckPose& pose, float settled) const;
  void KeepWithinFrame(const Side& side);
  void RaiseDust(float centreOffset, float startDelay);  // canvas units; seconds
  void PlaceGuests();
  void AddGuests(int count);
  float Magnified() const;
  float HopDuration() const;  // seconds
  float HopInterval() const;  // seconds
  float Hesitation() const;   // 0 to 1: how long the guests hesitate, because the result is close
  Side& Of(bool isMine) { return isMine ? mine : theirs; }

  float grown = 0;    // 0 = small, 1 = large
  float thump = 0;    // progress of the bump when the street is won, 0 to 1
  float tremble = 0;  // progress of the trembling before a close finish, 0 to 1
  float hit = 0;      // how clear the result is, 0 to 1
  bool showdown = false, cheering = false;
  int winner = 0;
  bool coop = false;
  Tint light;          // tint for the time of day
  int totalWorth = 0;  // including the guests from earlier streets
  Truck myTruck, theirTruck;
  std::vector<Guest> guests;
  std::vector<Tween> movements;
};
FIELDS(StreetTile::Side, truck, spot, plate, number, applause, applauseText, score)
