#pragma once
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

enum class WebResult {
  InProgress,
  Success,
  ConnectionError,  // no whole answer: unreachable, timed out, cut off, aborted
  ProtocolError,    // the server answered with 400 or above; a missing file answers 404
  DataError         // the answer came but is no good
};

// One request to an http:, https: or file: address, made on a thread of its own and asked from the main one:
//
//   auto request = WebRequest::Get(address);
//   request->Send();
//   co_await request;
//   if (request->Result() == WebResult::Success) Use(request->Body());
class WebRequest {
 public:
  static std::shared_ptr<WebRequest> Get(std::string url);
  static std::shared_ptr<WebRequest> Post(std::string url, std::string body,
                                          std::string_view contentType = "application/json");
  WebRequest(std::string method, std::string url, std::string body);
  virtual ~WebRequest();  // aborts

  // Before Send.
  void SetHeader(std::string_view name, std::string_view value);
  float timeOut = 0;                 // seconds for the whole request; 0: none
  int64_t limit = int64_t(1) << 30;  // a longer answer is a DataError

  virtual void Send();
  virtual void Abort();  // ends it now with a ConnectionError; harmless when done

  virtual bool Done() const;
  virtual WebResult Result() const;
  virtual float Progress() const;  // 0 to 1; 0 while the length is unknown
  virtual int64_t DownloadedBytes() const;
  virtual int Code() const;  // of the answer; 0 without one
  virtual std::string Error() const;
  virtual std::string Header(std::string_view name) const;  // of the answer, any letter case; empty when absent
  const std::string& Body() const;                          // once done
  const std::string& Url() const { return url; }

  struct Answer {
    WebResult result = WebResult::Success;
    int code = 200;
    std::string body, error;
    std::vector<std::pair<std::string, std::string>> headers;
  };
  // Addresses that begin like this are answered by the program itself: services that run on this machine, and tests.
  // Of two that fit, the longer beginning counts. `reply` may be called later, on any thread.
  using Server = std::function<void(const WebRequest& request, std::function<void(Answer)> reply)>;
  static void Serve(std::string addressStart, Server server);
  const std::string& Sent() const { return body; }

 protected:
  const std::string method, url, body;
  std::vector<std::pair<std::string, std::string>> headers;

 private:
  struct Work;
  std::shared_ptr<Work> work;
};

}  // namespace engine
