"""Converts rewards to the game's format. The tables specify kind, amount and which, by name."""
from files import check
from tables import AVATARS, CARDS, CHESTS, EMOTES, RARITIES

KNOWN = {  # possible rewards: name in the tables → id in the game
    "Avatar": {row[1]: str(row[0]) for row in AVATARS},
    "Emote": {row[1]: str(row[0]) for row in EMOTES},
    "Chest": {kind: kind for kind in CHESTS},
    "Card": {rarity: rarity for rarity in RARITIES.values()} |
            {row[1]: str(row[0]) for rows in CARDS.values() for row in rows},
    **dict.fromkeys(("Coins", "Gems", "Gold", "Gem", "EventTicket"), {"": ""}),
}
given = set()  # kind and name of each avatar and emote that is given as a reward


def reward(number, kind, amount, which="", **more):
    check(which in KNOWN.get(kind, ()) and amount > 0, f"no such reward: {kind} {amount} {which}")
    given.add((kind, which))
    return {**more, "rewardType": kind, "amount": amount, "rewardId": KNOWN.get(kind, {}).get(which, ""),
        "rewardArena": 0, "uniqueID": number}


def check_given(kind, rows):
    """Checks that rewards include exactly the avatars and emotes that are listed as rewards."""
    for number, name, how, *_ in rows:
        check((how in ("TrophyRoad", "BattlePass", "SpecialEvent")) == ((kind, name) in given),
            f"{kind} {name} ({how}) is listed as a reward but never given, or the other way round")
