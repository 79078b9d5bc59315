// Opens a file of tables that several programs use at once.
#pragma once

#include <sqlite3.h>

#include <string>

namespace platform::sqlite {

// As sqlite3_open_v2.
int openSharedFile(const std::string& hostFile, sqlite3** connection, int flags);

// For tests: as on file systems that need it.
void keepIndexesInMemory(bool always);

}  // namespace platform::sqlite
