#include "engine/platform/WebRequest.h"

#include <curl/curl.h>

#include <algorithm>
#include <map>
#include <mutex>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Task.h"
#include "engine/base/Time.h"

namespace engine {

// Shared with the thread that makes the request, which may outlive the WebRequest.
struct WebRequest::Work {
  std::atomic<bool> sent = false, aborted = false, done = false;
  std::atomic<int64_t> downloaded = 0, expected = 0;
  std::string method, url, body;
  std::vector<std::pair<std::string, std::string>> headers;
  float timeout = 0;
  double servedUntil = 0;  // when a request that the program itself answers times out, in real seconds; 0: never
  int64_t limit = 0;

  std::mutex lock;
  Answer answer;  // read only once done

  void Finish(Answer received) {
    std::lock_guard guard(lock);
    if (done) return;
    if (received.code >= 400 && received.result == WebResult::Success) {
      received.result = WebResult::ProtocolError;
      if (received.error.empty()) received.error = "HTTP status " + std::to_string(received.code);
    }
    answer = std::move(received);
    done = true;
  }
  void Run();
};

namespace {

bool SameName(std::string_view a, std::string_view b) { return LowerCase(std::string(a)) == LowerCase(std::string(b)); }

using ServerMap = std::map<std::string, WebRequest::Server, std::greater<>>;  // longer beginnings come first
ServerMap& Servers() {
  static ServerMap servers;
  return servers;
}

struct Transfer {
  WebRequest::Answer answer;
  int64_t limit;
  bool tooLong = false;
};

size_t TakeBody(char* data, size_t itemSize, size_t count, void* userData) {
  Transfer& transfer = *static_cast<Transfer*>(userData);
  if (int64_t(transfer.answer.body.size() + itemSize * count) > transfer.limit) {
    transfer.tooLong = true;
    return 0;  // ends the transfer
  }
  transfer.answer.body.append(data, itemSize * count);
  return itemSize * count;
}

size_t TakeHeader(char* data, size_t itemSize, size_t count, void* userData) {
  Transfer& transfer = *static_cast<Transfer*>(userData);
  const std::string_view line = Trimmed({data, itemSize * count});
  if (line.starts_with("HTTP/"))
    transfer.answer.headers.clear();  // drops the headers of a redirect
  else if (const size_t colon = line.find(':'); colon != std::string_view::npos)
    transfer.answer.headers.emplace_back(line.substr(0, colon), Trimmed(line.substr(colon + 1)));
  return itemSize * count;
}

}  // namespace

void WebRequest::Work::Run() {
  const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> handle(curl_easy_init(), &curl_easy_cleanup);
  Transfer transfer{{}, limit};
  CURL* curl = handle.get();
  if (!curl) return Finish({WebResult::ConnectionError, 0, {}, "the web client cannot start", {}});

  curl_slist* lines = nullptr;
  for (const auto& [name, value] : headers) lines = curl_slist_append(lines, (name + ": " + value).c_str());
  const std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> freeLines(lines, &curl_slist_free_all);
  char message[CURL_ERROR_SIZE] = "";
  const curl_xferinfo_callback progress = [](void* self, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
    Work& work = *static_cast<Work*>(self);
    work.expected = total;
    work.downloaded = now;
    return int(work.aborted);
  };
  curl_easy_setopt(curl, CURLOPT_URL, url.c_str());
  curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https,file");
  curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 10L);
  curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, 15L);  // seconds
  curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, long(timeout * 1000));
  curl_easy_setopt(curl, CURLOPT_HTTPHEADER, lines);
  curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, message);
  curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, &TakeBody);
  curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer);
  curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, &TakeHeader);
  curl_easy_setopt(curl, CURLOPT_HEADERDATA, &transfer);
  curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
  curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, progress);
  curl_easy_setopt(curl, CURLOPT_XFERINFODATA, this);
  if (method == "HEAD") {
    curl_easy_setopt(curl, CURLOPT_NOBODY, 1L);  // otherwise it would wait for the body that the headers announce
  } else if (method != "GET") {
    curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body.size()));
    curl_easy_setopt(curl, CURLOPT_POSTFIELDS, body.data());
    curl_easy_setopt(curl, CURLOPT_CUSTOMREQUEST, method.c_str());
  }

  const CURLcode result = curl_easy_perform(curl);
  Answer& answer = transfer.answer;
  const bool file = url.starts_with("file:");
  long code = 0;
  curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &code);
  answer.code = int(code);
  if (file && result == CURLE_OK) answer.code = 200;  // files have no code of their own
  if (result == CURLE_FILE_COULDNT_READ_FILE) answer.code = 404;
  if (result) answer.error = curl_easy_strerror(result);
  if (*message) answer.error = message;  // more detailed
  if (transfer.tooLong) {
    answer.result = WebResult::DataError;
    answer.error = "the answer is too long";
  } else if (result != CURLE_OK && answer.code != 404) {
    answer.result = WebResult::ConnectionError;
  }
  downloaded = int64_t(answer.body.size());
  Finish(std::move(answer));
}

