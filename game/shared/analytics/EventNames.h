#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

// Converts event names to what the analytics service accepts, once that is ready.
struct FirebaseEventName {
  enum class ValidationStatus { Valid, ValidModified, InvalidNameTooLong, InvalidReservedPrefix, InvalidEmpty };
  static std::string GetFirebaseEventFromAttributionPartnerEvent(const std::string& standardEventType);
  static std::pair<ValidationStatus, std::string> SanitizeFirebaseEventName(const std::string& name);
};

// The attribution service knows events by tokens, which it issues for the app: setting "attribution.tokens".
class AdjustEventTokenProvider {
 public:
  static const AdjustEventTokenProvider& Instance();
  std::string GetEventToken(const std::string& eventName) const;  // empty, and logged, when there is none
  void AddEventToken(const std::string& eventName, const std::string& token);

 private:
  OrderedMap<std::string, std::string> _eventTokenMap;
};
