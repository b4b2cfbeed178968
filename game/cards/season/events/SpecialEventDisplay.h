#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/cards/record/events/SpecialEventInfo.h"
#include "game/cards/season/rewards/RewardTotals.h"

class SpecialEventActiveDisplay;

// Totals of an event's rewards. The guaranteed contents of chests are counted separately.
struct EventTotals : RewardTotals {
  int chests = 0;
  std::string bestChest;  // name of the last one's type, because rewards get better
  RewardTotals inChests;

  static EventTotals Of(const SpecialEventInfo& info, const std::vector<EventRewardInfo>& rewards);
  std::string Words() const;  // as text with icons
};

// An event card on the events page. Shows the rewards and the price until the player enters. Then
// SpecialEventActiveDisplay takes over.
class SpecialEventDisplay : public Component {
 public:
  enum class SpecialEventLockState { Unlocked, LowArena, NoEntries, HasntStarted, AlreadyPassed };
  struct Face {  // background colours
    Tint top, foot;
  };

  // Set by content
  std::vector<Face> faces;  // one for each event picture; they repeat if there are more pictures
  Face lockedFace;
  Ref<Image> face;
  Ref<Text> eventNameMesh, eventWords, eventWins;
  Ref<Image> eventImage;
  Ref<Button> eventButton, lockedButton, retireButton;
  Ref<SpecialEventActiveDisplay> specialEventActive;
  Ref<SceneObject> specialEventInactive;
  std::string entrySprite, topRewardSprite;  // icons of the theme for the entry dialog
  Ref<Text> lockedText;
  Ref<SceneObject> timeContainer;
  Ref<Text> timeText;  // until the event begins or ends
  Ref<SceneObject> chestTotal, gemTotal, coinTotal;
  Ref<Image> chestTotalImage;
  Ref<Text> chestTotalText, gemTotalText, coinTotalText;

  void SetEventDisplay(const SpecialEventInfo& newSpecialEventInfo, const std::vector<EventRewardInfo>& rewards);
  EventID EventId() const { return info.eventTypeID; }
  const SpecialEventInfo& Info() const { return info; }
  const std::vector<EventRewardInfo>& Rewards() const { return rewards; }
  SpecialEventLockState GetLockState() const;
  void InitializeActiveDisplay();
  void ResetEventDisplay();  // shows the event as not entered

  // Only the event card with the highest `Highlight` has a highlighted button, so their order matters.
  enum class Highlight { None, Finished, FreeEntry, UnderWay };
  Highlight GetHighlight() const;
  void SetHighlighted(bool highlighted);

  void OnEventButtonClick();
  void OnEventDetailsButtonClick();
  void RetireFromEvent();  // asks whether the player is sure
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
  void SpecialEventDataChanged(EventID eventID);  // updates `retireButton`
  void OnEventEntryPurchased();                   // pays and enters
  void Retire();
  std::string EntryQuestion() const;

  SpecialEventInfo info;
  std::vector<EventRewardInfo> rewards;
  float sinceTimeUpdate = 1;  // seconds since the time texts were updated
};
FIELDS(SpecialEventDisplay::Face, top, foot)
