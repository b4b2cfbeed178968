#pragma once
#include "engine/platform/Notifications.h"
#include "game/Game.h"

// Plans the messages that bring a player back. Each is filed under a type, such as "Energy", by which it can be
// cancelled, also in a later run. A new one replaces an earlier one of its type.
class NotificationsManager : public Component {
 public:
  static NotificationsManager* OfGame();  // the one that the start-up made; none before

  static constexpr const char* reminderChannel = "Reminder Notification";

  bool isInitialized = false;
  static inline Event<const Notification&> LocalNotificationDelivered;  // while the game runs

  void Initialize(Action<> onInitialized, bool autoScheduleNotifications);
  static bool AreNotificationsEnabled() { return Notifications::Allowed(); }
  void RequestNotificationPermissions(Action<> granted, Action<> refused);
  void RegisterChannel(const std::vector<NotificationChannel>& channels);

  // Title and message are tags of localised texts, or plain texts. Without a channel the one for all alerts is used;
  // ManagerNotifications.cpp registers the others.
  void ScheduleNotification(DateTime time, const std::string& title, const std::string& message,
                            const std::string& notificationType, const std::string& channelID = {});
  void ScheduleNotification(double seconds, const std::string& title, const std::string& message,
                            const std::string& notificationType, const std::string& channelID = {});
  void CancelNotification(const std::string& notificationType);
  void CancelNotification(int id) { Notifications::Cancel(id); }
  void CancelAllNotifications() { Notifications::CancelAll(); }
  void DismissNotification(int id) { Notifications::Dismiss(id); }
  void DismissAllNotifications() { Notifications::DismissAll(); }
  virtual void MissYouNotification();  // reminders for the days to come, in place of the earlier ones
  MEMBERS(NotificationsManager, Component)

 private:
  void OnNotificationReceived(const Notification& notification);
};
