// Library-internal: a channel as this computer has it: the folder that it is installed from, and
// beside that folder what it was made of, its versions and where its files are installed.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "platform/kernel/files/host_file.h"
#include "platform/updates/channel_folder.h"
#include "platform/updates/history.h"
#include "platform/updates/locations.h"

namespace updates {

class Channel {
 public:
  // Makes the folder when it is missing.
  explicit Channel(const std::string& folder);

  // Whoever changes the channel holds this. Calls the function now and then while another does.
  using Hold = std::shared_ptr<void>;
  Hold hold(const std::function<void()>& whileWaiting) const;

  const ContentStore& contents() const { return contents_; }
  const Locations& locations() const { return locations_; }
  History history() const { return History::read(historyFile_); }
  // The version that is in the folder. Nothing: none has come yet.
  std::optional<SignedList> current() const;
  // Files that this computer may have of earlier versions and the list doesn't name.
  std::vector<std::string> filesGoneFrom(const ChannelList& list) const;
  // Whether the list is meant for this channel, and isn't older than what it had. A signature only
  // says whose list it is.
  bool accepts(const ChannelList& list) const;
  // Whether setup or a package has already brought what the list names. A file without a known
  // place is new, unless the install script beside it is the installed one.
  bool isInstalled(const ChannelList& list) const;
  // How many bytes of the list's files are here already, installed or fetched in part too.
  std::int64_t sizeHere(const ChannelList& list) const;
  std::string installedVersion() const { return locations_.version(); }
  void setLocation(const std::string& name, const std::string& place) const;

  // All contents of the new version must be here.
  void deliver(const SignedList& version) const;
  void markHandedOver() const;
  // Finishes what a program was killed in.
  void settle() const;
  // False: the folder holds something else than it should.
  bool isSound(bool mustHaveFiles) const;
  // Whatever an installation has left of the version.
  void refill() const;
  // The next download fills the folder again.
  void repair() const;
  // Drops what was delivered and not installed.
  void drop() const;

  bool canUndo() const;
  // The version before comes back into the folder and, if wanted, to where its files are installed.
  void undo(bool alsoInstalledFiles) const;

 private:
  // What the first update replaces or takes away, as a version of its own.
  std::optional<History::Version> keepInstalled() const;
  bool isUndoBrokenOff(const History& past) const;
  void giveUpUndo(const History& before) const;
  std::optional<SignedList> versionFrom(const History::Version& version) const;
  void putInstalledFilesBack(const ChannelList& from, const ChannelList& to) const;
  void outdateInstalledFiles(const ChannelList& list) const;
  void keepNeededContents(const History& history) const;

  const std::string name_;
  const ChannelFolder folder_;
  const std::string kept_;
  const ContentStore contents_;
  const Locations locations_;
  const std::string historyFile_;
};

}  // namespace updates
