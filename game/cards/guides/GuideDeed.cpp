#include "game/cards/guides/GuideDeed.h"

#include "engine/base/Format.h"
#include "game/cards/guides/MenuTutorialMessage.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/shared/core/text/LocalizationManager.h"

bool GuideDeed::Needs(size_t count) const {
  if (Has(count)) return true;
  LogError("[Guides] {} needs {} parameters", NameOf(event.eventType), count);
  return false;
}

int GuideDeed::Whole(size_t i, int otherwise) const {
  const std::string text = Text(i);
  const auto number = ParseWhole(text);
  if (!number && !text.empty()) LogError("[Guides] {} needs a whole number, not {}", NameOf(event.eventType), text);
  return int(number.value_or(otherwise));
}

float GuideDeed::Number(size_t i, float otherwise) const {
  const std::string text = Text(i);
  const auto number = ParseNumber(text);
  if (!number && !text.empty()) LogError("[Guides] {} needs a number, not {}", NameOf(event.eventType), text);
  return float(number.value_or(otherwise));
}

bool GuideDeed::Yes(size_t i, bool otherwise) const { return Has(i + 1) ? LowerCase(Text(i)) == "true" : otherwise; }

vec2 GuideDeed::Pair(size_t i, vec2 otherwise) const { return Has(i + 2) ? vec2(Number(i), Number(i + 1)) : otherwise; }

std::vector<int> GuideDeed::List(size_t i) const {
  std::vector<int> numbers;
  for (const std::string& part : Pieces(Text(i), '_')) numbers.push_back(int(ParseWhole(part).value_or(0)));
  return numbers;
}

std::string GuideDeed::Words(int which, size_t param) const {
  return LocalizationManager::IsActive() ? event.GetEventTag() + std::to_string(which) : Text(param);
}

void GuideDeed::Say(const std::string& words, vec2 place) const {
  if (MenuTutorialMessage* box = MenuTutorialMessage::OfMenu()) box->Show(words, place, false);
}

const GuideDeed::Kind* GuideDeed::KindOf(Type type) {
  for (const auto& kinds : {Pointing(), Matches(), Rewards(), Menus()})
    for (const Kind& kind : kinds)
      if (kind.type == type) return &kind;
  return nullptr;
}

void MenuTutorial::HandleEventParameters(const TutorialDB::TutorialEvent& event, const Objects& objects) {
  const GuideDeed deed{*this, controller, event, objects, StandardUIController::IfAvailable()};
  if (const GuideDeed::Kind* kind = GuideDeed::KindOf(event.eventType)) kind->run(deed);
}
