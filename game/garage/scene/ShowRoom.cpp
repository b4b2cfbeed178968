#include "game/garage/scene/ShowRoom.h"

#include "engine/interface/ScrollView.h"
#include "engine/platform/Input.h"
#include "engine/platform/Window.h"
#include "game/gameplay/GameplayManager.h"
#include "game/garage/CarDataManager.h"
#include "game/garage/scene/GarageCameraControl.h"
#include "game/garage/scene/GarageCarPreviews.h"
#include "game/save/player/PlayerInfo.h"
#include "game/screens/SettingsMenu.h"
#include "game/startup/bundles/AssetManager.h"
#include "game/vehicles/CarManager.h"

REGISTER(ShowRoom)

using Skins::SkinDb;
using Skins::SkinInfo;

namespace {

struct ShownStat {
  float (CarShopModel::*stat)() const;
  float full, factor;  // fills its bar; from the stat to the number
  int decimals;
  const char* unit = "";
};
constexpr ShownStat shownStats[] = {{&CarShopModel::Speed, 350, 0.621371f, 0, " mph"},
                                    {&CarShopModel::Acceleration, 5, 1, 2},
                                    {&CarShopModel::Braking, 5, 1, 2},
                                    {&CarShopModel::Grip, 1 / 500.f, 500, 2}};
constexpr const char* qualityColours[] = {"second", "rare", "epic", "legendary"};
constexpr float turnsPerScreen = 0.6f, idleTurns = 0.012f;  // of the view's path; per second

// A car may be still to come with a bundle of its own, or have gone with an update.
bool CanShow(const CarDataInfo& car) {
  const bool delivered = !AssetManager::Available() || AssetManager::Instance()->IsCarBundleLoaded(&car);
  return !car.Npc && delivered && CarManager::Model(car);
}

void Frame(const SceneObject* card, bool chosen) {
  Image* face = card->Child("Face")->Get<Image>();
  face->border = Theme::ColourNamed(chosen ? "text" : "line");
  face->borderWidth = chosen ? 4 : 1;
}

}  // namespace

int ShowRoom::ChosenCar() {
  constexpr int first = 0;
  const int chosen = PlayerInfo::Available() ? PlayerInfo::Instance()->CurrentCarId() : first;
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(chosen);
  return car && CanShow(*car) ? chosen : first;
}

void ShowRoom::OnEnable() {
  if (!shown) return void(Run(Open()));
  ShowTrade();  // he may have earned something
}
void ShowRoom::OpenSettings() { SettingsMenu::Open(); }

Routine ShowRoom::Open() {
  co_await NextFrame();  // the garage has just been shown
  GarageCarViewState::Instance()->ChangeCurrentViewType(GarageCarViewState::GarageViewType::MainCar, -1);
  const SceneObject* main = FindByName("Views");
  if (!main) co_return LogError("[ShowRoom] the garage has no views");
  view = main->Child("Main")->Get<VirtualCamera>();
  lookOffset = view->lookOffset;
  narrowest = view->fieldOfView;
  if (CameraRig* rig = Find<CameraRig>()) rig->Cut();
  if (GarageCameraControl* control = GarageCameraControl::Instance()) control->SetEnabled(false);  // turned here
  if (cards.empty()) FillCars();
  Show(ChosenCar());
  co_await NextFrame();  // now the cards have their places
  if (cards.contains(carId)) Reveal(*cards[carId]);
}

void ShowRoom::FillCars() {
  const SceneObject* card = Template::Load("ui/car_card");
  for (const CarDataInfo& car : CarDataManager::Instance()->staticData->CarsData) {
    if (!CanShow(car)) continue;
    SceneObject* made = Copy(card, cars.Get());
    made->name = car.PrefabName;
    made->Child("Face/Tier/Value")->Get<Text>()->SetWords(std::to_string(car.Tier + 1));
    made->Child("Face/Car")->Get<Image>()->picture =
        Texture::Load("Playable Cars/Thumbnails/" + car.PrefabName + "_thumb");
    made->Get<Button>()->onClick.Add(this, [this, id = car.Id] { Show(id); });
    cards[car.Id] = made;
  }
}

void ShowRoom::Show(int id) {
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(id);
  const SceneObject* anchors = FindByName("Anchors");
  if (anchors)  // what someone else has put there
    for (SceneObject* old : std::vector(anchors->Child("Main")->Children()))
      if (!shown || old != shown.Get()) Destroy(old);
  SceneObject* made =
      car && anchors ? GarageCarPreviews::Instance()->SpawnCar(id, *anchors->Child("Main")->transform) : nullptr;
  if (!made) return;
  if (shown) Destroy(shown.Get());
  shown = made;
  carId = id;
  Bounds body;
  for (MeshRenderer* renderer : shown->AllInChildren<MeshRenderer>()) {
    renderer->forcedLevel = 0;
    body.Add(renderer->WorldBounds());
  }
  reach = glm::length(vec2(body.Size().x, body.Size().z)) / 2;

  for (const auto& [key, card] : cards) Frame(card.Get(), key == id);
  Reveal(*cards[id]);
  tier->SetWords(std::to_string(car->Tier + 1));
  carName->SetWords(car->DisplayName);
  description->SetTxtTag("car" + car->PrefabName);
  description->SetWords(car->Description);
  ShowNumbers();
  ShowTrade();
  FillSkins();
}

