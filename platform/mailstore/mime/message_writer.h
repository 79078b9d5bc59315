// Puts a composed message into the form of the internet.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/mailstore/store.h"

namespace platform::mail {

struct ExtraHeader {
  std::string name;
  std::string value;
};

// Writes the message into the open file, with clean line ends and in 7 bits. Hidden recipients
// aren't named in it. The result is 0 or one of SMTP_….
int writeMessage(const MAILSTORE_BIN& record, const std::vector<ExtraHeader>& headers, int file);

}  // namespace platform::mail
