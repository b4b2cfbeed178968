// A play script fails if a text that it waits for no longer exists. But a step that expects a text not to appear would
// always pass once the game words it differently. So the game has to contain all of these texts.
#include <gtest/gtest.h>
#include <re2/re2.h>

#include <filesystem>

#include "engine/base/File.h"
#include "engine/base/Format.h"
#include "engine/play/PlayScript.h"

using namespace engine;

static std::string WithoutNumbers(std::string text) {
  static const RE2 number(R"(\{\w*(:[^}]*)?\}|\d[\d.,]*)");  // or a placeholder for one
  RE2::GlobalReplace(&text, number, "#");
  return text;
}

// The texts that a step expects not to appear. A word without quotation marks is the path of an object, and the names
// in it have quotation marks in content and code.
static std::vector<std::string> NotExpected(const PlayStep& step) {
  const std::vector<std::string>& words = step.words;
  if (words.size() < 3 || words[1] != "no") return {};
  if (words[0] == "expect") return {words.at(3).substr(words[3][0] == '"')};  // "expect no text …"
  if (words[0] != "sees" && words[0] != "hears") return {};
  std::vector<std::string> names;
  for (size_t i = 2; i < words.size() && words[i][0] != '#'; ++i)
    if (words[i][0] == '"')
      names.push_back(words[i].substr(1));
    else
      for (const std::string& name : SplitAt(words[i], '/')) names.push_back('"' + name + '"');
  return names;
}

TEST(Scripts, TextsExpectedToBeAbsentExistInTheGame) {
  namespace fs = std::filesystem;
  std::string gameTexts;
  for (const char* folder : {"content", "game"})
    for (const auto& file : fs::recursive_directory_iterator(folder)) {
      const std::string name = file.path().filename(), ending = file.path().extension();
      if (ending == ".json" || ending == ".cpp" || ending == ".h" || name.ends_with("-EN.xml"))
        gameTexts += ReadFileOrThrow(file.path());
      // The map shows mission names in capitals.
      if (name == "strings-EN.xml") gameTexts += UpperCase(ReadFileOrThrow(file.path()));
    }
  gameTexts = WithoutNumbers(std::move(gameTexts));
  int found = 0;
  for (const auto& file : fs::recursive_directory_iterator("tests/play")) {
    if (file.path().extension() != ".play") continue;
    std::istringstream lines(ReadFileOrThrow(file.path()));
    for (std::string line; std::getline(lines, line);) {
      for (const std::string& words : NotExpected(PlayStep(0, line))) {
        EXPECT_TRUE(gameTexts.find(WithoutNumbers(words)) != std::string::npos) << file.path() << ": " << line;
        ++found;
      }
    }
  }
  EXPECT_GT(found, 50);
}
