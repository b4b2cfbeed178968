"""The card game's events: permanent ones, guest tables and crowd weeks."""
import re
from datetime import datetime, timedelta

import words
from files import check, check_drawn, keep_ids, stored, write
from rewards import reward
from tables import *

CARD = {row[1]: (row[0], kind) for kind, rows in CARDS.items() for row in rows}  # id and kind of each card, by name
ALWAYS = {"timeRestricted": False, "startTime": 0, "endTime": 0, "previewTime": 0, "hideWhenFinished": False,
    "everyYear": False}


def day(month, number): return datetime.fromisoformat(f"{month}-{number:02d}")


def ticks(moment): return int((moment - datetime(1, 1, 1)).total_seconds()) * 10_000_000


def line_up(names):
    cards = [CARD.get(name, (-1, "no such card")) for name in names]
    check([kind for number, kind in cards] == [k[0] for k in KINDS],
        f"an event's line-up has one card of each kind, in order: {names}")
    return {"ids": [number for number, kind in cards]}


def special_event(picture, key, name, lines, kind, gems, gems_again, arena, wins, losses, line_ups, time=ALWAYS):
    rewards = len(EVENT_REWARDS[kind])
    check(rewards == wins, f"{name}: {wins} wins end it, but EVENT_REWARDS pays {rewards} for {kind}")
    words.add_name("SpecialEvents", key + "|Title", name)
    for i, line in enumerate(lines): words.add_words("SpecialEvents", f"{key}|Message{i}", line)
    check_drawn(f"specialevent/EventImage_{picture}", "banners.json")
    rosters = [line_up(names) for names in line_ups]
    # If "collectRewardsEachMatch" is False, the player is promised the EventChest of arena N after N wins, so
    # event_rewards() has to return it with that "rewardArena". A player without a win is offered the reward for one
    # win, and the window doesn't name an avatar or emote in it.
    return {
        "eventName": name, "eventGraphicIndex": picture, "eventDescription": [{"message": line} for line in lines],
        "eventType": kind, "eventTypeID": EVENT_KINDS[kind], "uniqueID": key, "eventCostGems": gems,
        "retryEventCostGems": gems_again, "maxWins": wins, "maxLoses": losses, "arenaUnlock": arena, "titleColour": 0,
        "maxEntry": -1, "allowRetryEvent": True, "maxRetries": 1, "allowUseTickets": True, "eventCostTickets": 1,
        "firstEntryFree": True, "collectRewardsEachMatch": True, "totalMatches": 0, **time, "useEventRoster": False,
        "rosterIncludesInventory": False, **EVENT_LEVELS,
        "critOverride": 0.0, "startingResources": 0,  # not used by matches so far
        "validEventIds": sorted({i for r in rosters for i in r["ids"]}) if len(rosters) > 1 else rosters[0]["ids"],
        "eventRosters": rosters}


def guest_table(picture, month, name, line, trucks):
    first = day(month, 1)
    time = {"timeRestricted": True, "startTime": ticks(first), "endTime": ticks(day(month, 15)),
        "previewTime": ticks(first - timedelta(days=3)), "hideWhenFinished": True, "everyYear": True}
    last_line, *rules = GUEST_TABLE
    key = f"{name.lower().replace(' ', '_')}_{month.replace('-', '_')}"
    return special_event(picture, key, name, (line, last_line), *rules, [trucks], time)


def special_events():
    always, guests = [special_event(*row) for row in EVENTS], [guest_table(*row) for row in GUEST_TABLES]
    months = [row[1][5:] for row in GUEST_TABLES]  # they return every year, and each one ends the previous one
    check(months == sorted(set(months)), "GUEST_TABLES: one for each month, in order")
    kinds = [row[4] for row in EVENTS] + [GUEST_TABLE[1]]
    check(len(set(kinds)) == len(kinds), "two events of the same kind at the same time: each would remove the player from the other")
    events = always + guests
    path = "bundles/specialevent/SpecialEventsData.json"
    keep_ids(path, events, "eventGraphicIndex", "uniqueID")
    write(path, {"specialEventInfos": events})


def event_rewards():
    for rows in EVENT_REWARDS.values():
        check(not any(r[0] == "EventTicket" for r in rows), "tickets must not pay tickets")
    write("bundles/specialevent/SpecialEventRewards.json", {"eventRewardCatalogs": [
        {"eventId": EVENT_KINDS[kind], "rewards": [reward(i, *r, trophy=0) for i, r in enumerate(rows, 1)]}
        for kind, rows in EVENT_REWARDS.items()]})


def crowd_weeks():
    weeks = [{
        "eventName": name, "eventDescription": CROWD_WEEK, "eventStartTimeTicks": ticks(day(month, 15)),
        "eventEndTimeTicks": ticks(day(month, 28)),
        "eventGraphicIndex": 1, "eventId": int(month.replace("-", "")),  # the points are stored under this number
        "everyYear": True}
        for month, name in CROWD_WEEKS]
    for month, name in CROWD_WEEKS: words.add_words("Data", name.replace(" ", ""), CROWD_WEEK)
    path = "bundles/pointevent/PointEventData.json"
    names, months = [name for _, name in CROWD_WEEKS], {month[5:] for month, _ in CROWD_WEEKS}
    check(len(months) == len(names), "CROWD_WEEKS: one for each month, because they return every year")
    for name in re.findall(r'"eventName": "(.*?)"', stored(path)):
        check(name in names, f"CROWD_WEEKS: {name} is missing, but save data stores its rewards under this name")
    keep_ids(path, weeks, "eventId", "eventName")
    write(path, {"infos": weeks})
    crowds = [row[1] for row in CROWD_REWARDS]
    check(crowds == sorted(set(crowds)), "points must be in ascending order")
    rewards = [reward(number, *what, points=at) for number, at, *what in CROWD_REWARDS]
    keep_ids("bundles/pointevent/PointEventRewards_0.json", rewards, "uniqueID")
    write("bundles/pointevent/PointEventRewards_0.json", {"rewards": rewards})


def invitations():
    """A popup about Mirror Street, and better deals for players who return after a break."""
    write("bundles/popups/CustomPopupData.json", {"customPopupInfos": [{
        "enabled": True, "prefabName": "PopupMirrorStreet", "playerPrefKey": "MirrorStreet", "popupAfterSeason": False,
        "allowQueuedPopups": False, **{k: ALWAYS[k] for k in ("timeRestricted", "startTime", "endTime")},
        "minTrophies": 300, "maxTrophies": 1000000, "activeEventType": 0, "activeEventUniqueID": "",
        "unlessEntered": "mirror_street",
        "maxTimesShown": 1, "skipAndroid": False, "oncePerSession": True}]})
    comeback = lambda number, case, **more: {
        "id": number, "enabled": True, "experimentChurn": False, "experimentValue": 0, "startCase": case,
        "timeRestricted": False, "startTime": 0, "endTime": 0, "minTrophies": 200, "maxTrophies": 1000000,
        "churnDays": 5, "cooldownDays": 30, "dailyDealChurn": True, **more}
    write("bundles/data/ChurnData.json", {"churnData": [
        comeback(1, "FireChurn", newCardChurn=True, cardOrigins=["ChestSlot", "DailyDealCard"],
                 cardRarities=["Rare", "Epic"], endCases=["LegendaryDailyDeal", "UnlockLegendary"],
                 endCaseCount=[1, 1]),
        comeback(2, "FireChurnPayer", newCardChurn=False, cardOrigins=[], cardRarities=[], endCases=["DailyDeal"],
                 endCaseCount=[1])]})
