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
  // Without one it is counted up from 1. An own one replaces what is scheduled under the same number, also by others.
  std::optional<int> id;
  std::string title, text, channel;
  DateTime time;  // when to deliver; never: at once
  std::string smallIcon, largeIcon;
  Colour colour = {1, 1, 1, 1};
  std::string data;
};
FIELDS(Notification, id, title, text, channel, time, smallIcon, largeIcon, colour, data)

// Messages that the device shows at a set time, also while the game is closed. They are kept with the preferences;
// those that fall due while the game runs are delivered to it, the others count as displayed at its next start.
class Notifications {
 public:
  static void RegisterChannel(const NotificationChannel& channel);

  static int Schedule(Notification notification);  // gives the id
  static void Cancel(int id);                      // a scheduled one
  static void Dismiss(int id);                     // a displayed one
  static void CancelAll();
  static void DismissAll();
  static const std::vector<Notification>& Scheduled();
  static const std::vector<Notification>& Displayed();
  static Event<const Notification&> received;  // while the game runs

  // Android 13 and later ask the player first. The answer comes as a system dialog.
  static bool Allowed();
  static bool Asked();  // he has answered on this device
  static void AskPermission(Action<bool> answered);
};

}  // namespace engine
