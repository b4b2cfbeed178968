#pragma once
#include "game/shared/core/text/LocalizationBase.h"

// Translates the label of the button or switch on its object.
class LocalizedLabel : public Component {
 public:
  LocalizationBase localization;
  std::string TxtTag() const { return localization.txtTag; }
  void SetTxtTag(const std::string& tag) { localization.txtTag = tag; }
  MEMBERS(LocalizedLabel, Component, localization, TxtTag)

  void OnEnable() override;
  void OnDisable() override;

 private:
  void OnLanguageChanged();
};
