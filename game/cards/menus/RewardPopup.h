#pragma once
#include "engine/interface/Button.h"
#include "engine/motion/Curve.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/windows/PopupControl.h"
#include "game/cards/windows/QvWindow.h"

class PlayerPrefab;

// A card that has been won: it pops in, after those before it.
class RewardPopupPlayerCard : public Component {
 public:
  Ref<Transform> body;     // all of it: smaller where there are many
  Ref<PlayerPrefab> tile;  // draws it
  Ref<Text> cardCount;
  Ref<SceneObject> countPlate;
  Curve scaleCurve = Curve::EaseInOut();
  float scaleLength = 0.3f;  // seconds
  vec3 startScale{1};

  void SetPlayerCard(const PlayerInfoStatic* playerInfo, int count, float delayScale, bool upgraded);
  void Scale(float delayScale);
  void OnCreate() override;
  void OnDisable() override { StopRoutines(); }
  MEMBERS(RewardPopupPlayerCard, Component, body, tile, cardCount, countPlate, scaleCurve, scaleLength)

 private:
  Routine PopIn(float delayScale);
};

// Shows what a player of the card game has just got: cards, money, emotes and avatars, or a level. What is given within
// a frame is shown together.
class RewardPopup : public QvWindow {
 public:
  static inline bool& popupActive = PopupControl::allManualClose;  // from its opening until OK has closed it

  Ref<Transform> scaleObject;
  Curve scaleCurve = Curve::EaseInOut();
  float scaleLength = 0.2f;  // seconds
  Ref<SceneObject> shine;
  float rotateSpeed = 1;              // degrees a second
  float delayScaleMultiplier = 0.1f;  // seconds from one card to the next
  Ref<Text> titleText;
  Ref<Image> titleImage;
  std::string regularTitleSprite, upgradeTitleSprite, levelUpTitleSprite;  // colours of the theme
  Ref<Text> additionalInfoText;
  Ref<SceneObject> additionalInfoContainer;
  Ref<SceneObject> cardsContainer;                  // up to 12 cards
  Ref<SceneObject> cardsContainerScrollable;        // for more
  Ref<SceneObject> cardsContainerScrollableParent;  // inside it: the cards go there
  Ref<SceneObject> experienceIconContainer;
  Ref<SceneObject> cosmeticsContainer, emotesContainer, avatarsContainer;  // the first one holds the others
  Ref<SceneObject> currencyContainer, coinContainer, gemContainer, eventTicketContainer;
  Ref<Text> coinCount, gemCount, eventTicketCount;
  Ref<SceneObject> upgradeContainer, levelUpContainer;
  Ref<Text> fromLevelText, toLevelText;
  Ref<Text> fromMultiplierText, toMultiplierText, fromXPLevelText, toXPLevelText;
  Ref<Button> okayButton;
  Ref<RewardPopupPlayerCard> playerCard;       // templates
  Ref<SceneObject> emotePrefab, avatarPrefab;  // with a MenuEmotePrefab, with an AvatarPrefab

  // What it shows. An empty title gives the usual one; for many upgrades at once, that of the last time.
  // SetRewardPopupContents and SetUpgradedAllPopupContents add up what is given within a frame; of title, text and
  // callback, only those of the first call count.
  void SetRewardPopupContents(const CardQuantities& cardQuantities, int coins = 0, int gems = 0, int eventTickets = 0,
                              const std::string& rewardTitle = {}, Action<> okButtonCallback = {},
                              const std::string& additionalText = {}, const std::vector<int>& emotes = {},
                              const std::vector<int>& avatars = {});
  void SetUpgradedAllPopupContents(const CardQuantities& cardQuantities, const std::string& rewardTitle = {},
                                   Action<> okButtonCallback = {}, const std::string& additionalText = {});
  void SetUpgradePopupContents(const PlayerInfoStatic* card, int fromLevel, int toLevel, Action<> okButtonCallback = {},
                               const std::string& additionalText = {});
  void SetExperienceLevelUpPopupContents(int fromXPLvl, int toXPLvl, int fromMultiplier, int toMultiplier,
                                         Action<> okButtonCallback = {}, const std::string& additionalText = {});

  static inline bool shownBefore = false;  // the next cards were shown one by one, as a chest's are

  void OnOkButtonClick();
  void PopupClosed();
  void ScalePanel(bool scaleIn, Action<> finishAction = {});
  void ShowOkayButton(bool show);
  void ShowAdditionalText(const std::string& text);
  void ClearContainer();
  void PopulateCardContainer(const CardQuantities& cardQuantities, bool upgrade);
  void PopulateUpgradeCard(const PlayerInfoStatic* card);
  void PopulateEmoteContainer(const std::vector<int>& emotes);
  void PopulateAvatarContainer(const std::vector<int>& avatars);
  static int GetRarityAsInt(const std::string& rarity);  // −1: there is no such rarity

  void OnEnable() override;
  void OnDisable() override;
  void OnUpdate() override;
  MEMBERS(RewardPopup, QvWindow, scaleObject, scaleCurve, scaleLength, shine, rotateSpeed, delayScaleMultiplier,
          titleText, titleImage, regularTitleSprite, upgradeTitleSprite, levelUpTitleSprite, additionalInfoText,
          additionalInfoContainer, cardsContainer, cardsContainerScrollable, cardsContainerScrollableParent,
          experienceIconContainer, cosmeticsContainer, emotesContainer, avatarsContainer, currencyContainer,
          coinContainer, gemContainer, eventTicketContainer, coinCount, gemCount, eventTicketCount, upgradeContainer,
          levelUpContainer, fromLevelText, toLevelText, fromMultiplierText, toMultiplierText, fromXPLevelText,
          toXPLevelText, okayButton, playerCard, emotePrefab, avatarPrefab, OnOkButtonClick)

 private:
  struct Pending {  // given, not yet shown
    CardQuantities cards;
    int coins = 0, gems = 0, eventTickets = 0;
    std::vector<int> emotes, avatars;
  };
  void Add(const CardQuantities& cards);
  void Schedule(const std::string& title, Action<> callback, const std::string& additionalText,
                const std::string& titleLook);
  void Display(const std::string& title, const std::string& additionalText, const std::string& titleLook);
  void Begin(const std::string& titleLook, const std::string& additionalText);
  void ShowOkay() { ShowOkayButton(true); }
  void Finish();
  Routine Scale(bool scaleIn, Action<> finishAction);
  void PresentNew(const CardQuantities& cards);
  float ArrangeCards(size_t count);  // returns the scale of each card

  Pending pending;
  bool scheduled = false;         // to be shown at the end of this frame
  std::vector<Action<>> waiting;  // called when it closes, also if they were added while it was open
  std::string savedRewardTitle, savedAdditionalText;
  Ref<SceneObject> activeCardContainer;  // has the tiles shown last
};
