#include "game/cards/matches/streets/StreetTile.h"

#include <numbers>

REGISTER(StreetTile)

namespace {

constexpr float growSeconds = 0.3f;
constexpr float flightSeconds = 0.28f;  // of a truck, from the hand to its street
constexpr float hopSeconds = 0.34f, betweenHops = 0.08f;
constexpr float decisiveScale = 1.18f, thumpByGuest = 0.012f;
constexpr float cheerSeconds = 0.45f, callSeconds = 0.22f;
constexpr float hopHeight = 70, walkHeight = 40;                        // canvas units
constexpr float cheerHeight = 10, cheerByGuest = 4;                     // the more guests, the higher the winner jumps
constexpr float charge = 62;                                            // until the trucks touch each other
constexpr float winnersScale = 1.12f, winnersPlace = 84;                // beside the middle
constexpr float surge = 110;                                            // how far the winner drives on through the hit
constexpr float losersScale = 0.74f, losersPlace = 176;                 // both trucks stay in the picture
constexpr float flungSeconds = 0.5f, leastFlung = 40, mostFlung = 100;  // height, by how hard it is hit
constexpr float sinks = 0.16f, leans = 16, middleHeight = 110;          // the loser, where it has landed: degrees
constexpr float somersaultFrom = 0.5f;                                  // of the hardest hit
constexpr float dustSeconds = 0.4f, dustFlies = 150;                    // canvas units
constexpr float trembles = 5, tremblesASecond = 14;                     // canvas units
constexpr float flashSeconds = 0.45f;
constexpr vec2 winnersPlate{1.15f, 1.36f}, losersPlate{0.9f, 0.7f};  // their size after a narrow and a clear win
constexpr float plateSeconds = 0.3f, plateSwells = 0.5f;             // the winner's, for a moment
constexpr float hesitates = 90;   // canvas units towards the loser, before a guest of a close street makes up his mind
constexpr int looksOfGuests = 5;  // pictures cards/guest1 and on, in content/cards/art/crowd.json
constexpr int feedsAGuest = 20;   // together: of what a street asks for
constexpr float losersScore = 0.8f;  // how much of its colour is left
constexpr float stampedFrom = 2.2f;  // times the size of a number
constexpr float frameWidth = 7;      // the inset of View in ui/cards/street.json

// Where the parts of a street lie, in units from the middle of its lower edge.
constexpr vec2 waitingPlace{166, 24}, meetingPlace{164, 84}, wonPlace{28, 36}, sharedPlace{48, 36};
constexpr float spotFoot = 9;  // on the road, before the guests
constexpr vec2 applausePlace{152, 44};
constexpr float kerb = 30, abovePlate = 62, winnersGuests = 128;  // before the trucks
constexpr vec2 beforeTrucks{66, 132};                             // the size of a guest there
constexpr float awayPlace = 90, awayScale = 0.5f;                 // of the truck that has lost the street
constexpr float waitingScale = 0.5f, wonScale = 0.76f, sharedScale = 0.58f;

vec2 Between(vec2 a, vec2 b, float t) { return a + (b - a) * t; }
float Arc(float t) { return std::sin(std::numbers::pi_v<float> * t); }

void Fade(const Ref<Image>& image, float alpha) {
  if (image) image->colour.value.a = alpha;
}

// A place on the screen as a distance from the middle of this rectangle's lower edge.
vec2 FromFoot(const Transform& transform, vec3 world) {
  const Rect& rect = static_cast<const Rect&>(transform);
  return vec2(rect.FromWorld(world)) - rect.Low() - vec2(rect.Extent().x / 2, 0);
}

// Grows from nothing, with a little swing.
void Pop(StreetTile* owner, const Ref<SceneObject>& part, float seconds) {
  if (!part) return;
  part->SetActive(true);
  part->transform->SetScale(vec3(0.01f));
  owner->Move().Append(seconds, Ease::OutBack, [part](float t) {
    if (part) part->transform->SetScale(vec3(std::max(t, 0.01f)));
  });
}

}  // namespace

