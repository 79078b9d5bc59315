// Library-internal: files on the user's drives. What can't be written ends the work with a notice.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace updates {

std::int64_t sizeOf(const std::string& path);  // -1: there is no such file
std::string hashOf(const std::string& path);   // SHA-256, as hexadecimal digits; empty: no file
bool hasContent(const std::string& path, std::int64_t size, const std::string& hash);
std::string hashOfText(const std::string& text);
std::string readText(const std::string& path);

void makeFolders(const std::string& path);
void copyFile(const std::string& from, const std::string& to);
// In one step.
void moveFile(const std::string& from, const std::string& to);
void writeText(const std::string& path, const std::string& text);
// Gives a file a later time than another one's, unless it has one.
void makeNewer(const std::string& path, const std::string& than);
void setTime(const std::string& path, std::int64_t secondsSince1970);
void removeFile(const std::string& path);
// Throws the trouble that the last error stands for.
[[noreturn]] void failToWrite();

// The files of a folder and of those below it, as names relative to it. Files that are being made
// don't count.
std::vector<std::string> filesBelow(const std::string& folder);
// Takes out the empty ones below it.
void removeEmptyFolders(const std::string& folder);

}  // namespace updates
