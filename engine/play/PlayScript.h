#pragma once
#include <chrono>
#include <deque>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

// The line that is being done.
struct PlayStep {
  int number;                      // of the line
  std::string text;                // all of it
  std::vector<std::string> words;  // the verb first; what stands in quotes is one word and keeps its opening quote
  float spent = 0;                 // seconds since it began
  int frame = 0;                   // for the verb to count; 0 when it is first called

  PlayStep(int number, std::string text);
  const std::string& Need(size_t word) const;           // throws when there is no such word
  std::optional<float> Seconds() const;                 // "5s" as the last word
  bool OrGiveUp(bool done, float patience = 10) const;  // gives `done`; throws after `patience` seconds

  vec2 from{0}, to{0};                          // where the pointer goes
  std::string picture;                          // to be taken of this frame
  std::chrono::steady_clock::time_point began;  // not the clock of the game, which the script moves
};

// What stood in quotes keeps its opening one in PlayStep::words.
std::string WithoutQuote(const std::string& word);

// Adds a verb, from a static in a source file. The function is called before each frame until it gives true, and throws
// when the step can't be done any more.
struct PlayVerb {
  PlayVerb(const char* verb, bool (*function)(PlayStep& step));
};

// Plays the program from a text, by pressing what a person would press. A step a line; outside of quotes '#' begins a
// remark:
//   wait 2s                     lets time pass
//   wait OBJECT [20s]           until an active object of that name is there, or a scene
//   wait "Text" [20s]           until the words can be read
//   expect text "1st"           fails when they can't be read now
//   expect no text "Loading"    also holds when the game says it in other words by now
//   click "Text" [20s]          moves the pointer there, or to that OBJECT, and clicks as soon as it can be reached
//   drag OBJECT to OBJECT [1s]  in this time, 0.3 s if none is given
//   drag OBJECT by -300 40      to the right and up, in units of the canvas
//   wheel OBJECT -3             turns the wheel of the mouse over it, towards oneself
//   hold W [and Left] 5s        keys by name, or a finger on each OBJECT
//   press Escape, press "Pad A"
//   press "Pad A" until "NEXT" 60s   once a second, until the words can be read or something of that name is there
//   type "Ava"                  where the focus is
//   do Shop.Buy(Coin)           calls what a button could call, wherever that component is; "Panel:Shop.Buy(Coin)"
//                               where several objects have one
//   show ui/kit                 puts a template on the screen; as the first step without the game behind it
//   day 2026-03-04 [18:30]      sets the clock of the device; as the first step, before the game begins
//   time x4                     the game's clock runs faster
//   device tablet [upright]     goes on on the screen of another device, content/devices/NAME.json
//   turn                        the device, to its other side
//   fits                        fails when something there cannot be read or touched, see ScreenFaults.h
//   pace                        from here on frames are measured
//   pace "City loads"           logs how long that is ago, and how much work the longest of them were
//   shot race.png               keeps a picture
//   pictures only               draws little besides those that are kept, so the rest goes by faster; or "all"
// What a step waits for has to come within 10 s, or within the time behind `wait`, `click` or `press … until`.
// The game adds steps of its own, see PlayVerb; `grep -rn PlayVerb game` lists them.
//
// A script begins on Monday, 5 January 2026, at noon (UTC), and the clock goes on with the frames. NAME.2.play, which
// finds what NAME.play left, begins an hour later. With a letter behind the number, as NAME.3b.play, ./check plays it
// on another device of the same player: one with a data folder of its own, and the same cloud.
class PlayScript {
 public:
  static inline bool playing = false;       // a script has the keys and the pointer
  static inline bool onlyPictures = false;  // little is drawn besides those that it keeps

  PlayScript(const std::filesystem::path& file, std::filesystem::path shots);
  // Before a frame of that length: does what is due. False at the end.
  bool Step(float seconds);
  bool Looks() const;  // whether this frame has to be drawn
  void AfterFrame();   // takes the pictures
  // Also when the program has ended before it. Its last step may be what ends the program.
  bool Failed() const { return failed || steps.size() > 1; }

 private:
  void Fail(const std::exception& fault);
  std::filesystem::path shots;
  std::deque<PlayStep> steps;  // still to be done
  std::string picture;
  bool failed = false;
};

}  // namespace engine
