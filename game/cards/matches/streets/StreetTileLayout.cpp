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
constexpr float kerb = 30, abovePlate = 62, winnersGuests = 128;  // of the guests when they are in front of the trucks
constexpr vec2 beforeTrucks{66, 132};                             // the size of a guest there
constexpr float awayPlace = 90, awayScale = 0.5f;                 // of the truck that has lost
constexpr float waitingScale = 0.5f, wonScale = 0.76f, sharedScale = 0.58f;

vec2 Between(vec2 a, vec2 b, float t) { return a + (b - a) * t; }
float Arc(float t) { return std::sin(pi * t); }

}  // namespace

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

// `way`: −1 for the truck that comes from the left.
void StreetTile::PlaceTruck(const Side& side, const Truck& truck, float way) {
  if (!side.truck || !truck.shown) return;
  vec2 place = waitingPlace * vec2(way, 1);
  float scale = waitingScale, facing = -way;
  if (truck.from) {
    place = Between(*truck.from, place, truck.sent) + vec2(0, hopHeight * Arc(truck.sent));
    scale = Lerp(0.75f, scale, truck.sent);
  }
  place = Between(place, meetingPlace * vec2(way, 1), truck.met);
  place.y += (cheerHeight + cheerByGuest * float(guests.size())) * Arc(truck.cheer);
  place.x -= way * chargeDistance * truck.charged;
  if (!coop) place.x = Lerp(place.x, way * winnersPlace, truck.cheer) - way * surge * Arc(truck.cheer);
  place.x = Lerp(place.x, way * losersPlace, 1 - (1 - truck.beaten) * (1 - truck.beaten));
  place.y += Lerp(minFlingHeight, maxFlingHeight, hit) * Arc(truck.beaten);
  place.x += shakeWidth * tremble * std::sin(float(Time::now) * shakesPerSecond * 2 * pi);
  scale = Lerp(scale, coop ? 1 : Lerp(1, winnersScale, truck.cheer), truck.met);
  scale *= Lerp(1, losersScale, truck.beaten);

  // Rotates the truck around its centre instead of its wheels.
  const float turned =
      -way * glm::radians((hit >= somersaultFrom ? 360 : 0) + loserTilt) * truck.beaten * (1 - truck.settled);
  place += centreHeight * scale * vec2(std::sin(turned), 1 - std::cos(turned));

  float alpha = 1;
  const bool stays = coop || winner == -int(way);
  const vec2 last = coop ? sharedPlace * vec2(way, 1) : wonPlace;
  if (truck.settled > 0 && stays) {
    place = Between(place, last, truck.settled);
    scale = Lerp(scale, coop ? sharedScale : wonScale, truck.settled);
    if (!coop) facing = Lerp(facing, 1, truck.settled);  // turns round
  } else if (truck.settled > 0) {
    const float gone = std::min(truck.settled * 2, 1.f);
    place.x = Lerp(place.x, awayPlace * way, gone);
    scale = Lerp(scale, awayScale, gone);
    alpha = 1 - gone;
  }
  if (side.applause) static_cast<Rect&>(*side.applause->transform).SetAt(applausePlace * vec2(way, 1));
  if (side.truck->object->Parent() != object) place.y -= frameWidth;
  side.truck->GetRect().SetAt(place);
  side.truck->transform->SetScale({scale * facing, scale * (1 - loserSquash * truck.beaten), 1});
  side.truck->transform->SetAngles({0, 0, glm::degrees(turned)});
  side.truck->colour.value.a = alpha;
}

void StreetTile::OnUpdate() { PlaceGuests(); }

// Pairs of numbers are again for a small street and for the current one.
void StreetTile::PlaceGuests() {
  const float count = float(guests.size()), gaps = std::max(count - 1, 1.f);
  const float met = std::max(myTruck.met, theirTruck.met) * grown;  // the guests make room for the trucks
  const float between =
      Lerp(std::min(Lerp(50, 79, grown), Lerp(180, 330, grown) / gaps), std::min(40.f, 150 / gaps), met);
  const float closer = std::min(Lerp(24, 38, grown), Lerp(110, 160, grown) / gaps);
  const float beside =
      -86 + std::min(24.f, 110 / gaps) * (count - 1) / 2;  // in a small street; the first guest stands on the left
  for (size_t i = 0; i < guests.size(); ++i) {
    const Guest& guest = guests[i];
    const float row = float(i) - (count - 1) / 2;
    const vec2 waiting{row * between, Lerp(Lerp(30, 84, grown), kerb, met) + (i % 2 ? Lerp(6, 14, met) : 0)};
    // In a duel they stand next to the winning truck.
    const vec2 won{(coop ? 0 : Lerp(beside, -winnersGuests * float(winner), grown)) + row * closer,
                   Lerp(24, abovePlate, grown)};
    const float usually = guest.hop >= 1 ? 9 : 3, happy = cheering ? 22 : usually;  // height of the dance
    vec2 place = Between(waiting, won, guest.hop);
    place.x += hesitationDistance * Hesitation() * float(winner) * Arc(std::min(2 * guest.hop, 1.f));
    if (guest.from)
      place =
          Between(*guest.from, place, guest.walk) + vec2(0, walkHeight * std::abs(std::sin(pi * steps * guest.walk)));
    place.y += hopHeight * Arc(guest.hop) + happy * std::abs(std::sin(float(Time::now) * 5 + guest.phase));
    guest.image->GetRect().SetAt(place);
    guest.image->GetRect().SetSize(Between(Between(Between({66, 132}, {104, 208}, grown), beforeTrucks, met),
                                           Between({44, 88}, beforeTrucks, grown), guest.hop));
  }
}
