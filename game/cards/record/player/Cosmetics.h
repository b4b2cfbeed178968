#pragma once
#include "game/Game.h"

namespace engine {
class Image;
}
struct Cosmetic;

// How a cosmetic, which is an avatar or an emote, is unlocked. Each of these values has a class in CosmeticConditions.h
// and an entry in `makers` in its source file.
enum class UnlockConditions : int {
  AlwaysUnlocked,
  DefeatBoss,
  GetCard,
  BuyInShop,
  BattlePass,
  TrophyRoad,
  CoopWaves,
  WinGames,
  NotUnlockable,
  SpecialEvent
};

// The unlock condition of one cosmetic, with its own parameters.
struct CosmeticUnlockCondition {
  const Cosmetic* cosmetic = nullptr;

  virtual ~CosmeticUnlockCondition() = default;
  virtual std::string GetUnlockInfoString() const;       // shown when a locked cosmetic is tapped
  virtual bool ShouldUnlock() const { return false; }    // the player has earned it
  virtual bool ShouldAiUnlock() const { return false; }  // a computer opponent may show it; partly random
  virtual UnlockConditions UnlockCondition() const = 0;
  virtual std::string GetUnlockSpecificText() const { return {}; }  // the boss that has to be defeated
  std::string GetCosmeticTypeName() const;
  // Creates a condition with default parameters.
  static std::shared_ptr<CosmeticUnlockCondition> GetUnlockConditionClass(UnlockConditions kind);
};

// A condition as content writes it: { "type": "CosmeticUnlockWinGames", "minWins": 4 }
struct OwnedUnlockCondition : std::shared_ptr<CosmeticUnlockCondition> {
  using Base = std::shared_ptr<CosmeticUnlockCondition>;
  using Base::operator=;
  void ReadJson(const Json& json, ReadContext& context);
  Json WriteJson() const { return {}; }
};

struct Cosmetic {
  // Decides how the cosmetic is unlocked. If `unlockCondition` is missing or of another type, a default one of this
  // type replaces it.
  UnlockConditions unlockConditionEnum = UnlockConditions::BuyInShop;
  OwnedUnlockCondition unlockCondition;

  virtual ~Cosmetic() = default;
  virtual int GetCosmeticId() const = 0;
  virtual std::string GetCosmeticName() const = 0;
  virtual std::string NameWithKind() const = 0;  // "Quack Emote"
};

// A portrait beside the player's name.
struct AvatarCosmetic : Cosmetic {
  std::string avatarSprite;  // a picture for AssetManager::GetSprite
  std::string avatarName;
  int avatarId = -1;    // save files contain it, so it must never change
  bool hidden = false;  // not listed among the avatars

  int GetCosmeticId() const override { return avatarId; }
  std::string GetCosmeticName() const override;
  std::string NameWithKind() const override;
};
FIELDS(AvatarCosmetic, unlockConditionEnum, unlockCondition, avatarSprite, avatarName, avatarId, hidden)

// An emote that players can show each other during a match.
struct EmoteCosmetic : Cosmetic {
  std::string staticEmoteSprite;  // for places where it isn't animated
  std::string emoteName = "Default Emote";
  int emoteId = -1;  // save files contain it, so it must never change
  bool hidden = false;
  bool showInDailyShop = true;
  bool isLegendary = false;
  std::string emotePrefab;  // the template that plays it

  int GetCosmeticId() const override { return emoteId; }
  std::string GetCosmeticName() const override;
  std::string NameWithKind() const override;
};
FIELDS(EmoteCosmetic, unlockConditionEnum, unlockCondition, staticEmoteSprite, emoteName, emoteId, hidden,
       showInDailyShop, isLegendary, emotePrefab)

// Cosmetics never move in memory, so it is safe to keep pointers to them.
struct AvatarDB {
  std::vector<AvatarCosmetic> avatarCosmetics;
  const AvatarCosmetic* GetAvatar(int id) const;  // the first one with this id
};
FIELDS(AvatarDB, avatarCosmetics)
struct EmoteDB {
  std::vector<EmoteCosmetic> emoteCosmetics;
  const EmoteCosmetic* GetEmote(int id) const;
  bool HasEmote(int id) const { return GetEmote(id); }
  // The emotes that a computer opponent may show. The choice is random, so keep the result.
  std::vector<const EmoteCosmetic*> GetAiUnlocked() const;
};
FIELDS(EmoteDB, emoteCosmetics)

// All avatars and emotes, and which of them the player has.
struct CosmeticResources {
  static const ::AvatarDB* Avatars();  // loaded on first use; null until the content is available
  static const ::EmoteDB* Emotes();
  static const AvatarCosmetic* GetAvatar(int id);
  static const EmoteCosmetic* GetEmote(int id);
  // Returns false and changes nothing if the avatar has no picture.
  static bool ShowAvatar(const Ref<Image>& image, int id);
  static bool AvatarsFound();
  static bool EmotesFound();
  static bool AvatarIsUnlocked(const AvatarCosmetic& avatar);
  static bool EmoteIsUnlocked(const EmoteCosmetic& emote);
  static bool AvatarIsCurrent(const AvatarCosmetic& avatar);
  static bool EmoteIsCurrent(const EmoteCosmetic& emote);
  static void CheckAllUnlocks();  // gives the player all cosmetics that they have earned
  // The avatars that a computer opponent may show. The choice is random, so keep the result.
  static std::vector<const AvatarCosmetic*> GetAiUnlocked();

  // Reports
  static void PlayerStatAvatarUnlock(int avatarId);
  static void PlayerStatEmotePurchase(int price, int emoteId);
  static void PlayerStatEmotePinch(int price, int emoteId);  // the player couldn't afford the emote
  static void PlayerStatEmoteSwap(int swappedInEmote, int swappedOutEmote);
  // The ids of 20 emotes, each followed by 1 if the player has it, otherwise by 0: "3_1_7_0_…"
  static std::string GetEmoteCurrentLevelString(int emotePage);
  static std::string GetEmoteCurrentSelectedString();
};
