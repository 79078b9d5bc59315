// The HTML body of a message as files that a browser shows.
#pragma once

#include <string>

#include "platform/mailstore/mime/parsed_mail.h"

namespace platform::mail {

// Writes the body and the pictures that belong to it into a new folder directly below the temporary
// folder, and returns the path of the body's file; empty when that fails.
std::string writeHtmlBody(const ParsedMail& mail);

// A name that came with a mail, as the name of a file in one folder.
std::string safeFileName(std::string_view name);

}  // namespace platform::mail
