#!/usr/bin/env python3
"""Writes the card game's data into content/ and checks it. Run: tools/cards/data/cards.py [first month of the seasons]"""
import json, os, re, sys
from datetime import datetime, timedelta
from hindi import HINDI
from tables import *

HERE = os.path.dirname(os.path.abspath(__file__))
OUT = os.path.join(HERE, "..", "..", "..", "content")
CHEST_TYPES = """WoodenChest SilverChest GoldChest PlatinumChest KingChest GoalChest SurpriseChest EventChest SupportChest LightningChest GiantChest
MagicalChest LegendaryChest SaleLegendaryChest SuperMagicalChest SuperPlatinumChest SuperKingChest SaleChest1 SaleChest2 SaleChest3 SaleChest4 SaleChest5
SaleChest6 SaleChest7 SaleChest8 MetaChest BeamChest NovaChest CloneChest NukeChest HalloweenChest LegendaryDealChestI LegendaryDealChestII
LegendaryDealChestIII BoxingDayChestI BoxingDayChestII BoxingDayChestIII MetaChestI NukeChestI NovaPopupChest StackerPopupChest DelayedPopupChest
LegendaryPopupChest1 LegendaryPopupChest2 LegendaryPopupChest3 EpicPopupPack1 EpicPopupPack2 EpicPopupPack3 CoinPopupPack1 CoinPopupPack2 CoinPopupPack3
CoinPopupPack4 TrophyRewardChest MolotovChest LegendaryAttackChest LegendaryEconomyChest LegendarySupportChest LegendaryAoeChest NewLegendaryChest""".split()
CHEST_NUMBER = {name: i for i, name in enumerate(CHEST_TYPES)}
GROUPS = list(CARDS)  # the order of the ids
faults = []


def check(ok, text):
    if not ok: faults.append(text)


def write(path, value):
    path = os.path.join(OUT, path)
    os.makedirs(os.path.dirname(path), exist_ok=True)
    with open(path, "w") as f:
        if isinstance(value, str): f.write(value)
        elif isinstance(value, dict) and any(isinstance(v, list) and v and isinstance(v[0], dict) for v in value.values()):
            f.write("{\n")  # one record a line, so that changes read well
            for n, (key, v) in enumerate(value.items()):
                if isinstance(v, list) and v and isinstance(v[0], dict):
                    f.write(' "%s": [\n' % key + ",\n".join("  " + json.dumps(r, ensure_ascii=False) for r in v) + "]")
                else: f.write(' "%s": %s' % (key, json.dumps(v, ensure_ascii=False)))
                f.write(",\n" if n + 1 < len(value) else "\n")
            f.write("}\n")
        else: f.write(json.dumps(value, ensure_ascii=False, indent=1) + "\n")


def merge(path, rows, comment, before):
    """Puts the card game's lines into a file that both games share: into the place they had, or else above `before`."""
    path = os.path.join(OUT, path)
    first, last = (comment % text for text in ("The card game, written by tools/cards/data", "End of the card game"))
    text = open(path).read()
    block = f"  {first}\n{rows}  {last}\n"
    if first in text: text = text[:text.index("  " + first)] + block + text[text.index(last) + len(last) + 1:]
    else: text = text[:text.rindex(before)] + block + text[text.rindex(before):]
    with open(path, "w") as f: f.write(text)


def ticks(text): return int((datetime.fromisoformat(text) - datetime(1, 1, 1)).total_seconds()) * 10_000_000


def reward(kind, amount, rid, uid, **more):
    """The fields that every reward has. Checks that the id means something."""
    if kind == "Chest": check(rid in CHEST_NUMBER and CHEST_NUMBER[rid] in CHESTS, "no such chest: " + rid)
    elif kind == "Card": check(rid in RARITIES.values() or (rid.isdigit() and int(rid) < 40), "no such card: " + rid)
    elif kind == "Emote": check(int(rid) < len(EMOTES), "no such emote")
    elif kind == "Avatar": check(int(rid) < len(AVATARS), "no such avatar")
    else: check(kind in ("Coins", "Gems", "Gold", "Gem", "EventTicket") and rid == "" and amount > 0, f"odd reward {kind} {amount} {rid}")
    return {**more, "rewardType": kind, "amount": amount, "rewardId": rid, "rewardArena": 0, "uniqueID": uid}


