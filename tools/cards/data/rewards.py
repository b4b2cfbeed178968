"""A reward as the game reads it. A row of the tables says kind, amount and which, by name."""
import re

from files import check, rule
from tables import AVATARS, CARDS, CHESTS, EMOTES, RARITIES

# The game's own names of the chests: the place in the list is the number.
CHEST_TYPES = re.findall(r"^ *(\w+),",
    rule("record/chests/ChestInfo.h", r"enum class ChestType \{(.*?)TutorialLightningChestFirst"), re.M)

KNOWN = {  # what can be given: its name in the tables and its id in the game
    "Avatar": {row[1]: str(row[0]) for row in AVATARS},
    "Emote": {row[1]: str(row[0]) for row in EMOTES},
    "Chest": {name: name for number, name in enumerate(CHEST_TYPES) if number in CHESTS},
    "Card": {rarity: rarity for rarity in RARITIES.values()} |
            {row[1]: str(row[0]) for rows in CARDS.values() for row in rows},
    **dict.fromkeys(("Coins", "Gems", "Gold", "Gem", "EventTicket"), {"": ""}),
}
given = set()  # kind and name of every avatar and emote that some reward brings


def reward(number, kind, amount, which="", **more):
    check(which in KNOWN.get(kind, ()) and amount > 0, f"no such reward: {kind} {amount} {which}")
    given.add((kind, which))
    return {**more, "rewardType": kind, "amount": amount, "rewardId": KNOWN.get(kind, {}).get(which, ""),
        "rewardArena": 0, "uniqueID": number}


def check_given(kind, rows):
    """Each avatar or emote that is promised as a reward is given by one, and the reverse."""
    for number, name, how, *_ in rows:
        check((how in ("TrophyRoad", "BattlePass", "SpecialEvent")) == ((kind, name) in given),
            f"{kind} {name} ({how}) is promised but not given, or the reverse")
