#include "game/cards/record/matches/BoostedModes.h"

#include "game/cards/record/matches/MatchType.h"
#include "game/shared/save/QvPrefs.h"

namespace {

// Stored preferences contain this key, so the names of the modes must not change.
std::string BoostKey(BoostMode mode) { return std::string(NameOf(mode)) + "Boosted"; }

}  // namespace

bool BoostedModes::GetGameModeBoosted(BoostMode mode) { return QvPrefs::GetInt(BoostKey(mode)) == 1; }

void BoostedModes::SetGameModeBoosted(BoostMode mode, bool value) {
  QvPrefs::SetInt(BoostKey(mode), value);
  OnGameModeBoosted(mode, value);
}

bool BoostedModes::GetMatchTypeIsBoosted(MatchType matchType) {
  if (matchType == MatchType::Coop) return GetGameModeBoosted(BoostMode::Coop);
  return matchType == MatchType::New && GetGameModeBoosted(BoostMode::PVP);
}
