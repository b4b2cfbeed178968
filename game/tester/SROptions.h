#pragma once
#include "engine/base/Members.h"
#include "game/Game.h"

// How the tester's panel shows one option. Its class says what it is: a value is shown, and can be changed where there
// is a setter; a function is a button, with a field for each whole number it takes, four at the most.
struct OptionRow {
  const char* name;  // of the member
  const char* category;
  const char* description = "";
  float lowest = 0, highest = 0;  // the same: any number
  float step = 1;
  std::vector<const char*> choices;  // names of the values from `lowest` on
  bool ready = true;                 // else what it needs does not exist yet: the panel shows it greyed
  bool endsProgram = false;          // so nobody should try it in passing
};

// The options of one subsystem: a class with MEMBERS, and a row for each of them. It exists once, from the start of the
// program; its functions find the parts of the game that they need whenever they are called.
class OptionGroup : public Object {
 public:
  std::span<const OptionRow> rows;
  MEMBERS(OptionGroup, Object)
};

// Everything that a tester can read, set and call, by name, on the main thread. Play scripts use it, too.
class SROptions {
 public:
  struct Option {
    OptionGroup* group;
    const OptionRow* row;
    const Member* member;

    bool Writable() const { return member->read; }
    int Arguments() const;  // of a function; -1: not a function
    Json Value() const;
    void Set(const Json& value) const;
    void Call(const Json& arguments = Json::array()) const;
  };
  static SROptions& Current();

  const std::vector<Option>& All() const { return options; }
  const Option* Find(std::string_view name) const;

  void OnValueChanged(const std::string& name, const Json& value);
  Event<std::string> changed;

  void Add(OptionGroup* group);

 private:
  std::vector<Option> options;
};

// Adds a group with its table, from a static beside it:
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
