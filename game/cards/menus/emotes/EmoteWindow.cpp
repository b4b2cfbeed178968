#include "game/cards/menus/emotes/EmoteWindow.h"

#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"

REGISTER(EmoteWindow)

namespace {

constexpr float wiggleAngle = 4;  // degrees; the slots wiggle while the player has to choose one
constexpr float wigglesPerSecond = 3;
constexpr int noEmote = -1;

}  // namespace

void EmoteWindow::OnStart() {
  if (!CosmeticResources::EmotesFound()) return;
  SetCurrentEmotes();
  PopulateContainer();
}

void EmoteWindow::OnEnable() {
  Subscribe(UserData::OnEmoteChange, &EmoteWindow::SetCurrentEmotes);
  if (scrollRect) scrollRect->SetScrollFraction({0, 1});
}

// emote_collection.json has one slot for each entry of DEFAULT_CURRENT_EMOTES. Emotes without a slot aren't shown.
void EmoteWindow::SetCurrentEmotes() {
  constexpr bool showLocked = false, showIsCurrent = false;
  if (!UserData::FinishedLoading()) return;
  const std::vector<int>& current = UserData::Instance->CurrentEmotes();
  for (size_t i = 0; i < std::min(current.size(), currentEmotePrefabs.size()); ++i) {
    if (!currentEmotePrefabs[i]) continue;
    const EmoteCosmetic* emote = current[i] < 0 ? nullptr : CosmeticResources::GetEmote(current[i]);
    currentEmotePrefabs[i]->Init(emote, scrollRect.Get(), showLocked, showIsCurrent,
                                 [this, i] { OnCurrentEmoteClick(int(i)); });
  }
}

// Emotes that the player has come first.
void EmoteWindow::PopulateContainer() {
  const EmoteDB* all = CosmeticResources::Emotes();
  if (!all || !menuEmotePrefab || !emotesGridContainer) return;
  std::vector<const EmoteCosmetic*> shown;
  for (const EmoteCosmetic& emote : all->emoteCosmetics)
    if (!emote.hidden) shown.push_back(&emote);
  std::ranges::stable_sort(shown, {}, [](const EmoteCosmetic* emote) {
    return std::pair(!CosmeticResources::EmoteIsUnlocked(*emote), emote->emoteId);
  });
  ShowRows(tiles, shown, menuEmotePrefab.Get(), emotesGridContainer.Get(),
           [this](MenuEmotePrefab& tile, const EmoteCosmetic* emote) {
             Action<> choose;
             if (CosmeticResources::EmoteIsUnlocked(*emote)) choose = {this, [this, emote] { SwapEmote(emote); }};
             tile.Init(emote, scrollRect.Get(), true, true, choose);
           });
}

void EmoteWindow::SwapEmote(const EmoteCosmetic* emote) {
  if (CosmeticResources::EmoteIsCurrent(*emote))
    return ToastInMenuNow(SayTagged("txtEmoteAlreadySelected", "Emote already selected"));
  swappingEmote = emote;
  ShowPart(swapEmoteContainer, true);
  if (swapEmote) swapEmote->Init(emote);
  for (const Ref<MenuEmotePrefab>& slot : currentEmotePrefabs)
    if (slot) slot->CancelEmoteAnimation();
}

void EmoteWindow::OnCurrentEmoteClick(int arrayIndex) {
  if (arrayIndex < 0 || arrayIndex >= int(currentEmotePrefabs.size()) || !currentEmotePrefabs[arrayIndex]) return;
  MenuEmotePrefab& slot = *currentEmotePrefabs[arrayIndex];
  if (!Swapping()) return slot.ShowEmoteAnimation();
  const int chosen = swappingEmote->emoteId;
  const int replaced = slot.emote ? slot.emote->emoteId : noEmote;
  swappingEmote = nullptr;
  ShowPart(swapEmoteContainer, false);
  RotateSlots(0);
  if (UserData::FinishedLoading() && UserData::Instance->SwapCurrentEmote(replaced, chosen))
    CosmeticResources::PlayerStatEmoteSwap(chosen, replaced);
}

void EmoteWindow::OnUpdate() {
  if (Swapping()) RotateSlots(wiggleAngle * std::sin(Time::now * wigglesPerSecond * 2 * glm::pi<float>()));
}

void EmoteWindow::RotateSlots(float degrees) {
  for (const Ref<MenuEmotePrefab>& slot : currentEmotePrefabs)
    if (slot) slot->transform->SetAngles({0, 0, degrees});
}
