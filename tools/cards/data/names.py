#!/usr/bin/env python3
"""Generates the words from which the names of computer opponents are composed. The number of words of each length must
not change, because the game's probabilities depend on it. So only the first words of each length are used, and a word
at the end of a list may be left out. With --compare it writes nothing, and only reports files that are out of date."""
import os, random, sys
from collections import Counter

OUT = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "..", "..", "content", "resources", "Names")
rng = random.Random(7)
BAD = "ass cum cun tit fag fuk fuc dik dic nig sex rap nazi anal anus poo pee pis suk kil die dead gun war hate coon kike damn hell slut porn jap homo gay lesb piss turd wank bum crap butt cock balls nut hoe kum nud tard pud".split()
clean = lambda w: not any(b in w for b in BAD)

# Written for this game: short roots about the bay, kitchens and streets, which are combined into compounds.
ADJECTIVES = """shy bold calm cosy keen brave sunny salty windy fizzy jolly lucky merry minty peppy quick ready royal silky smooth spicy tangy tasty toasty witty zesty
breezy bright bubbly candid cheery chewy clever cloudy copper cosmic cosier creamy crispy curious dapper dreamy fluffy frosty fruity gentle giddy gilded ginger glossy golden groovy
honest humble jaunty jazzy juicy kindly lemony lively loyal mellow mighty modest nimble peachy peppery perky plucky polite punctual purple quirky radiant roasted rolling rosy
rustic sandy savoury sleepy smiling snappy speedy spotted steady sturdy sugary sweet swift tender thirsty tidy tropical turbo twinkly upbeat velvet vivid wandering warmer whistling
winking wobbly zippy hungry dancing humming drifting parked fearless graceful cheerful careful playful joyful colourful famous generous gracious harmless friendly ticklish boyish
active adored amused arctic artful astute brainy bronze casual chilly classy comely crafty cuddly daring decent deluxe earthy elated exotic expert fabled flashy floral fluent flying folksy frilly frisky
gifted glassy global grassy hearty heroic homely iconic inland jovial leafed limber liquid living loving marine mature modern moving mutual mystic native nearby normal packed padded pearly pebbly plumed poetic pretty prized proper proven quaint
rested rising robust rooted rugged salted scenic serene shaded silent silken silver simple smiley snazzy social sporty spring square stable starry stocky stormy strong subtle suited summer sunlit superb supple syrupy tended tidal tinted tinkly trendy tricky trusty twangy unique
united upland urbane useful valued varied wanted washed wheaty winged winter wintry wooden woolly worthy yearly yellow gladly lilac minted pastel ribbed rolled sailed sifted smoked soaked spiced steamy stewed stirred sunken toffee tuneful
amazing amiable amusing awesome beaming bookish buoyant capable caring certain charmed classic coastal content cordial courtly crackly crunchy dashing devoted distant drizzly durable dynamic earnest elastic elegant endless engaged evening excited express festive flaming flowery focused forward freckled
frosted gallant genuine glacial gleeful glowing growing guiding healthy helpful hopeful immense jesting jocular joyous knowing lasting leading learned lilting logical lovable lyrical magical marbled massive melodic mindful musical natural notable oceanic offbeat optimal organic outdoor painted patient perfect piping
pleased popular precise rainbow refined regular relaxed restful ringing rippled romping rounded rousing sailing settled shining silvery sincere singing skilful soaring soulful sparkly special splashy starlit stately stellar striped stylish sublime supreme swaying tactful thrifty tickled toasted touring trusted
untamed upright valiant verdant vibrant vintage volcanic waiting walking welcome willing winning winsome worldly zealous zestful
animated balanced blooming carefree charming colossal cultured dazzling educated fabulous fanciful fetching fragrant grinning handmade harmonic heavenly homemade inspired inviting laughing likeable luminous magnetic mannerly masterly moonlit musician neighbourly original peaceful pleasant polished positive powerful
rainproof reliable resolute rhythmic romantic seasoned sociable sparkling spirited splendid stalwart stunning sunbaked surefire swinging talented tasteful tempting thankful thorough timeless tireless together tranquil treasured truthful twilight vigorous visiting warbling watchful whimsical wonderful youthful
seaside well-fed sun-dried half-baked low-key open-air long-lost far-out all-round top-notch up-to-date""".split()
NOUNS = """ox bee cat owl bear boat cake corn crab deer dove duck fern fish frog gull hare kite lamb leaf lime moth plum seal star swan taxi toad wolf wren yak
apple badge berry bison bloom bread camel cloud comet crane eagle finch gecko goose heron horse koala lemon llama mango melon mouse olive otter panda peach pearl piano pilot robin spoon tiger trout whale zebra
acorn anchor badger bakery banana barrel basket beaver biscuit bottle bridge bucket button candle canyon carrot castle cherry cookie copper cricket cuckoo dancer dinghy dolphin donkey dragon drummer engine falcon fender
ferret fiddle flamingo fountain garage garden garnet gibbon ginger goblet guitar hamster harbour hippo ice-cream jackal jaguar jester kettle kitten ladder lagoon lantern lizard lobster magnet magpie marble marlin meadow monkey muffin napkin
noodle orange oyster paddle parrot pelican penguin pepper pickle pigeon pillow pirate planet pocket potato puffin pumpkin puppet rabbit racket raisin rocket saddle salmon sandal scooter shrimp skipper sparrow spinach sponge squirrel
summer sunset teapot ticket toucan trolley trumpet tulip tunnel turtle umbrella waffle wagon walnut walrus weasel whistle window winter yoghurt zeppelin pretzel sandwich lighthouse""".split()
ROOTS = """sun sea sky bay jam tea pie ice oat fig rye dew fog oak elm toy car van tram bus road kerb lane lamp neon horn drum bell song tune cake bean rice corn lime mint plum pear beet leek salt
cone soda milk cocoa cream honey maple sugar syrup toast bagel melon lemon mango peach berry olive onion chili curry pasta pizza salsa gravy coral beach wave tide surf sand pier dock sail mast kite
moon star cloud storm wind rain snow frost river lake hill park tree palm fern moss rose tulip wheel brake motor turbo radio piano organ flute disco tango samba polka waltz kettle waffle pepper ginger""".split()
ENDS_A = "like less free made bound fond wise proof sized baked fed lit side born clad mad red gold wild calm blue icy".split()
ENDS_N = "boat cart cup pot box hat bird fish cat dog fan bus van jar pan bike band club king queen chef pal duke twin hero scout pilot baker buddy rider racer".split()


