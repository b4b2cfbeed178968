#include "game/cards/menus/MenuWidgets.h"

#include "engine/base/Format.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Layout.h"
#include "game/cards/guides/HighlightOverlay.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/Purchaser.h"

REGISTER(HideableAnimatedText)
REGISTER(RandomCardIcon)
REGISTER(RectTransformMatcher)
REGISTER(QuietForNewcomers)
REGISTER(Ticker)
REGISTER(ShopCardLocked)
REGISTER(IAPRestorePurchaseButton)

// --- HideableAnimatedText

void HideableAnimatedText::ShowText() {
  object->SetActive(true);
  target = 1;
  if (canvasGroup && canvasGroup->object->Active()) canvasGroup->alpha = 0;
  Fade();
}

void HideableAnimatedText::HideText() {
  target = 0;
  Fade();
}

void HideableAnimatedText::Fade() {
  constexpr float popDuration = 0.1f, fadeDuration = 0.13f;  // seconds
  constexpr float popScale = 1.2f;
  if (!canvasGroup) return;
  fading.Kill();
  if (!canvasGroup->object->Active()) {
    canvasGroup->alpha = target;
    return;
  }
  fading = Tween::Of(this);
  const float from = canvasGroup->alpha, to = target;
  fading.Append(fadeDuration, Ease::Linear, [=, this](float t) { canvasGroup->alpha = Lerp(from, to, t); });
  if (popOnAnimate && textMeshText)
    fading.Join(popDuration, Ease::InOutBack,
                [=, this](float t) { textMeshText->transform->SetScale(vec3(Lerp(popScale, 1.f, t))); });
}

// --- QuietForNewcomers

void QuietForNewcomers::OnLateUpdate() {
  const StandardUIController* menu = StandardUIController::IfAvailable();
  const auto* highlight =
      menu && menu->highlightOverlay ? menu->highlightOverlay->Get<StandardUI::HighlightOverlay>() : nullptr;
  const bool loaded = UserData::FinishedLoading();
  hadAlert = hadAlert || (loaded && alert && alert->Active());
  const bool wanted = hadAlert || (highlight && highlight->Target().Part() == Rect::Of(object));
  const bool shouldHide = !wanted && loaded && UserData::Instance->MatchCount() < matches;
  if (!shouldHide && !hidden) return;  // leave the alpha to other components
  hidden = shouldHide;
  Group& group = *object->GetOrAdd<Group>();
  group.alpha = shouldHide ? 0 : 1;
  group.interactable = !shouldHide;
  group.blocksPointer = !shouldHide;
  object->GetOrAdd<LayoutHint>()->ignore = shouldHide;
}

// --- RandomCardIcon

void RandomCardIcon::SetCardRarity(const std::string& rarity) {
  static_assert(std::size(cardRarities) == 4, "a further rarity needs its back here");
  const std::string name = LowerCase(rarity);
  ShowPart(commonCard, name == "common");
  ShowPart(rareCard, name == "rare");
  ShowPart(epicCard, name == "epic");
  ShowPart(legendaryCard, name == "legendary");
  isSet = true;
}

// --- RectTransformMatcher

void RectTransformMatcher::Measure() {
  if (targetRect) targetSize = targetRect->Extent();
}

void RectTransformMatcher::OnUpdate() {
  if (!targetRect || !baseRect || !baseParentRect || glm::distance(baseRect->Extent(), targetSize) < 1e-5f) return;
  baseRect->SetPivot(targetRect->Pivot());
  baseRect->SetSize(targetSize);
  baseRect->SetScale(targetRect->Scale());
  baseRect->SetPosition(vec3(vec2(baseParentRect->FromWorld(targetRect->WorldPosition())), 0));
}

// --- Ticker

void Ticker::OnStart() {
  if (window) window->SetScale(vec3(1));
}

void Ticker::Show(const std::string& msg, float duration, bool alreadyLocalized) {
  if (message && alreadyLocalized) message->ShowAsIs(msg);
  if (message && !alreadyLocalized) message->ShowTag(msg, msg);
  object->SetActive(true);
  hiding.Stop();
  hiding = Later(duration, &Ticker::Hide);
}

void Ticker::Hide() { object->SetActive(false); }

// --- ShopCardLocked

void ShopCardLocked::Init(int arena) {
  unlockArena = arena;
  SetText(unlocksAtText, SayTagged("txtUnlocksAtArena", "Unlocks at Arena {0}", arena));
}

void ShopCardLocked::OnShopCardClick() {
  if (unlockArena > 0) ToastInMenu(SayTagged("txtSlotUnlocksAt", "This slot unlocks at Arena {0}!", unlockArena));
}

// --- IAPRestorePurchaseButton

void IAPRestorePurchaseButton::RestorePurchase() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus) return;
  const Action<> ask(this, [this] {
    if (Purchaser::instance) Purchaser::instance->RestorePurchases({this, &IAPRestorePurchaseButton::ShowResult});
  });
  menus->ShowGenericPopup({.title = SayTagged("txtMessage", "Message"),
                           .message = SayTagged("txtRestorePurchasedItem", "Restore purchased item."),
                           .ok = SayTagged("txtOk", "Ok"),
                           .cancel = SayTagged("txtCancel", "Cancel"),
                           .onOk = ask,
                           .alreadyLocalized = true});
}

void IAPRestorePurchaseButton::ShowResult(bool restored) {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus) return;
  menus->ShowGenericPopup(
      {.title = SayTagged("txtMessage", "Message"),
       .message = restored ? SayTagged("txtPurchasesRestored", "Purchases restored.")
                           : SayTagged("txtPurchaseRestoreFail", "Purchases cannot be restored. \n Try again later."),
       .ok = SayTagged("txtOk", "Ok"),
       .alreadyLocalized = true});
}
