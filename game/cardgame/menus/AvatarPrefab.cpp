#include "game/cardgame/menus/AvatarPrefab.h"

REGISTER(AvatarPrefab)

void AvatarPrefab::Init(const AvatarCosmetic*, ScrollView*, bool, bool, bool, int) { NotBuilt("AvatarPrefab::Init"); }
void AvatarPrefab::UpdateAvatar(int) { NotBuilt("AvatarPrefab::UpdateAvatar"); }
void AvatarPrefab::SelectAvatar() { NotBuilt("AvatarPrefab::SelectAvatar"); }
bool AvatarPrefab::ShouldShowProgressBar(const AvatarCosmetic&) const {
  NotBuilt("AvatarPrefab::ShouldShowProgressBar");
  return false;
}
void AvatarPrefab::SetGoalVariables(int&, int&) const { NotBuilt("AvatarPrefab::SetGoalVariables"); }
std::shared_ptr<Texture> AvatarPrefab::GetRankBorderSprite(int) {
  NotBuilt("AvatarPrefab::GetRankBorderSprite");
  return nullptr;
}
void AvatarPrefab::OnEnable() {}
