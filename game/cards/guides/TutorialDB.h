#pragma once
#include "engine/base/Members.h"

// What the player has just done. The screens of the card game's menus report it to the guides. Two values are special:
// Automatic counts as done at once, and None never happens. Some others were used by guides of earlier versions and are
// no longer reported. So before a guide waits for an action, check that MenuTutorialStep::ITS_NAME is reported.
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

// A guide for the card game's menus, as defined by content: a sequence of steps. A step defines when it can start, what
// it does, and which action of the player leads to the next step. `showParams`, `showElement`, `showEvents` and
// `ShowDefaultInspector` are ignored.
struct TutorialDB {
  // The moments at which guides can start.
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
  // The tables in GuideMatches, GuideMenus, GuidePointing and GuideRewards define what each type does. Types without a
  // row do nothing: loading a guide that uses one logs an error.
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
  enum class TutorialAssetTiming : int { Default, OnMenu, OnButton };  // when a queued guided match starts
  enum class VariableType : int { Int, Float, String };

  struct TutorialTriggerCondition {
    TriggerCondition condition = TriggerCondition::FirstLaunch;
    std::vector<std::string> conditionParams;
    int specificFailStep = 0;  // if above 0, overrides the step's conditionFailStep
    // Also true if parameters are missing. CassetteQueueEmpty may itself empty the queue of recorded matches.
    bool Holds() const;
  };
  struct TutorialTriggerTiming {
    TriggerTiming timing = TriggerTiming::Startup;
    std::vector<std::string> timingParams;
    // `external` says more about the moment, such as which chest was opened.
    bool Matches(const std::vector<std::string>& external, const std::string& myID) const;
  };

  // Something that a step does: at once, or after the player has done `requiredAction` often enough.
  struct TutorialEvent {
    TutorialEventType eventType = TutorialEventType::None;
    std::vector<std::string> eventParams;
    // In seconds. If the guide ends in the meantime, the event still runs, but nothing cleans up after it.
    float eventDelay = 0;
    MenuTutorialStep requiredAction = MenuTutorialStep::UsernameSet;
    int requiredActionCount = 0;
    bool triggersCallbacks = false;  // first cleans up what earlier events have put on the screen
    bool repeatable = false, showParams = false;

    int numActions = 0;      // how often requiredAction was done since the step started
    bool triggered = false;  // has run, and isn't repeatable
    std::string eventTag;    // the tags of the event's texts are this, followed by 0, 1 or 2

    void InitEvent(const std::string& stepTag, int index);
    bool RequiredActionTaken();  // counts it, and returns whether the event is due
    const std::string& GetEventTag() const { return eventTag; }
  };

  struct TutorialStep {
    std::string SectionHeader;
    bool VisualStep = false;  // points at something or shows a message; only one such guide runs at a time
    MenuTutorialStep continueAction = MenuTutorialStep::UsernameSet, cancelAction = MenuTutorialStep::None;
    float continueDelay = 0;  // seconds between the action and the next step
    float tapDelay = 0;       // seconds until a tap counts
    std::vector<TutorialTriggerCondition> triggerConditions;
    int conditionFailStep = 0;  // where the guide continues if a condition fails; 0 = it waits
    std::vector<TutorialTriggerTiming> triggerTimings;
    std::vector<TutorialEvent> tutorialEvents;
    bool EndTutorialSection = false;  // the guide pauses after this step until the next one can start; not after a Tap
    // Stores that the player has reached this step. If they leave during it, the guide continues here at one of its
    // `triggerTimings`, or never if it has none.
    bool TutorialCheckpoint = false;
    bool showElement = false, showEvents = false;
    std::string stepTag;

    void SetStepTag(std::string tag) { stepTag = std::move(tag); }
    void InitEvents();
    bool TimingValid(TriggerTiming timing, const std::vector<std::string>& externalTimingParams,
                     const std::string& myID) const;
    bool ConditionsValid(int& failStepOverride) const;  // if not, sets where the guide continues; 0 = it waits
  };

  std::string assetName;          // the tags of the guide's texts start with this
  int initialElement = 0;         // index of the first step
  std::string TutorialID;         // key of its progress in the save data
  bool SkipIfDataResets = false;  // SkipTutorialsOnReset() marks the guide as finished
  // Save data holds the index of the step that the player has reached, so inserting a step would send players to the
  // wrong one.
  std::vector<TutorialStep> tutorialSteps;
  bool ShowDefaultInspector = false;

  void Init();  // sets the tags of its steps
};

FIELDS(TutorialDB::TutorialTriggerCondition, condition, conditionParams, specificFailStep)
FIELDS(TutorialDB::TutorialTriggerTiming, timing, timingParams)
FIELDS(TutorialDB::TutorialEvent, eventType, eventParams, eventDelay, requiredAction, requiredActionCount,
       triggersCallbacks, repeatable, showParams)
FIELDS(TutorialDB::TutorialStep, SectionHeader, VisualStep, continueAction, cancelAction, continueDelay, tapDelay,
       triggerConditions, conditionFailStep, triggerTimings, tutorialEvents, EndTutorialSection, TutorialCheckpoint,
       showElement, showEvents)
FIELDS(TutorialDB, initialElement, TutorialID, SkipIfDataResets, tutorialSteps, ShowDefaultInspector)
