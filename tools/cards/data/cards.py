#!/usr/bin/env python3
"""Generates the card game's files in content/ from tables.py, words.tsv, texts.tsv and guides.py, and checks them.
With --compare it writes nothing, and only reports files that are out of date."""
import json
import re
import sys

sys.dont_write_bytecode = True  # no __pycache__ next to the tables

import events
import seasons
import shop
import words
from files import check, check_drawn, finish, keep_ids, merge, stored, write
from guides import GUIDES
from rewards import check_given, reward
from tables import *


# ---- cards -----------------------------------------------------------------------------------------------------------
def cards():
    players = []
    for kind, rows in CARDS.items():
        check(rows[0][2:4] == ("C", 0), kind + ": the first card must be the starter")
        for number, name, rarity, arena, body, awning, line in rows:
            check_drawn(name, "roofs2.json")
            first = FIRST_LEVEL[rarity]
            pull = [PULL["base"] + PULL["per_level"] * (first + i) + PULL[rarity] + arena // 3
                for i in range(len(COPIES[rarity]) + 1)]
            # The cost lists need an entry for every level, but nobody pays the last one.
            players.append({
                "id": number, "name": name, "type": kind, "baseColor": body, "highlightColor": awning, "arena": arena,
                "rarity": RARITIES[rarity], "starter": name == rows[0][1], "overall": pull, "description3": line,
                "allowCompare": True, "upgradeCardCosts": COPIES[rarity] + COPIES[rarity][-1:]})
    players.sort(key=lambda p: p["id"])
    check(players[-1]["id"] == len(players) - 1, "an id is missing, but some windows use it as an index")
    for r in RARITIES.values():
        check(any(p["rarity"] == r and p["arena"] == 0 for p in players), f"the first arena has no {r} card")
    keep_ids("resources/Data/players.json", players, "id", "name")
    write("resources/Data/players.json", {"playerStatic": players})
    for p in players:
        words.add_name("PIS", f"PIS{p['id']}Name", p["name"])
        words.add_words("PIS", f"PIS{p['id']}Desc3", p["description3"])
    return players


def collection(players):
    for template in "card match_card section".split():
        signs = stored(f"templates/ui/cards/{template}.json")
        for kind, title in KINDS:
            check(f'"{kind}": ' in signs, f"content/templates/ui/cards/{template}.json has no icon for {kind}")
    write("resources/Data/inventory.json", {
        "inventory": [{"title": title, "subtitle": "", "type": kind, "rosterCount": 1} for kind, title in KINDS],
        "UseNativeScrollRect": False})
    write("bundles/data/cardPools.json", {"pools": [{
        "name": pool, "ignoreArena": False, "enforceExplicitCards": True, "defaultWeight": 1.0,
        "cards": [{"infoStaticId": p["id"], "type": p["type"], "rarity": p["rarity"],
            "weight": others if p["rarity"] == "Common" and not p["starter"] else 1.0} for p in players]}
        for pool, others in (("BasicCardPool", 1.0), (FIRST_BASKETS["pool"], FIRST_BASKETS["others"]))]})

    def strongest(kind, arena, rarities):
        fit = [p for p in players if p["type"] == kind and p["arena"] <= arena and p["rarity"] in rarities]
        return max(fit, key=lambda p: (p["overall"][0], p["arena"]))["id"]
    write("bundles/data/RecommendedDeckData.json", {"RecommendedDecks": [
        {"arena": arena, "cardID": [strongest(kind, arena, rarities) for kind, title in KINDS]}
        for arena in range(len(ARENAS) - 1) for rarities in (("Common", "Rare"), ("Common", "Rare", "Epic"))]})


