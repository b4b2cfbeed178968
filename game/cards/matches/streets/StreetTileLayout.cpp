// Places the trucks and guests of a street while it is played.
#include "game/cards/matches/streets/StreetTile.h"

namespace {

// Lengths and heights are in canvas units.
constexpr float hopHeight = 70;   // how high a truck flies to its street, and a guest jumps to the winner
constexpr float stepHeight = 30;  // how high guests bob while they walk to the next street
constexpr float stepsToNextStreet = 4;
constexpr float cheerHeight = 10;         // how high the winner jumps
constexpr float cheerHeightPerGuest = 4;  // added for each guest
constexpr float chargeDistance = 62;      // how far each truck drives until they touch
constexpr float winnerScale = 1.12f;
constexpr float winnerDistance = 84;      // distance from the centre after the hit
constexpr float surgeDistance = 110;      // how far the winner overshoots that position as it hits the loser
constexpr float loserScale = 0.74f;       // small enough to keep both trucks in view
constexpr float minFlingHeight = 40;      // of the loser's flight after the weakest hit
constexpr float maxFlingHeight = 100;     // and after the hardest one
constexpr float loserSquash = 0.16f;      // how much the loser is flattened after landing
constexpr float loserTilt = 16;           // degrees, after landing
constexpr float centreHeight = 110;       // height of the point around which a truck turns
constexpr float minSomersaultHit = 0.5f;  // fraction of the hardest hit from which on the loser rolls over
constexpr float shakeWidth = 5, shakesPerSecond = 14;
constexpr float hesitationDistance = 90;  // how far guests first run towards the loser if the result is close
constexpr float frameWidth = 7;           // the inset of View in ui/cards/street.json

// Positions relative to the middle of the tile's lower edge. They are those of the truck on the right, and mirrored for
// the one on the left.
constexpr vec2 truckWaitingPosition{166, 24};  // where the truck waits for the other one
constexpr vec2 truckMeetingPosition{164, 84};  // where it drives once both have been sent
constexpr vec2 winnerParkPosition{28, 36};     // where the winner parks, whichever side it came from
constexpr vec2 coopParkPosition{48, 36};
constexpr float spotHeight = 9;  // height of the mark where a truck will wait: on the road, in front of the guests
constexpr vec2 applausePosition{152, 44};
constexpr float loserExitX = 90;  // where the loser's truck fades out
constexpr float loserExitScale = 0.5f;
constexpr float waitingScale = 0.5f, winnerParkScale = 0.76f, coopParkScale = 0.58f;

vec2 Between(vec2 a, vec2 b, float t) { return a + (b - a) * t; }
float Arc(float t) { return std::sin(pi * t); }

struct GuestRow {
  float maxGap;      // from one guest to the next
  float maxWidth;    // from the first guest to the last
  float feetHeight;  // height of the guests' feet above the lower edge of the street
  vec2 guestSize;
  float Gap(float count) const { return std::min(maxGap, maxWidth / std::max(count - 1, 1.f)); }
};
// Where the guests wait in a small street and in a large one. Once both trucks roll in, the guests move in front of
// them.
constexpr GuestRow waitingSmall{50, 180, 30, {66, 132}}, waitingLarge{79, 330, 84, {104, 208}};
constexpr GuestRow inFrontOfTrucks{40, 150, 30, {66, 132}};
// Where they stand after they have run to the winner
constexpr GuestRow wonSmall{24, 110, 24, {44, 88}}, wonLarge{38, 160, 62, {66, 132}};
constexpr float wonSmallLeftX = -86;       // position of the leftmost guest, in a small street
constexpr float wonLargeOffset = 128;      // distance of the row's middle from the centre, in a large street
constexpr float usualDanceHeight = 3;      // while they wait or run
constexpr float happyDanceHeight = 9;      // after they have run to the winner
constexpr float cheeringDanceHeight = 22;  // while they celebrate the end of the match

GuestRow RowBetween(const GuestRow& small, const GuestRow& large, float t) {
  return {Lerp(small.maxGap, large.maxGap, t), Lerp(small.maxWidth, large.maxWidth, t),
          Lerp(small.feetHeight, large.feetHeight, t), Between(small.guestSize, large.guestSize, t)};
}

}  // namespace

struct StreetTile::TruckPose {
  float way;  // −1 for the truck on the left, 1 for the one on the right
  vec2 position = truckWaitingPosition * vec2(way, 1);
  float scale = waitingScale, facing = -way;
  float turned = 0;  // radians
  float alpha = 1;
};

// Places everything by how far the tile has grown, from `smallSize` to `largeSize`. These sizes replace those in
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
    spot.SetAt({way * truckWaitingPosition.x * size.x / largeSize.x, spotHeight});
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
  if (side.applause) static_cast<Rect&>(*side.applause->transform).SetAt(applausePosition * vec2(way, 1));
  if (side.truck->object->Parent() != object) pose.position.y -= frameWidth;  // see KeepWithinFrame()
  side.truck->GetRect().SetAt(pose.position);
  side.truck->transform->SetScale({pose.scale * pose.facing, pose.scale * (1 - loserSquash * truck.beaten), 1});
  side.truck->transform->SetAngles({0, 0, glm::degrees(pose.turned)});
  side.truck->colour.value.a = pose.alpha;
}

