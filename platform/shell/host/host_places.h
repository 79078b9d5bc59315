// What Windows keeps in its Start menu, its Startup folders and its registry stands on the host in
// the places where its desktops look: the applications menu, the programs that start with a
// session, and those that open web and mail addresses. Only for the person's real desktop.
#pragma once

namespace platform::shell {

// As all of it is now. Cheap when nothing has changed.
void fillHostPlaces();

// --- Its parts

void fillHostMenu();
void fillHostAutostart();
void fillHostDefaults();

}  // namespace platform::shell