def upgrades():
    rows = []
    for r, name in RARITIES.items():
        first, last = FIRST_LEVEL[r] - 1, FIRST_LEVEL[r] - 1 + len(COPIES[r])
        coins, experience = STEPS["coins"][first:last], STEPS["experience"][first:last]
        check(last == len(STEPS["coins"]) == len(STEPS["experience"]), name + ": must end at the last level")
        rows.append({"type": "", "rarity": name, "required": COPIES[r] + COPIES[r][-1:], "currency": coins + coins[-1:],
            "experience": experience + [0]})
    write("resources/Data/inventoryUpgrade.json", {"upgrade": rows})
    # A point adds 0.01 to the multiplier. UpgradeAll.cpp and StatsWindowUpgrade.cpp show it as one per cent.
    write("bundles/data/experience.json", {"expLevels": EXPERIENCE_LEVELS, "expModifier": 0.01, "critModifier": 0.01})


# ---- arenas, opponents, trophy road ----------------------------------------------------------------------------------
def arenas():
    rows = []
    for i, (name, at, win, lose, bet, extra, main, accent, picture, line) in enumerate(ARENAS):
        # the width is also the range of an online search
        above = min(ARENAS[i + 1][1], at + 3000) if i + 1 < len(ARENAS) else at + 1
        check(above > at and lose < 0 < win, name)
        check(re.fullmatch("#[0-9A-F]{6}" * 2, main + accent), name + ": colours must look like #3E8E7E")
        check(f'"{picture}": ["' in stored("cards/art/places.json"),
            f"{name}: \"places\" in content/cards/art/places.json lacks {picture}")
        check_drawn(picture, "arenas.json")
        rows.append({
            "id": i, "name": name, "trophyWin": win, "trophyLose": lose, "betAmount": bet, "trophyMin": at,
            "trophyMax": above - at, "targetWPercent": 50, "minGkLevel": 0, "image": picture, "displayName": line,
            "roundInfo": [{"roundId": 0, "xMin": 0, "xMax": 0, "zMin": 0, "zMax": 0}], "skipArenaScreen": False,
            "multiplayer": True, "arenaColorMain": main, "arenaColorAccent": accent, "coinGrantWinMin": extra[0],
            "coinGrantWinMax": extra[1], "tutorialReplay": False})
        words.add_name("Data", f"Arena{i}", name)
        words.add_words("Data", f"Arena{i}Line", line)
    check(ARENAS[-1][1] == 99999, "the last arena is only announced: add another one after one that opens")
    check(ARENAS[0][1] == 0, "arenas start at 0")
    # Chests, quests and PLAY are always on the home page, whatever is set here: see ArenaScreen.h.
    shown = """showCoopMode multiplayer torvinArenaScreen showArenaLevel showMainMenuSlot showChests showQuests
               showSeasons showBattleHistory showAvatar showEmotes showDailyCheckIn showUpdateNotes""".split()
    hidden = """skipArenaScreen showMatchPopup randomTrophyGrant showTrophyPass showLuckyDrop showLeaderboard
                showCommunity showPromoCodes hidePlayButton hideFreeChests stopTrophiesAboveArenaMax""".split()
    # ARENAS sets what a match pays. trophyWinMax and similar fields only count with randomTrophyGrant.
    write("resources/Data/arena.json", {
        "arena": rows, **dict.fromkeys(shown, True), **dict.fromkeys(hidden, False), "trophyWinMax": 36,
        "trophyWinMin": 24, "trophyLoseMax": -30, "trophyLoseMin": -18, "trophyMatchMakingRange": 0.25,
        "playButtonText": "PLAY", "overridePlayButtonImg": "", "chestsAnchor": 0})


# With the first factor the opponent's trucks draw 27, 29, 31 or 32 people, and the player's 30, so luck doesn't decide
# any of the first matches.
FIRST_RIVALS = (0.9, 0.93)  # per bracket


