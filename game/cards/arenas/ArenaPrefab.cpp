#include "game/cards/arenas/ArenaPrefab.h"

#include "engine/interface/Button.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"

REGISTER(ArenaPrefab)
REGISTER(ArenaConditionsContainer)

namespace {

constexpr float arenaCardScale = 0.5f;
constexpr float zMinPerTrafficLevel = 5;  // summed over all rounds

// `colour` is a text like "#3E8E7E". If it is anything else, the images keep their colour.
void Paint(const std::vector<Ref<Image>>& images, const std::string& colour) {
  Tint tint;
  if (colour.empty() || !FromJson(Json(colour), tint).empty()) return;
  for (const Ref<Image>& image : images) image->colour = tint;
}

}  // namespace

void ArenaPrefab::SetArenaPrefabInfo(const ArenaInfo& info) {
  const bool isFirst = !isInitialized;
  isInitialized = true;
  arenaInfo = info;
  multiplayer = info.multiplayer;
  if (Button* button = Get<Button>(); button && isFirst && !ignoreButtonStart)
    button->onClick.Add(this, &ArenaPrefab::StartGame);
  UpdateInfo();
}

void ArenaPrefab::OnEnable() {
  Subscribe(UserData::OnTrophyChange, &ArenaPrefab::UpdateInfo);
  Subscribe(UserData::OnFreemiumChange, &ArenaPrefab::UpdateInfo);
  Subscribe(UserData::OnTourChange, &ArenaPrefab::FollowPlayer);
  UpdateInfo();
}

// The tile on the home page always shows the player's arena.
void ArenaPrefab::FollowPlayer() {
  if (Arena::instance && Arena::instance->currentArena == this)
    SetArenaPrefabInfo(Arena::instance->GetArenaInfo(UserData::Instance->Arena()));
}

void ArenaPrefab::UpdateInfo() {
  if (!isInitialized || !UserData::Instance) return;
  SetText(nameText, arenaInfo.Name());
  SetText(trophyWinText, fmt::format("+{}", arenaInfo.trophyWin));
  SetText(trophyLoseText, std::to_string(arenaInfo.trophyLose));
  SetText(betAmountText, Format("{0:N0}", arenaInfo.betAmount));
  SetText(winAmountText, Format("{0:N0}", Arena::Prize(arenaInfo.betAmount)));
  SetText(trophyMinText, Format("{0:N0}", arenaInfo.trophyMin));
  SetText(displayName, arenaInfo.Line());
  CheckLocked();
  if (arenaImg) arenaImg->picture = Arena::GetArenaView(arenaInfo);
  Paint(mainColorComponents, arenaInfo.arenaColorMain);
  Paint(accentColorComponents, arenaInfo.arenaColorAccent);
  if (arenaContainer) arenaContainer->InitContainer(arenaInfo);
}

void ArenaPrefab::CheckLocked() {
  UserData& user = *UserData::Instance;
  const size_t slot = size_t(Id());
  const int collected = slot < user.ArenaTrophies().size() ? user.ArenaTrophies()[slot] : 0;
  if (progressGraphic) progressGraphic->amount = float(collected) / float(std::max(arenaInfo.trophyMax, 1));
  SetText(trophyProgressText, fmt::format("{}/{}", collected, arenaInfo.trophyMax));

  const bool open = user.Arena() >= Id();
  if (Button* button = Get<Button>()) button->interactable = open;
  ShowPart(locked, !open);
  ShowPart(betArea, open);
  if (!open) {
    const bool announced = Arena::instance && Arena::instance->IsComingSoon(arenaInfo);
    const std::string missing = Format("<sprite=trophy> {0:N0}", arenaInfo.trophyMin - user.TotalTrophies());
    SetText(leftToUnlockText, announced ? Arena::instance->OpensAt(arenaInfo) : Say("WIN {0} MORE", missing));
  }

  // Players who can't afford the stake of their own arena can play for a smaller one.
  const int ownStake = Arena::instance ? Arena::instance->GetArenaInfo(user.Arena()).betAmount : 0;
  ShowPart(playHere, open && user.FreemiumCurrency() < ownStake && user.FreemiumCurrency() >= arenaInfo.betAmount);
}

void ArenaPrefab::SetActiveFingerPoint(bool isActive) { ShowPart(fingerPoint, isActive); }

void ArenaPrefab::StartGame() {
  if (!UserData::Instance) return;
  if (UserData::Instance->FreemiumCurrency() >= arenaInfo.betAmount)
    return StartGameWithArenaInfo(arenaInfo, MatchType::Multiplayer);
  if (auto* menu = StandardUIController::IfAvailable()) menu->ShowStakePinch();
  CardReport::Send("Registration Complete", {.counter = "pinch", .type = "start_game"}, Id());
}

void ArenaConditionsContainer::InitContainer(const ArenaInfo& arenaInfo) {
  const std::vector<RoundInfo>& rounds = arenaInfo.roundInfo;  // RoundInfo explains xMin, zMin and the others
  float totalZMin = 0;
  for (size_t i = 0; i < rounds.size(); ++i) {
    if (i < powerUpsContainer.size()) ShowPart(powerUpsContainer[i], rounds[i].xMin > 0);
    totalZMin += rounds[i].zMin;
  }
  ShowParts(trafficContainer, false);
  if (!trafficContainer.empty()) {
    const int last = int(trafficContainer.size()) - 1;
    ShowPart(trafficContainer[std::clamp(int(totalZMin / zMinPerTrafficLevel), 0, last)], true);
  }
  ShowPart(oncomingContainer, arenaInfo.minGkLevel == 1);
  ShowPart(offRoadContainer, !rounds.empty() && rounds[0].xMax * rounds[0].zMax > 0);
  FillPoolOfCards(arenaInfo.id);
}

void ArenaConditionsContainer::FillPoolOfCards(int arenaId) {
  const auto* menu = StandardUIController::IfAvailable();
  if (!menu || !menu->playerPrefab || !Inventory::FinishedLoading()) return;
  if (shownArena == arenaId) return;
  shownArena = arenaId;
  for (const Ref<SceneObject>& cardSlot : cardsContainer)
    for (SceneObject* oldTile : std::vector(cardSlot->Children())) Destroy(oldTile);
  const CardList cards = Inventory::Instance()->GetPoolOfCards(arenaId);
  for (size_t i = 0; i < std::min(cards.size(), cardsContainer.size()); ++i) {
    SceneObject* copy = CopyObject(menu->playerPrefab.Get(), cardsContainer[i].Get());
    Rect& rect = static_cast<Rect&>(*copy->transform);
    rect.SetAnchor(vec2(0.5f));
    rect.SetAt(vec2(0));
    rect.SetScale(vec3(arenaCardScale));
    PlayerPrefab* tile = copy->Get<PlayerPrefab>();
    ShowPart(tile->starterPlayer, false);
    tile->starterPlayer = {};  // otherwise Initialize() could show it again
    tile->Initialize(cards[i], {.hideProgress = true});
    if (!cards[i]->IsLocked()) tile->CentreName();  // there is no second line
  }
}
