#include "services/Cloud.h"

#include "engine/platform/Device.h"

namespace services {

engine::Task<int> Cloud::CheckDependencies() {
  return Answers::Give<int>("cloud", [] { return 0; });
}
std::string Cloud::InstallationId() { return engine::Device::Id(); }

}  // namespace services
