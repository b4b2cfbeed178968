#pragma once
#include "game/Game.h"

class PedestrianNode;
namespace engine {
class Animator;
class MeshRenderer;
}  // namespace engine

// Somebody who walks through the city, from node to node, and only while he is seen. Cars pass through him; his visible
// model leaps aside before they do, see NearbyPeople.
class PedestrianObject : public Component {
 public:
  enum class PathingStatus { RANDOM };

  Ref<SceneObject> m_meshObject;      // the visible model
  Ref<PedestrianNode> m_currentNode;  // the one that he walks to
  PathingStatus m_pathingStatus = PathingStatus::RANDOM;
  bool m_inCollision = false;     // he does not walk
  bool ThresholdReached = false;  // he is at his node
  bool isVisible = false;

  // Speeds in m/s, times in seconds. The percentage is a factor: 1 is the whole speed.
  float m_minSpeed = 1, m_maxSpeed = 1, m_percentageOfSpeedToUse = 1, m_speedVariation = 0;
  float m_speed = 0, m_speedStoredWhileWaiting = 0, m_currentSpeed = 0;
  float m_startMovingDelayMin = 0, m_startMovingDelayMax = 0;
  float m_rotationSpeed = 3.5f;  // of the turn that is left, each second
  bool m_onlyRotYAxis = true, m_lookAtNode = true;
  vec3 m_offsetPosVal{0};                                  // from his origin to the point that is placed on the way
  float m_lanePosXVariation = 0, m_lanePosZVariation = 0;  // metres beside the node that he looks at

  int m_nodeVisitThreshold = 2;  // how many nodes he remembers
  int m_nodeVisitIndex = 0;
  std::vector<Ref<PedestrianNode>> m_prevPedestrianNodes;

  Ref<Animator> m_animator;   // chooses by flags and a speed
  Ref<Animator> m_animation;  // used if there is no `m_animator`: plays the states named here
  std::string m_animationIdleStr = "idle", m_animationWalkStr = "walk", m_animationRunStr = "run";

  void Spawn(vec3 a_pos, PedestrianNode* a_startNode, Transform* pedestrianParent);
  void DetermineSpeed(float a_speed, bool a_overrideCurrentSpeed);  // overridden: exactly this speed, else varied
  void DetermineAnimation();
  bool HasVisitedNode(const PedestrianNode* a_node) const;
  static bool IsVehicle(const SceneObject* obj);
  Routine WaitThenReturnToPath(int seconds);
  Routine DestroyInSeconds(float seconds);
  Routine FadeOutAndDestroy();  // only switches him off
  void Destroy();               // only takes him off the list of the PedestrianSystem, which may send another one
  SceneObject* GetGameObject() const { return Alive() ? object : nullptr; }
  bool IsVisible() const { return false; }  // never true: `isVisible` tells
  void BecomeVisible(bool seen);
  void WalkFrom(vec3 place, PedestrianNode& to);
  void StandAt(vec3 place, float heading);

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnUpdate() override;
  void OnCollisionEnter(Collision& collision) override;
  MEMBERS(PedestrianObject, Component, m_meshObject, m_currentNode, m_minSpeed, m_maxSpeed, m_percentageOfSpeedToUse,
          m_startMovingDelayMin, m_startMovingDelayMax, m_rotationSpeed, m_onlyRotYAxis, m_lookAtNode, m_offsetPosVal,
          m_nodeVisitThreshold, m_animator, m_animation, m_animationIdleStr, m_animationWalkStr, m_animationRunStr)

 private:
  Routine SetOff();
  void WalkOn();
  void LeaveNode();
  Ref<MeshRenderer> model;
  float gait = 0;  // strides a second that the model shows, of two steps each
};

// Sits on the visible model, since only what is drawn is told when it is seen.
class PedestrianModel : public Component {
 public:
  void OnSeen(bool seen) override;
  MEMBERS(PedestrianModel, Component)
};
