#include "game/cards/menus/ProfileListeners.h"

#include "engine/base/Format.h"
#include "game/cards/arenas/ArenaIconDisplay.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/menus/AvatarPrefab.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/texts/TextStyles.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(ExperienceListener)
REGISTER(ArenaLevelListener)
REGISTER(NicknameListener)
REGISTER(CurrencyListener)
REGISTER(FreemiumListener)
REGISTER(PremiumListener)
REGISTER(TicketListener)
REGISTER(TrophyListener)
REGISTER(PlayerHUD)

using StandardUI::Scripts::Utils::TextStyles;

namespace {

std::string Grouped(int number) { return Format("{0:n0}", number); }

// Levels start at 1.
std::string BonusOfLevel(int level) {
  const std::vector<int> bonus = UserData::ExperienceBonus();
  if (bonus.empty()) return {};
  return fmt::format("Bonus: {}%", bonus[std::clamp(level, 1, int(bonus.size())) - 1]);
}

// Each arena and each trophy milestone is reported once per player. The names of the arena reports are also listed in
// EventNames.cpp.
void ReportArenas(int level) {
  for (const int arena : {3, 2, 1}) {
    const std::string name = fmt::format("Arena_{}_Complete", arena);
    if (level < arena || QvPrefs::GetString(name, "false") != "false") continue;
    QvPrefs::SetString(name, "true");
    StandardModule::PlayerStat::Report(name, {});
  }
}
void ReportTrophies(int trophies) {
  for (const int reached : {1000, 2000, 3000}) {
    const std::string name = fmt::format("{}_pts", reached);
    if (trophies < reached) return;
    if (QvPrefs::GetInt(name) != 0) continue;
    QvPrefs::SetInt(name, 1);
    StandardModule::PlayerStat::Report(name, {});
  }
}

}  // namespace

// --- Experience

void ExperienceListener::OnEnable() {
  Subscribe(UserData::OnExperienceChange, &ExperienceListener::Refresh);
  Refresh();
}

void ExperienceListener::Refresh() {
  const UserData* player = UserData::Instance.Get();
  if (!player || player->ExperienceLevels.empty()) return;
  const std::vector<int>& levels = player->ExperienceLevels;  // points at which each level starts
  const int level = player->CurrentExperienceLevel(), points = player->ExperiencePoints();
  const int last = int(levels.size()) - 1;
  const int levelStart = levels[std::clamp(level - 1, 0, last)];
  const int progress = points - levelStart, needed = levels[std::clamp(level, 0, last)] - levelStart;

  SetText(experienceLevel, std::to_string(level));
  SetText(experienceProgress, needed > 0 ? Grouped(progress) + "/" + Grouped(needed) : Grouped(points));
  SetText(bonusInfo, BonusOfLevel(level));
  SetText(upgradeLevel, Grouped(points));
  if (experienceProgressBar) experienceProgressBar->amount = needed > 0 ? float(progress) / float(needed) : 1;
}

void ExperienceListener::OverrideExperieinceInfo(int newExperienceLevel) {
  SetText(experienceLevel, std::to_string(newExperienceLevel));
  SetText(bonusInfo, BonusOfLevel(newExperienceLevel));
}

// --- Arena and trophies

void ArenaLevelListener::OnEnable() {
  Subscribe(UserData::OnTrophyChange, &ArenaLevelListener::Refresh);
  Refresh();
}

void ArenaLevelListener::Refresh() {
  if (!UserData::Instance || !Arena::instance) return;
  const Arena& arenas = *Arena::instance;
  const int trophies = UserData::Instance->TotalTrophies(), level = arenas.GetCurrentArenaLevel(trophies);
  const int from = arenas.GetCurrentArenaTrophy(trophies), to = arenas.GetNextArenaTrophy(trophies);
  SetText(arenaLevelText, std::to_string(level + 1));
  SetText(trophyProgressText, Grouped(trophies));
  if (trophyProgressBar) trophyProgressBar->amount = from == to ? 1 : float(trophies - from) / float(to - from);
  ReportArenas(level);
  ReportTrophies(trophies);
}

void TrophyListener::OnEnable() {
  Subscribe(UserData::OnTrophyChange, &TrophyListener::Refresh);
  Refresh();
}

