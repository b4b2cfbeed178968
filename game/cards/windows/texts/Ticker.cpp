#include "game/cards/windows/texts/Ticker.h"

REGISTER(Ticker)

void Ticker::OnStart() {
  if (window) window->SetScale(vec3(1));
}

void Ticker::Show(const std::string& msg, float duration, bool alreadyLocalized) {
  if (message && alreadyLocalized) message->ShowAsIs(msg);
  if (message && !alreadyLocalized) message->ShowTag(msg, msg);
  object->SetActive(true);
  hiding.Stop();
  hiding = Later(duration, &Ticker::Hide);
}

void Ticker::Hide() { object->SetActive(false); }
