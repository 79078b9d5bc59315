// The fields of the file of rules: numbers, and texts of a fixed size that are cut to fit.
#pragma once

#include <cstring>

#include "platform/classlib/classlib.h"
#include "platform/kernel/characters.h"
#include "platform/kernel/kernel.h"

template <class Record>
bool readRecord(HANDLE file, Record& record) {
  DWORD read = 0;
  return ReadFile(file, &record, sizeof record, &read, nullptr) && read == sizeof record;
}

template <class Record>
[[nodiscard]] bool writeRecord(HANDLE file, const Record& record) {
  DWORD written = 0;
  return WriteFile(file, &record, sizeof record, &written, nullptr) && written == sizeof record;
}

template <std::size_t size>
CString textOfField(const char (&field)[size]) {
  return CString(std::string_view(field, strnlen(field, size)));
}

template <std::size_t size>
void fillField(char (&field)[size], const CString& text) {
  std::memset(field, 0, size);
  platform::cutToSize(text.view(), size).copy(field, size);
}
