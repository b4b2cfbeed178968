#pragma once
#include <cstdint>
#include <string>

#include "services/Answers.h"

namespace services {

// Checks whether the internet can be reached. Compares the content of a known page, so that the log-in page of a hotel
// doesn't count.
class WebCheck {
 public:
  enum class Status { Offline, PendingVerification, Error, Mismatch, NetVerified };
  static Status Current();    // the first call starts the first check
  static void Verify();       // checks again
  static void NetVerified();  // call this when other code has just reached the internet
};

// Sends one echo request to an address, on another thread.
class Ping {
 public:
  explicit Ping(std::string address);
  bool Done() const;
  int64_t Milliseconds() const;  // round-trip time; −1 if there was no answer

 private:
  engine::Task<double> task;
};

}  // namespace services
