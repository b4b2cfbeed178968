#pragma once
#include "game/Game.h"

namespace StandardModules::Scripts {

// Reads what other versions wrote: flags, numbers and texts may stand for one another.
class ObscuredDataConverter : public ReadContext {
 public:
  explicit ObscuredDataConverter(Nulls onNull) { nulls = onNull; }
  std::optional<Json> Convert(const Json& json, Json::value_t kind) override;  // throws when it cannot
  void Error(std::string_view message) override;
  std::string Faults() const { return fmt::format("{}", fmt::join(errors, "")); }  // "_message for: member" each
};

// Records as JSON text and back.
class ObscuredDataUtils {
 public:
  template <class T>
  static std::string GetJson(const T& data) {  // a text stays as it is; members that hold nothing are left out
    if constexpr (std::is_convertible_v<T, std::string>)
      return data;
    else
      return JsonText(ToJson(data, {.leaveOutNull = true}));
  }

  // Throws for faults, and null leaves a member as it was. With `catchErrors` faults are reported and cost only their
  // member, and null empties one.
  template <class T>
  static T FromJson(std::string_view jsonString, bool catchErrors) {
    T record{};
    ObscuredDataConverter reader(catchErrors ? ReadContext::Nulls::Clear : ReadContext::Nulls::Ignore);
    try {
      ReadValue(ParseJson(jsonString), record, reader);
    } catch (const std::exception& fault) {
      reader.Error(fault.what());
    }
    if (!reader.errors.empty()) Tell(reader.Faults(), catchErrors);
    return record;
  }

  static std::string SpaceFormatString(int number);  // "1 234 567"; empty for 0

 private:
  static void Tell(const std::string& faults, bool catchErrors);
};

}  // namespace StandardModules::Scripts

using StandardModules::Scripts::ObscuredDataUtils;
