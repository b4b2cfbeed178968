// Where the trucks and guests of a street are while it is played.
#include "game/cards/matches/streets/StreetTile.h"

namespace {

// Canvas units
constexpr float hopHeight = 70, walkHeight = 30;
constexpr float steps = 4;                                      // on the way to the next street
constexpr float cheerHeight = 10, cheerByGuest = 4;             // the more guests, the higher the winner jumps
constexpr float charge = 62;                                    // until the trucks touch each other
constexpr float winnersScale = 1.12f, winnersPlace = 84;        // beside the middle
constexpr float surge = 110;                                    // how far the winner drives on through the hit
constexpr float losersScale = 0.74f;                            // both trucks stay in the picture
constexpr float leastFlung = 40, mostFlung = 100;               // height, by how hard it is hit
constexpr float sinks = 0.16f, leans = 16, middleHeight = 110;  // the loser, where it has landed: degrees
constexpr float somersaultFrom = 0.5f;                          // of the hardest hit
constexpr float trembles = 5, tremblesASecond = 14;
constexpr float hesitates = 90;  // towards the loser, before a guest of a close street makes up his mind
constexpr float frameWidth = 7;  // the inset of View in ui/cards/street.json

// From the middle of its lower edge.
constexpr vec2 waitingPlace{166, 24}, meetingPlace{164, 84}, wonPlace{28, 36}, sharedPlace{48, 36};
constexpr float spotFoot = 9;  // on the road, before the guests
constexpr vec2 applausePlace{152, 44};
constexpr float kerb = 30, abovePlate = 62, winnersGuests = 128;  // before the trucks
constexpr vec2 beforeTrucks{66, 132};                             // the size of a guest there
constexpr float awayPlace = 90, awayScale = 0.5f;                 // of the truck that has lost the street
constexpr float waitingScale = 0.5f, wonScale = 0.76f, sharedScale = 0.58f;

vec2 Between(vec2 a, vec2 b, float t) { return a + (b - a) * t; }
float Arc(float t) { return std::sin(pi * t); }

}  // namespace

// The sizes come in pairs, in units: of a street that waits or is over, and of the present one. They replace those of
// ui/cards/street.json.
void StreetTile::Lay() {
  Rect& rect = static_cast<Rect&>(*transform);
  const vec2 size = Between(smallSize, largeSize, grown);
  rect.SetSize(size);
  rect.SetScale(vec3(Magnified()));
  if (houses)
    houses->GetRect().SetSize(largeSize * (size.y / largeSize.y));  // a small street shows those in the middle
  if (worthPlate) worthPlate->transform->SetScale(vec3(Lerp(1, 1.4f, grown)));
  for (const auto& [side, way] : {std::pair(&mine, -1.f), std::pair(&theirs, 1.f)}) {
    if (!side->spot) continue;
    Rect& spot = static_cast<Rect&>(*side->spot->transform);
    spot.SetAt({way * waitingPlace.x * size.x / largeSize.x, spotFoot});
    spot.SetScale(vec3(std::max(grown, 0.01f)));
  }
  LayTruck(mine, myTruck, -1);
  LayTruck(theirs, theirTruck, 1);
}

// Behind the guests, and cut off by the frame instead of lying over the next street.
void StreetTile::KeepWithinFrame(const Side& side) {
  if (side.truck && houses) side.truck->object->SetParent(houses->object->Parent(), false);
}

