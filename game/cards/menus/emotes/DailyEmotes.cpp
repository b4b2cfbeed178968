#include "game/cards/menus/emotes/DailyEmotes.h"

#include "engine/base/Format.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/store/ShopFile.h"
#include "game/cards/store/shop/ShopController.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/Say.h"

REGISTER(DailyEmotes)

namespace {

constexpr auto emotesFile = Constants::FileType::EmoteDeals;

}  // namespace

void DailyEmotes::OnCreate() {
  if (Instance) {
    LogError("Multiple DailyEmotes instances detected!");
    return Destroy(object);
  }
  Instance = this;
}

void DailyEmotes::OnStart() {
  if (!Arena::instance || !Arena::instance->showEmotes) {
    if (ShopSection* section = object->GetInParents<ShopSection>()) return section->DisableSection();
    return object->SetActive(false);
  }
  if (auto stored = ShopFile::Read<DailyEmotesData>(emotesFile)) dailyEmotesData = std::move(*stored);
  if (ShouldRefresh()) GenerateNewDailyEmotes();
  PopulateDailyEmotes();
  if (auto* menus = StandardUIController::IfAvailable()) menus->OnPageChanged.Add(this, &DailyEmotes::Refresh);
}

bool DailyEmotes::ShouldRefresh() const { return dailyEmotesData.currentEmotes.empty() || NextEmotes().Due(); }

bool DailyEmotes::Sells(int emoteId) const { return std::ranges::count(Offered(), emoteId) > 0 && !NextEmotes().Due(); }

// Prefers emotes that the player doesn't have yet.
void DailyEmotes::GenerateNewDailyEmotes() {
  const EmoteDB* all = CosmeticResources::Emotes();
  if (!all || all->emoteCosmetics.empty()) return LogError("Trying to populate Daily Emotes with an empty EmoteDB");
  std::vector<const EmoteCosmetic*> candidates;
  for (const EmoteCosmetic& emote : all->emoteCosmetics)
    if (emote.showInDailyShop) candidates.push_back(&emote);
  Random::ForRewards().Shuffle(candidates);
  std::ranges::stable_partition(candidates,
                                [](const EmoteCosmetic* emote) { return !CosmeticResources::EmoteIsUnlocked(*emote); });
  if (int(candidates.size()) > emotesToShow) candidates.resize(size_t(emotesToShow));
  dailyEmotesData = {GameClock::UtcNowTicks(), {}};
  for (const EmoteCosmetic* emote : candidates) dailyEmotesData.currentEmotes.push_back(emote->emoteId);
  ShopFile::Write(emotesFile, dailyEmotesData);
  Log("Saving daily emotes: {}", GetDailyEmotesAsJson());
}

void DailyEmotes::PopulateDailyEmotes() {
  if (emotePrefab && emoteContainer)
    ShowRows(tiles, Offered(), emotePrefab.Get(), emoteContainer.Get(), [](PurchaseEmoteButton& tile, int emote) {
      tile.SetEmote(CosmeticResources::GetEmote(emote), EmotePrice);
    });
  UpdateCycleRemainingText();
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && menus->shopController) menus->shopController->ResetLayout(object);
}

void DailyEmotes::UpdateCycleRemainingText() {
  const EmoteDB* all = CosmeticResources::Emotes();
  const bool anyMissing = all && std::ranges::any_of(all->emoteCosmetics, [](const EmoteCosmetic& emote) {
                            return emote.showInDailyShop && !CosmeticResources::EmoteIsUnlocked(emote);
                          });
  if (!anyMissing) return SetText(nextCycleText, "");
  if (!GameClock::IsTrusted()) return SetText(nextCycleText, Renewal::WhenOnline());
  const TimeSpan left = NextEmotes().Left();
  SetText(nextCycleText, SayTagged("txtNewEmoteCountdown", "New Emotes will appear in {0}h {1}min",
                                   int(left.TotalHours()), left.Minutes()));
}

void DailyEmotes::OnUpdate() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && menus->CurrentPage() == StandardMenuPage::Shop && !Offered().empty()) Refresh();
}

void DailyEmotes::Refresh() {
  if (ShouldRefresh()) return ForceRefresh();
  UpdateCycleRemainingText();
}

void DailyEmotes::ForceRefresh() {
  GenerateNewDailyEmotes();
  PopulateDailyEmotes();
}

std::string DailyEmotes::GetDailyEmotesAsJson() {
  if (!Instance)
    throw std::runtime_error("Cannot get Daily Emotes as JSON because there is no instance of DailyEmotes");
  return JsonText(ToJson(Instance->dailyEmotesData));
}
void DailyEmotes::LoadDailyEmotesFromJson(const std::string& json) {
  DailyEmotesData read;
  if (Instance && Guard("[DailyEmotes] import", [&] { FromText(json, "emotes", read); }))
    Instance->dailyEmotesData = std::move(read);
}
void DailyEmotes::SaveDailyEmoteDealsFromJson(const std::string& json, bool) {
  FileSave::SavePlain(emotesFile, [json] { return json; });
}
