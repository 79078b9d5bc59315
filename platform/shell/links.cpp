/*
 * Keeps one shortcut in memory and exposes it through COM. Load() turns the file's bytes into a
 * Link, the getters copy out of it, and the setters change it and mark the object dirty until
 * Save() or another Load() settles it. Saving goes through a draft that replaces the old file, so
 * a failed write leaves that file as it was. Callers that follow a link call Resolve() between
 * Load() and GetPath(), because Resolve() may change the target. Objects come from a single static
 * class factory that getClassObject() hands out.
 */
#include "platform/shell/links.h"

#include <cstdlib>

#include "platform/com/module.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/files/drafts.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/pending_renames.h"
#include "platform/kernel/modules/modules.h"
#include "platform/kernel/system.h"
#include "platform/kernel/unicode.h"
#include "platform/shell/host/host_places.h"
#include "platform/shell/link_file.h"

namespace platform::shell {
namespace {

// Puts the low 16 bits of a Win32 error into the failure range of HRESULT: ERROR_FILE_NOT_FOUND
// (2) becomes 0x80070002.
constexpr HRESULT fromError(DWORD error) {
  return static_cast<HRESULT>(0x80070000 | (error & 0xFFFF));
}

// `size` counts the terminating zero: "notes" in a buffer of 5 arrives as "note". A cut text still
// gives S_OK, so the caller can't tell from the result.
HRESULT deliver(const std::string& text, LPSTR buffer, int size) {
  if (!buffer || size <= 0) return E_INVALIDARG;
  lstrcpyn(buffer, text.c_str(), size);
  return S_OK;
}

// Null clears the text. The constant S_OK lets setters pass the call straight to changed().
HRESULT take(LPCSTR text, std::string& place) {
  place = text ? text : "";
  return S_OK;
}

// Without a backslash rfind() gives npos, and npos + 1 is 0: the whole text is then the name and
// the folder is empty. "C:\docs\a.txt" splits into "a.txt" and "C:\docs\", which keeps its
// backslash so that both can simply be joined.
std::string nameOf(const std::string& path) { return path.substr(path.rfind('\\') + 1); }
std::string folderOf(const std::string& path) { return path.substr(0, path.rfind('\\') + 1); }

bool readWholeFile(const std::string& path, std::string& bytes) {
  // The limit of 1 MiB is checked before the buffer grows, so a huge file that is merely called a
  // link costs no memory.
  constexpr LONGLONG largestLink = 1 << 20;
  const HANDLE file = CreateFile(path.c_str(), GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_WRITE,
                                 nullptr, OPEN_EXISTING, 0, nullptr);
  if (file == INVALID_HANDLE_VALUE) return false;
  LARGE_INTEGER size;
  DWORD got = 0;
  const bool fits = GetFileSizeEx(file, &size) && size.QuadPart <= largestLink;
  if (fits) bytes.resize(static_cast<std::size_t>(size.QuadPart));
  const bool done =
      fits && ReadFile(file, bytes.data(), static_cast<DWORD>(bytes.size()), &got, nullptr);
  CloseHandle(file);
  // Cuts the buffer to what really arrived; after a refused or failed read that is nothing.
  bytes.resize(got);
  // Set after CloseHandle(), so that closing can't replace the error that Load() reports.
  if (!fits) SetLastError(ERROR_INVALID_DATA);
  return done;
}

bool writeWholeFile(const std::string& path, const std::string& bytes) {
  const HANDLE file =
      CreateFile(path.c_str(), GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, 0, nullptr);
  if (file == INVALID_HANDLE_VALUE) return false;
  DWORD written = 0;
  // A write that ends early counts as failed, even where WriteFile() itself reports success.
  const bool done =
      WriteFile(file, bytes.data(), static_cast<DWORD>(bytes.size()), &written, nullptr) &&
      written == bytes.size();
  CloseHandle(file);
  return done;
}

// `link_` holds the contents, `file_` the path they belong to (empty until a Load() or a
// remembered Save()), and `dirty_` tells whether the contents have changed since.
class ShellLink : public CComObjectRoot<IShellLink, IPersistFile> {
 public:
  HRESULT GetPath(LPSTR path, int size, WIN32_FIND_DATA* data, DWORD) override {
    // These values were noted when the target was set or came with the file; the disk isn't asked
    // again. They are filled in before the path is delivered, so they arrive even when the path
    // buffer is refused.
    if (data) {
      *data = {};
      data->dwFileAttributes = link_.attributes;
      data->ftCreationTime = link_.created;
      data->ftLastAccessTime = link_.accessed;
      data->ftLastWriteTime = link_.written;
      data->nFileSizeLow = link_.size;
      lstrcpyn(data->cFileName, nameOf(link_.target).c_str(), MAX_PATH);
    }
    const HRESULT result = deliver(link_.target, path, size);
    // S_FALSE tells a link without a target from one whose path was delivered.
    return result == S_OK && link_.target.empty() ? S_FALSE : result;
  }
  HRESULT SetPath(LPCSTR path) override {
    link_.target = path ? path : "";
    // Takes off one pair of enclosing quotes. The size check keeps a lone quote from counting as
    // both ends.
    if (link_.target.size() > 1 && link_.target.front() == '"' && link_.target.back() == '"')
      link_.target = link_.target.substr(1, link_.target.size() - 2);
    noteTarget();
    return changed();
  }
  HRESULT GetIDList(LPITEMIDLIST* list) override {
    *list = link_.target.empty() ? nullptr : itemListOf(link_.target);
    return *list ? S_OK : S_FALSE;
  }
  HRESULT SetIDList(LPCITEMIDLIST list) override {
    char path[MAX_PATH] = "";
    // Goes through SetPath(), so the target's attributes are noted here too. A list without a file
    // path leaves the link unchanged.
    return SHGetPathFromIDList(list, path) ? SetPath(path) : E_INVALIDARG;
  }
  HRESULT GetDescription(LPSTR text, int size) override {
    return deliver(link_.description, text, size);
  }
  HRESULT SetDescription(LPCSTR text) override { return changed(take(text, link_.description)); }
  HRESULT GetWorkingDirectory(LPSTR folder, int size) override {
    return deliver(link_.folder, folder, size);
  }
  HRESULT SetWorkingDirectory(LPCSTR folder) override {
    return changed(take(folder, link_.folder));
  }
  HRESULT GetArguments(LPSTR arguments, int size) override {
    return deliver(link_.arguments, arguments, size);
  }
  HRESULT SetArguments(LPCSTR arguments) override {
    return changed(take(arguments, link_.arguments));
  }
  HRESULT GetHotkey(WORD* key) override {
    *key = link_.hotkey;
    return S_OK;
  }
  HRESULT SetHotkey(WORD key) override {
    link_.hotkey = key;
    return changed();
  }
  HRESULT GetShowCmd(int* show) override {
    *show = link_.show;
    return S_OK;
  }
  HRESULT SetShowCmd(int show) override {
    link_.show = show;
    return changed();
  }
  HRESULT GetIconLocation(LPSTR path, int size, int* index) override {
    *index = link_.iconIndex;
    return deliver(link_.iconFile, path, size);
  }
  HRESULT SetIconLocation(LPCSTR path, int index) override {
    link_.iconIndex = index;
    return changed(take(path, link_.iconFile));
  }
  HRESULT SetRelativePath(LPCSTR path, DWORD) override {
    return changed(take(path, link_.relativePath));
  }

