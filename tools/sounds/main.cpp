// Synthesises all sounds of the game.
#include "engine/base/File.h"
#include "tools/Tool.h"
#include "tools/sounds/Sounds.h"

void MakeContent(const std::filesystem::path& content, const std::filesystem::path& out) {
  // Otherwise sounds and engines that no longer exist would remain.
  for (const char* folder : {"sounds", "templates/engines"}) std::filesystem::remove_all(out / folder);
  const Save save = [&](const std::string& name, const engine::Recording& recording) {
    engine::WriteFile(out / "sounds" / (name + ".flac"), recording.Flac());
  };
  const std::filesystem::path tables = content / "audio";
  MakeEngines(save, tables, out / "templates" / "engines");
  MakeCarNoises(save);
  MakeSignals(save, tables);
  MakeThings(save);
  MakeMatch(save);
  MakeMusic(save, tables);
  MakePlaces(save);
}