void TrophyListener::Refresh() {
  if (!UserData::Instance) return;
  const int trophies = UserData::Instance->TotalTrophies();
  // Negative, like the arena's `trophyLose`, so subtracting it gives the trophies back.
  const int loss = UndoGameStartDeduction && GameController::Instance
                       ? GameController::Instance->PreviewTrophyDiff(MatchResult::Lose)
                       : 0;
  SetText(Ref<Text>(Get<Text>()), Grouped(std::max(trophies, trophies - loss)));
}

// --- Name

void NicknameListener::OnEnable() {
  Subscribe(UserData::OnNameChange, &NicknameListener::Refresh);
  Subscribe(UserData::OnVipChange, &NicknameListener::Refresh);
  Refresh();
}

void NicknameListener::Refresh() {
  if (const UserData* player = UserData::Instance.Get())
    SetText(Ref<Text>(Get<Text>()), TextStyles::ApplyUsernameStyle(player->Nickname(), player->IsBattlePassUnlocked()));
}

// --- Currencies

std::string CurrencyListener::Compact(int value) {
  if (value >= 1'000'000) return Format("{0:0.##}M", double(value) / 1000000);
  if (value >= 100'000) return Format("{0:0.#}K", double(value) / 1000);
  return Grouped(value);
}

void CurrencyListener::Show(int value) { SetText(Ref<Text>(Get<Text>()), Compact(value)); }

void FreemiumListener::OnEnable() {
  Subscribe(UserData::OnFreemiumChange, &FreemiumListener::Show);
  if (UserData::Instance) Show(UserData::Instance->FreemiumCurrency());
}

void PremiumListener::OnEnable() {
  Subscribe(UserData::OnPremiumChange, &PremiumListener::Show);
  if (UserData::Instance) Show(UserData::Instance->PremiumCurrency());
}

void TicketListener::OnEnable() {
  Subscribe(UserData::OnEventTicketChange, &TicketListener::Refresh);
  Refresh();
}

void TicketListener::Refresh() {
  if (UserData::Instance) Show(UserData::Instance->EventTickets());
}

// --- Name plate

void PlayerHUD::OnEnable() {
  if (!GameController::Instance) return;
  if (isPlayer)
    ShowPlayer();
  else
    ShowOpponent();
}

void PlayerHUD::ShowPlayer() {
  const UserData* player = UserData::Instance.Get();
  if (!player) return;
  isVip = player->IsBattlePassUnlocked();
  SetText(playerName, TextStyles::ApplyUsernameStyle(player->Nickname(), isVip));
  SetText(playerTrophyCount, Grouped(originalTrophyCount ? originalTrophyCount : player->TotalTrophies()));
  SetText(playerExperienceLevel, std::to_string(ProjectControl::GetPlayerDefenceLevel()));
  SetText(playerCriticalMultiplier, fmt::format("{:.0f}%", ProjectControl::GetPlayerCritMultiplier() * 100));
  if (arenaDisplay) arenaDisplay->SetArena(player->Arena());
  ShowAvatar(player->CurrentAvatar());
}

void PlayerHUD::ShowOpponent() {
  const OpponentProfile* opponent = OpponentProfile::Instance.Get();
  if (!opponent) return;
  isVip = opponent->isVip;
  SetText(playerName, TextStyles::ApplyUsernameStyle(opponent->nickname, isVip));
  SetText(playerTrophyCount, Grouped(opponent->trophies));
  SetText(playerExperienceLevel, std::to_string(ProjectControl::GetOpponentDefenceLevel()));
  SetText(playerCriticalMultiplier, fmt::format("{:.0f}%", ProjectControl::GetOpponentCritMultiplier() * 100));
  if (arenaDisplay) arenaDisplay->SetArena(opponent->arena);
  ShowAvatar(opponent->avatar);
}

void PlayerHUD::ShowAvatar(int avatar) {
  const bool shown = Arena::instance && Arena::instance->showAvatar && CosmeticResources::AvatarsFound();
  ShowPart(avatarPrefab, shown);
  if (avatarPrefab && shown) avatarPrefab->Init(CosmeticResources::GetAvatar(avatar));
}

void PlayerHUD::ShowOriginalTrophyCount() {
  if (!UserData::Instance || !Arena::instance) return;
  const int loss = Arena::instance->GetArenaInfo(UserData::Instance->Arena()).trophyLose;  // negative
  originalTrophyCount = UserData::Instance->TotalTrophies() - loss;
  SetText(playerTrophyCount, Grouped(originalTrophyCount));
}
