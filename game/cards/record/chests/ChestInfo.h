#pragma once
#include <numeric>

#include "game/Game.h"

struct PlayerInfoStatic;

// Chest types. Content, save files and reports use these names and numbers, so they must never change. Add a new type
// right before TutorialLightningChestFirst, and its picture to `chestLooks` (Chests.cpp). If matches award it, also add
// its unlock time in ChestSlotInfo.cpp.
enum class ChestType {
  WoodenChest,
  SilverChest,
  GoldChest,
  PlatinumChest,
  KingChest,
  GoalChest,
  SurpriseChest,
  EventChest,
  SupportChest,
  LightningChest,
  GiantChest,
  MagicalChest,
  LegendaryChest,
  SaleLegendaryChest,
  SuperMagicalChest,
  SuperPlatinumChest,
  SuperKingChest,
  SaleChest1,
  SaleChest2,
  SaleChest3,
  SaleChest4,
  SaleChest5,
  SaleChest6,
  SaleChest7,
  SaleChest8,
  MetaChest,
  BeamChest,
  NovaChest,
  CloneChest,
  NukeChest,
  HalloweenChest,
  LegendaryDealChestI,
  LegendaryDealChestII,
  LegendaryDealChestIII,
  BoxingDayChestI,
  BoxingDayChestII,
  BoxingDayChestIII,
  MetaChestI,
  NukeChestI,
  NovaPopupChest,
  StackerPopupChest,
  DelayedPopupChest,
  LegendaryPopupChest1,
  LegendaryPopupChest2,
  LegendaryPopupChest3,
  EpicPopupPack1,
  EpicPopupPack2,
  EpicPopupPack3,
  CoinPopupPack1,
  CoinPopupPack2,
  CoinPopupPack3,
  CoinPopupPack4,
  TrophyRewardChest,
  MolotovChest,
  LegendaryAttackChest,
  LegendaryEconomyChest,
  LegendarySupportChest,
  LegendaryAoeChest,
  NewLegendaryChest,
  Lv10HelperChest,
  Lv10NovaChest,
  Lv10DelayedChest,
  Lv10MoonlightChest,
  Lv10MotorChest,
  Lv10GemstoneChest,
  Lv10BallistaChest,
  TutorialLightningChestFirst = 99,
  TutorialLightningChest
};

// Where a chest comes from. Churn rules in content, and reports, use these names, so they must never change.
enum class ChestOrigin {
  Unassigned,
  BattlePass,
  TrophyRoad,
  Shop,
  ChestSlot,
  GoalChest,
  Draft,
  DailyDeal,
  VIPChest,
  SupportChest,
  Test,
  PromoCode,
  DailyCheckIn,
  PointEvent,
  Mirror,
  Feature,
  BattlePassVIP,
  MagicalExchange,
  CardReward,
  ReferralReward,
  DailyDealCard,
  DailySpin,
  AdCinema,
  Any  // for churn rules that apply to all origins
};

// Rarities as bit flags.
enum class CardType { Common = 1, Rare = 2, Epic = 4, Legendary = 8, All = 15 };

// What one type of chest contains in one arena. The modifiers and bonuses change at runtime and apply to the next
// opening. A new kind of contents must also be displayed: search for `guaranteedCardsRare`.
struct ChestInfo {
  ChestType chestType = ChestType::WoodenChest;
  std::string chestName, cardPool;
  int arena = 0, shopPrice = 0;                                 // the price in gems
  int goldMin = 0, goldMax = 0;                                 // coins; the upper bound is exclusive, but is shown
  int gemMin = 0, gemMax = 0;                                   // gems; the upper bound is exclusive
  int MaxGems() const { return std::max(gemMin, gemMax - 1); }  // that the chest can give
  int guaranteedCardsCommon = 0, guaranteedCardsRare = 0, guaranteedCardsEpic = 0, guaranteedCardsLegendary = 0;
  int cardChunksCommon = 0, cardChunksRare = 0, cardChunksEpic = 0,
      cardChunksLegendary = 0;  // cards that the copies are split among
  int newCardsCommon = 0, newCardsRare = 0, newCardsEpic = 0, newCardsLegendary = 0;  // cards the player doesn't own
  float extraCardChanceCommon = 0, extraCardChanceRare = 0, extraCardChanceEpic = 0, extraCardChanceLegendary = 0;
  std::vector<int> specialCardGrantId{0, 0, 0}, specialCardGrantQuantity{0, 0, 0};  // an id below 0: none
  bool concealCardGrants = false;
  int eventTickets = 0;
  std::vector<int> emotes, avatars;
  int cardsCommonModifier = 0, cardsRareModifier = 0, cardsEpicModifier = 0, cardsLegendaryModifier = 0;
  int bonusGold = 0, bonusGems = 0;
  std::vector<int> bonusEmotes, bonusAvatars;
  std::vector<int> allowedCards;  // if not empty, the chest gives no others
};
FIELDS(ChestInfo, chestType, chestName, cardPool, arena, shopPrice, goldMin, goldMax, gemMin, gemMax,
       guaranteedCardsCommon, guaranteedCardsRare, guaranteedCardsEpic, guaranteedCardsLegendary, cardChunksCommon,
       cardChunksRare, cardChunksEpic, cardChunksLegendary, newCardsCommon, newCardsRare, newCardsEpic,
       newCardsLegendary, extraCardChanceCommon, extraCardChanceRare, extraCardChanceEpic, extraCardChanceLegendary,
       specialCardGrantId, specialCardGrantQuantity, concealCardGrants, eventTickets, emotes, avatars,
       cardsCommonModifier, cardsRareModifier, cardsEpicModifier, cardsLegendaryModifier, bonusGold, bonusGems,
       bonusEmotes, bonusAvatars, allowedCards)

// For a chest's emotes or avatars, 0 means that there are none: every player already has the one with id 0.
inline int Sum(const std::vector<int>& numbers) { return std::accumulate(numbers.begin(), numbers.end(), 0); }

// Copies of one card.
struct CardItem {
  const PlayerInfoStatic* cardinfo = nullptr;
  int cardCount = 0;
};
