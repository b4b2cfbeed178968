#pragma once
#include "game/Game.h"

class StandardMenuPageToggle;
class StandardUIController;

// What a badge stands for. One without a badge of its own needs a case in StandardUIController::SetNotification.
enum class NotifyOption : int {
  None,
  Settings,
  BattleHistory,
  Leaderboard,
  UpdateNotes,
  Quests,
  QuestRedeemable,
  PromoCodes,
  ProfileWindow,
  Stats,
  Avatars,
  Emotes,
  DailyCheckIn,
  Events,
  Social,
  Referral,
  Guild,
  Friends
};

// A badge of the menus: a dot where something new waits. StandardUIController::SetNotification lights it by its option,
// which no other badge may have: only the first one would be lit.
class NotifiableBase : public Component {
 public:
  NotifyOption notifyOption = NotifyOption::None;
  Ref<SceneObject> notificationContainer;  // the dot
  Event<bool> OnNotify;

  virtual NotifyOption GetNotifyOption() const { return notifyOption; }
  virtual void NotifyIfLive(bool isLive) { Notify(isLive && notifyStatus); }
  virtual void Notify(bool notify);
  virtual bool IsNotified() const { return notificationContainer && notificationContainer->ActiveSelf(); }

  void Join(StandardUIController& menus);  // they light it from now on, even while it is inactive in a closed list
  void OnCreate() override;
  MEMBERS(NotifiableBase, Component, notifyOption, notificationContainer)

 protected:
  bool notifyStatus = false;  // what was last asked for
};

// A badge that changes only while the daily check-in is switched on.
class DailyCheckInNotifiable : public NotifiableBase {
 public:
  void Notify(bool notify) override;
  MEMBERS(DailyCheckInNotifiable, NotifiableBase)
};

// The shop's tab has a dot while a free deal waits.
class ShopNotificationListener : public NotifiableBase {
 public:
  Ref<StandardMenuPageToggle> PageToggle;
  void OnEnable() override;
  MEMBERS(ShopNotificationListener, NotifiableBase, PageToggle)
};
