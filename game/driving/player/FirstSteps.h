#pragma once

// The steps of the tutorial: the values of PlayerInfo::PlayerTutorialLevel(). Each is also the index of its guide and,
// except for Boss, of its mission. Save data contains these numbers, so changing them would move players to another
// step.
namespace FirstSteps {

constexpr int FirstDrive = 0;  // in a borrowed car
constexpr int FirstFare = 1;   // a taxi ride, after the player has bought their first car
constexpr int FirstStar = 2;   // a race; a player who loses it buys the first star for the engine
constexpr int Revenge = 3;     // a rematch, with the better engine
constexpr int Boss = 4;
constexpr int Done = 5;

}  // namespace FirstSteps
