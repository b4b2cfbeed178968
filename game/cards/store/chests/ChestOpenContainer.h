#pragma once
#include <deque>

#include "engine/interface/CanvasParticles.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/shared/ui/QvModal.h"

class ChestCardIcon;

// What comes out of a chest besides cards
struct CurrencyItem {
  std::string currencyType;  // "Coins", "Gems" or "EventTickets"
  int currencyAmount = 0;
};
struct CosmeticItem {
  std::string cosmeticType;  // "Emote" or "Avatar"
  int cosmeticID = 0;
};

// The screen on which a chest is opened. The first tap opens the lid, and each tap reveals the next item from the ice.
// A tap during the animation of a card skips to its end, so that players don't miss any card.
//   ChestOpenContainer.cpp: taps, and what comes next     ChestOpenItems.cpp: how each item is shown
class ChestOpenContainer : public QvModal {
 public:
  // Names of sounds in content/templates/audio_manager.json.
  enum class ChestSounds {
    Chest_BeforeChestIsOpened,
    Chest_CoinsFromChest,
    Chest_DuplicateCardNoUpgradeAvailable,
    Chest_DuplicateCardUpgradeAvailable,
    Chest_NewCardUnlocked
  };

  // The chest. Its animator has the triggers "ReadyOpen", "Pop", "ContinuePopping" and "ContinueSpecialPopping"; its
  // clips block taps while the lid flies.
  Ref<Animator> chestAnimator;
  Ref<Image> closedChest, openChest;
  Ref<Text> chestNameText, arenaText;
  Ref<CanvasParticles> PoppedParticle, ContinuePoppingParticle;  // ice

  // The card. Its animator has the clips "CardOpen" and "CardOpenSlower", which pauses first. Both lead to "Shown".
  Ref<Animator> cardAnimator;
  Ref<SceneObject> cardSpawnLocation, cardTile, cardNew, cardUpgradeable;  // the tile goes into `cardTile`
  Ref<SceneObject> sparkleEpic, sparkleLegendary;                          // lamps around the frame
  Ref<Text> cardCountText, cardLineText, rarityText;
  Ref<Image> rarityChip;
  std::vector<Ref<Image>> glows;  // behind everything, in the colour of the rarity
  Ref<Image> backdrop;            // the background, in dark colours of the rarity

  // Other items
  Ref<SceneObject> currencyCountObject, cosmeticContainer, emotePrefab, avatarPrefab;
  Ref<Text> currencyCount;
  Ref<Image> currencyPicture;
  Ref<CanvasParticles> currencyRain;  // coins, gems or tickets that fly around the picture

  // The list of remaining items
  Ref<ChestCardIcon> chestCardIconPrefab;
  Ref<SceneObject> cardIconContainer;
  Ref<Text> itemsLeftCount;

  Ref<SceneObject> SkipButton, promptFinger;
  std::vector<Ref<SceneObject>> chestParts;  // hidden if trucks are shown without a chest
  int SkipChestMinArena = 2;                 // from this arena on, counted from 1, openings can be skipped

  void OpenChest(ChestType chestType, ChestInfo& chestInfo, const CardQuantities& playerCards, int numCoins,
                 int numGems, int arenaId, ChestOrigin origin);
  // Shows new trucks without a chest, such as those of a reward or of several chests that were opened at once. The next
  // one appears after a while, even without a tap.
  void PresentCards(const std::vector<CardItem>& cards, const Action<>& afterwards);
  void ShowQueuedCards();  // handles a tap: shows the next item
  void SkipChest();
  // What follows the popup of ShowRewards(): effects, perhaps a guide.
  static Action<> AfterRewardPopupAction(const ChestInfo& chestInfo, const CardQuantities& playerCards, int numCoins,
                                         int numGems);
  static void ShowRewards(ChestInfo& chestInfo, const CardQuantities& playerCards, int numCoins, int numGems);
  int ItemsLeft() const { return int(currencyQueue.size() + cosmeticQueue.size() + cardQueue.size()); }

  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(ChestOpenContainer, QvModal, chestAnimator, closedChest, openChest, chestNameText, arenaText, PoppedParticle,
          ContinuePoppingParticle, cardAnimator, cardSpawnLocation, cardTile, cardNew, cardUpgradeable, sparkleEpic,
          sparkleLegendary, cardCountText, cardLineText, rarityText, rarityChip, glows, backdrop, currencyCountObject,
          cosmeticContainer, emotePrefab, avatarPrefab, currencyCount, currencyPicture, currencyRain,
          chestCardIconPrefab, cardIconContainer, itemsLeftCount, SkipButton, promptFinger, chestParts,
          SkipChestMinArena, ShowQueuedCards, SkipChest)

 private:
  struct RarityColours {
    Colour top, foot;    // of its frame
    Colour sky, ground;  // behind it
  };
  static RarityColours ColoursOf(const std::string& rarity);  // muted ones for anything but a card
  struct UpcomingItem {
    std::string rarity, icon;
  };
  void AddCardIconInstance(const UpcomingItem& item);
  void AdvanceIcons();
  void ShowItemsLeft();
  void BlockTap() { overrideClick = true; }
  void AllowTap() { overrideClick = false; }
  bool SkipAnimation();  // returns whether a card was still being animated
  void PromptUser();
  void RestartPrompt();
  void PopChest(bool special);  // `special`: for an epic or legendary card
  void Burst(const Ref<CanvasParticles>& particles, int count, bool afterPause);
  void Finish();

  void ShowCurrentCard(const CurrencyItem& item);
  void ShowCurrentCard(const CosmeticItem& item);
  void ShowCurrentCard(const CardItem& item);
  void Glow(const std::string& rarity);  // empty: like coins and gems
  static void PlayChestSound(ChestSounds chestSound);
  static void StopAllChestSounds();

  std::deque<CurrencyItem> currencyQueue;
  std::deque<CosmeticItem> cosmeticQueue;
  std::deque<CardItem> cardQueue;
  std::deque<Ref<ChestCardIcon>> cardIconQueue;
  Ref<ChestCardIcon> currentCardIcon;
  Ref<SceneObject> shownTile;
  RoutineHandle prompt, autoAdvance;
  Tween burst;
  bool Popped = false;  // the lid is open, or there is no chest
  bool withoutChest = false;
  bool overrideClick = false;      // taps are ignored while the lid flies open
  Action<> finishOpenChestAction;  // what follows; after a chest, it shows all items together
};
