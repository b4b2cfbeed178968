#pragma once
#include <deque>

#include "engine/interface/CanvasParticles.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Animator.h"
#include "game/cardgame/record/PlayerInfoStatic.h"
#include "game/cardgame/store/ChestInfo.h"
#include "game/ui/windows/QvModal.h"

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

// The moment in which a chest opens. It stands there, closed; the first tap lifts the lid, and each tap brings the next
// thing out of the ice. A player who taps while a card is still coming has it at once, so that nobody misses any.
//   ChestOpenContainer.cpp: taps, and what comes next     ChestOpenItems.cpp: how each thing is shown
class ChestOpenContainer : public QvModal {
 public:
  enum class ChestSounds {
    Chest_BeforeChestIsOpened,
    Chest_CoinsFromChest,
    Chest_DuplicateCardNoUpgradeAvailable,
    Chest_DuplicateCardUpgradeAvailable,
    Chest_NewCardUnlocked
  };

  // The chest. Its clips know "ReadyOpen", "Pop", "ContinuePopping" and "ContinueSpecialPopping", and block taps while
  // the lid flies.
  Ref<Animator> chestAnimator;
  Ref<Image> closedChest, openChest;
  Ref<Text> chestNameText, arenaText;
  Ref<CanvasParticles> PoppedParticle, ContinuePoppingParticle;  // ice

  // The card. Its clips know "CardOpen" and "CardOpenSlower", which holds its breath first.
  Ref<Animator> cardAnimator;
  Ref<SceneObject> cardSpawnLocation, cardTile, cardNew, cardUpgradeable;  // the tile comes into the second one
  Ref<SceneObject> sparkleEpic, sparkleLegendary;                          // lamps around the frame
  Ref<Text> cardCountText, cardLineText, rarityText;
  Ref<Image> rarityChip;
  std::vector<Ref<Image>> glows;  // behind it all, in the colour of the rarity
  Ref<Image> backdrop;            // the same, dark

  // All else
  Ref<SceneObject> currencyCountObject, cosmeticContainer, emotePrefab, avatarPrefab;
  Ref<Text> currencyCount;
  Ref<Image> currencyPicture;

  // What is still to come
  Ref<ChestCardIcon> chestCardIconPrefab;
  Ref<SceneObject> cardIconContainer;
  Ref<Text> itemsLeftCount;

  Ref<SceneObject> SkipButton, promptFinger;
  int SkipChestMinArena = 2;  // from this one on, counted from 1, it can be skipped

  void OpenChest(ChestType chestType, ChestInfo& chestInfo, const CardQuantities& playerCards, int numCoins,
                 int numGems, int arenaId, ChestOrigin origin);
  void ShowQueuedCards();  // a tap
  void SkipChest();
  static Action<> AfterRewardPopupAction(const ChestInfo& chestInfo, const CardQuantities& playerCards, int numCoins,
                                         int numGems);
  static void ShowRewards(ChestInfo& chestInfo, const CardQuantities& playerCards, int numCoins, int numGems);
  int ItemsLeft() const { return int(currencyQueue.size() + cosmeticQueue.size() + cardQueue.size()); }

  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(ChestOpenContainer, QvModal, chestAnimator, closedChest, openChest, chestNameText, arenaText, PoppedParticle,
          ContinuePoppingParticle, cardAnimator, cardSpawnLocation, cardTile, cardNew, cardUpgradeable, sparkleEpic,
          sparkleLegendary, cardCountText, cardLineText, rarityText, rarityChip, glows, backdrop, currencyCountObject,
          cosmeticContainer, emotePrefab, avatarPrefab, currencyCount, currencyPicture, chestCardIconPrefab,
          cardIconContainer, itemsLeftCount, SkipButton, promptFinger, SkipChestMinArena, ShowQueuedCards, SkipChest)

 private:
  struct RarityColours {
    Colour top, foot;    // of its frame
    Colour sky, ground;  // behind it
  };
  static RarityColours ColoursOf(const std::string& rarity);  // of what is no card: a quiet one
  struct Comes {                                              // the next thing's place in the strip
    std::string rarity, icon;
  };
  void AddCardIconInstance(const Comes& item);
  void AdvanceIcons();
  void ShowItemsLeft();
  void BlockTap() { overrideClick = true; }
  void AllowTap() { overrideClick = false; }
  bool HurryUp();  // true when something was still on its way
  void PromptUser();
  void RestartPrompt();
  void Finish();

  void ShowCurrentCard(const CurrencyItem& item);
  void ShowCurrentCard(const CosmeticItem& item);
  void ShowCurrentCard(const CardItem& item);
  void Glow(const std::string& rarity);
  static void PlayChestSound(ChestSounds chestSound);
  static void StopAllChestSounds();

  std::deque<CurrencyItem> currencyQueue;
  std::deque<CosmeticItem> cosmeticQueue;
  std::deque<CardItem> cardQueue;
  std::deque<Ref<ChestCardIcon>> cardIconQueue;
  Ref<ChestCardIcon> currentCardIcon;
  Ref<SceneObject> shownTile;
  RoutineHandle prompt;
  bool Popped = false;
  bool overrideClick = false;      // the lid flies: taps don't count
  Action<> finishOpenChestAction;  // shows all of it together
};
