#include "game/cards/collection/lineup/RecommendedDecks.h"

#include "game/cards/record/CardReport.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(RecommendedDeckEntry)
REGISTER(RecommendedDecks)

void RecommendedDeckEntry::PopulateData(const std::vector<int>& ids, const CardList& catalogue) {
  CardList cards = StaticRosterDisplay::LineUpOf(ids, catalogue);
  std::erase(cards, nullptr);
  for (size_t i = 0; i < PlayerCardLevels.size(); ++i)
    SetText(PlayerCardLevels[i], i < cards.size() ? std::to_string(cards[i]->DisplayLevel()) : "");
  if (playerRoster) playerRoster->ManualInitializeWithInfo(cards, {}, true, false);
}

void RecommendedDecks::OnStart() {
  CardReport::Send("Tutorial Complete", {.counter = "menu", .type = "recommendedDecks"});
  InitializeRecommendedDecks();
}

void RecommendedDecks::InitializeRecommendedDecks() {
  const TextAsset text = AssetManager::Available() ? AssetManager::Instance()->LoadRecommendedDeckData() : TextAsset();
  RecommendedDeckEntries data;
  if (text) Guard("[RecommendedDecks]", [&] { FromText(*text, "RecommendedDeckData", data); });
  UpdateRecommendedDecks(data.RecommendedDecks);
}

std::vector<const RecommendedDeckEntryData*> RecommendedDecks::Fitting(
    const std::vector<RecommendedDeckEntryData>& entries, int arena) {
  int highest = 0;
  for (const RecommendedDeckEntryData& entry : entries) highest = std::max(highest, entry.arena);
  const bool beyond = highest + 1 < arena;
  const auto fits = [&](const RecommendedDeckEntryData& entry) {
    if (beyond) return entry.arena == highest;
    return entry.arena == arena || entry.arena == arena - 1;
  };
  std::vector<const RecommendedDeckEntryData*> fitting;
  for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry)
    if (fits(*entry)) fitting.push_back(&*entry);
  return fitting;
}

void RecommendedDecks::UpdateRecommendedDecks(const std::vector<RecommendedDeckEntryData>& entries) {
  if (!UserData::Instance || !Inventory::Available() || !recommendedDeckEntryObj) return;
  for (const RecommendedDeckEntryData* entry : Fitting(entries, UserData::Instance->Arena())) {
    RecommendedDeckEntry* shown = Copy(recommendedDeckEntryObj.Get(), recommendedEntryContainer.Get());
    shown->object->SetActive(true);
    shown->PopulateData(entry->cardID, Inventory::Instance()->playerInfoStatic);
  }
}
