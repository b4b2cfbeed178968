#include "game/driving/screens/BonusPartsScreenTracking.h"

#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/progression/crates/BonusPartsPopup.h"

REGISTER(BonusPartsScreenTracking)

namespace {

void ReportMods(const char* type, const std::string& partName, std::string detail = {}) {
  Assets::Scripts::PlayerStat::Report(
      "Join Group", {.counter = "mods",
                     .type = type,
                     .game_mode = fmt::format("{}_{}", PlayerInfo::Instance()->CurrentCarId(), partName),
                     .game_mode_2 = std::move(detail)});
}

// The cars that a part fits: "2u" means all cars of tier 2, otherwise it is the first car id in the part's list.
std::string ScopeOf(const CarBonusPart& part) {
  if (part.ValidForAllCarsOfTier != -1) return fmt::format("{}u", part.ValidForAllCarsOfTier);
  return part.ValidCarIds.empty() ? "" : std::to_string(part.ValidCarIds[0]);
}

std::string DescribePart(const CarBonusPart& part) {
  return fmt::format("{}_{}_{}", ScopeOf(part), part.PartName, part.NumStars);
}

bool FitsNoCar(const CarBonusPart& part) { return part.ValidForAllCarsOfTier == -1 && part.ValidCarIds.empty(); }

void ReportOpened(const std::string& partName) { ReportMods("mods_window_open", partName); }
void ReportChosen(const CarBonusPart& part) { ReportMods("choose_mod", part.PartName, DescribePart(part)); }
void ReportReplaced(const CarBonusPart& part) {
  ReportMods("delete_mod", part.PartName, FitsNoCar(part) ? "" : DescribePart(part));
}
// This report marks parts for a whole tier with another "u" at the end.
void ReportApplied(int, const CarBonusPart& part) {
  const char* wholeTier = part.ValidForAllCarsOfTier != -1 ? "u" : "";
  ReportMods("equip_mod", part.PartName, FitsNoCar(part) ? "" : DescribePart(part) + wholeTier);
}

}  // namespace

void BonusPartsScreenTracking::OnStart() {
  if (bonusPartsPopup) {
    bonusPartsPopup->OnBonusPartsPopupOpened.Add(this, &ReportOpened);
    bonusPartsPopup->OnBonusPartSelected.Add(this, &ReportChosen);
    bonusPartsPopup->OnBonusPartReplaced.Add(this, &ReportReplaced);
  }
  PlayerInfo::Instance()->OnBonusPartApplied.Add(this, &ReportApplied);
}
