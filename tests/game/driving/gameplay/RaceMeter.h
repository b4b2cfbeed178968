#pragma once
#include "game/driving/gameplay/PaceDriver.h"
#include "game/driving/missions/rivals/VKX_AIRacingEnhancements.h"
#include "tests/game/driving/gameplay/MissionPlayer.h"
#include "tests/game/driving/missions/Catalogue.h"

// A player who drives races at a fraction of what the tyres allow.
struct RaceMeter : MissionPlayer {
  static constexpr float inSight = 60;  // metres
  // Seconds after the start. From then on the boss and the player are by themselves.
  static constexpr float duelFrom = 25;

  // The result of one race.
  struct Outcome {
    float seconds = 0;           // until the player finished; 0 = never
    float ahead = 0;             // seconds ahead of the best rival; negative = behind it
    float spread = 0;            // seconds from the first to the last rival
    float company = 0;           // fraction of the race with a rival in sight
    float stood = 0;             // longest time that a rival stood still, in seconds
    float hidden = 0;            // seconds with another rival between the player and the boss, after `duelFrom`
    int place = 0, changes = 0;  // the player's final place, and how often it changed
    float mistakes = 0;          // per rival in three minutes
    float fastest = 0;           // km/h of the best rival at the finish line
  };

  // Returns the races of a zone, counted from 0, that have rivals.
  static std::vector<SharedMission> Races(int zone) {
    std::vector<SharedMission> races = MissionsOf(zone);
    std::erase_if(races, [](const SharedMission& mission) {
      return mission->mType != MissionType::Race || mission->npcCarIds.empty();
    });
    return races;
  }

  Outcome Measure(const SharedMission& mission, uint32_t seed, float pace, float late = 0) {
    Random::Seed(seed);
    Begin(mission);
    OpenZones();
    GoalLine::raceFinishProcessing = true;  // so that no finish ends the race
    VKX_CarControllerV3& me = *Player();
    PaceDriver driver(me, PaceDriver::Course(*track, me), pace);
    const double started = Time::now;
    const size_t rivals = track->carAIControllers.size();
    std::vector<float> finishTimes(rivals), stoppedFor(rivals);
    Outcome outcome;
    float seen = 0, before = 0;
    int place = 0;
    const auto now = [&] { return float(Time::now - started); };
    const auto rivalsFinished = [&] {
      return std::all_of(finishTimes.begin(), finishTimes.end(), [](float seconds) { return seconds > 0; });
    };
    constexpr float longest = 400;       // seconds for a race
    constexpr float forStragglers = 20;  // seconds that the rivals have left after the player has finished
    while (now() < longest && !(outcome.seconds > 0 && (rivalsFinished() || now() > outcome.seconds + forStragglers))) {
      if (now() >= late) driver.Drive(Time::fixedStep).Press(me);
      game->gameTime = 60;  // seconds left, so that time never runs out
      app.Step();

      float nearest = 1000;
      for (size_t i = 0; i < rivals; ++i) {
        VKX_AICarController& rival = *track->carAIControllers[i];
        nearest = std::min(nearest, glm::distance(rival.transform->WorldPosition(), me.transform->WorldPosition()));
        if (finishTimes[i] > 0) continue;
        stoppedFor[i] = rival.carController->speed < 5 ? stoppedFor[i] + Time::fixedStep : 0;
        outcome.stood = std::max(outcome.stood, stoppedFor[i]);
        if (!track->HasAICompletedRace(&rival)) continue;
        finishTimes[i] = now();
        outcome.mistakes += float(rival.mistakes) * 180 / finishTimes[i] / float(rivals);
        if (track->FinishedCount() > 1) continue;
        outcome.fastest = rival.carController->speed;
      }
      if (outcome.seconds > 0) continue;
      seen += nearest < inSight ? Time::fixedStep : 0;
      const auto* layer = track->carAIControllers[0]->Get<VKX_AIRacingEnhancements>();
      if (layer->playerRacePosition != std::exchange(place, layer->playerRacePosition)) ++outcome.changes;
      if (layer->isBoss && now() > duelFrom && std::abs(layer->currentRacePosition - place) > 1)
        outcome.hidden += Time::fixedStep;
      const vec3 fromLine = track->goalPoint->FromWorld(me.transform->WorldPosition());
      const bool crossesLine = before < 0 && fromLine.z >= 0 && glm::length(fromLine) < 25;
      before = fromLine.z;
      if (track->requiredLaps > 1 ? track->playerCurrentLap < track->requiredLaps : !crossesLine) continue;
      outcome.seconds = now();
      outcome.company = seen / now();
      outcome.place = 1 + track->FinishedCount();
    }
    float first = now(), last = 0;
    for (float& seconds : finishTimes) {
      if (seconds == 0) seconds = now();
      first = std::min(first, seconds);
      last = std::max(last, seconds);
    }
    outcome.ahead = first - outcome.seconds;
    outcome.spread = last - first;
    GoalLine::raceFinishProcessing = false;
    game->ChangeState(GameState::GAME_END);
    app.Step();
    return outcome;
  }
};
