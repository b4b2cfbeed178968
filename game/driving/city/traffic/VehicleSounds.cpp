// The engine sound of a traffic car, and its horn.
#include "game/driving/city/traffic/TrafficSystemVehicle.h"

void TrafficSystemVehicle::PlaySoundEngine() {
  if (!m_audioSource || !m_audioClipEngine) return;
  m_audioSource->clip = m_audioClipEngine;
  m_audioSource->loop = true;
  m_audioSource->Play();
}

void TrafficSystemVehicle::SetEngineAudible(bool on) {
  if (!m_audioSource || m_playHornOnCrashProcessing) return;
  const bool isEnginePlaying = m_audioSource->Playing() && m_audioSource->clip == m_audioClipEngine;
  if (on && !isEnginePlaying) PlaySoundEngine();
  if (!on && isEnginePlaying) m_audioSource->Stop();
  m_audioSource->pitch = 0.6f + 0.06f * m_velocity;
}

Routine TrafficSystemVehicle::InitPlaySoundEngine() {
  while (!m_audioSource) co_await NextFrame();
  co_await Seconds(0.5f);
  PlaySoundEngine();
}

void TrafficSystemVehicle::PlaySoundHorn() {
  if (m_playHornOnCrashProcessing) return;
  m_playHornOnCrashProcessing = true;
  Run(PlaySoundHornProcess());
}

Routine TrafficSystemVehicle::PlaySoundHornProcess() {
  // Resets the flag even if the car is deactivated while the horn sounds.
  const Finally done([this] { m_playHornOnCrashProcessing = false; });
  if (!m_audioSource || !m_audioClipHorn) co_return;
  m_audioSource->clip = m_audioClipHorn;
  m_audioSource->loop = false;
  m_audioSource->pitch = 1;
  m_audioSource->Play();
  while (m_audioSource && m_audioSource->Playing()) co_await NextFrame();
  PlaySoundEngine();
}
