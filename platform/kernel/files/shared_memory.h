// Memory that programs share through a file. On btrfs each change of a mapped page takes new room
// on the disk, and a program that finds none is ended at once: there such files lie in the host's
// memory.
#pragma once

#include <cstddef>
#include <string>

namespace platform {

bool takesRoomForChanges(const std::string& hostFile);
// For files that would else lie in that folder. Nobody else can reach it; empty when it can't be had.
std::string folderInMemory(const std::string& hostFolder);
// Zeros at first, and there until the program ends. Nothing when it can't be had, as on a full
// disk.
void* mapShared(const std::string& hostFile, std::size_t size);

}  // namespace platform
