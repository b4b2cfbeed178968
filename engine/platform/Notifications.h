#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/DateTime.h"
#include "engine/base/Event.h"
#include "engine/base/Members.h"

namespace engine {

struct NotificationChannel {
  std::string id, name, description;
  int importance = 4;  // 0 none, 2 without sound, 3 usual, 4 pops up
  bool bypassesQuiet = false, badge = true, lights = false, vibration = true;
  int visibility = 1;  // on the lock screen: -1 secret, 0 private, 1 public
  std::vector<int64_t> vibrationPattern;
};

struct Notification {
  // If there is no id, Schedule() assigns the next number, starting at 1. A notification replaces a scheduled one with
  // the same id, whoever scheduled it.
  std::optional<int> id;
  std::string title, text, channel;
  DateTime time;  // when to deliver it; immediately if not set
  std::string smallIcon, largeIcon;
  Colour colour = {1, 1, 1, 1};
  std::string data;
};
FIELDS(Notification, id, title, text, channel, time, smallIcon, largeIcon, colour, data)

// Messages for a given time. A phone would show them even while the game is closed, but a desktop doesn't. They are
// stored in the preferences. Those that fall due while the game is running raise `received`, the others count as
// displayed when it starts again.
class Notifications {
 public:
  static void RegisterChannel(const NotificationChannel& channel);

  static int Schedule(Notification notification);  // returns the id
  static void Cancel(int id);                      // a scheduled one
  static void Dismiss(int id);                     // a displayed one
  static void CancelAll();
  static void DismissAll();
  static const std::vector<Notification>& Scheduled();
  static const std::vector<Notification>& Displayed();
  static Event<const Notification&> received;  // while the game runs

  // The player has to allow notifications in a system dialog, except on Android 12 and older.
  static bool Allowed();
  static bool HasAnswered();  // whether the player has answered on this device
  static void AskPermission(Action<bool> answered);
};

}  // namespace engine
