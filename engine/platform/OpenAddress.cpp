#include "engine/platform/OpenAddress.h"

#include <spawn.h>
#include <sys/wait.h>

#include <algorithm>
#include <cstring>
#include <thread>

#include "engine/base/Crypto.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/base/Time.h"
#include "engine/scene/App.h"

extern char** environ;

namespace engine {
namespace {

std::vector<std::string> lastOpened;

// Returns false if the program doesn't exist. If it fails later, AddressNotOpened is raised.
bool Start(std::vector<std::string> arguments) {
  lastOpened = arguments;
  if (App::headless) return true;
  std::vector<char*> pointers;
  for (std::string& argument : arguments) pointers.push_back(argument.data());
  pointers.push_back(nullptr);
  pid_t child = 0;
  if (const int error = ::posix_spawnp(&child, pointers[0], nullptr, nullptr, pointers.data(), environ)) {
    LogWarning("[OpenAddress] {} cannot be started: {}", arguments[0], std::strerror(error));
    return false;
  }
  std::thread([child, program = arguments[0], address = arguments.back()] {
    constexpr double longestSearch = 30;  // seconds; a program that fails later had opened the address
    const double start = Time::RealNow();
    int state = 0;
    ::waitpid(child, &state, 0);
    if (!state || Time::RealNow() - start > longestSearch) return;
    LogWarning("[OpenAddress] {} failed: {}", program, WEXITSTATUS(state));
    PostToMain([address] { AddressNotOpened().Raise(address); });
  }).detach();
  return true;
}

}  // namespace

bool OpenAddress(const std::string& address) {
  constexpr std::string_view allowed[] = {"https://", "http://", "mailto:"};
  const bool isAllowed = std::any_of(std::begin(allowed), std::end(allowed),
                                     [&](std::string_view start) { return address.starts_with(start); });
  const bool hasSpace = std::any_of(address.begin(), address.end(), [](char c) { return uint8_t(c) <= ' '; });
  if (!isAllowed || hasSpace) {
    LogWarning("[OpenAddress] refused: {}", address);
    return false;
  }
  if (Start({"xdg-open", address})) return true;
  AddressNotOpened().Raise(address);
  return false;
}

bool ComposeMail(const std::string& to, const std::string& subject, const std::string& text,
                 const std::filesystem::path& attachment) {
  std::vector<std::string> arguments = {"xdg-email", "--utf8", "--subject", subject, "--body", text};
  if (!attachment.empty()) arguments.insert(arguments.end(), {"--attach", std::filesystem::absolute(attachment)});
  const size_t atSign = std::min(to.find('@'), to.size());
  const std::string address = EscapeUrl(to.substr(0, atSign)) + to.substr(atSign);  // the host isn't escaped
  arguments.push_back("mailto:" + address);  // the prefix keeps it from being mistaken for an option
  return Start(std::move(arguments));
}

Event<const std::string&>& AddressNotOpened() {
  static Event<const std::string&> event;
  return event;
}

const std::vector<std::string>& LastOpened() { return lastOpened; }

}  // namespace engine