def opponents(players):
    brackets = []
    for i, (top, rarity, low, high) in enumerate(BRACKETS):
        bottom = brackets[-1]["trophyBracketMax"] + 1 if brackets else 0
        check(top > bottom, "brackets must be in ascending order")
        deviation = 40 + 5 * i
        # Even the opponent with the fewest trophies could have won all of these cards.
        arena = sum(row[1] <= max(bottom - deviation, 0) for row in ARENAS) - 1
        level = {}
        for r, name in RARITIES.items():
            for end, shown in (("Min", low), ("Max", high)):
                level[name.lower() + "Level" + end] = min(max(shown - FIRST_LEVEL[r], 0), len(COPIES[r]))
        brackets.append({
            "id": i, "trophyBracketMin": bottom, "trophyBracketMax": top, "expectedArenaMin": 0,
            "expectedArenaMax": arena, "enemyTrophyDeviation": deviation, "cardArenaMin": 0, "cardArenaMax": arena,
            **level, "startersAllowed": True, "startersOnly": False, "statSuppressor": FIRST_RIVALS[i] if i < len(FIRST_RIVALS) else 1.0,
            "maxRarity": RARITIES[rarity], "tuningVersion": 1})
    check(brackets[-1]["trophyBracketMax"] >= 1_000_000, "brackets must cover every number of trophies")
    check(brackets[-1]["cardArenaMax"] == len(ARENAS) - 2, "the strongest opponents must have the cards of all open arenas")
    write("bundles/data/trophyMatchmaking.json", {"trophyMatchmaking": brackets})


def road():
    check([r[1] for r in ROAD] == sorted({r[1] for r in ROAD}), "the trophy road must be in ascending order")
    check({a[1] for a in ARENAS[1:-1]} <= {r[1] for r in ROAD}, "the trophy road needs a reward where an arena opens")
    rewards = []
    for number, trophies, *what in ROAD:
        check(what[0] not in ("Coins", "Gems"), "the trophy road uses the names Gold and Gem")
        r = reward(number, *what, trophy=trophies, upgradeLevel=0)
        r["rewardArena"] = max(i for i, a in enumerate(ARENAS[:-1]) if a[1] <= trophies)
        rewards.append(r)
    keep_ids("resources/Data/trophyRewards.json", rewards, "uniqueID")
    write("resources/Data/trophyRewards.json", {"rewards": rewards})


# ---- settings --------------------------------------------------------------------------------------------------------
def remote_values():
    merge("settings/remote.json", "".join(f"  {json.dumps(k)}: {json.dumps(v)},\n" for k, v in REMOTE.items()), "// %s",
        '  "experimentMapping"')


def samples():
    """Example data for the driving game's daily goals and rush hours, used by their tests."""
    goal = lambda key, hook, least, most, text, name, category, low, high: {
        "goalId": key, "goalHook": hook, "goalCountMin": least, "goalCountMax": most, "goalDescription": text,
        "goalName": name, "goalCategory": category, "pointRewardMin": low, "pointRewardMax": high, "tier": 0,
        "minLevel": 0, "maxLevel": 0, "percentile": 0, "minHistoryRuns": 0, "singleRound": key == "perfect",
        "progressMode": "Highest" if key == "perfect" else "Increment", "targetSource": "Fixed"}
    write("settings/goals.sample.json", {
        "version": 1, "goalsPerDay": 3, "selectionMode": "CategoryQuota",
        "categoryQuotas": [{"category": c, "count": 1} for c in GOAL_CATEGORIES], "dailyResetHourUtc": 0,
        "allGoalsBonusPoints": 30,
        "goalCategories": [{"category": c, "color": colour} for c, colour in GOAL_CATEGORIES.items()],
        "goalPool": [goal(*row) for row in GOALS],
        "levelCurve": {"basePoints": 100, "increment": 20, "multiplier": 1.0}, "levelRewards": [],
        "scheduling": {"mode": "Weekly", "startDay": "Monday", "endDay": "Sunday"}})
    write("settings/rush.sample.json", {
        "enabled": True, "scoreGoal": 60, "durationSec": 300, "timeWindowSec": 600, "intervalSec": 1800,
        "popupTitle": "Rush hour!", "popupContent": "Five minutes, as many crowds as you can.\nWho feeds the most?",
        "enableInterstitial": False, "startingLevel": 1,
        "RankedRewards": [{"amount": a, "type": "coin"} for a in RUSH_PRIZES],
        "defaultRewards": {"amount": 15, "type": "coin"}})


