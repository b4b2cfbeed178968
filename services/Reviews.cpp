/*
 * Both steps answer 0 through Answers, under the service name "reviews".
 */
#include "services/Reviews.h"

namespace services {

engine::Task<int> Reviews::Request() {
  return Answers::Give<int>("reviews", [] { return 0; });
}
engine::Task<int> Reviews::Launch() {
  return Answers::Give<int>("reviews", [] { return 0; });
}

}  // namespace services
