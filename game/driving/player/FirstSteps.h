#pragma once

// How far a new player is: the values of PlayerInfo::PlayerTutorialLevel. Each is also the place of its mission and of
// its guide. Players' records hold them: after a change of these numbers, a player would find himself at another step.
namespace FirstSteps {

constexpr int FirstDrive = 0;  // in a borrowed car
constexpr int FirstFare = 1;   // after he has bought his first car
constexpr int FirstStar = 2;   // a race; who loses it puts a star into the engine first
constexpr int Revenge = 3;
constexpr int Boss = 4;
constexpr int Done = 5;

}  // namespace FirstSteps
