// Help files. A help file is a text file in the manner of INI files: a section for each topic,
// named by its number, and one named "Contents". "Title=" gives a topic its title, "See=" offers
// another topic by its number, and each other line is a paragraph. A section that holds only
// "Same=" shows the topic with that number. Lines that begin with a semicolon are comments.
#pragma once

#include <string>
#include <vector>

#include "platform/kernel/types.h"

inline constexpr UINT HELP_CONTEXT = 1;
inline constexpr UINT HELP_QUIT = 2;
inline constexpr UINT HELP_INDEX = 3;
inline constexpr UINT HELP_CONTENTS = 3;
inline constexpr UINT HELP_CONTEXTPOPUP = 8;

// FALSE when the file or the popup's topic can't be found; for other topics that are missing the
// contents show. A name without a folder is looked for beside the program and in the Windows help
// folder. The popup stands at the pointer or, when the owner asked for it there, at the place given
// before.
BOOL WinHelp(HWND owner, LPCSTR file, UINT command, ULONG_PTR data);
inline constexpr UINT HELP_SETPOPUP_POS = 13;

namespace platform {

// Every call of this program, for tests.
struct HelpRequest {
  std::string file;
  UINT command = 0;
  ULONG_PTR data = 0;
  POINT position{};  // of a popup
};
std::vector<HelpRequest> helpRequests();

}  // namespace platform
