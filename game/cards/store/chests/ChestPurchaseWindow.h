#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/cards/windows/QvWindow.h"
#include "game/shared/core/text/LocalizedText.h"

struct ChestInfo;
struct ChestSlotInfo;
enum class ChestOrigin : int;
enum class ChestType : int;
class ChestSlotPrefab;
class PlayerPrefab;

// Shows a chest, what it may contain, and what the player can do with it: a chest in one of the player's slots, a chest
// for sale, or the goal chest, which is filled by co-op matches.
//   ChestPurchaseWindow.cpp: its three uses and its buttons     ChestContents.cpp: what may be in it
class ChestPurchaseWindow : public QvWindow {
 public:
  // What the chest may contain of one rarity: copies, new cards, and the chance of an extra card.
  struct RarityRow {
    Ref<SceneObject> container, newContainer, extraContainer;
    Ref<SceneObject> kind;  // name of the rarity, unless `extra` contains it
    Ref<Text> count, newCount;
    Ref<LocalizedText> extra;
  };

  Ref<Image> chestImage;
  Ref<Text> tourText, chestNameText, totalCardsText;
  std::vector<RarityRow> rarities;  // Common, Rare, Epic, Legendary
  Ref<SceneObject> currencyContainer, coinContainer, gemContainer;
  Ref<Text> coinCount, gemCount;
  Ref<SceneObject> specialGrantContainer, specialGrantCardContainer;
  Ref<Text> specialGrantCountText, specialGrantNameText;

  // The buttons at the bottom, and the texts above them
  Ref<SceneObject> startUnlockContainer, openNowContainer, speedUpContainer, queueContainer, shopPurchaseButton;
  Ref<Text> othersWait;
  Ref<SceneObject> openButtonContainer, goalProgressContainer, unlockingTextContainer;
  Ref<Button> openAllButton;
  Ref<Text> openAllText, goalProgressText, timeToOpen;
  Ref<Text> howToFill;  // for the goal chest, until it is full
  Ref<Image> goalProgressBar;
  std::vector<Ref<Text>> priceTexts;
  Ref<SceneObject> closeButton;

  // Set by a guide, to point at the button once the window is open.
  bool highlightUnlockButton = false, highlightBuyButton = false;

  // For a chest that is for sale, or the goal chest.
  void Initialize(ChestInfo& chest, int gems, const Ref<Image>& image, bool showPurchaseButton, bool isDailyDeal,
                  ChestOrigin chestOrigin);
  void InitializeSlotChest(ChestInfo& chest, int gems, ChestSlotPrefab& view);

  // Buttons
  void StartCountdown();
  void QueueChest();
  void SpeedUp();  // for watching an ad
  void PurchaseChest();
  void OpenSingleChest() { OpenGoalChests(1); }
  void OpenAllChests();

  // For guides, about a chest in one of the player's slots.
  bool Chest_ReadyToOpen() const;
  bool Chest_InCountdown() const;
  int Chest_TimeToOpen() const;  // seconds

  void OnEnable() override;
  void OnUpdate() override;
  void FinishClose() override;
  MEMBERS(ChestPurchaseWindow, QvWindow, chestImage, tourText, chestNameText, totalCardsText, rarities,
          currencyContainer, coinContainer, gemContainer, coinCount, gemCount, specialGrantContainer,
          specialGrantCardContainer, specialGrantCountText, specialGrantNameText, startUnlockContainer,
          openNowContainer, speedUpContainer, queueContainer, shopPurchaseButton, othersWait, openButtonContainer,
          goalProgressContainer, unlockingTextContainer, openAllButton, openAllText, goalProgressText, howToFill,
          timeToOpen, goalProgressBar, priceTexts, closeButton, StartCountdown, QueueChest, SpeedUp, PurchaseChest,
          OpenSingleChest, OpenAllChests)

 private:
  ChestSlotInfo* Slot() const;  // null if it isn't in one of the player's slots
  void SetInfo();
  void ShowCards();
  void ShowCurrencies();
  int ShowSpecialGrant();  // returns the rarity index of a concealed card, or −1 if there is none
  void ShowSlotButtons();
  void ShowOthersWait(bool show);
  void AllowClosing();
  void UpdatePriceText();
  void UpdateGoalChestDisplay(int points);
  void OpenGoalChests(int count);
  void OpenOwnChest(ChestSlotInfo& slot);
  void OpenSoldChest();
  void PageChanged() { FinishClose(); }
  void ShowHighlights();

  ChestInfo* chestInfo = nullptr;
  Ref<ChestSlotPrefab> chestSlotPrefab;  // the view that the window was opened from
  int price = 0;                         // gems
  ChestOrigin origin{};
  bool dailyDeal = false;
  int64_t dealsRow = 0;     // DailyDeals::Row() when the window was opened
  bool firstChest = false;  // the guide is waiting for the first countdown
};
FIELDS(ChestPurchaseWindow::RarityRow, container, newContainer, extraContainer, kind, count, newCount, extra)
