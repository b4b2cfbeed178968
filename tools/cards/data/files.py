"""The files in content/ that the card game's data makes. Nothing is written before all of it has been checked."""
import json
import os
import re
import sys

ROOT = os.path.normpath(os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "..", ".."))
CONTENT = os.path.join(ROOT, "content")
MARK, END = "The card game, written by tools/cards/data", "End of the card game"

made = {}  # path in content/: what it will hold
faults = []


def check(ok, fault):
    if not ok: faults.append(fault)


def rule(source, pattern):
    """A value read from the game's own source, so that who checks or simulates it keeps to the same rules."""
    with open(os.path.join(ROOT, "game", "cards", source), encoding="utf-8") as file:
        found = re.search(pattern, file.read(), re.S)
    if not found: sys.exit(f"{source} no longer says {pattern}")
    return found[1]


def stored(path):
    """The text of a file in content/ as it is now; empty if there is none."""
    path = os.path.join(CONTENT, path)
    if not os.path.exists(path): return ""
    with open(path, encoding="utf-8") as file: return file.read()


def check_drawn(picture, file):
    """Without its picture there would be an empty place in the game."""
    check(f'"{picture}":' in stored("cards/art/" + file), f"content/cards/art/{file} lacks {picture}")


def make(path, text):
    check(path not in made, f"content/{path} is made twice: only what comes last would stay")
    made[path] = text


def rows_of(value): return isinstance(value, list) and value and isinstance(value[0], dict)


def write(path, value):
    """JSON with one record a line, so that changes read well."""
    if not any(rows_of(v) for v in value.values()):
        return make(path, json.dumps(value, ensure_ascii=False, indent=1) + "\n")
    members = []
    for key, v in value.items():
        text = json.dumps(v, ensure_ascii=False)
        if rows_of(v): text = "[\n" + ",\n".join("  " + json.dumps(row, ensure_ascii=False) for row in v) + "]"
        members.append(f' "{key}": {text}')
    make(path, "{\n" + ",\n".join(members) + "\n}\n")


def merge(path, lines, comment, before):
    """Puts the card game's lines into a file that both games share: where they were, or else above `before`."""
    text, first, last = stored(path), "  " + comment % MARK, comment % END
    block = f"{first}\n{lines}  {last}\n"
    if first in text: start, end = text.index(first), text.index(last) + len(last) + 1
    else: start = end = text.rindex(before)
    make(path, text[:start] + block + text[end:])


def keep_ids(path, rows, key, name=None):
    """Players' records hold these ids: none may disappear, and a row that keeps its name keeps its id."""
    ids = [row[key] for row in rows]
    check(len(set(ids)) == len(ids), f"{path}: an id stands twice; the next free one is {max(ids) + 1}")
    check(not name or len({row[name] for row in rows}) == len(rows), f"{path}: a name stands twice")
    now = {row[name]: row[key] for row in rows} if name else {}
    for old in next(iter(json.loads(stored(path) or '{"": []}').values())):
        called = old[name] if name else "a reward"
        check(old[key] in ids, f"{path}: {called} with the id {old[key]} is gone, but players' records name it")
        check(now.get(called, old[key]) == old[key], f"{path}: {called} has the id {old[key]}, for ever")


def finish(only_compare):
    """Writes what has changed, unless something is wrong. Returns what there is to say about it."""
    if faults: return ["Nothing is written:"] + faults
    changed = [path for path, text in made.items() if text != stored(path)]
    if only_compare: return [f"content/{path} is not what tools/cards/data/cards.py writes" for path in changed]
    for path in changed:
        path = os.path.join(CONTENT, path)
        os.makedirs(os.path.dirname(path), exist_ok=True)
        with open(path, "w", encoding="utf-8") as file: file.write(made[os.path.relpath(path, CONTENT)])
    return []
