#include "game/cards/menus/home/QuietForNewcomers.h"

#include "engine/interface/Canvas.h"
#include "engine/interface/Layout.h"
#include "game/cards/guides/HighlightOverlay.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/player/UserData.h"

REGISTER(QuietForNewcomers)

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
