// Makes every sound of the game, as content/sounds wants it.
#include "engine/base/File.h"
#include "tools/sounds/Sounds.h"

int main(int count, char** arguments) {
  if (count < 3) return 1;
  const std::filesystem::path out = std::filesystem::path(arguments[2]) / "sounds";
  const Save save = [&](const std::string& name, const engine::Recording& recording) {
    engine::MakeFile(out / (name + ".wav"), recording.Wav());
  };
  MakeEngines(save, std::filesystem::path(arguments[2]) / "templates" / "engines");
  MakeCarNoises(save);
  MakeSignals(save);
  MakeMusic(save);
}
