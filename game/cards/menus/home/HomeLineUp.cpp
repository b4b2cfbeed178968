#include "game/cards/menus/home/HomeLineUp.h"

#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/Inventory.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(HomeLineUp)

void HomeLineUp::OnEnable() {
  if (trucks.empty())
    for (const Place& place : places)
      trucks.push_back({.restPosition = place.truck ? place.truck->GetRect().At() : vec2(0),
                        .shadowPosition = place.shadow ? place.shadow->Get<Rect>()->At() : vec2(0)});
  Subscribe(Inventory::OnPlayerChange, &HomeLineUp::Refresh);
  Refresh();
}

bool HomeLineUp::IsVisible() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  return menus && menus->CurrentPage() == StandardMenuPage::MainMenu && !QvModal::ModalOpen();
}

void HomeLineUp::Refresh() {
  if (shownBefore) {
    changed = true;
    visibleFor = 0;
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
    const int previousCard = std::exchange(trucks[i].card, card ? card->id : -1);
    if (!card || !place.truck || previousCard == card->id) continue;
    trucks[i].size = SizeOf(*card);
    trucks[i].strength = card->CurrentOverall();
    place.truck->GetRect().SetScale(vec3(trucks[i].size));
    place.truck->picture = AssetManager::GetSprite(card->Picture());
    if (shownBefore)
      RollIn(trucks[i]);
    else if (parade)
      DriveIn(trucks[i]);
  }
  shownBefore = true;
}

float HomeLineUp::SizeOf(const PlayerInfoStatic& card) const {
  return parade ? 1 : PlayerInfoStatic::TruckSize(card.DisplayLevel());
}

void HomeLineUp::RollIn(ShownTruck& truck) {
  constexpr float duration = 0.5f;  // seconds
  constexpr float distance = 700;   // units to the left of its place in the line-up
  truck.rolling.Kill();
  truck.rolling = Tween::Of(this).Unscaled();
  truck.rolling.Append(duration, Ease::OutBack, [&truck](float t) { truck.distanceLeft = Lerp(distance, 0.f, t); });
}

// The truck farthest to the right comes first.
void HomeLineUp::DriveIn(ShownTruck& truck) {
  constexpr float duration = 1.5f;        // seconds
  constexpr float distance = 3000;        // units to the left of its place in the line-up
  constexpr float startDelay = 0.5f;      // seconds before the first truck sets off
  constexpr float delayPerTruck = 0.18f;  // seconds from one truck to the next
  const auto trucksAhead = std::ranges::count_if(
      trucks, [&](const ShownTruck& other) { return other.restPosition.x > truck.restPosition.x; });
  truck.distanceLeft = distance;
  truck.rolling = Tween::Of(this).Unscaled();
  truck.rolling.Wait(startDelay + delayPerTruck * float(trucksAhead));
  truck.rolling.Append(duration, Ease::OutCubic, [&truck](float t) { truck.distanceLeft = Lerp(distance, 0.f, t); });
}

// A truck that was upgraded on another page doesn't grow until the player can see it. Nothing grows while a changed
// line-up waits to be shown, because another truck may take the place.
void HomeLineUp::ShowUpgrades() {
  if (changed || !Inventory::FinishedLoading() || !IsVisible()) return;
  for (size_t i = 0; i < places.size(); ++i) {
    if (!places[i].truck || trucks[i].card < 0) continue;
    const PlayerInfoStatic* card = Inventory::Instance()->GetPlayerInfoStatic(trucks[i].card);
    if (!card) continue;
    const float size = SizeOf(*card);
    if (size <= trucks[i].size) continue;
    Rect& truck = places[i].truck->GetRect();
    truck.SetScale(vec3(size));
    PlayerPrefab::AnimateTruckGrowth(truck, trucks[i].size / size);
    trucks[i].size = size;
    const int previousStrength = std::exchange(trucks[i].strength, card->CurrentOverall());
    const int gained = trucks[i].strength - previousStrength;
    if (gained > 0) ShowGain(trucks[i], truck, fmt::format("<color=#B4F01E>+{}</color>", gained));
  }
}

void HomeLineUp::ShowGain(const ShownTruck& truck, const Rect& truckRect, const std::string& words) {
  constexpr float popInTime = 0.4f, holdTime = 1.6f, fadeOutTime = 0.4f;  // seconds
  constexpr float startHeight = 0.75f;  // fraction of the truck's height at which the text appears
  constexpr float startScale = 2.6f;
  constexpr float riseDistance = 90;  // units that it rises while it fades out
  if (!strength) return;
  Text* label = CopyObject(strength->object, strength->object->Parent())->Get<Text>();
  SetText(label, words);
  Rect* place = &label->GetRect();
  const vec2 startPosition = truck.restPosition + vec2(0, truckRect.Size().y * truckRect.Scale().y * startHeight);
  Group* group = label->object->GetOrAdd<Group>();
  place->SetAt(startPosition);
  label->object->SetActive(true);
  Tween::Of(label)
      .Append(popInTime, Ease::OutBack, [=](float t) { place->SetScale(vec3(Lerp(startScale, 1.f, t))); })
      .Wait(holdTime)
      .Append(fadeOutTime, Ease::InCubic,
              [=](float t) {
                place->SetAt(startPosition + vec2(0, riseDistance * t));
                group->alpha = 1 - t;
              })
      .Call([label] { Destroy(label->object); });
}

void HomeLineUp::OnUpdate() {
  constexpr float bobHeight = 3;       // units
  constexpr float bobDuration = 1.6f;  // seconds
  constexpr float phaseStep = 0.37f;   // bobs by which each truck is ahead of the previous one
  // A changed line-up is only shown once the home page has been visible for this many seconds, because another window
  // may be about to open.
  constexpr float changeDelay = 0.4f;
  if (!shownBefore) ShowTrucks();  // the cards may be loaded after the page
  visibleFor = IsVisible() ? visibleFor + Time::delta : 0;
  if (changed && visibleFor > changeDelay) ShowTrucks();
  if (shownBefore) ShowUpgrades();
  for (size_t i = 0; i < places.size(); ++i) {
    if (!places[i].truck) continue;
    const float phase = float(Time::RealNow()) / bobDuration + float(i) * phaseStep;
    const vec2 offset(-trucks[i].distanceLeft, bobHeight * 0.5f * (1 + std::sin(phase * 2 * pi)));
    places[i].truck->GetRect().SetAt(trucks[i].restPosition + offset);
    if (places[i].shadow)
      places[i].shadow->Get<Rect>()->SetAt(trucks[i].shadowPosition - vec2(trucks[i].distanceLeft, 0));
  }
}
