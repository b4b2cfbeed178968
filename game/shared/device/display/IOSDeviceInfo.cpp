#include "game/shared/device/display/IOSDeviceInfo.h"

#include "engine/base/Format.h"

using StandardModules::DeviceInfo::DeviceType;

IOSDeviceInfo IOSDeviceInfo::ParseInfo(const std::string& info) {
  if (!info.starts_with('i')) return {"NONE", -1, -1, DeviceType::Other};
  IOSDeviceInfo device;
  std::string numbers[2];  // before and after the first comma
  int part = 0;
  for (const char c : info)
    if ((c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'))
      device.modelName += c;
    else if (c >= '0' && c <= '9')
      numbers[part] += c;
    else if (c == ',')
      part = 1;
    else
      break;
  device.model = int(ParseInteger(numbers[0]).value_or(0));
  device.subModel = int(ParseInteger(numbers[1]).value_or(0));
  if (device.modelName == "iPad") device.type = DeviceType::Tablet;
  return device;
}

std::string IOSDeviceInfo::ToString() const {
  return Format("[{0} m:{1} sm:{2} t:{3}]", modelName, model, subModel, type);
}
