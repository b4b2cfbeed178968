#pragma once
#include "engine/interface/Layout.h"
#include "game/cards/arenas/road/ArenaRoad.h"
#include "game/cards/season/rewards/BaseRewardPrefab.h"

class ArenaIconDisplay;

// One step of the trophy road. Its parts are only active while it is in view.
class ArenaRoadSection : public Component {
 public:
  Ref<Text> sectionTrophy, sectionUpgradeLevel;
  Ref<Image> sectionMark;       // around the number
  Tint reachedMark, aheadMark;  // colours of the mark
  Tint reachedText, aheadText;  // colours of the number
  std::vector<Ref<SceneObject>> onVisibleObjects;

  virtual void SetSectionInfo(const ArenaRoadSectionInfo& sectionInfo, ArenaRoad& arenaRoad);
  virtual void SetDisplay() = 0;
  void Follow(ScrollRectOccludeCanvasGroups& view);  // from then on, the view calls OnVisible()
  virtual void OnVisible(bool visible);
  virtual int GetRewardIndex() const { return -1; }
  virtual int GetRewardUniqueID() const { return -1; }
  void OnEnable() override { ShowParts(onVisibleObjects, inView); }
  void OnDisable() override { ShowParts(onVisibleObjects, false); }
  MEMBERS(ArenaRoadSection, Component, sectionTrophy, sectionUpgradeLevel, sectionMark, reachedMark, aheadMark,
          reachedText, aheadText, onVisibleObjects)

 protected:
  ArenaRoadSectionInfo sectionInfo;
  Ref<ArenaRoad> arenaRoad;
  bool inView = false;
};

// The tile of a reward on the trophy road. Shows whether it can be claimed.
class ArenaRoadRewardVis : public BaseRewardPrefab {
 public:
  Ref<Group> canvasGroup;
  Ref<Image> baseButtonImage, receivableButtonImage;
  // For rewards at `maxTrophiesKept` trophies or more. Those above that number can be earned again in each season.
  Tint highArenaBaseButtonSprite, highArenaReceivableButtonSprite;

  void SetRewardInfo(const TrophyRewardInfo& rewardInfo, bool received, bool receivable,
                     ArenaRoad::RequestRewardHandler requestListener, int index, ArenaRoad& arenaRoad);
  void RewardRequestHandler() override { rewardHandler(rewardIndex); }
  bool IsLocked() const override { return false; }
  std::string CannotReceive() const override;
  MEMBERS(ArenaRoadRewardVis, BaseRewardPrefab, canvasGroup, baseButtonImage, receivableButtonImage,
          highArenaBaseButtonSprite, highArenaReceivableButtonSprite)

 private:
  ArenaRoad::RequestRewardHandler rewardHandler;
  int trophy = 0, upgradeLevel = 0;
};

// A step of the road with a reward.
class ArenaRoadSectionReward : public ArenaRoadSection {
 public:
  Ref<ArenaRoadRewardVis> rewardVis;
  float asideBy = 0;  // horizontal distance from the road; rewards alternate between left and right

  void SetDisplay() override;
  int GetRewardIndex() const override { return rewardVis ? rewardVis->RewardIndex() : -1; }
  int GetRewardUniqueID() const override {
    return sectionInfo.trophyRewardInfo ? sectionInfo.trophyRewardInfo->uniqueID : -1;
  }
  MEMBERS(ArenaRoadSectionReward, ArenaRoadSection, rewardVis, asideBy)
};

// Shows how many trophies the player keeps at the end of the season, and when that is.
class ArenaRoadTrophyResetDisplay : public Component {
 public:
  Ref<Text> resetTrophyCount, timeTilReset;
  void OnEnable() override;
  MEMBERS(ArenaRoadTrophyResetDisplay, Component, resetTrophyCount, timeTilReset)
};

// A step of the road where an arena begins. Shows the cards that can be won from there on.
class ArenaRoadSectionThreshold : public ArenaRoadSection {
 public:
  Ref<Rect> arenaInfoContainer;
  Ref<Image> face, arenaPicture;
  Tint reachedFace, reachedFaceLower, aheadFace, aheadFaceLower;
  Ref<Text> arenaName, arenaTrophies, arenaNumber;
  Ref<QvButton> arenaInfoButton;
  Ref<StackLayout> unlockedCardsGridContainer;
  Ref<SceneObject> unlockedCardHolder;  // template for a slot of the grid
  Ref<SceneObject> unlockedCardsContainer;
  float cardScale = 0.5f;
  float compactCardScale = 0.34f;  // for more than `mostLargeCards` cards
  int mostLargeCards = 7;
  Ref<SceneObject> miniArenaWindow, miniArenaWindowContainer;  // a template, and where its copy goes
  Ref<ArenaRoadTrophyResetDisplay> trophyResetDisplay;
  float trophyResetInfoOffset = 40;  // how far it raises arenaInfoContainer, in units

  void SetDisplay() override;
  void OnVisible(bool visible) override;
  void OnEnable() override;
  void OnCardClick();
  void OnArenaIconClick();
  MEMBERS(ArenaRoadSectionThreshold, ArenaRoadSection, arenaInfoContainer, face, arenaPicture, reachedFace,
          reachedFaceLower, aheadFace, aheadFaceLower, arenaName, arenaTrophies, arenaNumber, arenaInfoButton,
          unlockedCardsGridContainer, unlockedCardHolder, unlockedCardsContainer, cardScale, compactCardScale,
          mostLargeCards, miniArenaWindow, miniArenaWindowContainer, trophyResetDisplay, trophyResetInfoOffset,
          OnArenaIconClick)

 private:
  void MakeSlots();
  Routine ShowCards();
  void ShowCard(const PlayerInfoStatic& card, SceneObject& tile, float scale);

  std::vector<Ref<SceneObject>> cardSlots;
  size_t cardsShown = 0;  // number of slots that have their card
  float shownScale = 1;
  bool seen = false;
};
