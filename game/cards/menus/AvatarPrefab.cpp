#include "game/cards/menus/AvatarPrefab.h"

#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/menus/CosmeticConditions.h"
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(AvatarPrefab)

void AvatarPrefab::Init(const AvatarCosmetic* newAvatar, ScrollView* scrollRect, bool locked, bool isCurrent,
                        bool interactable, int trophies) {
  if (!newAvatar) return LogWarning("Not initing null avatar");
  if (trophies < 0) {
    const OpponentProfile* opponent = OpponentProfile::Instance.Get();
    const int playerTrophies = UserData::Instance ? UserData::Instance->TotalTrophies() : 0;
    trophies = (isPlayer || !opponent) ? playerTrophies : opponent->trophies;
  }
  avatar = newAvatar;
  showLocked = locked;
  showIsCurrent = isCurrent;
  if (avatarImage) avatarImage->picture = AssetManager::GetSprite(avatar->avatarSprite);
  UpdateAvatar(trophies);
  if (!button) return;
  if (scrollRect) button->SetScrollRect(scrollRect);
  button->interactable = interactable;
}

void AvatarPrefab::UpdateAvatar(int trophies) {
  if (!avatar) return;
  const bool locked = showLocked && !CosmeticResources::AvatarIsUnlocked(*avatar);
  const bool current = CosmeticResources::AvatarIsCurrent(*avatar);
  if (showIsCurrent) {
    ShowPart(checkmark, current);
    if (button) button->chosen = current;
  }
  if (avatarImage) avatarImage->SetRenderGrayscale(locked);
  SetText(nameText, avatar->GetCosmeticName());
  ShowPart(nameText, !locked);
  ShowPart(lockedMark, locked);

  ShowPart(goalProgressContainer, false);
  if (ShouldShowProgressBar(*avatar)) {
    int done = 0, target = -1;
    SetGoalVariables(done, target);
    if (target == -1)
      return LogWarning("Should show progress bar for ID:{}, but no target set in SetGoalVariables()!",
                        avatar->avatarId);
    ShowPart(goalProgressContainer, true);
    ShowPart(lockedMark, false);
    if (goalProgress) goalProgress->SetValue(float(done) / float(target));
    SetText(goalProgressText, fmt::format("{}/{}", done, target));
  }

  ShowPart(DefaultBorder, !UseRankBorder);
  ShowPart(RankBorder, UseRankBorder);
  if (UseRankBorder && rankBorderImage && Arena::instance)
    rankBorderImage->picture = GetRankBorderSprite(Arena::instance->GetCurrentArenaLevel(trophies));
}

// Only the conditions that SetGoalVariables() can measure have a progress bar.
bool AvatarPrefab::ShouldShowProgressBar(const AvatarCosmetic& cosmetic) const {
  return showLocked &&
         IsOneOf(cosmetic.unlockConditionEnum, {UnlockConditions::DefeatBoss, UnlockConditions::WinGames}) &&
         !CosmeticResources::AvatarIsUnlocked(cosmetic);
}

void AvatarPrefab::SetGoalVariables(int& current, int& target) const {
  const CosmeticUnlockCondition* condition = avatar ? avatar->unlockCondition.get() : nullptr;
  if (const auto* boss = dynamic_cast<const CosmeticUnlockDefeatBoss*>(condition)) {
    current = boss->Defeats().value_or(0);
    target = boss->minDefeats;
  } else if (const auto* games = dynamic_cast<const CosmeticUnlockWinGames*>(condition)) {
    current = games->Wins();
    target = games->minWins + 1;  // `minWins` has to be exceeded
  }
  current = std::max(current, 0);
}

std::shared_ptr<Texture> AvatarPrefab::GetRankBorderSprite(int arenaId) {
  using namespace StandardUI::Utils::Constants;
  const int rank = std::min(arenaId + 1, HIGHEST_AVATAR_BORDER_RANK);
  return AssetManager::GetSprite(RESOURCE_AVATAR_BORDER + std::to_string(rank));
}

void AvatarPrefab::SelectAvatar() {
  if (!avatar || !UserData::Instance) return;
  if (CosmeticResources::AvatarIsUnlocked(*avatar)) return UserData::Instance->SetCurrentAvatar(avatar->avatarId);
  if (avatar->unlockCondition) ToastInMenuNow(avatar->unlockCondition->GetUnlockInfoString());
}

void AvatarPrefab::OnEnable() {
  if (!skipAvatarUpdate) Subscribe(UserData::OnAvatarChange, &AvatarPrefab::UpdateAvatar);
}
