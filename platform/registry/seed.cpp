// What the registry of every computer holds before anything is installed.
#include <variant>

#include "platform/kernel/files/files.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/system.h"
#include "platform/registry/countries.h"
#include "platform/registry/keys.h"

namespace platform::registry {
namespace {

// "%W", "%S" and "%P" in a text stand for the Windows, the system and the program folder.
using Content = std::variant<std::monostate, const char*, DWORD>;
// One row of the table below: a key and at most one value in it, so a key with several values has
// several rows. A row that names a value must also give a text or a number, because enter() takes
// whatever isn't a text for a DWORD, and std::get throws on an empty content.
struct Entry {
  HKEY root;
  // Parents need no row of their own: "SOFTWARE\\Clients\\Mail" stands here without
  // "SOFTWARE\\Clients", and createKey has to provide it.
  const char* key;
  // An empty name is not null: it means the key's default value.
  const char* name = nullptr;  // null: the key alone
  // The type decides what is stored: "1" becomes a REG_SZ of two bytes, DWORD{1} a REG_DWORD of
  // four.
  Content content = {};
};

// Macros rather than constants, since only literals that stand side by side are joined into one by
// the compiler.
#define CURRENT_VERSION "Software\\Microsoft\\Windows\\CurrentVersion"
#define TCP_IP "SYSTEM\\CurrentControlSet\\Services\\Tcpip\\Parameters"
// Entered from top to bottom. The empty "URL Protocol" values matter by being there: they mark a
// class as a URL scheme. "%1" and "%l" in the commands are for whoever starts the command and pass
// through expanded() unchanged.
const Entry entries[] = {
    {HKEY_LOCAL_MACHINE, "SOFTWARE\\Classes"},
    {HKEY_LOCAL_MACHINE, "SOFTWARE\\Clients\\Mail"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION, "ProgramFilesDir", "%P"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION, "CommonFilesDir", "%P\\Common Files"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION "\\App Paths"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION "\\App Paths\\IEXPLORE.EXE", "",
     "%P\\Internet Explorer\\IEXPLORE.EXE"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION "\\App Paths\\IEXPLORE.EXE", "Path",
     "%P\\Internet Explorer;"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION "\\Explorer\\Shell Folders"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION "\\Explorer\\User Shell Folders"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION "\\Run"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION "\\RunOnce"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION "\\RunServices"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION "\\RunServicesOnce"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION "\\Setup", "SourcePath", "D:\\"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION "\\Setup\\OptionalComponents\\acm", "Installed", "1"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION "\\Setup\\OptionalComponents\\RNA", "Installed", "1"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION "\\SharedDLLs"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION "\\Telephony\\Locations"},
    {HKEY_LOCAL_MACHINE, CURRENT_VERSION "\\Uninstall"},
    {HKEY_LOCAL_MACHINE, "SOFTWARE\\Microsoft\\Internet Explorer", "Version", "5.00.2920.0000"},
    {HKEY_LOCAL_MACHINE, TCP_IP, "Domain", ""},
    {HKEY_LOCAL_MACHINE, TCP_IP, "NameServer", ""},
    {HKEY_LOCAL_MACHINE, TCP_IP "\\Interfaces"},
    {HKEY_LOCAL_MACHINE, "SYSTEM\\CurrentControlSet\\Services\\Class\\Net"},
    {HKEY_LOCAL_MACHINE, "SYSTEM\\CurrentControlSet\\Services\\VxD\\MSTCP", "EnableDNS", "0"},
    {HKEY_LOCAL_MACHINE, "SYSTEM\\CurrentControlSet\\Hardware Profiles\\Current"},
    {HKEY_LOCAL_MACHINE, "Config\\0001\\" CURRENT_VERSION "\\Internet Settings"},

    {HKEY_CLASSES_ROOT, "CLSID"},
    {HKEY_CLASSES_ROOT, "CLSID\\{00021401-0000-0000-C000-000000000046}", "", "Shortcut"},
    {HKEY_CLASSES_ROOT, "CLSID\\{00021401-0000-0000-C000-000000000046}\\InprocServer32", "",
     "linkinfo.dll"},
    {HKEY_CLASSES_ROOT, ".lnk", "", "lnkfile"},
    {HKEY_CLASSES_ROOT, "lnkfile", "", "Shortcut"},
    {HKEY_CLASSES_ROOT, "http", "", "URL:HyperText Transfer Protocol"},
    {HKEY_CLASSES_ROOT, "http", "URL Protocol", ""},
    {HKEY_CLASSES_ROOT, "http\\shell\\open\\command", "",
     "\"%P\\Internet Explorer\\IEXPLORE.EXE\" -nohome"},
    {HKEY_CLASSES_ROOT, "https", "", "URL:HyperText Transfer Protocol with Privacy"},
    {HKEY_CLASSES_ROOT, "https", "URL Protocol", ""},
    {HKEY_CLASSES_ROOT, "https\\shell\\open\\command", "",
     "\"%P\\Internet Explorer\\IEXPLORE.EXE\" -nohome"},
    {HKEY_CLASSES_ROOT, "ftp", "", "URL:File Transfer Protocol"},
    {HKEY_CLASSES_ROOT, "ftp", "URL Protocol", ""},
    {HKEY_CLASSES_ROOT, "ftp\\shell\\open\\command", "",
     "\"%P\\Internet Explorer\\IEXPLORE.EXE\" %1"},
    {HKEY_CLASSES_ROOT, "gopher", "", "URL:Gopher Protocol"},
    {HKEY_CLASSES_ROOT, "gopher", "URL Protocol", ""},
    {HKEY_CLASSES_ROOT, "gopher\\shell\\open\\command", "",
     "\"%P\\Internet Explorer\\IEXPLORE.EXE\" -nohome"},
    {HKEY_CLASSES_ROOT, "mailto", "", "URL:MailTo Protocol"},
    {HKEY_CLASSES_ROOT, "mailto", "URL Protocol", ""},
    {HKEY_CLASSES_ROOT, ".url", "", "InternetShortcut"},
    {HKEY_CLASSES_ROOT, "InternetShortcut", "", "Internet Shortcut"},
    {HKEY_CLASSES_ROOT, "InternetShortcut\\shell\\open\\command", "",
     "%S\\rundll32.exe %S\\shdocvw.dll,OpenURL %l"},
    {HKEY_CLASSES_ROOT, ".htm", "", "htmlfile"},
    {HKEY_CLASSES_ROOT, ".html", "", "htmlfile"},
    {HKEY_CLASSES_ROOT, "htmlfile", "", "HTML Document"},
    {HKEY_CLASSES_ROOT, "htmlfile\\shell\\open\\command", "",
     "\"%P\\Internet Explorer\\IEXPLORE.EXE\" -nohome"},
    {HKEY_CLASSES_ROOT, ".mht", "", "mhtmlfile"},
    {HKEY_CLASSES_ROOT, ".mhtml", "", "mhtmlfile"},
    {HKEY_CLASSES_ROOT, "mhtmlfile", "", "MHTML Document"},
    {HKEY_CLASSES_ROOT, "mhtmlfile\\shell\\open\\command", "",
     "\"%P\\Internet Explorer\\IEXPLORE.EXE\" -nohome"},
    {HKEY_CLASSES_ROOT, ".txt", "", "txtfile"},
    {HKEY_CLASSES_ROOT, "txtfile", "", "Text Document"},
    {HKEY_CLASSES_ROOT, "txtfile\\shell\\open\\command", "", "%W\\NOTEPAD.EXE %1"},

    {HKEY_USERS, ".DEFAULT\\Software"},
    {HKEY_CURRENT_USER, CURRENT_VERSION "\\Explorer\\Shell Folders"},
    {HKEY_CURRENT_USER, CURRENT_VERSION "\\Explorer\\User Shell Folders"},
    {HKEY_CURRENT_USER, CURRENT_VERSION "\\Run"},
    {HKEY_CURRENT_USER, CURRENT_VERSION "\\RunOnce"},
    {HKEY_CURRENT_USER, CURRENT_VERSION "\\Internet Settings", "User Agent",
     "Mozilla/4.0 (compatible; MSIE 5.01; Win32)"},
    {HKEY_CURRENT_USER, CURRENT_VERSION "\\Internet Settings", "WarnonZoneCrossing", DWORD{1}},
    {HKEY_CURRENT_USER, CURRENT_VERSION "\\Internet Settings", "WarnOnPostRedirect", DWORD{1}},
    {HKEY_CURRENT_USER, CURRENT_VERSION "\\Internet Settings", "EnableAutodial", DWORD{0}},
    {HKEY_CURRENT_USER, "Software\\Microsoft\\Internet Explorer\\Main", "Check_Associations",
     "yes"},
    {HKEY_CURRENT_USER, "Software\\Microsoft\\Internet Connection Wizard", "Completed", DWORD{1}},
    {HKEY_CURRENT_USER, "RemoteAccess\\Profile"},
};
#undef CURRENT_VERSION
#undef TCP_IP

// The first extension is the one that the type gives a file. Of several types with the same
// extension the last one is the type that the extension gives.
struct FileType {
  const char* contentType;
  // Separated by exactly one space, with none at either end: enterFileTypes() cuts at each space
  // and would take an empty piece for an extension.
  const char* extensions;
};
// The order of the rows counts. Both image/pjpeg and image/jpeg give a file ".jpg", but ".jpg"
// ends up as image/jpeg because that row comes later. The same holds for ".png", ".wav", ".avi"
// and ".zip", so a new row for a known extension belongs before the row that is to win.
constexpr FileType fileTypes[] = {
    {"text/plain", ".txt .log .ini"},
    {"text/html", ".htm .html"},
    {"text/css", ".css"},
    {"text/csv", ".csv"},
    {"text/richtext", ".rtx"},
    {"text/xml", ".xml"},
    {"text/x-vcard", ".vcf"},
    {"text/calendar", ".ics"},
    {"text/x-component", ".htc"},
    {"message/rfc822", ".eml .mht .mhtml .nws"},
    {"image/gif", ".gif"},
    {"image/pjpeg", ".jpg"},
    {"image/jpeg", ".jpg .jpeg .jpe"},
    {"image/x-png", ".png"},
    {"image/png", ".png"},
    {"image/bmp", ".bmp .dib"},
    {"image/tiff", ".tif .tiff"},
    {"image/x-icon", ".ico"},
    {"image/svg+xml", ".svg"},
    {"image/webp", ".webp"},
    {"audio/x-wav", ".wav"},
    {"audio/wav", ".wav"},
    {"audio/basic", ".au .snd"},
    {"audio/mid", ".mid .midi .rmi"},
    {"audio/mpeg", ".mp3"},
    {"audio/x-aiff", ".aif .aiff .aifc"},
    {"audio/x-mpegurl", ".m3u"},
    {"audio/ogg", ".ogg"},
    {"video/x-msvideo", ".avi"},
    {"video/avi", ".avi"},
    {"video/mpeg", ".mpeg .mpg .mpe"},
    {"video/mp4", ".mp4"},
    {"video/quicktime", ".mov .qt"},
    {"application/pdf", ".pdf"},
    {"application/postscript", ".ps .eps .ai"},
    {"application/rtf", ".rtf"},
    {"application/msword", ".doc .dot"},
    {"application/vnd.ms-excel", ".xls .xlt"},
    {"application/vnd.ms-powerpoint", ".ppt .pps"},
    {"application/vnd.oasis.opendocument.text", ".odt"},
    {"application/vnd.oasis.opendocument.spreadsheet", ".ods"},
    {"application/vnd.openxmlformats-officedocument.wordprocessingml.document", ".docx"},
    {"application/vnd.openxmlformats-officedocument.spreadsheetml.sheet", ".xlsx"},
    {"application/vnd.openxmlformats-officedocument.presentationml.presentation", ".pptx"},
    {"application/x-zip-compressed", ".zip"},
    {"application/zip", ".zip"},
    {"application/x-compressed", ".tgz"},
    {"application/x-gzip", ".gz"},
    {"application/x-tar", ".tar"},
    {"application/mac-binhex40", ".hqx"},
    {"application/x-stuffit", ".sit"},
    {"application/x-javascript", ".js"},
    {"application/x-shockwave-flash", ".swf"},
    {"application/x-msdownload", ".exe .dll"},
    {"application/x-x509-ca-cert", ".cer .crt .der"},
    {"application/pkcs7-mime", ".p7m .p7c"},
    {"application/pkcs7-signature", ".p7s"},
};

// Takes functions in the manner of GetWindowsDirectory, which return the length without the final
// zero. That length becomes the length of the string, so the path has to fit into MAX_PATH.
std::string folder(UINT (*get)(LPSTR, UINT)) {
  char path[MAX_PATH];
  return std::string(path, get(path, sizeof path));
}

// Replaces the marks in its own copy of the text. With Windows in "C:\\WINDOWS", "%P\\Common
// Files" becomes "C:\\Program Files\\Common Files": the program folder is put together from the
// first two characters of the Windows folder, its drive.
std::string expanded(std::string text) {
  // Asked for once and never destroyed, whereas the system folder is asked for on each call.
  static const auto& windows = *new std::string(folder(GetWindowsDirectory));
  const std::pair<const char*, std::string> folders[] = {
      {"%W", windows},
      {"%S", folder(GetSystemDirectory)},
      {"%P", windows.substr(0, 2) + "\\Program Files"}};
  for (const auto& [mark, path] : folders) {
    // Each search starts at the front again, so a folder whose path contained its own mark would
    // keep this loop going forever. The marks are matched with their case: "%s" would stay as it
    // is.
    for (auto place = text.find(mark); place != std::string::npos; place = text.find(mark))
      text.replace(place, 2, path);
  }
  return text;
}

// Writes keys and values straight into the database, without the handles that programs use. key()
// makes a key and returns its id, which text() and number() then take. The database is only
// borrowed and must outlive the seeder.
class Seeder {
 public:
  // The roots come first, since all other keys lie below them. They have no parent that createKey
  // could start from, so they are inserted directly with parent 0, their path serving as their
  // name too.
  explicit Seeder(Database& database) : database_(database) {
    for (const std::string_view root : {localMachine, users, dynamicData}) {
      database
          .query(
              "INSERT INTO keys(parent, path, name, class, written, read_only) "
              "VALUES(0, ?1, ?1, '', 0, 0)")
          .bind(root)
          .run();
    }
    // Needs the users root from the loop above. It is made here with its full name, because key()
    // passes on only the part of the name below the root.
    createKey(database, pathOfRoot(HKEY_CURRENT_USER), "users\\" + std::string(userName), {});
  }

