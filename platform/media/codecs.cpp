#include "platform/media/codecs.h"

#include <dlfcn.h>

#include <filesystem>

namespace platform::media {

Codecs* codecs() {
  static Codecs* const found = []() -> Codecs* {
    Dl_info own;
    if (!dladdr(reinterpret_cast<void*>(&codecs), &own)) return nullptr;
    const auto path = std::filesystem::path(own.dli_fname).parent_path() / "libplatform-codecs.so";
    void* const library = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
    const auto find =
        library ? reinterpret_cast<FindCodecs>(dlsym(library, findCodecsName)) : nullptr;
    return find ? find() : nullptr;
  }();
  return found;
}

}  // namespace platform::media