# ---- cards -----------------------------------------------------------------------------------------------------------
def cards():
    players = []
    for kind in GROUPS:
        check(len(CARDS[kind]) == 8 and CARDS[kind][0][1] == "C" and CARDS[kind][0][2] == 0, kind + ": the first card must be the starter")
        for place, (name, r, arena, body, awning, line) in enumerate(CARDS[kind]):
            levels = len(COPIES[r]) + 1
            first = FIRST_LEVEL[r]
            pull = [PULL["base"] + PULL["per_level"] * (first + i) + PULL[r] + arena // 3 for i in range(levels)]
            players.append({
                "id": len(players), "name": name, "type": kind, "baseColor": body, "highlightColor": awning, "arena": arena,
                "rarity": RARITIES[r], "starter": place == 0, "overall": pull, "description3": line,
                "allowCompare": True, "upgradeCardCosts": COPIES[r] + [COPIES[r][-1]]})
    check(len({p["name"] for p in players}) == len(players) == 40, "40 names, each once")
    for arena in range(len(ARENAS) - 1):
        for r in RARITIES.values():
            check(any(p["rarity"] == r and p["arena"] <= arena for p in players), f"arena {arena} has no {r} card")
    for kind in GROUPS:
        check([p["rarity"] for p in players if p["type"] == kind].count("Legendary") == 1, kind + ": one legendary")
    write("resources/Data/players.json", {"playerStatic": players})
    write("resources/Data/inventory.json", {"inventory": [{"title": title, "subtitle": "", "type": kind, "rosterCount": 1} for kind, title, icon in KINDS],
                                            "UseNativeScrollRect": False})
    rows = []
    for r, name in RARITIES.items():
        a, n = FIRST_LEVEL[r] - 1, len(COPIES[r])
        coins, xp = STEPS["coins"][a:a + n], STEPS["experience"][a:a + n]
        check(a + n == len(STEPS["coins"]), name + ": must end at the last level")
        rows.append({"type": "", "rarity": name, "required": COPIES[r] + [COPIES[r][-1]], "currency": coins + coins[-1:], "experience": xp + [0]})
    write("resources/Data/inventoryUpgrade.json", {"upgrade": rows})
    total = sum(sum(u["experience"]) * sum(p["rarity"] == u["rarity"] for p in players) for u in rows)
    check(total * 0.01 > 1.1 * 1.5, "the bonus must pass 110 % long before the last upgrade")
    write("bundles/data/experience.json", {"expLevels": [0, 4, 10, 18, 30, 45, 65, 90, 120, 160, 210, 280, 380], "expModifier": 0.01, "critModifier": 0.01})
    write("bundles/data/cardPools.json", {"pools": [{"name": "BasicCardPool", "ignoreArena": False, "enforceExplicitCards": True, "defaultWeight": 1.0, "cards": [
        {"infoStaticId": p["id"], "type": p["type"], "rarity": p["rarity"], "weight": 1.0} for p in players]}]})
    write("bundles/data/RecommendedDeckData.json", {"RecommendedDecks": [{"arena": a, "cardID": [max(
        (p for p in players if p["type"] == kind and p["arena"] <= a and p["rarity"] in ok), key=lambda p: (p["overall"][0], p["arena"]))["id"]
        for kind, title, icon in KINDS]} for a in range(len(ARENAS) - 1) for ok in (("Common", "Rare"), ("Common", "Rare", "Epic"))]})
    return players


# ---- arenas, opponents, trophy road ------------------------------------------------------------------------------------
def arenas(players):
    rows = []
    for i, (name, at, win, lose, bet, extra, main, accent, picture, line) in enumerate(ARENAS):
        above = min(ARENAS[i + 1][1], at + 3000) if i + 1 < len(ARENAS) else at + 1  # the width also sets how far an online search reaches
        check(above > at and lose < 0 < win, name)
        rows.append({"id": i, "name": name, "trophyWin": win, "trophyLose": lose, "betAmount": bet, "trophyMin": at, "trophyMax": above - at,
                     "targetWPercent": 50, "minGkLevel": 0, "image": picture, "displayName": line, "roundInfo": [{"roundId": 0, "xMin": 0, "xMax": 0, "zMin": 0, "zMax": 0}],
                     "skipArenaScreen": False, "multiplayer": True, "arenaColorMain": main, "arenaColorAccent": accent,
                     "coinGrantWinMin": extra[0], "coinGrantWinMax": extra[1], "tutorialReplay": False})
    check(ARENAS[0][1] == 0 and len(ARENAS) <= 20, "arenas begin at 0, 20 at most")
    write("resources/Data/arena.json", {"arena": rows, **{k: True for k in (
        "showCoopMode", "multiplayer", "torvinArenaScreen", "showArenaLevel", "showMainMenuSlot", "showChests", "showQuests", "showSeasons", "showBattleHistory",
        "showAvatar", "showEmotes", "showDailyCheckIn", "showUpdateNotes")}, **{k: False for k in (
        "skipArenaScreen", "showMatchPopup", "randomTrophyGrant", "showTrophyPass", "showLuckyDrop", "showLeaderboard", "showCommunity", "showPromoCodes",
        "hidePlayButton", "hideFreeChests", "stopTrophiesAboveArenaMax")},
        "trophyWinMax": 36, "trophyWinMin": 24, "trophyLoseMax": -30, "trophyLoseMin": -18, "trophyMatchMakingRange": 0.25,
        "playButtonText": "PLAY", "overridePlayButtonImg": "", "chestsAnchor": 0})

    brackets = []
    for i, (top, arena, rarity, low, high) in enumerate(BRACKETS):
        bottom = brackets[-1]["trophyBracketMax"] + 1 if brackets else 0
        check(top > bottom, "brackets must rise")
        level = {}
        for r, name in RARITIES.items():
            last = len(COPIES[r])
            level[name.lower() + "LevelMin"] = min(max(low - FIRST_LEVEL[r], 0), last)
            level[name.lower() + "LevelMax"] = min(max(high - FIRST_LEVEL[r], 0), last)
        brackets.append({"id": i, "trophyBracketMin": bottom, "trophyBracketMax": top, "expectedArenaMin": 0, "expectedArenaMax": arena, "enemyTrophyDeviation": 40 + 5 * i,
                         "cardArenaMin": 0, "cardArenaMax": arena, **level, "startersAllowed": True, "startersOnly": False, "statSuppressor": 1.0,
                         "maxRarity": RARITIES[rarity], "tuningVersion": 1})
        for kind in GROUPS:
            check(any(p["type"] == kind and p["arena"] <= arena and p["rarity"] == "Common" for p in players), f"bracket {i} has no {kind}")
    check(brackets[-1]["trophyBracketMax"] >= 1_000_000, "brackets must reach every count")
    write("bundles/data/trophyMatchmaking.json", {"trophyMatchmaking": brackets})

    check([r[0] for r in ROAD] == sorted({r[0] for r in ROAD}), "the road must rise")
    check({a[1] for a in ARENAS[1:9]} - {1000, 1500, 2100, 2800, 3600} <= {r[0] for r in ROAD}, "arena thresholds carry a reward")
    road = [reward(kind, amount, rid, i, trophy=at, upgradeLevel=0) for i, (at, kind, amount, rid) in enumerate(ROAD)]
    for r in road:
        check(r["rewardType"] not in ("Coins", "Gems"), "the road says Gold and Gem")
        r["rewardArena"] = max(i for i, a in enumerate(ARENAS) if a[1] <= r["trophy"])
        if r["rewardArena"] > len(ARENAS) - 2: r["rewardArena"] = len(ARENAS) - 2
    write("resources/Data/trophyRewards.json", {"rewards": road})


# ---- chests ------------------------------------------------------------------------------------------------------------
def chests():
    rows = []
    names = {v: k for k, v in CHEST_NUMBER.items()}
    for number, (name, coins, gems, copies, chunks, new, extra, price) in CHESTS.items():
        fixed = coins[1] == 0
        for arena in range(1 if fixed else len(ARENAS) - 1):
            grow = 1 + CHEST_GROWTH * arena
            many = [round(copies[0] * grow), round(copies[1] * grow), copies[2], copies[3]]
            row = {"chestType": number, "chestName": name, "cardPool": "BasicCardPool", "arena": arena, "shopPrice": price,
                   "goldMin": round(coins[0] * grow), "goldMax": max(round(coins[1] * grow), round(coins[0] * grow)) , "gemMin": gems[0], "gemMax": gems[1]}
            for r, c, k, n, x in zip(RARITIES.values(), many, chunks, new, extra):
                check(c >= k or (c == 0 and n >= k), f"{name}: fewer {r} copies than cards")  # else cards with no copy
                row.update({"guaranteedCards" + r: c, "cardChunks" + r: k, "newCards" + r: n, "extraCardChance" + r: x})
            rows.append({**row, "specialCardGrantId": [0, 0, 0], "specialCardGrantQuantity": [0, 0, 0]})
    write("resources/Data/chestsNew.json", {"chestsData": rows, "goalChestData": {"chestName": "Crowd Chest", "chestTarget": 24, "chestCooldown": 20},
                                            "dailyDealData": {"commonPayout": 8, "rarePayout": 3, "epicPayout": 1, "epicMaxPayout": 2, "legendaryPayout": 1,
                                                              "newCardCommonPrice": 60, "newCardRarePrice": 150, "newCardEpicPrice": 500, "newCardLegendaryPrice": 6000}})
    write("bundles/data/Rarity.json", {"cardsRarity": {"Common": 0, "Rare": 0, "Epic": 0, "Legendary": 0, "All": 1}})


# ---- shop --------------------------------------------------------------------------------------------------------------
def shop():
    for asset, cheaper in (("resources/Data/dailyDeals", 1.0), ("bundles/data/dailyDealsLow", 0.6)):
        rows = []
        for arena in range(1, len(ARENAS)):
            grow = 1 + 0.35 * (arena - 1)
            amount = lambda v, factor=1.0: round(int(v[1:]) * grow * factor) if isinstance(v, str) else v
            for slot, choices in DEALS.items():
                if DEAL_SLOTS_OPEN[slot] > arena:
                    rows.append({"Arena": arena, "Slot": slot, "Class": "Locked", "Price": 0, "Payout": DEAL_SLOTS_OPEN[slot], "IsGems": False, "Percent": 1.0, "ID": "", "IDChance": "", "CardPool": "", "Category": ""})
                    continue
                check(abs(sum(c[0] for c in choices) - 1) < 1e-9, f"slot {slot}: shares must make 1")
                for share, what, price, pays, in_gems in choices:
                    # a tile for any other chest would not notice that it was bought
                    check(what != "Chest", "no plain chests among the deals")
                    check((slot == 0) == (price == 0), "only slot 0 is free, and it is always free")
                    less = cheaper if not in_gems else 1.0
                    rows.append({"Arena": arena, "Slot": slot, "Class": what, "Price": amount(price, less), "Payout": max(1, amount(pays, less if price else 1.0)), "IsGems": in_gems,
                                 "Percent": share, "ID": "ALL", "IDChance": "", "CardPool": "BasicCardPool", "Category": ""})
        for category, price in (("Churn", 150), ("ChurnPayer", 250)):
            rows.append({"Arena": 0, "Slot": 5, "Class": "Legendary", "Price": price, "Payout": 1, "IsGems": True, "Percent": 1.0, "ID": "ALL", "IDChance": "", "CardPool": "BasicCardPool", "Category": category})
        write(asset + ".json", {"allDeals": rows, "deaSlots": len(DEALS)})
    write("resources/Data/currencyExchange.json", {"entries": [{"title": t, "cost": c, "payout": p, "imageIndex": i} for i, (t, c, p) in enumerate(COINS_FOR_GEMS)]})
    best = max(p / c for t, c, p in COINS_FOR_GEMS)
    check(best <= 12.5, "coins for gems")

    products = []
    def product(pid, uid, name, price, **more):
        check(not re.search("package|subscription|racepass|noads|starterpack|coin|diamond|keys|eventattempt", pid), pid + " would also be granted by the driving game")
        products.append({"productID": "rovanta." + pid, "uniqueID": uid + "_1", "productName": name, "productType": "Consumable", "platform": "", "price": price, **more})
    for i, (price, gems) in enumerate(GEM_PACKS):
        product(f"feast.gems.{i + 1:02d}", f"iapFeastGems{i + 1:02d}", f"{gems:,} gems", price, premiumCurrency=gems, standardUiPosition=100 + i)
    product("feast.battle.pass", "iapFeastPass", "Vexel Pass", 4.99, standardUiPosition=110)
    product("feast.battle.pass.plus", "iapFeastPassPlus", "Vexel Pass and 8 tiers", 9.99, standardUiPosition=111)
    sale = dict(isSaleItem=True, popupOffer=True, saleActiveMinutes=1440, showAllArenas=False, priority=10, saleGraphic=1)
    product("feast.welcome", "iapFeastWelcome", "Welcome Table", 1.99, **{**sale, "premiumCurrency": 150, "freemiumCurrency": 600, "chestId": "PlatinumChest", "standardUiPosition": 0,
            "reqTrophies": 60, "saleValue": 5, "priority": 30})
    product("feast.epic", "iapFeastEpic", "Epic Evening", 4.99, **{**sale, "premiumCurrency": 300, "freemiumCurrency": 1500, "chestId": "KingChest", "standardUiPosition": 2, "popupAfterHours": 48,
            "reqTrophies": 400, "saleValue": 4, "saleGraphic": 2, "priority": 20})
    for i, (price, gems, coins) in enumerate(((2.99, 200, 800), (4.99, 350, 1800), (9.99, 800, 4000))):
        product(f"feast.course.{i + 1}", f"iapFeastCourse{i + 1}", ("Starter", "Main course", "Dessert")[i], price, **{**sale, "premiumCurrency": gems, "freemiumCurrency": coins, "saleGroup": "Three Courses",
                "saleGroupNameAsBanner": True, "standardUiPosition": 3, "popupAfterHours": 72, "reqTrophies": 700, "saleValue": 3, "priority": 15 - i, "saleGraphic": 3,
                **({"specialGrant": "legendary"} if i == 2 else {})})
    check(all(not p.get("isSaleItem") or p["priority"] >= 0 for p in products), "a sale below 0 is never offered")
    merge("resources/Data/IapData.json", ",\n".join("  " + json.dumps(p) for p in products) + "\n", "// %s", "]}")
    return products


# ---- quests, pass, check-in ----------------------------------------------------------------------------------------------
def quests():
    rows, sign = [], {"Hearts": "<sprite=13>", "Gold": "<sprite=1>", "Gems": "<sprite=0>", "Rare": "<sprite=11>", "Epic": "<sprite=8>"}
    card = {"Rare": "1", "Epic": "2"}  # how a quest names the rarity of a card
    known = "WatchAd ClearDaily EarnGold PlayAnyGame GainTrophy OpenGoalChest BuyDailyDeal EarnTrophyRoad UpgradeTower ClearWeekly UseMagicalExchange EarnHearts UnlockChest".split()
    for qid, group, kind, category, target, text, pays in QUESTS:
        check(kind in known, "no such quest: " + kind)
        check(qid > 1000, "numbers below belong to the driving game: both read the text Quest…")
        rows.append({"ID": qid, "Set": group, "qType": kind, "qCategory": category, "qExpire": "Duration", "qTarget": target, "qDescription": text,
                     "minArena": 0, "maxArena": 99, "rType": ["Cards" if p[0] in card else p[0] for p in pays], "rQuantity": [p[1] for p in pays], "rDisplay": [sign[p[0]] for p in pays],
                     "rSpecial": [card.get(p[0], "") for p in pays], "sID": [], "sName": []})
    check(len({r["ID"] for r in rows}) == len(rows), "quest numbers")
    for category in ("Daily", "Weekly"):
        for group in {r["Set"] for r in rows if r["qCategory"] == category}:
            of = [r for r in rows if r["qCategory"] == category and r["Set"] == group]
            check(len(of) == 3 and len({r["qType"] for r in of}) == 3, f"{category} set {group}: three different ones")
    write("resources/Data/quests.json", {"quests": rows})
    write("resources/Data/questManager.json", {"dailyQuestCap": 3, "dailyQuestGrant": 3, "dailyQuestDuration": 86400, "weeklyQuestCap": 3, "weeklyQuestGrant": 3,
          "weeklyQuestDuration": 604800, "specialQuestCap": 0, "specialQuestGrant": 0, "replaceAdQuest": False, "ftueDailyQuestSets": 2, "useDailyQuestSets": True,
          "ftueWeeklyQuestSets": 1, "useWeeklyQuestSets": True, "disableWeeklyQuests": False, "useSeasonQuests": False, "midseasonInsertIndex": -1})

    own = lambda rows, season, how: str(next(i for i, row in enumerate(rows) if row[how] == ("BattlePass", season)))
    for season in range(1, len(SEASONS) + 1):
        tiers, new = [], {"Emote": own(EMOTES, season, 1), "Avatar": own(AVATARS, season, 2)}
        for n in range(1, 31):  # in order: the list's places drive what can be claimed
            if n in PASS_FREE: tiers.append(reward(*PASS_FREE[n], n, tier=n, premium=0, feature=False, cardPool="", playerToShow=-1))
            kind, amount, rid = PASS_PAID[n]
            tiers.append(reward(kind, amount, new[kind] if rid == "season" else rid, n, tier=n, premium=1, feature=n in (1, 10, 15, 20, 29, 30), cardPool="", playerToShow=-1))
        write(f"bundles/battlepass/BattlePass_{season}.json", {"data": PASS, "rewards": tiers})
    check(len(CHECK_IN) <= 28, "a month's check-in")
    write("bundles/data/DailyCheckInRewards.json", {"rewards": [reward(*r, i) for i, r in enumerate(CHECK_IN)]})


# ---- events --------------------------------------------------------------------------------------------------------------
def events(players, live_from):
    win = lambda rows: [reward(*r, i + 1, trophy=0) for i, r in enumerate(rows)]
    by_name = {p["name"]: p["id"] for p in players}
    def line_up(*names):
        ids = [by_name[n] for n in names]
        check([players[i]["type"] for i in ids] == [k[0] for k in KINDS], "an event's line-up has one card of each kind, in order: " + str(names))
        return {"ids": ids}
    def at(month, day): return datetime(int(live_from[:4]) + (int(live_from[5:7]) - 1 + month) // 12, (int(live_from[5:7]) - 1 + month) % 12 + 1, day)
    base = {"titleColour": 0, "maxEntry": -1, "allowRetryEvent": True, "maxRetries": 1, "allowUseTickets": True, "eventCostTickets": 1, "firstEntryFree": True, "collectRewardsEachMatch": True,
            "totalMatches": 0, "timeRestricted": False, "startTime": 0, "endTime": 0, "previewTime": 0, "hideWhenFinished": False, "useEventRoster": False, "rosterIncludesInventory": False,
            "commonLevel": 6, "rareLevel": 4, "epicLevel": 2, "legendaryLevel": 0, "critOverride": 0.0, "startingResources": 0}
    legends = [line_up("The Volcano", "Cake Castle", "Sundowner", "Disco Moon", "Firework Fleet")]
    mirror = [line_up("Dragon Wok", "Choco Falls", "Slush Hour", "Neon Keys", "Little Wheel"), line_up("Pizza Orbit", "Candy Cloud", "Melon Mover", "Vinyl Van", "Bouncy Bay")]
    infos = [
        {"eventName": "Legends' Table", "eventGraphicIndex": 1, "eventDescription": [{"message": "Five legendary trucks, yours for the evening."}, {"message": "Three losses end it. Every win pays."}],
         "eventType": "Feature", "eventTypeID": 2, "uniqueID": "legends_table", "eventCostGems": 60, "retryEventCostGems": 30, "maxWins": 7, "maxLoses": 3, "arenaUnlock": 1, **base,
         "eventRosters": legends, "validEventIds": legends[0]["ids"]},
        {"eventName": "Mirror Street", "eventGraphicIndex": 2, "eventDescription": [{"message": "Both sides bring the same five trucks."}, {"message": "Only your choices count."}],
         "eventType": "Mirror", "eventTypeID": 3, "uniqueID": "mirror_street", "eventCostGems": 40, "retryEventCostGems": 25, "maxWins": 5, "maxLoses": 2, "arenaUnlock": 2, **base,
         "eventRosters": mirror, "validEventIds": sorted({i for m in mirror for i in m["ids"]})}]
    for month, (name, text, trucks) in enumerate(GUEST_TABLES):
        run, guests = at(month, 1), [line_up(*trucks)]
        infos.append({"eventName": name, "eventGraphicIndex": 3 + month, "eventDescription": [{"message": text}, {"message": "Two losses end it. Every win pays."}],
                      "eventType": "Draft", "eventTypeID": 1, "uniqueID": name.lower().replace(" ", "_") + f"_{run:%Y_%m}", "eventCostGems": 20, "retryEventCostGems": 20, "maxWins": 4, "maxLoses": 2, "arenaUnlock": 0, **base,
                      "eventRosters": guests, "validEventIds": guests[0]["ids"], "timeRestricted": True, "startTime": ticks(run.isoformat()), "previewTime": ticks((run - timedelta(days=3)).isoformat()),
                      "endTime": ticks(at(month, 15).isoformat()), "hideWhenFinished": True})
    for a, b in zip(infos[2:], infos[3:]): check(a["endTime"] < b["previewTime"], "to list the next event of a kind ends the one under way")
    for e in infos: e["eventRosters"] = e.pop("eventRosters")
    lists = [
        {"eventId": 2, "rewards": win([("Coins", 60, ""), ("Card", 2, "Rare"), ("Gems", 5, ""), ("Chest", 1, "EventChest"), ("Card", 1, "Epic"), ("Gems", 15, ""), ("Emote", 1, "13")])},
        {"eventId": 3, "rewards": win([("Coins", 50, ""), ("Gems", 4, ""), ("Chest", 1, "GoldChest"), ("Card", 1, "Epic"), ("Avatar", 1, "10")])},
        {"eventId": 1, "rewards": win([("Coins", 40, ""), ("Card", 2, "Rare"), ("Gems", 5, ""), ("Chest", 1, "EventChest")])}]
    check(len({e["eventGraphicIndex"] for e in infos}) == len({e["uniqueID"] for e in infos}) == len(infos), "each event has a picture of its own")
    for e in infos: check(len(next(l for l in lists if l["eventId"] == e["eventTypeID"])["rewards"]) == e["maxWins"], e["eventName"] + ": a reward for every win")
    for e in infos:  # a thing that one has already pays 25 gems
        gems = sum(r["amount"] if r["rewardType"] == "Gems" else 25 if r["rewardType"] in ("Emote", "Avatar") else 0 for r in next(l for l in lists if l["eventId"] == e["eventTypeID"])["rewards"])
        check(gems < e["eventCostGems"], f"{e['eventName']} pays {gems} gems and costs {e['eventCostGems']}: a gem mine")
        check(not any(r["rewardType"] == "EventTicket" for r in next(l for l in lists if l["eventId"] == e["eventTypeID"])["rewards"]), "tickets must not pay for tickets")
    write("bundles/specialevent/SpecialEventsData.json", {"specialEventInfos": infos})
    write("bundles/specialevent/SpecialEventRewards.json", {"eventRewardCatalogs": lists})

    names, infos = CROWD_WEEKS, []
    for i, name in enumerate(names):
        infos.append({"eventName": name, "eventDescription": "Every crowd you win counts.", "eventStartTimeTicks": ticks(at(i, 15).isoformat()), "eventEndTimeTicks": ticks(at(i, 28).isoformat()),
                      "eventGraphicIndex": 1, "eventId": int(f"{at(i, 15):%Y%m}")})  # points are kept by this number
    check(len(set(names)) == len(names), "every point event has a name of its own")
    write("bundles/pointevent/PointEventData.json", {"infos": infos})
    steps = [(0, "Coins", 40, ""), (40, "Card", 2, "Rare"), (90, "Coins", 80, ""), (150, "Gems", 6, ""), (230, "Chest", 1, "GoldChest"), (330, "EventTicket", 1, ""), (450, "Card", 1, "Epic"),
             (600, "Gems", 10, ""), (780, "Chest", 1, "PlatinumChest"), (1000, "Chest", 1, "LegendaryChest")]
    check([s[0] for s in steps] == sorted({s[0] for s in steps}), "points must rise")
    write("bundles/pointevent/PointEventRewards_0.json", {"rewards": [reward(*r[1:], i, points=r[0]) for i, r in enumerate(steps)]})

    write("bundles/popups/CustomPopupData.json", {"customPopupInfos": [
        {"enabled": True, "prefabName": "PopupMirrorStreet", "playerPrefKey": "MirrorStreet", "popupAfterSeason": False, "allowQueuedPopups": False, "timeRestricted": False, "startTime": 0, "endTime": 0,
         "minTrophies": 300, "maxTrophies": 1000000, "activeEventType": 0, "activeEventUniqueID": "", "maxTimesShown": 1, "skipAndroid": False, "oncePerSession": True}]})
    write("bundles/data/ChurnData.json", {"churnData": [
        {"id": 1, "enabled": True, "experimentChurn": False, "experimentValue": 0, "startCase": "FireChurn", "timeRestricted": False, "startTime": 0, "endTime": 0, "minTrophies": 200, "maxTrophies": 1000000,
         "churnDays": 5, "cooldownDays": 30, "dailyDealChurn": True, "newCardChurn": True, "cardOrigins": ["ChestSlot", "DailyDealCard"], "cardRarities": ["Rare", "Epic"],
         "endCases": ["LegendaryDailyDeal", "UnlockLegendary"], "endCaseCount": [1, 1]},
        {"id": 2, "enabled": True, "experimentChurn": False, "experimentValue": 0, "startCase": "FireChurnPayer", "timeRestricted": False, "startTime": 0, "endTime": 0, "minTrophies": 200, "maxTrophies": 1000000,
         "churnDays": 5, "cooldownDays": 30, "dailyDealChurn": True, "newCardChurn": False, "cardOrigins": [], "cardRarities": [], "endCases": ["DailyDeal"], "endCaseCount": [1]}]})
    write("bundles/data/MenuCanvasContent.json", {"menuCanvasContents": [{"page": i, "isLive": True} for i in range(5)]})
    write("bundles/data/seasonData.json", {"Seasons": [{}]})


# ---- avatars, emotes, ranks ------------------------------------------------------------------------------------------------
def cosmetics():
    def condition(c):
        key = {"WinGames": "minWins", "GetCard": "cardId", "BattlePass": "battlePassSeason"}.get(c[0])
        # never by streets fed together: the game reports one wave for every such match
        check(c[0] in "AlwaysUnlocked GetCard BuyInShop BattlePass TrophyRoad WinGames SpecialEvent".split(), "out of reach: " + c[0])
        return {"unlockConditionEnum": c[0], "unlockCondition": {"type": "CosmeticUnlock" + c[0], **({key: c[1]} if key else {})}}
    write("bundles/databases/AvatarDB.json", {"avatarCosmetics": [{"avatarId": i, "avatarName": n, "avatarSprite": f"Sprites/Avatars/{i}", "hidden": False, **condition(c)} for i, (n, colour, c) in enumerate(AVATARS)]})
    write("bundles/databases/EmoteDB.json", {"emoteCosmetics": [{"emoteId": i, "emoteName": n, "staticEmoteSprite": f"Sprites/Emotes/{i}", "hidden": False, "showInDailyShop": daily, "isLegendary": leg,
          "emotePrefab": f"Emotes/{i}", **condition(c)} for i, (n, c, daily, leg) in enumerate(EMOTES)]})
    write("bundles/databases/UpdateNotesDB.json", {"updateNotes": [{"updateNoteTitle": title, "updateNoteTag": f"Note{len(UPDATE_NOTES) - i}", "updateNoteDate": date, "updateLink": {"active": False, "text": "", "link": ""},
          "updateNoteSections": [{"sectionSprite": picture, "updateNoteContent": text, "hideDivider": False, "sectionTag": "", "horizontalOffset": [0, 0], "preferredSizeOverride": [220, 302] if picture else [0, 0]}
                                 for picture, text in sections]} for i, (title, date, sections) in enumerate(UPDATE_NOTES)]})  # the newest first
    check(sum(e[2] for e in EMOTES) >= 3, "the daily offer needs three emotes")
    given = {(r["rewardType"], int(r["rewardId"])) for path in ["resources/Data/trophyRewards"] + [f"bundles/battlepass/BattlePass_{n + 1}" for n in range(len(SEASONS))] for r in json.load(open(f"{OUT}/{path}.json"))["rewards"] if r["rewardType"] in ("Emote", "Avatar")}
    given |= {(r["rewardType"], int(r["rewardId"])) for l in json.load(open(f"{OUT}/bundles/specialevent/SpecialEventRewards.json"))["eventRewardCatalogs"] for r in l["rewards"] if r["rewardType"] in ("Emote", "Avatar")}
    for word, rows in (("Avatar", [a[2][0] for a in AVATARS]), ("Emote", [e[1][0] for e in EMOTES])):
        for i, how in enumerate(rows):
            check((how in ("TrophyRoad", "BattlePass", "SpecialEvent")) == ((word, i) in given), f"{word} {i} ({how}) is promised but not given, or the reverse")
    ranks = [("Kerb", 2000), ("Corner", 2600), ("Boulevard", 3200), ("Skyline", 3800), ("", 4400)]
    write("resources/EloRankings.json", {"rankings": [{"name": n, "eloMin": at, "eloMax": ranks[i + 1][1], "divisions": 3, "rankIcons": [f"Ranks/{n}_{d}" for d in (1, 2, 3)]} for i, (n, at) in enumerate(ranks[:-1])]})


# ---- settings to try out ----------------------------------------------------------------------------------------------------
def samples(live_from):
    loop = {"loops": {"default": "VERYEASY VERYEASY EASY BALANCED CHALLENGING CHALLENGING VERYHARD VERYHARD BALANCED EASY".split()}}
    values = {"GameLoopConfig": json.dumps(loop), "K": 24, "LowCurrencyAmount": 300, "AdditionalTrophiesForWinStreak": True, "DisabledPlayerStaticInfoIDs": "[]",
                                          "chestRareDiscoveryChance": 0.2, "NonSalePurchaseGraceHours": 24, "SalePurchaseGraceHours": 24, "iapDoubleFirst": 1, "showChestFullPopup": 1, "showHeartLimitReachPopup": 1, "AllowDailySpin": True, "FireChurn": 0, "FireChurnPayer": 0}
    merge("settings/remote.json", "".join(f"  {json.dumps(k)}: {json.dumps(v)},\n" for k, v in values.items()), "// %s", '  "experimentMapping"')
    write("settings/season.sample.json", {"first": live_from, "passes": len(SEASONS)})
    goals = [("play", "matches", 3, 6, "Play matches", "Hungry", "Table", 20, 30), ("win", "wins", 2, 4, "Win matches", "Crowd puller", "Table", 30, 40), ("crowds", "crowds", 20, 40, "Win crowds", "Full house", "Street", 20, 30),
             ("perfect", "bestMatch", 9, 12, "Win crowds in one match", "Feast", "Street", 30, 50), ("open", "chests", 2, 4, "Open chests", "Ice breaker", "Kitchen", 20, 30), ("upgrade", "upgrades", 1, 3, "Upgrade cards", "Tinkerer", "Kitchen", 20, 30)]
    write("settings/goals.sample.json", {"version": 1, "goalsPerDay": 3, "selectionMode": "CategoryQuota", "categoryQuotas": [{"category": c, "count": 1} for c in ("Table", "Street", "Kitchen")],
          "dailyResetHourUtc": 0, "allGoalsBonusPoints": 30, "goalCategories": [{"category": "Table", "color": "#FFB930"}, {"category": "Street", "color": "#4FA8FF"}, {"category": "Kitchen", "color": "#41E29A"}],
          "goalPool": [{"goalId": g, "goalHook": h, "goalCountMin": a, "goalCountMax": b, "goalDescription": d, "goalName": n, "goalCategory": c, "pointRewardMin": p, "pointRewardMax": q, "tier": 0, "minLevel": 0, "maxLevel": 0,
                        "percentile": 0, "minHistoryRuns": 0, "singleRound": g == "perfect", "progressMode": "Highest" if g == "perfect" else "Increment", "targetSource": "Fixed"} for g, h, a, b, d, n, c, p, q in goals],
          "levelCurve": {"basePoints": 100, "increment": 20, "multiplier": 1.0}, "levelRewards": [], "scheduling": {"mode": "Weekly", "startDay": "Monday", "endDay": "Sunday"}})
    write("settings/rush.sample.json", {"enabled": True, "scoreGoal": 60, "durationSec": 300, "timeWindowSec": 600, "intervalSec": 1800, "popupTitle": "Rush hour!", "popupContent": "Five minutes, as many crowds as you can.\nWho feeds the most?",
          "enableInterstitial": False, "startingLevel": 1, "RankedRewards": [{"amount": a, "type": "coin"} for a in (400, 250, 150, 80, 80, 80, 40)], "defaultRewards": {"amount": 15, "type": "coin"}})
    write("resources/Data/dailySpin.json", {"entries": [{"uid": i, "type": t, "id": d, "amount": n, "weight": w, "color": c} for i, (t, d, n, w, c) in enumerate([
        ("coin", "", 40, 30, "yellow"), ("coin", "", 120, 14, "orange"), ("gem", "", 3, 18, "blue"), ("gem", "", 15, 4, "purple"), ("eventticket", "", 1, 10, "green"), ("cardrandom", "rare", 3, 14, "blue"),
        ("cardrandom", "epic", 1, 5, "purple"), ("chest", "GoldChest", 1, 5, "red"), ("cardrandom", "legendary", 1, 1, "pink")])]})


# ---- texts -------------------------------------------------------------------------------------------------------------------
PRODUCTS_DE = {
    "80 gems": "80 Edelsteine", "450 gems": "450 Edelsteine", "950 gems": "950 Edelsteine", "2,000 gems": "2.000 Edelsteine", "5,400 gems": "5.400 Edelsteine",
    "Vexel Pass and 8 tiers": "Vexel Pass und 8 Stufen", "Welcome Table": "Willkommenstafel", "Epic Evening": "Epischer Abend",
    "Starter": "Vorspeise", "Main course": "Hauptgang", "Dessert": "Nachtisch"}

DESCRIPTIONS_DE = [  # of the cards, in the order of their ids
    "Gibt dir das Leben einen Truck, nimm die Limonade.",
    "Jede Bodenwelle schüttelt ihn. Halte Abstand.",
    "Fällt von keiner Palme. Trägt trotzdem Helm.",
    "Eine Scheibe reicht für vier.",
    "Pfeift an jeder Ampel.",
    "Der einzige Stau, in dem man gern steht.",
    "Jede Perle hat einen Namen.",
    "Schenkt den Abend aus. Nachschub gibt es erst morgen.",
    "Bill ist der Grill. Wer fährt, weiß niemand.",
    "Knickt unter Druck ein und schmeckt dann besser.",
    "Sticht mittags in See. Salz an Deck.",
    "Ließ das Meer für die Karriere.",
    "Liefert bis zu den Sternen, wenn er parken kann.",
    "Speit Ingwer.",
    "Nur niedrige Brücken machen ihm Angst.",
    "War noch nie zu spät und noch nie leise.",
    "Schmilzt für niemanden. Fast niemanden.",
    "Das Loch gibt es gratis.",
    "Eckiges Essen auf runden Rädern.",
    "Aussichten: leichter Zuckerschauer.",
    "Kühlt beim Fahren ab und duftet zwei Straßen voraus.",
    "Bring deine eigene Erdbeere mit.",
    "Viel Biss, keine Zähne.",
    "Wird an jedem Geburtstag belagert.",
    "Spielt beide Arten Musik: laut und nochmal.",
    "Steigert sich immer. Worauf, bleibt offen.",
    "Gut in Kurven: Man hört ihn zuerst.",
    "Dreht Runde um Runde um den Block.",
    "Ein Mann, zwei Pfannen, vierzig tanzende Tanten.",
    "Schwarze Tasten, weiße Tasten, rosa Tasten.",
    "Man spürt ihn, bevor man ihn sieht.",
    "Vollmond, jeden Abend, halb zehn.",
    "Darf nicht unter Bäumen parken.",
    "Drei Würfe, ein Teddy, kein Umtausch.",
    "Kennt deine Geheimnisse und spricht alle Stimmen.",
    "Schuhe aus, Sorgen aus.",
    "Treibt durch jeden Verkehr.",
    "Der schönste Blick auf die Schlange.",
    "Zum Feiern programmiert. Den Schalter fand noch keiner.",
    "Beendet jeden Abend mit demselben Witz.",
]


def texts(players, products):
    from xml.sax.saxutils import escape
    tables = {"strings": [], "Data": [], "Quests": [], "PIS": [], "SpecialEvents": [], "Tut": [], "Notes": []}
    for line in open(os.path.join(HERE, "texts.tsv")):
        tag, en, *rest = line.rstrip("\n").split("\t")
        rest += ["", ""]
        tables["strings"].append((tag, en, rest[0] or en, rest[1] or en))
    for p in products: tables["strings"].append((p["uniqueID"].split("_")[0], p["productName"], PRODUCTS_DE.get(p["productName"], p["productName"]), p["productName"]))
    for p in players: tables["PIS"] += [(f"PIS{p['id']}Name",) + (p["name"],) * 3, (f"PIS{p['id']}Desc3", p["description3"], DESCRIPTIONS_DE[p["id"]], p["description3"])]
    data = tables["Data"]
    for i, a in enumerate(ARENAS): data.append((f"Arena{i}",) + (a[0],) * 3)
    for n, c in CHESTS.items(): data.append((f"Chest{n}", c[0], CHESTS_DE.get(c[0], c[0]), CHESTS_HI.get(c[0], c[0])))
    data.append(("CrowdChest", "Crowd Chest", CHESTS_DE["Crowd Chest"], CHESTS_HI["Crowd Chest"]))
    for i, s in enumerate(SEASONS): tables["strings"].append((f"SeasonName{i + 1}", s[0], s[1], s[0]))
    for i, a in enumerate(AVATARS): data.append((f"Avatar{i}", a[0], AVATARS_DE[i], a[0]))
    for i, e in enumerate(EMOTES): data.append((f"Emote{i}", e[0], EMOTES_DE[i], e[0]))
    for e in json.load(open(OUT + "/bundles/pointevent/PointEventData.json"))["infos"]: data.append((e["eventName"].replace(" ", ""), e["eventDescription"], "Jede gewonnene Menge zählt.", e["eventDescription"]))
    for qid, group, kind, category, target, text, pays in QUESTS:
        tables["Quests"].append((f"Quest{qid}", text.replace("NUM", "{0}"), (QUESTS_DE if "NUM" in text else QUESTS_DE_ONE)[kind].replace("NUM", "{0}"), text.replace("NUM", "{0}")))
    for e in json.load(open(OUT + "/bundles/specialevent/SpecialEventsData.json"))["specialEventInfos"]:
        tables["SpecialEvents"].append((e["uniqueID"] + "|Title",) + (e["eventName"],) * 3)
        for i, m in enumerate(e["eventDescription"]): tables["SpecialEvents"].append((f"{e['uniqueID']}|Message{i}", m["message"], EVENTS_DE[m["message"]], m["message"]))
    tables["Tut"] = tutorial()
    for i, ((title, date, sections), german) in enumerate(zip(UPDATE_NOTES, UPDATE_NOTES_DE, strict=True)):
        tag = f"Note{len(UPDATE_NOTES) - i}"
        tables["Notes"].append((tag, title, german[0], title))
        tables["Notes"] += [(f"{tag}-{n}", text, german[n + 1], text) for n, (picture, text) in enumerate(sections)]
    used = set()
    for table, rows in tables.items():
        for n, (tag, english, german, hindi) in enumerate(rows):
            if hindi != english or english not in HINDI: continue
            rows[n] = (tag, english, german, HINDI[english])
            used.add(english)
        seen = [r[0] for r in rows]
        check(len(seen) == len(set(seen)), f"{table}: a text twice: {[t for t in seen if seen.count(t) > 1][:3]}")
        for r in rows:
            places = [set(re.findall(r"\{\d", t)) for t in r[1:]]
            check(places[1] <= places[0] and places[2] <= places[0], f"{r[0]}: other places for numbers than in English")
        for n, language in enumerate(("EN", "DE", "HI")):
            body = "".join('  <string name="%s" text="%s"/>\n' % (escape(r[0], {'"': "&quot;"}), escape(r[n + 1].replace("\\n", "\n"), {'"': "&quot;", "\n": "&#10;"})) for r in rows)
            merge(f"resources/Localization/{table}-{language}.xml", body, "<!-- %s -->", "</resources>")
    check(used == set(HINDI), f"Hindi for what nobody says: {sorted(set(HINDI) - used)[:3]}")


def tutorial():
    """Short guides after the first match. Each ends with what the player does, never with a lecture."""
    import guides
    said = []
    names = []
    for asset, steps in guides.GUIDES.items():
        rows = []
        for n, step in enumerate(steps):
            events = []
            for k, (kind, *params) in enumerate(step.get("events", [])):
                shown = [p for p in params if isinstance(p, tuple)]  # texts come as (EN, DE, HI)
                for t, text in enumerate(shown): said.append((f"{asset}{n}{k}{t}", *text))
                events.append({"eventType": kind, "eventParams": [p[0] if isinstance(p, tuple) else str(p) for p in params], "eventDelay": 0, "requiredAction": "Automatic", "requiredActionCount": 1,
                               "triggersCallbacks": False, "repeatable": False})
            last = n == len(steps) - 1
            rows.append({"SectionHeader": step["about"], "VisualStep": not step.get("quiet"), "continueAction": step["until"], "cancelAction": step.get("cancel", "None"), "continueDelay": 0, "tapDelay": 0.4,
                         "triggerConditions": [{"condition": c[0], "conditionParams": [str(x) for x in c[1:] if not isinstance(x, dict)], "specificFailStep": next((x["else"] for x in c if isinstance(x, dict)), 0)} for c in step.get("when", [])], "conditionFailStep": 0,
                         "triggerTimings": [{"timing": t, "timingParams": []} if isinstance(t, str) else {"timing": t[0], "timingParams": [str(x) for x in t[1:]]} for t in step.get("timing", [])], "tutorialEvents": events, "EndTutorialSection": last, "TutorialCheckpoint": False})
        check(rows[0]["triggerTimings"] and asset.isalnum(), asset + ": must begin somewhere")
        write(f"bundles/tutorial/{asset}.json", {"initialElement": 0, "TutorialID": steps[0].get("id", asset), "SkipIfDataResets": True, "tutorialSteps": rows})
        names.append(asset)
    write("bundles/tutorial/TutorialList.json", {"names": names})
    return said


if __name__ == "__main__":
    live = sys.argv[1] if len(sys.argv) > 1 else "2027-01"  # the first month of the seasons and events
    players = cards()
    arenas(players)
    chests()
    products = shop()
    quests()
    events(players, live)
    cosmetics()
    samples(live)
    texts(players, products)
    print("\n".join(faults) if faults else "All checks passed.")
    sys.exit(bool(faults))
