#pragma once
#include "engine/base/Members.h"

// What a screen of the card game's menus tells the guides: what the player has just done. Two values are no deeds:
// Automatic is always done, and None never. No screen tells some of the others, which guides of earlier versions knew:
// before a guide waits for a deed, look who reports MenuTutorialStep::ITS_NAME.
enum class MenuTutorialStep : int {
  UsernameSet,
  ChestSelected,
  ChestOpened,
  RosterClicked,
  CardSelected,
  CardUpgraded,
  EventsClicked,
  TicketEarned,
  DraftMessage1,
  DraftMessage2,
  DraftTutorialEnd,
  ChestSlotSelected,
  UnlockStarted,
  UnlockReady,
  StartUpgradeSection,
  StartQuestSection,
  QuestWindowOpened,
  QuestRedeemed,
  StartChestSection,
  StartBattleSection,
  PvpButtonClicked,
  GameStarted,
  SpecificPlayerEarned,
  RosterSwapStarted,
  RosterSwapFinished,
  GameFinished,
  PopupClosed,
  SceneLoaded,
  Automatic,
  Tap,
  CoopTutorialStarted,
  GameWon,
  GameLost,
  None,
  ArenaRoadOpened,
  ArenaRewardClaimed,
  PVPFinished,
  HomeClicked,
  CardUpgradeFinished,
  ShopClicked,
  ChestWindowOpened,
  CoopFinished,
  CoopButtonClicked,
  CoopChestClicked,
  CoopChestOpened,
  DailyDealClaimed
};

// One guide of the card game's menus, as content writes it: steps that follow each other. A step says when it may
// begin, what it does, and which deed of the player leads on. The game ignores `showParams`, `showElement`,
// `showEvents` and `ShowDefaultInspector`.
struct TutorialDB {
  // The moments at which guides may begin.
  enum class TriggerTiming : int {
    Startup,
    StandardMenu,
    PostBattle,
    TicketEarned,
    SpecificCardEarned,
    DetermineReward,
    ChestOpened,
    StartMatchmaking,
    FollowUp,
    StandardMenuUI
  };
  // What each asks is a row of TutorialTriggerCondition::Holds(); without one it always holds, and the log says so.
  enum class TriggerCondition : int {
    FirstLaunch,
    None,
    CanUpgrade,
    NeverUpgraded,
    TutorialQuestComplete,
    NoQuestsRedeemed,
    BlockTutorial,
    SpecificPlayerLocked,
    ArenaRange,
    CassetteQueueEmpty,
    TrophyRange,
    Wins,
    SpecificPlayerRoster,
    HasChests,
    ChestInSlot,
    CanClaimArenaReward,
    PlayerUpgradable,
    TutorialProgress,
    NoArenaRewardClaimed,
    CanClaimDailyCheckIn,
    SpecificQuestComplete,
    PlayerIsLevel,
    CoinRange,
    FreeDealWaits,
    PlaysLeft,
    StrongerCardWaits
  };
  // What each does is a row of GuideMatches, GuideMenus, GuidePointing or GuideRewards; without one it does nothing,
  // and the log says so when the guide is read.
  enum class TutorialEventType : int {
    None,
    SkipMainMenu,
    RunTutorialAsset,
    AlertDDOL,
    SetUsername,
    HighlightPVP,
    DisplayMessage,
    FlagTutorialDDOL,
    HighlightQuickMatch,
    ForceGame,
    GrantGameWinChest,
    HighlightChestSlot,
    HighlightTrophyRoad,
    DisplayPopup,
    HighlightChestWindow,
    SendTrackingEvent,
    WaitForUnlock,
    UnlockStartedEvent,
    UnlockReadyEvent,
    BonusCardsInChest,
    HighlightRoster,
    HighlightCard,
    ScrollToCard,
    HighlightUpgradeButton,
    HighlightQuestWindow,
    HighlightQuest,
    AddCustomQuest,
    CloseArenaRoad,
    HighlightEvents,
    CustomHighlight,
    ClearUIHighlight,
    OverrideGameWinChest,
    HighlightSelectButton,
    HighlightSwapArea,
    RunCoopTutorialAsset,
    SkipTutorials,
    BoostCardChance,
    EndBoostCard,
    QueueCassette,
    QueueOpponent,
    Rate,
    ShowSale,
    SetPlayerPref,
    CloseWindow,
    HighlightArenaRoad,
    HighlightArenaReward,
    SetMinTrophies,
    ClosePopups,
    OverrideEconomyGrant,
    OverrideTrophyLoss,
    CloseBattlePass,
    ShowTab,
    HighlightTab,
    ControlUIElements,
    SetTutorialBar,
    PostTutorialPopup,
    OverrideMenuCanvasContent,
    FlagAsVisual,
    DailyCheckIn,
    ClearTutorialUI,
    HighlightShop,
    ScrollShop,
    HighlightShopChest,
    OverrideChestPrice,
    ClearChestPriceOverride,
    HighlightMainMenuSlot,
    HighlightCoop,
    SetCoopTickets,
    HighlightCoopChest,
    GrantGems,
    OverrideDailyDeal,
    HighlightDailyDeal,
    OpenCard
  };
  enum class TutorialAssetTiming : int { Default, OnMenu, OnButton };  // when a queued match with a guide begins
  enum class VariableType : int { Int, Float, String };

