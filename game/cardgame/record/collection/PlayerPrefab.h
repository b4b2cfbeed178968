#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/CanvasParticles.h"
#include "engine/interface/Image.h"
#include "game/cardgame/record/LevelBarStyle.h"

struct PlayerInfoStatic;
class ScrollRectElementCull;
class StatsWindow;

// The tile of a card, wherever one is shown: its truck, its frame by rarity, its level and copies, and what is to be
// said about it. The experiment "playerStyle" chooses among four looks; each list below has an entry for each.
//   PlayerPrefabState.cpp: locks, marks and progress
class PlayerPrefab : public Component {
 public:
  struct KindLook {  // how the cards of a kind are told apart
    std::string type, icon;
    std::shared_ptr<Texture> sky;
  };

  const PlayerInfoStatic* playerInfo = nullptr;
  int playerStyle = 0;
  std::vector<KindLook> kinds;
  Ref<Image> kindIcon, sky;

  // Pictures
  vec2 Style0Icon{98.5f, 106.3f}, Style1Icon{80};  // sizes in units
  static constexpr vec2 Style2IconPos{0, 27}, Style3IconPos{0, 24};
  static constexpr float noBGFactor = 0.86f;
  Ref<Image> playerImage, playerImagenoBG;  // the second one has no background of its own
  Ref<Image> rarityImage, rarityBG, lockedShadow;
  Ref<SceneObject> LegendaryIcon, shineObject, shineParticleObject;
  Ref<CanvasParticles> shineParticleSystem;

  // By style
  std::vector<Ref<Image>> progressGraphic;
  std::vector<Ref<Text>> levelText, progressText;
  std::vector<Ref<SceneObject>> levelProgressBarBar, FillBarArr, BackgroundArr;

  Ref<Text> nameText, secondaryNameText, rarityText, tourText, typeText, overallText;
  Ref<SceneObject> selectedImage, newCardBadge, unlockedAtText, lockedImage, battlepassLock, upgradeImage;
  Ref<SceneObject> levelProgressBar, starterPlayer, fingerPointer;
  Ref<SceneObject> arenaIconDisplay;  // with an ArenaIconDisplay
  Ref<Button> button;
  Ref<ScrollRectElementCull> culler;

  bool isStarterPlayer = false, inInventory = false, isInitialized = false;
  bool hideProgress = false, eventRoster = false, hideBanner = false;

  // `inInventory` and `displayLocked` count only the first time; `displayLocked` leaves out the progress.
  void Initialize(const PlayerInfoStatic* playerInfo, bool addListener, bool inInventory, bool displayLocked,
                  bool inEventRoster, bool bannerHidden);
  int Id() const;
  Ref<Image> ProgressGraphic() const { return OfStyle(progressGraphic); }
  Ref<Text> LevelText() const { return OfStyle(levelText); }
  Ref<Text> ProgressText() const { return OfStyle(progressText); }
  Ref<SceneObject> LevelProgressBarBar() const { return OfStyle(levelProgressBarBar); }
  static const StatsWindow* statsWindowPrefab();

  // Redraws
  void SetVisuals();
  void SetEventVisuals();
  void SetInfoText();
  void SetGraphics();
  void SetPlayerImageSize();
  void EnableNameText(const Ref<SceneObject>& nameTextObj, bool enable);
  void GetPlayerStyle();
  std::string GetPathToPlayerSprite() const;
  std::string GetPathToRaritySprite() const;
  std::string GetPathToRarityBGSprite() const;

  void CheckIsStarter();
  void CheckLocked();
  void CheckEventLocked();
  void SetUpgradeProgress();
  void SetEventUpgradeProgress();
  void SetNewCardBadge();

  void SetActiveFingerPointer(bool on);
  void SetButtonInteractable(bool on);
  void OpenStatsWindow();
  void OpenEventRosterSwapWindow();
  void UpgradeAnimation(float animLength, int upgradeCost, int cardCount);  // counts its copies down, in seconds

  void OnEnable() override;
  MEMBERS(PlayerPrefab, Component, kinds, kindIcon, sky, Style0Icon, Style1Icon, playerImage, playerImagenoBG,
          rarityImage, rarityBG, lockedShadow, LegendaryIcon, shineObject, shineParticleObject, shineParticleSystem,
          progressGraphic, levelText, progressText, levelProgressBarBar, FillBarArr, BackgroundArr, nameText,
          secondaryNameText, rarityText, tourText, typeText, overallText, selectedImage, newCardBadge, unlockedAtText,
          lockedImage, battlepassLock, upgradeImage, levelProgressBar, starterPlayer, fingerPointer, arenaIconDisplay,
          culler)

 private:
  template <class T>
  Ref<T> OfStyle(const std::vector<Ref<T>>& parts) const {
    return LevelBarStyle::OfStyle(parts, playerStyle);
  }
  void CardChanged(const PlayerInfoStatic* card);
  Routine CountDown(float animLength, int upgradeCost, int cardCount);
};
FIELDS(PlayerPrefab::KindLook, type, icon, sky)
