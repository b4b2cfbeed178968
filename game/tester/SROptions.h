#pragma once
#include "engine/base/Members.h"
#include "game/Game.h"

// Describes how the tester panel shows one member of an OptionGroup. A value is shown, and can be edited if it has a
// setter. A function becomes a button, with a field for each integer argument, up to four.
struct OptionRow {
  const char* name;  // of the member
  const char* category;
  const char* description = "";
  float lowest = 0, highest = 0;  // if both are equal, there are no limits
  float step = 1;
  std::vector<const char*> choices;  // names of the values from `lowest` on
  bool ready = true;                 // false = greyed out; no option is so far
  bool endsProgram = false;          // left out when a script tries all options
};

// The options of a subsystem: a class with MEMBERS, and a row for each of them. Its only instance exists from the start
// of the program, so its functions have to look up the parts of the game that they need on each call.
class OptionGroup : public Object {
 public:
  std::span<const OptionRow> rows;
  MEMBERS(OptionGroup, Object)
};

// Everything that testers can read, set and call by name. Only use it on the main thread. Play scripts use it, too.
class SROptions {
 public:
  struct Option {
    OptionGroup* group;
    const OptionRow* row;
    const Member* member;

    bool Writable() const { return member->read; }  // `read` sets a member from JSON
    int Arguments() const;                          // number of arguments; −1 if it isn't a function
    Json Value() const;
    void Set(const Json& value) const;
    void Call(const Json& arguments = Json::array()) const;
  };
  static SROptions& Current();

  const std::vector<Option>& All() const { return options; }
  const Option* Find(std::string_view name) const;

  void OnValueChanged(const std::string& name, const Json& value);  // raises `changed`; options call it themselves
  Event<std::string> changed;

  void Add(OptionGroup* group);

 private:
  std::vector<Option> options;
};

// Registers a group. Define it as a static in a source file:
//
//   const OptionsOf<EconomyOptions> economy({{"AddCoins", "Currency", "Add coins to the purse", 1, 999999}, …});
template <class Group>
struct OptionsOf {
  explicit OptionsOf(std::vector<OptionRow> rows) : rows(std::move(rows)) {
    group.rows = this->rows;
    SROptions::Current().Add(&group);
  }
  std::vector<OptionRow> rows;
  Group group;
};
