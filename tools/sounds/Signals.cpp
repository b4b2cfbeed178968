#include "tools/sounds/Sounds.h"

using namespace engine;

namespace {

struct Note {
  float at;         // start, in seconds
  float frequency;  // Hz, of the lowest tone
  float life;       // seconds until it has faded to a third
  float volume;     // relative to the other notes; all signals are equally loud
};

// A glockenspiel: each note has two overtones that fade sooner.
Track Bells(float seconds, std::initializer_list<Note> notes) {
  Track track(seconds);
  for (const Note& n : notes)
    track.Add(n.at, seconds - n.at, [&](float t) {
      return n.volume * Clamp01(t * 400) * Clamp01((seconds - n.at - t) * 40) *
             (Tone(n.frequency, t) * Fade(t, n.life) + 0.35f * Tone(n.frequency * 2.76f, t) * Fade(t, n.life * 0.3f) +
              0.15f * Tone(n.frequency * 5.4f, t) * Fade(t, n.life * 0.12f));
    });
  track.Normalise(0.6f);
  return track;
}

// A lid that springs open: a thump and a puff of air.
Track Lid() {
  Track track(0.4f);
  Noise noise;
  track.Add(0.02f, 0.3f, [&](float t) { return noise() * Clamp01(t * 60) * Fade(t, 0.06f); });
  track.BandPass(1800, 0.8f);
  track.Add(0, 0.35f, [](float t) { return 1.6f * Tone(150 - 260 * t, t) * Clamp01(t * 600) * Fade(t, 0.07f); });
  track.Normalise(0.7f);
  return track;
}

// Ice cubes that knock against each other, slower and slower.
Track Ice() {
  constexpr int knocks = 14;
  Track track(0.8f);
  Noise noise;
  for (int i = 0; i < knocks; ++i) {
    const float at = 0.55f * float(i * i) / (knocks * knocks), pitch = 3300 + 1300 * noise();
    track.Add(at, 0.08f, [&](float t) {
      return (1 - at) * Clamp01(t * 2000) * Fade(t, 0.014f) * (Tone(pitch, t) + 0.5f * Tone(pitch * 1.71f, t));
    });
  }
  track.Normalise(0.45f);
  return track;
}

}  // namespace

