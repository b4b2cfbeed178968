#include "game/core/text/LocalizedLabel.h"

REGISTER(LocalizedLabel)

void LocalizedLabel::OnEnable() {
  LocalizationManager::OnLanguageChangedEvent.Add(this, &LocalizedLabel::Localize);
  Localize();
}

void LocalizedLabel::OnDisable() {
  LocalizationManager::OnLanguageChangedEvent.Remove(this, &LocalizedLabel::Localize);
}

void LocalizedLabel::Localize() {
  Pressable* pressable = Get<Pressable>();
  pressable->label = LocalizationManager::Translate(txtTag, pressable->label);
}
