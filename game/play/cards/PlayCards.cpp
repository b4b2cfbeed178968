// Steps for play scripts in the card game:
//   give 500 coins             also gems, tickets, hearts (season pass points), trophies, experience, and plays (co-op
//                              matches left today)
//   give 4 card 12             gives copies of a card; the first one unlocks it
//   give 20 points "ice2026"   gives points of a point event
//   guided                     marks the tutorials and all guides as completed; the game still asks for a name
//   guided "Ava"               the same, and sets the player's name to Ava
#include "engine/play/PlayScript.h"
#include "game/cards/arenas/ArenaReached.h"
#include "game/cards/arenas/CoopModeButton.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/chests/SupportChestController.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/bundles/AssetManager.h"

namespace {

void GiveCard(int copies, int id) {
  const PlayerInfoStatic* card = Inventory::Instance()->GetPlayerInfoStatic(id);
  if (!card) throw std::runtime_error(fmt::format("no card {}", id));
  Inventory::Instance()->AddCards(card, copies);
}

// Also counts the arena that they lead to as already shown.
void GiveTrophies(int amount) {
  UserData::Instance->IncrementTrophyCount(amount);
  QvPrefs::SetInt(ArenaReached::highestShown, UserData::Instance->Arena());
}

const PlayVerb giveVerb("give", [](PlayStep& step) {
  if (!step.WaitFor(UserData::FinishedLoading() && Inventory::FinishedLoading())) return false;
  UserData& player = *UserData::Instance;
  const int amount = std::stoi(step.Argument(1));
  const std::string& what = step.Argument(2);
  if (what == "coins")
    player.Give(UserData::Currency::Coins, amount);
  else if (what == "gems")
    player.Give(UserData::Currency::Gems, amount);
  else if (what == "tickets")
    player.Give(UserData::Currency::Tickets, amount);
  else if (what == "hearts")
    player.SetBattlePassPoints(player.GetBattlePassPoints() + amount, /*useDailyCap*/ false, /*allowDecrease*/ false);
  else if (what == "trophies")
    GiveTrophies(amount);
  else if (what == "plays")
    CoopModeButton::IncreaseCoopCount(amount);
  else if (what == "experience")
    player.SetExperiencePoints(player.ExperiencePoints() + amount);
  else if (what == "card")
    GiveCard(amount, std::stoi(step.Argument(3)));
  else if (what == "points")
    player.GrantEventPoints(WithoutQuote(step.Argument(3)), amount);
  else
    throw std::runtime_error("nobody can give " + what);
  return true;
});

const PlayVerb guidedVerb("guided", [](PlayStep& step) {
  constexpr int matches = 16;  // after this many matches, the home page is complete
  if (!step.WaitFor(UserData::FinishedLoading() && AssetManager::AssetBundlesReady())) return false;
  UserData& player = *UserData::Instance;
  for (const char* tutorial :
       {"tut1complete", "tut2complete", "tut3complete", "coopTutComplete", "rosterTutComplete", "draftTutComplete"})
    player.TutorialProgress().UpdateTutorialCompletion(tutorial, TutorialProgress::finished);
  const Json list = ParseJson(AssetManager::Instance()->LoadTextAsset(BundleType::Tutorial, "TutorialList").value());
  for (const std::string& guide : list.at("names").get<std::vector<std::string>>())
    player.TutorialProgress().UpdateTutorialCompletion(guide, TutorialProgress::finished);
  PlayerPrefsHandler::Instance()->SetIsTutorialEverShown(1);
  player.SetLossCount(matches);
  QvPrefs::SetString(SupportChestController::firstVisitKey, "0");
  if (step.words.size() > 1) {
    player.SetNickname(WithoutQuote(step.words[1]));
    player.userDataInfo.firebaseUniqueId = player.Nickname();  // as PlayerProfileForm::ApplyName does
  }
  return true;
});

}  // namespace
