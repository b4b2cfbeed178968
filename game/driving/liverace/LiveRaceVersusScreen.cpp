#include "game/driving/liverace/LiveRaceVersusScreen.h"

#include "engine/draw/FieldOfView.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/physics/RigidBody.h"
#include "engine/platform/Window.h"
#include "engine/scene/Layers.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/vehicles/CarSkinMaterialSwapper.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(LiveRaceVersusScreen)

namespace {

// Shows what the camera sees of this layer in half of the window.
void ShowLayer(const Ref<Camera>& camera, const Ref<Image>& image, const char* layer) {
  constexpr float fieldOfView = 50;  // degrees; room for the longest car
  if (!camera || !image) return;
  camera->layers = Layers::Mask({layer});
  const ivec2 half = glm::max(Window::Size() / ivec2(2, 1), ivec2(1));
  camera->picture = std::make_shared<Texture>(Picture(half.x, half.y));
  camera->fieldOfView = VerticalFieldOfView(fieldOfView, float(half.x) / float(half.y));
  image->picture = camera->picture;
}

void ApplySkin(const SceneObject& car, const std::string& guid, const char* whose) {
  auto* swapper = car.GetInChildren<CarSkinMaterialSwapper>(Inactive::Include);
  if (!swapper) return LogWarning("[LiveRaceVersusScreen] CarSkinMaterialSwapper not found on {} instance", whose);
  const Skins::SkinDb* skins = Skins::SkinDb::Instance();
  if (!skins || guid.empty()) return;
  const Skins::SkinInfo* skin = skins->GetSkinByGuid(guid);
  if (!skin || !skin->material)
    return LogWarning("[LiveRaceVersusScreen] Skin {} not found or has no material for {}", guid, whose);
  Log("[LiveRaceVersusScreen] Applying skin {} to {}", guid, whose);
  swapper->SwitchSkin(skin->material);
}

void MakeDisplayModel(SceneObject& car) {
  car.Visit([](SceneObject& part) {
    if (auto* network = part.Get<VKX_PhotonNetwork>()) Destroy(network);
    if (auto* body = part.Get<RigidBody>()) body->SetKinematic(true);
    if (auto* controller = part.Get<VKX_CarControllerV3>()) controller->SetEnabled(false);
    return true;
  });
}

}  // namespace

void LiveRaceVersusScreen::OnStart() {
  VKX_PhotonNetwork::OnLiveRaceMatched.Add(this, &LiveRaceVersusScreen::OnLiveRaceMatched);
}

void LiveRaceVersusScreen::OnLiveRaceMatched(const Side& mine, const Side& opponent) {
  Clear();
  constexpr const char* cannot = "Cannot populate Live Race Versus Screen: {} is not available";
  if (!CarDataManager::Available()) return LogError(cannot, "CarDataManager");
  if (!AssetManager::Available()) return LogError(cannot, "AssetManager");
  liveRaceVersusScreenRoot->SetActive(true);

  const struct {
    const Side& side;
    const char* whose;
  } sides[] = {{mine, "my car"}, {opponent, "opponent"}};
  const CarDataInfo* cars[2];
  const SceneObject* models[2];
  for (int i = 0; i < 2; ++i) {
    cars[i] = CarDataManager::Instance()->GetCarData(sides[i].side.carId);
    if (cars[i]) continue;
    LogError("Error displaying versus screen: ({}) no such car with id {} exists", sides[i].whose, sides[i].side.carId);
    return Clear();
  }
  for (int i = 0; i < 2; ++i) {
    models[i] = AssetManager::Instance()->LoadCarPrefab(*cars[i]);
    if (models[i]) continue;
    LogError("Error displaying versus screen: ({}) no object template exists for car {}", sides[i].whose, cars[i]->Id);
    return Clear();
  }

  ShowLayer(myCamera, myCarPicture, MY_CAR_LAYER_NAME);
  ShowLayer(opponentCamera, opponentCarPicture, OPPONENT_CAR_LAYER_NAME);
  carDisplayRoot->SetActive(true);
  _myCarInstance = ShowCar(*models[0], *cars[0], mine,
                           {myCarRoot.Get(), myNicknameText.Get(), myUpgradeLevelText.Get(), myTierImage.Get(),
                            MY_CAR_LAYER_NAME, "my car"});
  _opponentCarInstance = ShowCar(*models[1], *cars[1], opponent,
                                 {opponentCarRoot.Get(), opponentNicknameText.Get(), opponentUpgradeLevelText.Get(),
                                  opponentTierImage.Get(), OPPONENT_CAR_LAYER_NAME, "opponent car"});
  Run([this]() -> Routine {
    co_await RealSeconds(VKX_PhotonManager::LiveRaceVersusScreenDuration);
    Clear();
  });
}

SceneObject* LiveRaceVersusScreen::ShowCar(const SceneObject& model, const CarDataInfo& car, const Side& side,
                                           const ScreenHalf& screenHalf) {
  SceneObject* copy = Copy(&model, screenHalf.root);
  MakeDisplayModel(*copy);
  copy->transform->SetPosition(vec3(0));
  copy->SetLayers(Layers::Named(screenHalf.layer));
  copy->SetActive(true);
  for (MeshRenderer* part : copy->AllInChildren<MeshRenderer>()) part->forcedLevel = 0;  // always full detail
  ApplySkin(*copy, side.skinGuid, screenHalf.whose);
  if (screenHalf.nickname) screenHalf.nickname->SetWords(side.nickname);
  if (screenHalf.level)
    screenHalf.level->SetWords(
        fmt::format("{}/{}", side.upgradeLevel, CarDataManager::Instance()->staticData->MaxLevel()));
  if (screenHalf.tier && !tierImages.empty())
    screenHalf.tier->picture = tierImages[glm::clamp(car.Tier, 0, int(tierImages.size()) - 1)];
  return copy;
}

void LiveRaceVersusScreen::Clear() {
  if (carDisplayRoot) carDisplayRoot->SetActive(false);
  if (liveRaceVersusScreenRoot) liveRaceVersusScreenRoot->SetActive(false);
  for (Ref<SceneObject>* car : {&_myCarInstance, &_opponentCarInstance})
    if (*car) Destroy(std::exchange(*car, nullptr).Get());
}