void ShowRoom::ShowNumbers() {
  CarShopModel& model = *shown->Get<CarShopModel>();
  model.partLevel.reset();
  if (const auto levels = PlayerInfo::Instance()->GetPartsLevel(carId))
    model.partLevel.emplace(levels->begin(), levels->end());
  for (size_t i = 0; i < std::size(shownStats); ++i) {
    const ShownStat& shows = shownStats[i];
    const float value = (model.*shows.stat)();
    values[i]->SetWords(fmt::format("{:.{}f}{}", value * shows.factor, shows.decimals, shows.unit));
    bars[i]->SetValue(value / shows.full);
  }
}

void ShowRoom::Reveal(const SceneObject& card) {
  cars->GetInParents<ScrollView>()->Reveal(static_cast<Rect&>(*card.transform));
}

void ShowRoom::FillSkins() {
  for (SceneObject* old : std::vector(skins->Children())) Destroy(old);
  const SceneObject* card = Template::Load("ui/skin_card");
  for (const SkinInfo& skin : SkinDb::Instance()->GetSkinsForCar(carId)) {
    SceneObject* made = Copy(card, skins.Get());
    made->name = skin.guid;
    const SkinDb::SkinPreview swatch = SkinDb::GeneratePreview(skin);
    Image* face = made->Child("Face")->Get<Image>();
    face->picture = swatch.Sprite;
    face->colour = swatch.Color;
    made->Child("Lock")->SetActive(IsLocked(skin));
    made->Child("Quality")->Get<Image>()->colour = Theme::ColourNamed(qualityColours[int(skin.quality)]);
    made->Get<Button>()->onClick.Add(this, [this, guid = skin.guid] {
      if (const SkinInfo* chosen = SkinDb::Instance()->GetSkinByGuid(guid)) {
        Wear(*chosen);
        Puff();
      }
    });
  }
  if (const SkinInfo* worn = SkinDb::Instance()->GetSelectedSkinByCarID(carId)) Wear(*worn);
}

bool ShowRoom::IsLocked(const SkinInfo& skin) const {
  return skin.IsLocked(PlayerInfo::Instance()->GetCarLevel(carId), CarDataManager::Catalogue()->MaxLevel());
}

// One that is locked can be tried on, but not kept.
void ShowRoom::Wear(const SkinInfo& skin) {
  if (PlayerInfo::Instance()->OwnsCar(carId) && !IsLocked(skin))
    SkinDb::Instance()->SetSelectedSkinForCar(carId, skin.guid);
  shown->Get<CarSkinMaterialSwapper>()->SwitchSkin(skin.material);
  skinName->SetTxtTag(skin.name);
  skinName->SetWords(skin.name);
  skinName->colour = Theme::ColourNamed(qualityColours[int(skin.quality)]);
  size_t i = 0;
  const auto all = SkinDb::Instance()->GetSkinsForCar(carId);
  for (const SceneObject* card : skins->Children()) Frame(card, i < all.size() && all[i++].guid == skin.guid);
}

void ShowRoom::Puff() {
  const SceneObject* particles = FindByName("Particles");
  if (!particles) return;
  SceneObject* smoke = CopyAt(particles->Child("Smoke"), shown->transform->WorldPosition());
  smoke->transform->SetScale({2.5f, 3, 3.5f});
  smoke->SetActive(true);
  Destroy(smoke, 2);
}

void ShowRoom::Step(int way) {
  std::vector<int> ids;
  for (const SceneObject* card : cars->Children())
    for (const auto& [id, known] : cards)
      if (known == card) ids.push_back(id);
  const auto at = std::find(ids.begin(), ids.end(), carId);
  if (at != ids.end()) Show(ids[size_t(at - ids.begin() + way + long(ids.size())) % ids.size()]);
}

void ShowRoom::OnUpdate() {
  if (view) {
    TurnView();
    FitView();
  }
}

// A drag over the room turns the view around the car; left alone it moves on slowly.
void ShowRoom::TurnView() {
  const float x = Input::PointerPosition().x;
  if (Input::PointerPressed()) turning = !BelowPointer(Input::PointerPosition());
  if (!Input::PointerHeld()) turning = false;
  idle = turning ? 0 : idle + Time::unscaledDelta;
  if (turning)
    view->pathPosition += (x - pointerX) / float(Window::Size().x) * turnsPerScreen;
  else if (idle > 3)
    view->pathPosition += idleTurns * Time::unscaledDelta;
  pointerX = x;
}

void ShowRoom::FitView() {
  constexpr float left = 484, right = 48;  // units of the page that panels and margins take
  const vec2 page = static_cast<Rect&>(*transform).Extent();
  const float distance = glm::distance(view->Place(), view->lookAt->WorldPosition());
  const float free = (page.x - left - right) / page.y,
              height = std::max(std::tan(glm::radians(narrowest / 2)),
                                reach / std::sqrt(distance * distance - reach * reach) / free);
  view->fieldOfView = glm::degrees(2 * std::atan(height));
  const vec3 car = view->lookAt->ToWorld(lookOffset);
  const vec3 across = glm::normalize(glm::cross(vec3(0, 1, 0), car - view->Place()));
  view->lookOffset = view->lookAt->FromWorld(car - across * distance * height * (left - right) / page.y);
}

void ShowRoom::Drive() {
  PlayerInfo& player = *PlayerInfo::Instance();
  if (!player.OwnsCar(carId)) return Buy();
  player.SetCurrentCarId(carId);
  GameplayManager::Instance()->ChangeState(GameState::IN_MISSION_SCREEN);
}
