#include "game/cards/menus/HomeLineUp.h"

#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/Inventory.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(HomeLineUp)

void HomeLineUp::OnEnable() {
  if (standing.empty())
    for (const Place& place : places) standing.push_back({.home = place.truck ? place.truck->GetRect().At() : vec2(0)});
  Hear(Inventory::OnPlayerChange, &HomeLineUp::Refresh);
  Refresh();
}

bool HomeLineUp::Seen() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  return menus && menus->CurrentPage() == StandardMenuPage::MainMenu && !QvModal::ModalOpen();
}

void HomeLineUp::Refresh() {
  if (shownBefore) {
    changed = true;
    seenFor = 0;
  } else {
    ShowTrucks();
  }
}

void HomeLineUp::ShowTrucks() {
  changed = false;
  if (!Inventory::FinishedLoading()) {
    for (const Place& place : places) {
      ShowPart(place.truck, false);
      ShowPart(place.shadow, false);
    }
    return;
  }
  const Roster& roster = Inventory::Instance()->roster();
  for (size_t i = 0; i < places.size(); ++i) {
    const Place& place = places[i];
    const CardList* cards = Lookup(roster, place.kind);
    const PlayerInfoStatic* card = cards && !cards->empty() ? cards->front() : nullptr;
    ShowPart(place.truck, card);
    ShowPart(place.shadow, card);
    const int before = std::exchange(standing[i].card, card ? card->id : -1);
    if (!card || !place.truck || before == card->id) continue;
    standing[i].size = PlayerInfoStatic::TruckSize(card->DisplayLevel());
    standing[i].strength = card->CurrentOverall();
    place.truck->GetRect().SetScale(vec3(standing[i].size));
    place.truck->picture = AssetManager::GetSprite(card->Picture());
    if (!shownBefore) {
      if (parade) DriveIn(standing[i]);
      continue;
    }
    RollIn(standing[i]);
  }
  shownBefore = true;
}

void HomeLineUp::RollIn(Standing& truck) {
  constexpr float lasts = 0.5f, from = 700;  // seconds, units
  const size_t place = size_t(&truck - standing.data());
  truck.rolling.Kill();
  truck.rolling = Tween::Of(this).Unscaled();
  truck.rolling.Append(lasts, Ease::OutBack, [=, this](float t) { standing[place].behind = Lerp(from, 0.f, t); });
}

// Who stands farthest to the right comes first.
void HomeLineUp::DriveIn(Standing& truck) {
  constexpr float lasts = 1.5f, from = 2200, first = 0.5f, gap = 0.18f;  // seconds, units, seconds, seconds
  const size_t place = size_t(&truck - standing.data());
  const auto ahead =
      std::ranges::count_if(standing, [&](const Standing& other) { return other.home.x > truck.home.x; });
  truck.behind = from;
  truck.rolling = Tween::Of(this).Unscaled();
  truck.rolling.Wait(first + gap * float(ahead)).Append(lasts, Ease::OutCubic, [=, this](float t) {
    standing[place].behind = Lerp(from, 0.f, t);
  });
}

// One that has grown on another page waits until the player can see it.
void HomeLineUp::LetGrow() {
  if (!Inventory::FinishedLoading() || !Seen()) return;
  for (size_t i = 0; i < places.size(); ++i) {
    if (!places[i].truck || standing[i].card < 0) continue;
    const PlayerInfoStatic* card = Inventory::Instance()->GetPlayerInfoStatic(standing[i].card);
    const float size = card ? PlayerInfoStatic::TruckSize(card->DisplayLevel()) : 0;
    if (size <= standing[i].size) continue;
    Rect& truck = places[i].truck->GetRect();
    truck.SetScale(vec3(size));
    PlayerPrefab::LetTruckGrow(truck, standing[i].size / size);
    standing[i].size = size;
    const int now = card->CurrentOverall(), gained = now - std::exchange(standing[i].strength, now);
    if (gained > 0) Tell(standing[i], truck, fmt::format("<color=#B4F01E>+{}</color>", gained));
  }
}

void HomeLineUp::Tell(const Standing& truck, const Rect& shown, const std::string& words) {
  constexpr float hits = 0.4f, stands = 1.6f, leaves = 0.4f;  // seconds
  constexpr float above = 0.75f, from = 2.6f, rises = 90;     // of the truck's height; size; units
  if (!strength) return;
  Text* sign = CopyObject(strength->object, strength->object->Parent())->Get<Text>();
  Write(sign, words);
  Rect* place = &sign->GetRect();
  const vec2 at = truck.home + vec2(0, shown.Size().y * shown.Scale().y * above);
  Group* group = sign->object->Need<Group>();
  place->SetAt(at);
  sign->object->SetActive(true);
  Tween::Of(sign)
      .Append(hits, Ease::OutBack, [=](float t) { place->SetScale(vec3(Lerp(from, 1.f, t))); })
      .Wait(stands)
      .Append(leaves, Ease::InCubic,
              [=](float t) {
                place->SetAt(at + vec2(0, rises * t));
                group->alpha = 1 - t;
              })
      .Call([sign] { Destroy(sign->object); });
}

void HomeLineUp::OnUpdate() {
  constexpr float height = 3, lasts = 1.6f;  // units, seconds
  constexpr float settles = 0.4f;            // seconds
  if (!shownBefore) ShowTrucks();            // the cards may be loaded after the page
  seenFor = Seen() ? seenFor + Time::delta : 0;
  if (changed && seenFor > settles) ShowTrucks();
  if (shownBefore) LetGrow();
  for (size_t i = 0; i < places.size(); ++i) {
    if (!places[i].truck) continue;
    const float phase = float(Time::RealNow()) / lasts + float(i) * 0.37f;
    const vec2 away(-standing[i].behind, height * 0.5f * (1 + std::sin(phase * 2 * pi)));
    places[i].truck->GetRect().SetAt(standing[i].home + away);
  }
}
