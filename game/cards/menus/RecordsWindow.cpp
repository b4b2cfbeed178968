#include "game/cards/menus/RecordsWindow.h"

#include "engine/base/Format.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(RecordsWindow)

void RecordsWindow::NotifyContainer(NotifyOption container, bool notify) {
  if (container == NotifyOption::Avatars) notifyAvatar = notify;
  if (container == NotifyOption::Emotes) notifyEmotes = notify;
}

void RecordsWindow::OnStart() {
  CosmeticResources::CheckAllUnlocks();  // a truck may have been unlocked since the menu opened
  PopulateStatistics();
  SetToggleCallbacks();
}

// --- Records

void RecordsWindow::PopulateStatistics() {
  constexpr RecordCategory thisSeason = RecordCategory::ThisSeason;
  constexpr int allGames = 999999;
  constexpr const char* nothingYet = "–";
  if (!UserData::FinishedLoading() || !Inventory::FinishedLoading()) return;
  UserData& player = *UserData::Instance;
  const Inventory& inventory = *Inventory::Instance();

  SetText(victoryCount, std::to_string(player.GetVictories(thisSeason)));
  SetText(defeatCount, std::to_string(player.GetDefeats(thisSeason)));
  const bool played = player.GetVictories(thisSeason) + player.GetDefeats(thisSeason) > 0;
  SetText(winRate, played ? Format("{0:F0}%", player.GetWinrate(thisSeason, allGames)) : nothingYet);
  SetText(bestWave, std::to_string(player.GetBestWave(thisSeason)));

  const int favourite = player.GetFavouriteTower(thisSeason);
  const PlayerInfoStatic* card =
      player.GetTowerTimesUsed(favourite, thisSeason) > 0 ? inventory.GetPlayerInfoStatic(favourite) : nullptr;
  SetText(favouriteTower_Name, card ? card->Name() : SayTagged("txtNoFavourite", "Who will it be?"));
  ShowPart(favouriteTower_Image, card);
  if (card && favouriteTower_Image) favouriteTower_Image->picture = AssetManager::GetSprite(card->Picture());
  const auto [owned, all] = inventory.GetCollectionProgress();
  SetText(unlockedTowerCount, fmt::format("{}/{}", owned, all));
  if (unlockedTowerBar) unlockedTowerBar->amount = all > 0 ? float(owned) / float(all) : 0;

  ShowSeason(RecordCategory::LastSeason, lastSeasonTrophies, lastSeasonArena, lastSeasonImage);
  ShowSeason(RecordCategory::AllTime, bestSeasonTrophies, bestSeasonArena, bestSeasonImage);
}

void RecordsWindow::ShowSeason(RecordCategory season, const Ref<Text>& trophies, const Ref<Text>& arena,
                               const Ref<Image>& image) {
  const int highest = UserData::Instance->GetHighestTrophies(season);
  SetText(trophies, Format("{0:N0}", highest));
  if (!Arena::instance) return;
  const int reached = Arena::instance->GetCurrentArenaLevel(highest);
  const ArenaInfo& info = Arena::instance->GetArenaInfo(reached);
  SetText(arena, info.Name());
  if (image) image->picture = Arena::GetArenaIcon(info.id);
}

// --- Tabs

void RecordsWindow::ProfileWindowContainer::Notify(bool notify) {
  if (!tabNotification) return LogError("Missing tab notification");
  tabNotification->SetActive(notify);
}

void RecordsWindow::ProfileWindowContainer::OpenContainer() {
  Notify(false);
  NotifyContainer(notifyOption, false);
  ShowPart(categoryContainer, true);
}

void RecordsWindow::SetToggleCallbacks() {
  const Arena* arenas = Arena::instance.Get();
  const auto offered = [arenas](NotifyOption tab) {
    if (tab == NotifyOption::Avatars) return arenas && arenas->showAvatar;
    if (tab == NotifyOption::Emotes) return arenas && arenas->showEmotes;
    return true;
  };
  for (ProfileWindowContainer& tab : profileWindowContainers) {
    if (!tab.containerToggle) {
      LogError("Missing container toggle ({})", object->Path());
      continue;
    }
    if (!offered(tab.notifyOption)) {
      ShowPart(tab.containerToggle, false);
      continue;
    }
    if ((tab.notifyOption == NotifyOption::Avatars && notifyAvatar) ||
        (tab.notifyOption == NotifyOption::Emotes && notifyEmotes))
      tab.Notify(true);
    tab.containerToggle->onChanged.Add(this, &RecordsWindow::TabToggleChanged);
  }
  if (profileWindowContainers.empty() || !profileWindowContainers.front().containerToggle) return;
  profileWindowContainers.front().containerToggle->SetOn(true);
  TabToggleChanged();
}

void RecordsWindow::TabToggleChanged() {
  bool somethingNew = false;
  for (ProfileWindowContainer& tab : profileWindowContainers) {
    if (!tab.containerToggle) {
      LogError("Missing container toggle ({})", object->Path());
      continue;
    }
    if (tab.containerToggle->On())
      tab.OpenContainer();
    else
      tab.CloseContainer();
    somethingNew |= tab.containerToggle->object->Active() && tab.IsNotified();
  }
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && !somethingNew) menus->SetNotification(NotifyOption::ProfileWindow, false);
}
