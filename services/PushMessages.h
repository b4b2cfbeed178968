#pragma once
#include <map>
#include <string>

#include "engine/base/Event.h"
#include "services/Answers.h"

namespace services {

struct PushMessage {
  std::string title, text;
  std::map<std::string, std::string> data;
  bool opened = false;  // the player started the game by opening it
};
FIELDS(PushMessage, title, text, data, opened)

// Receives messages that are sent to this device. `token` reports the address that senders need. Both events are raised
// on the main thread.
class PushMessages {
 public:
  static void Start();
  static engine::Event<const std::string&> token;
  static engine::Event<const PushMessage&> received;
  static void Inject(PushMessage message);  // for tests
};

}  // namespace services
