/*
 * Keeps contents in one folder, each under the hash of its bytes. New content first stands there
 * as a part and gets its final name in completePart(), after its size and hash were found right;
 * so has() can do with comparing sizes. What leaves through copyTo() or text() is hashed again.
 */
#include "platform/updates/content_store.h"

#include "platform/updates/files.h"
#include "platform/updates/trouble.h"

namespace updates {

bool ContentStore::has(const ChannelFile& file) const {
  return sizeOf(pathOf(file.hash)) == file.size;
}

bool ContentStore::adopt(const ChannelFile& file, const std::string& path) const {
  if (!hasContent(path, file.size, file.hash)) return false;
  makeFolders(folder_);
  // The copy is checked once more by completePart(), since the source may have changed after the
  // check above.
  copyFile(path, partOf(file));
  return completePart(file);
}

void ContentStore::copyTo(const ChannelFile& file, const std::string& path) const {
  if (!has(file)) throw Trouble{updateAnswerDamaged, file.name};
  copyFile(pathOf(file.hash), path);
  if (hasContent(path, file.size, file.hash)) return;
  // The disk has damaged it. The next download fetches it again.
  removeFile(pathOf(file.hash));
  throw Trouble{updateAnswerDamaged, file.name};
}

std::int64_t ContentStore::sizeOfPart(const ChannelFile& file) const {
  // A part that isn't there has size -1 and counts as 0.
  return std::clamp<std::int64_t>(sizeOf(partOf(file)), 0, file.size);
}

bool ContentStore::completePart(const ChannelFile& file) const {
  if (hasContent(partOf(file), file.size, file.hash)) {
    moveFile(partOf(file), pathOf(file.hash));
    return true;
  }
  removeFile(partOf(file));
  return false;
}

void ContentStore::dropParts() const {
  for (const std::string& name : filesBelow(folder_))
    if (name.ends_with(".part")) removeFile(folder_ + "\\" + name);
}

std::string ContentStore::keep(const std::string& text) const {
  const std::string hash = hashOfText(text);
  makeFolders(folder_);
  writeText(pathOf(hash), text);
  return hash;
}

std::string ContentStore::text(const std::string& hash) const {
  const std::string found = hash.empty() ? std::string() : readText(pathOf(hash));
  return hashOfText(found) == hash ? found : std::string();
}

void ContentStore::keepOnly(const std::set<std::string>& hashes) const {
  // Parts go too: with their suffix, their names are no hashes.
  for (const std::string& name : filesBelow(folder_))
    if (!hashes.contains(name)) removeFile(folder_ + "\\" + name);
}

}  // namespace updates
