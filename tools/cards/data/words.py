"""All texts on screen, in every language. The first column of texts.tsv is the text's tag; words.tsv translates the
English texts of the tables. The first line of both lists the language codes."""
import os
import re
from xml.sax.saxutils import escape

from files import check, faults, merge

HERE = os.path.dirname(os.path.abspath(__file__))
TABLES = ("strings", "Data", "Quests", "PIS", "SpecialEvents", "Tut", "Notes")  # the files NAME-EN.xml, NAME-DE.xml …

texts = {table: [] for table in TABLES}  # for each table: tags, each with its text in every language
used = set()


def read(name):
    with open(os.path.join(HERE, name), encoding="utf-8") as file:
        lines = [line.rstrip("\n").split("\t") for line in file if not line.startswith("# ")]
    for line in lines: check(len(line) == len(lines[0]) and all(line), f"{name}: a language is missing for {line[0]}")
    return lines


LANGUAGES, *WORDS = read("words.tsv")
TRANSLATED = {english: (english, *others) for english, *others in WORDS}


def add(table, tag, *in_languages):
    check(len(in_languages) == len(LANGUAGES), f"{tag}: a language is missing")
    texts[table].append((tag, *in_languages))


def add_name(table, tag, name):
    """Names of trucks, arenas and events are the same in all languages."""
    add(table, tag, *[name] * len(LANGUAGES))


def add_words(table, tag, english):
    check(english in TRANSLATED, f"missing in words.tsv: {english}")
    used.add(english)
    add(table, tag, *TRANSLATED.get(english, [english] * len(LANGUAGES)))


def add_screens():
    (_, *languages), *rows = read("texts.tsv")
    check(languages == LANGUAGES, "texts.tsv and words.tsv have different languages")
    for row in rows: add("strings", *row)


def check_all():
    check(len(TRANSLATED) == len(WORDS), "words.tsv: duplicate text")
    check(set(TRANSLATED) <= used, f"words.tsv: unused: {sorted(set(TRANSLATED) - used)[:3]}")
    for table, rows in texts.items():
        tags = [row[0] for row in rows]
        check(len(tags) == len(set(tags)), f"{table}: duplicate tags: {[t for t in tags if tags.count(t) > 1][:3]}")
        for tag, english, *others in rows:
            places = set(re.findall(r"\{\d", english))
            # "{0}s" is a word that other languages spell out
            needed = set(re.findall(r"\{\d", english.replace("{0}s", "")))
            check(all(needed <= set(re.findall(r"\{\d", text)) <= places for text in others),
                f"{tag}: the placeholders differ from the English text")


def write_all():
    check_all()
    if faults: return  # a row may be too short
    quoted = lambda text: escape(text.replace("\\n", "\n"), {'"': "&quot;", "\n": "&#10;"})
    for table, rows in texts.items():
        for n, language in enumerate(LANGUAGES):
            lines = "".join(f'  <string name="{escape(row[0], {chr(34): "&quot;"})}" text="{quoted(row[n + 1])}"/>\n'
                for row in rows)
            merge(f"resources/Localization/{table}-{language}.xml", lines, "<!-- %s -->", "</resources>")
