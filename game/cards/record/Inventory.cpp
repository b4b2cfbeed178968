#include "game/cards/record/Inventory.h"

#include "game/cards/record/CardConstants.h"
#include "game/cards/record/player/GameStatTracker.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(Inventory)

constexpr const char* lineUpChosen = "LineUpChosen";  // stored with the guides' progress

// For tiles that have a `typeText`, as none has so far. The kinds are those of KINDS in tools/cards/data/tables.py.
const std::map<std::string, std::string> Inventory::PlayerTypeFormat = {
    {"Striker", "ST"}, {"Forward", "F"},     {"RightWing", "RW"}, {"LeftWing", "LW"},
    {"Midfield", "M"}, {"Goalkeeper", "GK"}, {"Defense", "D"}};

bool Inventory::FinishedLoading() {
  const Inventory* inventory = IfAvailable();
  return inventory && inventory->finishedLoading;
}

const InventoryInfo* Inventory::FirstInventory() {
  const Inventory* inventory = IfAvailable();
  return inventory && !inventory->inventories.empty() ? &inventory->inventories.front() : nullptr;
}

float Inventory::RarityOrder(const std::string& rarity, bool isGrant) {
  return float(std::max(RarityRank(rarity), 0)) + (isGrant ? 0.5f : 0);
}

int Inventory::selectedRoster() const {
  if (!UserData::FinishedLoading()) return 0;
  int chosen = UserData::Instance->userDataInfo.selectedRoster;
  if (chosen < 0) chosen = QvPrefs::GetInt("selectedRoster");  // once it lay in the driving game's save
  const bool his = !NeedsPass(chosen) || UserData::Instance->IsBattlePassUnlocked();
  return his && chosen < numRosters ? chosen : 0;  // another version may have more of them
}

void Inventory::SetSelectedRoster(int index) {
  if (UserData::FinishedLoading()) UserData::Instance->SetSelectedRoster(index);
}

Roster& Inventory::roster() {
  static Roster none;
  const int selected = selectedRoster();
  return selected >= 0 && size_t(selected) < rosters.size() ? rosters[size_t(selected)] : none;
}

void Inventory::SetLineUpChosen() {
  if (UserData::FinishedLoading())
    UserData::Instance->TutorialProgress().UpdateTutorialCompletion(lineUpChosen, TutorialProgress::finished);
}

// Who played before cards joined by themselves has chosen whatever is no starter.
bool Inventory::LineUpChosen() const {
  TutorialProgress& progress = UserData::Instance->TutorialProgress();
  if (!progress.HasData(lineUpChosen)) {
    const bool chosen = std::ranges::any_of(playerInfoStatic, [](const PlayerInfoStatic* card) {
      return !card->starter && std::ranges::any_of(card->RosterSlots(), [](int slot) { return slot >= 0; });
    });
    progress.UpdateTutorialCompletion(lineUpChosen, chosen ? TutorialProgress::finished : 0);
  }
  return progress.GetTutorialCompletion(lineUpChosen) >= TutorialProgress::finished;
}

void Inventory::JoinLineUps(const PlayerInfoStatic* card) {
  constexpr int clearlyBetter = 2;  // what one level brings
  if (!finishedLoading || !UserData::FinishedLoading() || LineUpChosen()) return;
  const PlayerInfoStatic* left = nullptr;
  for (int i = 0; i < numRosters; ++i) {
    CardList* places = Lookup(rosters[size_t(i)], card->type);
    if (!places || places->empty() || Contains(*places, static_cast<const PlayerInfoStatic*>(nullptr))) continue;
    if (Contains(*places, card)) continue;
    const auto weakest = std::ranges::min_element(*places, {}, &PlayerInfoStatic::CurrentOverall);
    const PlayerInfoStatic* before = *weakest;
    const bool guideWaits = before->id == StandardUI::Utils::Constants::firstGuidedCard && before->Level() == 0;
    const bool hasGrownMore = before->Level() > card->Level();  // the player has paid for that
    if (guideWaits || hasGrownMore || card->CurrentOverall() - before->CurrentOverall() < clearlyBetter) continue;
    before->SetRosterSlots(i, -1);
    card->SetRosterSlots(i, int(weakest - places->begin()));
    *weakest = card;
    left = before;
  }
  if (!left) return;
  left->SetJoinedFor(-1);
  card->SetJoinedFor(left->id);
  OnPlayerChange(left);
  OnPlayerChange(card);
  OnJoinedLineUp(card);
}

void Inventory::CheckAndAddToNewCards(const PlayerInfoStatic* card) {
  if (Contains(newCards, card)) return;
  CheckAndAddToNewCardsLight(card);
  TriggerNumNewCardChange();
}

// Several cards may come at once: the caller raises the event after the last one.
void Inventory::CheckAndAddToNewCardsLight(const PlayerInfoStatic* card) {
  if (Contains(newCards, card)) return;
  card->SetIsNew(true);
  newCards.push_back(card);
  GameStatTracker::PlayerUnlocked(card->rarity);
}

void Inventory::TriggerNumNewCardChange() {
  OnNewCards();
  OnNumNewCardChange(int(newCards.size()));
}

void Inventory::ViewedNewCard(const PlayerInfoStatic* card) {
  if (std::erase(newCards, card) == 0) return;
  card->SetIsNew(false);
  OnNumNewCardChange(int(newCards.size()));
}
