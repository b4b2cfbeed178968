"""Chests, daily deals and everything that costs real money."""
import json
import re

import words
from files import check, check_drawn, merge, stored, write
from rewards import KNOWN
from tables import *


def chests():
    rows = []
    for kind, (number, name, coins, gems, copies, chunks, new, extra, price) in CHESTS.items():
        words.add_words("Data", f"Chest{number}", name)
        grows = any(coins + copies[:2])  # otherwise one row covers all arenas
        for arena in range(len(ARENAS) - 1 if grows else 1):  # nobody reaches the last one
            grow = 1 + CHEST_GROWTH * arena
            first = kind == FIRST_BASKETS["chest"] and arena < FIRST_BASKETS["arenas"]
            fresh = FIRST_BASKETS["new"] if first else new
            least, most = (round(c * grow) for c in coins)
            row = {
                "chestType": number, "chestName": name, "cardPool": FIRST_BASKETS["pool"] if first else "BasicCardPool",
                "arena": arena, "shopPrice": price,
                "goldMin": least, "goldMax": most, "gemMin": gems[0], "gemMax": gems[1]}
            many = [round(copies[0] * grow), round(copies[1] * grow), copies[2], copies[3]]
            for r, c, k, n, x in zip(RARITIES.values(), many, chunks, fresh, extra):
                # Otherwise some cards would have no copies
                check(c >= k or (c == 0 and n >= k), f"{name}: fewer {r} copies than cards")
                row.update({"guaranteedCards" + r: c, "cardChunks" + r: k, "newCards" + r: n, "extraCardChance" + r: x})
            rows.append({**row, "specialCardGrantId": [0, 0, 0], "specialCardGrantQuantity": [0, 0, 0]})
    words.add_words("Data", "CrowdChest", "Crowd Chest")
    write("resources/Data/chestsNew.json", {
        "chestsData": rows, "goalChestData": {"chestName": "Crowd Chest", "chestTarget": 24, "chestCooldown": 20},
        "dailyDealData": NEW_CARD_DEALS})
    write("bundles/data/Rarity.json", {"cardsRarity": {"Common": 0, "Rare": 0, "Epic": 0, "Legendary": 0, "All": 1}})


def deal(arena, slot, what, price, pays, in_gems, share=1.0, category=""):
    return {
        "Arena": arena, "Slot": slot, "Class": what, "Price": price, "Payout": pays, "IsGems": in_gems,
        "Percent": share, "ID": "ALL", "IDChance": "", "CardPool": "BasicCardPool", "Category": category}