float StreetTile::GuestsNeed() const { return HopLasts() + BetweenHops() * float(guests.size()); }
float StreetTile::HopLasts() const { return hopSeconds * (1 + Doubt()); }
float StreetTile::BetweenHops() const { return betweenHops * (1 - hit); }  // after a clear win they all run at once
float StreetTile::Doubt() const {
  constexpr float until = 0.3f;  // of the hardest hit
  return together ? 0 : std::max(1 - hit / until, 0.f);
}
float StreetTile::Width() const { return Lerp(smallSize.x, largeSize.x, grown) * Magnified(); }
int StreetTile::GuestsOf(const StreetMatch::Street& street, bool together) {
  return together ? street.worth / feedsAGuest : street.OwnGuests();
}

std::shared_ptr<Texture> StreetTile::GuestPicture() {
  return Texture::Load(fmt::format("cards/guest{}", Random::Range(1, looksOfGuests + 1)));
}

Tint StreetTile::ColourOf(int who) const {
  const Ref<Image>& plate = who > 0 ? mine.plate : theirs.plate;
  return plate ? plate->colour : Tint();
}

float StreetTile::Magnified() const {
  return Lerp(1, decisive ? decisiveScale : 1, grown) + thumpByGuest * float(guests.size()) * Arc(thump);
}

void StreetTile::Hurry() {
  for (size_t i = 0; i < movements.size(); ++i) Tween(movements[i]).Complete();
}

// To be filled at once: the next call may move all of them in memory.
Tween& StreetTile::Move() {
  std::erase_if(movements, [](const Tween& movement) { return !movement.Playing(); });
  return movements.emplace_back(Tween::Of(this));
}

void StreetTile::Show(StreetState state) {
  if (!face) return;
  const StreetLook* look = Lookup(looks, state);
  if (!look) return LogError("[StreetTile] there is no look {}", NameOf(state));
  face->colour = look->colour;
  face->lower = look->lower;
  face->border = look->border;
  face->borderWidth = look->borderWidth;
  if (houses) houses->colour = look->light;
}

void StreetTile::Wait(const StreetMatch::Street& street, bool isTogether) {
  for (Tween& movement : movements) movement.Kill();
  movements.clear();
  together = isTogether;
  asked = street.worth;
  if (together && theirs.plate) theirs.plate->colour = partnerColour;
  if (Image* spot = together && theirs.spot ? theirs.spot->Get<Image>() : nullptr) spot->border = partnerColour;
  winner = 0;
  grown = thump = tremble = hit = 0;
  decisive = cheering = false;
  myTruck = theirTruck = {};
  Show(StreetState::Waiting);
  ShowWorth(asked);
  if (houses && !together) houses->picture = Texture::Load(fmt::format("cards/street{}", asked));  // as many houses
  for (const Side* side : {&mine, &theirs}) {
    ShowPart(side->truck, false);
    ShowPart(side->spot, false);
    ShowPart(side->plate, false);
    if (side->plate) side->plate->transform->SetScale(vec3(1));
    ShowPart(side->applause, false);
  }
  ShowPart(scorePlate, false);
  ShowPart(readyMark, false);
  if (call) ShowPart(Ref(call->object->Parent()), false);
  for (const Guest& guest : guests) Destroy(guest.image->object);
  guests.clear();
  AddGuests(GuestsOf(street, together));
  ShowPart(dust, false);
  for (const Side* side : {&theirs, &mine}) {  // again before the crowd
    if (!crowd || !side->truck || side->truck->object->Parent() == object) continue;
    side->truck->object->SetParent(object, false);
    side->truck->object->SetSiblingIndex(crowd->SiblingIndex() + 1);
  }
  Lay();
}

void StreetTile::ShowWorth(int worth) {
  // Together it is a number to be reached by trucks, not one of guests.
  Write(worthText, together ? std::to_string(worth) : fmt::format("{} <sprite=people>", worth));
}

void StreetTile::AddGuests(int count) {
  for (int i = 0; i < count && guestPrefab && crowd; ++i) {
    Guest guest{.image = CopyObject(guestPrefab.Get(), crowd.Get())->Get<Image>()};
    guest.image->object->SetActive(true);
    guest.image->picture = GuestPicture();
    guest.phase = Random::Range(0.f, 6.f);
    guests.push_back(std::move(guest));
  }
}

