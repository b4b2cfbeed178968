#pragma once

// The kinds of special events. A player can be in one of each kind at a time.
// Content holds their numbers (EVENT_KINDS in tools/cards/data/tables.py), so a new one comes last.
enum class EventID : int { NoEvent, Draft, Feature, Mirror, MergeBonus, MoveTowers, TrapMatch, BossBlitz, MultiDeck };