void MakeSignals(const Save& save) {
  const auto bells = [&](const char* name, float seconds, std::initializer_list<Note> notes) {
    save(name, Bells(seconds, notes).Take());
  };
  bells("buttons/basic", 0.12f, {{0, 880, 0.025f, 1}, {0.012f, 1320, 0.02f, 0.5f}});
  bells("buttons/buy", 0.5f,
        {{0, 1319, 0.05f, 1}, {0.05f, 1760, 0.06f, 0.9f}, {0.10f, 2637, 0.14f, 0.9f}, {0, 220, 0.04f, 0.8f}});
  bells("buttons/cancel", 0.2f, {{0, 587, 0.035f, 1}, {0.06f, 440, 0.04f, 0.9f}});
  bells("buttons/forward", 0.2f, {{0, 659, 0.03f, 0.8f}, {0.05f, 988, 0.05f, 1}});
  bells("buttons/backward", 0.2f, {{0, 988, 0.03f, 0.8f}, {0.05f, 659, 0.05f, 1}});
  bells("buttons/receive_currency", 0.7f,
        {{0, 1976, 0.05f, 0.8f},
         {0.05f, 2349, 0.05f, 0.8f},
         {0.10f, 2093, 0.05f, 0.8f},
         {0.16f, 2637, 0.06f, 0.9f},
         {0.24f, 3136, 0.16f, 1}});
  bells("buttons/receive_chest", 1.2f,
        {{0, 196, 0.10f, 1},
         {0.12f, 784, 0.15f, 0.9f},
         {0.20f, 988, 0.18f, 0.9f},
         {0.28f, 1175, 0.22f, 0.9f},
         {0.36f, 1568, 0.35f, 1}});
  bells("buttons/pick_up", 0.3f, {{0, 784, 0.03f, 0.8f}, {0.035f, 1047, 0.03f, 0.9f}, {0.07f, 1568, 0.08f, 1}});
  bells("buttons/select_car", 0.35f, {{0, 98, 0.05f, 1.2f}, {0.01f, 392, 0.05f, 0.8f}, {0.07f, 587, 0.09f, 0.8f}});
  bells("buttons/select_skin", 0.4f,
        {{0, 1175, 0.04f, 0.8f}, {0.04f, 1480, 0.04f, 0.8f}, {0.08f, 1760, 0.05f, 0.8f}, {0.12f, 2349, 0.10f, 0.9f}});
  bells("buttons/select_mission", 0.45f, {{0, 523, 0.06f, 1}, {0.08f, 784, 0.14f, 1}});
  save("chests/lid", Lid().Take());
  save("chests/ice", Ice().Take());
  bells("chests/waits", 1.3f,
        {{0, 392, 0.14f, 0.6f}, {0.16f, 523, 0.14f, 0.7f}, {0.32f, 659, 0.16f, 0.8f}, {0.48f, 988, 0.5f, 0.6f}});
  bells("chests/coins", 0.6f,
        {{0, 1976, 0.06f, 0.8f}, {0.05f, 2349, 0.05f, 0.8f}, {0.11f, 1976, 0.05f, 0.7f}, {0.17f, 2637, 0.16f, 1}});
  bells("chests/card", 0.5f, {{0, 330, 0.06f, 1}, {0.02f, 659, 0.10f, 0.8f}, {0.09f, 784, 0.16f, 0.8f}});
  bells("chests/card_grows", 0.8f,
        {{0, 330, 0.06f, 1}, {0.03f, 659, 0.1f, 0.8f}, {0.12f, 880, 0.12f, 0.9f}, {0.21f, 1175, 0.3f, 1}});
  bells("chests/card_new", 1.5f,
        {{0, 262, 0.12f, 1},
         {0.05f, 784, 0.2f, 0.9f},
         {0.14f, 1047, 0.22f, 0.9f},
         {0.23f, 1319, 0.25f, 0.9f},
         {0.34f, 1568, 0.5f, 1},
         {0.34f, 2093, 0.5f, 0.5f}});
  bells("count", 0.35f, {{0, 523, 0.12f, 1}});
  bells("go", 0.9f, {{0, 1047, 0.35f, 1}, {0, 784, 0.3f, 0.5f}});
  bells("checkpoint", 0.5f, {{0, 784, 0.12f, 1}, {0.07f, 1175, 0.18f, 1}});
  bells("coins", 0.7f, {{0, 1568, 0.08f, 1}, {0.06f, 1976, 0.10f, 0.9f}, {0.12f, 2349, 0.2f, 0.8f}});
  bells("reward", 1.4f, {{0, 523, 0.3f, 1}, {0.1f, 659, 0.3f, 1}, {0.2f, 784, 0.3f, 1}, {0.32f, 1047, 0.6f, 1}});
  bells("lost", 1.2f, {{0, 392, 0.3f, 1}, {0.16f, 330, 0.3f, 1}, {0.34f, 262, 0.5f, 1}});
  bells("wrong_way", 0.9f, {{0, 440, 0.08f, 1}, {0.16f, 330, 0.1f, 1}, {0.4f, 440, 0.08f, 1}, {0.56f, 330, 0.14f, 1}});
  bells("counting", 0.16f, {{0, 2349, 0.02f, 0.7f}, {0.08f, 2637, 0.02f, 0.7f}});
  bells("denied", 0.35f, {{0, 220, 0.06f, 1}, {0.11f, 196, 0.09f, 1}});
  bells("emotes/happy", 0.6f, {{0, 1047, 0.06f, 0.9f}, {0.09f, 1319, 0.06f, 0.9f}, {0.18f, 1568, 0.14f, 1}});
  bells("emotes/gg", 0.8f, {{0, 784, 0.12f, 0.9f}, {0.1f, 1175, 0.2f, 0.9f}, {0.1f, 1568, 0.2f, 0.5f}});
  bells("emotes/taunt", 0.6f,
        {{0, 988, 0.05f, 1}, {0.12f, 784, 0.05f, 1}, {0.24f, 988, 0.05f, 1}, {0.36f, 784, 0.08f, 1}});
  bells("emotes/sad", 0.9f, {{0, 587, 0.15f, 0.9f}, {0.2f, 494, 0.15f, 0.9f}, {0.4f, 392, 0.25f, 1}});
  bells("emotes/mad", 0.5f,
        {{0, 147, 0.05f, 1}, {0.08f, 156, 0.05f, 1}, {0.16f, 147, 0.05f, 1}, {0.24f, 139, 0.1f, 1}});
  bells("emotes/shock", 0.6f, {{0, 523, 0.03f, 0.8f}, {0.04f, 1047, 0.04f, 0.9f}, {0.08f, 2093, 0.18f, 1}});
  bells("emotes/thinking", 0.7f, {{0, 659, 0.1f, 0.8f}, {0.2f, 880, 0.2f, 0.8f}});
  bells("message", 0.6f, {{0, 988, 0.15f, 0.8f}, {0.09f, 1319, 0.25f, 0.8f}});
}
