#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/interface/Toggle.h"
#include "game/Game.h"

enum class NotifyOption : int;
enum class RecordCategory;

// The player's profile, with tabs for records, avatars and emotes. The badges on the tabs can be switched on before the
// window opens.
class RecordsWindow : public Component {
 public:
  struct ProfileWindowContainer {
    Ref<SceneObject> categoryContainer;  // shown while the tab is chosen
    Ref<Toggle> containerToggle;
    Ref<SceneObject> tabNotification;  // the badge
    NotifyOption notifyOption{};
    Action<bool> OnNotify;  // never called

    void Notify(bool notify);
    bool IsNotified() const { return tabNotification && tabNotification->ActiveSelf(); }
    void OpenContainer();
    void CloseContainer() { ShowPart(categoryContainer, false); }
  };

  // In these names, a tower is a card.
  Ref<Text> victoryCount, defeatCount, winRate, bestWave, favouriteTower_Name, unlockedTowerCount, lastSeasonTrophies,
      bestSeasonTrophies, lastSeasonArena, bestSeasonArena;
  Ref<Image> favouriteTower_Image, lastSeasonImage, bestSeasonImage;
  Ref<Image> unlockedTowerBar;  // fraction of all cards that the player owns
  std::vector<ProfileWindowContainer> profileWindowContainers;
  static inline bool notifyAvatar = false, notifyEmotes = false;

  static void NotifyContainer(NotifyOption container, bool notify);  // only for Avatars and Emotes
  void PopulateStatistics();
  void SetToggleCallbacks();
  void TabToggleChanged();

  void OnStart() override;
  MEMBERS(RecordsWindow, Component, victoryCount, defeatCount, winRate, bestWave, favouriteTower_Name,
          unlockedTowerCount, lastSeasonTrophies, bestSeasonTrophies, lastSeasonArena, bestSeasonArena,
          favouriteTower_Image, lastSeasonImage, bestSeasonImage, unlockedTowerBar, profileWindowContainers)

 private:
  void ShowSeason(RecordCategory season, const Ref<Text>& trophies, const Ref<Text>& arena, const Ref<Image>& image);
};
FIELDS(RecordsWindow::ProfileWindowContainer, categoryContainer, containerToggle, tabNotification, notifyOption)
