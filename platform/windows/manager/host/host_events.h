// What must be known of the X server's own events where the toolkit misreads or reorders them.
// On the screen thread.
#pragma once

#include <QRect>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <string_view>
#include <vector>

struct xcb_connection_t;

namespace platform {

// What the X server answers is the caller's to free.
template <class Answer>
std::unique_ptr<Answer, decltype(&std::free)> owned(Answer* answer) {
  return {answer, &std::free};
}

void watchHostEvents();
xcb_connection_t* hostConnection();             // null where the host has no X server
std::uint32_t hostAtom(std::string_view name);  // the X server's number for a name; 0: none
bool hostSupports(std::string_view name);       // its window manager, that is
std::uint32_t hostRoot();                       // the window that all others lie in
// Numbers that a window has under this name; none where it has none of this type.
std::vector<int> hostProperty(std::uint32_t window, std::string_view name, std::uint32_t type);
// Sends the window manager a message about one of the program's windows.
void askHost(std::uint32_t window, std::string_view message, std::uint32_t first,
             std::uint32_t second = 0, std::uint32_t third = 0, std::uint32_t fourth = 0,
             std::uint32_t fifth = 0);
// Where one of the program's windows is, in the server's own dots; empty where there is none.
QRect areaOnServer(std::uint32_t window);
std::uint32_t lastKeyTime();  // of the newest key that came from the host, handled or not

}  // namespace platform
