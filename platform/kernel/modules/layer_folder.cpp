/*
 * Finds the library's own file by asking dladdr for an address inside it, and resolves links on
 * the way; the initializer of `atStart` makes this happen while the library loads, and later calls
 * get the same path.
 */
#include "platform/kernel/modules/layer_folder.h"

#include <dlfcn.h>

namespace platform {

const std::filesystem::path& layerFolder() {
  static const std::filesystem::path& folder = *new std::filesystem::path([] {
    Dl_info own{};
    dladdr(reinterpret_cast<void*>(&layerFolder), &own);
    const std::filesystem::path library = own.dli_fname ? own.dli_fname : "";
    std::error_code error;
    const std::filesystem::path real = std::filesystem::canonical(library, error);
    return (error ? library : real).parent_path();
  }());
  return folder;
}

namespace {
[[maybe_unused]] const std::filesystem::path& atStart = layerFolder();
}

}  // namespace platform
