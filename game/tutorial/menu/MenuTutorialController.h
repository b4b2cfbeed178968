#pragma once
#include <deque>

#include "game/core/Singleton.h"
#include "game/tutorial/menu/MenuTutorial.h"

struct PlayerInfoStatic;
enum class ChestType : int;
enum class MatchType : int;

// Whom a guide sends against the player. What is empty or below 0 stays as the match has made it up.
struct GuidedOpponent {
  std::string nickname;
  int trophies = -1, avatar = -1;
  float critMul = -1;
  int arena = -1;  // counted from 1
};

// Leads a new player through the menus of the card game. Screens tell it what the player has done, and guides answer.
// What guides have in store for the next match, chest or shop waits here until it is asked for: whoever takes something
// out asks first whether there is any.
class MenuTutorialController : public StrictSingleton<MenuTutorialController> {
 public:
  using TriggerTiming = TutorialDB::TriggerTiming;
  using AssetTiming = TutorialDB::TutorialAssetTiming;
  using Objects = MenuTutorial::Objects;
  using Texts = std::vector<std::string>;

  static inline Event<> ClosePopupListenerE;     // closes every popup that joined
  static inline Event<> onHighlightQuickMatchE;  // points at the button of the quick match
  vec2 navIconMaskSize{200};                     // of the light on a page's button
  bool questHighlightActive = false;             // the quests window points at the quest of the guide
  bool gameForced = false;                       // PLAY starts a match of this type, whatever the arena says
  MatchType forcedMatchType{};

  MenuTutorialController() { autoFlagDDOL = false; }

  // The guides.
  void CheckTutorialStart(TriggerTiming timing, const Texts& timingParams = {});
  void CheckContinueAction(MenuTutorialStep step, const Objects& tutorialObjects = {});
  // Once `completion` runs, which ends the display of these cards, a guide may speak of them.
  void CheckSpecificCardTiming(Action<>& completion, const OrderedMap<const PlayerInfoStatic*, int>& cards);
  bool TutorialActive() const { return !activeTutorials.empty(); }
  static bool TutorialRunning();
  static bool VisualTutorialRunning();  // one that points at things or says something
  static bool WaitingForUsername();
  std::vector<TutorialDB::TutorialEvent> CurrentEvents() const;
  const std::vector<std::unique_ptr<TutorialDB>>& AllTutorials() const { return allTutorials; }
  void InvokeClosePopupListener() { ClosePopupListenerE(); }
  static void InvokeHighlightQuickMatch() { onHighlightQuickMatchE(); }

  void SkipCurrentStep();
  void SkipActiveTutorials();
  void SkipAllTutorials();
  void SkipTutorialsOnReset();
  void ClearActiveTutorials();
  void ClearUIElements();
  void ClearQueues();
  void CheckLegacyTutorialsOnSignIn();

  // The next match.
  void SetGameForced(bool value) { gameForced = value; }
  void SetGameForced(bool value, MatchType type);
  bool ForceGame() const { return gameForced; }
  MatchType ForceMatchType() const { return forcedMatchType; }
  void QueuePVPAsset(std::string asset, AssetTiming timing);
  void QueueCoopAsset(std::string asset, AssetTiming timing);
  bool RunPVPAsset() const;
  bool RunCoopAsset() const;
  AssetTiming CheckPVPAssetTiming() const;
  AssetTiming CheckCoopAssetTiming() const;
  std::string GetPVPAsset();
  std::string GetCoopAsset();
  void QueueRecording(std::string recordingFile, std::string metadataFile, float matchmakingTime, bool cancelButton);
  bool PlayCustomRecording() const;
  bool HideCancelButton() const;
  bool OverrideMatchmakingTime() const;
  float GetMatchmakingTimeOverride() const;  // seconds
  void AssignCustomRecording();
  void ClearRecordingQueue();
  bool RecordingFromQueue() const { return recordingFromQueue; }  // the present match plays one
  void QueueLoadout(std::vector<int> cardIDs, std::vector<int> cardLevels);
  void QueueOpponent(GuidedOpponent opponent);
  bool OverrideOpponent() const;
  void SetOpponentProfile();
  void GameStartDequeue();  // a match begins: what it has used is gone

  // What it brings.
  void QueueTrophyGain(int value);
  void QueueTrophyLoss(int value);
  void QueueCoinGain(int value);
  void QueueTicketGain(int value);
  bool OverrideTrophyGain() const;
  bool OverrideTrophyLoss() const;
  bool OverrideCoinGain() const;
  bool OverrideTicketGain() const;
  int GetTrophyGain();  // these four: 0 when there is none
  int GetTrophyLoss();
  int GetCoinGain();
  int GetTicketGain();
  void QueueChestCycle(int chest);
  bool OverrideGameWinChest() const;
  int GetGameWinChest();

  // The next chest, and the shop's prices.
  void SetBoostedCard(int id, int chance, int decay, int backupID);
  void ClearBoostedCard();
  int GetBoostedCard() const;        // −1: none
  int GetBoostedCardChance() const;  // percent
  void ApplyBoostDecay();
  void QueueCard(int id, int quantity);
  void QueueCard(int id, int quantity, bool replace);
  void SetCardReplacement(bool replace);
  bool IsCardReplacement() const;  // the queued cards take the place of the chest's own
  bool AddBonusCardsToChest();
  int GetChestCardID();
  int GetChestCardQuantity();
  const std::deque<int>& GetChestCardIDQueue() const;
  const std::deque<int>& GetChestCardQuantityQueue() const;
  void SetOverrideChestPrice(ChestType type, int newPrice);
  bool OverrideChestPrice(ChestType type) const;
  int GetOverrideChestPrice(ChestType type, int currentPrice) const;
  void ClearChestPriceOverride(ChestType type);
  void ClearChestPriceOverride();

  // The menu's pages: whether each is there, by its number, and the one it opens on.
  void SetOverrideMenuCanvasContent(std::vector<bool> livePages, int startingPage);
  bool OverrideMenuCanvasContent() const { return livePages.has_value(); }
  const std::vector<bool>& GetOverrideMenuCanvasContent() const { return *livePages; }
  int GetMenuCanvasStartingPage() const { return menuCanvasStartingPage; }
  void ClearMenuCanvasContentOverride() { livePages.reset(); }

  MEMBERS(MenuTutorialController, Component)

 private:
  friend class MenuTutorial;

  std::vector<std::unique_ptr<TutorialDB>> allTutorials;
  std::vector<std::shared_ptr<MenuTutorial>> activeTutorials;  // in the order in which they began
  std::optional<std::vector<bool>> livePages;
  int menuCanvasStartingPage = 0;
  bool recordingFromQueue = false;
};
