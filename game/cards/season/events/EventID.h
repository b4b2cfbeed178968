#pragma once

// The kinds of special events. A player can be in one of each kind at a time.
enum class EventID : int { NoEvent, Draft, Feature, Mirror, MergeBonus, MoveTowers, TrapMatch, BossBlitz, MultiDeck };
