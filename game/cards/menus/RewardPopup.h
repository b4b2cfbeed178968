#pragma once
#include "engine/interface/Button.h"
#include "engine/motion/Curve.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/windows/PopupControl.h"
#include "game/cards/windows/QvWindow.h"

class PlayerPrefab;

// A card in the reward popup. The cards pop in one after the other.
class RewardPopupPlayerCard : public Component {
 public:
  Ref<Transform> body;     // scaled down if there are many cards
  Ref<PlayerPrefab> tile;  // draws it
  Ref<Text> cardCount;
  Ref<SceneObject> countPlate;
  Curve scaleCurve = Curve::EaseInOut();
  float scaleLength = 0.3f;  // seconds
  vec3 startScale{1};

  // `delayScale` is the delay in seconds before the card pops in.
  void SetPlayerCard(const PlayerInfoStatic* playerInfo, int count, float delayScale, bool upgraded);
  void Scale(float delayScale);
  void OnCreate() override;
  void OnDisable() override { StopRoutines(); }
  MEMBERS(RewardPopupPlayerCard, Component, body, tile, cardCount, countPlate, scaleCurve, scaleLength)

 private:
  Routine PopIn(float delayScale);
};

// Shows what the player has just received: cards, currencies, emotes and avatars, or a new level. Rewards from the same
// frame are shown together.
class RewardPopup : public QvWindow {
 public:
  static inline bool& popupActive = PopupControl::allManualClose;  // while the popup is open

  Ref<Transform> scaleObject;
  Curve scaleCurve = Curve::EaseInOut();
  float scaleLength = 0.2f;  // seconds
  Ref<SceneObject> shine;
  float rotateSpeed = 1;              // degrees per second
  float delayScaleMultiplier = 0.1f;  // seconds from one card to the next
  Ref<Text> titleText;
  Ref<Image> titleImage;
  std::string regularTitleSprite, upgradeTitleSprite, levelUpTitleSprite;  // colours of the theme
  Ref<Text> additionalInfoText;
  Ref<SceneObject> additionalInfoContainer;
  Ref<SceneObject> cardsContainer;                  // up to 12 cards, or 6 if there are emotes or avatars, too
  Ref<SceneObject> cardsContainerScrollable;        // for more
  Ref<SceneObject> cardsContainerScrollableParent;  // parent of the cards in it
  Ref<SceneObject> experienceIconContainer;
  Ref<SceneObject> cosmeticsContainer, emotesContainer, avatarsContainer;  // the first contains the others
  Ref<SceneObject> currencyContainer, coinContainer, gemContainer, eventTicketContainer;
  Ref<Text> coinCount, gemCount, eventTicketCount;
  Ref<SceneObject> upgradeContainer, levelUpContainer;
  Ref<Text> fromLevelText, toLevelText;
  Ref<Text> fromMultiplierText, toMultiplierText, fromXPLevelText, toXPLevelText;
  Ref<Button> okayButton;
  Ref<RewardPopupPlayerCard> playerCard;       // template of a card
  Ref<SceneObject> emotePrefab, avatarPrefab;  // templates that contain a MenuEmotePrefab and an AvatarPrefab

  // Each of these opens the popup. The first two add up everything from the same frame, but only use the text and
  // callback of the first call. The title is a default one if there is none, or if the titles differ. Without a title
  // or text, SetUpgradedAllPopupContents reuses its previous one.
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

  // The next cards have already been presented one by one, as those of a chest are.
  static inline bool cardsAlreadyShown = false;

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
  static int GetRarityAsInt(const std::string& rarity);  // −1 = unknown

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
  struct Pending {  // not shown yet
    CardQuantities cards;
    int coins = 0, gems = 0, eventTickets = 0;
    std::vector<int> emotes, avatars;
    std::string title;  // empty: the default one
  };
  void Add(const CardQuantities& cards);
  void Schedule(const std::string& title, Action<> callback, const std::string& additionalText,
                const std::string& titleColour);
  void Display(const std::string& additionalText, const std::string& titleColour);
  void Begin(const std::string& titleColour, const std::string& additionalText);
  void ShowOkay() { ShowOkayButton(true); }  // for Later()
  void Finish();
  Routine Scale(bool scaleIn, Action<> finishAction);
  void PresentNew(const CardQuantities& cards);
  float ArrangeCards(size_t count);  // returns the scale of each card

  Pending pending;
  bool scheduled = false;             // to be shown at the end of this frame
  std::vector<Action<>> okCallbacks;  // called when the popup closes, even those added while it was open
  std::string savedRewardTitle, savedAdditionalText;
  Ref<SceneObject> activeCardContainer;  // contains the current tiles
};