def deals_of(arena, slot, cheaper):
    opens = DEAL_SLOTS_OPEN[slot]
    if opens > arena: return [{**deal(arena, slot, "Locked", 0, opens, False), "ID": "", "CardPool": ""}]
    grow = 1 + DEAL_GROWTH * (arena - 1)
    amount = lambda v, factor: round(int(v[1:]) * grow * factor) if isinstance(v, str) else v
    rows = []
    for share, what, price, pays, in_gems in DEALS[slot]:
        check(what != "Chest", "plain chests aren't allowed as deals: their tile doesn't notice a purchase")
        check((slot == 0) == (price == 0), "slot 0 must be free, all others must have a price")
        check(slot == 0 or what not in ("Gems", "Coins"), "gems and coins are only allowed in slot 0, because their tiles have no price")
        less = 1.0 if in_gems else cheaper
        copies = max(1, amount(pays, less if price else 1.0))
        # Both numbers are rounded, but a copy never costs more than in the larger deal.
        cost = min(amount(price, less), amount(price, 1.0) * copies // amount(pays, 1.0))
        rows.append(deal(arena, slot, what, cost, copies, in_gems, share))
    return rows


def deals():
    for slot, choices in DEALS.items():
        check(abs(sum(c[0] for c in choices) - 1) < 1e-9, f"slot {slot}: probabilities must add up to 1")
    # The second list is for players with few coins.
    for asset, cheaper in (("resources/Data/dailyDeals", 1.0), ("bundles/data/dailyDealsLow", 0.6)):
        rows = [row for arena in range(1, len(ARENAS)) for slot in DEALS for row in deals_of(arena, slot, cheaper)]
        # Arenas count from 1 here, so with 0 nobody else gets these deals. They appear in the best open slot, whatever
        # slot is set.
        rows += [deal(0, 5, "Legendary", price, 1, True, category=who) for who, price in COMEBACK_DEALS.items()]
        write(asset + ".json", {"allDeals": rows, "deaSlots": len(DEALS)})
    for i, (title, *_) in enumerate(COINS_FOR_GEMS): check_shown("shop_coins", f"cards/coins{i + 1}", title)
    check(max(pays / cost for title, cost, pays in COINS_FOR_GEMS) <= 12.5, "a gem must not buy more than 12.5 coins")
    write("resources/Data/currencyExchange.json", {"entries": [
        {"title": title, "cost": cost, "payout": pays, "imageIndex": i}
        for i, (title, cost, pays) in enumerate(COINS_FOR_GEMS)]})


def check_shown(template, what, title):
    check(f'"{what}"' in stored(f"templates/ui/cards/{template}.json"), f"{title}: {what} is missing in {template}.json")


def product(key, tag, name, price, **more):
    check(not re.search("package|subscription|racepass|noads|starterpack|coin|diamond|keys|eventattempt", key),
        key + " holds a word by which the driving game knows its own products")
    words.add_words("strings", tag, name)
    return {"productID": "rovanta.feast." + key, "uniqueID": tag + "_1", "productName": name,
        "productType": "Consumable", "platform": "", "price": price, **more}


def rate(packs, size):
    """The value of one coin or one dollar in gems, based on the largest pack up to `size`."""
    amount, gems = max([pack for pack in packs if pack[0] <= size] or packs[:1])
    return gems / amount


def gems_for_money(price): return price * rate([(money, gems) for n, money, gems in GEM_PACKS], price)


def times_its_price(row):
    """How many times more the contents of an offer would cost in the shop, rounded down to a tenth."""
    coins = row.get("coins", 0)
    in_gems = row.get("gems", 0) + coins * rate([(pays, cost) for title, cost, pays in COINS_FOR_GEMS], coins)
    for chest in (row.get("chest"), "LegendaryChest" if row.get("card") else None):
        if chest: in_gems += CHESTS[chest][-1]
    return int(10 * in_gems / gems_for_money(row["price"])) / 10


def offer(row):
    """Writes only the fields that a row contains. The game has defaults for the others."""
    unknown = set(row) - set("key name price gems coins chest card arena trophies picture priority after series".split())
    check(not unknown, f"{row['name']}: unknown fields {unknown}")
    check(row.get("card") in (None, "legendary"), row["name"] + ": the only possible card is a legendary one")
    check(row["priority"] >= 0, row["name"] + ": with a priority below 0 it is never offered")
    for kind in ("_Transparent", "_Icon"): check_drawn(f"salebanners/SaleBanner_{row['picture']}{kind}", "banners.json")
    series = {"saleGroup": row["series"], "saleGroupNameAsBanner": True} if "series" in row else {}
    fields = {
        "isSaleItem": True, "popupOffer": True, "saleActiveMinutes": 1440,
        "showAllArenas": row["arena"] < len(ARENAS),  # otherwise it has ended
        "priority": row["priority"], "saleGraphic": row["picture"], "premiumCurrency": row.get("gems"),
        "freemiumCurrency": row.get("coins"), "chestId": row.get("chest"), **series,
        "standardUiPosition": row["arena"],  # for an offer: the arena from which the shop may choose it
        "popupAfterHours": row.get("after"), "reqTrophies": row["trophies"],
        "saleValue": times_its_price(row), "specialGrant": row.get("card")}
    tag = "iapFeast" + row["key"].title().replace(".", "")
    return product(row["key"], tag, row["name"], row["price"], **{k: v for k, v in fields.items() if v is not None})


def products():
    # Nothing uses the positions of packs and passes. They only have to differ from those of the driving game.
    pack = lambda n, price, gems: product(
        f"gems.{n:02d}", f"iapFeastGems{n:02d}", f"{gems:,} gems", price, premiumCurrency=gems,
        standardUiPosition=99 + n)
    rows = [pack(*row) for row in GEM_PACKS]
    for row in rows: check_shown("menu_shop", row["productID"], row["productName"])
    rows += [product(*row, standardUiPosition=110 + i, **{"pass": "feast"}) for i, row in enumerate(PASSES)]
    rows += [offer(row) for row in OFFERS]
    for series in sorted({row["series"] for row in OFFERS if "series" in row}): words.add_words("strings", series, series)
    keys = {p["productID"] for p in rows}
    check(len(keys) == len(rows), "products must have different keys")
    for old in re.findall(r'"(rovanta\.feast\..+?)"', stored("resources/Data/IapData.json")):
        check(old in keys, f"{old} is missing, but somebody may have paid for it and not have received it yet")
    for key, tag, name, price in PASSES:
        check("battle.pass" in key, f"{name}: its key must contain battle.pass, otherwise buyers get nothing")
        tiers = [str(PASS["plusTiers"])] if "plus" in key else []
        check(re.findall(r"(\d+) tiers", name) == tiers, f"{name}: a key with plus brings {PASS['plusTiers']} tiers, any other one none")
    (*_, pass_alone), (*_, name, with_tiers) = PASSES[:2]
    check(PASS["plusTiers"] * PASS["unlockTierPrice"] > gems_for_money(with_tiers - pass_alone),
        f"{name}: these tiers cost less one by one")
    merge("resources/Data/IapData.json", ",\n".join("  " + json.dumps(p) for p in rows) + "\n", "// %s", "]}")


def daily_spin():
    for i, kind, which, n, weight, colour in DAILY_SPIN:
        check(kind != "card" or which in KNOWN["Card"].values() and which.isdigit(), f"prize {i} of the wheel: no card has the id {which}")
        check(kind != "cardrandom" or which in map(str.lower, RARITIES.values()), f"prize {i} of the wheel: no card is {which}")
        check(kind != "chest" or which in KNOWN["Chest"], f"prize {i} of the wheel: no chest is a {which}")
        check_shown("wheel_item", colour, f"prize {i} of the wheel")
    write("resources/Data/dailySpin.json", {"entries": [
        {"uid": i, "type": kind, "id": which, "amount": n, "weight": weight, "color": colour}
        for i, kind, which, n, weight, colour in DAILY_SPIN]})
