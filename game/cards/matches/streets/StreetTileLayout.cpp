// Places the trucks and guests of a street while it is played.
#include "game/cards/matches/streets/StreetTile.h"

namespace {

// Canvas units
constexpr float hopHeight = 70, walkHeight = 30;
constexpr float steps = 4;                                  // hops on the way to the next street
constexpr float cheerHeight = 10, cheerByGuest = 4;         // the more guests, the higher the winner jumps
constexpr float chargeDistance = 62;                        // how far each truck drives until they touch
constexpr float winnersScale = 1.12f, winnersPlace = 84;    // from the centre
constexpr float surge = 110;                                // how far the winner drives on through the hit
constexpr float losersScale = 0.74f;                        // small enough to keep both trucks in view
constexpr float minFlingHeight = 40, maxFlingHeight = 100;  // height of the loser's flight, by how hard it is hit
constexpr float loserSquash = 0.16f;                        // how much the loser is flattened after landing
constexpr float loserTilt = 16;                             // degrees, after landing
constexpr float centreHeight = 110;                         // height of the point around which a truck turns
constexpr float somersaultFrom = 0.5f;                      // fraction of the hardest hit
constexpr float shakeWidth = 5, shakesPerSecond = 14;
constexpr float hesitationDistance = 90;  // how far guests first run towards the loser if the result is close
constexpr float frameWidth = 7;           // the inset of View in ui/cards/street.json

// Positions relative to the middle of the lower edge
constexpr vec2 waitingPlace{166, 24}, meetingPlace{164, 84}, wonPlace{28, 36}, sharedPlace{48, 36};
constexpr float spotFoot = 9;  // on the road, in front of the guests
constexpr vec2 applausePlace{152, 44};
constexpr float awayPlace = 90, awayScale = 0.5f;  // of the truck that has lost
constexpr float waitingScale = 0.5f, wonScale = 0.76f, sharedScale = 0.58f;

vec2 Between(vec2 a, vec2 b, float t) { return a + (b - a) * t; }
float Arc(float t) { return std::sin(pi * t); }

struct GuestRow {
  float maxGap, maxWidth;  // from one guest to the next, and from the first to the last
  float foot;              // above the lower edge of the street
  vec2 guestSize;
  float Gap(float count) const { return std::min(maxGap, maxWidth / std::max(count - 1, 1.f)); }
};
// Where the guests wait: in a small street, in a large one, and there once both trucks have arrived
constexpr GuestRow waitingSmall{50, 180, 30, {66, 132}}, waitingLarge{79, 330, 84, {104, 208}};
constexpr GuestRow beforeTrucks{40, 150, 30, {66, 132}};
// Where they stand after they have run to the winner
constexpr GuestRow wonSmall{24, 110, 24, {44, 88}}, wonLarge{38, 160, 62, {66, 132}};
constexpr float leftmostWon = -86;                                   // the leftmost guest, in a small street
constexpr float besideWinner = 128;                                  // the middle of the row, in a large street
constexpr float usualDance = 3, happyDance = 9, cheeringDance = 22;  // height

GuestRow RowBetween(const GuestRow& small, const GuestRow& large, float t) {
  return {Lerp(small.maxGap, large.maxGap, t), Lerp(small.maxWidth, large.maxWidth, t), Lerp(small.foot, large.foot, t),
          Between(small.guestSize, large.guestSize, t)};
}

}  // namespace

struct StreetTile::TruckPose {
  float way;  // −1 for the truck that comes from the left, 1 for the other one
  vec2 place = waitingPlace * vec2(way, 1);
  float scale = waitingScale, facing = -way;
  float turned = 0;  // radians
  float alpha = 1;
};

// Pairs of sizes are for a small street and for the current, large one, in canvas units. They replace those in
// ui/cards/street.json.
void StreetTile::UpdateLayout() {
  Rect& rect = static_cast<Rect&>(*transform);
  const vec2 size = Between(smallSize, largeSize, grown);
  rect.SetSize(size);
  rect.SetScale(vec3(Magnified()));
  if (houses) houses->GetRect().SetSize(largeSize * (size.y / largeSize.y));  // a small one shows only the middle
  if (worthPlate) worthPlate->transform->SetScale(vec3(Lerp(1, 1.4f, grown)));
  for (const auto& [side, way] : {std::pair(&mine, -1.f), std::pair(&theirs, 1.f)}) {
    if (!side->spot) continue;
    Rect& spot = static_cast<Rect&>(*side->spot->transform);
    spot.SetAt({way * waitingPlace.x * size.x / largeSize.x, spotFoot});
    spot.SetScale(vec3(std::max(grown, 0.01f)));
  }
  PlaceTruck(mine, myTruck, -1);
  PlaceTruck(theirs, theirTruck, 1);
}

// Moves the truck behind the guests, and lets the frame clip it so that it doesn't cover the next street.
void StreetTile::KeepWithinFrame(const Side& side) {
  if (side.truck && houses) side.truck->object->SetParent(houses->object->Parent(), false);
}

