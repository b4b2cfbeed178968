// A step for play scripts: `option AddAllCars`, `option SetZoneId 3`, `option UseGuideline true`.
#include "engine/play/PlayScript.h"
#include "game/device/debug/SROptions.h"

namespace {

// Numbers and switches as they are written; anything else is a text.
Json OptionArgument(const std::string& word) {
  Json value = Json::parse(word, nullptr, false);
  return value.is_discarded() ? Json(word.substr(word[0] == '"')) : value;
}

bool UseOption(PlayStep& step) {
  const SROptions::Option* option = SROptions::Current().Find(step.Need(1));
  if (!option) throw std::runtime_error("no such option");
  Json arguments = Json::array();
  for (size_t i = 2; i < step.words.size(); ++i) arguments.push_back(OptionArgument(step.words[i]));
  if (option->Arguments() >= 0)
    option->Call(arguments);
  else
    option->Set(arguments.at(0));
  return true;
}

const PlayVerb optionStep("option", UseOption);

}  // namespace
