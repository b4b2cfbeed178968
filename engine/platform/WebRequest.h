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
  ConnectionError,  // no complete response: unreachable, timed out, cut off, aborted
  ProtocolError,    // status 400 or above; a missing file counts as 404
  DataError         // the response is invalid or too long
};

// A request to an http:, https: or file: address. It runs on another thread, but is used from the main thread:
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

  // These only have an effect before Send().
  void SetHeader(std::string_view name, std::string_view value);
  float timeout = 0;                 // seconds for the whole request; 0: no limit once it is connected
  int64_t limit = int64_t(1) << 30;  // bytes; a longer response is a DataError

  virtual void Send();
  virtual void Abort();  // ends it immediately with a ConnectionError; has no effect when done

  virtual bool Done() const;
  virtual WebResult Result() const;
  virtual float Progress() const;  // 0 to 1; 0 while the length is unknown
  virtual int64_t DownloadedBytes() const;
  virtual int Code() const;  // status code of the response; 0 if there is none
  virtual std::string Error() const;
  virtual std::string Header(std::string_view name) const;  // of the response; ignores case; empty if missing
  const std::string& Body() const;                          // empty until the request is done
  const std::string& Url() const { return url; }

  struct Answer {
    WebResult result = WebResult::Success;
    int code = 200;
    std::string body, error;
    std::vector<std::pair<std::string, std::string>> headers;
  };
  // Lets the program itself answer requests to addresses with this beginning: for services that run on this machine,
  // and for tests. The longest matching beginning wins. `reply` may be called later, on any thread.
  using Server = std::function<void(const WebRequest& request, std::function<void(Answer)> reply)>;
  static void Serve(std::string addressStart, Server server);
  const std::string& Sent() const { return body; }  // the body of the request, for its server

 protected:
  const std::string method, url, body;
  std::vector<std::pair<std::string, std::string>> headers;

 private:
  struct Work;
  std::shared_ptr<Work> work;
};

}  // namespace engine
