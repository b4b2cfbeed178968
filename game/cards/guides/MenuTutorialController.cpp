#include "game/cards/guides/MenuTutorialController.h"

#include "game/cards/guides/GuideEvent.h"
#include "game/cards/guides/MenuTutorialMessage.h"
#include "game/cards/guides/TutorialDDOL.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "game/shared/ui/Fader.h"

REGISTER(MenuTutorialController)

namespace {

constexpr float menuCheckDelay = 0.05f;  // seconds after its scene has loaded
constexpr int maxIgnored = 2;            // a guide ends after the player has left this many menus while it was running

bool InMenu() { return Scene::Active() && Scene::Active()->name.find("StandardMenu") != std::string::npos; }

bool MatchWasPlayed() { return GameController::Instance && GameController::Instance->matchData.assigned; }

// After a defeat, no guide should delay the next match.
bool JustLost() {
  const GameController* game = GameController::Instance.Get();
  return game && game->matchData.assigned && game->matchData.result == int(MatchResult::Lose) &&
         !GameController::MatchIsCoop(game->matchType);
}

TutorialProgress* ProgressOfPlayer() {
  return UserData::Instance ? &UserData::Instance->userDataInfo.tutorialProgress : nullptr;
}

// Guides of an earlier version, whose progress is still stored under these keys.
constexpr const char* legacyGuides[] = {"tut3complete", "rosterTutComplete", "draftTutComplete", "coopTutComplete"};
// The first version that kept this progress in the save data. Versions count from 1 again by now, so every player is
// below it.
constexpr float guidesSince = 5.7f;

}  // namespace

template <class F>
void MenuTutorialController::ForEachRunning(F&& visit) {
  std::vector<std::shared_ptr<MenuTutorial>> visited;
  const auto next = [&] {
    return std::ranges::find_if(activeTutorials,
                                [&](const auto& guide) { return std::ranges::count(visited, guide) == 0; });
  };
  for (auto guide = next(); guide != activeTutorials.end(); guide = next()) {
    visited.push_back(*guide);
    visit(*visited.back());
  }
}

MatchGuidance& ThisGuidance() {
  static MatchGuidance none;
  MenuTutorialController* guides = MenuTutorialController::IfAvailable();
  return guides ? *guides : none;
}

// Loading

void MenuTutorialController::OnStart() {
  StrictSingleton::OnStart();
  if (IfAvailable() != this) return;
  CheckLegacyTutorialsForVersion();
  Listen();
  Subscribe(Scene::loaded, &MenuTutorialController::SceneLoaded);
  if (!AssetManager::Available()) return;
  Subscribe(AssetManager::instance()->onAssetBundlesLoaded, &MenuTutorialController::Initialize);
  if (AssetManager::AssetBundlesReady()) Initialize();
  if (StandardUIController::Available()) SceneLoaded(Scene::Active());  // created together with the menu
}

void MenuTutorialController::Initialize() {
  LoadTutorials();
  CheckTutorialStart(TriggerTiming::Startup);
}

void MenuTutorialController::LoadTutorials() {
  activeTutorials.clear();  // they use the guides that are replaced now
  allTutorials.clear();
  const TextAsset list = AssetManager::instance()->LoadTutorialList();
  if (!list || list->empty()) return;
  const Json names = ParseJson(*list, "TutorialList").value("names", Json::array());
  for (const Json& name : names) {
    const TextAsset guide = AssetManager::instance()->LoadTutorialDB(name, /*isRequired*/ false, /*fallbackPath*/ "");
    if (guide) AddTutorial(name, *guide);
  }
}

void MenuTutorialController::AddTutorial(const std::string& assetName, const std::string& json) {
  auto guide = std::make_shared<TutorialDB>();
  guide->assetName = assetName;
  FromText(json, assetName, *guide);
  for (const TutorialDB::TutorialStep& step : guide->tutorialSteps)
    for (const TutorialDB::TutorialEvent& event : step.tutorialEvents)
      if (event.eventType != TutorialDB::TutorialEventType::None && !GuideEvent::HandlerOf(event.eventType))
        LogError("[Guides] {}: {} does nothing", assetName, NameOf(event.eventType));
  allTutorials.push_back(std::move(guide));
}

void MenuTutorialController::CheckLegacyTutorialsForVersion() {
  TutorialProgress* progress = ProgressOfPlayer();
  constexpr const char* version = "versionPlayed";  // HasKey() first, since reading a missing key stores its default
  if (!progress || !QvPrefs::HasKey(version) || QvPrefs::GetFloat(version) >= guidesSince) return;
  for (const char* guide : legacyGuides)
    if (QvPrefs::GetInt(guide) >= 1) progress->UpdateTutorialCompletion(guide, TutorialProgress::finished);
}

void MenuTutorialController::CheckLegacyTutorialsOnSignIn() {
  TutorialProgress* progress = ProgressOfPlayer();
  if (!progress || PlayerPrefsHandler::Instance()->VersionPlayed() >= guidesSince) return;
  for (const char* guide : legacyGuides) progress->UpdateTutorialCompletion(guide, TutorialProgress::finished);
}

