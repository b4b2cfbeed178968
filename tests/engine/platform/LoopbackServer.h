#pragma once
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

// A small web server on this machine. A test decides whether its responses arrive late, incomplete or wrong.
class LoopbackServer {
 public:
  struct Answer {
    int code = 200;
    std::string body, headers;   // "Name: value\r\n"
    float delay = 0;             // seconds before the answer begins
    size_t cutAfter = SIZE_MAX;  // bytes of the body that are sent before the connection stalls
    float stall = 0;             // seconds from the last byte until the connection is closed
  };
  // Each request is handled on a thread of its own, so what a handler changes must be atomic or locked. `head` contains
  // the headers, but not always the body.
  using Handler = std::function<Answer(const std::string& path, const std::string& head)>;

  explicit LoopbackServer(Handler handler) : handler(std::move(handler)), listener(::socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    ::bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof address);
    ::listen(listener, 64);
    socklen_t size = sizeof address;
    ::getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    port = ntohs(address.sin_port);
    acceptThread = std::thread([this] { Accept(); });
  }
  ~LoopbackServer() {
    stopping = true;
    ::shutdown(listener, SHUT_RDWR);
    acceptThread.join();
    ::close(listener);
    for (std::thread& one : requestThreads) one.join();
  }

  std::string Address(const std::string& path = "/") const { return "http://127.0.0.1:" + std::to_string(port) + path; }
  int RequestCount(const std::string& path) {
    std::lock_guard guard(lock);
    return requestCounts[path];
  }

 private:
  void Accept() {
    for (int client; (client = ::accept(listener, nullptr, nullptr)) >= 0;)
      requestThreads.emplace_back([this, client] { Serve(client); });
  }
  void Wait(float seconds) const {
    for (int i = 0; i < int(seconds * 100) && !stopping; ++i)
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  void Serve(int client) {
    std::string head;
    char block[4096];
    while (head.find("\r\n\r\n") == std::string::npos) {
      const ssize_t got = ::recv(client, block, sizeof block, 0);
      if (got <= 0) break;
      head.append(block, size_t(got));
    }
    const size_t start = head.find(' ') + 1;
    const std::string path = head.substr(start, head.find(' ', start) - start);
    {
      std::lock_guard guard(lock);
      ++requestCounts[path];
    }
    const Answer answer = handler(path, head);
    Wait(answer.delay);
    const std::string text = "HTTP/1.1 " + std::to_string(answer.code) +
                             " x\r\nConnection: close\r\nContent-Length: " + std::to_string(answer.body.size()) +
                             "\r\n" + answer.headers + "\r\n" + answer.body.substr(0, answer.cutAfter);
    for (size_t sent = 0; sent < text.size();) {
      const ssize_t one = ::send(client, text.data() + sent, text.size() - sent, MSG_NOSIGNAL);
      if (one <= 0) break;
      sent += size_t(one);
    }
    Wait(answer.stall);
    ::close(client);
  }

  Handler handler;
  int listener, port = 0;
  std::atomic<bool> stopping = false;
  std::mutex lock;
  std::map<std::string, int> requestCounts;
  std::vector<std::thread> requestThreads;
  std::thread acceptThread;
};
