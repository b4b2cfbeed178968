#!/usr/bin/env python3
"""Simulates the first weeks of the card game: tools/cards/data/fortnight.py [runs] [days, at least 7]
Prints the progress of a free player day by day, then medians. Most rules come from the data, or from the game's source
with rule(). Repeated here are the trophies for a win streak (GetTrophiesForWinStreak), the coins for a win (Arena::Prize)
and the choice of quests (QuestManager.cpp). The income from deals and ads is only estimated, in get_deals()."""
import json, os, random, re, statistics, sys
from itertools import groupby

sys.dont_write_bytecode = True  # no __pycache__ next to the tables
import match
import tables
from files import rule
from rewards import CHEST_TYPES

C = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "..", "..", "content")
load = lambda p: json.load(open(f"{C}/{p}.json"))
CARDS = load("resources/Data/players")["playerStatic"]
UPGRADE = {r["rarity"]: r for r in load("resources/Data/inventoryUpgrade")["upgrade"]}
ARENA = load("resources/Data/arena")["arena"]
ROAD = load("resources/Data/trophyRewards")["rewards"]
CHEST = {(c["chestType"], c["arena"]): c for c in load("resources/Data/chestsNew")["chestsData"]}
BRACKETS = load("bundles/data/trophyMatchmaking")["trophyMatchmaking"]
QUESTS = load("resources/Data/quests")["quests"]
QUEST_RULES = load("resources/Data/questManager")
CHECK_IN = load("bundles/data/DailyCheckInRewards")["rewards"]
PASS = load("bundles/battlepass/BattlePass_1")
DEALS = load("bundles/data/dailyDealsLow")["allDeals"]
POINTS = load("bundles/pointevent/PointEventRewards_0")["rewards"]
RARITY = list(tables.RARITIES.values())
KINDS = [kind for kind, title in tables.KINDS]
CYCLE = [int(n) for n in re.findall(r"\d+", rule("matches/controller/MatchRewards.cpp", r"chestCycle\[\] = \{(.*?)\}"))]
CYCLE_GOES_ON = int(rule("matches/controller/MatchRewards.cpp", r"cycleGoesOnAt = (\d+)"))
PRIZE = int(rule("record/matches/ArenaInfo.h", r"prizePerStake = (\d+)"))
STREAK_STEP = int(rule("matches/controller/MatchTrophies.cpp", r"perWin = (\d+)"))
STREAK_MOST = int(rule("matches/controller/MatchTrophies.cpp", r"mostForStreak = (\d+)"))
START_COINS = int(rule("record/player/UserData.h", r"newPlayerCoins = (\d+)"))
START_GEMS = int(rule("record/player/UserData.h", r"newPlayerGems = (\d+)"))
BEGINS_UNTIL, BEGINNERS_RIVAL = (float(rule("matches/streets/MatchScreen.cpp", rf"\b{name} = ([\d.]+)")) for name in ("beginnerTrophies", "beginnerMistakes"))
HABIT, REMEMBERED = (int(rule("matches/streets/MatchScreen.cpp", rf"\b{name} = (\d+)")) for name in ("habitCount", "remembered"))
FREE_CHEST_HOURS = int(rule("store/chests/FreeChestTimer.h", r"freeChestEvery = (\d+) \* TimeSpan::perHour"))
PLACES = int(rule("record/chests/ChestSlotInfo.h", r"slotCount = (\d+)"))
PAID_WINS = int(rule("record/player/UserData.h", r"maxDailyWinCount = (\d+)"))
WELCOME = next(offer for offer in tables.OFFERS if offer["key"] == "welcome")
MOST_TIERS = max(w["tier"] for w in PASS["rewards"])
HOURS = {0: 0} | {n: int(rule("record/chests/ChestSlotInfo.cpp", rf"ChestType::{chest}:[^{{]*{{(\d+) \* hour"))
                  for n, chest in {1: "SilverChest", 2: "GoldChest", 10: "GiantChest", 11: "MagicalChest"}.items()}


