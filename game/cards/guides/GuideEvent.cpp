#include "game/cards/guides/GuideEvent.h"

#include "engine/base/Format.h"
#include "game/cards/guides/MenuTutorialMessage.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/shared/core/text/LocalizationManager.h"

bool GuideEvent::Needs(size_t count) const {
  if (Has(count)) return true;
  LogError("[Guides] {} needs {} parameters", NameOf(event.eventType), count);
  return false;
}

int GuideEvent::ReadInt(size_t i, int fallback) const {
  const std::string text = Text(i);
  const auto number = ParseInteger(text);
  if (!number && !text.empty()) LogError("[Guides] {} needs a whole number, not {}", NameOf(event.eventType), text);
  return int(number.value_or(fallback));
}

float GuideEvent::ReadFloat(size_t i, float fallback) const {
  const std::string text = Text(i);
  const auto number = ParseNumber(text);
  if (!number && !text.empty()) LogError("[Guides] {} needs a number, not {}", NameOf(event.eventType), text);
  return float(number.value_or(fallback));
}

bool GuideEvent::ReadBool(size_t i, bool fallback) const {
  return Has(i + 1) ? LowerCase(Text(i)) == "true" : fallback;
}

vec2 GuideEvent::ReadVec2(size_t i, vec2 fallback) const {
  return Has(i + 2) ? vec2(ReadFloat(i), ReadFloat(i + 1)) : fallback;
}

std::vector<int> GuideEvent::List(size_t i) const {
  std::vector<int> numbers;
  for (const std::string& part : SplitAt(Text(i), '_')) numbers.push_back(int(ParseInteger(part).value_or(0)));
  return numbers;
}

std::string GuideEvent::Words(int which, size_t param) const {
  return LocalizationManager::IsActive() ? event.GetEventTag() + std::to_string(which) : Text(param);
}

void GuideEvent::Say(const std::string& words, vec2 position) const {
  if (MenuTutorialMessage* box = MenuTutorialMessage::OfMenu()) box->Show(words, position, false);
}

const GuideEvent::Handler* GuideEvent::HandlerOf(Type type) {
  for (const auto& handlers : {Pointing(), Matches(), Rewards(), Menus()})
    for (const Handler& handler : handlers)
      if (handler.type == type) return &handler;
  return nullptr;
}

void MenuTutorial::HandleEventParameters(const TutorialDB::TutorialEvent& event, const Objects& objects) {
  const GuideEvent running{*this, controller, event, objects, StandardUIController::IfAvailable()};
  if (const GuideEvent::Handler* handler = GuideEvent::HandlerOf(event.eventType)) handler->run(running);
}
