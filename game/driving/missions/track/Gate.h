#pragma once
#include "engine/interface/Text.h"
#include "engine/motion/Animator.h"
#include "game/Game.h"

// A trigger in a jump mission: across the landing strip behind the gap, or on a floor of the tower. `Value` is the
// distance or floor that a car reaches by touching it.
class Gate : public Component {
 public:
  enum class GateType { MULTIPLY, DIVIDE, ADD, NOOVERRIDE };
  GateType Type = GateType::MULTIPLY;  // nothing reads it so far
  int Value = 2;
  Ref<Text> label;
  Ref<Animator> gateEnterAnim;
  bool Activated = false;

  void Reset() { Activated = false; }
  int GetValue() const { return Value; }
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(Gate, Component, Type, Value, label, gateEnterAnim)
};
