#pragma once
#include "engine/draw/Camera.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/player/cars/CarData.h"

// Shows the cars of both players side by side, for a few seconds between the accepted offer and the grid.
class LiveRaceVersusScreen : public Component {
 public:
  static constexpr const char *MY_CAR_LAYER_NAME = "PlayerCarRenderTexture",
                              *OPPONENT_CAR_LAYER_NAME = "OpponentCarRenderTexture";

  Ref<SceneObject> liveRaceVersusScreenRoot, carDisplayRoot, myCarRoot, opponentCarRoot;
  Ref<Text> myNicknameText, opponentNicknameText, myUpgradeLevelText, opponentUpgradeLevelText;
  Ref<Image> myTierImage, opponentTierImage;
  Ref<Camera> myCamera, opponentCamera;  // shown by the next two images
  Ref<Image> myCarPicture, opponentCarPicture;
  std::vector<std::shared_ptr<Texture>> tierImages;  // by the car's tier

  using Side = VKX_PhotonNetwork::LiveRaceSide;
  void OnLiveRaceMatched(const Side& mine, const Side& opponent);
  void Clear();
  void OnStart() override;
  MEMBERS(LiveRaceVersusScreen, Component, liveRaceVersusScreenRoot, carDisplayRoot, myCarRoot, opponentCarRoot,
          myNicknameText, opponentNicknameText, myUpgradeLevelText, opponentUpgradeLevelText, myTierImage,
          opponentTierImage, tierImages, myCamera, opponentCamera, myCarPicture, opponentCarPicture)

 private:
  struct ScreenHalf {
    SceneObject* root;
    Text *nickname, *level;
    Image* tier;
    const char* layer;
    const char* whose;  // names the car in log messages
  };
  SceneObject* ShowCar(const SceneObject& model, const CarDataInfo& car, const Side& side,
                       const ScreenHalf& screenHalf);
  Ref<SceneObject> _myCarInstance, _opponentCarInstance;
};
