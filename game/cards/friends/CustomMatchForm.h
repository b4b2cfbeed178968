#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/TextField.h"
#include "game/cards/windows/QvWindow.h"

class CustomMatchBackend;
enum class CustomMatchError : int;
enum class MatchType : int;

// Lets the player create a room for a match with a friend, or join a friend's room by its code.
class CustomMatchForm : public Component {
 public:
  Ref<QvWindow> qvWindow;
  Ref<TextField> setRoomText;  // where the player enters the code
  Ref<Button> joinRoomButton;
  Ref<Text> regionCodeText, errorText;
  Ref<SceneObject> roomOptionsContainer, errorContainer;

  void Init(MatchType matchType, const std::string& lobbyName);
  void JoinRoom();
  void CreateRoom();
  void ShowError(CustomMatchError error);
  void ReturnToRoomOptions();
  MEMBERS(CustomMatchForm, Component, qvWindow, setRoomText, joinRoomButton, regionCodeText, errorText,
          roomOptionsContainer, errorContainer, JoinRoom, CreateRoom, ReturnToRoomOptions)

 private:
  void ShowRegion();
  void Close();
  Ref<CustomMatchBackend> _customMatchBackend;
  MatchType matchType{};
  std::string lobby;
};