// `way`: −1 for the truck that comes from the left.
void StreetTile::LayTruck(const Side& side, const Truck& truck, float way) {
  if (!side.truck || !truck.shown) return;
  vec2 place = waitingPlace * vec2(way, 1);
  float scale = waitingScale, facing = -way;
  if (truck.from) {
    place = Between(*truck.from, place, truck.sent) + vec2(0, hopHeight * Arc(truck.sent));
    scale = Lerp(0.75f, scale, truck.sent);
  }
  place = Between(place, meetingPlace * vec2(way, 1), truck.met);
  place.y += (cheerHeight + cheerByGuest * float(guests.size())) * Arc(truck.cheer);
  place.x -= way * charge * truck.charged;
  if (!together) place.x = Lerp(place.x, way * winnersPlace, truck.cheer) - way * surge * Arc(truck.cheer);
  place.x = Lerp(place.x, way * losersPlace, 1 - (1 - truck.beaten) * (1 - truck.beaten));
  place.y += Lerp(leastFlung, mostFlung, hit) * Arc(truck.beaten);
  place.x += trembles * tremble * std::sin(float(Time::now) * tremblesASecond * 2 * pi);
  scale = Lerp(scale, together ? 1 : Lerp(1, winnersScale, truck.cheer), truck.met);
  scale *= Lerp(1, losersScale, truck.beaten);

  // It turns about its middle, not about its wheels.
  const float turned =
      -way * glm::radians((hit >= somersaultFrom ? 360 : 0) + leans) * truck.beaten * (1 - truck.settled);
  place += middleHeight * scale * vec2(std::sin(turned), 1 - std::cos(turned));

  float alpha = 1;
  const bool stays = together || winner == -int(way);
  const vec2 last = together ? sharedPlace * vec2(way, 1) : wonPlace;
  if (truck.settled > 0 && stays) {
    place = Between(place, last, truck.settled);
    scale = Lerp(scale, together ? sharedScale : wonScale, truck.settled);
    if (!together) facing = Lerp(facing, 1, truck.settled);  // it turns round
  } else if (truck.settled > 0) {
    const float gone = std::min(truck.settled * 2, 1.f);
    place.x = Lerp(place.x, awayPlace * way, gone);
    scale = Lerp(scale, awayScale, gone);
    alpha = 1 - gone;
  }
  if (side.applause) static_cast<Rect&>(*side.applause->transform).SetAt(applausePlace * vec2(way, 1));
  if (side.truck->object->Parent() != object) place.y -= frameWidth;
  side.truck->GetRect().SetAt(place);
  side.truck->transform->SetScale({scale * facing, scale * (1 - sinks * truck.beaten), 1});
  side.truck->transform->SetAngles({0, 0, glm::degrees(turned)});
  side.truck->colour.value.a = alpha;
}

void StreetTile::OnUpdate() { LayGuests(); }

// Pairs of numbers are again those of a small street and of the present one.
void StreetTile::LayGuests() {
  const float count = float(guests.size()), gaps = std::max(count - 1, 1.f);
  const float met = std::max(myTruck.met, theirTruck.met) * grown;  // they make room for the trucks
  const float between =
      Lerp(std::min(Lerp(50, 79, grown), Lerp(180, 330, grown) / gaps), std::min(40.f, 150 / gaps), met);
  const float closer = std::min(Lerp(24, 38, grown), Lerp(110, 160, grown) / gaps);
  const float beside =
      -86 + std::min(24.f, 110 / gaps) * (count - 1) / 2;  // of a small street; the first one stands left
  for (size_t i = 0; i < guests.size(); ++i) {
    const Guest& guest = guests[i];
    const float row = float(i) - (count - 1) / 2;
    const vec2 waiting{row * between, Lerp(Lerp(30, 84, grown), kerb, met) + (i % 2 ? Lerp(6, 14, met) : 0)};
    // In a duel beside the truck that has won.
    const vec2 won{(together ? 0 : Lerp(beside, -winnersGuests * float(winner), grown)) + row * closer,
                   Lerp(24, abovePlate, grown)};
    const float usually = guest.hop >= 1 ? 9 : 3, happy = cheering ? 22 : usually;  // how high he dances
    vec2 place = Between(waiting, won, guest.hop);
    place.x += hesitates * Doubt() * float(winner) * Arc(std::min(2 * guest.hop, 1.f));
    if (guest.from)
      place =
          Between(*guest.from, place, guest.walk) + vec2(0, walkHeight * std::abs(std::sin(pi * steps * guest.walk)));
    place.y += hopHeight * Arc(guest.hop) + happy * std::abs(std::sin(float(Time::now) * 5 + guest.phase));
    guest.image->GetRect().SetAt(place);
    guest.image->GetRect().SetSize(Between(Between(Between({66, 132}, {104, 208}, grown), beforeTrucks, met),
                                           Between({44, 88}, beforeTrucks, grown), guest.hop));
  }
}
