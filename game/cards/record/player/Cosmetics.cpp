#include "game/cards/record/player/Cosmetics.h"

#include "engine/interface/Image.h"
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

namespace {

// Makes sure that each cosmetic has a condition of the right type, which points back to it.
template <class Cosmetics>
void Complete(Cosmetics& cosmetics) {
  for (Cosmetic& cosmetic : cosmetics) {
    auto& condition = cosmetic.unlockCondition;
    if (!condition || condition->UnlockCondition() != cosmetic.unlockConditionEnum)
      condition = CosmeticUnlockCondition::GetUnlockConditionClass(cosmetic.unlockConditionEnum);
    if (condition) condition->cosmetic = &cosmetic;
  }
}

// Loads a database as soon as its bundle is there, and returns the same one from then on. Null until then.
template <class Database, class List>
const Database* Loaded(const char* name, TextAsset (StandardModule::DataAssets::*load)(bool, const std::string&),
                       List Database::* list) {
  static std::unique_ptr<Database> loaded;
  if (loaded || !AssetManager::Available()) return loaded.get();
  const TextAsset text = (AssetManager::Instance()->*load)(false, "");  // optional, without a fallback
  if (!text) return nullptr;
  auto read = std::make_unique<Database>();
  Guard("[CosmeticResources]", [&] {
    FromText(*text, name, *read);
    Complete((*read).*list);
    loaded = std::move(read);
  });
  return loaded.get();
}

template <class T>
std::vector<const T*> UnlockedForAi(const std::vector<T>& cosmetics) {
  std::vector<const T*> shown;
  for (const T& cosmetic : cosmetics)
    if (cosmetic.unlockCondition && cosmetic.unlockCondition->ShouldAiUnlock()) shown.push_back(&cosmetic);
  return shown;
}

}  // namespace

std::string AvatarCosmetic::GetCosmeticName() const {
  return LocalizationManager::Translate("Avatar" + std::to_string(avatarId), avatarName, XMLDatabase::Data);
}
std::string EmoteCosmetic::GetCosmeticName() const {
  return LocalizationManager::Translate("Emote" + std::to_string(emoteId), emoteName, XMLDatabase::Data);
}

std::string AvatarCosmetic::NameWithKind() const {
  return SayTagged("txtAvatarNamed", "{0} Avatar", GetCosmeticName());
}
std::string EmoteCosmetic::NameWithKind() const { return SayTagged("txtEmoteNamed", "{0} Emote", GetCosmeticName()); }

const AvatarCosmetic* AvatarDB::GetAvatar(int id) const {
  const auto found = std::ranges::find(avatarCosmetics, id, &AvatarCosmetic::avatarId);
  return found == avatarCosmetics.end() ? nullptr : &*found;
}
const EmoteCosmetic* EmoteDB::GetEmote(int id) const {
  const auto found = std::ranges::find(emoteCosmetics, id, &EmoteCosmetic::emoteId);
  return found == emoteCosmetics.end() ? nullptr : &*found;
}
std::vector<const EmoteCosmetic*> EmoteDB::GetAiUnlocked() const { return UnlockedForAi(emoteCosmetics); }

// --- Catalogue and ownership

const AvatarDB* CosmeticResources::Avatars() {
  return Loaded("AvatarDB", &StandardModule::DataAssets::LoadAvatarDB, &AvatarDB::avatarCosmetics);
}
const EmoteDB* CosmeticResources::Emotes() {
  return Loaded("EmoteDB", &StandardModule::DataAssets::LoadEmoteDB, &EmoteDB::emoteCosmetics);
}
const AvatarCosmetic* CosmeticResources::GetAvatar(int id) {
  const AvatarDB* avatars = Avatars();
  return avatars ? avatars->GetAvatar(id) : nullptr;
}
bool CosmeticResources::ShowAvatar(const Ref<Image>& image, int id) {
  const AvatarCosmetic* avatar = GetAvatar(id);
  const Sprite picture = avatar ? AssetManager::GetSprite(avatar->avatarSprite) : nullptr;
  if (image && picture) image->picture = picture;
  return picture != nullptr;
}
const EmoteCosmetic* CosmeticResources::GetEmote(int id) {
  const EmoteDB* emotes = Emotes();
  return emotes ? emotes->GetEmote(id) : nullptr;
}
bool CosmeticResources::AvatarsFound() { return Avatars() && !Avatars()->avatarCosmetics.empty(); }
bool CosmeticResources::EmotesFound() { return Emotes() && !Emotes()->emoteCosmetics.empty(); }