class Player:
    def __init__(self, seed, payer=False, skill="person", per_session=4, ads=True):
        self.r = random.Random(seed)
        self.payer, self.ads, self.per = payer, ads, per_session
        self.choose = getattr(match, skill)
        self.coins, self.gems, self.trophies, self.best, self.tickets = START_COINS, START_GEMS, 0, 0, 0
        self.level = {c["id"]: 0 for c in CARDS if c["starter"]}
        self.copies = dict.fromkeys(range(len(CARDS)), 0)
        self.orders = []
        self.streak = self.cycle = self.hearts = self.points = self.wins = self.games = self.bonus = self.opened = 0
        self.slots, self.claimed, self.tiers, self.event = [], set(), set(), set()
        self.free = -99
        self.log, self.earned, self.given, self.done = [], {}, {}, {}
        if payer:  # buys the first offer and a pack of gems
            self.coins += WELCOME["coins"]
            self.gems += WELCOME["gems"] + tables.GEM_PACKS[1][2]
            self.open_chest(CHEST_TYPES.index(WELCOME["chest"]))

    # -- income
    def arena(self): return max(a["id"] for a in ARENA if a["trophyMin"] <= self.trophies)

    def tier(self): return self.hearts // PASS["data"]["passTierLength"]

    def note(self, what): self.today.append(what) if hasattr(self, "today") else None

    def add(self, card, n):
        if card not in self.level:
            self.level[card] = 0
            n -= 1
            self.note("card " + CARDS[card]["name"])
        self.copies[card] += max(n, 0)

    def pool(self, rarity, new=False):
        return [c["id"] for c in CARDS if c["rarity"] == rarity and c["arena"] <= self.arena() and not (new and c["id"] in self.level)]

    def coin(self, n, why):
        self.coins += n
        self.earned[why] = self.earned.get(why, 0) + n
        if why != "quests": self.quest("EarnGold", n)

    def open_chest(self, kind, arena=None):
        arena = self.arena() if arena is None else arena
        c = CHEST.get((kind, arena)) or [v for (k, a), v in CHEST.items() if k == kind][-1]
        self.opened += 1
        self.coin(self.r.randrange(c["goldMin"], max(c["goldMax"], c["goldMin"] + 1)), "chests")
        self.gems += self.r.randrange(c["gemMin"], max(c["gemMax"], c["gemMin"] + 1))
        for r in RARITY:
            for count, new in ((c["guaranteedCards" + r], False), (c["newCards" + r], True)):
                cards = self.pool(r, new) or self.pool(r)
                if not count or not cards: continue
                chosen = self.r.sample(cards, min(len(cards), c["cardChunks" + r]))
                for i, card in enumerate(chosen): self.add(card, count // len(chosen) + (count % len(chosen) if i + 1 == len(chosen) else 0))
            if self.r.random() < c["extraCardChance" + r] and self.pool(r): self.add(self.r.choice(self.pool(r)), 1)
        self.quest("UnlockChest", 1)

    def take(self, w):
        kind, n = w["rewardType"], w["amount"]
        if kind in ("Gold", "Coins"): self.coin(n, "rewards")
        elif kind in ("Gem", "Gems"): self.gems += n
        elif kind == "EventTicket": self.tickets += n
        elif kind == "Chest": self.open_chest(CHEST_TYPES.index(w["rewardId"]))
        elif kind == "Card": self.add(self.r.choice(self.pool(w["rewardId"])), n) if self.pool(w["rewardId"]) else None
        else: self.note(kind.lower())

    # -- what the player does
    def quest(self, kind, n):
        for q in getattr(self, "quests", []):
            if q["type"] == kind and q["left"] > 0:
                q["left"] -= n
                if q["left"] <= 0:
                    self.done[q["id"]] = self.done.get(q["id"], 0) + 1
                    for what, much, which in q["pays"]:
                        if what == "Hearts":
                            much = much if self.payer else min(much, PASS["data"]["dailyLimit"] - self.hearts_today)
                            self.hearts += much; self.hearts_today += much
                            if much and kind != "EarnHearts": self.quest("EarnHearts", much)
                        elif what == "Gold": self.coin(much, "quests")
                        elif what == "Cards": self.add(self.r.choice(self.pool(RARITY[int(which)])), much)
                        else: self.gems += much
                    if q["cat"] in ("Daily", "Ad"): self.quest("ClearDaily", 1)
                    if q["cat"] == "Weekly": self.quest("ClearWeekly", 1)

    def new_quests(self, day):
        def make(q):
            self.given[q["ID"]] = self.given.get(q["ID"], 0) + 1
            return {"id": q["ID"], "type": q["qType"], "left": q["qTarget"], "pays": list(zip(q["rType"], q["rQuantity"], q["rSpecial"])), "cat": q["qCategory"]}
        def whose_turn(category, period, in_order):  # the first sets come in order, the others at random
            others = sorted({q["Set"] for q in QUESTS if q["qCategory"] == category and q["Set"] > in_order})
            return period if period <= in_order else self.r.choice(others)
        pick = whose_turn("Daily", day + 1, QUEST_RULES["ftueDailyQuestSets"])
        old = [q for q in getattr(self, "quests", []) if q["cat"].startswith("Weekly")]
        if day % 7 == 0:
            week = whose_turn("Weekly", day // 7 + 1, QUEST_RULES["ftueWeeklyQuestSets"])
            old = [make(q) for q in QUESTS if (q["qCategory"] == "Weekly" and q["Set"] == week) or q["qCategory"] == "WeeklyBonus"]
        self.quests = [make(q) for q in QUESTS if (q["qCategory"] == "Daily" and q["Set"] == pick) or q["qCategory"] == "Bonus" or (q["qCategory"] == "Ad" and self.ads)] + old

    def pull(self, card): return CARDS[card]["overall"][self.level[card]]

    def line_up(self): return [max((c for c in self.level if CARDS[c]["type"] == k), key=self.pull) for k in KINDS]

    def upgrade(self):
        keep = 3 * ARENA[self.arena()]["betAmount"]
        while True:
            best, team = None, self.line_up()
            for c, l in self.level.items():
                row = UPGRADE[CARDS[c]["rarity"]]
                if l + 1 >= len(row["required"]) or self.copies[c] < row["required"][l] or self.coins - row["currency"][l] < keep: continue
                key = (c not in team, row["currency"][l])
                if best is None or key < best[0]: best = (key, c, row["required"][l], row["currency"][l], row["experience"][l])
            if not best: return
            key, c, copies, coins, xp = best
            self.copies[c] -= copies; self.coins -= coins; self.level[c] += 1; self.bonus += xp; self.upgrades += 1
            self.quest("UpgradeTower", 1)

    def rival(self):
        b = next(b for b in BRACKETS if b["trophyBracketMin"] <= self.trophies <= b["trophyBracketMax"])
        ok = RARITY[:RARITY.index(b["maxRarity"]) + 1]
        team = []
        for i, k in enumerate(KINDS):
            c = self.r.choice([c for c in CARDS if c["type"] == k and c["arena"] <= b["cardArenaMax"] and c["rarity"] in ok])
            r = c["rarity"].lower()
            team.append((round(c["overall"][self.r.randint(b[r + "LevelMin"], b[r + "LevelMax"])] * b["statSuppressor"]), i))
        return team

    def game(self):
        a = ARENA[self.arena()]
        if self.coins < a["betAmount"]: self.broke += 1; return
        self.coins -= a["betAmount"]
        before = self.trophies
        self.trophies = max(0, self.trophies + a["trophyLose"])
        streak, self.streak = self.streak, 0
        first = self.games == 0  # everybody wins the first match
        habits = [[order for order in orders if sorted(order) == [0, 1, 2, 3, 4] and orders.count(order) >= HABIT] for orders in zip(*self.orders)]
        computer = match.computer(False, *(habits or ((), ())), errs=BEGINNERS_RIVAL * max(0, 1 - before / BEGINS_UNTIL))
        order = []
        won, lost, _ = match.play([(self.pull(c), i) for i, c in enumerate(self.line_up())], self.rival(), match.noting(self.choose, order), computer, self.r)
        self.orders = ([order] + self.orders)[:REMEMBERED]
        self.games += 1; self.played += 1
        self.points += won
        if won > lost or first:
            self.wins += 1; self.won += 1; self.streak = streak + 1
            self.trophies = before + a["trophyWin"] + max(0, min(STREAK_MOST, STREAK_STEP * (self.streak - 1)))
            if self.won <= PAID_WINS: self.coin((1 + PRIZE) * a["betAmount"] + self.r.randint(a["coinGrantWinMin"], a["coinGrantWinMax"]), "matches")
            self.quest("GainTrophy", self.trophies - before)
            if len(self.slots) < PLACES:
                if self.cycle == len(CYCLE): self.cycle = CYCLE_GOES_ON
                self.slots.append({"kind": CYCLE[self.cycle], "arena": a["id"], "ready": None}); self.cycle += 1
        self.quest("PlayAnyGame", 1)
        self.best = max(self.best, self.trophies)

    def chests(self, now, until):
        for s in [s for s in self.slots if s["ready"] is not None and s["ready"] <= now]:
            self.slots.remove(s); self.open_chest(s["kind"], s["arena"])
        for s in [s for s in self.slots if s["kind"] == 0]: self.slots.remove(s); self.open_chest(0, s["arena"])
        running = [s["ready"] for s in self.slots if s["ready"] is not None]
        waiting = sorted((s for s in self.slots if s["ready"] is None), key=lambda s: (HOURS[s["kind"]] > until - now, -HOURS[s["kind"]]))
        if self.payer:  # with the pass, chests are unlocked one after the other
            for s in waiting: s["ready"] = max(running + [now]) + HOURS[s["kind"]]; running.append(s["ready"])
        elif waiting and not running: waiting[0]["ready"] = now + HOURS[waiting[0]["kind"]]

    def get_deals(self):
        self.gems += 3  # the free deal
        self.quest("BuyDailyDeal", 1)
        if self.ads:
            self.quest("WatchAd", 1)
            self.gems += 6
        for d in DEALS:  # buys deals for coins if enough are left for matches
            if d["Arena"] != self.arena() + 1 or d["Slot"] not in (1, 3) or d["Class"] not in RARITY: continue
            if self.coins > 2.5 * d["Price"] + 3 * ARENA[self.arena()]["betAmount"] and self.pool(d["Class"]):
                self.coins -= d["Price"]
                self.buy_cards(d["Class"], d["Payout"])

    def buy_cards(self, rarity, n):
        self.add(self.r.choice(self.pool(rarity)), n)
        self.quest("BuyDailyDeal", 1)

    def claim(self, rewards, claimed, earned, quest=None):
        for i, w in enumerate(rewards):
            if i in claimed or not earned(w): continue
            claimed.add(i)
            self.take(w)
            if quest: self.quest(quest, 1)

    def day(self, day):
        self.today, self.upgrades, self.played, self.won, self.broke, self.hearts_today = [], 0, 0, 0, 0, 0
        self.new_quests(day)
        arena = self.arena()
        self.take(CHECK_IN[day % 28])
        self.get_deals()
        for begin, end in ((8, 13), (13, 19), (19, 22), (22, 32)):  # hours from one visit to the next
            now, until = day * 24 + begin, day * 24 + end
            if now - self.free >= FREE_CHEST_HOURS:
                self.free = now
                self.open_chest(0)
            self.chests(now, until)
            self.upgrade()
            for _ in range(self.per): self.game()
            if self.gems >= (60 if self.payer else 110) and self.pool("Epic"):
                self.gems -= 60
                self.buy_cards("Epic", 1)
            self.claim(ROAD, self.claimed, lambda w: w["trophy"] <= self.trophies, "EarnTrophyRoad")
            self.claim(PASS["rewards"], self.tiers, lambda w: w["tier"] <= self.tier() and (self.payer or not w["premium"]))
            self.claim(POINTS, self.event, lambda w: day < 12 and w["points"] <= self.points)
            self.chests(now, until)
            self.upgrade()
        if self.arena() > arena: self.note("arena " + ARENA[self.arena()]["name"])
        pulls = [self.pull(c) for c in self.line_up()]
        self.log.append(dict(day=day + 1, trophies=self.trophies, played=self.played, won=self.won, broke=self.broke, upgrades=self.upgrades, cards=len(self.level), coins=self.coins, gems=self.gems,
                             pull=sum(pulls) / 5, bonus=self.bonus, tier=self.tier(), opened=self.opened, new=list(self.today), arena=self.arena()))


def run(n, days, **who):
    players = []
    for seed in range(n):
        p = Player(seed, **who)
        for d in range(days): p.day(d)
        players.append(p)
    return players


if __name__ == "__main__":
    runs, days = int(sys.argv[1]) if len(sys.argv) > 1 else 12, int(sys.argv[2]) if len(sys.argv) > 2 else 14
    month = run(runs, 28)
    rate = {q["ID"]: sum(p.done.get(q["ID"], 0) for p in month) / max(1, sum(p.given.get(q["ID"], 0) for p in month)) for q in QUESTS}
    print("quests met least often in four weeks:", ", ".join(f"{q['qDescription'].replace('NUM', str(q['qTarget']))} {100 * rate[q['ID']]:.0f} %" for q in sorted(QUESTS, key=lambda q: rate[q["ID"]])[:6]))
    print("four weeks, free: pass tiers", sorted(p.log[-1]["tier"] for p in month), f"of {MOST_TIERS}; road rewards taken", sorted(len(p.claimed) for p in month), "of", len(ROAD), "; point event", sorted(len(p.event) for p in month), "of", len(POINTS))
    for text, who in (("free, 16 matches a day", {}), ("free, no ads", dict(ads=False)), ("free, guesses", dict(skill="anybody")), ("buys pass and welcome", dict(payer=True)), ("free, 48 matches a day", dict(per_session=12))):
        ps = run(runs, days, **who)
        if not who:
            typical = sorted(ps, key=lambda p: p.trophies)[len(ps) // 2]
            for l in typical.log:
                new = [x.split(" ", 1)[1] if x[:5] in ("card ", "arena") else x for x in l["new"]]
                print(f"{l['day']:3d} {l['trophies']:5d} trophies {l['won']:2d}/{l['played']:2d} won  {l['cards']:2d} cards  {l['upgrades']:2d} upgrades  pull {l['pull']:.1f}  {l['coins']:5d} coins {l['gems']:4d} gems  bonus {l['bonus']:3d}%  tier {l['tier']:2d}  {', '.join(new)}")
            print("coins from:", {k: round(statistics.median(p.earned.get(k, 0) for p in ps)) for k in typical.earned})
        mid = lambda f, d=-1: statistics.median(f(p.log[d]) for p in ps)
        fresh = [sum(bool(l["new"]) for l in p.log) / days for p in ps]
        gap = lambda p, dull: max((sum(1 for _ in g) for k, g in groupby(map(dull, p.log)) if k), default=0)
        idle, dry = max(gap(p, lambda l: not l["new"] and not l["upgrades"]) for p in ps), statistics.median(gap(p, lambda l: not l["new"]) for p in ps)
        print(f"{text:24s} day 1/3/7/{days}: trophies {mid(lambda l: l['trophies'], 0):.0f} {mid(lambda l: l['trophies'], 2):.0f} {mid(lambda l: l['trophies'], 6):.0f} {mid(lambda l: l['trophies']):.0f}, cards {mid(lambda l: l['cards'], 0):.0f} "
              f"{mid(lambda l: l['cards'], 2):.0f} {mid(lambda l: l['cards'], 6):.0f} {mid(lambda l: l['cards']):.0f}, pull {mid(lambda l: l['pull']):.1f}, won {100 * sum(l['won'] for p in ps for l in p.log) / max(1, sum(l['played'] for p in ps for l in p.log)):.0f} %, "
              f"new on {100 * statistics.mean(fresh):.0f} % of days, longest stretch without {dry:.0f} days, without upgrade either {idle}, broke {sum(l['broke'] for p in ps for l in p.log)}x, upgrades/day {statistics.mean(l['upgrades'] for p in ps for l in p.log):.1f}, "
              f"bonus {mid(lambda l: l['bonus']):.0f} %, tier {mid(lambda l: l['tier']):.0f}, gems {mid(lambda l: l['gems']):.0f}, coins {mid(lambda l: l['coins']):.0f}, chests/day {mid(lambda l: l['opened']) / days:.0f}")
