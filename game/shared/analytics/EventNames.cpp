/*
 * Turns the game's event names into names for the analytics service, and looks up the tokens that
 * the attribution service needs. A name is first sought in a fixed table, whose result is final;
 * otherwise it is sanitized, and the returned status decides whether the result is used, cut or
 * replaced by a fixed name. The tokens are a separate matter: they are loaded from the settings
 * once, on first use. PlayerStat.cpp uses both when it delivers an event.
 */
#include "game/shared/analytics/EventNames.h"

#include "engine/base/Format.h"
#include "game/shared/core/ThisRun.h"
#include "services/Settings.h"

namespace {

// Events of the game that are sent as standard events of the analytics service, whose meanings often differ.
struct StandardName {
  std::string_view from, to;
  bool logged = false;  // whether the log mentions the conversion
};
// Matching is exact, including case, and the first match wins. A name on the right skips the
// sanitizer, so it has to obey the service's rules by itself. Some targets are shared:
// Arena_3_Complete and Multi_Car both arrive as select_promotion and can't be told apart by name
// afterwards.
constexpr StandardName standardNames[] = {{"app_launch", "app_open"},
                                          {"Achievement", "unlock_achievement"},
                                          {"Add to Cart", "add_to_cart"},
                                          {"Add to Wishlist", "add_to_wishlist"},
                                          {"Checkout Start", "begin_checkout"},
                                          {"Level Complete", "level_end"},
                                          {"Purchase", "in_app_purchase"},
                                          {"Rating", "generate_lead"},
                                          {"Registration Complete", "sign_up"},
                                          {"Search", "search"},
                                          {"Tutorial Complete", "tutorial_complete"},
                                          {"View", "view_item"},
                                          {"Ad View", "view_item_list"},
                                          {"Push Received", "share"},
                                          {"Push Opened", "campaign_details"},
                                          {"Consent Granted", "join_group"},
                                          {"Arena_3_Complete", "select_promotion"},
                                          {"Multi_Car", "select_promotion"},
                                          {"Arena_2_Complete", "view_promotion"},
                                          {"Fill_Gas_Diamond", "view_promotion"},
                                          {"Arena_1_Complete", "add_shipping_info"},
                                          {"Buy_Nos", "add_shipping_info"},
                                          {"Join Group", "join_group"},
                                          {"Level Up", "level_up"},
                                          {"Add Shipping Info", "add_shipping_info"},
                                          {"View Promotion", "view_promotion"},
                                          {"Select Promotion", "select_promotion"},
                                          {"first_2_days", "post_score"},
                                          {"first_3_days", "select_item"},
                                          {"first_4_days", "select_content"},
                                          {"is_not_churning_user", "remove_from_cart"},
                                          {"Ad Click", "earn_virtual_currency", true},
                                          {"Spend Virtual Currency", "spend_virtual_currency", true},
                                          {"View Cart", "view_cart", true},
                                          {"View Search Results", "view_search_results", true},
                                          {"refund", "refund", true}};
constexpr std::string_view reservedPrefixes[] = {"firebase_", "google_", "ga_"};
constexpr size_t maxNameLength = 40;

}  // namespace

std::pair<FirebaseEventName::ValidationStatus, std::string> FirebaseEventName::SanitizeFirebaseEventName(
    const std::string& name) {
  using Status = ValidationStatus;
  if (name.empty()) return {Status::InvalidEmpty, ""};
  // The limit applies to the raw name, before characters are dropped. A name of 45 plain letters
  // comes back as its last five, which the caller logs.
  const std::string kept = FirstCharacters(name, maxNameLength);
  if (kept.size() < name.size()) return {Status::InvalidNameTooLong, name.substr(kept.size())};
  for (const std::string_view prefix : reservedPrefixes)
    if (name.starts_with(prefix)) return {Status::InvalidReservedPrefix, std::string(prefix)};
  // 2nd Win becomes nd_win_2: the digit waits in leadingDigits, the capital turns small and the
  // space turns into an underscore. Digits count as leading until the first letter, so 12_3x gives
  // x_123.
  std::string out, leadingDigits;
  bool changed = false;  // other characters, such as hyphens, are dropped without counting as a change
  // The ranges are compared by hand, so accented letters and other bytes outside ASCII are dropped
  // whatever the locale.
  for (const char c : name) {
    const bool gap = c == ' ' || c == '_';
    if (c >= 'A' && c <= 'Z') {
      out += char(c - 'A' + 'a');
      changed = true;
    } else if (c >= 'a' && c <= 'z')
      out += c;
    else if (c >= '0' && c <= '9')
      (out.empty() ? leadingDigits : out) += c;  // leading ones go to the end
    else if (gap && !out.empty()) {
      out += '_';
      changed |= c == ' ';
    } else if (gap)
      changed = true;  // a leading one is dropped
  }
  if (!leadingDigits.empty())
    return {Status::ValidModified, out + "_" + leadingDigits};  // names have to begin with a letter
  return {changed ? Status::ValidModified : Status::Valid, out};
}

std::string FirebaseEventName::GetFirebaseEventFromAttributionPartnerEvent(const std::string& name) {
  if (!ThisRun().servicesReady) return name;
  for (const auto& [from, to, logged] : standardNames) {
    if (name != from) continue;
    if (logged) Log("Converted {} to Firebase EventName {}", name, to);
    return std::string(to);
  }
  const auto [status, text] = SanitizeFirebaseEventName(name);
  switch (status) {
    // Valid can still mean a different text, since car-wash gives carwash, so the sanitized text
    // is returned rather than the name.
    case ValidationStatus::Valid:
      return text;
    case ValidationStatus::ValidModified:
      LogWarning("Converted {} to Firebase-compatible {}", name, text);
      return text;
    // Here the text is the part beyond the limit, so the name itself is cut again to get the part
    // to send.
    case ValidationStatus::InvalidNameTooLong:
      LogError("Event name {} too long, starting with {}! The limit is {} characters!", name, text, maxNameLength);
      return FirstCharacters(name, maxNameLength);
    case ValidationStatus::InvalidReservedPrefix:
      LogError("Event name {} is invalid, the prefix {} is reserved by Firebase!", name, text);
      return "invalid_event_prefix_scrubbed";
    case ValidationStatus::InvalidEmpty:
      break;
  }
  LogError("Event name was empty!");
  return "invalid_event_empty_name";
}

const AdjustEventTokenProvider& AdjustEventTokenProvider::Instance() {
  // The function-local static runs this loading once, even if several threads ask at the same
  // time; later changes to the setting aren't picked up.
  static const AdjustEventTokenProvider provider = [] {
    AdjustEventTokenProvider tokens;
    for (const auto& [name, token] :
         services::Settings::Get<OrderedMap<std::string, std::string>>("attribution.tokens"))
      tokens.AddEventToken(name, token);
    return tokens;
  }();
  return provider;
}

std::string AdjustEventTokenProvider::GetEventToken(const std::string& eventName) const {
  if (const std::string* token = Lookup(_eventTokenMap, eventName)) return *token;
  LogError("No event token mapping found for event: {}", eventName);
  return "";
}

void AdjustEventTokenProvider::AddEventToken(const std::string& eventName, const std::string& token) {
  // An empty token isn't stored, so a later lookup reports the event as missing. A second token
  // for the same event replaces the first.
  if (token.empty()) return LogError("Invalid token provided for event: {}", eventName);
  _eventTokenMap[eventName] = token;
}