def choose(words, wanted, taken):
    """Returns the wanted number of words of each length: first the listed ones, then compounds."""
    result = []
    for length, count in wanted.items():
        of = [w for w in words if len(w) == length and w not in taken]
        assert len(of) >= count, (length, len(of), count)
        result += of[:count]
    return result


def compounds(ends, seen):
    made = [r + e for r in ROOTS for e in ends if r != e and r[-1] != e[0] and clean(r + e)]
    rng.shuffle(made)
    return [w for w in dict.fromkeys(made) if w not in seen]


adjectives_wanted = {3: 1, 4: 4, 5: 20, 6: 169, 7: 170, 8: 177, 9: 131, 10: 80}
nouns_wanted = {2: 1, 3: 3, 4: 25, 5: 26, 6: 170, 7: 96, 8: 60, 9: 42, 10: 20}
hyphened = [w for w in ADJECTIVES if "-" in w]
plain = [w for w in dict.fromkeys(ADJECTIVES) if "-" not in w and clean(w)]
assert len(hyphened) == 10 and sum(w.count("-") == 2 for w in hyphened) == 1
shared = ["copper", "ginger", "orange"]  # three words are in both lists
adjectives = choose(hyphened + shared + [w for w in plain if w not in shared] + compounds(ENDS_A, set(plain) | set(NOUNS)), adjectives_wanted, set())
nouns = choose(["ice-cream"] + shared + [w for w in dict.fromkeys(NOUNS) if w not in shared and "-" not in w and clean(w)] + compounds(ENDS_N, set(NOUNS)), nouns_wanted, set(adjectives) - set(shared))
assert len(set(adjectives)) == len(adjectives) == 752 and len(set(nouns)) == len(nouns) == 443, (len(adjectives), len(nouns))
assert len(set(adjectives) & set(nouns)) == 3 and sum("-" in w for w in adjectives) == 10 and sum("-" in w for w in nouns) == 1

# The other two lists, for players' names, are not used yet. They contain short invented words that are easy to
# pronounce.
C, V = "bdfglmnrtvz", "aeiou"
invented = {3: [a + b + c for a in C for b in V for c in C + V], 4: [a + b + c + d for a in C for b in V for c in C for d in V], 5: [a + b + c + d + e for a in C for b in V for c in C for d in V for e in "lmnrtz"]}
pools = {n: [w for w in dict.fromkeys(ws) if clean(w) and w not in adjectives and w not in nouns] for n, ws in invented.items()}
for ws in pools.values(): rng.shuffle(ws)
taken = {3: 318, 4: 1090, 5: 1434}  # number of adjectives by length
player_adjectives = [w for n, count in taken.items() for w in pools[n][:count]]
both = pools[4][:100] + player_adjectives[-263:]  # these are also nouns
player_nouns = both + [w for n, count in {3: 59, 4: 189, 5: 399}.items() for w in pools[n][taken[n]:taken[n] + count]]
assert len(set(player_adjectives)) == 2842 and len(set(player_nouns)) == 1010 and len(set(player_adjectives) & set(player_nouns)) == 363
assert Counter(map(len, player_nouns)) == {3: 59, 4: 289, 5: 662}

