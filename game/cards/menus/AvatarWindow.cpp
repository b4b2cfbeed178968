#include "game/cards/menus/AvatarWindow.h"

#include "engine/interface/Layout.h"
#include "game/cards/menus/AvatarPrefab.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/UserData.h"

REGISTER(AvatarWindow)
REGISTER(AvatarListener)

void AvatarWindow::OnStart() {
  if (CosmeticResources::AvatarsFound()) PopulateContainer();
}

void AvatarWindow::PopulateContainer() {
  ClearContent();
  const AvatarDB* avatars = CosmeticResources::Avatars();
  if (!avatars || !avatarPrefab || !avatarsGridContainer) return;
  for (const AvatarCosmetic& avatar : avatars->avatarCosmetics) {
    if (avatar.hidden) continue;
    AvatarPrefab* tile = CopyObject(avatarPrefab.Get(), avatarsGridContainer.Get())->Get<AvatarPrefab>();
    if (!tile) return LogError("[AvatarWindow] the template of a tile has no AvatarPrefab");
    tile->Init(&avatar, scrollRect.Get());
    avatarInstances.push_back(tile);
  }
}

void AvatarWindow::ClearContent() {
  avatarInstances.clear();
  if (!avatarsGridContainer) return;
  const std::vector<SceneObject*> tiles = avatarsGridContainer->Children();
  for (SceneObject* tile : tiles)
    if (tile->ActiveSelf()) Discard(tile);  // inactive ones are discarded already
}

void AvatarWindow::OnEnable() {
  constexpr float duration = 1;  // seconds
  if (!scrollRect) return;
  scrollToTop.Kill();
  scrollToTop = Tween::Of(this);
  const float from = scrollRect->ScrollFraction().y;
  scrollToTop.Append(duration, Ease::OutCubic, [this, from](float t) {
    if (scrollRect) scrollRect->SetScrollFraction({scrollRect->ScrollFraction().x, Lerp(from, 1.f, t)});
  });
}

void AvatarListener::OnStart() {
  const bool shown = Arena::instance && Arena::instance->showAvatar;
  if (!shown) return object->SetActive(false);
  UserData::OnAvatarChange.Add(this, &AvatarListener::SetCurrentAvatar);
  SetCurrentAvatar(0);
}

void AvatarListener::SetCurrentAvatar(int) {
  if (const UserData* player = UserData::Instance.Get()) CosmeticResources::ShowAvatar(avatar, player->CurrentAvatar());
}
