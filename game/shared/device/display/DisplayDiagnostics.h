#pragma once
#include "game/shared/device/display/OrientationPolicy.h"

namespace StandardModules::UI::Orientation {

// Logs how foldable displays are held and rotated, for testers of such devices.
class DisplayDiagnostics {
 public:
  static bool Enabled() { return enabled; }
  static void SetEnabled(bool on);
  static void Reset();

  static int AutoFlags();  // allowed orientations as bits: portrait 1, upside down 2, landscape 4 and 8
  static void Observe(bool geometryChanged);  // call once per frame: logs changes, and when they have settled
  static void Log(std::string_view source, const std::string& detail);

 private:
  struct Observation {
    SensorOrientation sensor = SensorOrientation::Unknown;
    DisplayOrientation screen = DisplayOrientation::Unknown;
    int flags = 0;
    bool operator==(const Observation&) const = default;
  };
  static inline bool enabled = false, settling = false;
  static inline int sequence = 0;
  static inline std::optional<Observation> previous;  // empty until something has been observed
  static inline double settleAt = 0;                  // real time
  static inline double lastObservation = 0;           // real time of the last change that was logged
};

}  // namespace StandardModules::UI::Orientation
