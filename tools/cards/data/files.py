"""Writes the generated files in content/, but only after all checks have passed."""
import json
import os

ROOT = os.path.normpath(os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "..", ".."))
CONTENT = os.path.join(ROOT, "content")
MARK, END = "The card game, written by tools/cards/data", "End of the card game"

made = {}  # path in content/ → new text
faults = []


def check(ok, fault):
    if not ok: faults.append(fault)


def stored(path):
    """The current text of a file in content/, or an empty text if it doesn't exist."""
    path = os.path.join(CONTENT, path)
    if not os.path.exists(path): return ""
    with open(path, encoding="utf-8") as file: return file.read()


def check_drawn(picture, file):
    """Checks that a picture exists. Otherwise there would be a gap in the game."""
    check(f'"{picture}":' in stored("cards/art/" + file), f"content/cards/art/{file} lacks {picture}")


def make(path, text):
    check(path not in made, f"content/{path} is written twice, so only the last version would remain")
    made[path] = text


def rows_of(value): return isinstance(value, list) and value and isinstance(value[0], dict)


def write(path, value):
    """JSON with one record per line, for readable diffs."""
    if not any(rows_of(v) for v in value.values()):
        return make(path, json.dumps(value, ensure_ascii=False, indent=1) + "\n")
    members = []
    for key, v in value.items():
        text = json.dumps(v, ensure_ascii=False)
        if rows_of(v): text = "[\n" + ",\n".join("  " + json.dumps(row, ensure_ascii=False) for row in v) + "]"
        members.append(f' "{key}": {text}')
    make(path, "{\n" + ",\n".join(members) + "\n}\n")


def merge(path, lines, comment, before):
    """Inserts the card game's lines into a file that both games share: where they were, otherwise above `before`."""
    text, first, last = stored(path), "  " + comment % MARK, comment % END
    block = f"{first}\n{lines}  {last}\n"
    if first in text: start, end = text.index(first), text.index(last) + len(last) + 1
    else: start = end = text.rindex(before)
    make(path, text[:start] + block + text[end:])


def keep_ids(path, rows, key, name=None):
    """Save data contains these ids: none may disappear, and a row with the same name must keep its id."""
    ids = [row[key] for row in rows]
    check(len(set(ids)) == len(ids), f"{path}: duplicate id; the next free one is {max(ids) + 1}")
    check(not name or len({row[name] for row in rows}) == len(rows), f"{path}: duplicate name")
    now = {row[name]: row[key] for row in rows} if name else {}
    for old in next(iter(json.loads(stored(path) or '{"": []}').values())):
        called = old[name] if name else "a reward"
        check(old[key] in ids, f"{path}: {called} with the id {old[key]} is missing, but save data refers to it")
        check(now.get(called, old[key]) == old[key], f"{path}: {called} must keep the id {old[key]}")


def finish(only_compare):
    """Writes the files that have changed, unless a check has failed. Returns messages for the user."""
    if faults: return ["Nothing was written:"] + faults
    changed = [path for path, text in made.items() if text != stored(path)]
    if only_compare: return [f"content/{path} is out of date: run tools/cards/data/cards.py" for path in changed]
    for path in changed:
        path = os.path.join(CONTENT, path)
        os.makedirs(os.path.dirname(path), exist_ok=True)
        with open(path, "w", encoding="utf-8") as file: file.write(made[os.path.relpath(path, CONTENT)])
    return []
