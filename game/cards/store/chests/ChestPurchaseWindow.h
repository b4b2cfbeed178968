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

// One chest, what it may hold, and what can be done with it: a chest in one of the player's places, a chest for sale,
// or the goal chest, which playing together fills.
//   ChestPurchaseWindow.cpp: its three uses and its buttons     ChestContents.cpp: what may be in it
class ChestPurchaseWindow : public QvWindow {
 public:
  // What it may hold of a rarity: copies, copies of cards that the player has not got, and the chance of one more.
  struct RarityRow {
    Ref<SceneObject> container, newContainer, extraContainer;
    Ref<SceneObject> kind;  // its name, where no chance names it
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

  // The buttons at its foot, and what stands above them
  Ref<SceneObject> startUnlockContainer, openNowContainer, speedUpContainer, queueContainer, shopPurchaseButton;
  Ref<Text> othersWait;
  Ref<SceneObject> openButtonContainer, goalProgressContainer, unlockingTextContainer;
  Ref<Button> openAllButton;
  Ref<Text> openAllText, goalProgressText, timeToOpen;
  Ref<Text> howToFill;  // for the goal chest, until it is full
  Ref<Image> goalProgressBar;
  std::vector<Ref<Text>> priceTexts;
  Ref<SceneObject> closeButton;

  bool highlightUnlockButton = false, highlightBuyButton = false;  // by a guide, once it is open

  void Initialize(ChestInfo& chest, int gems, const Ref<Image>& image, bool showPurchaseButton, bool isDailyDeal,
                  ChestOrigin chestOrigin);
  void InitializeSlotChest(ChestInfo& chest, int gems, ChestSlotPrefab& view);

  // Buttons
  void StartCountdown();
  void QueueChest();
  void SpeedUp();  // for watching an advertisement
  void PurchaseChest();
  void OpenSingleChest() { OpenGoalChests(1); }
  void OpenAllChests();

  // For guides, about a chest in one of the player's places.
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
  ChestSlotInfo* Slot() const;  // none for one that is not the player's
  void SetInfo();
  void ShowCards();
  void ShowCurrencies();
  int ShowSpecialGrant();  // the rarity that a concealed card counts for; −1: none
  void ShowSlotButtons();
  void ShowOthersWait(bool show);
  void LetGo();
  void UpdatePriceText();
  void UpdateGoalChestDisplay(int points);
  void OpenGoalChests(int count);
  void PageChanged() { FinishClose(); }
  void ShowHighlights();

  ChestInfo* chestInfo = nullptr;
  Ref<ChestSlotPrefab> chestSlotPrefab;  // the view of the place that it was opened from
  int price = 0;                         // gems
  ChestOrigin origin{};
  bool dailyDeal = false;
  int64_t dealsRow = 0;     // to which that deal belongs
  bool firstChest = false;  // the guide to the first chest waits for the countdown
};
FIELDS(ChestPurchaseWindow::RarityRow, container, newContainer, extraContainer, kind, count, newCount, extra)
