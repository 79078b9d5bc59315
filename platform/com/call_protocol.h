// What programs say to each other about objects (Service::com).
#pragma once

#include <cstdint>

namespace platform {

// Each answer begins with the HRESULT.
enum class ObjectCall : std::uint8_t {
  create = 1,  // class, interface -> object
  query,       // object, interface
  call,        // object, interface, method, parameters -> results
  release,     // object; wants no answer
};

}  // namespace platform
