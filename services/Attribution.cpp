#include "services/Attribution.h"

#include "engine/base/Crypto.h"
#include "engine/base/DateTime.h"
#include "engine/platform/Device.h"
#include "services/Analytics.h"
#include "services/Settings.h"

namespace services {
namespace {

constexpr const char* attributionService = "attribution";

// Identifies the device in reports, so this text has to stay the same, whatever the service is called.
std::string LocalId() { return engine::ToHex(engine::Md5("attribution" + engine::Device::Id())); }

std::optional<Attribution::Origin> LocalOrigin() {
  const std::string network = Settings::Text("attribution.network");
  if (network.empty()) return {};
  return Attribution::Origin{network, Settings::Text("attribution.campaign"), Settings::Text("attribution.adGroup")};
}

}  // namespace

void Attribution::Begin(Start start) {
  Answers::Later(attributionService, [start = std::move(start)](const std::string& failure) {
    if (!failure.empty()) return start.failed(failure);
    start.succeeded("started", LocalId(), engine::DateTime::UtcNow().Text("s"));
    if (const auto origin = LocalOrigin()) start.originChanged(origin);
  });
}
engine::Task<bool> Attribution::Enabled() {
  return Answers::Give<bool>(attributionService, [] { return true; });
}
engine::Task<std::optional<Attribution::Origin>> Attribution::FindOrigin() {
  return Answers::Give<std::optional<Origin>>(attributionService, &LocalOrigin);
}
engine::Task<std::string> Attribution::DeviceId() { return Answers::Give<std::string>(attributionService, &LocalId); }

void Attribution::Track(std::string_view token, const std::vector<std::pair<std::string, std::string>>& parameters,
                        double revenue, std::string_view currency) {
  engine::Json all = engine::Json::object();
  for (const auto& [key, value] : parameters) all[key] = value;
  if (revenue != 0) {
    all["revenue"] = revenue;
    all["revenueCurrency"] = currency;
  }
  Analytics::LogAttribution(token, all);
}

void Attribution::TrackAdRevenue(const AdRevenue& revenue) {
  Analytics::LogAttribution("ad_revenue", {{"source", revenue.source},
                                           {"revenue", revenue.amount},
                                           {"revenueCurrency", revenue.currency},
                                           {"network", revenue.network},
                                           {"unit", revenue.unit},
                                           {"placement", revenue.placement}});
}

engine::Task<Attribution::Tracking> Attribution::AskForTracking() {
  return Answers::Give<Tracking>("attribution.tracking", [] { return Tracking::Approved; });
}

}  // namespace services
