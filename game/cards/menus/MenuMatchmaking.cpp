// How the menu starts matches.
#include "game/cards/arenas/ArenaPrefab.h"
#include "game/cards/arenas/CanvasFindingOpponent.h"
#include "game/cards/friends/QuickMatchPopup.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/lineup/LineUps.h"
#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/cards/windows/texts/TextStyles.h"
#include "game/shared/core/NetworkInfo.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"
#include "services/rooms/RoomMessages.h"

namespace {

constexpr int noEvent = -1;

// A number from the other player's properties. Empty if it is missing or not a number.
std::optional<int> NumberProperty(const services::rooms::RoomPlayer& other, const char* key) {
  const auto found = other.properties.find(key);
  int number = 0;
  const bool valid = found != other.properties.end() && FromJson(*found, number).empty();  // no errors
  return valid ? std::optional(number) : std::nullopt;
}

}  // namespace

void StandardUIController::StartMatchmaking(MatchType matchType, int eventID) {
  GameController* game = GameController::Instance.Get();
  if (!game) return LogError("There is no GameController to start a match with.");
  AudioManager::FadeOut("Menu_Music", 2);
  game->matchData.OnStartMatchmaking();
  game->SetMatchType(matchType, eventID);

  if (matchType != MatchType::Rematch) {  // a rematch keeps its opponent
    game->CreateOpponent(matchType);
    if (matchType == MatchType::Tutorial || matchType == MatchType::Tutorial2) {
      CanvasFindingOpponent::OnOpponentKnown();
      return game->StartGame("Main");
    }
    if (GameController::IsMultiplayerMatchtype(matchType)) SetOpponentNickAndTrophies();
    if (matchType == MatchType::Coop || matchType == MatchType::CoopTutorial)
      if (MenuTutorialController* guides = MenuTutorialController::IfAvailable())
        guides->CheckContinueAction(MenuTutorialStep::CoopTutorialStarted);
  }
  ShowPart(canvasMenu, false);
  constexpr bool isFinding = false, custom = false;  // the opponent is already known
  OpenFindingOpponentWindow(matchType, isFinding, custom, eventID);
  CanvasFindingOpponent::OnOpponentKnown();
}

void StandardUIController::StartTutorialMatchmaking() { StartMatchmaking(MatchType::Tutorial2, noEvent); }

void StandardUIController::StartCoopTutorialMatchmaking() { StartMatchmaking(MatchType::CoopTutorial, noEvent); }

void StandardUIController::StartFindingOpponent(MatchType matchType, bool custom, int eventID) {
  if (!GameController::Instance || !canvasMenu) return;
  if (!StandardModules::DeviceInfo::NetworkInfo::Instance()->InternetReachable())
    return ToastInMenu(SayTagged("txtNoInternet", "No internet - Please try again!"));
  canvasMenu->SetActive(false);
  GameController::Instance->SetMatchType(matchType, eventID);
  OpenFindingOpponentWindow(matchType, true, custom, eventID);
}

// There is only one such screen at a time. A new one takes over the search time and the tip of the previous one.
void StandardUIController::OpenFindingOpponentWindow(MatchType matchType, bool isFinding, bool custom, int eventID) {
  const Ref<CanvasFindingOpponent> earlier = OldFindingOpponentScreen;
  if (!canvasFindOpponent) return LogError("The menu has no screen for finding an opponent.");
  OldFindingOpponentScreen = CopyObject(canvasFindOpponent.Get())->Get<CanvasFindingOpponent>();
  if (earlier) {
    OldFindingOpponentScreen->ContinueFrom(*earlier);
    Destroy(earlier->object);
  }
  OldFindingOpponentScreen->Initialize(matchType, isFinding, custom, eventID);
}

void StandardUIController::StopSearchClock() {
  CanvasFindingOpponent* search = OldFindingOpponentScreen.Get();
  if (search && search->TotalMatchSearchTime < 0)
    search->TotalMatchSearchTime = CanvasFindingOpponent::Now() - search->StartCheckMatchFoundTime();
}

void StandardUIController::StartCoopGame() {
  const std::string bannedMessage =
      LineUps::Instance
          ? Arena::GetBannedPlayersInRosterMsg(LineUps::Instance->GetUserRoster(), Remote().DisabledPlayerStaticInfoIDs)
          : "";
  if (!bannedMessage.empty()) return ToastInMenu(bannedMessage);
  if (PlayerPrefsHandler::Instance()->CoopModeCount() <= 0) return;

  const MenuTutorialController* guides = MenuTutorialController::IfAvailable();
  const bool guided = guides && guides->RunCoopAsset();
  if (guided && guides->CheckCoopAssetTiming() == TutorialDB::TutorialAssetTiming::OnButton)
    return StartCoopTutorialMatchmaking();
  const SceneObject* popupTemplate = Template::Load("ui/cards/quick_match");
  if (!popupTemplate) return StartMatchmaking(guided ? MatchType::CoopTutorial : MatchType::Coop, noEvent);
  QuickMatchPopup* popup = CopyObject(popupTemplate, contentContainer.Get())->Get<QuickMatchPopup>();
  if (guided)
    popup->Init(MatchType::CoopTutorial, Say("Coop Mode"), {this, &StandardUIController::StartCoopTutorialMatchmaking});
  else
    popup->Init(MatchType::MultiplayerCoop, Say("Coop Mode"),
                {this, &StandardUIController::StartMultiplayerCoopMatchMaking});
}

void StandardUIController::StartMultiplayerCoopMatchMaking() {
  if (Arena::instance && UserData::FinishedLoading())
    ArenaPrefab::StartGameWithArenaInfo(Arena::instance->GetArenaInfo(UserData::Instance->Arena()),
                                        MatchType::MultiplayerCoop);
}

void StandardUIController::SetOpponentNickAndTrophies() {
  const services::rooms::RoomPlayer* other = QvPhotonManager::OtherPlayer();
  OpponentProfile* profile = OpponentProfile::Instance.Get();
  if (!other || !profile) return LogError("SetOpponentNickAndTrophies: No other players found in PlayerListOthers");
  profile->nickname = StandardUI::Scripts::Utils::TextStyles::CleanPlayerName(other->nickname);
  // The keys are those that QvPhotonManager::SetPlayerCustomProperties writes.
  const std::optional<int> trophies = NumberProperty(*other, "trophies"), avatar = NumberProperty(*other, "Avatar");
  profile->trophies = std::max(trophies.value_or(0), 0);
  profile->avatar = avatar.value_or(0);
  if (!trophies)
    LogError("SetOpponentNickAndTrophies: Opponent CustomProperties missing 'trophies' key, defaulting to 0");
  if (!avatar) Log("Opponent Profile did not send Avatar, giving default Avatar");
}

void StandardUIController::DeductCoopTurnCount() { PlayerPrefsHandler::Instance()->DeductCoopTurnCount(); }
