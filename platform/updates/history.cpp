/*
 * Keeps the versions of a channel, the newest first, and how far the newest one has got. read()
 * and write() turn this into an INI text and back, and a missing file reads as a history with
 * nothing left to do. add() leaves highestSerial to its caller.
 */
#include "platform/updates/history.h"

#include <sstream>

#include "platform/kernel/initialization_text.h"
#include "platform/updates/files.h"

namespace updates {

void History::add(const Version& version, const std::string& installedList) {
  constexpr std::size_t most = 3;
  // With C, B, A kept, B installed and C not handed over, adding D gives D, B, A. Had C been
  // handed over, it would be D, C, B.
  if (!versions.empty() &&
      (versions.front() == version || (!isHandedOver && versions.front().list != installedList)))
    versions.erase(versions.begin());
  versions.insert(versions.begin(), version);
  if (versions.size() > most) versions.resize(most);
  isInFolder = isHandedOver = false;
  undone.clear();
}

History History::read(const std::string& path) {
  const platform::IniText text(readText(path));
  const auto value = [&](const char* key) { return text.value("History", key).value_or(""); };
  History history;
  history.highestSerial = std::atoll(value("HighestSerial").c_str());
  // A missing key gives an empty text, which isn't "0", so both flags default to true.
  history.isInFolder = value("IsInFolder") != "0";
  history.isHandedOver = value("IsHandedOver") != "0";
  history.undone = value("Undone");
  for (const std::string& line : text.lines("Versions")) {
    Version version;
    // A line without a signature leaves it empty.
    std::istringstream(line) >> version.list >> version.signature;
    history.versions.push_back(std::move(version));
  }
  return history;
}

void History::write(const std::string& path) const {
  platform::IniText text;
  text.setValue("History", "HighestSerial", std::to_string(highestSerial));
  text.setValue("History", "IsInFolder", isInFolder ? "1" : "0");
  text.setValue("History", "IsHandedOver", isHandedOver ? "1" : "0");
  text.setValue("History", "Undone", undone);
  std::vector<std::string> lines;
  for (const Version& version : versions) lines.push_back(version.list + " " + version.signature);
  text.setLines("Versions", lines);
  writeText(path, text.content());
}

}  // namespace updates
