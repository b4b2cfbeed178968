#include "engine/platform/Notifications.h"

#include <algorithm>

#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/SystemDialog.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

constexpr const char *permissionKey = "notifications.allowed", *trayKey = "notifications";
constexpr int firstAskingApiLevel = 33;  // the API level of Android 13; older versions don't ask

struct Tray {
  std::vector<Notification> scheduled, displayed;
  int lastId = 0;
};
FIELDS(Tray, scheduled, displayed, lastId)

// Many notifications may be scheduled in one frame. The preferences write them together, on another thread.
void SaveTray(const Tray& tray) { Preferences::SetString(trayKey, JsonText(ToJson(tray))); }

// Moves notifications that are due to the displayed ones, and returns them, too.
std::vector<Notification> TakeDue(Tray& tray) {
  const DateTime now = DateTime::UtcNow();
  const auto due = std::stable_partition(tray.scheduled.begin(), tray.scheduled.end(),
                                         [&](const Notification& n) { return n.time.ToUtc() > now; });
  std::vector<Notification> taken(due, tray.scheduled.end());
  tray.scheduled.erase(due, tray.scheduled.end());
  std::stable_sort(taken.begin(), taken.end(),
                   [](const Notification& a, const Notification& b) { return a.time.ToUtc() < b.time.ToUtc(); });
  tray.displayed.insert(tray.displayed.end(), taken.begin(), taken.end());
  return taken;
}

Tray& CurrentTray() {
  static Tray tray = [] {
    Tray read;
    if (const std::string text = Preferences::GetString(trayKey); !text.empty())
      Guard("[Notifications] reading", [&] { FromText(text, trayKey, read); });
    TakeDue(read);  // what fell due while the game was closed counts as displayed
    return read;
  }();
  return tray;
}

void Drop(std::vector<Notification>& list, int id) {
  if (std::erase_if(list, [&](const Notification& n) { return n.id == id; })) SaveTray(CurrentTray());
}

const AtFrame deliver(FramePhase::Begin, [] {
  Tray& tray = CurrentTray();
  if (tray.scheduled.empty()) return;
  const std::vector<Notification> due = TakeDue(tray);
  if (due.empty()) return;
  SaveTray(tray);
  for (const Notification& notification : due) Notifications::received.Raise(notification);
});

}  // namespace

Event<const Notification&> Notifications::received;

void Notifications::RegisterChannel(const NotificationChannel&) {}  // a desktop has none

int Notifications::Schedule(Notification notification) {
  Tray& tray = CurrentTray();
  if (!notification.id) notification.id = ++tray.lastId;
  const int id = *notification.id;
  std::erase_if(tray.scheduled, [&](const Notification& n) { return n.id == id; });
  tray.scheduled.push_back(std::move(notification));
  SaveTray(tray);
  return id;
}
void Notifications::Cancel(int id) { Drop(CurrentTray().scheduled, id); }
void Notifications::Dismiss(int id) { Drop(CurrentTray().displayed, id); }
void Notifications::CancelAll() {
  CurrentTray().scheduled.clear();
  SaveTray(CurrentTray());
}
void Notifications::DismissAll() {
  if (CurrentTray().displayed.empty()) return;
  CurrentTray().displayed.clear();
  SaveTray(CurrentTray());
}
const std::vector<Notification>& Notifications::Scheduled() { return CurrentTray().scheduled; }
const std::vector<Notification>& Notifications::Displayed() { return CurrentTray().displayed; }

bool Notifications::Allowed() {
  const DeviceProfile& device = Device::Profile();
  return (device.platform == Platform::Android && device.systemVersion < firstAskingApiLevel) ||
         Preferences::GetInt(permissionKey) == 1;
}

bool Notifications::HasAnswered() { return Preferences::Has(permissionKey); }

void Notifications::AskPermission(Action<bool> answered) {
  if (Allowed()) return answered(true);
  const auto answer = [answered](bool allowed) {
    return Action<>([answered, allowed] {
      Preferences::SetInt(permissionKey, allowed);
      answered(allowed);
    });
  };
  SystemDialog::Show("Notifications", "Allow " + Device::productName + " to send you notifications?",
                     {"Don't allow", answer(false)},
                     {.text = "Allow", .action = answer(true), .next = true, .costs = true});
}

}  // namespace engine
