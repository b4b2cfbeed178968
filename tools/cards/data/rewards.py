"""A reward as the game reads it. A row of the tables says kind, amount and which, by name."""
from files import check
from tables import AVATARS, CARDS, CHESTS, EMOTES, RARITIES

CHEST_TYPES = """WoodenChest SilverChest GoldChest PlatinumChest KingChest GoalChest SurpriseChest EventChest
SupportChest LightningChest GiantChest MagicalChest LegendaryChest SaleLegendaryChest SuperMagicalChest
SuperPlatinumChest SuperKingChest SaleChest1 SaleChest2 SaleChest3 SaleChest4 SaleChest5 SaleChest6 SaleChest7
SaleChest8 MetaChest BeamChest NovaChest CloneChest NukeChest HalloweenChest LegendaryDealChestI LegendaryDealChestII
LegendaryDealChestIII BoxingDayChestI BoxingDayChestII BoxingDayChestIII MetaChestI NukeChestI NovaPopupChest
StackerPopupChest DelayedPopupChest LegendaryPopupChest1 LegendaryPopupChest2 LegendaryPopupChest3 EpicPopupPack1
EpicPopupPack2 EpicPopupPack3 CoinPopupPack1 CoinPopupPack2 CoinPopupPack3 CoinPopupPack4 TrophyRewardChest MolotovChest
LegendaryAttackChest LegendaryEconomyChest LegendarySupportChest LegendaryAoeChest NewLegendaryChest""".split()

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
