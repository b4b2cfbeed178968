#pragma once
#include "game/shared/device/display/OrientationPolicy.h"

namespace StandardModules::UI::Orientation {

// Writes into the log how a display that can be folded is held and turned, for testers of such devices.
class DisplayDiagnostics {
 public:
  static bool Enabled() { return enabled; }
  static void SetEnabled(bool on);
  static void Reset();

  static int AutoFlags();  // where the picture may turn: portrait 1, upside down 2, landscape 4 and 8
  static void Observe(bool geometryChanged);  // once a frame: logs what has changed, and when all has come to rest
  static void Log(std::string_view source, const std::string& detail);

 private:
  struct Seen {
    SensorOrientation sensor = SensorOrientation::Unknown;
    DisplayOrientation screen = DisplayOrientation::Unknown;
    int flags = 0;
    bool operator==(const Seen&) const = default;
  };
  static inline bool enabled = false, settling = false;
  static inline int sequence = 0;
  static inline std::optional<Seen> last;                  // none: nothing observed yet
  static inline double settleAt = 0, lastObservation = 0;  // seconds of real time
};

}  // namespace StandardModules::UI::Orientation
