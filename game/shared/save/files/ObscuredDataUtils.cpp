#include "game/shared/save/files/ObscuredDataUtils.h"

#include "engine/base/Format.h"
#include "game/shared/core/FirebaseLog.h"

namespace StandardModules::Scripts {
namespace {

int64_t Integer(const Json& json) {
  if (json.is_string()) {
    if (const auto number = ParseInteger(Trimmed(json.get_ref<const std::string&>()))) return *number;
    throw std::runtime_error("no whole number: " + json.dump());
  }
  return json.is_number_float() ? std::llrint(json.get<double>()) : json.get<int64_t>();  // rounds halves to even
}

double Number(const Json& json) {
  if (!json.is_string()) return json.is_boolean() ? json.get<bool>() : json.get<double>();
  if (const auto number = ParseNumber(Trimmed(json.get_ref<const std::string&>()))) return *number;
  throw std::runtime_error("no number: " + json.dump());
}

bool Boolean(const Json& json) {
  if (!json.is_string()) return json.get<double>() != 0;
  const std::string text = LowerCase(std::string(Trimmed(json.get_ref<const std::string&>())));
  if (text != "true" && text != "false") throw std::runtime_error("neither true nor false: " + json.dump());
  return text == "true";
}

}  // namespace

std::optional<Json> ObscuredDataConverter::Convert(const Json& json, Json::value_t kind) {
  const bool fits = json.type() == kind || (kind == Json::value_t::number_integer && json.is_number_integer());
  if (fits || !json.is_primitive()) return std::nullopt;
  switch (kind) {
    case Json::value_t::boolean:
      return Boolean(json);
    case Json::value_t::number_integer:
      return json.is_boolean() ? int64_t(json.get<bool>()) : Integer(json);
    case Json::value_t::number_float:
      return Number(json);
    default:  // a text
      return json.is_boolean() ? Json(json.get<bool>() ? "True" : "False") : Json(json.dump());
  }
}

void ObscuredDataConverter::Error(std::string_view message) {
  errors.push_back(fmt::format("_{} for: {}", message, path));
}

std::string ObscuredDataUtils::SpaceFormatString(int number) {
  if (number == 0) return "";
  std::string text = NumberText(int64_t(number), "N0");
  std::replace(text.begin(), text.end(), numberSigns.thousands, ' ');
  return text;
}

void ObscuredDataUtils::ReportErrors(const std::string& errorText, bool catchErrors) {
  if (!catchErrors) throw std::runtime_error(errorText);
  FirebaseLog::Error(errorText);
}

}  // namespace StandardModules::Scripts
