// Steps for play scripts. `option AddAllCars`, `option SetZoneId 3` and `option UseGuideline true` use a single option.
// `options` tries every option that is ready and doesn't end the program: it sets each value to what it already is, and
// calls each function with the lowest numbers that it takes.
#include "engine/play/PlayScript.h"
#include "engine/play/PlayWatch.h"
#include "game/tester/SROptions.h"

namespace {

// Parses numbers and booleans. Anything else is a string, and so is a number with a quotation mark in front of it.
Json OptionArgument(const std::string& word) {
  const Json value = Json::parse(word, nullptr, /*allow_exceptions*/ false);
  if (!value.is_discarded()) return value;
  return word.starts_with('"') ? word.substr(1) : word;
}

bool UseOption(PlayStep& step) {
  const SROptions::Option* option = SROptions::Current().Find(step.Argument(1));
  if (!option) throw std::runtime_error("no such option");
  Json arguments = Json::array();
  for (size_t i = 2; i < step.words.size(); ++i) arguments.push_back(OptionArgument(step.words[i]));
  if (option->Arguments() >= 0)
    option->Call(arguments);
  else
    option->Set(arguments.at(0));
  return true;
}

void Try(const SROptions::Option& option) {
  if (const int arguments = option.Arguments(); arguments >= 0)
    return option.Call(Json::array_t(size_t(arguments), int(option.row->lowest)));
  const Json value = option.Value();
  if (option.Writable()) option.Set(value);
}

bool TryOptions(PlayStep&) {
  PlayWatch::off = true;  // options do what no player could
  std::string failed;
  for (const SROptions::Option& option : SROptions::Current().All()) {
    if (!option.row->ready || option.row->endsProgram) continue;
    Log("[SRDebug] trying {}", option.row->name);
    try {
      Try(option);
    } catch (const std::exception& error) {
      failed += fmt::format("\n  {}: {}", option.row->name, error.what());
    }
  }
  if (!failed.empty()) throw std::runtime_error("options that fail:" + failed);
  return true;
}

const PlayVerb optionStep("option", UseOption);
const PlayVerb optionsStep("options", TryOptions);

}  // namespace
