#include "game/cards/menus/MenuEmotePrefab.h"

#include "game/cards/matches/emotes/Emote.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(MenuEmotePrefab)

namespace {

constexpr float fadeTime = 0.1f;          // seconds
constexpr float stillVisibleTime = 0.3f;  // seconds in which the emote and its still picture overlap: at start and end
constexpr float loopPause = 2;            // seconds

}  // namespace

void MenuEmotePrefab::OnEnable() {
  Subscribe(UserData::OnEmoteChange, &MenuEmotePrefab::SetEmoteImage);
  if (staticEmoteImage) staticEmoteImage->colour.value.a = 1;
}

void MenuEmotePrefab::Init(int emoteId, ScrollView* scrollRect, bool locked, bool isCurrent, Action<> callback) {
  if (const EmoteCosmetic* known = CosmeticResources::GetEmote(emoteId))
    Init(known, scrollRect, locked, isCurrent, std::move(callback));
}

void MenuEmotePrefab::Init(const EmoteCosmetic* newEmote, ScrollView* scrollRect, bool locked, bool isCurrent,
                           Action<> callback) {
  emote = newEmote;
  showLocked = locked;
  showIsCurrent = isCurrent;
  okButtonCallback = std::move(callback);
  if (scrollRect && button) button->SetScrollRect(scrollRect);
  SetEmoteImage();
}

void MenuEmotePrefab::SetEmoteImage() {
  if (!staticEmoteImage) return;
  const auto picture = emote ? AssetManager::GetSprite(emote->staticEmoteSprite) : nullptr;
  staticEmoteImage->picture = picture ? picture : emptyEmoteSprite;
  staticEmoteImage->SetEnabled(staticEmoteImage->picture != nullptr);
  staticEmoteImage->SetRenderGrayscale(picture && showLocked && !CosmeticResources::EmoteIsUnlocked(*emote));
  ShowPart(checkmark, picture && showIsCurrent && CosmeticResources::EmoteIsCurrent(*emote));
  ShowPart(legendaryBorderContainer, picture && emote->isLegendary);
}

void MenuEmotePrefab::OnClick() {
  if (okButtonCallback) return okButtonCallback();
  if (emote && emote->unlockCondition && !CosmeticResources::EmoteIsUnlocked(*emote))
    ToastInMenuNow(emote->unlockCondition->GetUnlockInfoString());
  ShowEmoteAnimation();
}

void MenuEmotePrefab::ShowEmoteAnimation() {
  if (!emote) return ToastInMenuNow(SayTagged("txtEmoteSlotEmpty", "Emote slot empty!"));
  if (emoteInstance && loadedEmote == emote) {
    emoteInstance->HideEmote();  // it may still be playing
  } else {
    if (emoteInstance) Destroy(emoteInstance->object);
    SceneObject* made = emoteAnimationContainer && !emote->emotePrefab.empty()
                            ? CopyObject(Template::Load(emote->emotePrefab), emoteAnimationContainer.Get())
                            : nullptr;
    emoteInstance = made ? made->GetInChildren<Emote>(Inactive::Include) : nullptr;
    loadedEmote = emote;
    if (emoteInstance) emoteInstance->OnEmoteFinishedPlaying.Add(this, &MenuEmotePrefab::EmoteFinishedPlaying);
  }
  if (!emoteInstance) return;
  emoteSequence.Kill();
  emoteSequence = Tween::Of(this);
  FadeStill(0);
  emoteSequence.Wait(std::max(emoteInstance->emoteAnimLength - stillVisibleTime, 0.f));
  FadeStill(1);
  emoteInstance->ShowEmote(showLocked && !CosmeticResources::EmoteIsUnlocked(*emote));
}

void MenuEmotePrefab::FadeStill(float to) {
  emoteSequence.Append(fadeTime, Ease::Linear, [this, to](float t) {
    if (staticEmoteImage) staticEmoteImage->colour.value.a = to > 0 ? t : 1 - t;
  });
}

void MenuEmotePrefab::EmoteFinishedPlaying() {
  if (!emoteInstance) return;
  emoteSequence.Kill();
  if (staticEmoteImage) staticEmoteImage->colour.value.a = 1;
  if (!loopAnimation) return;
  emoteSequence = Tween::Of(this);
  emoteSequence.Wait(loopPause).Call([this] { ShowEmoteAnimation(); });
}

void MenuEmotePrefab::CancelEmoteAnimation() {
  if (!emoteInstance) return;
  emoteInstance->HideEmote();
  EmoteFinishedPlaying();
}