  HRESULT Resolve(HWND, DWORD flags) override {
    // A link without a target counts as resolved; there is nothing to look for.
    if (link_.target.empty() || exists(link_.target)) return S_OK;
    // Looks for the target's name in the link's own folder: "D:\kit\app.lnk" with the lost target
    // "C:\old\app.exe" tries "D:\kit\app.exe". Without a link file that would be a bare name,
    // looked up in the current folder, hence the check of `file_`.
    const std::string beside = folderOf(file_) + nameOf(link_.target);
    if (file_.empty() || !exists(beside)) return fromError(ERROR_FILE_NOT_FOUND);
    SetPath(beside.c_str());
    // Without SLR_UPDATE the new target lives only in this object and the file keeps the old one.
    return flags & SLR_UPDATE ? save(file_) : S_OK;
  }

  HRESULT GetClassID(CLSID* clsid) override {
    *clsid = CLSID_ShellLink;
    return S_OK;
  }
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  HRESULT Load(LPCOLESTR file, DWORD) override {
    const std::string path = textOf(file);
    std::string bytes;
    if (!readWholeFile(path, bytes)) return fromError(GetLastError());
    auto link = readLink(bytes);
    if (!link) return E_FAIL;
    // Contents, path and flag change only after reading and parsing have both worked, so a failed
    // Load() leaves the earlier link intact.
    link_ = std::move(*link);
    file_ = path;
    dirty_ = false;
    return S_OK;
  }
  HRESULT Save(LPCOLESTR file, BOOL remember) override {
    const std::string path = file ? textOf(file) : file_;
    if (path.empty()) return E_INVALIDARG;
    const HRESULT result = save(path);
    // A null `file` means the current one, which is then up to date. Saving a copy with `remember`
    // false leaves both the path and the dirty flag alone.
    if (result == S_OK && (remember || !file)) {
      file_ = path;
      dirty_ = false;
    }
    return result;
  }
  HRESULT SaveCompleted(LPCOLESTR) override { return S_OK; }
  HRESULT GetCurFile(LPOLESTR* file) override {
    // The caller owns the memory and frees it with CoTaskMemFree(). Without a file it still gets
    // an empty text, together with S_FALSE.
    const std::size_t size = file_.size() + 1;
    *file = static_cast<LPOLESTR>(CoTaskMemAlloc(size * sizeof(WCHAR)));
    if (!*file) return E_OUTOFMEMORY;
    MultiByteToWideChar(CP_ACP, 0, file_.c_str(), -1, *file, static_cast<int>(size));
    return file_.empty() ? S_FALSE : S_OK;
  }

