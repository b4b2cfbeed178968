#!/usr/bin/env python3
"""Plays random stories of one account on one to three devices, and checks at each start what the player has.

tests/stories.py [COUNT [SEED]]    SEED is that of the first story, and the others count up. A seed repeats its story.

The player switches between devices at random: offline, with a slow cloud or with a wrong clock. They earn and buy
things, close the game immediately or have it killed, sign out and in, and answer "Two saved games". Nothing may be lost
without asking, and nothing may be paid twice. With a single device the player is never asked, unless they have started
a new game after signing out.
"""
import json
import os
import random
import re
import shutil
import subprocess
import sys
import tempfile

GAME = os.environ.get("GAME", "build/release/rovanta")
REWARDS = 14  # reward n pays 4^n coins, so the total shows which rewards a game has, and how often
PACKAGE = 90  # diamonds per BUY, the first package in IapData.json

SIGN_IN = ["click Settings", "wait 1s", 'click "GOOGLE"', 'wait "Continue as" 5s', "press Return"]
CONTINUE = ['wait "already has a saved game" 10s', 'click "Continue that game"', 'wait "Reopen it" 10s']
SIGN_OUT = ["click Settings", "wait 1s", 'click "SIGN OUT"', 'wait "Your cars stay" 5s', "press Return",
            "wait \"You're signed out\" 20s"]
BUY = ["click Diamonds", "wait 2s", "do Diamonds0:CarPurchaseButton.ShopItemClickEvent()", "wait 0.5s", "press Return",
       "wait 0.3s", "press Return", "wait 1s"]


class Fault(Exception):
    pass


