/*
 * Keeps the pictures of a body that is being written in one temporary folder, which is made when
 * the first picture needs it and deleted with the object. Take and TakeAll copy files into it, and
 * the body then refers to them by their bare names. GetFinishedBody brings all sources of the page
 * into that form, writing embedded data to files through TakeData. GetSizeInKB counts bare names
 * only, so it has to be given a body that is already finished.
 */
#include "suite/postview/message/body_pictures.h"

#include <algorithm>
#include <cctype>
#include <functional>
#include <set>
#include <string>

#include "platform/kernel/letters.h"
#include "platform/mailstore/mime/html_sources.h"
#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"

namespace {

CString nameOf(const CString& path) { return path.Mid(path.ReverseFind('\\') + 1); }

// Other characters than those of the alphabet are passed over.
std::string DecodeBase64(std::string_view text) {
  constexpr std::string_view alphabet =
      "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
  std::string bytes;
  // Holds the bits not yet written in its lowest `count` places. Older bits are pushed out at the
  // top, which does no harm as they have been written.
  unsigned bits = 0;
  int count = 0;
  for (const char character : text) {
    const std::size_t value = alphabet.find(character);
    if (value == std::string_view::npos) continue;
    bits = bits << 6 | static_cast<unsigned>(value);
    count += 6;
    if (count < 8) continue;
    // With "TWFu", T and W give 12 bits: 8 become the byte M and 4 wait for the next letter. Bits
    // left over at the end are dropped.
    count -= 8;
    bytes += static_cast<char>(bits >> count);
  }
  return bytes;
}

// The colon counts as well, so drive letters and addresses with a scheme aren't taken for bare
// names.
bool hasFolder(const CString& source) { return source.FindOneOf(":\\/") >= 0; }

}  // namespace

CBodyPictures::~CBodyPictures() {
  if (m_strFolder.IsEmpty()) return;
  DWORD files = 0, folders = 0, bytes = 0;
  CFileSystem::DelTree(m_strFolder, files, folders, bytes, TRUE);
}

bool CBodyPictures::IsPictureFile(const CString& path) {
  return platform::mail::isPictureName(path.view());
}

const CString& CBodyPictures::GetFolder() {
  if (m_strFolder.IsEmpty()) m_strFolder = CTempFileCreator::CreateTempFolder("QVM");
  return m_strFolder;
}

// One that is free and has a meaning neither in HTML nor in an address.
CString CBodyPictures::MakeName(CString wanted) {
  for (int i = 0; i < wanted.GetLength(); ++i)
    if (!std::isalnum(static_cast<unsigned char>(wanted[i])) && wanted[i] != '.' &&
        wanted[i] != '-')
      wanted.SetAt(i, '_');
  CString name = wanted, path;
  CPathParser::MakePath(path, GetFolder(), name);
  // "my photo.jpg" becomes "my_photo.jpg"; if that exists, "1-my_photo.jpg" is tried, then
  // "2-my_photo.jpg".
  for (int number = 1; FileExists(path); ++number) {
    name.Format("%d-%s", number, wanted.GetString());
    CPathParser::MakePath(path, GetFolder(), name);
  }
  return name;
}

CString CBodyPictures::Take(const CString& path) {
  const CString name = MakeName(nameOf(path));
  CString copy;
  CPathParser::MakePath(copy, GetFolder(), name);
  return CopyFile(path, copy, TRUE) ? name : CString();
}

DWORD CBodyPictures::GetSizeInKB(const CString& body) const {
  // A set, because a picture that the body shows twice is one file and counts once.
  std::set<std::string> names;
  platform::mail::withSources(body.view(), [&](const std::string& source, std::string_view) {
    if (!hasFolder(CString(source))) names.insert(source);
    return std::optional<std::string>();
  });
  ULONGLONG bytes = 0;
  for (const std::string& name : names) {
    CFileStatus status;
    if (CFile::GetStatus(m_strFolder + "\\" + CString(name), status))
      bytes += static_cast<ULONGLONG>(status.m_size);
  }
  // Rounded down: files of 1500 and 1000 bytes give 2. Files that can't be found add nothing.
  return static_cast<DWORD>(bytes / 1024);
}

void CBodyPictures::TakeAll(const CString& html, const CString& folder) {
  platform::mail::withSources(html.view(), [&](const std::string& source, std::string_view) {
    const CString name(source);
    if (!name.IsEmpty() && !hasFolder(name)) {
      CString from, to;
      CPathParser::MakePath(from, folder, name);
      CPathParser::MakePath(to, GetFolder(), name);
      // The name stays as it is, since the HTML refers to it. TRUE keeps a file that is already
      // there, so a source that occurs twice is copied once.
      CopyFile(from, to, TRUE);
    }
    return std::optional<std::string>();
  });
}

CString CBodyPictures::GetFinishedBody(const CString& html) {
  const std::string own(m_strFolder.view());
  const auto begins = [](std::string_view source, std::string_view scheme) {
    return platform::equalIgnoringCase(source.substr(0, scheme.size()), scheme);
  };
  return CString(platform::mail::withSources(
      html.view(), [&](const std::string& source, std::string_view) -> std::optional<std::string> {
        if (begins(source, "data:")) return std::string(TakeData(source).view());
        // The pages' own names for the computer's files.
        const BOOL isLocal =
            begins(source, "file:") || begins(source, "disk:") || begins(source, "letter:");
        const std::string file = platform::mail::localFileOf(
            isLocal ? "file:" + source.substr(source.find(':') + 1) : source);
        // Not a file of this computer, such as a web address: it stays. A local scheme that leads
        // to no file is blanked.
        if (file.empty()) return isLocal ? std::optional<std::string>("about:blank") : std::nullopt;
        // For "C:\T\a.png" this is 5: the first 4 characters are the folder, the rest is the bare
        // name that remains if the folder is this object's own.
        const std::size_t name = file.rfind('\\') + 1;
        return platform::equalIgnoringCase(std::string_view(file).substr(0, name - 1), own)
                   ? file.substr(name)
                   : "about:blank";
      }));
}

// "data:image/png;base64,iVBOR…"
CString CBodyPictures::TakeData(const std::string& address) {
  const std::size_t comma = address.find(',');
  const std::string head = platform::lowerCase(address.substr(0, comma));
  const std::size_t slash = head.find('/');
  // Checked before `slash` and `comma` are used; the required beginning guarantees that there is a
  // slash.
  if (comma == std::string::npos || !head.starts_with("data:image/") || !head.ends_with(";base64"))
    return "about:blank";
  // In "data:image/png;base64," the slash is at 10 and the semicolon at 14, which leaves the 3
  // letters "png".
  const std::string kind = head.substr(slash + 1, head.find(';') - slash - 1);
  if (!IsPictureFile(CString("." + kind))) return "about:blank";
  // Makes an empty entry for new data. The same picture pasted again, or a body finished again,
  // finds the file written before.
  CString& name = m_pasted[{address.size(), std::hash<std::string>()(address)}];
  if (!name.IsEmpty()) return name;
  name = MakeName(CString("picture." + kind));
  CString path;
  CPathParser::MakePath(path, GetFolder(), name);
  try {
    RewriteFile(path, CString(DecodeBase64(std::string_view(address).substr(comma + 1))));
  } catch (CFileException* failure) {
    failure->Delete();
    // An empty name counts as not written, so the next call tries again.
    name.Empty();
    return "about:blank";
  }
  return name;
}