 private:
  static std::string textOf(LPCOLESTR text) { return fromUtf16(text ? text : u""); }
  static bool exists(const std::string& path) {
    return GetFileAttributes(path.c_str()) != INVALID_FILE_ATTRIBUTES;
  }
  HRESULT changed(HRESULT result = S_OK) {
    dirty_ = true;
    return result;
  }
  void noteTarget() {
    // Starts at zero, so a target that can't be queried doesn't leave stray values in the link.
    WIN32_FILE_ATTRIBUTE_DATA data{};
    GetFileAttributesEx(link_.target.c_str(), GetFileExInfoStandard, &data);
    link_.attributes = data.dwFileAttributes;
    link_.created = data.ftCreationTime;
    link_.accessed = data.ftLastAccessTime;
    link_.written = data.ftLastWriteTime;
    link_.size = data.nFileSizeLow;
    // The first three characters are the root of a path with a drive letter: "C:\" of
    // "C:\docs\a.txt".
    const std::string root = link_.target.substr(0, 3);
    link_.driveType = GetDriveType(root.c_str());
    link_.driveNumber = 0;
    GetVolumeInformation(root.c_str(), nullptr, 0, &link_.driveNumber, nullptr, nullptr, nullptr,
                         0);
  }
  static HRESULT save(const std::string& path, const Link& link) {
    const std::string draft = makeDraft(path);
    if (draft.empty()) return fromError(GetLastError());
    if (writeWholeFile(draft, writeLink(link)) && replaceFile(draft, path)) {
      fillHostPlaces();
      return S_OK;
    }
    // Fetched before DeleteFile(), which may set an error of its own.
    const DWORD error = GetLastError();
    DeleteFile(draft.c_str());
    return fromError(error);
  }
  HRESULT save(const std::string& path) { return save(path, link_); }

  Link link_;
  std::string file_;
  bool dirty_ = false;
};

// The one instance is static, so references aren't counted and Release() destroys nothing.
class LinkFactory : public IClassFactory {
 public:
  HRESULT QueryInterface(REFIID iid, void** object) override {
    const bool known = iid == IUnknown::interfaceId || iid == IClassFactory::interfaceId;
    *object = known ? this : nullptr;
    return known ? S_OK : E_NOINTERFACE;
  }
  ULONG AddRef() override { return 1; }
  ULONG Release() override { return 1; }
  HRESULT CreateInstance(IUnknown* outer, REFIID iid, void** object) override {
    return outer ? CLASS_E_NOAGGREGATION : createObject<ShellLink>(iid, object);
  }
  HRESULT LockServer(BOOL) override { return S_OK; }
};

HRESULT getClassObject(REFCLSID clsid, REFIID iid, void** object) {
  static LinkFactory links;
  *object = nullptr;
  return clsid == CLSID_ShellLink ? links.QueryInterface(iid, object) : CLASS_E_CLASSNOTAVAILABLE;
}

// The registry names this library for the class.
const bool registered =
    registerSystemLibrary("LINKINFO", {systemExport("DllGetClassObject", getClassObject)});

}  // namespace
}  // namespace platform::shell
