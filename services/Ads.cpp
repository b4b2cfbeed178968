#include "services/Ads.h"

#include <set>

#include "engine/base/Log.h"
#include "services/AdCard.h"
#include "services/Settings.h"

namespace services {
namespace {

constexpr const char *startCall = "ads", *loadCall = "ads.load", *showCall = "ads.show";
constexpr int noFill = 204, cannotShow = -1;  // codes of failures

bool started = false;
std::set<std::pair<AdKind, std::string>> ready;

const char* FormatOf(AdKind kind) {
  switch (kind) {
    case AdKind::Banner:
      return "BANNER";
    case AdKind::Interstitial:
      return "INTER";
    case AdKind::Rewarded:
      return "REWARDED";
  }
  return "";
}

AdFacts FactsOf(AdKind kind, const std::string& unit) {
  return {.unit = unit,
          .network = "local",
          .creative = "rovanta-card",
          .demandSide = "house",
          .placement = "",
          .format = FormatOf(kind),
          .revenue = Settings::Get<double>("ads.revenue")};
}

}  // namespace

engine::Event<AdKind, const AdFacts&> Ads::loaded, Ads::shown, Ads::clicked, Ads::rewarded, Ads::closed, Ads::earned;
engine::Event<AdKind, const std::string&, const AdFailure&> Ads::loadFailed, Ads::showFailed;

engine::Task<bool> Ads::Start(std::string key, std::vector<std::string> units) {
  return Answers::Give<bool>(startCall, [key = std::move(key), units = std::move(units)] {
    const bool hasUnit = std::any_of(units.begin(), units.end(), [](const std::string& unit) { return !unit.empty(); });
    started = !key.empty() && hasUnit;
    return started;
  });
}
bool Ads::Started() { return started; }
void Ads::SetConsent(std::optional<bool> personalised) {
  const char* answer = personalised.value_or(false) ? "yes" : "no";
  engine::Log("[Ads] fitting advertisements: {}", personalised ? answer : "not asked");
}
void Ads::SetMuted(bool) {}  // the card makes no sound

void Ads::Load(AdKind kind, const std::string& unit) {
  Answers::Later(loadCall, [kind, unit](const std::string& failure) {
    if (!failure.empty()) return loadFailed.Raise(kind, unit, {noFill, failure});
    ready.insert({kind, unit});
    loaded.Raise(kind, FactsOf(kind, unit));
  });
}
bool Ads::Ready(AdKind kind, const std::string& unit) { return ready.contains({kind, unit}); }

void Ads::Show(AdKind kind, const std::string& unit) {
  if (!ready.erase({kind, unit})) return showFailed.Raise(kind, unit, {cannotShow, "nothing is loaded"});
  Answers::Later(showCall, [kind, unit](const std::string& failure) {
    const AdFacts facts = FactsOf(kind, unit);
    if (!failure.empty()) return showFailed.Raise(kind, unit, {cannotShow, failure});
    const auto onReward = [facts, kind] { rewarded.Raise(kind, facts); };
    const auto onClose = [facts, kind] { closed.Raise(kind, facts); };
    const bool opened = AdCard::Show(kind, onReward, onClose);
    if (!opened) return showFailed.Raise(kind, unit, {cannotShow, "there is no card"});
    shown.Raise(kind, facts);
    earned.Raise(kind, facts);
  });
}

void Ads::CreateBanner(const std::string& unit, BannerPlace, engine::Colour) { Load(AdKind::Banner, unit); }
void Ads::ShowBanner(const std::string&, bool) {}
void Ads::DestroyBanner(const std::string& unit) { ready.erase({AdKind::Banner, unit}); }
float Ads::BannerHeight() { return 50; }

}  // namespace services
