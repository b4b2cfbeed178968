#pragma once
#include "game/Game.h"

namespace StandardModules::Scripts {

// Reads data that another version of the game wrote, where a member may have had another type: converts between
// booleans, numbers and texts.
class ObscuredDataConverter : public ReadContext {
 public:
  explicit ObscuredDataConverter(Nulls onNull) { nulls = onNull; }
  std::optional<Json> Convert(const Json& json, Json::value_t kind) override;  // throws if it can't
  void Error(std::string_view message) override;
  // "_MESSAGE for: MEMBER" for each error
  std::string ErrorText() const { return fmt::format("{}", fmt::join(errors, "")); }
};

// Converts objects to JSON text and back.
class ObscuredDataUtils {
 public:
  template <class T>
  static std::string GetJson(const T& data) {  // a text stays as it is; null members are left out
    if constexpr (std::is_convertible_v<T, std::string>)
      return data;
    else
      return JsonText(ToJson(data, {.leaveOutNull = true}));
  }

  // Without `catchErrors`, throws if there are errors, and ignores null. With it, errors are reported and only affect
  // their own member, and null clears a member.
  template <class T>
  static T FromJson(std::string_view jsonString, bool catchErrors) {
    T record{};
    ObscuredDataConverter reader(catchErrors ? ReadContext::Nulls::Clear : ReadContext::Nulls::Ignore);
    try {
      ReadValue(ParseJson(jsonString), record, reader);
    } catch (const std::exception& error) {
      reader.Error(error.what());
    }
    if (!reader.errors.empty()) ReportErrors(reader.ErrorText(), catchErrors);
    return record;
  }

  static std::string SpaceFormatString(int number);  // "1 234 567"; empty for 0

 private:
  static void ReportErrors(const std::string& errorText, bool catchErrors);
};

}  // namespace StandardModules::Scripts

using StandardModules::Scripts::ObscuredDataUtils;
