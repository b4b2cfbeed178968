#include "game/shared/core/QvNetworkUtils.h"

#include "engine/platform/Device.h"
#include "engine/platform/WebRequest.h"
#include "game/shared/core/ThisRun.h"
#include "services/Functions.h"

namespace {

Routine Post(std::string path, std::string kind, std::string text, std::function<void(bool)> onDone) {
  const Json body{{"data",
                   {{"game", Device::productName},
                    {"os", "Android"},
                    {kind, text},
                    {"version", Device::version},
                    {"language", Device::Profile().language}}}};
  const std::string payload = JsonText(body);
  const auto request = WebRequest::Post(Functions::Address() + path, payload);
  request->timeout = 30;
  request->Send();
  co_await request;
  const bool succeeded = request->Result() == WebResult::Success;
  if (!succeeded) {
    LogWarning("Failed to send POST request to {} with payload {}", request->Url(), payload);
    LogWarning("{} {}", request->Code(), request->Error());
  }
  onDone(succeeded);
}

void Send(std::string path, std::string kind, const std::string& text, std::function<void(bool)> onDone) {
  if (RunningGame()) App::Run(Post(std::move(path), std::move(kind), text, std::move(onDone)));
}

}  // namespace

void QvNetworkUtils::YeetMessageToAlertsChannel(const std::string& msg) {
  Send("api/alert", "message", msg, [](bool succeeded) { Log("alert succeeded? {}", succeeded ? "True" : "False"); });
}

void QvNetworkUtils::YeetEventToMonitoringDb(const std::string& eventName) {
  Send("api/trackEvent", "event", eventName, [eventName](bool succeeded) {
    if (!succeeded) LogWarning("Could not log event {} to monitoring db.", eventName);
  });
}
