#include "game/cards/arenas/ArenaScreen.h"

#include "game/cards/arenas/ArenaPlayButton.h"
#include "game/cards/arenas/ArenaPrefab.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(ArenaScreen)
REGISTER(ArenaList)
REGISTER(NavBarPlayButton)

void ArenaScreen::OnCreate() {
  const Arena* arenas = Arena::instance.Get();
  if (!arenas) return;
  const QvGameManager* manager = QvGameManager::IfAvailable();
  const bool chestsOpenThemselves = manager && manager->AutoOpenChests;
  ShowPart(chestSystemObj, arenas->showChests && !chestsOpenThemselves);
  ShowPart(luckyDropObj, arenas->showLuckyDrop && chestsOpenThemselves);
  ShowPart(trophyPassObj, arenas->showTrophyPass);
  ShowPart(questsObj, arenas->showQuests);
  ShowPart(freeChestsObj, !arenas->hideFreeChests);

  const Ref<SceneObject>& chests = chestsOpenThemselves ? luckyDropObj : chestSystemObj;
  Ref<SceneObject> anchor = chestsMidAnchor;
  if (arenas->chestAnchor == 1) anchor = chestsTopAnchor;
  if (arenas->chestAnchor == 2) anchor = chestsBottomAnchor;
  if (arenas->chestAnchor != 0 && chests && anchor)  // 0: the chests stay where they are
    chests->transform->SetWorldPosition(anchor->transform->WorldPosition());

  SetText(playBtnTxt, SayTagged("txtPlay", arenas->playButtonText));
  ShowPart(leftSidePlayButton, arenas->showCoopMode && !arenas->hidePlayButton);
  ShowPart(singlePlayButton, !arenas->showCoopMode && !arenas->hidePlayButton);
}

// Creates the tile of the player's arena. PLAY starts a match in the arena of this tile, even if the tile is hidden.
void ArenaScreen::PopulateMainMenuSlot() {
  Arena* arenas = Arena::instance.Get();
  const auto* menu = StandardUIController::IfAvailable();
  if (!arenas || !menu || !menu->mainMenuSlotPrefab || !UserData::Instance) return;
  UserData::Instance->CheckCurrentArena(/*alwaysRaise*/ false);
  SceneObject* slot = CopyObject(menu->mainMenuSlotPrefab.Get(), mainMenuSlotContainer.Get());
  arenas->currentArena = slot->Get<ArenaPrefab>();
  if (arenas->currentArena) {
    arenas->currentArena->SetArenaPrefabInfo(arenas->GetArenaInfo(UserData::Instance->Arena()));
    slot->SetActive(arenas->torvinArenaScreen);
    if (Button* button = slot->Get<Button>()) button->onClick.Add(this, &ArenaScreen::Open);
  }
  if (!arenas->showMainMenuSlot) slot->SetActive(false);
}

void ArenaScreen::Open() {
  const auto* menu = StandardUIController::IfAvailable();
  if (arenaListPrefab && menu) CopyObject(arenaListPrefab.Get(), menu->contentContainer.Get())->SetActive(true);
}

void ArenaList::OnEnable() {
  QvWindow::OnEnable();
  Arena* arenas = Arena::instance.Get();
  GameController* game = GameController::Instance.Get();
  if (!arenas || !UserData::Instance) return;
  UserData::Instance->CheckCurrentArena(/*alwaysRaise*/ false);
  const int best = arenas->GetHighestPlayableArenaId();
  if (vss) vss->startingPage = best;
  if (!arenas->skipArenaScreen || !game) return;
  // Starts a match at once, without showing the list.
  game->currentArena = arenas->GetArenaInfo(best);
  Log("Current arena: {}", best);
  CloseWindow();
  constexpr int noEvent = -1;
  if (auto* menu = StandardUIController::IfAvailable()) menu->StartMatchmaking(MatchType::New, noEvent);
}

void ArenaList::OnStart() {
  PopulateArenaContainer();
  const GameController* game = GameController::Instance.Get();
  if (game && game->matchType == MatchType::Tutorial && game->ChestFTUECurrentState() == ChestFTUEState::PlayClicked)
    SetActiveFirstArena(true);
}

void ArenaList::PopulateArenaContainer() {
  const auto* menu = StandardUIController::IfAvailable();
  if (!Arena::instance || !menu || !menu->arenaPrefab) return;
  ShowRows(tiles, Arena::instance->arenas, menu->arenaPrefab->Get<ArenaPrefab>(), arenaContainer.Get(),
           [](ArenaPrefab& tile, const ArenaInfo& arena) { tile.SetArenaPrefabInfo(arena); });
  if (vss) vss->Setup();
}

void ArenaList::SetActiveFirstArena(bool isActive) {
  if (!tiles.empty()) tiles.front()->SetActiveFingerPoint(isActive);
}

void NavBarPlayButton::OnStart() {
  const Arena* arenas = Arena::instance.Get();
  if (!arenas) return;
  if (button) button->label = SayTagged("txtPlay", arenas->playButtonText);
  if (playButtonImg && !arenas->overridePlayButtonImg.empty())
    playButtonImg->picture = AssetManager::GetSprite("MenuSprites/" + arenas->overridePlayButtonImg);
}

void NavBarPlayButton::OnEnable() {
  Subscribe(UserData::OnFreemiumChange, &NavBarPlayButton::ShowStake);
  Subscribe(UserData::OnTourChange, &NavBarPlayButton::ShowStake);
  ShowStake();
}

void NavBarPlayButton::OnUpdate() {
  if (guided != Arena::NextMatchIsGuided() || pays != Arena::NextWinPays()) ShowStake();
}

void NavBarPlayButton::ShowStake() {
  if (!button || !Arena::instance || !UserData::FinishedLoading()) return;
  guided = Arena::NextMatchIsGuided();
  pays = Arena::NextWinPays();
  if (ArenaPlayButton* playButton = button->Get<ArenaPlayButton>())
    playButton->UpdateEntryFee(guided ? ArenaInfo() : Arena::instance->GetArenaInfo(UserData::Instance->Arena()));
}

void NavBarPlayButton::Play() {
  if (auto* menu = StandardUIController::IfAvailable()) menu->OnPlayButtonClicked();
  if (Arena::instance) Arena::instance->StartGame();
}
