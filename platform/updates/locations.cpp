/*
 * Keeps in an INI file where each file of a channel is installed, and the version installed last.
 * Nothing is cached: each question reads the file again and so sees what another process wrote.
 * Changes go through change(), which reads, edits and writes under one lock.
 */
#include "platform/updates/locations.h"

#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "platform/updates/files.h"

namespace updates {

static constexpr char files[] = "Files", installed[] = "Installed", versionKey[] = "Version";

std::string Locations::find(const std::string& name) const {
  return platform::IniText(readText(file_)).value(files, name).value_or("");
}

std::string Locations::version() const {
  return platform::IniText(readText(file_)).value(installed, versionKey).value_or("");
}

Locations::Places Locations::all() const {
  Places places;
  for (const std::string& line : platform::IniText(readText(file_)).lines(files)) {
    // Only the first sign divides, so a place may contain others: "a.swf=C:\x=y" gives "C:\x=y".
    const std::size_t sign = line.find('=');
    if (sign != std::string::npos) places[line.substr(0, sign)] = line.substr(sign + 1);
  }
  return places;
}

// An installation and the updater may both be at it.
void Locations::change(const std::function<void(platform::IniText&)>& with) const {
  // Without the lock, two processes could start from the same text, and the later write would lose
  // the earlier change. It has a file of its own because writeText() replaces the other one.
  const platform::HostLock lock(platform::hostPath(file_ + ".lock"));
  platform::IniText text(readText(file_));
  with(text);
  writeText(file_, text.content());
}

void Locations::set(const std::string& name, const std::string& place,
                    const std::string& version) const {
  change([&](platform::IniText& text) {
    if (place.empty()) {
      text.removeKey(files, name);
    } else {
      text.setValue(files, name, place);
      text.setValue(installed, versionKey, version);
    }
  });
}

void Locations::setVersion(const std::string& version) const {
  change([&](platform::IniText& text) { text.setValue(installed, versionKey, version); });
}

}  // namespace updates