def rewards_in(coins):
    counts = {n: coins // 4**n % 4 for n in range(1, REWARDS + 2)}
    if any(count > 1 for count in counts.values()):
        raise Fault(f"paid more than once: {counts}")
    return {n for n, count in counts.items() if count}


class Device:
    def __init__(self, name):
        self.name = name
        self.signed_in = False
        self.has = set()  # the rewards that it had when last checked, and those earned since
        self.killed_with = set()  # those of them that may not have been saved
        self.bought = 0  # packages bought here since the last sign-out


class Story:
    def __init__(self, seed):
        self.luck = random.Random(seed)
        self.folder = tempfile.mkdtemp(prefix="stories")
        self.devices = [Device(name) for name in "abc"[: self.luck.choice([1, 2, 2, 3])]]
        self.cloud = set()  # rewards that are certainly in the cloud
        self.given_up = set()  # rewards that the player's answers have discarded
        self.account_has_game = self.signed_out = False
        self.earned = self.bought = self.starts = 0
        self.told = []

    def run(self, device, steps, online, delay, days):
        """Plays the steps, and returns the game's output."""
        self.starts += 1
        weather = f"{'' if online else ' offline'}{f', cloud {delay} s' if delay else ''}, clock {days:+} days"
        self.told.append(f"{device.name}{weather}: {'; '.join(steps)}")
        day = f"day 2026-01-{10 + days:02} {8 + self.starts // 4:02}:{self.starts % 4 * 15:02}"
        with open(f"{self.folder}/steps.play", "w") as file:
            file.write("\n".join([day, *([] if online else ["device offline"]), *steps]))
        with open(f"{self.folder}/settings.json", "w") as file:
            json.dump({"answers": {"database": {"delay": delay}}}, file)
        env = {"XDG_DATA_HOME": self.folder, "ROVANTA_SETTINGS": f"{self.folder}/settings.json",
               "GLIBC_TUNABLES": "glibc.malloc.hugetlb=1", "LP_NUM_THREADS": "1"}  # halves the start time
        command = [GAME, "--data", f"{self.folder}/{device.name}", "--picture", "none",
                   "--script", f"{self.folder}/steps.play", "--shots", self.folder]
        with open(f"{self.folder}/{self.starts}.log", "w") as log:
            code = subprocess.run(command, env=os.environ | env, stdout=log, stderr=log).returncode
        with open(f"{self.folder}/{self.starts}.log", errors="replace") as log:
            written = log.read()
        if code not in (0, -9):  # -9: the script has killed it
            raise Fault(f"ended with {code}: " + "".join(re.findall(r"\[Play\] line.*", written)))
        return written

    def start(self, device, steps=(), online=True, delay=0.0, days=0, answer="This device"):
        """Starts the game, compares the save with what was earned, and continues with the steps."""
        steps = [f'choose "{answer}"', 'wait "DRIVE" 60s', "wait 0.5s", "owns", *steps]
        written = self.run(device, steps, online, delay, days)
        owned = re.search(r"\[Owns\] coins (\d+), diamonds (\d+)", written)
        asked = re.search(r"\[Asked\].*?Coins: ([\d,]+).*?Coins: ([\d,]+)", written, re.S)
        if "[Asked]" in written and not asked:
            raise Fault("the question no longer shows the coins of both games")
        found, packages = rewards_in(int(owned[1])), int(owned[2]) // PACKAGE
        self.told.append(f"    has {sorted(found)} and {packages} packages")
        if asked:
            here, there = (rewards_in(int(coins.replace(",", ""))) for coins in asked.groups())
            self.told[-1] += f"; asked: {sorted(here)} here or {sorted(there)}, {answer}"
            if len(self.devices) == 1 and not self.signed_out:
                raise Fault("asked which game to keep, with a single device")
            if answer != "Decide later":
                self.given_up |= (here | there) - found
        decided = online and device.signed_in and not (asked and answer == "Decide later")
        expected = device.has - device.killed_with | (self.cloud if decided else set())
        if gone := expected - found - self.given_up:
            raise Fault(f"lost without asking: {sorted(gone)}")
        if not device.bought <= packages <= self.bought:
            raise Fault(f"{packages} packages; {device.bought} were bought here, {self.bought} in all")
        device.has, device.killed_with = found, set()
        if decided:
            self.given_up -= found
        return decided

    def sign_in(self, device):
        self.start(device, SIGN_IN + (CONTINUE if self.account_has_game else ['wait "now saved in the cloud" 20s']))
        if self.account_has_game:
            self.given_up |= device.has
        else:
            self.cloud |= device.has
        device.signed_in = self.account_has_game = True

    def sign_out(self, device):
        self.start(device, SIGN_OUT)
        self.cloud |= device.has
        self.signed_out = True
        device.signed_in, device.has, device.bought = False, set(), 0

    def evening(self, device):
        """Plays for a while on a device."""
        luck = self.luck
        online, steps, reward = luck.random() < 0.65, [], None
        if online and luck.random() < 0.1:
            steps += BUY
        if self.earned < REWARDS and luck.random() < 0.7:
            self.earned += 1
            reward = self.earned
            steps.append(f"earn {4**reward} Coin")
        end = luck.choice(["wait 4s", "wait 0.3s", "", f"killed {luck.random():.2f}s"])
        change = luck.choice(["", "", "", "device offline" if online else "device desktop"])  # goes online or offline
        steps += [step for step in (end, change, "wait 3s" if change or "killed" in end else "") if step]
        decided = self.start(device, steps, online, luck.choice([0, 0, 0.4, 2]), luck.choice([0, 0, 0, -2, -1, 1, 2]),
                             luck.choice(["This device", "The other one", "Decide later"]))
        if BUY[0] in steps:
            self.bought += 1
            device.bought += 1
        if reward:
            device.has.add(reward)
        if reward and "killed" in end:
            device.killed_with.add(reward)
        if decided and not change and "killed" not in end:
            self.cloud |= device.has

    def play(self):
        for _ in range(self.luck.randint(6, 12)):
            device = self.luck.choice(self.devices)
            if not device.signed_in and self.luck.random() < 0.7:
                self.sign_in(device)
            elif device.signed_in and self.luck.random() < 0.07:
                self.sign_out(device)
            else:
                self.evening(device)
        for device in self.devices + self.devices[:1]:  # finally everything that was saved is synchronised
            self.start(device)
            if device.signed_in:
                self.cloud |= device.has


def main():
    count = int(sys.argv[1]) if len(sys.argv) > 1 else 1
    seed = int(sys.argv[2]) if len(sys.argv) > 2 else 1
    failed = 0
    for number in range(seed, seed + count):
        story = Story(number)
        try:
            story.play()
            print(f"story {number}: {len(story.devices)} devices, {story.starts} starts", flush=True)
            shutil.rmtree(story.folder)
        except Fault as fault:
            failed += 1
            print(f"story {number}: {fault}\n  " + "\n  ".join(story.told) + f"\n  files: {story.folder}", flush=True)
    sys.exit(failed > 0)


if __name__ == "__main__":
    main()
