#pragma once
#include <chrono>
#include <deque>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

// One step of a script.
struct PlayStep {
  int number;                      // of its line in the script
  std::string text;                // the whole line, without its comment
  std::vector<std::string> words;  // the verb first; a quoted text is one word and keeps its opening quote
  float spent = 0;                 // seconds since the step began; verbs may reset it
  int frame = 0;                   // a counter for the verb to use; 0 when it is first called

  PlayStep(int number, std::string text);
  const std::string& Argument(size_t word) const;     // throws when there is no such word
  std::optional<float> Seconds() const;               // "5s" as the last word
  bool WaitFor(bool done, float timeout = 10) const;  // returns `done`; throws after the timeout, in seconds

  vec2 from{0}, to{0};                          // pointer positions
  std::string picture;                          // file name for a screenshot of this frame
  std::chrono::steady_clock::time_point began;  // real time, since the script controls the game's clock
};

// Quoted texts keep their opening quote in PlayStep::words. This removes it.
std::string WithoutQuote(const std::string& word);

// Adds a verb for scripts. Define it as a static in a source file. The function is called before each frame until it
// returns true; it throws if the step has failed.
struct PlayVerb {
  PlayVerb(const char* verb, bool (*function)(PlayStep& step));
};

// Plays the game from a script, using the same input as a person. Each line is one step; a '#' outside quotes begins a
// comment:
//   wait 2s                     waits for this time
//   wait OBJECT [20s]           until there is an active object, or a scene, of that name
//   wait "Text" [20s]           until the text is visible
//   expect text "1st"           fails if the text isn't visible now
//   expect no text "Loading"    fails if it is; can't notice if the game has changed its wording
//   click "Text" [20s]          clicks the text, or an OBJECT, as soon as the pointer can reach it
//   drag OBJECT to OBJECT [1s]  takes 0.3 s by default
//   drag OBJECT by -300 40      to the right and up, in canvas units
//   wheel OBJECT -3             turns the mouse wheel over it; towards the player if negative
//   hold W [and Left] 5s        holds keys, or a finger on each OBJECT
//   press Escape, press "Pad A"
//   press "Pad A" until "NEXT" 60s
//                               once a second, until the text is visible, or an object or scene of that name exists
//   type "Ava"                  types into the focused text field
//   do Shop.Buy(Coin)           calls a function like a button does, on any object with that component; if there are
//                               several, choose one with "Panel:Shop.Buy(Coin)"
//   show ui/kit                 shows a template; as the first step, without the game behind it
//   day 2026-03-04 [18:30]      sets the device's clock; as the first step, before the game starts
//   time x4                     speeds up the game's clock
//   device tablet [upright]     continues on the screen of another device, from content/devices/NAME.json
//   turn                        rotates the device between portrait and landscape
//   fits                        fails if anything on screen can't be read or touched, see ScreenFaults.h
//   pace                        starts measuring frame times
//   pace "City loads"           logs the time since the last `pace`, and the CPU time of the longest frames
//   shot race.png               saves a screenshot
//   pictures only               runs faster by drawing little besides screenshots; `pictures all` ends this
// A step fails if what it waits for doesn't happen within 10 s, or within the time given for `wait`, `click` or
// `press … until`.
// The game adds its own steps, see PlayVerb; `grep -rn PlayVerb game` lists them.
//
// A script starts on Monday, 5 January 2026, at noon (UTC), and its clock advances with the frames. NAME.2.play
// continues with the data that NAME.play has left, and starts an hour later. With a letter after the number, as in
// NAME.3b.play, ./check plays it on another device of the same player, which has its own data folder but the same
// cloud.
class PlayScript {
 public:
  static inline bool playing = false;       // a script controls the keys and the pointer
  static inline bool onlyPictures = false;  // draws little besides screenshots

  PlayScript(const std::filesystem::path& file, std::filesystem::path shots);
  // Call this before each frame, with the frame's length. Returns false at the end of the script.
  bool Step(float seconds);
  bool NeedsDrawing() const;  // whether this frame has to be drawn
  void AfterFrame();          // saves the screenshot
  // Also true if the program ended before the script. One step may be left, because the last step may end the program.
  bool Failed() const { return failed || steps.size() > 1; }

 private:
  void Fail(const std::exception& fault);
  std::filesystem::path shots;
  std::deque<PlayStep> steps;  // remaining steps
  std::string picture;
  bool failed = false;
};

}  // namespace engine
