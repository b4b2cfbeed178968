// Pedestrians on the pavements of the built city.
#include <gtest/gtest.h>

#include "engine/draw/MeshRenderer.h"
#include "engine/draw/Sprites.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Layers.h"
#include "game/driving/city/people/PedestrianNode.h"
#include "game/driving/city/people/PedestrianObject.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "tests/engine/physics/PlaceBox.h"

namespace {

void PlaceBoards(vec3 position, const char* layer = "TrafficPassableWall") {
  BoxCollider* boards = PlaceBox("Boards", position, {1, 4, 1});
  boards->SetEnabled(false);
  boards->object->layer = Layers::Named(layer);
  boards->SetEnabled(true);
}

struct People : testing::Test {
  TestApp app;
  VKX_CarControllerV3* car = nullptr;
  RigidBody* body = nullptr;

  People() {
    GameplayManager::Instance()->SetEnabled(false);  // otherwise the game starts in the garage
    Scene::LoadNow("game_newroadnetwork");
    car = CopyAt(Template::Load("Playable Cars/Bellwick"), {60, 86, 140})->Get<VKX_CarControllerV3>();
    // Without colliders it drives through trees.
    for (Collider* part : car->object->AllInChildren<Collider>()) part->SetEnabled(false);
    body = car->Get<RigidBody>();
    body->useGravity = false;
    GameplayManager::Instance()->currentCar = car;
    app.Run(1);
  }

  // The nearest node on a pavement that leads to this many others, or more.
  static const PedestrianNode* NodeNear(vec3 position, size_t ways) {
    const auto distance = [&](const PedestrianNode& node) {
      return glm::distance(node.transform->WorldPosition(), position);
    };
    const PedestrianNode* nearest = nullptr;
    for (const PedestrianNode* node : FindAll<PedestrianNode>())
      if (!node->m_waitAtNode && node->m_nodes.size() >= ways && (!nearest || distance(*node) < distance(*nearest)))
        nearest = node;
    return nearest;
  }

