/*
 * Gives the game answers from settings and from local code. Call() looks up its answer by function
 * name, while web requests below Address() go through the handler that ServeLocally() registers at
 * startup. Both wait for Answers under the same service name, so that its failures reach both.
 */
#include "services/Functions.h"

#include "engine/base/DateTime.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/App.h"
#include "services/LineFile.h"
#include "services/Settings.h"

using engine::Json;
using engine::WebRequest;

namespace services {
namespace {

constexpr const char* functionsService = "functions";

// Multiplies before cutting to a whole number, which keeps the milliseconds: 12.3456 s gives
// "12345".
std::string UnixMilliseconds() { return std::to_string(int64_t(engine::DateTime::UtcNow().UnixSeconds() * 1000)); }

// Answers in place of our servers, while the setting "functions.local" is on.
WebRequest::Answer AnswerLocally(const std::string& path, const std::string& requestBody) {
  static LineFile messages("messages.log");
  const auto failure = [](int code) -> WebRequest::Answer {
    return {engine::WebResult::ProtocolError, code, "", fmt::format("HTTP status {}", code), {}};
  };
  WebRequest::Answer answer;
  if (path == "api/nowtime") {
    answer.body = UnixMilliseconds();
    return answer;
  }
  // The paths are compared exactly, so a trailing slash or a query also gets 404.
  if (path != "api/alert" && path != "api/trackEvent" && path != "api/sendNotification") return failure(404);
  const bool stored = messages.Add(path + " " + requestBody);
  // The caller sees a full disk as a failed request, since the message would otherwise be lost
  // unnoticed.
  return stored ? answer : failure(507);
}

const engine::AtStartup servesAnswers(engine::StartupPhase::Earliest, &Functions::ServeLocally);

}  // namespace

std::string Functions::Address() { return Settings::RequiredText("functions.address"); }

void Functions::ServeLocally() {
  if (!Settings::Get<bool>("functions.local")) return;
  // The handler keeps this copy, because it must cut off the beginning under which it was
  // registered, even if the setting changes later.
  const std::string baseAddress = Address();
  WebRequest::Serve(
      baseAddress, [baseAddress](const WebRequest& request, std::function<void(WebRequest::Answer)> reply) {
        const std::string path = request.Url().substr(baseAddress.size()), requestBody = request.Sent();
        Answers::Later(functionsService, [path, requestBody, reply](const std::string& failure) {
          reply(failure.empty() ? AnswerLocally(path, requestBody)
                                : WebRequest::Answer{engine::WebResult::ConnectionError, 0, "", failure, {}});
        });
      });
}

engine::Task<Json> Functions::Call(std::string function, Json) {
  return Answers::Give<Json>(functionsService, [function] {
    // Looked up when the answer is due, not when Call() is called.
    const Json answer = Settings::Find("functions.answers." + function);
    if (answer.is_null()) throw std::runtime_error("no function " + function);
    return answer;
  });
}

}  // namespace services
