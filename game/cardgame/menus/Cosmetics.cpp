#include "game/cardgame/menus/Cosmetics.h"

#include "game/Game.h"

std::string CosmeticUnlockCondition::GetUnlockInfoString() const { return {}; }
std::string CosmeticUnlockCondition::GetCosmeticTypeName() const {
  NotBuilt("CosmeticUnlockCondition::GetCosmeticTypeName");
  return {};
}
std::shared_ptr<CosmeticUnlockCondition> CosmeticUnlockCondition::GetUnlockConditionClass(UnlockConditions) {
  NotBuilt("CosmeticUnlockCondition::GetUnlockConditionClass");
  return nullptr;
}

std::string AvatarCosmetic::GetCosmeticName() const { return avatarName; }
std::string EmoteCosmetic::GetCosmeticName() const { return emoteName; }

const AvatarCosmetic* AvatarDB::GetAvatar(int id) const {
  const auto found = std::find_if(avatarCosmetics.begin(), avatarCosmetics.end(),
                                  [&](const AvatarCosmetic& avatar) { return avatar.avatarId == id; });
  return found == avatarCosmetics.end() ? nullptr : &*found;
}
const EmoteCosmetic* EmoteDB::GetEmote(int id) const {
  const auto found = std::find_if(emoteCosmetics.begin(), emoteCosmetics.end(),
                                  [&](const EmoteCosmetic& emote) { return emote.emoteId == id; });
  return found == emoteCosmetics.end() ? nullptr : &*found;
}
std::vector<const EmoteCosmetic*> EmoteDB::GetAiUnlocked() const {
  std::vector<const EmoteCosmetic*> shown;
  for (const EmoteCosmetic& emote : emoteCosmetics)
    if (emote.unlockCondition && emote.unlockCondition->ShouldAiUnlock()) shown.push_back(&emote);
  return shown;
}

const AvatarDB* CosmeticResources::Avatars() {
  NotBuilt("CosmeticResources::Avatars");
  return nullptr;
}
const EmoteDB* CosmeticResources::Emotes() {
  NotBuilt("CosmeticResources::Emotes");
  return nullptr;
}
const AvatarCosmetic* CosmeticResources::GetAvatar(int id) {
  const AvatarDB* avatars = Avatars();
  return avatars ? avatars->GetAvatar(id) : nullptr;
}
const EmoteCosmetic* CosmeticResources::GetEmote(int id) {
  const EmoteDB* emotes = Emotes();
  return emotes ? emotes->GetEmote(id) : nullptr;
}
bool CosmeticResources::AvatarsFound() { return Avatars() && !Avatars()->avatarCosmetics.empty(); }
bool CosmeticResources::EmotesFound() { return Emotes() && !Emotes()->emoteCosmetics.empty(); }
bool CosmeticResources::AvatarIsUnlocked(const AvatarCosmetic&) {
  NotBuilt("CosmeticResources::AvatarIsUnlocked");
  return false;
}
bool CosmeticResources::EmoteIsUnlocked(const EmoteCosmetic&) {
  NotBuilt("CosmeticResources::EmoteIsUnlocked");
  return false;
}
bool CosmeticResources::AvatarIsCurrent(const AvatarCosmetic&) {
  NotBuilt("CosmeticResources::AvatarIsCurrent");
  return false;
}
bool CosmeticResources::EmoteIsCurrent(const EmoteCosmetic&) {
  NotBuilt("CosmeticResources::EmoteIsCurrent");
  return false;
}
void CosmeticResources::CheckAllUnlocks() { NotBuilt("CosmeticResources::CheckAllUnlocks"); }
std::vector<const AvatarCosmetic*> CosmeticResources::GetAiUnlocked() {
  NotBuilt("CosmeticResources::GetAiUnlocked");
  return {};
}
void CosmeticResources::PlayerStatAvatarUnlock(int) { NotBuilt("CosmeticResources::PlayerStatAvatarUnlock"); }
void CosmeticResources::PlayerStatEmotePurchase(int, int) { NotBuilt("CosmeticResources::PlayerStatEmotePurchase"); }
void CosmeticResources::PlayerStatEmotePinch(int, int) { NotBuilt("CosmeticResources::PlayerStatEmotePinch"); }
void CosmeticResources::PlayerStatEmoteSwap(int, int) { NotBuilt("CosmeticResources::PlayerStatEmoteSwap"); }
std::string CosmeticResources::GetEmoteCurrentLevelString(int) {
  NotBuilt("CosmeticResources::GetEmoteCurrentLevelString");
  return {};
}
std::string CosmeticResources::GetEmoteCurrentSelectedString() {
  NotBuilt("CosmeticResources::GetEmoteCurrentSelectedString");
  return {};
}
