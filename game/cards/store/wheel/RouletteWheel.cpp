#include "game/cards/store/wheel/RouletteWheel.h"

#include "engine/base/Format.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/Chests.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(WheelItem)
REGISTER(RouletteWheel)

namespace {

constexpr float stepTime = 0.02f;    // seconds; the duration of a push, and of a step in the simulation
constexpr float stopSpread = 0.45f;  // how far from the middle of a prize the wheel may stop; 1 = up to the next slot
constexpr float flickAngle = 18;     // degrees
constexpr float flickTime = 0.12f;   // seconds

// Draws an entry by its weight.
const RouletteEntry* Draw(const std::vector<RouletteEntry>& entries, int totalWeight, Random::Sequence& draws) {
  int number = draws.Range(0, totalWeight);
  for (const RouletteEntry& entry : entries) {
    number -= entry.weight;
    if (number < 0) return &entry;
  }
  return nullptr;
}

const PlayerInfoStatic* CardWithId(const std::string& id) {
  const Inventory* cards = Inventory::IfAvailable();
  const auto number = ParseInteger(id);
  return cards && number ? cards->GetPlayerInfoStatic(int(*number)) : nullptr;
}

}  // namespace

void WheelItem::Display(const RouletteEntry& entry) {
  thisEntry = entry;
  SetText(amountText, std::to_string(entry.amount));
  ShowPart(amountText, entry.amount > 1);
  for (const Colour& colour : itemBackgrounds)
    if (backgroundContainer && colour.name == entry.color) backgroundContainer->colour = colour.tint;
  if (!spriteContainer) return;
  // In the order of `icons`.
  const std::vector<std::string> kinds{"coin", "gem", "trophy", "eventticket", "common", "rare", "epic", "legendary"};
  const std::string& kind = entry.type == "cardrandom" ? entry.id : entry.type;
  const size_t iconIndex = size_t(std::ranges::find(kinds, kind) - kinds.begin());
  const std::string chestName = entry.id.substr(0, entry.id.find('_'));
  const auto chest = Parse<ChestType>(chestName);
  const PlayerInfoStatic* card = entry.type == "card" ? CardWithId(entry.id) : nullptr;
  spriteContainer->picture = nullptr;
  spriteContainer->icon.clear();
  if (iconIndex < icons.size())
    spriteContainer->icon = icons[iconIndex];
  else if (entry.type == "card")  // the id is a number, or the last part of the picture's name
    spriteContainer->picture = AssetManager::GetSprite(card ? card->Picture() : "Sprites/Players/" + entry.id);
  else if (entry.type == "chest" && chest)
    Chests::SetChestSprite(*chest, spriteContainer.Get());
  else if (entry.type == "chest")
    LogError("Invalid Chest Type in Daily Spin: {}", chestName);
  else
    LogError("[WheelItem] There is no picture of {} {}.", entry.type, entry.id);
}

void RouletteWheel::Configure(std::vector<RouletteEntry> entries, Action<const RouletteEntry&> rewardCallback,
                              uint64_t seed) {
  // Keep the order of these draws, so that the wheel stays the same all day, even across an update of the game.
  Random::Sequence draws(seed);
  push = draws.Range(0.75f, 1.25f);
  onWon = std::move(rewardCallback);
  activeEntries.clear();
  std::erase_if(entries, [](const RouletteEntry& entry) { return entry.type.empty() || entry.weight <= 0; });
  int totalWeight = 0;
  for (const RouletteEntry& entry : entries) totalWeight += entry.weight;
  if (totalWeight > 0)
    for (int i = 0; i < wheelItems; ++i) activeEntries.push_back(*Draw(entries, totalWeight, draws));
  else
    LogError("[RouletteWheel] There is no prize to win.");
  if (wheelItemPrefab && wheelItemContainer) {
    ShowRows(activeItems, activeEntries, wheelItemPrefab.Get(), wheelItemContainer.Get(),
             [](WheelItem& item, const RouletteEntry& entry) { item.Display(entry); });
    for (size_t i = 0; i < activeItems.size(); ++i)
      activeItems[i]->transform->SetAngles({0, 0, float(i) * SlotAngle()});
  }
  angle = speed = 0;
  shownIndex = -1;
  ShowTurn();
  if (spinButton) spinButton->interactable = !activeEntries.empty();
}

// Friction alone would often stop the wheel between two prizes, so the push is made a little stronger or weaker.
void RouletteWheel::Spin() {
  if (Spinning() || activeEntries.empty()) return;
  if (spinButton) spinButton->interactable = false;
  angle = std::fmod(angle, 360.f);
  pendingTime = 0;
  const float pushed = glm::degrees(push * spinForce * stepTime);
  const float end = (angle + pushed * pushed / (2 * friction)) / SlotAngle();  // in slots
  speed = std::sqrt(2 * friction * (SlotAngle() * Lerp(std::round(end), end, stopSpread) - angle));
}

int RouletteWheel::CurrentIndex() const {
  const int first = wheelItems * 3 / 4;  // the pointer is three quarters round the wheel
  const int passed = int(std::floor(angle / SlotAngle() + 0.5f));
  return (first + passed) % wheelItems;
}

const RouletteEntry* RouletteWheel::UnderPointer() const {
  return activeEntries.empty() ? nullptr : &activeEntries[CurrentIndex()];
}

// Simulates the wheel in fixed steps, so that the result doesn't depend on the frame rate.
void RouletteWheel::Turn(float seconds) {
  pendingTime += seconds;
  for (; Spinning() && pendingTime >= stepTime; pendingTime -= stepTime) Step();
}

void RouletteWheel::Step() {
  angle += (speed - friction * stepTime / 2) * stepTime;  // with the average speed of this step
  speed -= friction * stepTime;
  if (speed > 0) return;
  speed = 0;
  const RouletteEntry won = *UnderPointer();  // a copy, because the owner may configure the wheel again
  std::exchange(onWon, {})(won);
}

void RouletteWheel::TurnToEnd() {
  while (Spinning()) Step();
}

void RouletteWheel::OnUpdate() {
  Turn(Time::delta);
  flick = std::max(flick - Time::delta / flickTime, 0.f);
  ShowTurn();
}

void RouletteWheel::ShowTurn() {
  if (wheelItemContainer) wheelItemContainer->transform->SetAngles({0, 0, -angle});
  if (stopper) stopper->SetAngles({0, 0, flick * flickAngle});
  if (activeEntries.empty() || shownIndex == CurrentIndex()) return;
  shownIndex = CurrentIndex();
  if (currentReward) currentReward->Display(*UnderPointer());
  if (Spinning()) flick = 1;
}
