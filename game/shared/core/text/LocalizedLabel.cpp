#include "game/shared/core/text/LocalizedLabel.h"

REGISTER(LocalizedLabel)

void LocalizedLabel::OnEnable() {
  LocalizationManager::OnLanguageChangedEvent.Add(this, &LocalizedLabel::OnLanguageChanged);
  localization.SetComponent(Get<Pressable>());
  localization.Init();
  localization.LocalizeContent();
}

void LocalizedLabel::OnDisable() {
  LocalizationManager::OnLanguageChangedEvent.Remove(this, &LocalizedLabel::OnLanguageChanged);
}

void LocalizedLabel::OnLanguageChanged() {
  localization.OnTextChanged();  // code may have changed the label directly
  localization.LocalizeContent();
}
