// Scripts play the real program, and ./check tells what they miss. What they expect not to see nobody would miss.
#include <gtest/gtest.h>
#include <re2/re2.h>

#include <filesystem>

#include "engine/base/File.h"
#include "engine/base/Format.h"
#include "engine/play/PlayScript.h"

using namespace engine;

static std::string WithoutNumbers(std::string text) {
  static const RE2 number(R"(\{\w*(:[^}]*)?\}|\d[\d.,]*)");  // or the place for one
  RE2::GlobalReplace(&text, number, "#");
  return text;
}

// Once the words change, such a step would hold whatever the screen shows.
TEST(Scripts, ExpectNoWordsThatNothingSays) {
  namespace fs = std::filesystem;
  std::string said;
  for (const char* folder : {"content", "game"})
    for (const auto& file : fs::recursive_directory_iterator(folder)) {
      const std::string name = file.path().filename(), ending = file.path().extension();
      if (ending == ".json" || ending == ".cpp" || ending == ".h" || name.ends_with("-EN.xml"))
        said += NeedFile(file.path());
      if (name == "strings-EN.xml") said += UpperCase(NeedFile(file.path()));  // as missions are called on the map
    }
  said = WithoutNumbers(std::move(said));
  int found = 0;
  for (const auto& file : fs::recursive_directory_iterator("tests/play")) {
    if (file.path().extension() != ".play") continue;
    std::istringstream lines(NeedFile(file.path()));
    for (std::string line; std::getline(lines, line);) {
      const PlayStep step(0, line);
      if (step.words.size() < 4 || step.words[0] != "expect" || step.words[1] != "no") continue;
      const std::string& words = step.words[3];
      EXPECT_TRUE(said.find(WithoutNumbers(words.substr(words[0] == '"'))) != std::string::npos)
          << file.path() << ": " << line;
      ++found;
    }
  }
  EXPECT_GT(found, 50);
}