# ---- guides ----------------------------------------------------------------------------------------------------------
def guide_event(tag, kind, *params):  # TutorialDB.cpp uses the same tags for the texts
    shown = [p for p in params if isinstance(p, tuple)]  # texts, each in all languages
    first = 2 if kind == "HighlightQuest" else 0  # the game reads its only text from the third parameter
    for i, text in enumerate(shown, first): words.add("Tut", f"{tag}{i}", *text)
    return {
        "eventType": kind, "eventParams": [p[0] if isinstance(p, tuple) else str(p) for p in params], "eventDelay": 0,
        "requiredAction": "Automatic", "requiredActionCount": 1, "triggersCallbacks": False, "repeatable": False}


def guide_condition(name, *params):
    return {
        "condition": name, "conditionParams": [str(p) for p in params if not isinstance(p, dict)],
        "specificFailStep": next((p["else"] for p in params if isinstance(p, dict)), 0)}


def guide_step(tag, step, last):
    timings = [(t,) if isinstance(t, str) else t for t in step.get("timing", [])]
    return {
        "SectionHeader": step["about"], "VisualStep": not step.get("quiet"), "continueAction": step["until"],
        "cancelAction": step.get("cancel", "None"), "continueDelay": 0, "tapDelay": 0.4,
        "triggerConditions": [guide_condition(*c) for c in step.get("when", [])], "conditionFailStep": 0,
        "triggerTimings": [{"timing": t, "timingParams": [str(p) for p in params]} for t, *params in timings],
        "tutorialEvents": [guide_event(f"{tag}{i}", *e) for i, e in enumerate(step.get("events", []))],
        "EndTutorialSection": last, "TutorialCheckpoint": step.get("reached", False)}


def guides():
    """Short guides after the first match. Each ends when the player does something, not with an explanation."""
    for asset, steps in GUIDES.items():
        rows = [guide_step(f"{asset}{i}", step, step is steps[-1]) for i, step in enumerate(steps)]
        check(rows[0]["triggerTimings"] and asset.isalnum(), asset + ": needs a timing to start")
        check(rows[0]["VisualStep"] or not any(row["VisualStep"] for row in rows),
              asset + ": begins quietly, so another guide may point at things beside its later steps")
        write(f"bundles/tutorial/{asset}.json", {
            "initialElement": 0, "TutorialID": steps[0].get("id", asset), "SkipIfDataResets": True,
            "tutorialSteps": rows})
    write("bundles/tutorial/TutorialList.json", {"names": list(GUIDES)})


if __name__ == "__main__":
    words.add_screens()
    players = cards()
    collection(players)
    upgrades()
    arenas()
    opponents(players)
    road()
    shop.chests()
    shop.deals()
    shop.products()
    shop.daily_spin()
    seasons.quests()
    seasons.seasons()
    events.event_rewards()
    seasons.cosmetics()
    events.special_events()
    events.crowd_weeks()
    events.invitations()
    seasons.ranks()
    seasons.news()
    guides()
    remote_values()
    samples()
    # After everything that has rewards
    for kind, table in (("Avatar", AVATARS), ("Emote", EMOTES)): check_given(kind, table)
    write("bundles/data/MenuCanvasContent.json",
        {"menuCanvasContents": [{"page": i, "isLive": True} for i in range(5)]})  # the pages of StandardMenuPage
    write("bundles/data/seasonData.json", {"Seasons": [{}]})
    words.write_all()
    said = finish(only_compare="--compare" in sys.argv)
    print("\n".join(said or ["The card game's data is up to date."]))
    sys.exit(bool(said))
