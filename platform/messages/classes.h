// The window classes of this program.
#pragma once

#include "platform/messages/window.h"

namespace platform {

// By name or atom. A class of the same module comes before a global one.
std::shared_ptr<WindowClass> findClass(HINSTANCE instance, LPCSTR name);
std::string lowered(LPCSTR text);  // for names that match without case

// Bytes kept for the user of a class or a window, read and written at any offset.
bool readExtra(const std::vector<BYTE>& extra, int index, void* value, std::size_t size);
bool writeExtra(std::vector<BYTE>& extra, int index, const void* value, std::size_t size);

}  // namespace platform
