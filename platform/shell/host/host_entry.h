// Entries of the host's applications menu, and of what starts with a session: small files that its
// desktops read.
#pragma once

#include <string>
#include <utility>
#include <vector>

namespace platform::shell {

struct HostEntry {
  std::string name;
  std::string group;                 // of the entries that belong together
  std::vector<std::string> command;  // a program of the host and its arguments
  std::string folder;                // to start in; may be empty
  std::string icon;                  // a picture's file; may be empty
  std::string starter;               // a script that starts it, see makeStarter; may be empty
  std::vector<std::pair<std::string, std::string>> more;

  std::string text() const;
};

// Stands in a command for the address that is to be opened.
inline constexpr char addressWord[] = "%u";
inline constexpr char filesWord[] = "%U";  // for files, any number of them

// What starts a program of this desktop from outside. Where the desktop's folder holds a launcher,
// it comes first: it brings what the program needs around it.
std::vector<std::string> launched(std::vector<std::string> command);

// The same as a line of a script, with what the script was given in the place of its word.
std::string scriptLine(const std::vector<std::string>& command);

// Some hosts read no quotes: there a script of a plain name starts the program, with the address in
// the place of its word. `before` are lines that may do it otherwise. The path of the script; empty
// when it can't be written.
std::string makeStarter(const std::string& name, const std::vector<std::string>& command,
                        const std::string& before = {});

// The first picture of a program or of an icon's file, as a picture that the host can show. Empty
// when there is none.
std::string hostIcon(const std::string& file, int index, const std::string& name);

}  // namespace platform::shell
