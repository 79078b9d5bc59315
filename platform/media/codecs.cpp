/*
 * Loads the codec library from the layer folder at the first call and keeps the outcome, even
 * null, so that a library that was missing isn't looked for again.
 */
#include "platform/media/codecs.h"

#include <dlfcn.h>

#include "platform/kernel/modules/layer_folder.h"

namespace platform::media {

Codecs* codecs() {
  static Codecs* const found = []() -> Codecs* {
    const auto path = layerFolder() / "libplatform-codecs.so";
    void* const library = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
    const auto find =
        library ? reinterpret_cast<FindCodecs>(dlsym(library, findCodecsName)) : nullptr;
    return find ? find() : nullptr;
  }();
  return found;
}

}  // namespace platform::media
