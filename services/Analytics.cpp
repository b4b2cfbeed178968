#include "services/Analytics.h"

#include "engine/base/Crypto.h"
#include "engine/base/DateTime.h"
#include "engine/platform/Device.h"
#include "services/LineFile.h"

namespace services {
namespace {

bool mayStore = true;

void Write(const char* service, std::string_view event, const engine::Json& parameters) {
  static LineFile file("analytics.log");
  if (!mayStore) return;
  const engine::Json line = {{"time", engine::DateTime::UtcNow().Text("s")},
                             {"service", service},
                             {"event", event},
                             {"parameters", parameters}};
  file.Add(engine::JsonText(line));
}

}  // namespace

void Analytics::Log(std::string_view event, const engine::Json& parameters) { Write("analytics", event, parameters); }
void Analytics::LogCustom(std::string_view event, const engine::Json& parameters) {
  Write("engine", event, parameters);
}
void Analytics::LogAttribution(std::string_view event, const engine::Json& parameters) {
  Write("attribution", event, parameters);
}
void Analytics::SetConsent(bool analyticsStorage, bool) { mayStore = analyticsStorage; }
engine::Task<std::string> Analytics::InstanceId() {
  return Answers::Give<std::string>("analytics",
                                    [] { return engine::ToHex(engine::Md5("analytics" + engine::Device::Id())); });
}

}  // namespace services
