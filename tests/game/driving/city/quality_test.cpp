// What the city leaves out on weak and on hot devices.
#include <gtest/gtest.h>

#include "engine/draw/View.h"
#include "engine/platform/Device.h"
#include "game/driving/city/quality/AdaptivePerformanceManager.h"
#include "game/driving/city/quality/CityLodProfile.h"
#include "game/driving/city/quality/CityManifest.h"
#include "game/driving/city/quality/CityQualityController.h"
#include "game/driving/city/quality/RiziRodLowTierPropCuller.h"
#include "game/shared/core/FrameRateController.h"

using namespace Qv::City;

namespace {

struct Quality : testing::Test {
  TestApp app;
  MeshRenderer* AddRenderer(vec3 position, float size = 1) {
    MeshRenderer* thing = (new SceneObject("Thing"))->Add<MeshRenderer>();
    MeshData mesh;
    mesh.vertices = {{.position = vec3(-size / 2)}, {.position = vec3(size / 2)}};
    mesh.indices = {0, 1, 1};
    mesh.parts = {{"prop", 0, 3, {vec3(-size / 2), vec3(size / 2)}}};
    thing->SetMesh(std::make_shared<Mesh>(mesh));
    thing->transform->SetWorldPosition(position);
    return thing;
  }
};

TEST_F(Quality, AHotDeviceDrawsLessUntilItHasCooledDown) {
  CityQualityController::Bootstrap();
  Rovanta::Performance::AdaptivePerformanceManager::Bootstrap();
  app.Run(0.1f);
  const float shadows = View::shadowDistance;
  struct Case {
    int warning;
    float scale, shadowShare;
    int mostFrames;
  };
  for (const Case& c : {Case{1, 0.85f, 0.7f, 0}, {2, 0.7f, 0.4f, 30}, {0, 1, 1, 0}}) {
    Device::EditProfile().refreshRate = 120;
    Device::EditProfile().thermalWarning = c.warning;
    Device::Changed();
    EXPECT_FLOAT_EQ(View::MaxRenderScale(), c.scale) << c.warning;
    EXPECT_NEAR(View::shadowDistance, shadows * c.shadowShare, 0.01f) << c.warning;
    EXPECT_EQ(StandardModules::Scripts::FrameRateController::FrameRateCeiling(), c.mostFrames) << c.warning;
  }
}

TEST_F(Quality, TheFrameRateCapDividesTheRefreshRate) {
  for (const auto& [screen, cap] : {std::pair(60, 30), {120, 30}, {144, 24}, {90, 30}, {75, 25}, {165, 15}, {0, 30}})
    EXPECT_EQ(CityQualityThermal::DisplayCompatibleCap(30, screen), cap) << screen;
}

TEST_F(Quality, ObjectsReappearOnceAllSuppressionsEnd) {
  MeshRenderer *thing = AddRenderer({}), *off = AddRenderer({});
  off->hidden = true;
  for (MeshRenderer* r : {thing, off})
    for (int i = 0; i < 2; ++i) CityQualitySuppression::Acquire(r);
  CityQualitySuppression::Release(thing);
  EXPECT_TRUE(thing->hidden);
  CityQualitySuppression::Release(thing);
  EXPECT_FALSE(thing->hidden);
  for (int i = 0; i < 3; ++i) CityQualitySuppression::Release(off);
  EXPECT_TRUE(off->hidden);
}

TEST_F(Quality, WeakAndHotDevicesHideBeachDecorations) {
  Scene::LoadNow("game_newroadnetwork");
  RiziRodLowTierPropCuller* culler = Find<RiziRodLowTierPropCuller>();
  ASSERT_TRUE(culler);
  ASSERT_GT(culler->lowTierDroppedRenderers.size(), 5u);
  const MeshRenderer& towels = *culler->lowTierDroppedRenderers.front();
  for (const int tier : {0, 1, 2})
    for (const bool hot : {false, true}) {
      CityQualityBudget budget = CityQualityBudget::ForTier(tier, CityAppearanceVariant::Production);
      budget.reducedLook = hot;
      culler->ApplyBudget(budget);
      EXPECT_EQ(towels.hidden, tier == 0 || hot) << tier;
    }
}

TEST_F(Quality, BlocksSwitchToAcceptedProxiesAtADistance) {
  SceneObject* object = new SceneObject("Block");
  object->SetActive(false);
  CityLodCluster* block = object->Add<CityLodCluster>();
  MeshRenderer *detail = AddRenderer({}), *proxy = AddRenderer({});
  for (const float height : {30.f, 10.f, 40.f}) block->groups.push_back({.switchHeight = height});
  block->groups[2].detailRenderers = {detail};
  block->groups[2].proxyRenderers = {proxy};
  block->farContentHash = "a1";
  object->SetActive(true);
  block->SetBudget(CityQualityBudget::ForTier(2, CityAppearanceVariant::Proposed));
  // Twelve times its switchHeight, but never nearer than the group before
  EXPECT_FLOAT_EQ(block->groups[0].switchDistance, 360);
  EXPECT_FLOAT_EQ(block->groups[1].switchDistance, 360);
  EXPECT_FLOAT_EQ(block->groups[2].switchDistance, 480);

  block->Evaluate({490, 0, 0});
  EXPECT_FALSE(detail->hidden) << "the proxy isn't accepted yet";
  block->acceptance = {CityLodFarAcceptanceState::Accepted, "a1"};
  for (const auto& [distance, far] : {std::pair(470.f, false), {490, true}, {430, true}, {410, false}}) {
    block->Evaluate({distance, 0, 0});
    EXPECT_EQ(detail->hidden, far) << distance;
    EXPECT_EQ(proxy->Enabled(), far) << distance;
  }
}

TEST_F(Quality, AnInvalidProfileReportsAllErrors) {
  std::vector<std::string> errors;
  CityLodProfile profile;
  profile.Validate(errors);
  EXPECT_TRUE(errors.empty()) << errors.front();
  profile.buildingCullPixels = 504;
  profile.atlasMaxSize = 96;
  profile.measurementTierDistances = {15, 15, 60};
  profile.Validate(errors);
  ASSERT_EQ(errors.size(), 5u);
  EXPECT_EQ(errors[0], "buildingCullPixels must be a positive pixel count below the reference height; was 504.");
  EXPECT_EQ(errors[4], "measurementTierDistances must be positive and strictly ascending.");
  EXPECT_THROW(profile.CullScreenHeight(CityLodCategory::Excluded), std::out_of_range);
}

TEST_F(Quality, ManifestsFindModelsByKey) {
  EXPECT_EQ(CityIds::Hash64(""), 14695981039346656037ull);
  EXPECT_NE(CityIds::Hash64("\u0141"), CityIds::Hash64("A"));  // the same low byte
  CityContentManifest manifest;
  CityManifestModel model;
  EXPECT_FALSE(manifest.TryGetModel(7, model));
  manifest.Assign("b", CityRootRole::Zone, "", {}, {}, {{.id = "first", .key = 7}, {.id = "second", .key = 7}}, {}, {});
  EXPECT_TRUE(manifest.TryGetModel(7, model));
  EXPECT_EQ(model.id, "second");
}

}  // namespace