// From the hand to the street, and then towards the other truck.
void StreetTile::DriveUp(TruckPose& pose, const Truck& truck) const {
  if (truck.from) {
    pose.position = Between(*truck.from, pose.position, truck.sent) + vec2(0, hopHeight * Arc(truck.sent));
    pose.scale = Lerp(0.75f, pose.scale, truck.sent);
  }
  pose.position = Between(pose.position, truckMeetingPosition * vec2(pose.way, 1), truck.met);
}

// The winner jumps and drives on through the hit, and the loser is knocked away.
void StreetTile::Crash(TruckPose& pose, const Truck& truck) const {
  const float way = pose.way;
  vec2& position = pose.position;
  position.y += (cheerHeight + cheerHeightPerGuest * float(guests.size())) * Arc(truck.cheer);
  position.x -= way * chargeDistance * truck.charged;
  if (!coop) position.x = Lerp(position.x, way * winnerDistance, truck.cheer) - way * surgeDistance * Arc(truck.cheer);
  position.x = Lerp(position.x, way * losersPlace, 1 - (1 - truck.beaten) * (1 - truck.beaten));
  position.y += Lerp(minFlingHeight, maxFlingHeight, hit) * Arc(truck.beaten);
  position.x += shakeWidth * tremble * std::sin(float(Time::now) * shakesPerSecond * 2 * pi);
  pose.scale = Lerp(pose.scale, coop ? 1 : Lerp(1, winnerScale, truck.cheer), truck.met);
  pose.scale *= Lerp(1, loserScale, truck.beaten);

  // Rotates the truck around its centre instead of its wheels.
  pose.turned =
      -way * glm::radians((hit >= minSomersaultHit ? 360 : 0) + loserTilt) * truck.beaten * (1 - truck.settled);
  position += centreHeight * pose.scale * vec2(std::sin(pose.turned), 1 - std::cos(pose.turned));
}

// Once the street is over, the winner's truck stays there. In co-op both do. All others fade out.
void StreetTile::ParkOrLeave(TruckPose& pose, float settled) const {
  if (coop) {
    pose.position = Between(pose.position, coopParkPosition * vec2(pose.way, 1), settled);
    pose.scale = Lerp(pose.scale, coopParkScale, settled);
  } else if (winner == -int(pose.way)) {  // this truck has won
    pose.position = Between(pose.position, winnerParkPosition, settled);
    pose.scale = Lerp(pose.scale, winnerParkScale, settled);
    pose.facing = Lerp(pose.facing, 1, settled);  // turns round
  } else {
    const float gone = std::min(settled * 2, 1.f);
    pose.position.x = Lerp(pose.position.x, loserExitX * pose.way, gone);
    pose.scale = Lerp(pose.scale, loserExitScale, gone);
    pose.alpha = 1 - gone;
  }
}

void StreetTile::OnUpdate() { PlaceGuests(); }

void StreetTile::PlaceGuests() {
  const float count = float(guests.size());
  const GuestRow waiting = RowBetween(waitingSmall, waitingLarge, grown), won = RowBetween(wonSmall, wonLarge, grown);
  const float met = std::max(myTruck.met, theirTruck.met) * grown;  // the guests make room for the trucks
  const float waitingGap = Lerp(waiting.Gap(count), inFrontOfTrucks.Gap(count), met);
  const float waitingFeetHeight = Lerp(waiting.feetHeight, inFrontOfTrucks.feetHeight, met);
  const float backRowOffset = Lerp(6, 14, met);
  const vec2 waitingSize = Between(waiting.guestSize, inFrontOfTrucks.guestSize, met);
  // In a duel they stand next to the winning truck, in co-op in the middle.
  const float smallCentre = wonSmallLeftX + wonSmall.Gap(count) * (count - 1) / 2;
  const float wonCentre = coop ? 0 : Lerp(smallCentre, -wonLargeOffset * float(winner), grown);
  for (size_t i = 0; i < guests.size(); ++i) {
    const Guest& guest = guests[i];
    const float offset = float(i) - (count - 1) / 2;  // from the middle of the row, in gaps
    const vec2 waitingPosition{offset * waitingGap, waitingFeetHeight + (i % 2 ? backRowOffset : 0)};
    vec2 position = Between(waitingPosition, {wonCentre + offset * won.Gap(count), won.feetHeight}, guest.hop);
    position.x += hesitationDistance * Hesitation() * float(winner) * Arc(std::min(2 * guest.hop, 1.f));
    if (guest.from)
      position = Between(*guest.from, position, guest.walk) +
                 vec2(0, stepHeight * std::abs(std::sin(pi * stepsToNextStreet * guest.walk)));
    const float dance = guest.hop >= 1 ? happyDanceHeight : usualDanceHeight;
    position.y += hopHeight * Arc(guest.hop) +
                  (cheering ? cheeringDanceHeight : dance) * std::abs(std::sin(float(Time::now) * 5 + guest.phase));
    guest.image->GetRect().SetAt(position);
    guest.image->GetRect().SetSize(Between(waitingSize, won.guestSize, guest.hop));
  }
}
