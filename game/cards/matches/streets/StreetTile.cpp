#include "game/cards/matches/streets/StreetTile.h"

#include "game/cards/matches/ArenaPlace.h"

REGISTER(StreetTile)

namespace {

constexpr float growSeconds = 0.3f;
constexpr Ease growEase = Ease::InOutCubic;  // the same for the street that shrinks, so that the others stay in place
constexpr float flightSeconds = 0.28f;       // of a truck from the hand to its street
constexpr float hopSeconds = 0.34f, hopStagger = 0.08f;
constexpr float walkSeconds = 1.1f, walkStagger = 0.12f;  // to the next street
constexpr float showdownScale = 1.1f, thumpPerGuest = 0.012f;
constexpr float cheerSeconds = 0.45f, callSeconds = 0.22f, flungSeconds = 0.5f;
constexpr float dustSeconds = 0.5f;
constexpr float dustSpread = 150;  // canvas units
constexpr float flashSeconds = 0.45f;
constexpr float flashWhiteness = 0.7f;                               // 0 to 1; the rest is the colour of the winner
constexpr vec2 winnersPlate{1.15f, 1.36f}, losersPlate{0.9f, 0.7f};  // scale after a narrow and after a clear win
constexpr float plateSeconds = 0.3f;
constexpr float plateSwell = 0.5f;        // extra scale of the winner's plate, for a moment
constexpr int looksOfGuests = 5;          // number of pictures from cards/guest1 on, in content/cards/art/crowd.json
constexpr int targetPerGuest = 20;        // co-op: a street shows one guest for this much of the number it asks for
constexpr float losersScoreAlpha = 0.8f;  // opacity
constexpr float stampScale = 2.2f;        // initial scale of a number

// The offset of a world position from the middle of this rectangle's lower edge.
vec2 FromFoot(const Transform& transform, vec3 world) {
  const Rect& rect = static_cast<const Rect&>(transform);
  return vec2(rect.FromWorld(world)) - rect.Low() - vec2(rect.Extent().x / 2, 0);
}

// Scales a part up from zero, with a slight overshoot.
void Pop(StreetTile* owner, const Ref<SceneObject>& part, float seconds) {
  if (!part) return;
  part->SetActive(true);
  part->transform->SetScale(vec3(0.01f));
  owner->Move().Append(seconds, Ease::OutBack, [part](float t) {
    if (part) part->transform->SetScale(vec3(std::max(t, 0.01f)));
  });
}

}  // namespace

float StreetTile::GuestRunSeconds() const { return HopDuration() + HopInterval() * float(guests.size()); }
float StreetTile::HopDuration() const { return hopSeconds * (1 + Hesitation()); }
float StreetTile::HopInterval() const { return hopStagger * (1 - hit); }  // after a clear win they all run at once
float StreetTile::Hesitation() const {
  constexpr float hesitatesBelow = 0.3f;  // fraction of the hardest hit
  return coop ? 0 : std::max(1 - hit / hesitatesBelow, 0.f);
}
float StreetTile::Width() const { return Lerp(smallSize.x, largeSize.x, grown) * Magnified(); }
int StreetTile::GuestsOf(const StreetMatch::Street& street, bool coop) {
  return coop ? street.worth / targetPerGuest : street.OwnGuests();
}

std::shared_ptr<Texture> StreetTile::GuestPicture() {
  return Texture::Load(fmt::format("cards/guest{}", Random::Range(1, looksOfGuests + 1)));
}

Tint StreetTile::ColourOf(int who) const {
  const Ref<Image>& plate = who > 0 ? mine.plate : theirs.plate;
  return plate ? plate->colour : Tint();
}

float StreetTile::Magnified() const {
  return Lerp(1, showdown ? showdownScale : 1, grown) + thumpPerGuest * float(guests.size()) * std::sin(pi * thump);
}

void StreetTile::Hurry() {
  for (size_t i = 0; i < movements.size(); ++i) Tween(movements[i]).Complete();  // a copy, because this may call Move()
}

// Set the returned tween up at once: the next call may invalidate the reference.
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

