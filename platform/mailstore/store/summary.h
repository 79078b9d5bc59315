// What a folder's list shows of a message, as its index keeps it.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "platform/mailstore/mime/parsed_mail.h"
#include "platform/mailstore/store.h"

namespace platform::mail {

struct Summary {
  std::string subject;
  std::string people;        // packed: see below
  std::int64_t written = 0;  // FILETIME; 0: none
  std::int64_t received = 0;
  DWORD attachmentCount = 0;
  std::string extension;  // packed
};

Summary summaryOf(const ParsedMail& mail);
Summary summaryOf(const MAILSTORE_BIN& record);

// Each as its kind, its name and its address, both closed by a zero.
void packAddress(std::string& people, DWORD kind, std::string_view name, std::string_view address);
std::string packExtension(const MAILSTORE_EXTENSION* extension);

std::int64_t timeNow();
std::int64_t fileTimeFrom(const SYSTEMTIME& time);  // 0: it is none
SYSTEMTIME systemTimeFrom(std::int64_t fileTime);

}  // namespace platform::mail