  // The path is folded, the name keeps its spelling. So "SOFTWARE\\Classes" and
  // "Software\\Microsoft" meet in the same parent, whichever way a row spells it. Calling this
  // again for a key that exists is normal: the rows for "http" do so.
  std::int64_t key(HKEY root, const std::string& name) {
    return createKey(database_, pathOfRoot(root) + '\\' + foldCase(name), name, {}).id;
  }
  // The final zero is part of the stored data, as REG_SZ wants it: "yes" takes 4 bytes, an empty
  // text 1.
  void text(std::int64_t key, std::string_view name, const std::string& text) {
    const auto* const bytes = reinterpret_cast<const BYTE*>(text.c_str());
    storeValue(database_, key, name, REG_SZ, {bytes, text.size() + 1});
  }
  // Stores the four bytes as they lie in memory.
  void number(std::int64_t key, std::string_view name, DWORD number) {
    storeValue(database_, key, name, REG_DWORD, {reinterpret_cast<const BYTE*>(&number), 4});
  }

 private:
  Database& database_;
};

// The key is made in any case. Only a row with a name goes on to store a value, and only texts
// have their folder marks replaced.
void enter(Seeder& seeder, const Entry& entry) {
  const std::int64_t key = seeder.key(entry.root, entry.key);
  if (!entry.name) return;
  if (const auto* const text = std::get_if<const char*>(&entry.content)) {
    seeder.text(key, entry.name, expanded(*text));
  } else {
    seeder.number(key, entry.name, std::get<DWORD>(entry.content));
  }
}

// Writes both directions: from the content type to its first extension, and from each extension to
// the content type.
void enterFileTypes(Seeder& seeder) {
  for (const FileType& type : fileTypes) {
    std::string_view rest = type.extensions;
    const std::string first(rest.substr(0, rest.find(' ')));
    seeder.text(seeder.key(HKEY_CLASSES_ROOT,
                           std::string("MIME\\Database\\Content Type\\") + type.contentType),
                "Extension", first);
    while (!rest.empty()) {
      const std::string extension(rest.substr(0, rest.find(' ')));
      // Drops the extension and the space after it. Of ".htm .html" the first round removes 5
      // characters and leaves ".html". In the second round 6 would be one too many, as no space
      // follows, so the minimum keeps it at 5 and the loop ends.
      rest.remove_prefix(std::min(rest.size(), extension.size() + 1));
      seeder.text(seeder.key(HKEY_CLASSES_ROOT, extension), "Content Type", type.contentType);
    }
  }
}

// A rule says what is dialled: E the country code, F the area code, G the number.
void enterCountries(Seeder& seeder) {
  for (const Country& country : countries()) {
    // The key is named after the id, not the country code, so countries that share a code can each
    // have a key.
    const std::int64_t key =
        seeder.key(HKEY_LOCAL_MACHINE,
                   "SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Telephony\\Country List\\" +
                       std::to_string(country.id));
    seeder.text(key, "Name", country.name);
    seeder.number(key, "CountryCode", country.code);
    seeder.text(key, "InternationalRule", std::string(country.abroad) + "EFG");
    // With the trunk prefix "0" this is "0FG"; without a prefix (null) the rule is empty. An empty
    // prefix that isn't null would give "FG".
    const std::string farRule = country.trunk ? std::string(country.trunk) + "FG" : "";
    seeder.text(key, "LongDistanceRule", farRule);
    // Where the whole number is always dialled, calls within the area use the rule for far ones.
    // Otherwise a country with the prefix "0" gets "G", and one without a prefix "FG", as its area
    // code is then part of each local call.
    seeder.text(key, "SameAreaRule", country.whole ? farRule : country.trunk ? "G" : "FG");
  }
}

// Folders common to all users go to the machine, the others to the current user. Both keys get the
// same path, stored as shellFolders() gives it: folder marks aren't replaced here.
void enterShellFolders(Seeder& seeder) {
  for (const ShellFolder& folder : shellFolders()) {
    const HKEY root = folder.common ? HKEY_LOCAL_MACHINE : HKEY_CURRENT_USER;
    for (const char* key : {"Shell Folders", "User Shell Folders"}) {
      seeder.text(
          seeder.key(root,
                     std::string("Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\") + key),
          folder.name, folder.path);
    }
  }
}

}  // namespace

// The seeder has to come first, as its constructor makes the roots. No transaction is opened here,
// so if a step throws, what becomes of the earlier ones is up to the caller.
void seed(Database& database) {
  Seeder seeder(database);
  for (const Entry& entry : entries) enter(seeder, entry);
  enterFileTypes(seeder);
  enterCountries(seeder);
  enterShellFolders(seeder);
}

}  // namespace platform::registry
