#pragma once
#include <numeric>

#include "game/Game.h"

struct PlayerInfoStatic;

// Chest types. Content, save files and reports use these names and numbers, so they must never change. Add a new type
// right before TutorialLightningChestFirst. If matches award it, also add its unlock time in ChestSlotInfo.cpp.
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

// Where a chest comes from. Reports use these names, and so do the churn rules in content, which give better deals to
// players who may stop playing. The names must never change.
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
  int arena = 0;
  int shopPrice = 0;  // in gems
  int goldMin = 0;    // coins
  int goldMax = 0;    // exclusive, although the game shows this number as the maximum
  int gemMin = 0;
  int gemMax = 0;                                               // exclusive
  int MaxGems() const { return std::max(gemMin, gemMax - 1); }  // the most gems that the chest can give
  // Copies that the chest always contains.
  int guaranteedCardsCommon = 0, guaranteedCardsRare = 0, guaranteedCardsEpic = 0, guaranteedCardsLegendary = 0;
  // How many different cards these copies are split among. The same applies to `newCards…`.
  int cardChunksCommon = 0, cardChunksRare = 0, cardChunksEpic = 0, cardChunksLegendary = 0;
  // Copies of cards that the player doesn't own.
  int newCardsCommon = 0, newCardsRare = 0, newCardsEpic = 0, newCardsLegendary = 0;
  // The chance of one more copy, from 0 to 1.
  float extraCardChanceCommon = 0, extraCardChanceRare = 0, extraCardChanceEpic = 0, extraCardChanceLegendary = 0;
  // Certain cards that the chest always contains, and how many copies of each. None if the id is below 0.
  std::vector<int> specialCardGrantId{0, 0, 0}, specialCardGrantQuantity{0, 0, 0};
  bool concealCardGrants = false;  // the purchase window shows only their rarity
  int eventTickets = 0;
  std::vector<int> emotes, avatars;
  // Added to the guaranteed copies. Below 0 if the chest contains certain cards instead.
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

// The sum of the ids of a chest's emotes or avatars. 0: none to show, since every player has the one with id 0.
inline int Sum(const std::vector<int>& numbers) { return std::accumulate(numbers.begin(), numbers.end(), 0); }

// Copies of one card.
struct CardItem {
  const PlayerInfoStatic* cardinfo = nullptr;
  int cardCount = 0;
};
