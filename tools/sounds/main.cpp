// Makes every sound of the game, as content/sounds wants it.
#include <filesystem>
#include <fstream>

#include "tools/sounds/Sounds.h"

int main(int, char** arguments) {
  const std::filesystem::path out = std::filesystem::path(arguments[2]) / "sounds";
  const Save save = [&](const std::string& name, const engine::Recording& recording) {
    const std::filesystem::path file = out / (name + ".wav");
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << recording.Wav();
  };
  MakeEngines(save, std::filesystem::path(arguments[2]) / "templates" / "engines");
  MakeCarNoises(save);
  MakeSignals(save);
  MakeMusic(save);
}