  struct TutorialTriggerCondition {
    TriggerCondition condition = TriggerCondition::FirstLaunch;
    std::vector<std::string> conditionParams;
    int specificFailStep = 0;  // above 0: used instead of the step's conditionFailStep
    bool Holds() const;        // also true when parameters are missing. CassetteQueueEmpty may empty the queue itself
  };
  struct TutorialTriggerTiming {
    TriggerTiming timing = TriggerTiming::Startup;
    std::vector<std::string> timingParams;
    bool Matches(const std::vector<std::string>& external, const std::string& myID) const;
  };

  // Something that a step does, at once or after the player has done `requiredAction` often enough.
  struct TutorialEvent {
    TutorialEventType eventType = TutorialEventType::None;
    std::vector<std::string> eventParams;
    float eventDelay = 0;  // seconds; it comes even if the guide has ended, and then nobody clears it
    MenuTutorialStep requiredAction = MenuTutorialStep::UsernameSet;
    int requiredActionCount = 0;
    bool triggersCallbacks = false;  // clears first what earlier events have left on the screen
    bool repeatable = false, showParams = false;

    int numActions = 0;      // of requiredAction, since the step began
    bool triggered = false;  // it has happened, and does not come again
    std::string eventTag;    // its first text has this tag with a 0 behind it

    void InitEvent(const std::string& stepTag, int index);
    bool RequiredActionTaken();  // counts one; true when the event is due
    const std::string& GetEventTag() const { return eventTag; }
  };

  struct TutorialStep {
    std::string SectionHeader;
    bool VisualStep = false;  // points at something or says something: only one such guide runs at a time
    MenuTutorialStep continueAction = MenuTutorialStep::UsernameSet, cancelAction = MenuTutorialStep::None;
    float continueDelay = 0;  // seconds from the deed to the next step
    float tapDelay = 0;       // seconds until a tap counts
    std::vector<TutorialTriggerCondition> triggerConditions;
    int conditionFailStep = 0;  // where the guide goes on when a condition fails; 0: it waits
    std::vector<TutorialTriggerTiming> triggerTimings;
    std::vector<TutorialEvent> tutorialEvents;
    bool EndTutorialSection = false;  // the guide stops after this step until its next one may begin; not after a Tap
    bool TutorialCheckpoint = false;  // a player who leaves during this step comes back to it
    bool showElement = false, showEvents = false;
    std::string stepTag;

    void SetStepTag(std::string tag) { stepTag = std::move(tag); }
    void InitEvents();
    bool TimingValid(TriggerTiming timing, const std::vector<std::string>& externalTimingParams,
                     const std::string& myID) const;
    bool ConditionsValid(int& failStepOverride) const;
  };

  std::string assetName;  // begins the tags of its texts
  int initialElement = 0;
  std::string TutorialID;  // under which its progress is stored
  bool SkipIfDataResets = false;
  // Players' records hold the place of the step that they have reached: one that is put in between sends them
  // elsewhere.
  std::vector<TutorialStep> tutorialSteps;
  bool ShowDefaultInspector = false;

  void Init();  // names its steps
};

FIELDS(TutorialDB::TutorialTriggerCondition, condition, conditionParams, specificFailStep)
FIELDS(TutorialDB::TutorialTriggerTiming, timing, timingParams)
FIELDS(TutorialDB::TutorialEvent, eventType, eventParams, eventDelay, requiredAction, requiredActionCount,
       triggersCallbacks, repeatable, showParams)
FIELDS(TutorialDB::TutorialStep, SectionHeader, VisualStep, continueAction, cancelAction, continueDelay, tapDelay,
       triggerConditions, conditionFailStep, triggerTimings, tutorialEvents, EndTutorialSection, TutorialCheckpoint,
       showElement, showEvents)
FIELDS(TutorialDB, initialElement, TutorialID, SkipIfDataResets, tutorialSteps, ShowDefaultInspector)
