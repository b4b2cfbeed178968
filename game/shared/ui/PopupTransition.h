#pragma once
#include "engine/interface/Widget.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

// Opens and closes windows: the group fades while its content grows or shrinks a little, even while game time is
// stopped. Callers pass the window's group, and deactivate its object themselves:
//
//   PopupTransition::Hide(group, panel, {this, [this] { object->SetActive(false); }});
class PopupTransition : public Component {
 public:
  Ref<Transform> content;  // if set, the window opens this way whenever it is activated

  struct Profile {
    float OpenDuration = 0.25f, CloseDuration = 0.2f;  // seconds
    float OpenScale = 0.95f, CloseScale = 0.98f;       // fractions of the content's own scale
    Ease OpenEase = Ease::OutCubic, CloseEase = Ease::InCubic;
  };
  struct Options {
    std::optional<float> Duration;  // seconds; empty: as in the profile
    float Delay = 0;                // seconds
    Action<> OnComplete;
  };

  static void Configure(const Profile& profile);  // for all windows; throws std::out_of_range if a value isn't above 0

  static void Show(Group* group, Transform* content, Options options);
  static void Show(Group* group, Transform* content, Action<> onComplete = {});
  static void Hide(Group* group, Transform* content, Options options);
  static void Hide(Group* group, Transform* content, Action<> onComplete = {});
  static void Hide(Group* group, Options options);  // with the content passed to Show()
  static void Hide(Group* group, Action<> onComplete = {});

  static bool IsAnimating(const Group* group);
  static bool IsOpening(const Group* group);
  // The content's scale while the window is open, to which transitions return
  static void SetRestScale(Group* group, Transform* content, vec3 scale);
  static void Cancel(const Group* group);  // ends it immediately, without calling OnComplete
  static Group* EnsureGroup(SceneObject* owner) { return owner->GetOrAdd<Group>(); }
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
  Ref<Transform> _content;  // as passed to Show() or Hide()
  vec3 _restScale{1};
  std::optional<Tween> _sequence;
  bool opening = false;
};
