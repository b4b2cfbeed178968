"""Quests, the season pass, check-in rewards, avatars, emotes, ranks and news."""
import words
from files import check, check_drawn, keep_ids, stored, write
from rewards import reward
from tables import *


def quests():
    sign = {"Hearts": "<sprite=13>", "Gold": "<sprite=1>", "Gems": "<sprite=0>", "Rare": "<sprite=11>",
        "Epic": "<sprite=8>"}
    card = {name: str(i) for i, name in enumerate(RARITIES.values())}  # quests specify the rarity of a card by its index
    given = {"Ad", "Daily", "Bonus", "Weekly", "WeeklyBonus"}  # the settings below only use these
    in_order = {"Daily": 2, "Weekly": 1}  # a new player gets the first sets in this order
    # The kinds in Quest.h that the game counts.
    known = """WatchAd ClearDaily EarnGold PlayAnyGame GainTrophy OpenGoalChest BuyDailyDeal EarnTrophyRoad
               UpgradeTower ClearWeekly UseMagicalExchange EarnHearts UnlockChest""".split()
    rows = []
    for number, group, kind, category, target, text, pays in QUESTS:
        check(kind in known and category in given, f"nobody would get such a quest: {kind}, {category}")
        check(number > 1000, "numbers up to 1000 belong to the driving game, and both games use the texts Quest…")
        rows.append({
            "ID": number, "Set": group, "qType": kind, "qCategory": category, "qExpire": "Duration", "qTarget": target,
            "qDescription": text, "minArena": 0, "maxArena": 99,
            "rType": ["Cards" if p[0] in card else p[0] for p in pays], "rQuantity": [p[1] for p in pays],
            "rDisplay": [sign[p[0]] for p in pays], "rSpecial": [card.get(p[0], "") for p in pays], "sID": [],
            "sName": []})
        words.add_words("Quests", f"Quest{number}", text.replace("NUM coins", "{0:N0} coins").replace("NUM", "{0}"))
    check(len({r["ID"] for r in rows}) == len(rows), "duplicate quest ids")
    for category, group in {(r["qCategory"], r["Set"]) for r in rows if r["Set"]}:
        kinds = [r["qType"] for r in rows if (r["qCategory"], r["Set"]) == (category, group)]
        check(len(kinds) == len(set(kinds)) == 3, f"{category} set {group}: needs three different quests")
    for category, first in in_order.items():
        sets = {r["Set"] for r in rows if r["qCategory"] == category}
        check(sets >= set(range(1, first + 1)), f"{category}: one of the first {first} sets is missing")
    write("resources/Data/quests.json", {"quests": rows})
    write("resources/Data/questManager.json", {
        "dailyQuestCap": 3, "dailyQuestGrant": 3, "dailyQuestDuration": 86400, "weeklyQuestCap": 3,
        "weeklyQuestGrant": 3, "weeklyQuestDuration": 604800, "specialQuestCap": 0, "specialQuestGrant": 0,
        "replaceAdQuest": False, "ftueDailyQuestSets": in_order["Daily"], "useDailyQuestSets": True,
        "ftueWeeklyQuestSets": in_order["Weekly"], "useWeeklyQuestSets": True, "disableWeeklyQuests": False,
        "useSeasonQuests": False, "midseasonInsertIndex": -1})


def season_pass(season):
    own = {"Emote": [e[1] for e in EMOTES if e[2:] == ("BattlePass", season)],
        "Avatar": [a[1] for a in AVATARS if a[2:] == ("BattlePass", season)]}
    check(all(len(names) == 1 for names in own.values()), f"season {season}: one avatar and one emote of its own")
    check(sorted(PASS_PAID) == list(range(1, len(PASS_PAID) + 1)), "PASS_PAID must contain every tier")
    check(set(PASS_FREE) <= set(PASS_PAID), "PASS_FREE has a tier that is missing in PASS_PAID: nobody would get it")
    more = {"cardPool": "", "playerToShow": -1}
    tiers = []
    for n in sorted(PASS_PAID):  # in order, because claims depend on the index
        if n in PASS_FREE: tiers.append(reward(n, *PASS_FREE[n], tier=n, premium=0, feature=False, **more))
        kind, amount, *which = PASS_PAID[n]
        if which == ["season"]: which = own[kind][:1]
        tiers.append(reward(n, kind, amount, *which, tier=n, premium=1, feature=n in PASS_SHOWN, **more))
    write(f"bundles/battlepass/BattlePass_{season}.json", {"data": PASS, "rewards": tiers})