void StreetTile::Open(bool decides) {
  decisive = decides;
  Show(StreetState::Present);
  ShowPart(mine.spot, true);
  ShowPart(theirs.spot, true);
  Move().Append(growSeconds, Ease::OutCubic, [this](float t) {
    grown = t;
    Lay();
  });
}

void StreetTile::Send(bool isMine, const std::shared_ptr<Texture>& picture, std::optional<vec3> from) {
  Side& side = Of(isMine);
  Truck& truck = isMine ? myTruck : theirTruck;
  if (!side.truck) return;
  side.truck->picture = picture;
  side.truck->object->SetActive(true);
  ShowPart(side.spot, false);
  truck.shown = true;
  if (from) truck.from = FromFoot(*transform, *from);
  Move().Append(from ? flightSeconds : 0.01f, Ease::OutCubic, [this, isMine](float t) {
    (isMine ? myTruck : theirTruck).sent = t;
    Lay();
  });
}

void StreetTile::ShowReady() { ShowPart(readyMark, true); }

void StreetTile::RollIn(float seconds) {
  if (crowd && theirs.truck) crowd->SetSiblingIndex(theirs.truck->object->SiblingIndex());  // nobody is covered
  Move().Append(seconds, Ease::OutCubic, [this](float t) {
    myTruck.met = theirTruck.met = t;
    Lay();
  });
}

void StreetTile::StampNumbers(const StreetMatch::Picks& pulls, float seconds) {
  for (bool isMine : {true, false}) {
    const Side& side = Of(isMine);
    if (!side.plate) continue;
    Write(side.number, std::to_string(pulls[isMine ? 0 : 1]));
    ShowPart(side.plate, true);
    Move().Append(seconds, Ease::InCubic,
                  [plate = side.plate](float t) { plate->transform->SetScale(vec3(Lerp(stampedFrom, 1, t))); });
  }
}

void StreetTile::Tremble(float seconds) {
  Move().Append(seconds, Ease::Linear, [this](float t) {
    tremble = t < 1 ? t : 0;
    Lay();
  });
}

void StreetTile::Collide(float seconds) {
  Move().Append(seconds, Ease::InBack, [this](float t) {
    myTruck.charged = theirTruck.charged = t;
    Lay();
  });
  RaiseDust(0, seconds);
}

void StreetTile::RaiseDust(float at, float after) {
  if (!dust) return;
  Move().Wait(after).Append(dustSeconds, Ease::OutCubic, [this, at](float t) {
    Rect& cloud = static_cast<Rect&>(*dust->transform);
    cloud.SetAt({at, cloud.At().y});
    dust->SetActive(t < 1);
    const auto& puffs = dust->Children();
    for (size_t i = 0; i < puffs.size(); ++i) {
      const float angle = std::numbers::pi_v<float> * float(i) / float(puffs.size() - 1);
      Rect& puff = static_cast<Rect&>(*puffs[i]->transform);
      puff.SetAt(dustFlies * t * vec2(std::cos(angle), 0.6f * std::sin(angle)));
      puff.SetScale(vec3(0.4f + t));
      puffs[i]->Get<Image>()->colour.value.a = 1 - t;
    }
  });
}

void StreetTile::Flash(Tint light, float strength) {
  if (!flash) return;
  flash->colour = light;
  flash->object->SetActive(true);
  Move().Append(flashSeconds, Ease::OutCubic, [this, strength](float t) {
    Fade(flash, strength * (1 - t));
    if (t >= 1) ShowPart(flash, false);
  });
}

void StreetTile::Applaud(const StreetMatch::Picks& applause, float seconds) {
  for (bool isMine : {true, false}) {
    const size_t i = isMine ? 0 : 1;
    const Side& side = Of(isMine);
    Write(side.applauseText, fmt::format("<sprite=applause> +{}", applause[i]));
    if (applause[i] > 0) Pop(this, side.applause, seconds);
  }
}

