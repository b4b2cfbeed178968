#pragma once
#include "engine/interface/TextField.h"
#include "game/cards/windows/QvWindow.h"

// Asks for a rating in the store.
class RatePopup : public QvWindow {
 public:
  Ref<TextField> inputField;

  void GoToGameRating();
  void AskLaterClose();

  void OnEnable() override;
  MEMBERS(RatePopup, QvWindow, inputField, GoToGameRating, AskLaterClose)
};
