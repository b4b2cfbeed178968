#include "game/cards/matches/emotes/EmoteDisplayManager.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/emotes/Emote.h"
#include "game/cards/matches/emotes/EmoteAI.h"
#include "game/cards/matches/emotes/EmoteEventManager.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/shared/core/audio/AudioManager.h"

REGISTER(EmoteButton)
REGISTER(EmoteDisplayManager)

namespace {

constexpr const char* autoClose = "close the panel";
constexpr float autoCloseDelay = 5;  // real seconds

}  // namespace

// --- One button

void EmoteButton::SetEmoteButton(const EmoteDB& emoteDB, int index) {
  const EmoteCosmetic* emote = emoteDB.GetEmote(index);
  if (!emote) return;
  emoteIndex = index;
  if (emoteStaticGraphic)
    Guard("EmoteButton", [&] { emoteStaticGraphic->picture = Texture::Load(emote->staticEmoteSprite); });
  if (button) button->onClick.Add(this, &EmoteButton::EmoteButtonClick);
}

void EmoteButton::EmoteButtonClick() {
  if (EmoteEventManager::Instance)
    EmoteEventManager::Instance->SendEmote(emoteIndex, true, GameController::IsMasterClient());
}

// --- The panel

void EmoteDisplayManager::OnStart() {
  if (!emoteDB) emoteDB = CosmeticResources::Emotes();
  if (!emoteDB) return SetEnabled(false);
  if (openEmotePanelButton) openEmotePanelButton->onClick.Add(this, &EmoteDisplayManager::OpenEmotePanel);
  if (EmoteEventManager::Instance) EmoteEventManager::Instance->OnEmote.Add(this, &EmoteDisplayManager::OnEmoteEvent);
}

// Disabling is final: the listeners added in OnStart() are not added again if the component is re-enabled.
void EmoteDisplayManager::OnDisable() {
  if (EmoteEventManager::Instance)
    EmoteEventManager::Instance->OnEmote.Remove(this, &EmoteDisplayManager::OnEmoteEvent);
  for (const Side* side : {&player, &opponent})
    for (const Ref<Emote>& emote : side->instances)
      if (emote) emote->OnEmoteFinishedPlaying.Remove(this, &EmoteDisplayManager::OnEmoteFinishedPlaying);
  if (openEmotePanelButton) openEmotePanelButton->onClick.Clear();
}

void EmoteDisplayManager::InitializeEmoteButtons(const std::vector<int>& availableEmotes) {
  if (!emoteDB) emoteDB = CosmeticResources::Emotes();
  if (!emoteDB || !emoteButtonPrefab) return;
  for (const int emote : availableEmotes) {
    if (emote < 0 || !emoteDB->HasEmote(emote)) continue;
    EmoteButton* button = Copy(emoteButtonPrefab.Get(), emoteButtonsContainer.Get());
    button->SetEmoteButton(*emoteDB, emote);
    button->object->SetActive(true);
  }
}

void EmoteDisplayManager::OpenEmotePanel() {
  ShowPart(emoteButtonsContainer, true);
  HideOpenEmotePanelButton();
  StopRoutine(autoClose);
  Run(AutoCloseEmotePanel(), autoClose);
}

Routine EmoteDisplayManager::AutoCloseEmotePanel() {
  co_await RealSeconds(autoCloseDelay);
  if (emoteButtonsContainer && emoteButtonsContainer->ActiveSelf()) CloseEmotePanel();
}

void EmoteDisplayManager::CloseEmotePanel() {
  ShowPart(emoteButtonsContainer, false);
  ShowOpenEmotePanelButton();
  StopRoutine(autoClose);
}

void EmoteDisplayManager::SetOpenEmotesInteractable(bool interactable) {
  if (openEmotePanelButton) openEmotePanelButton->interactable = interactable;
}

// --- What is shown

void EmoteDisplayManager::OnEmoteEvent(int emoteIndex, bool isPlayer, bool isMasterClient) {
  const EmoteCosmetic* emote = emoteDB->GetEmote(emoteIndex);
  if (!emote) return;
  const bool online = GameController::IsMultiplayerGame();
  const bool isOwn = isPlayer && (!online || isMasterClient == GameController::IsMasterClient());
  if (!isOwn) return DisplayEmote(*emote, opponent, opponentEmoteContainer);

  CloseEmotePanel();
  SetOpenEmotesInteractable(false);
  DisplayEmote(*emote, player, playerEmoteContainer);
  CardReport::Send("Tutorial Complete",
                   {.counter = "use_emote",
                    .type = std::to_string(player.current ? player.current->emoteId : -1),
                    .game_mode = GameController::Instance ? GameController::Instance->Event_Type() : ""});
  if (!online && EmoteAI::instance) EmoteAI::instance->OnPlayerEmote(emoteIndex);
}

void EmoteDisplayManager::DisplayEmote(const EmoteCosmetic& dbEmote, Side& side, const Ref<SceneObject>& container) {
  const auto known = std::find_if(side.instances.begin(), side.instances.end(),
                                  [&](const Ref<Emote>& emote) { return emote && emote->emoteId == dbEmote.emoteId; });
  Ref<Emote> emote = known == side.instances.end() ? nullptr : *known;
  if (!emote) {
    const SceneObject* original = Template::Load(dbEmote.emotePrefab);
    emote = original ? CopyObject(original, container.Get())->Get<Emote>() : nullptr;
    if (!emote) return;
    emote->emoteOverrideScale = emoteScale;
    emote->OnEmoteFinishedPlaying.Add(this, &EmoteDisplayManager::OnEmoteFinishedPlaying);
    side.instances.push_back(emote);
  }
  if (side.current) side.current->HideEmote();
  side.current = emote;
  emote->ShowEmote(false);
  // Each EmoteType has its sound in content/templates/audio_manager.json.
  AudioManager::PlaySFX("Emote_" + std::string(NameOf(emote->emoteType)));
}

void EmoteDisplayManager::OnEmoteFinishedPlaying(Emote* emote) {
  if (player.current == emote) {
    player.current = nullptr;
    SetOpenEmotesInteractable(true);
    ShowOpenEmotePanelButton();
  } else if (opponent.current == emote) {
    opponent.current = nullptr;
  }
}
