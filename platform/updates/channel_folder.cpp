/*
 * Writes and checks the folder that a channel is installed from: the list, signature and
 * certificate under fixed names, and the files that the list names. fill() starts from an empty
 * folder, complete() mends what is there, and check() compares everything with the given version.
 */
#include "platform/updates/channel_folder.h"

#include "platform/updates/files.h"

namespace updates {

void ChannelFolder::clear() const {
  for (const std::string& name : filesBelow(path_)) removeFile(pathOf(name));
  removeEmptyFolders(path_);
}

void ChannelFolder::fillWithoutFiles(const SignedList& version) const {
  clear();
  writeText(pathOf(certificateName), version.certificate);
  writeText(pathOf(signatureName), version.signature);
  // The list is written last. After an interruption before this, check() misses it and reports
  // damage.
  writeText(pathOf(listName), version.text);
}

void ChannelFolder::fill(const SignedList& version, const ContentStore& contents) const {
  fillWithoutFiles(version);
  complete(version, contents, [](const ChannelFile&) { return true; });
}

void ChannelFolder::complete(const SignedList& version, const ContentStore& contents,
                             const std::function<bool(const ChannelFile&)>& isWanted) const {
  for (const std::string& name : filesBelow(path_))
    if (!isOwnFile(name) && !version.list.find(name)) removeFile(pathOf(name));
  for (const ChannelFile& file : version.list.files) {
    const std::string path = pathOf(file.name);
    // A spoiled file is replaced even if it isn't wanted; a missing one, with a size below 0,
    // comes back only if it is.
    if (hasContent(path, file.size, file.hash) || (sizeOf(path) < 0 && !isWanted(file))) continue;
    makeFolders(path.substr(0, path.rfind('\\')));
    contents.copyTo(file, path);
  }
}

bool ChannelFolder::hasFiles() const { return !std::ranges::all_of(filesBelow(path_), isOwnFile); }

ChannelFolder::Content ChannelFolder::check(const SignedList& version) const {
  if (readText(pathOf(listName)) != version.text ||
      readText(pathOf(signatureName)) != version.signature ||
      readText(pathOf(certificateName)) != version.certificate)
    return Content::Damaged;
  std::size_t count = 0;
  for (const std::string& name : filesBelow(path_)) {
    if (isOwnFile(name)) continue;
    const ChannelFile* const file = version.list.find(name);
    if (!file || !hasContent(pathOf(name), file->size, file->hash)) return Content::Damaged;
    ++count;
  }
  if (count == 0) return Content::Nothing;
  // Every file counted is sound, but 3 out of 5 still means damage.
  return count == version.list.files.size() ? Content::Everything : Content::Damaged;
}

}  // namespace updates