// Starting

void MenuTutorialController::CheckTutorialStart(TriggerTiming timing, const Texts& timingParams) {
  if (!UserData::FinishedLoading()) return;
  for (size_t i = 0; i < allTutorials.size(); ++i)
    if (const std::optional<int> step = StepToStart(*allTutorials[i], timing, timingParams))
      StartTutorial(allTutorials[i], *step);
}

// Returns nothing if the guide has to wait. Failed conditions may lead to another step; this is stored at once.
std::optional<int> MenuTutorialController::StepToStart(const TutorialDB& tutorial, TriggerTiming timing,
                                                       const Texts& timingParams) const {
  TutorialProgress& progress = *ProgressOfPlayer();
  std::vector<int> followed;  // stops at guides whose steps lead in a circle
  while (true) {
    const int stored = progress.GetTutorialCompletion(tutorial.TutorialID);
    const int start = stored >= 1 ? stored : tutorial.initialElement;
    if (start < 0 || start >= int(tutorial.tutorialSteps.size())) return {};
    const TutorialDB::TutorialStep& step = tutorial.tutorialSteps[start];
    if (!step.TimingValid(timing, timingParams, tutorial.TutorialID)) return {};
    if (!CheckActiveTutorials(tutorial, start, timing)) return {};  // other guides come first

    int failStep = 0;
    if (step.ConditionsValid(failStep)) return start;
    if (failStep <= 0) return {};
    progress.UpdateTutorialCompletion(tutorial.TutorialID, failStep);
    if (failStep == start || Contains(followed, failStep)) return {};
    followed.push_back(failStep);
  }
}

bool MenuTutorialController::HasTurn(const std::string& guide) const {
  if (!guidedThisVisit.empty()) return guidedThisVisit == guide;
  return !guidedLastVisit && std::ranges::count(hadTurn, guide) == 0;
}

bool MenuTutorialController::TakeTurn(const std::string& guide) {
  if (!HasTurn(guide)) return false;
  guidedThisVisit = guide;
  return true;
}

// Only one guide at a time points at things. They take turns, and none starts after a defeat. Follow-ups don't wait,
// nor do guides about a card that was just won (unless from the first chest): their moment never comes again.
bool MenuTutorialController::CheckActiveTutorials(const TutorialDB& tutorial, int index, TriggerTiming timing) const {
  const bool visual = tutorial.tutorialSteps[index].VisualStep;
  const bool atOnce = timing == TriggerTiming::FollowUp ||
                      (timing == TriggerTiming::SpecificCardEarned && !GameController::IsFirstChestGuided());
  if (visual && !atOnce && (!HasTurn(tutorial.TutorialID) || JustLost())) return false;
  return std::ranges::none_of(activeTutorials, [&](const auto& running) {
    return running->ID() == tutorial.TutorialID || (visual && running->isVisual);
  });
}

void MenuTutorialController::StartTutorial(const std::shared_ptr<TutorialDB>& tutorial, int startIndex) {
  const auto guide = std::make_shared<MenuTutorial>(*this, tutorial, startIndex);
  activeTutorials.push_back(guide);
  if (guide->isVisual && StandardUIController::Available()) guidedThisVisit = guide->ID();
  guide->AdvanceTutorial();
}

// Scenes

void MenuTutorialController::CheckMenuClosed() {
  if (!menuOpen || menu) return;
  menuOpen = false;
  const bool guided = !guidedThisVisit.empty();
  if (guided)
    hadTurn.push_back(std::exchange(guidedThisVisit, {}));
  else if (!guidedLastVisit)
    hadTurn.clear();  // no other guide has taken a turn
  guidedLastVisit = guided;
  ForEachRunning([](MenuTutorial& guide) {
    if (guide.OutlivesMenu()) return;
    const std::string key = "GuideIgnored_" + guide.ID();
    const int times = QvPrefs::GetInt(key) + 1;
    QvPrefs::SetInt(key, times);
    guide.CancelTutorial();
    if (times >= maxIgnored) Store(guide.ID(), TutorialProgress::finished);
  });
}

void MenuTutorialController::SceneLoaded(Scene*) {
  CheckMenuClosed();
  menu = StandardUIController::IfAvailable();
  menuOpen = bool(menu);
  if (InMenu()) {
    if (GameController::Instance) Fader::Hold();  // until it is known whether a match begins at once
    CheckTutorialStart(TriggerTiming::StandardMenuUI);
    if (MatchWasPlayed())  // guides that ran on during the match show their step again
      ForEachRunning([](MenuTutorial& guide) {
        const TutorialDB::TutorialStep* step = guide.CurrentStep();
        if (step && std::ranges::count(step->triggerTimings, TriggerTiming::StandardMenuUI,
                                       &TutorialDB::TutorialTriggerTiming::timing) > 0)
          guide.RunEvents();
      });
  }
  Run(CheckStandardMenu());
}

