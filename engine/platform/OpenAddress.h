#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "engine/base/Event.h"

namespace engine {

// Hands a web or mail address to the desktop, as an argument and never through a shell. Other kinds of address are
// refused. False when nothing could be started; programs without a window only remember the address.
bool OpenAddress(const std::string& address);
// Opens the mail program with a message to be sent by the player; `attachment` may be empty. False when there is none
// that takes one: the caller can still open a mail address.
bool ComposeMail(const std::string& to, const std::string& subject, const std::string& text,
                 const std::filesystem::path& attachment = {});
// Raised when no program has taken the address, maybe only some seconds later.
Event<const std::string&>& AddressNotOpened();
const std::vector<std::string>& LastOpened();  // the arguments of the last call, for tests

}  // namespace engine
