#pragma once
#include "engine/interface/Widget.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

// How windows open and close: the group fades while what is inside it grows or shrinks a little. It also moves while
// the game's clock is stopped. Callers hand over the window's group; hiding its object is left to them:
//
//   PopupTransition::Hide(group, panel, {this, [this] { object->SetActive(false); }});
class PopupTransition : public Component {
 public:
  Ref<Transform> content;  // set by a window that opens this way whenever it is switched on

  struct Profile {
    float OpenDuration = 0.25f, CloseDuration = 0.2f;  // seconds
    float OpenScale = 0.95f, CloseScale = 0.98f;       // shares of the content's own scale
    Ease OpenEase = Ease::OutCubic, CloseEase = Ease::InCubic;
  };
  struct Options {
    std::optional<float> Duration;  // seconds; else the profile's
    float Delay = 0;                // seconds
    Action<> OnComplete;
  };

  static void Configure(const Profile& profile);  // for all windows; throws std::out_of_range for what is not above 0

  static void Show(Group* group, Transform* content, Options options);
  static void Show(Group* group, Transform* content, Action<> onComplete = {});
  static void Hide(Group* group, Transform* content, Options options);
  static void Hide(Group* group, Transform* content, Action<> onComplete = {});
  static void Hide(Group* group, Options options);  // with the content that it was shown with
  static void Hide(Group* group, Action<> onComplete = {});

  static bool IsAnimating(const Group* group);
  static bool IsOpening(const Group* group);
  static void SetRestScale(Group* group, Transform* content, vec3 scale);
  static void Cancel(const Group* group);  // ends it at once, without calling OnComplete
  static Group* EnsureGroup(SceneObject* owner) { return owner->Need<Group>(); }
  static PopupTransition* GetTransition(Group* group, Transform* content);

  void OnEnable() override;
  void OnDisable() override { Cancel(); }
  void OnDestroy() override { Cancel(); }
  MEMBERS(PopupTransition, Component, content)

 private:
  void Cancel();
  void Play(bool visible, const Options& options);
  void Finish(bool visible, const Action<>& onComplete);

  static Profile m_Profile;
  Ref<Group> _group;
  Ref<Transform> _content;
  vec3 _restScale{1};
  std::optional<Tween> _sequence;
  bool opening = false;
};