def seasons():
    for n, name in enumerate(SEASONS, 1):
        season_pass(n)
        words.add_words("strings", f"SeasonName{n}", name)
        check_drawn(f"battlepass/BattlePassBanner_{n}", "banners.json")
    running = f'"season": {{ "first": "{FIRST_MONTH}", "passes": {len(SEASONS)} }}'
    check(running in stored("settings/settings.json"), "settings/settings.json must contain " + running)
    check(len(CHECK_IN) <= 28, "CHECK_IN must fit into every month")
    write("bundles/data/DailyCheckInRewards.json", {"rewards": [reward(i, *r) for i, r in enumerate(CHECK_IN)]})


# ---- avatars, emotes, ranks ------------------------------------------------------------------------------------------
def condition(how, value=None):
    # DefeatBoss is missing because matches have no bosses, and CoopWaves because no avatar or emote uses it yet.
    check(how in "AlwaysUnlocked GetCard BuyInShop BattlePass TrophyRoad WinGames SpecialEvent".split(),
        "out of reach: " + how)
    if how == "GetCard": value = next((row[0] for rows in CARDS.values() for row in rows if row[1] == value), -1)
    check(value != -1, "an avatar or emote requires a card that doesn't exist")
    key = {"WinGames": "minWins", "GetCard": "cardId", "BattlePass": "battlePassSeason"}.get(how)
    check((key is None) == (value is None), f"{how}: its number is missing, or has no key here")
    return {"unlockConditionEnum": how,
        "unlockCondition": {"type": "CosmeticUnlock" + how, **({key: value} if key else {})}}


def cosmetics():
    avatars = [{"avatarId": i, "avatarName": name, "avatarSprite": f"Sprites/Avatars/{i}", "hidden": False,
                **condition(*how)} for i, name, *how in AVATARS]
    emotes = [{
        "emoteId": i, "emoteName": name, "staticEmoteSprite": f"Sprites/Emotes/{i}", "hidden": False,
        "showInDailyShop": how[0] == "BuyInShop", "isLegendary": how[0] in ("BattlePass", "SpecialEvent"),
        "emotePrefab": f"Emotes/{i}", **condition(*how)}
        for i, name, *how in EMOTES]
    check(sum(e["showInDailyShop"] for e in emotes) >= 3, "the daily offers need at least three emotes")
    for i, *_ in EMOTES:
        template = stored(f"templates/Emotes/{i}.json")
        check(f'"emoteId": {i},' in template and f'"Sprites/Emotes/{i}"' in template,
            f"content/templates/Emotes/{i}.json must play emote {i} with its own picture")
    for kind, table, rows in (("Avatar", AVATARS, avatars), ("Emote", EMOTES, emotes)):
        path, word = f"bundles/databases/{kind}DB.json", kind.lower()
        keep_ids(path, rows, word + "Id", word + "Name")
        write(path, {word + "Cosmetics": rows})
        for number, name, *_ in table:
            words.add_words("Data", f"{kind}{number}", name)
            check_drawn(f"Sprites/{kind}s/{number}", "faces.json")


def ranks():
    for name, _ in RANKS[:-1]:
        for d in (1, 2, 3): check(stored(f"art/Ranks/{name}_{d}.json"), f"content/art/Ranks/{name}_{d}.json is missing")
    write("resources/EloRankings.json", {"rankings": [
        {"name": name, "eloMin": at, "eloMax": RANKS[i + 1][1], "divisions": 3,
            "rankIcons": [f"Ranks/{name}_{d}" for d in (1, 2, 3)]}
        for i, (name, at) in enumerate(RANKS[:-1])]})


def news():
    """News are listed from the newest, but numbered from the oldest, so that new ones don't change existing tags."""
    check(len(UPDATE_NOTES) >= stored("bundles/databases/UpdateNotesDB.json").count('"updateNoteTag"'),
        "UPDATE_NOTES: old ones stay, or the tags of the others change, and older versions of the game show wrong texts")
    notes, trucks = [], [f"Sprites/Players/{kind}_{row[0]}" for kind, rows in CARDS.items() for row in rows]
    for number, (title, date, sections) in zip(range(len(UPDATE_NOTES), 0, -1), UPDATE_NOTES):
        notes.append({
            "updateNoteTitle": title, "updateNoteTag": f"Note{number}", "updateNoteDate": date,
            "updateLink": {"active": False, "text": "", "link": ""}, "updateNoteSections": [{
                "sectionSprite": picture, "updateNoteContent": text, "hideDivider": False, "sectionTag": "",
                "horizontalOffset": [0, 0],
                "preferredSizeOverride": [220, 302] if picture else [0, 0]} for picture, text in sections]})
        words.add_words("Notes", f"Note{number}", title)
        for i, (picture, text) in enumerate(sections):
            check(not picture or picture in trucks, f"{title}: {picture} is not the picture of a truck")
            words.add_words("Notes", f"Note{number}-{i}", text)  # UpdateNotes.cpp uses the same tag
    write("bundles/databases/UpdateNotesDB.json", {"updateNotes": notes})
