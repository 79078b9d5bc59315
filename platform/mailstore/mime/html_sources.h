// The pictures and other files that an HTML text shows.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace platform::mail {

// The text with each address of a "src" or "background" attribute or of a style replaced by what
// the function makes of it; nothing leaves it as it is. The tag comes in lower case ("img"); for
// all that styles name it is "style".
using SourceChange =
    std::function<std::optional<std::string>(const std::string& source, std::string_view tag)>;
std::string withSources(std::string_view html, const SourceChange& change);

// The same for the references to other parts of a mail ("cid:…"), by the content IDs they name.
using ReferenceChange = std::function<std::optional<std::string>(const std::string& contentId)>;
std::string withReferences(std::string_view html, const ReferenceChange& change);

// Whether a file's name says that it is a picture that mail programs show.
bool isPictureName(std::string_view path);

// The file of this computer that a source names in full ("C:\a.gif", "file:///C:/a.gif"); empty
// when it names none.
std::string localFileOf(const std::string& source);

}  // namespace platform::mail
