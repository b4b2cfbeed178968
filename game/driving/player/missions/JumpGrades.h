#pragma once

// The grades of jumps that reach gate or floor 1, 2 and so on. The city has a sign for each.
inline constexpr const char* jumpGrades[] = {"E", "D", "C", "B", "B+", "A", "A+", "S", "S+"};
