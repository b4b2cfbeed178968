#pragma once
#include "game/Game.h"

namespace engine {
class Image;
}
struct Cosmetic;

// How a cosmetic is earned. Each has a class in CosmeticConditions.h and an entry of `makers` in its source file.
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

// The condition of one cosmetic, with its own numbers.
struct CosmeticUnlockCondition {
  const Cosmetic* cosmetic = nullptr;  // the one that it belongs to

  virtual ~CosmeticUnlockCondition() = default;
  virtual std::string GetUnlockInfoString() const;       // shown when a locked one is tapped
  virtual bool ShouldUnlock() const { return false; }    // the player has earned it
  virtual bool ShouldAiUnlock() const { return false; }  // a computer opponent may show it; partly by chance
  virtual UnlockConditions UnlockCondition() const = 0;
  virtual std::string GetUnlockSpecificText() const { return {}; }
  std::string GetCosmeticTypeName() const;
  static std::shared_ptr<CosmeticUnlockCondition> GetUnlockConditionClass(UnlockConditions kind);  // with defaults
};

// A condition as content writes it: { "type": "CosmeticUnlockWinGames", "minWins": 4 }
struct OwnedUnlockCondition : std::shared_ptr<CosmeticUnlockCondition> {
  using Base = std::shared_ptr<CosmeticUnlockCondition>;
  using Base::operator=;
  void ReadJson(const Json& json, ReadContext& context);
  Json WriteJson() const { return {}; }
};

struct Cosmetic {
  // Decides. If `unlockCondition` is missing or of another kind, one of this kind with default numbers takes its place.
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
  int avatarId = -1;    // players' records hold it, so it never changes
  bool hidden = false;  // not listed among the avatars

  int GetCosmeticId() const override { return avatarId; }
  std::string GetCosmeticName() const override;
  std::string NameWithKind() const override;
};
FIELDS(AvatarCosmetic, unlockConditionEnum, unlockCondition, avatarSprite, avatarName, avatarId, hidden)

// What players show each other during a match.
struct EmoteCosmetic : Cosmetic {
  std::string staticEmoteSprite;  // while it does not move
  std::string emoteName = "Default Emote";
  int emoteId = -1;  // players' records hold it, so it never changes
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

// A cosmetic keeps its place in memory for the whole run.
struct AvatarDB {
  std::vector<AvatarCosmetic> avatarCosmetics;
  const AvatarCosmetic* GetAvatar(int id) const;  // the first one of that id
};
FIELDS(AvatarDB, avatarCosmetics)
struct EmoteDB {
  std::vector<EmoteCosmetic> emoteCosmetics;
  const EmoteCosmetic* GetEmote(int id) const;
  bool HasEmote(int id) const { return GetEmote(id); }
  std::vector<const EmoteCosmetic*> GetAiUnlocked() const;  // drawn again at each call: keep the result
};
FIELDS(EmoteDB, emoteCosmetics)

// All avatars and emotes, and who has them. Without the catalogue there are none.
struct CosmeticResources {
  static const ::AvatarDB* Avatars();  // loaded when first asked for
  static const ::EmoteDB* Emotes();
  static const AvatarCosmetic* GetAvatar(int id);
  static const EmoteCosmetic* GetEmote(int id);
  static bool ShowAvatar(const Ref<Image>& image, int id);  // false, and nothing changes: it has no picture
  static bool AvatarsFound();
  static bool EmotesFound();
  static bool AvatarIsUnlocked(const AvatarCosmetic& avatar);
  static bool EmoteIsUnlocked(const EmoteCosmetic& emote);
  static bool AvatarIsCurrent(const AvatarCosmetic& avatar);
  static bool EmoteIsCurrent(const EmoteCosmetic& emote);
  static void CheckAllUnlocks();                              // gives the player what he has earned
  static std::vector<const AvatarCosmetic*> GetAiUnlocked();  // drawn again at each call: keep the result

  // Reports
  static void PlayerStatAvatarUnlock(int avatarId);
  static void PlayerStatEmotePurchase(int price, int emoteId);
  static void PlayerStatEmotePinch(int price, int emoteId);
  static void PlayerStatEmoteSwap(int swappedInEmote, int swappedOutEmote);
  static std::string GetEmoteCurrentLevelString(int emotePage);  // 20 emotes, each with whether the player has it
  static std::string GetEmoteCurrentSelectedString();
};
