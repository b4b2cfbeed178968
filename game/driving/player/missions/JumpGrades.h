#pragma once

// The grades of jumps: of the gate or floor 1, 2, … that a car reaches. The city has a sign for each.
inline constexpr const char* jumpGrades[] = {"E", "D", "C", "B", "B+", "A", "A+", "S", "S+"};
