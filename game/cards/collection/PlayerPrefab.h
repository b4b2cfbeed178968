#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/CanvasParticles.h"
#include "engine/interface/Image.h"
#include "engine/interface/Slider.h"
#include "game/cards/collection/LevelBarStyle.h"

struct PlayerInfoStatic;
class ScrollRectElementCull;

// The tile that shows a card in the menus: its truck, a frame for its rarity, a sky and an icon for its type, its level
// and copies, and marks such as "new" or "locked". The experiment "playerStyle" selects one of four looks, but content
// only has the first one, 0. Each of the others needs entries in the lists under "By style", and frames with its
// number, such as Sprites/CardRarityBackgrounds/Common1.
//   PlayerPrefabState.cpp: locks, marks and progress
class PlayerPrefab : public Component {
 public:
  const PlayerInfoStatic* playerInfo = nullptr;
  int playerStyle = 0;

  // Pictures. StaticRosterDisplay.h has the same sizes and positions.
  vec2 Style0Icon{98.5f, 106.3f};  // size of the picture in style 0, in units
  vec2 Style1Icon{80};             // in styles 1 to 3
  static constexpr vec2 Style2IconPos{0, 27}, Style3IconPos{0, 24};
  static constexpr float noBGFactor = 0.86f;  // size of playerImagenoBG, as a fraction of playerImage
  Ref<Image> playerImage, playerImagenoBG;    // the second one has no background of its own
  Ref<Image> rarityImage, rarityBG, lockedShadow;
  Ref<Image> kindSky, kindIcon;
  std::map<std::string, std::string> kindIcons;  // theme icon for each type of card
  Ref<SceneObject> LegendaryIcon, shineObject, shineParticleObject;
  Ref<CanvasParticles> shineParticleSystem;

  // By style
  std::vector<Ref<Slider>> progressGraphic;
  std::vector<Ref<Text>> levelText, progressText;
  std::vector<Ref<SceneObject>> levelProgressBarBar, FillBarArr, BackgroundArr;

  // Texts
  Ref<Text> nameText, secondaryNameText, rarityText, tourText, typeText, overallText;

  // Marks and panels
  Ref<SceneObject> selectedImage, newCardBadge, unlockedAtText, lockedImage, battlepassLock, upgradeImage;
  Ref<SceneObject> starterPlayer, fingerPointer;
  Ref<SceneObject> levelProgressBar;  // the level, and the bar for copies (levelProgressBarBar)
  Ref<SceneObject> arenaIconDisplay;  // with an ArenaIconDisplay
  Ref<SceneObject> valuesTab;         // hidden while the card is shown as locked
  Ref<Button> button;
  Ref<ScrollRectElementCull> culler;

  // Colours of the bar for copies: `growing` while copies are missing, `ready` once there are enough for an upgrade,
  // and `finished` at the highest level.
  struct BarLook {
    Tint fill, words;
  };
  BarLook growing, ready, finished;
  // A part that is grey while the card is shown as locked.
  struct Greyed {
    Ref<Image> image;
    Tint tint;
  };
  std::vector<Greyed> greyed;

  bool isStarterPlayer = false;  // the card has no levels, whatever PlayerInfoStatic::starter says
  bool inInventory = false, isInitialized = false;
  bool hideProgress = false, eventRoster = false, hideBanner = false;
  bool keepLook = false;  // changes of the card are shown later, by an animation

  // What a tile is used for. `inInventory` and `hideProgress` stay as they were in the first call.
  struct Use {
    bool opensPage = false;      // a tap opens the card's window
    bool inInventory = false;    // show locks, and mark the cards in the line-up
    bool hideProgress = false;   // show neither level nor copies
    bool inEventRoster = false;  // use the levels of the event
    bool hideBanner = false;     // don't show where the card can be found
  };
  // Tiles are reused, so whatever is set for some cards has to be reset for all others.
  void Initialize(const PlayerInfoStatic* playerInfo, const Use& use);
  // Same, with separate parameters. `displayLocked` is `hideProgress`.
  void Initialize(const PlayerInfoStatic* playerInfo, bool addListener, bool inInventory, bool displayLocked,
                  bool inEventRoster, bool bannerHidden) {
    Initialize(playerInfo, {.opensPage = addListener,
                            .inInventory = inInventory,
                            .hideProgress = displayLocked,
                            .inEventRoster = inEventRoster,
                            .hideBanner = bannerHidden});
  }
  int Id() const;
  Ref<Slider> ProgressGraphic() const { return LevelBarStyle::OfStyle(progressGraphic, playerStyle); }
  Ref<Text> LevelText() const { return LevelBarStyle::OfStyle(levelText, playerStyle); }
  Ref<Text> ProgressText() const { return LevelBarStyle::OfStyle(progressText, playerStyle); }
  Ref<SceneObject> LevelProgressBarBar() const { return LevelBarStyle::OfStyle(levelProgressBarBar, playerStyle); }

  // Redrawing
  void SetVisuals();
  void SetEventVisuals();
  void SetInfoText();
  void SetGraphics();
  void SetPlayerImageSize();
  void EnableNameText(const Ref<Text>& nameTextObj, bool enable);
  // For tiles that show nothing but the name in the foot of the card.
  void CentreName();
  void GetPlayerStyle();  // reads `playerStyle` from the experiment, and shows the bar and background for it
  std::string GetPathToPlayerSprite() const;
  std::string GetPathToRaritySprite() const;
  std::string GetPathToRarityBGSprite() const;
  static void ShowPicture(const Ref<Image>& image, const std::string& path);

  // Showing marks and progress
  void CheckIsStarter();
  void CheckLocked();
  void CheckEventLocked();
  void SetUpgradeProgress();
  void SetEventUpgradeProgress();
  void SetNewCardBadge();

  void SetActiveFingerPointer(bool on);
  // Animates a truck after an upgrade, with a sound: it swells beyond its new size, and then settles. `from`: old size
  // as a fraction of the new one.
  static void AnimateTruckGrowth(Transform& truck, float from);
  void SetButtonInteractable(bool on);
  void OpenStatsWindow();
  void OpenEventRosterSwapWindow();
  // Counts down the copies. `animLength` is in seconds.
  void UpgradeAnimation(float animLength, int upgradeCost, int cardCount);

  void OnEnable() override;
  MEMBERS(PlayerPrefab, Component, Style0Icon, Style1Icon, playerImage, playerImagenoBG, rarityImage, rarityBG,
          lockedShadow, kindSky, kindIcon, kindIcons, LegendaryIcon, shineObject, shineParticleObject,
          shineParticleSystem, progressGraphic, levelText, progressText, levelProgressBarBar, FillBarArr, BackgroundArr,
          nameText, secondaryNameText, rarityText, tourText, typeText, overallText, selectedImage, newCardBadge,
          unlockedAtText, lockedImage, battlepassLock, upgradeImage, levelProgressBar, starterPlayer, fingerPointer,
          arenaIconDisplay, valuesTab, culler, growing, ready, finished, greyed)

 private:
  void CardChanged(const PlayerInfoStatic* card);
  void Redraw();
  void NewCardsChanged();
  void ShowArena();
  void ShowLock(bool locked);
  void ShowBar(float fraction, const BarLook& look);
  Routine CountDown(float animLength, int upgradeCost, int cardCount);
};
FIELDS(PlayerPrefab::BarLook, fill, words)
FIELDS(PlayerPrefab::Greyed, image, tint)