void StreetTile::PlaceTruck(const Side& side, const Truck& truck, float way) {
  if (!side.truck || !truck.shown) return;
  TruckPose pose{.way = way};
  DriveUp(pose, truck);
  Crash(pose, truck);
  if (truck.settled > 0) ParkOrLeave(pose, truck.settled);
  if (side.applause) static_cast<Rect&>(*side.applause->transform).SetAt(applausePlace * vec2(way, 1));
  if (side.truck->object->Parent() != object) pose.place.y -= frameWidth;
  side.truck->GetRect().SetAt(pose.place);
  side.truck->transform->SetScale({pose.scale * pose.facing, pose.scale * (1 - loserSquash * truck.beaten), 1});
  side.truck->transform->SetAngles({0, 0, glm::degrees(pose.turned)});
  side.truck->colour.value.a = pose.alpha;
}

// From the hand to the street, and then towards the other truck.
void StreetTile::DriveUp(TruckPose& pose, const Truck& truck) const {
  if (truck.from) {
    pose.place = Between(*truck.from, pose.place, truck.sent) + vec2(0, hopHeight * Arc(truck.sent));
    pose.scale = Lerp(0.75f, pose.scale, truck.sent);
  }
  pose.place = Between(pose.place, meetingPlace * vec2(pose.way, 1), truck.met);
}

// The winner jumps and drives on through the hit, and the loser is knocked away.
void StreetTile::Crash(TruckPose& pose, const Truck& truck) const {
  const float way = pose.way;
  vec2& place = pose.place;
  place.y += (cheerHeight + cheerByGuest * float(guests.size())) * Arc(truck.cheer);
  place.x -= way * chargeDistance * truck.charged;
  if (!coop) place.x = Lerp(place.x, way * winnersPlace, truck.cheer) - way * surge * Arc(truck.cheer);
  place.x = Lerp(place.x, way * losersPlace, 1 - (1 - truck.beaten) * (1 - truck.beaten));
  place.y += Lerp(minFlingHeight, maxFlingHeight, hit) * Arc(truck.beaten);
  place.x += shakeWidth * tremble * std::sin(float(Time::now) * shakesPerSecond * 2 * pi);
  pose.scale = Lerp(pose.scale, coop ? 1 : Lerp(1, winnersScale, truck.cheer), truck.met);
  pose.scale *= Lerp(1, losersScale, truck.beaten);

  // Rotates the truck around its centre instead of its wheels.
  pose.turned = -way * glm::radians((hit >= somersaultFrom ? 360 : 0) + loserTilt) * truck.beaten * (1 - truck.settled);
  place += centreHeight * pose.scale * vec2(std::sin(pose.turned), 1 - std::cos(pose.turned));
}

// Once the street is over, the winner's truck stays there. In co-op both do. All others fade out.
void StreetTile::ParkOrLeave(TruckPose& pose, float settled) const {
  if (coop) {
    pose.place = Between(pose.place, sharedPlace * vec2(pose.way, 1), settled);
    pose.scale = Lerp(pose.scale, sharedScale, settled);
  } else if (winner == -int(pose.way)) {
    pose.place = Between(pose.place, wonPlace, settled);
    pose.scale = Lerp(pose.scale, wonScale, settled);
    pose.facing = Lerp(pose.facing, 1, settled);  // turns round
  } else {
    const float gone = std::min(settled * 2, 1.f);
    pose.place.x = Lerp(pose.place.x, awayPlace * pose.way, gone);
    pose.scale = Lerp(pose.scale, awayScale, gone);
    pose.alpha = 1 - gone;
  }
}

void StreetTile::OnUpdate() { PlaceGuests(); }

void StreetTile::PlaceGuests() {
  const float count = float(guests.size());
  const GuestRow waiting = RowBetween(waitingSmall, waitingLarge, grown), won = RowBetween(wonSmall, wonLarge, grown);
  const float met = std::max(myTruck.met, theirTruck.met) * grown;  // the guests make room for the trucks
  const float waitingGap = Lerp(waiting.Gap(count), beforeTrucks.Gap(count), met);
  const float waitingFoot = Lerp(waiting.foot, beforeTrucks.foot, met), furtherBack = Lerp(6, 14, met);
  const vec2 waitingSize = Between(waiting.guestSize, beforeTrucks.guestSize, met);
  // In a duel they stand next to the winning truck.
  const float smallCentre = leftmostWon + wonSmall.Gap(count) * (count - 1) / 2;
  const float wonCentre = coop ? 0 : Lerp(smallCentre, -besideWinner * float(winner), grown);
  for (size_t i = 0; i < guests.size(); ++i) {
    const Guest& guest = guests[i];
    const float row = float(i) - (count - 1) / 2;
    const vec2 waits{row * waitingGap, waitingFoot + (i % 2 ? furtherBack : 0)};
    vec2 place = Between(waits, {wonCentre + row * won.Gap(count), won.foot}, guest.hop);
    place.x += hesitationDistance * Hesitation() * float(winner) * Arc(std::min(2 * guest.hop, 1.f));
    if (guest.from)
      place =
          Between(*guest.from, place, guest.walk) + vec2(0, walkHeight * std::abs(std::sin(pi * steps * guest.walk)));
    const float dance = guest.hop >= 1 ? happyDance : usualDance;
    place.y += hopHeight * Arc(guest.hop) +
               (cheering ? cheeringDance : dance) * std::abs(std::sin(float(Time::now) * 5 + guest.phase));
    guest.image->GetRect().SetAt(place);
    guest.image->GetRect().SetSize(Between(waitingSize, won.guestSize, guest.hop));
  }
}
