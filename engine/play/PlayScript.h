#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

// Plays the program from a text, by pressing what a person would press. A step a line, '#' begins a remark:
//   wait 2s                     lets time pass
//   wait OBJECT [20s]           until an active object of that name is there, or a scene
//   wait "Text" [20s]           until the words can be read
//   expect text "1st"           fails when they can't be read now
//   expect no text "Loading"
//   click "Text" or OBJECT      moves the pointer there and clicks, as soon as it can be reached
//   hold W [and Left] 5s        keys by name, or a finger on each OBJECT
//   press Escape, press "Pad A"
//   type "Ava"                  where the focus is
//   time x4                     the game's clock runs faster
//   shot race.png               keeps a picture
class PlayScript {
 public:
  PlayScript(const std::filesystem::path& file, std::filesystem::path shots);
  // Before a frame: does what is due. False at the end.
  bool Step(float seconds);
  void AfterFrame();  // takes the pictures
  bool Failed() const { return failed; }

 private:
  struct Line {
    int number;
    std::string text;
    std::vector<std::string> words;
  };
  bool Done(const Line& line);  // throws when the step can't be done any more
  std::filesystem::path shots;
  std::vector<Line> lines;
  size_t at = 0;
  float spent = 0;  // seconds on this line
  double began = 0;
  int stage = 0;  // of a click
  vec2 pointer{0};
  std::string picture;
  bool failed = false;
};

}  // namespace engine
