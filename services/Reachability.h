#pragma once
#include <cstdint>
#include <string>

#include "services/Answers.h"

namespace services {

// Whether the web can be reached: fetches a known page and compares it, so that a hotel's log-in page does not count.
class WebCheck {
 public:
  enum class Status { Offline, PendingVerification, Error, Mismatch, NetVerified };
  static Status Current();
  static void Verify();       // again
  static void NetVerified();  // other code has just reached the web
};

// One echo request to an address, on a thread of its own.
class Ping {
 public:
  explicit Ping(std::string address);
  bool Done() const;
  int64_t Milliseconds() const;  // there and back; -1 when nothing came

 private:
  engine::Task<double> task;
};

}  // namespace services