void StreetTile::Declare(int whoWon, bool fed, float pause, float howHard) {
  winner = whoWon;
  hit = howHard;
  if (winner == 0 && !fed) return;
  if (winner != 0) {
    KeepWithinFrame(Of(winner < 0));
    RaiseDust(losersPlace * float(winner), flungSeconds);
    Show(winner > 0 ? StreetState::Mine : StreetState::Theirs);
  }
  for (bool isMine : {true, false}) {
    const bool won = fed || winner == (isMine ? 1 : -1);
    const vec2 sizes = won ? winnersPlate : losersPlate;
    const float size = Lerp(sizes.x, sizes.y, hit), swells = won ? plateSwells : 0;
    Move().Append(plateSeconds, Ease::OutCubic, [this, isMine, size, swells](float t) {
      if (const Side& side = Of(isMine); side.plate)
        side.plate->transform->SetScale(vec3(Lerp(1, size, t) + swells * Arc(t)));
    });
    Move().Append(won ? cheerSeconds : flungSeconds, won ? Ease::OutCubic : Ease::Linear, [this, isMine, won](float t) {
      Truck& truck = isMine ? myTruck : theirTruck;
      (won ? truck.cheer : truck.beaten) = t;
      Lay();
    });
  }
  Move().Append(pause, Ease::Linear, [this](float t) { thump = t; });
  for (size_t i = 0; i < guests.size(); ++i)
    Move()
        .Wait(pause + BetweenHops() * float(i))
        .Append(HopLasts(), Ease::Linear,
                [this, i](float t) {
                  if (i < guests.size()) guests[i].hop = t;
                })
        .Call([this] { guestLanded(); });
}

void StreetTile::Call(const std::string& words, Tint colour) {
  if (!call) return;
  Write(call, words);
  SceneObject* plate = call->object->Parent();
  plate->Get<Image>()->colour = colour;
  Pop(this, Ref(plate), callSeconds);
}

std::string StreetTile::Drawn(const StreetMatch::Street& played, int side) {
  const int applause = played.applause[size_t(side)];
  return fmt::format("{}{}", played.numbers[size_t(side)] - applause, applause > 0 ? " <sprite=applause>" : "");
}

void StreetTile::Settle(const StreetMatch::Street& played, int me) {
  if (call) ShowPart(Ref(call->object->Parent()), false);
  if (together)
    Show(played.fed ? StreetState::Mine : StreetState::Nobody);
  else if (winner == 0)
    Show(StreetState::Nobody);
  else
    Show(winner > 0 ? StreetState::Mine : StreetState::Theirs);
  for (bool isMine : {true, false}) {
    const Side& side = Of(isMine);
    ShowPart(side.plate, false);
    ShowPart(side.spot, false);
    ShowPart(side.applause, false);
    KeepWithinFrame(side);
    Write(side.score, Drawn(played, isMine ? me : 1 - me));
    const bool better = together ? played.fed : winner == (isMine ? 1 : -1);
    if (!side.score || !side.plate) continue;
    side.score->colour = side.plate->colour;
    if (!better) side.score->colour.value.a = losersScore;
  }
  ShowPart(scorePlate, true);
  Move().Append(growSeconds, Ease::InOutCubic, [this](float t) {
    grown = 1 - t;
    myTruck.settled = theirTruck.settled = t;
    Lay();
  });
}

void StreetTile::GiveGuestsTo(StreetTile& next) {
  for (Guest& guest : guests) {
    const vec3 place = guest.image->transform->WorldPosition();
    guest.image->object->SetParent(next.crowd.Get(), false);
    guest.from = FromFoot(*next.crowd->transform, place);
    guest.walk = 0;
    next.guests.push_back(guest);
  }
  guests.clear();
  next.asked += asked;
  next.ShowWorth(next.asked);
  next.Move().Append(2 * hopSeconds, Ease::InOutCubic, [&next](float t) {
    for (Guest& guest : next.guests) guest.walk = std::max(guest.walk, t);
  });
}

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
  place.x += trembles * tremble * std::sin(float(Time::now) * tremblesASecond * 2 * std::numbers::pi_v<float>);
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
  Fade(side.truck, alpha);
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
    if (guest.from) place = Between(*guest.from, place, guest.walk) + vec2(0, walkHeight * Arc(guest.walk));
    place.y += hopHeight * Arc(guest.hop) + happy * std::abs(std::sin(float(Time::now) * 5 + guest.phase));
    guest.image->GetRect().SetAt(place);
    guest.image->GetRect().SetSize(Between(Between(Between({66, 132}, {104, 208}, grown), beforeTrucks, met),
                                           Between({44, 88}, beforeTrucks, grown), guest.hop));
  }
}
