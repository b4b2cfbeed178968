#pragma once
#include "engine/platform/Notifications.h"
#include "game/Game.h"

// Schedules local notifications that bring players back. Each has a type, such as "Energy". A new notification replaces
// the previous one of its type. It can be cancelled by its type, even in a later run.
class NotificationsManager : public Component {
 public:
  static NotificationsManager* OfGame();  // null as long as there is no game manager

  static constexpr const char* reminderChannel = "Reminder Notification";

  bool isInitialized = false;
  static inline Event<const Notification&> LocalNotificationDelivered;  // while the game runs

  void Initialize(Action<> onInitialized, bool autoScheduleNotifications);
  static bool AreNotificationsEnabled() { return Notifications::Allowed(); }
  void RequestNotificationPermissions(Action<> granted, Action<> refused);
  void RegisterChannel(const std::vector<NotificationChannel>& channels);

  // `title` and `message` are tags of localised texts, or plain texts. If `channelID` is empty, the channel for all
  // alerts is used. ManagerNotifications.cpp registers the others.
  void ScheduleNotification(DateTime time, const std::string& title, const std::string& message,
                            const std::string& notificationType, const std::string& channelID = {});
  void ScheduleNotification(double seconds, const std::string& title, const std::string& message,
                            const std::string& notificationType, const std::string& channelID = {});
  void CancelNotification(const std::string& notificationType);
  void CancelNotification(int id) { Notifications::Cancel(id); }
  void CancelAllNotifications() { Notifications::CancelAll(); }
  void DismissNotification(int id) { Notifications::Dismiss(id); }
  void DismissAllNotifications() { Notifications::DismissAll(); }
  virtual void MissYouNotification();  // schedules reminders for the next days, replacing earlier ones
  MEMBERS(NotificationsManager, Component)

 private:
  void OnNotificationReceived(const Notification& notification);
};
