#pragma once
#include "game/Game.h"

class PedestrianNode;
namespace engine {
class Animator;
class MeshRenderer;
}  // namespace engine

// A pedestrian who walks through the city from node to node, but only while visible. Cars drive through pedestrians,
// whose visible models jump aside first: see NearbyPeople.
class PedestrianObject : public Component {
 public:
  enum class PathingStatus { RANDOM };

  Ref<SceneObject> m_meshObject;      // the visible model
  Ref<PedestrianNode> m_currentNode;  // the node to walk to
  PathingStatus m_pathingStatus = PathingStatus::RANDOM;
  bool m_inCollision = false;     // while this is set, the pedestrian doesn't walk
  bool ThresholdReached = false;  // has arrived at the node
  bool isVisible = false;

  // Speeds in m/s, times in seconds.
  float m_minSpeed = 1;
  float m_maxSpeed = 1;
  float m_percentageOfSpeedToUse = 1;  // factor on the speed: 1 = full speed
  float m_speedVariation = 0;
  float m_speed = 0;                    // chosen speed
  float m_speedStoredWhileWaiting = 0;  // `m_speed` before the pedestrian stopped at a node
  float m_currentSpeed = 0;             // actual speed: `m_speed` after variation
  float m_startMovingDelayMin = 0, m_startMovingDelayMax = 0;
  float m_rotationSpeed = 3.5f;  // fraction of the remaining turn per second
  bool m_onlyRotYAxis = true, m_lookAtNode = true;
  vec3 m_offsetPosVal{0};  // from the origin to the point that is placed on the path
  // Offset from the node to the point that the pedestrian looks at, in metres.
  float m_lanePosXVariation = 0, m_lanePosZVariation = 0;

  int m_nodeVisitThreshold = 2;  // number of recent nodes that are avoided
  int m_nodeVisitIndex = 0;
  std::vector<Ref<PedestrianNode>> m_prevPedestrianNodes;

  Ref<Animator> m_animator;   // controlled by flags and a speed
  Ref<Animator> m_animation;  // used if there is no `m_animator`: plays the states named here
  std::string m_animationIdleStr = "idle", m_animationWalkStr = "walk", m_animationRunStr = "run";

  void Spawn(vec3 a_pos, PedestrianNode* a_startNode, Transform* pedestrianParent);
  // With `a_overrideCurrentSpeed` the pedestrian walks at exactly this speed. Otherwise it is varied.
  void DetermineSpeed(float a_speed, bool a_overrideCurrentSpeed);
  void DetermineAnimation();
  bool HasVisitedNode(const PedestrianNode* a_node) const;
  static bool IsVehicle(const SceneObject* obj);
  Routine WaitThenReturnToPath(int seconds);
  Routine DestroyInSeconds(float seconds);
  Routine FadeOutAndDestroy();  // only deactivates the object
  void Destroy();               // only removes the pedestrian from the PedestrianSystem, which may spawn a new one
  SceneObject* GetGameObject() const { return Alive() ? object : nullptr; }
  bool IsVisible() const { return false; }  // always false; see `isVisible`
  void BecomeVisible(bool seen);
  void WalkFrom(vec3 position, PedestrianNode& to);
  void StandAt(vec3 position, float heading);

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnUpdate() override;
  void OnCollisionEnter(Collision& collision) override;
  MEMBERS(PedestrianObject, Component, m_meshObject, m_currentNode, m_minSpeed, m_maxSpeed, m_percentageOfSpeedToUse,
          m_startMovingDelayMin, m_startMovingDelayMax, m_rotationSpeed, m_onlyRotYAxis, m_lookAtNode, m_offsetPosVal,
          m_nodeVisitThreshold, m_animator, m_animation, m_animationIdleStr, m_animationWalkStr, m_animationRunStr)

 private:
  Routine StartWalking();
  void WalkToNode();
  void LeaveNode();
  Ref<MeshRenderer> model;
  float gait = 0;  // strides per second that the model shows; a stride is two steps
};

// Attached to the visible model, because only objects that are drawn receive OnSeen().
class PedestrianModel : public Component {
 public:
  void OnSeen(bool seen) override;
  MEMBERS(PedestrianModel, Component)
};