void WebRequest::Serve(std::string addressStart, Server server) {
  Servers()[std::move(addressStart)] = std::move(server);
}

std::shared_ptr<WebRequest> WebRequest::Get(std::string url) {
  return std::make_shared<WebRequest>("GET", std::move(url), "");
}
std::shared_ptr<WebRequest> WebRequest::Post(std::string url, std::string body, std::string_view contentType) {
  auto request = std::make_shared<WebRequest>("POST", std::move(url), std::move(body));
  request->SetHeader("Content-Type", contentType);
  return request;
}

WebRequest::WebRequest(std::string method, std::string url, std::string body)
    : method(std::move(method)), url(std::move(url)), body(std::move(body)), work(std::make_shared<Work>()) {}
WebRequest::~WebRequest() { work->aborted = true; }

void WebRequest::SetHeader(std::string_view name, std::string_view value) {
  const auto unfit = [](std::string_view text) { return text.find_first_of("\r\n") != std::string_view::npos; };
  if (unfit(name) || unfit(value)) return LogError("[WebRequest] a header cannot span lines: {}", name);
  std::erase_if(headers, [&](const auto& known) { return SameName(known.first, name); });
  headers.emplace_back(name, value);
}

void WebRequest::Send() {
  if (work->sent.exchange(true)) return;
  static const bool ready = !curl_global_init(CURL_GLOBAL_DEFAULT);  // must not happen on another thread
  if (!ready) return work->Finish({WebResult::ConnectionError, 0, {}, "the web client cannot start", {}});
  for (const auto& [start, server] : Servers())
    if (server && url.starts_with(start)) {
      if (timeout > 0) work->servedUntil = Time::RealNow() + timeout;
      return server(*this, [work = work](Answer answer) {
        work->downloaded = int64_t(answer.body.size());
        work->Finish(std::move(answer));
      });
    }
  work->method = method;
  work->url = url;
  work->body = body;
  work->headers = headers;
  work->timeout = timeout;
  work->limit = limit;
  detail::RunOnPool([work = work] { work->Run(); });
}

void WebRequest::Abort() {
  work->aborted = true;
  work->Finish({WebResult::ConnectionError, 0, {}, "Request aborted", {}});
}

// Also ends a request that this program should have answered by now.
bool WebRequest::Done() const {
  if (!work->done && work->servedUntil && Time::RealNow() > work->servedUntil)
    work->Finish({WebResult::ConnectionError, 0, {}, "the time is over", {}});
  return work->done;
}
WebResult WebRequest::Result() const { return work->done ? work->answer.result : WebResult::InProgress; }
float WebRequest::Progress() const {
  if (work->done) return 1;
  const int64_t expected = work->expected;
  return expected > 0 ? std::min(1.f, float(work->downloaded) / float(expected)) : 0;
}
int64_t WebRequest::DownloadedBytes() const { return work->downloaded; }
int WebRequest::Code() const { return work->done ? work->answer.code : 0; }
std::string WebRequest::Error() const { return work->done ? work->answer.error : ""; }
std::string WebRequest::Header(std::string_view name) const {
  if (work->done)
    for (const auto& [known, value] : work->answer.headers)
      if (SameName(known, name)) return value;
  return "";
}
const std::string& WebRequest::Body() const {
  static const std::string none;
  return work->done ? work->answer.body : none;
}

}  // namespace engine
