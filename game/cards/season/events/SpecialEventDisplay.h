#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/cards/record/events/SpecialEventInfo.h"
#include "game/cards/season/rewards/RewardTotals.h"

class SpecialEventActiveDisplay;

// What all rewards of an event hold in total. What is sure to be in its chests counts apart.
struct EventTotals : RewardTotals {
  int chests = 0;
  std::string bestChest;  // a ChestType by name: the last one, since rewards get better
  RewardTotals inChests;

  static EventTotals Of(const SpecialEventInfo& info, const std::vector<EventRewardInfo>& rewards);
  std::string Words() const;  // all of it, with signs
};

// An event on its page. Before the player enters, it shows what he plays for and what it costs; then its other face,
// SpecialEventActiveDisplay, takes over.
class SpecialEventDisplay : public Component {
 public:
  enum class SpecialEventLockState { Unlocked, LowArena, NoEntries, HasntStarted, AlreadyPassed };
  struct Face {  // the colours of its background
    Tint top, foot;
  };

  // What content sets
  std::vector<Face> faces;  // by the event's picture; after the last comes the first again
  Face lockedFace;
  Ref<Image> face;
  Ref<Text> eventNameMesh, eventWords, eventWins;
  Ref<Image> eventImage;
  Ref<Button> eventButton, lockedButton, retireButton;
  Ref<SpecialEventActiveDisplay> specialEventActive;
  Ref<SceneObject> specialEventInactive;
  std::string entrySprite, topRewardSprite;  // of the theme; beside the question
  Ref<Text> lockedText;
  Ref<SceneObject> timeContainer;
  Ref<Text> timeText;  // until it begins or ends
  Ref<SceneObject> chestTotal, gemTotal, coinTotal;
  Ref<Image> chestTotalImage;
  Ref<Text> chestTotalText, gemTotalText, coinTotalText;

  void SetEventDisplay(const SpecialEventInfo& newSpecialEventInfo, const std::vector<EventRewardInfo>& rewards);
  EventID EventId() const { return info.eventTypeID; }
  const SpecialEventInfo& Info() const { return info; }
  const std::vector<EventRewardInfo>& Rewards() const { return rewards; }
  SpecialEventLockState GetLockState() const;
  void InitializeActiveDisplay();
  void ResetEventDisplay();  // the inactive face again

  // Only one card of the page has its button highlighted: the one with the highest call. So their order counts.
  enum class Call { None, Finished, FreeEntry, UnderWay };
  Call Calls() const;
  void SetLeading(bool leads);

  void OnEventButtonClick();
  void OnEventDetailsButtonClick();
  void RetireFromEvent();
  void OnLockedBGClick();

  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(SpecialEventDisplay, Component, faces, lockedFace, face, eventNameMesh, eventWords, eventWins, eventImage,
          eventButton, lockedButton, retireButton, specialEventActive, specialEventInactive, entrySprite,
          topRewardSprite, lockedText, timeContainer, timeText, chestTotal, gemTotal, coinTotal, chestTotalImage,
          chestTotalText, gemTotalText, coinTotalText, OnEventButtonClick, OnEventDetailsButtonClick, RetireFromEvent,
          OnLockedBGClick)

 private:
  void SetEventLockedVisuals();
  void ShowTotals();
  void SpecialEventDataChanged(EventID eventID);
  void OnEventEntryPurchased();
  void Retire();
  std::string EntryWords() const;

  SpecialEventInfo info;
  std::vector<EventRewardInfo> rewards;
  float sinceTime = 1;  // seconds since the time was written
};
FIELDS(SpecialEventDisplay::Face, top, foot)