Routine MenuTutorialController::CheckStandardMenu() {
  co_await RealSeconds(menuCheckDelay);
  if (!InMenu()) co_return;
  CheckTutorialStart(MatchWasPlayed() ? TriggerTiming::PostBattle : TriggerTiming::StandardMenu);
  // The player may have earned a ticket while no guide could start.
  if (UserData::FinishedLoading() && UserData::Instance->EventTickets() > 0)
    CheckTutorialStart(TriggerTiming::TicketEarned);
  ForEachRunning([](MenuTutorial& guide) { guide.CheckContinueAction(MenuTutorialStep::SceneLoaded); });
  recordingFromQueue = false;
  if (GameController::Instance) Run(GameController::Instance->CheckForTutorial(/*waitFrames*/ 1));
}

// Runs late in the frame, so that what a step has granted is saved together with the progress of the guide.
void MenuTutorialController::OnLateUpdate() {
  CheckMenuClosed();
  ForEachRunning([](MenuTutorial& guide) { guide.Update(); });
}

// Player actions

void MenuTutorialController::CheckContinueAction(MenuTutorialStep action, const Objects& tutorialObjects) {
  if (GameController::Instance) GameController::Instance->OnFirstChestAction(action);
  ForEachRunning([&](MenuTutorial& guide) { guide.CheckContinueAction(action, tutorialObjects); });
}

void MenuTutorialController::CheckSpecificCardTiming(Action<>& completion,
                                                     const OrderedMap<const PlayerInfoStatic*, int>& cards) {
  Texts ids;
  for (const auto& [card, count] : cards) ids.push_back(std::to_string(card->id));
  completion = Action<>(this, [this, earlier = completion, ids] {
    earlier();
    // The guide leads to the collection. A player who is already there would be locked in.
    const StandardUIController* open = StandardUIController::IfAvailable();
    if (!open || open->CurrentPage() != StandardMenuPage::Inventory)
      CheckTutorialStart(TriggerTiming::SpecificCardEarned, ids);
  });
}

bool MenuTutorialController::VisualTutorialRunning() {
  const MenuTutorialController* guides = IfAvailable();
  return guides && std::ranges::any_of(guides->activeTutorials, [](const auto& guide) { return guide->isVisual; });
}

bool MenuTutorialController::WaitingForUsername() {
  const MenuTutorialController* guides = IfAvailable();
  return guides && std::ranges::any_of(guides->activeTutorials, [](const auto& guide) {
           return guide->CurrentStep() && guide->CurrentStep()->continueAction == MenuTutorialStep::UsernameSet;
         });
}

std::vector<TutorialDB::TutorialEvent> MenuTutorialController::CurrentEvents() const {
  std::vector<TutorialDB::TutorialEvent> events;
  for (const auto& guide : activeTutorials)
    if (const TutorialDB::TutorialStep* step = guide->CurrentStep())
      events.insert(events.end(), step->tutorialEvents.begin(), step->tutorialEvents.end());
  return events;
}

// Skipping

void MenuTutorialController::Store(const std::string& tutorialID, int step) {
  if (TutorialProgress* progress = ProgressOfPlayer()) progress->UpdateTutorialCompletion(tutorialID, step);
}

void MenuTutorialController::SkipCurrentStep() {
  while (!activeTutorials.empty()) {
    const auto guide = activeTutorials.front();
    Store(guide->ID(), guide->GetNextEndPoint());
    guide->CancelTutorial();
  }
  ClearUIElements();
}

void MenuTutorialController::SkipActiveTutorials() {
  while (!activeTutorials.empty()) {
    const auto guide = activeTutorials.front();
    Store(guide->ID(), guide->StepCount());
    guide->CancelTutorial();
  }
  ClearUIElements();
  ClearQueues();
}

void MenuTutorialController::SkipAllTutorials() {
  for (const auto& tutorial : allTutorials) Store(tutorial->TutorialID, TutorialProgress::finished);
  PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();
  prefs.SetTutorialOneComplete(1);
  prefs.SetTutorialTwoComplete(1);
  prefs.SetIsTutorialEverShown(0);  // 0 = shown; only −1 means never
  TutorialDDOL::DDOLFlagged = false;
  ClearActiveTutorials();
}

void MenuTutorialController::SkipTutorialsOnReset() {
  for (const auto& tutorial : allTutorials)
    if (tutorial->SkipIfDataResets) Store(tutorial->TutorialID, TutorialProgress::finished);
}

void MenuTutorialController::ClearActiveTutorials() {
  while (!activeTutorials.empty()) activeTutorials.front()->CancelTutorial();
  ClearUIElements();
  ClearQueues();
}

void MenuTutorialController::ClearUIElements() {
  if (StandardUIController* menus = StandardUIController::IfAvailable())
    menus->HighlightUIElement(false, vec3(0), vec2(0), false);
  if (MenuTutorialMessage* box = MenuTutorialMessage::OfMenu()) box->CloseWindow();
}