bool CosmeticResources::AvatarIsUnlocked(const AvatarCosmetic& avatar) {
  return UserData::Instance && Contains(UserData::Instance->UnlockedAvatars(), avatar.avatarId);
}
bool CosmeticResources::EmoteIsUnlocked(const EmoteCosmetic& emote) {
  return UserData::Instance && Contains(UserData::Instance->UnlockedEmotes(), emote.emoteId);
}
bool CosmeticResources::AvatarIsCurrent(const AvatarCosmetic& avatar) {
  return UserData::Instance && UserData::Instance->CurrentAvatar() == avatar.avatarId;
}
bool CosmeticResources::EmoteIsCurrent(const EmoteCosmetic& emote) {
  return UserData::Instance && Contains(UserData::Instance->CurrentEmotes(), emote.emoteId);
}

void CosmeticResources::CheckAllUnlocks() {
  if (!UserData::FinishedLoading()) return;
  const auto earned = [](const Cosmetic& cosmetic, bool owned) {
    return !owned && cosmetic.unlockCondition && cosmetic.unlockCondition->ShouldUnlock();
  };
  if (const EmoteDB* emotes = Emotes())
    for (const EmoteCosmetic& emote : emotes->emoteCosmetics)
      if (earned(emote, EmoteIsUnlocked(emote))) UserData::Instance->UnlockEmote(emote.emoteId, true);
  if (const AvatarDB* avatars = Avatars())
    for (const AvatarCosmetic& avatar : avatars->avatarCosmetics)
      if (earned(avatar, AvatarIsUnlocked(avatar)) && UserData::Instance->UnlockAvatar(avatar.avatarId, true))
        PlayerStatAvatarUnlock(avatar.avatarId);
}

std::vector<const AvatarCosmetic*> CosmeticResources::GetAiUnlocked() {
  const AvatarDB* avatars = Avatars();
  return avatars ? UnlockedForAi(avatars->avatarCosmetics) : std::vector<const AvatarCosmetic*>();
}

// --- Reports

void CosmeticResources::PlayerStatAvatarUnlock(int avatarId) {
  CardReport::Send("Achievement", {.counter = "avatar", .type = "unlock_avatar", .type_2 = std::to_string(avatarId)});
}

namespace {

void ReportEmotePrice(const char* name, const char* counter, int price, int emoteId) {
  StandardModule::PlayerStat::Report(
      name, CardReport::WithPlayerStatus({.counter = counter,
                                          .type = "buy_emote",
                                          .type_2 = std::to_string(emoteId),
                                          .game_mode = fmt::format("0_{}_0_0_0", -price),
                                          .end_state = CosmeticResources::GetEmoteCurrentLevelString(0)}));
}

}  // namespace

void CosmeticResources::PlayerStatEmotePurchase(int price, int emoteId) {
  ReportEmotePrice("Search", "currency_grant", price, emoteId);
}
void CosmeticResources::PlayerStatEmotePinch(int price, int emoteId) {
  ReportEmotePrice("Registration Complete", "pinch", price, emoteId);
}

void CosmeticResources::PlayerStatEmoteSwap(int swappedInEmote, int swappedOutEmote) {
  StandardModule::PlayerStat::Report(
      "Tutorial Complete",
      CardReport::WithPlayerStatus(
          {.counter = "emote_roster",
           .type = "emote_roster_edit",
           .game_mode = fmt::format("{}_{}_{}", swappedInEmote, swappedOutEmote, GetEmoteCurrentSelectedString()),
           .end_state = GetEmoteCurrentLevelString(0),
           .boss_info = GetEmoteCurrentLevelString(1)}));
}

std::string CosmeticResources::GetEmoteCurrentLevelString(int emotePage) {
  constexpr size_t pageSize = 20;
  const EmoteDB* emotes = Emotes();
  if (!emotes) return {};
  const std::vector<int> defaultEmotes = StandardUI::Utils::Constants::DEFAULT_EMOTES();
  std::vector<const EmoteCosmetic*> unlockable;
  for (const EmoteCosmetic& emote : emotes->emoteCosmetics)
    if (std::ranges::count(defaultEmotes, emote.emoteId) == 0) unlockable.push_back(&emote);
  std::ranges::stable_sort(unlockable, {}, &EmoteCosmetic::emoteId);

  std::vector<std::string> entries(pageSize, "-1_0");  // the last page may have empty places
  const size_t first = pageSize * size_t(emotePage);
  for (size_t i = first; i < std::min(first + pageSize, unlockable.size()); ++i)
    entries[i - first] = fmt::format("{}_{:d}", unlockable[i]->emoteId, EmoteIsUnlocked(*unlockable[i]));
  return fmt::format("{}", fmt::join(entries, "_"));
}

std::string CosmeticResources::GetEmoteCurrentSelectedString() {
  return UserData::Instance ? fmt::format("{}", fmt::join(UserData::Instance->CurrentEmotes(), "_")) : "";
}