# Nicknames: first names from all over the world, and pairs of words.
FIRST = """Ana Bo Eva Ida Kai Leo Mia Noa Zoe Ada Amir Anna Aya Carl Dina Elif Emil Enzo Finn Hana Ines Ivan Jana Juan Kira Lara Lena Lina Luca Maja Milo Nina Omar Oskar Otto Rosa Ravi Sara Tara Vera Yuki Zara
Aisha Akira Alice Amara Anita Anton Aroha Bella Bruno Carla Clara Diego Elena Elsie Emeka Erika Felix Femke Freya Gina Greta Henry Hugo Iris Jamal Julia Jonas Kofi Laila Leila Linus Lotte Lucia Magda Marco Maria Mateo Milan Mira Nadia Naomi Nikos Nora Olga Paolo Pedro Petra Priya Rafael Rania Rohan Sofia Sven Tariq Theo Tomas Valentina Viktor Wanda Yusuf Zainab
Adriana Agnieszka Alejandro Amelie Andrei Antonia Astrid Beatriz Bogdan Camille Catarina Cedric Chiara Cristina Dagmar Daniela Dimitri Dominik Eleanor Emilia Esteban Fatima Fernanda Florian Francesca Gabriela Gustavo Hanneke Henrike Ibrahim Ingrid Isabela Jacinta Jasmine Joaquin Johanna Katarina Kristoffer Leonardo Lorenzo Ludovic Magnus Marcelo Margarita Mariam Martina Matilda Maximilian Miguel Mihaela Mikkel Natalia Nikolai Oluwaseun Ottoline Patricia Penelope Philippa Rodrigo Rosalind Salvador Sebastian Stefania Sunniva Svetlana Thandiwe Theodora Tobias Vanessa Veronika Vincenzo Wilhelmina Yolanda Zuzanna""".split()
LEFT = "Bay Sea Sun Sky Ice Jam Pie Taco Moon Star Cake Lime Neon Salt Surf Palm Pier Drum Disco Lemon Mango Honey Toast Waffle Turbo Cocoa Piano Radio Bagel Ginger Pepper Noodle Muffin Pickle Copper Velvet Coconut Caramel Paprika Cinnamon Watermelon".split()
RIGHT = "Al Bo Jo Kid Max Ray Tom Zoe Lou Ace Cat Fox Owl Bear Crab Duck Gull Hero King Nina Rosa Twin Baker Buddy Chef Queen Otter Panda Pilot Racer Rider Scout Tiger Dancer Driver Pirate Parrot Captain Drummer Pelican Penguin Skipper Flamingo".split()
wanted = {3: 6, 4: 18, 5: 33, 6: 39, 7: 108, 8: 129, 9: 94, 10: 47, 11: 33, 12: 18, 13: 9, 14: 5, 15: 2, 17: 1}
pairs = [l + r for l in LEFT for r in RIGHT if clean((l + r).lower())]
rng.shuffle(pairs)
single = [w for w in dict.fromkeys(FIRST) if clean(w.lower())]
single += [w.capitalize() for w in compounds(ENDS_N, set())]
nick, left = [], 156  # `left`: the number of two-word names, with two capitals, still to be chosen
for length, count in sorted(wanted.items(), reverse=True):
    ones, twos = [w for w in dict.fromkeys(single) if len(w) == length], [w for w in pairs if len(w) == length]
    k = min(count, len(twos), left, max(round(count * 0.34), count - len(ones)))
    nick += twos[:k] + ones[:count - k]
    left -= k
for i in range(len(nick)):  # places the remaining two-word names where possible
    if left and nick[i][1:].islower():
        new = next((p for p in pairs if len(p) == len(nick[i]) and p not in nick), None)
        if new: nick[i], left = new, left - 1
# Four names contain a digit, two of them at the end.
lower = [i for i, w in enumerate(nick) if w[1:].islower() and len(w) > 5]
for n, i in enumerate(lower[:240:60]): nick[i] = nick[i][:-1] + "7" if n < 2 else nick[i][:2] + "0" + nick[i][3:]
nick.sort()
assert len(set(nick)) == len(nick) == 542
assert Counter(map(len, nick)) == wanted and sum(sum(c.isupper() for c in w) == 2 for w in nick) == 156, sum(sum(c.isupper() for c in w) == 2 for w in nick)
assert sum(any(c.isdigit() for c in w) for w in nick) == 4 and sum(w[-1].isdigit() for w in nick) == 2

lists = {"adjectives": player_adjectives, "nouns": player_nouns, "adjectives_ai": adjectives, "nouns_ai": nouns, "nicknames": nick}
texts = {f"{OUT}/{name}.txt": "\n".join(sorted(words)) + "\n" for name, words in lists.items()}
if "--compare" in sys.argv:
    other = [os.path.basename(path) for path, text in texts.items() if not os.path.exists(path) or open(path).read() != text]
    sys.exit(f"content/resources/Names: {', '.join(other)} is out of date: run tools/cards/data/names.py" if other else 0)
os.makedirs(OUT, exist_ok=True)
for path, text in texts.items(): open(path, "w").write(text)
print("names written:", *(f"{rng.choice(adjectives).title()}{rng.choice(nouns).title()}{rng.randrange(99):02d}" for _ in range(8)), *rng.sample(nick, 12))
