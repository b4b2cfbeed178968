#include "services/Ads.h"

#include <set>

#include "engine/platform/SystemDialog.h"

namespace services {
namespace {

constexpr const char* adsService = "ads";
std::set<std::pair<AdKind, std::string>> ready;

void Close(AdKind kind, const std::string& unit) {
  if (kind == AdKind::Rewarded) Ads::rewarded.Raise(kind, unit);
  Ads::closed.Raise(kind, unit);
}

}  // namespace

engine::Event<AdKind, const std::string&> Ads::loaded, Ads::shown, Ads::clicked, Ads::closed, Ads::rewarded;
engine::Event<AdKind, const std::string&, const std::string&> Ads::loadFailed, Ads::showFailed;
engine::Event<const AdRevenue&> Ads::earned;

engine::Task<bool> Ads::Start() {
  return Answers::Give<bool>(adsService, [] { return true; });
}

void Ads::Load(AdKind kind, const std::string& unit) {
  Answers::Later(adsService, [kind, unit](const std::string& failure) {
    if (!failure.empty()) return loadFailed.Raise(kind, unit, failure);
    ready.insert({kind, unit});
    loaded.Raise(kind, unit);
  });
}
bool Ads::Ready(AdKind kind, const std::string& unit) { return ready.contains({kind, unit}); }

void Ads::Show(AdKind kind, const std::string& unit) {
  if (!ready.erase({kind, unit})) return showFailed.Raise(kind, unit, "nothing is loaded");
  shown.Raise(kind, unit);
  earned.Raise({kind, unit, "local", "", "USD", 0});
  if (kind == AdKind::Banner) return;
  engine::SystemDialog::Show("Advertisement", "An advertisement would run here.",
                             {"Close", [kind, unit] { Close(kind, unit); }});
}
void Ads::Hide(AdKind kind, const std::string& unit) { closed.Raise(kind, unit); }

}  // namespace services
