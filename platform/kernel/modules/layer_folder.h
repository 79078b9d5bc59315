// Where the layer's libraries lie, with the programs that belong to it.
#pragma once

#include <filesystem>

namespace platform {

// Looked up when the program starts: the folder by way of which the program found them may go.
const std::filesystem::path& layerFolder();

}  // namespace platform
