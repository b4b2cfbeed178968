#include "game/tester/SROptions.h"

REGISTER(OptionGroup)

namespace {

constexpr int maxArguments = 4;  // functions with more arguments, or with a string, are shown as if they had none

// Properties begin with a lower-case letter in JSON, and with a capital in C++.
bool SameName(std::string_view a, std::string_view b) {
  return a.size() == b.size() && !a.empty() && std::tolower(a[0]) == std::tolower(b[0]) && a.substr(1) == b.substr(1);
}

}  // namespace

SROptions& SROptions::Current() {
  static SROptions options;
  return options;
}

void SROptions::Add(OptionGroup* group) {
  for (const OptionRow& row : group->rows) {
    const Member* member = nullptr;
    for (const Member& known : group->GetType().members)
      if (SameName(known.name, row.name)) member = &known;
    if (member)
      options.push_back({group, &row, member});
    else
      LogError("[SRDebug] no option {} in {}", row.name, group->GetType().name);
  }
}

const SROptions::Option* SROptions::Find(std::string_view name) const {
  for (const Option& option : options)
    if (SameName(option.row->name, name)) return &option;
  return nullptr;
}

void SROptions::OnValueChanged(const std::string& name, const Json& value) {
  Log("[SRDebug] {} value changed to {}", name, value.dump());
  changed.Raise(name);
}

// Calling a member without an object only checks whether the arguments fit.
int SROptions::Option::Arguments() const {
  if (member->kind != Member::Function) return -1;
  for (int count = 0; count <= maxArguments; ++count) {
    try {
      member->call(nullptr, Json::array_t(size_t(count), 0));
      return count;
    } catch (const std::exception&) {
    }
  }
  return 0;
}

Json SROptions::Option::Value() const { return GetMember(*group, member->name); }

void SROptions::Option::Set(const Json& value) const {
  ReadContext context;
  SetMember(*group, member->name, value, context);
  if (!context.errors.empty()) throw std::runtime_error(context.errors.front());
}

void SROptions::Option::Call(const Json& arguments) const { CallMember(*group, member->name, arguments); }
