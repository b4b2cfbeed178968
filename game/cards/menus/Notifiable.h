#pragma once
#include "game/Game.h"

class StandardMenuPageToggle;
class StandardUIController;

// What a badge stands for. An option without a badge of its own needs a case in
// StandardUIController::SetNotification().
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

// A badge in the menus: a dot that marks something new. StandardUIController::SetNotification() shows it by its option.
// Two badges can't share an option, because only the first of them would be shown.
class NotifiableBase : public Component {
 public:
  NotifyOption notifyOption = NotifyOption::None;
  Ref<SceneObject> notificationContainer;  // the dot
  Event<bool> OnNotify;

  virtual NotifyOption GetNotifyOption() const { return notifyOption; }
  virtual void NotifyIfLive(bool isLive) { Notify(isLive && notifyStatus); }  // isLive: its page is available
  virtual void Notify(bool notify);
  virtual bool IsNotified() const { return notificationContainer && notificationContainer->ActiveSelf(); }

  // Registers the badge with the menu, so that it works even while it is inactive in a closed list.
  void Join(StandardUIController& menus);
  void OnCreate() override;
  MEMBERS(NotifiableBase, Component, notifyOption, notificationContainer)

 protected:
  bool notifyStatus = false;  // as last set by Notify()
};

// A badge that only changes while the daily check-in is enabled.
class DailyCheckInNotifiable : public NotifiableBase {
 public:
  void Notify(bool notify) override;
  MEMBERS(DailyCheckInNotifiable, NotifiableBase)
};

// The badge on the shop's tab, shown while there is a free deal.
class ShopNotificationListener : public NotifiableBase {
 public:
  Ref<StandardMenuPageToggle> PageToggle;
  void OnEnable() override;
  MEMBERS(ShopNotificationListener, NotifiableBase, PageToggle)
};
