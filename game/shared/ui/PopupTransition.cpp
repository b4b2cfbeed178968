#include "game/shared/ui/PopupTransition.h"

REGISTER(PopupTransition)

PopupTransition::Profile PopupTransition::m_Profile;

void PopupTransition::Configure(const Profile& profile) {
  for (const float value : {profile.OpenDuration, profile.CloseDuration, profile.OpenScale, profile.CloseScale})
    if (!(value > 0)) throw std::out_of_range("profile");
  m_Profile = profile;
}

void PopupTransition::Show(Group* group, Transform* content, Options options) {
  GetTransition(group, content)->Play(true, options);
}
void PopupTransition::Show(Group* group, Transform* content, Action<> onComplete) {
  Show(group, content, Options{.OnComplete = std::move(onComplete)});
}
void PopupTransition::Hide(Group* group, Transform* content, Options options) {
  GetTransition(group, content)->Play(false, options);
}
void PopupTransition::Hide(Group* group, Transform* content, Action<> onComplete) {
  Hide(group, content, Options{.OnComplete = std::move(onComplete)});
}
void PopupTransition::Hide(Group* group, Options options) {
  const PopupTransition* existing = group->Get<PopupTransition>();
  Hide(group, existing ? existing->_content.Get() : nullptr, std::move(options));
}
void PopupTransition::Hide(Group* group, Action<> onComplete) {
  Hide(group, Options{.OnComplete = std::move(onComplete)});
}

bool PopupTransition::IsAnimating(const Group* group) {
  const PopupTransition* existing = group ? group->Get<PopupTransition>() : nullptr;
  return existing && existing->_sequence && existing->_sequence->Playing();
}
bool PopupTransition::IsOpening(const Group* group) {
  return IsAnimating(group) && group->Get<PopupTransition>()->opening;
}

void PopupTransition::SetRestScale(Group* group, Transform* content, vec3 scale) {
  GetTransition(group, content)->_restScale = scale;
}

void PopupTransition::Cancel(const Group* group) {
  if (PopupTransition* existing = group ? group->Get<PopupTransition>() : nullptr) existing->Cancel();
}

PopupTransition* PopupTransition::GetTransition(Group* group, Transform* content) {
  PopupTransition* transition = group->object->GetOrAdd<PopupTransition>();
  transition->_group = group;
  if (transition->_content == content) return transition;
  transition->Cancel();
  transition->_content = content;
  transition->_restScale = content ? content->Scale() : vec3(1);
  return transition;
}

// The window can be clicked immediately, so that nobody has to wait for the transition.
void PopupTransition::OnEnable() {
  if (!content) return;
  Show(EnsureGroup(object), content.Get());
  _group->interactable = true;
}

void PopupTransition::Cancel() {
  if (!_sequence) return;
  _sequence->Kill();
  _sequence.reset();
  if (_content) _content->SetScale(_restScale);
}

// A transition that interrupts another one starts from where that one was.
void PopupTransition::Play(bool visible, const Options& options) {
  const bool interrupts = _sequence && _sequence->Playing();
  if (_sequence) _sequence->Kill();
  if (visible && !interrupts) {
    _group->alpha = 0;
    if (_content) _content->SetScale(_restScale * m_Profile.OpenScale);
  }
  _group->interactable = false;
  _group->blocksPointer = true;
  opening = visible;

  const float seconds = options.Duration.value_or(visible ? m_Profile.OpenDuration : m_Profile.CloseDuration);
  const Ease ease = visible ? m_Profile.OpenEase : m_Profile.CloseEase;
  const float fromAlpha = _group->alpha, toAlpha = visible ? 1 : 0;
  const vec3 fromScale = _content ? _content->Scale() : vec3(1);
  const vec3 toScale = _restScale * (visible ? 1 : m_Profile.CloseScale);
  Tween sequence = Tween::Of(this);
  _sequence = sequence;
  sequence.Unscaled()
      .Wait(options.Delay)
      .Append(seconds, ease,
              [=, this](float t) {
                if (_group) _group->alpha = Lerp(fromAlpha, toAlpha, t);
                if (_content) _content->SetScale(Lerp(fromScale, toScale, t));
              })
      .Call([this, visible, done = options.OnComplete] { Finish(visible, done); });
}

void PopupTransition::Finish(bool visible, const Action<>& onComplete) {
  _sequence.reset();
  if (_content) _content->SetScale(_restScale);
  if (_group) {
    _group->interactable = visible;
    _group->blocksPointer = visible;
  }
  onComplete();
}
