#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "engine/base/Event.h"

namespace engine {

// Opens a web or mail address with the desktop's default program, without going through a shell. Returns false if the
// address is of another kind, or if no program could be started. Programs without a window only record the address.
bool OpenAddress(const std::string& address);
// Opens a draft in the player's mail program; `attachment` may be empty. Returns false if the system has no tool for
// that: the caller can then still open a mailto: address.
bool ComposeMail(const std::string& to, const std::string& subject, const std::string& text,
                 const std::filesystem::path& attachment = {});
// Raised if no program could open the address, possibly some seconds later.
Event<const std::string&>& AddressNotOpened();
const std::vector<std::string>& LastOpened();  // the command line of the last call, for tests

}  // namespace engine
