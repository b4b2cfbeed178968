#include "game/cards/matches/streets/StreetMusic.h"

#include "game/shared/core/audio/AudioManager.h"

REGISTER(StreetMusic)

void StreetMusic::Play(int count) {
  audible = count;
  for (const Ref<SoundSource>& instrument : instruments)
    if (!instrument->Playing()) {
      instrument->volume = 0;
      instrument->Play();
    }
}

void StreetMusic::Stop() { audible = 0; }

void StreetMusic::OnUpdate() {
  const AudioManager* settings = AudioManager::instance.Get();
  const float fullVolume = settings ? loudness * settings->MusicVolume() : loudness;
  for (size_t i = 0; i < instruments.size(); ++i) {
    SoundSource& instrument = *instruments[i];
    const float step = fullVolume * Time::unscaledDelta / comesIn;
    const float target = int(i) < audible ? fullVolume : 0;
    instrument.volume = std::clamp(target, instrument.volume - step, instrument.volume + step);
    instrument.mute = settings && settings->MuteMusic();
  }
}