void StreetTile::Wait(const StreetMatch::Street& street, bool isCoop) {
  for (Tween& movement : movements) movement.Kill();
  movements.clear();
  coop = isCoop;
  totalWorth = street.worth;
  if (coop && theirs.plate) theirs.plate->colour = partnerColour;
  if (coop && theirs.spot)
    if (Image* spot = theirs.spot->Get<Image>()) spot->border = partnerColour;
  winner = 0;
  grown = thump = tremble = hit = 0;
  showdown = cheering = false;
  myTruck = theirTruck = {};
  Show(StreetState::Waiting);
  ShowWorth(totalWorth);
  if (houses) {
    const std::string picture = coop ? houses->picture->path : fmt::format("cards/street{}", totalWorth);
    houses->picture = Texture::Load(ArenaPlace::WithTimeOfDay(picture));  // with as many houses as guests
  }
  const Tint* ofHour = Lookup(hours, std::string(ArenaPlace::TimeOfDay()));
  light = ofHour ? *ofHour : Tint();
  for (const Side* side : {&mine, &theirs}) {
    if (side->truck) side->truck->colour = light;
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
  AddGuests(GuestsOf(street, coop));
  ShowPart(dust, false);
  for (const Side* side : {&theirs, &mine}) {  // back in front of the crowd
    if (!crowd || !side->truck || side->truck->object->Parent() == object) continue;
    side->truck->object->SetParent(object, false);
    side->truck->object->SetSiblingIndex(crowd->SiblingIndex() + 1);
  }
  UpdateLayout();
}

void StreetTile::ShowWorth(int worth) {
  // In co-op this is a number to reach, not a number of guests.
  SetText(worthText, coop ? std::to_string(worth) : fmt::format("{} <sprite=people>", worth));
}

void StreetTile::AddGuests(int count) {
  for (int i = 0; i < count && guestPrefab && crowd; ++i) {
    Guest guest{.image = CopyObject(guestPrefab.Get(), crowd.Get())->Get<Image>()};
    guest.image->object->SetActive(true);
    guest.image->picture = GuestPicture();
    guest.image->colour = light;
    guest.phase = Random::Range(0.f, 6.f);
    guests.push_back(std::move(guest));
  }
}

void StreetTile::Open(bool isShowdown) {
  showdown = isShowdown;
  Show(StreetState::Present);
  ShowPart(mine.spot, true);
  ShowPart(theirs.spot, true);
  Move().Append(growSeconds, growEase, [this](float t) {
    grown = t;
    UpdateLayout();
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
    UpdateLayout();
  });
}

void StreetTile::ShowReady() { ShowPart(readyMark, true); }

void StreetTile::RollIn(float seconds) {
  // Draws the guests in front of the trucks.
  if (crowd && theirs.truck) crowd->SetSiblingIndex(theirs.truck->object->SiblingIndex());
  Move().Append(seconds, Ease::OutCubic, [this](float t) {
    myTruck.met = theirTruck.met = t;
    UpdateLayout();
  });
}

void StreetTile::StampNumbers(const StreetMatch::PerSide& pulls, float seconds) {
  for (bool isMine : {true, false}) {
    const Side& side = Of(isMine);
    if (!side.plate) continue;
    SetText(side.number, std::to_string(pulls[isMine ? 0 : 1]));
    ShowPart(side.plate, true);
    Move().Append(seconds, Ease::InCubic,
                  [plate = side.plate](float t) { plate->transform->SetScale(vec3(Lerp(stampScale, 1, t))); });
  }
}

void StreetTile::Tremble(float seconds) {
  Move().Append(seconds, Ease::Linear, [this](float t) {
    tremble = t < 1 ? t : 0;
    UpdateLayout();
  });
}

void StreetTile::Collide(float seconds) {
  Move().Append(seconds, Ease::InBack, [this](float t) {
    myTruck.charged = theirTruck.charged = t;
    UpdateLayout();
  });
  RaiseDust(0, seconds);
}

void StreetTile::RaiseDust(float centreOffset, float startDelay) {
  if (!dust) return;
  Move().Wait(startDelay).Append(dustSeconds, Ease::OutCubic, [this, centreOffset](float t) {
    Rect& cloud = static_cast<Rect&>(*dust->transform);
    cloud.SetAt({centreOffset, cloud.At().y});
    dust->SetActive(t > 0 && t < 1);
    const auto& puffs = dust->Children();
    for (size_t i = 0; i < puffs.size(); ++i) {
      const float angle = pi * float(i) / float(puffs.size() - 1);
      Rect& puff = static_cast<Rect&>(*puffs[i]->transform);
      puff.SetAt(dustSpread * t * vec2(std::cos(angle), 0.6f * std::sin(angle)));
      puff.SetScale(vec3(0.4f + t));
      puffs[i]->Get<Image>()->colour.value.a = 1 - t * t * t;
    }
  });
}

void StreetTile::Flash(Tint light, float strength) {
  if (!flash) return;
  flash->colour = Lerp(light, Colour{}, flashWhiteness);
  flash->object->SetActive(true);
  Move().Append(flashSeconds, Ease::Linear, [this, strength](float t) {
    flash->colour.value.a = strength * (1 - t);
    flash->transform->SetScale(vec3(Lerp(0.6f, 1, t)));
    if (t >= 1) ShowPart(flash, false);
  });
}

void StreetTile::Applaud(const StreetMatch::PerSide& applause, float seconds) {
  for (bool isMine : {true, false}) {
    const size_t i = isMine ? 0 : 1;
    const Side& side = Of(isMine);
    SetText(side.applauseText, fmt::format("<sprite=applause> +{}", applause[i]));
    if (applause[i] > 0) Pop(this, side.applause, seconds);
  }
}

void StreetTile::Declare(const StreetMatch::Street& played, int me, float pause, float howHard) {
  if (played.winner >= 0) winner = played.winner == me ? 1 : -1;
  hit = howHard;
  if (winner == 0 && !played.fed) return;
  if (winner != 0) {
    KeepWithinFrame(Of(winner < 0));
    RaiseDust(losersPlace * float(winner), flungSeconds);
    Show(winner > 0 ? StreetState::Mine : StreetState::Theirs);
  }
  for (bool isMine : {true, false}) {
    const bool won = played.fed || winner == (isMine ? 1 : -1);
    const vec2 sizes = won ? winnersPlate : losersPlate;
    const float size = Lerp(sizes.x, sizes.y, hit), swells = won ? plateSwell : 0;
    Move().Append(plateSeconds, Ease::OutCubic, [this, isMine, size, swells](float t) {
      if (const Side& side = Of(isMine); side.plate)
        side.plate->transform->SetScale(vec3(Lerp(1, size, t) + swells * std::sin(pi * t)));
    });
    Move().Append(won ? cheerSeconds : flungSeconds, won ? Ease::OutCubic : Ease::Linear, [this, isMine, won](float t) {
      Truck& truck = isMine ? myTruck : theirTruck;
      (won ? truck.cheer : truck.beaten) = t;
      UpdateLayout();
    });
  }
  Move().Append(pause, Ease::Linear, [this](float t) { thump = t; });
  for (size_t i = 0; i < guests.size(); ++i)
    Move()
        .Wait(pause + HopInterval() * float(i))
        .Append(HopDuration(), Ease::Linear,
                [this, i](float t) {
                  if (i < guests.size()) guests[i].hop = t;
                })
        .Call([this] { guestLanded(); });
}

void StreetTile::Call(const std::string& words, Tint colour) {
  if (!call) return;
  SetText(call, words);
  SceneObject* plate = call->object->Parent();
  plate->Get<Image>()->colour = colour;
  Pop(this, Ref(plate), callSeconds);
}

std::string StreetTile::Drawn(const StreetMatch::Street& played, int side) {
  return fmt::format("{}{}", played.Pulls()[side], played.applause[side] > 0 ? " <sprite=applause>" : "");
}

void StreetTile::Settle(const StreetMatch::Street& played, int me) {
  if (call) ShowPart(Ref(call->object->Parent()), false);
  if (coop)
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
    SetText(side.score, Drawn(played, isMine ? me : 1 - me));
    if (!side.score || !side.plate) continue;
    const bool won = coop ? played.fed : winner == (isMine ? 1 : -1);
    side.score->colour = side.plate->colour;
    if (!won) side.score->colour.value.a = losersScoreAlpha;
  }
  ShowPart(scorePlate, true);
  Move().Append(growSeconds, growEase, [this](float t) {
    grown = 1 - t;
    myTruck.settled = theirTruck.settled = t;
    UpdateLayout();
  });
}

float StreetTile::GiveGuestsTo(StreetTile& next) {
  Show(StreetState::Nobody);
  float delay = 0;
  for (Guest& guest : guests) {
    const vec3 worldPosition = guest.image->transform->WorldPosition();
    guest.image->object->SetParent(next.crowd.Get(), false);
    guest.from = FromFoot(*next.crowd->transform, worldPosition);
    guest.walk = 0;
    next.Move().Wait(delay).Append(walkSeconds, Ease::Linear, [&next, i = next.guests.size()](float t) {
      if (i < next.guests.size()) next.guests[i].walk = t;
    });
    next.guests.push_back(guest);
    delay += walkStagger;
  }
  guests.clear();
  next.totalWorth += totalWorth;
  next.ShowWorth(next.totalWorth);
  return delay + walkSeconds;
}
