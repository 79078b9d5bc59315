#include "platform/mailstore/mime/html_body.h"

#include <fcntl.h>

#include <algorithm>
#include <atomic>
#include <cctype>
#include <filesystem>
#include <map>
#include <vector>

#include "platform/kernel/characters.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/processes/processes.h"
#include "platform/mailstore/mime/html_sources.h"
#include "platform/mailstore/mime/part_locations.h"
#include "platform/mailstore/parser.h"
#include "platform/mailstore/temporary_file.h"

namespace platform::mail {
namespace {

constexpr std::size_t longestName = 64;

bool runs(DWORD program) {
  const HANDLE process = OpenProcess(SYNCHRONIZE, FALSE, program);
  if (!process) return false;
  const bool hasEnded = WaitForSingleObject(process, 0) == WAIT_OBJECT_0;
  CloseHandle(process);
  return !hasEnded;
}

// What programs had no time to delete when they were ended.
void deleteLeftFolders(const std::string& temporary) {
  std::error_code ignored;
  for (const auto& entry : std::filesystem::directory_iterator(hostPath(temporary), ignored)) {
    unsigned program = 0, number = 0;
    if (std::sscanf(entry.path().filename().c_str(), "QVH%X-%X", &program, &number) == 2 &&
        !runs(program))
      std::filesystem::remove_all(entry.path(), ignored);
  }
}

// The usual temporary names won't do: a path with ".TMP" in it confuses those who make names of
// files from it.
std::string newFolder() {
  static std::atomic<unsigned> last = 0;
  static std::once_flag first;
  char temporary[MAX_PATH] = "";
  GetTempPath(sizeof temporary, temporary);
  std::call_once(first, [&] { deleteLeftFolders(temporary); });
  for (;;) {
    char name[32];
    std::snprintf(name, sizeof name, "QVH%X-%X", GetCurrentProcessId(), ++last);
    const std::string folder = temporary + std::string(name);
    if (CreateDirectory(folder.c_str(), nullptr)) return folder;
    if (GetLastError() != ERROR_ALREADY_EXISTS) return {};
  }
}

// In a folder of the host, under a name without a meaning there. To find a new name's place by its
// Windows path takes a look at all files that are there already.
Descriptor createFile(const std::string& folder, const std::string& name) {
  return Descriptor(
      ::open((folder + "/" + name).c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
}

// For a picture: nothing in its name has a meaning in HTML or in an address.
std::string plainName(int number, std::string_view name) {
  std::string result = std::to_string(number) + "-" + safeFileName(name);
  std::ranges::replace_if(
      result, [](unsigned char byte) { return !std::isalnum(byte) && byte != '.' && byte != '-'; },
      '_');
  return result;
}

// Without an extension nobody could tell a picture when the page is sent on.
std::string nameOf(const MailPart& part) {
  std::string name = dispositionParameter(part, "filename");
  if (name.empty()) name = contentTypeParameter(part, "name");
  if (name.empty()) name = "picture";
  const auto [type, subtype] = contentTypeOf(part);
  if (name.find('.') == std::string::npos && equalIgnoringCase(type, "image"))
    name += "." + lowerCase(subtype);
  // Its type counts, whatever it is called.
  if (equalIgnoringCase(type, "text") && equalIgnoringCase(subtype, "html")) name += ".htm";
  return name;
}

std::string bodyOf(const ParsedMail& mail) {
  std::string html;
  for (const MailPart& part : mail.parts()) {
    if (!part.isShown) continue;
    html += part.flags & PARSE822_HTML ? textOf(part) : "<PRE>" + plainTextAsHtml(part) + "</PRE>";
  }
  return html;
}

// The parts that the page shows, as files beside it.
class ShownFiles {
 public:
  ShownFiles(const ParsedMail& mail, const std::string& folder) {
    int number = 0;
    for (const MailPart& part : mail.parts()) {
      if (!(part.flags & PARSE822_EMBEDDED)) continue;
      // The number keeps pictures of the same name apart.
      const std::string name = plainName(++number, nameOf(part));
      const Descriptor file = createFile(folder, name);
      if (!file || !writeContent(part, file.number())) continue;
      ids_.try_emplace(contentIdOf(part), name);
      locations_.add(contentLocationOf(part), names_.size());
      names_.push_back(name);
    }
  }

  std::string namedIn(const std::string& html) const {
    const std::string withFiles = withSources(
        html, [this](const std::string& source, std::string_view) { return nameFor(source); });
    return withReferences(withFiles, [this](const std::string& id) {
      const auto found = ids_.find(id);
      return found == ids_.end() ? std::nullopt : std::optional(found->second);
    });
  }

 private:
  std::optional<std::string> nameFor(const std::string& source) const {
    if (const auto found = locations_.find(source)) return names_[*found];
    // A mail can't name files of this computer: they would be shown, and sent along with an answer.
    const bool isLocal =
        !localFileOf(source).empty() || equalIgnoringCase(source.substr(0, 5), "file:");
    return isLocal ? std::optional<std::string>("about:blank") : std::nullopt;
  }

  std::vector<std::string> names_;
  std::map<std::string, std::string> ids_;
  PartLocations locations_;
};

}  // namespace

std::string safeFileName(std::string_view name) {
  const std::size_t folder = name.find_last_of("\\/:");
  if (folder != std::string_view::npos) name.remove_prefix(folder + 1);
  std::string result;
  for (const char character : name) {
    const bool isAllowed = static_cast<unsigned char>(character) >= ' ' &&
                           std::string_view("*?\"<>|").find(character) == std::string_view::npos;
    if (isAllowed) result += character;
  }
  if (result.size() > longestName)
    result.erase(0, nextCharacter(result, result.size() - longestName - 1));
  result.erase(0, result.find_first_not_of(" ."));
  while (result.ends_with(' ') || result.ends_with('.')) result.pop_back();
  return result;
}

std::string writeHtmlBody(const ParsedMail& mail) {
  const std::string folder = newFolder();
  if (folder.empty()) return {};
  const std::string hostFolder = hostPath(folder);
  const std::string html = ShownFiles(mail, hostFolder).namedIn(bodyOf(mail));
  const Descriptor file = createFile(hostFolder, "body.htm");
  if (file && writeAll(file.number(), html)) return folder + "\\body.htm";
  std::error_code ignored;
  std::filesystem::remove_all(hostFolder, ignored);
  return {};
}

}  // namespace platform::mail
