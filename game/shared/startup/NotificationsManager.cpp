#include "game/shared/startup/NotificationsManager.h"

#include "engine/platform/Device.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/startup/QvGameManager.h"

REGISTER(NotificationsManager)

namespace {

constexpr const char* defaultChannel = "All Alerts";
constexpr int noId = -1;
constexpr bool onDevice = true;  // keeps notification ids out of the save data, because other devices can't use them

}  // namespace

NotificationsManager* NotificationsManager::OfGame() {
  const QvGameManager* game = QvGameManager::IfAvailable();
  return game ? game->notificationsManager.Get() : nullptr;
}

void NotificationsManager::Initialize(Action<> onInitialized, bool autoScheduleNotifications) {
  if (std::exchange(isInitialized, true)) return Log("Qv Notifications : NotificationsManager already initialized.");
  DismissAllNotifications();  // those that came while the game was closed
  Notifications::received.Add(this, &NotificationsManager::OnNotificationReceived);
  LocalizationManager::OnLanguageChangedEvent.Add(this, [this](const LocalizedLanguage&) { MissYouNotification(); });
  RegisterChannel({{defaultChannel, defaultChannel, "Default Channel for all alerts"}});
  if (autoScheduleNotifications) {
    if (AreNotificationsEnabled())
      MissYouNotification();
    else if (!QvGameManager::Instance()->delayNotificationPrompt)
      RequestNotificationPermissions({}, {});
  }
  Log("Qv Notifications : initialized");
  onInitialized();
}

void NotificationsManager::RequestNotificationPermissions(Action<> granted, Action<> refused) {
  if (AreNotificationsEnabled()) return granted();
  Log("[Notifications] Requesting notification permission...");
  Notifications::AskPermission({this, [this, granted, refused](bool allowed) {
                                  if (!allowed) return refused();
                                  granted();
                                  MissYouNotification();
                                }});
}

void NotificationsManager::RegisterChannel(const std::vector<NotificationChannel>& channels) {
  for (const NotificationChannel& channel : channels) {
    Notifications::RegisterChannel(channel);
    Log("Qv Notifications : registered channel : {}", channel.name);
  }
}

void NotificationsManager::OnNotificationReceived(const Notification& notification) {
  Log("Qv Notifications :  got notification : {}", notification.title);
  LocalNotificationDelivered.Raise(notification);
  if (notification.id) Notifications::Dismiss(*notification.id);
}

void NotificationsManager::ScheduleNotification(DateTime time, const std::string& title, const std::string& message,
                                                const std::string& notificationType, const std::string& channelID) {
  CancelNotification(notificationType);
  if (FileSave::isReadOnlyMode) return;  // signed out: the next player would get it
  Notification notification;
  notification.title = title.empty() ? Device::productName : Say(title);
  notification.text = Say(message);
  notification.channel = channelID.empty() ? defaultChannel : channelID;
  notification.time = time;
  notification.smallIcon = "notification_small";
  notification.largeIcon = "notification_large";
  notification.colour = QvGameManager::Instance()->androidNotificationIconColor;
  QvPrefs::SetInt(notificationType, Notifications::Schedule(notification), onDevice);
  Log("Qv Notifications : Notification scheduled: {} - {} - {}", notification.title, notification.text, time.Text());
}

void NotificationsManager::ScheduleNotification(double seconds, const std::string& title, const std::string& message,
                                                const std::string& notificationType, const std::string& channelID) {
  // Uses the device's own clock even if it is wrong, because that clock delivers the notification.
  ScheduleNotification(DateTime::UtcNow().AddSeconds(seconds), title, message, notificationType, channelID);
}

void NotificationsManager::CancelNotification(const std::string& notificationType) {
  if (const int id = QvPrefs::GetInt(notificationType, noId, onDevice); id != noId) Notifications::Cancel(id);
}

void NotificationsManager::MissYouNotification() {
  if (!AreNotificationsEnabled()) return Log("Not starting MissYouNotification because notifications aren't enabled");
  const QvGameManager& manager = *QvGameManager::Instance();
  const std::vector<std::string>& messages = manager.tipLocTags;  // each shows one tip of the loading screen
  size_t next = 0;
  const auto remind = [&](const std::string& type, TimeSpan after) {
    ScheduleNotification(after.TotalSeconds(), Device::productName, messages[next++], type, reminderChannel);
  };

  constexpr int lastDay = 9;
  for (int day = 1; day <= lastDay; ++day) {
    if (next == messages.size()) return;
    // The first reminder comes about two hours later in the day than the others.
    remind("MISSYOU_NOTIFICATION_ID_" + std::to_string(day), TimeSpan::Days(day == 1 ? 1.1 : day));
  }
  // Each day above uses up a tip, so the following reminders only come if `tipLocTags` in scenes/_preload.json lists
  // more than nine.
  struct Daily {
    bool on;
    const char* type;
    double today, tomorrow;  // hours of the day in UTC; `tomorrow` is used if today's has passed
  };
  const TimeSpan now = QvGameManager::GetUtcNow().TimeOfDay();
  for (const Daily& daily : {Daily{manager.showNightNotifs, "NIGHT_NOTIFICATION_ID", 17.5, 16},
                             Daily{manager.showEveningNotifs, "EVENING_NOTIFICATION_ID", 20.5, 20.5},
                             Daily{manager.showLunchNotifs, "LUNCH_NOTIFICATION_ID", 12.5, 12.5}}) {
    if (!daily.on) continue;
    if (next == messages.size()) return;
    const bool past = now > TimeSpan::Hours(daily.today);
    remind(daily.type, TimeSpan::Hours(past ? 24 + daily.tomorrow : daily.today) - now);
    if (past) return;  // one for tomorrow is enough
  }
}
