#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

// Converts the game's event names to ones that the analytics service accepts. Until it is ready, they stay the same.
struct FirebaseEventName {
  enum class ValidationStatus { Valid, ValidModified, InvalidNameTooLong, InvalidReservedPrefix, InvalidEmpty };
  static std::string GetFirebaseEventFromAttributionPartnerEvent(const std::string& standardEventType);
  // Returns the accepted name. For an invalid one, returns what is wrong with it instead: the characters beyond the
  // limit, or the reserved prefix.
  static std::pair<ValidationStatus, std::string> SanitizeFirebaseEventName(const std::string& name);
};

// The tokens that the attribution service issues for events, from the setting "attribution.tokens".
class AdjustEventTokenProvider {
 public:
  static const AdjustEventTokenProvider& Instance();
  std::string GetEventToken(const std::string& eventName) const;  // empty, and logged, if there is none
  void AddEventToken(const std::string& eventName, const std::string& token);

 private:
  OrderedMap<std::string, std::string> _eventTokenMap;
};
