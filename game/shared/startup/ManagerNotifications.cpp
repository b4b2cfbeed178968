#include "engine/base/Format.h"
#include "game/shared/startup/NotificationsManager.h"
#include "game/shared/startup/QvGameManager.h"

// Local notifications, and push messages from the publisher.

Routine QvGameManager::InitNotification() {
  co_await Seconds(0.5f);
  if (!notificationsManager) {
    LogWarning("NotificationsManager is null");
    co_return;
  }
  const Action<> onInitialized(this, [this] { std::exchange(OnNotificationInitializedCB, {}).Raise(); });
  notificationsManager->Initialize(onInitialized, /*autoScheduleNotifications*/ true);
  // Channels that callers of ScheduleNotification() can choose, as the card game does for its chests.
  notificationsManager->RegisterChannel(
      {{"id", "Rovanta Tips", "Game Play Tips"},
       {"Energy", "Gas Refilled", "Gas refilled"},
       {"Chest", "Chest Ready", "A chest can be opened"},
       {"Event", "Free Event", "Event read to be played"},
       {NotificationsManager::reminderChannel, "Reminder Notification", "Reminder Notification"}});
  const bool allowed = NotificationsManager::AreNotificationsEnabled();
  if (!servicesReady || !allowed) {
    LogWarning("{}", Format("Not initing notifications because either {0} is false: ({1}) or notifications are "
                            "disabled/unavailable: ({2})",
                            "Initialized", servicesReady, allowed));
    co_return;
  }
  PushMessages::token.Add(this, [this](const std::string& token) { fcmToken = token; });
  PushMessages::received.Add(this, &QvGameManager::OnMessageReceived);
  PushMessages::Start();
}

// Keeps the rewards of the latest message that has any. Players get them in the garage or on the map.
void QvGameManager::OnMessageReceived(const PushMessage& message) {
  Log("Notifications received a message: {} {}", message.title, message.text);
  constexpr const char* grants[] = {"Coins", "Gems", "CarID", "CarPartName", "CarPartLevel"};
  if (std::none_of(std::begin(grants), std::end(grants), [&](const char* key) { return message.data.count(key); }))
    return;
  FCMGrantInfo grant;
  const std::pair<const char*, int&> numbers[] = {
      {"Coins", grant.coins}, {"Gems", grant.gems}, {"CarID", grant.carID}, {"CarPartLevel", grant.carPartLevel}};
  for (const auto& [key, number] : numbers)
    if (const auto value = ParseInteger(LookupOr(message.data, key, "")); value && std::in_range<int>(*value))
      number = int(*value);
  grant.carPartName = LookupOr(message.data, "CarPartName", grant.carPartName);
  fcmGrantInfo = grant;
}