  // Drives fast along the pedestrians' path, and calls `check` with each of them after each step.
  void Drive(const PedestrianNode& from, const PedestrianNode& to,
             const std::function<void(const PedestrianObject&)>& check) {
    constexpr float speed = 150 / 3.6f;
    const vec3 a = from.transform->WorldPosition(), b = to.transform->WorldPosition(), way = glm::normalize(b - a);
    const int steps = int(glm::distance(a, b) / speed / Time::fixedStep);
    for (int i = 0; i < steps; ++i) {
      car->transform->SetWorldPose(a + way * (speed * Time::fixedStep * float(i)) + vec3(0, 0.4f, 0),
                                   LookRotation(way));
      body->SetVelocity(way * speed);
      app.Step(Time::fixedStep);
      for (const PedestrianObject* walker : FindAll<PedestrianObject>()) check(*walker);
    }
  }
};

TEST_F(People, PedestriansJumpOutOfTheWay) {
  int near = 0, inside = 0, leapt = 0, flyingShadows = 0, cheer = 0, cheerOnRoad = 0;
  const PedestrianNode* from = NodeNear({60, 85, 140}, 4);
  ASSERT_TRUE(from);
  for (int side = 0; side < 8; ++side) {  // around blocks and over zebra crossings
    const PedestrianNode* to = from->m_nodes[size_t(side) % from->m_nodes.size()].Get();
    Drive(*from, *to, [&](const PedestrianObject& walker) {
      const vec3 at = car->transform->FromWorld(walker.m_meshObject->transform->WorldPosition());
      if (glm::length(at) < 12) ++near;
      inside += std::abs(at.x) < 1 && std::abs(at.z) < 2.5f;
      leapt += at.y > 0;
      const float lift = walker.m_meshObject->Get<GroundShadow>()->lift;
      const vec3 shadow = walker.m_meshObject->transform->ToWorld({0, -lift, 0});
      flyingShadows += std::abs(shadow.y - walker.transform->WorldPosition().y) > 0.01f;
      const bool cheers = walker.m_meshObject->Get<MeshRenderer>()->values1.w == 1;
      cheer += cheers;
      cheerOnRoad += cheers && glm::length(walker.m_meshObject->transform->Position()) > 0.5f;
    });
    from = to;
  }
  EXPECT_GT(near, 100);
  EXPECT_GT(leapt, 10);
  EXPECT_EQ(flyingShadows, 0);
  EXPECT_GT(cheer, 100);
  EXPECT_EQ(inside, 0);
  EXPECT_EQ(cheerOnRoad, 0) << "those who had to leap aside go back first";
  body->SetVelocity(vec3(0));
  app.Run(2);
  for (const PedestrianObject* walker : FindAll<PedestrianObject>())
    EXPECT_LT(walker->m_meshObject->transform->Position().y, 0.001f) << "hovers after a jump";
}

TEST_F(People, NobodyJumpsOverAGuardRail) {
  const uint32_t rails = Layers::Mask({"Obstacles"});
  const PedestrianNode* from = NodeNear({232, 89, 1154}, 2);  // on the causeway
  ASSERT_TRUE(from);
  int aside = 0, beyond = 0;
  for (int i = 0; i < 15; ++i) {
    const PedestrianNode* to = from->m_nodes[0].Get();
    Drive(*from, *to, [&](const PedestrianObject& walker) {
      constexpr vec3 hips(0, 0.5f, 0);
      vec3 way = walker.m_meshObject->transform->WorldPosition() - walker.transform->WorldPosition();
      way.y = 0;
      const float length = glm::length(way);
      if (length < 0.5f) return;  // keeps to the right of the path
      ++aside;
      beyond += bool(Physics::Ray(walker.transform->WorldPosition() + hips, way / length, length, rails));
    });
    from = to;
  }
  EXPECT_GT(aside, 100);
  EXPECT_EQ(beyond, 0);
}

TEST_F(People, WalkRoundAStandingCarWithoutSuddenMoves) {
  const PedestrianNode* from = nullptr;
  for (const PedestrianNode* node : FindAll<PedestrianNode>())
    if (!node->m_waitAtNode && node->m_nodes.size() > 3) from = node;
  ASSERT_TRUE(from);
  PedestrianNode& to = *from->m_nodes[0];
  const vec3 a = from->transform->WorldPosition(), b = to.transform->WorldPosition(), middle = glm::mix(a, b, 0.5f);
  const vec3 way = glm::normalize(b - a);
  for (const bool fromAhead : {false, true}) {
    PedestrianObject* walker = FindAll<PedestrianObject>().at(fromAhead);
    car->transform->SetWorldPose(middle + vec3(0, 0.4f, 0), LookRotation(fromAhead ? -way : way));
    body->SetVelocity(vec3(0));
    walker->WalkFrom(middle - way * 6.f, to);
    float aside = 0.3f;  // on the right of their path
    for (int i = 0; i < 500; ++i) {
      walker->isVisible = true;  // nothing is rendered in tests
      app.Step(Time::fixedStep);
      const float now =
          glm::distance(walker->m_meshObject->transform->WorldPosition(), walker->transform->WorldPosition());
      ASSERT_LT(std::abs(now - aside), 0.2f) << "metres in one step";
      aside = now;
      if (glm::dot(walker->transform->WorldPosition() - middle, way) > 0) break;
    }
    EXPECT_GT(aside, 1);
  }
}

TEST_F(People, AreEverywhereThePlayerDrives) {
  constexpr float spacing = 40, inSight = 95;  // metres
  for (int i = 0; i < 12; ++i) {
    car->transform->SetWorldPosition(vec3(60, 86, 140 - spacing * float(i)));
    app.Run(0.3f);
    EXPECT_GT(std::ranges::count_if(FindAll<PedestrianObject>(),
                                    [&](const PedestrianObject* walker) {
                                      return glm::distance(walker->transform->WorldPosition(),
                                                           car->transform->WorldPosition()) < inSight;
                                    }),
              5)
        << i;
  }
}

TEST_F(People, WaitAtRedLightsAndThenCross) {
  PedestrianNode* kerb = nullptr;
  for (PedestrianNode* node : FindAll<PedestrianNode>())
    if (node->m_waitAtNode) kerb = node;
  ASSERT_TRUE(kerb);
  PedestrianObject* walker = FindAll<PedestrianObject>().front();
  const vec3 position = kerb->transform->WorldPosition();
  walker->WalkFrom(position + vec3(1, 0, 0), *kerb);
  const auto run = [&](float seconds) {
    for (float t = 0; t < seconds; t += 0.05f) {
      walker->isVisible = true;  // nothing is rendered in tests
      app.Step(0.05f);
    }
  };
  run(3);
  EXPECT_LT(glm::distance(walker->transform->WorldPosition(), position), 0.01f);
  EXPECT_EQ(walker->m_currentSpeed, 0);
  const MeshRenderer& model = *walker->m_meshObject->Get<MeshRenderer>();
  EXPECT_EQ(model.values1.x, 0) << "no walking animation while standing";
  kerb->m_waitAtNode = false;
  run(2);
  EXPECT_GT(glm::distance(walker->transform->WorldPosition(), position), 2);
  const vec3 before = walker->transform->WorldPosition();
  run(0.5f);
  const vec3 way = walker->transform->WorldPosition() - before;
  EXPECT_GT(glm::dot(walker->transform->Forward(), way), 0.7f * glm::length(way))
      << "pedestrians face the direction in which they walk";
  EXPECT_GT(model.values1.x, 0);
  std::set<float> clothes;
  int standing = 0;
  for (const PedestrianObject* one : FindAll<PedestrianObject>()) {
    clothes.insert(one->m_meshObject->Get<MeshRenderer>()->values0.x);
    standing += !one->m_currentNode;
  }
  EXPECT_GE(clothes.size(), 5u);
  EXPECT_GT(standing, 3) << "some people stand at tables and bus stops";
}

// The player has been here before the race, so there are people already.
TEST_F(People, NobodyStaysInTheBoardsOfARace) {
  const vec3 here = car->transform->WorldPosition();
  const auto isNear = [&](const PedestrianObject* person) {
    return glm::distance(person->transform->WorldPosition(), here) < 60;
  };
  const auto standing = [&] {
    return std::ranges::count_if(FindAll<PedestrianObject>(),
                                 [&](const auto* person) { return !person->m_currentNode && isNear(person); });
  };
  ASSERT_GT(standing(), 3);
  int walking = 0;
  for (PedestrianObject* person : FindAll<PedestrianObject>()) {
    if (!isNear(person)) continue;
    PedestrianNode* goal = person->m_currentNode.Get();
    if (goal && walking++ % 2) person->WalkFrom(goal->transform->WorldPosition(), *goal);  // waits at the kerb
    const vec3 position = person->transform->WorldPosition();
    constexpr vec3 toSpectators(1.4f, 0, 0);  // from the boards; they would stand among these people
    PlaceBoards(goal ? glm::mix(position, goal->transform->WorldPosition(), 0.5f) : position - toSpectators);
  }
  ASSERT_GT(walking, 1);
  car->transform->SetWorldPosition(here + vec3(0, 0, 12));
  app.Run(0.6f);
  EXPECT_EQ(standing(), 0);
  for (const PedestrianObject* person : FindAll<PedestrianObject>()) {
    const vec3 position = person->transform->WorldPosition();
    Collider* boards[1];
    EXPECT_FALSE(Physics::OverlapSphere(position + vec3(0, 1, 0), 0.1f, boards, Layers::Mask({"TrafficPassableWall"})))
        << "stands in boards";
    if (const PedestrianNode* goal = person->m_currentNode.Get())
      EXPECT_TRUE(goal->IsOpenFrom(position)) << "walks through boards";
  }
}

TEST(PedestrianNodes, OnlyBoardsMakePedestriansTurnBack) {
  TestApp app;
  const auto place = [](float z) {
    auto* node = (new SceneObject)->Add<PedestrianNode>();
    node->transform->SetPosition({0, 0, z});
    return node;
  };
  PedestrianNode *before = place(0), *end = place(10);
  auto* pedestrian = (new SceneObject)->Add<PedestrianObject>();
  pedestrian->m_prevPedestrianNodes = {before, end};
  end->m_nodes = {before};
  EXPECT_EQ(end->NextNode(*pedestrian), nullptr);
  end->m_nodes.push_back(place(20));
  PlaceBoards({0, 0, 15});
  EXPECT_EQ(end->NextNode(*pedestrian), before);
  PlaceBoards({1.45f, 0, 35});  // 0.95 m beside the way
  EXPECT_FALSE(place(40)->IsOpenFrom({0, 0, 30})) << "the way leads through the spectators behind the boards";
  PedestrianNode *corner = place(50), *beside = place(45), *kerb = place(52);
  corner->m_nodes = {beside, kerb};
  kerb->m_nodes = {place(60)};
  PlaceBoards({0, 0, 61.2f});  // 0.7 m behind the other end of the zebra crossing
  for (int i = 0; i < 20; ++i) EXPECT_EQ(corner->NextNode(*pedestrian), beside) << "the crossing leads nowhere";
  PedestrianNode *middle = place(70), *next = place(75);
  middle->m_nodes = {next};
  next->m_nodes = {middle};
  PlaceBoards({0, 0, 76.2f}, "ClosedRoad");  // 0.7 m behind the corner
  EXPECT_EQ(middle->NextNode(*pedestrian), next) << "the spectators of a closed street stand inside its collider";
}

}  // namespace
