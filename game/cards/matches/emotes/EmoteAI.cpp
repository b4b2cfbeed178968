#include "game/cards/matches/emotes/EmoteAI.h"

#include "game/cards/matches/emotes/EmoteEventManager.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/shared/core/ExtensionMethods.h"

REGISTER(EmoteAI)

namespace {

constexpr size_t emotesPerOpponent = 4;
constexpr float minEmoteGap = 2.4f;                            // seconds between two emotes
constexpr float minAnswerDelay = 2.7f, maxAnswerDelay = 7.5f;  // seconds before an answer is queued
constexpr float certain = 1, noDelay = 0;                      // for QueueEmote()

// Tempers to draw from at random. Disabled is left out: with it, the opponent would never answer again.
constexpr EmotePlayerType tempers[] = {EmotePlayerType::Quiet, EmotePlayerType::Equal, EmotePlayerType::Spammy};

// Probability in percent that it answers an emote.
int AnswerChance(EmotePlayerType temper) {
  switch (temper) {
    case EmotePlayerType::Quiet:
      return 3;
    case EmotePlayerType::Equal:
      return 70;
    case EmotePlayerType::Spammy:
      return 100;
    case EmotePlayerType::Disabled:
      return 0;
  }
  return 0;
}

const Emote* OriginalOf(const EmoteCosmetic* cosmetic) {
  const SceneObject* original = cosmetic ? Template::Load(cosmetic->emotePrefab) : nullptr;
  return original ? original->Get<Emote>() : nullptr;
}

}  // namespace

void EmoteAI::OnStart() {
  if (instance && instance != this) {
    LogError("An instance of EmoteAI already exists!");
    return Destroy(object);
  }
  instance = this;
  InitEmoteAI();
}

void EmoteAI::InitEmoteAI() {
  const EmoteDB* emotes = CosmeticResources::Emotes();
  if (!instance || !emotes) return;
  AIEmotes.clear();
  aiEmoteTypes.clear();
  std::vector<const EmoteCosmetic*> known = emotes->GetAiUnlocked();
  StandardModule::ExtensionMethods::Shuffle(known);
  if (known.size() > emotesPerOpponent) known.resize(emotesPerOpponent);
  for (const EmoteCosmetic* cosmetic : known) {
    const Emote* emote = OriginalOf(cosmetic);
    if (!emote) continue;
    std::vector<int>& ofType = AIEmotes[emote->emoteType];
    if (ofType.empty()) aiEmoteTypes.push_back(emote->emoteType);
    ofType.push_back(cosmetic->emoteId);
  }
}

void EmoteAI::OnUpdate() {
  if (EmoteQueue.empty() || Time::fixedNow <= EmoteQueue.front().first) return;
  const int emote = EmoteQueue.front().second;
  EmoteQueue.pop_front();
  if (EmoteEventManager::Instance) EmoteEventManager::Instance->SendEmote(emote, false, true);
}

void EmoteAI::OnPlayerEmote(int emoteIndex) {
  using enum EmotePlayerType;
  if (PlayerType == Disabled) return;
  constexpr int secondAnswerChance = 30;  // percent
  const int roll = Random::Range(0, 100);
  if (roll < AnswerChance(PlayerType)) Run(AIEmoteAction(emoteIndex, Random::Range(minAnswerDelay, maxAnswerDelay)));
  if (roll < secondAnswerChance && PlayerType == Spammy) OnPlayerEmote(emoteIndex);  // as if sent once more
  const int temperChangeChance = PlayerType == Quiet ? 1 : 15;                       // percent
  if (roll < temperChangeChance) PlayerType = tempers[Random::Range(0, int(std::size(tempers)))];
}

// Answers with an emote of the same type, or with any other if the opponent has none.
Routine EmoteAI::AIEmoteAction(int emoteIndex, float waitTime) {
  co_await Seconds(waitTime);
  const EmoteDB* emotes = CosmeticResources::Emotes();
  if (!emotes || aiEmoteTypes.empty()) co_return;
  const Emote* emote = OriginalOf(emotes->GetEmote(emoteIndex));
  const bool hasSameType = emote && AIEmotes.contains(emote->emoteType);
  QueueEmote(hasSameType ? emote->emoteType : Random::OneOf(aiEmoteTypes), certain, noDelay);
}

Routine EmoteAI::GetMad(int madcount) {
  co_await Seconds(Random::Range(1.f, 2.f));
  for (int i = 0; i < madcount; ++i) {
    co_await Seconds(Random::Range(0.2f, 0.4f));
    QueueEmote(EmoteType::Mad, certain, noDelay);
  }
}

void EmoteAI::QueueEmote(EmoteType type, float odds, float waitTime) {
  if (AIEmotes.contains(type)) QueueEmote(AIEmotes[type], odds, waitTime);
}

void EmoteAI::QueueEmote(const std::vector<int>& emotes, float odds, float waitTime) {
  if (!emotes.empty()) QueueEmote(Random::OneOf(emotes), odds, waitTime);
}

void EmoteAI::QueueEmote(int emoteIndex, float odds, float waitTime) {
  const EmoteDB* emotes = CosmeticResources::Emotes();
  if (!emotes || !emotes->HasEmote(emoteIndex) || Random::Range(0.f, 1.f) > odds) return;
  const double after = EmoteQueue.empty() ? Time::fixedNow : EmoteQueue.back().first;
  EmoteQueue.emplace_back(after + double(waitTime + minEmoteGap), emoteIndex);
}
