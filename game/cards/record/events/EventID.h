#pragma once

// Types of special events. A player can take part in one of each type at a time. Content contains the numbers
// (EVENT_KINDS in tools/cards/data/tables.py), so a new type comes last.
enum class EventID : int { NoEvent, Draft, Feature, Mirror, MergeBonus, MoveTowers, TrapMatch, BossBlitz, MultiDeck };
