#include "suite/basekit/files/shortcuts.h"

#include "platform/kernel/kernel.h"
#include "platform/shell/shell.h"
#include "platform/windows/painting/icons.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/folders.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/trace.h"

namespace {

constexpr char systemIcons[] = "shell32.dll";

struct IconPlace {
  CString file;
  int index = 0;
};

// None for a folder, or for a program that is searched for.
CString workingFolderFor(const CString& target) {
  CString folder = target;
  PathCutFileName(folder);
  if (folder == target || basekit::isFolder(target)) return CString();
  return folder.Right(1) == ":" ? folder + "\\" : folder;
}

// The icon that a file shows: its own, that of its link, or that of its kind.
IconPlace iconOf(const CString& file) {
  std::string iconFile;
  IconPlace place;
  platform::fileIcon(std::string(file.view()), iconFile, place.index);
  place.file = iconFile.c_str();
  return place;
}

CComPtr<IPersistFile> fileOf(IShellLink* link) {
  CComPtr<IPersistFile> file;
  if (link) link->QueryInterface(&file);
  return file;
}

template <class... Arguments>
CString textFrom(IShellLink* link, HRESULT (IShellLink::*get)(LPSTR, int, Arguments...),
                 std::type_identity_t<Arguments>... arguments) {
  constexpr int longest = 1024;
  CString text;
  if (link) (link->*get)(text.GetBuffer(longest), longest, arguments...);
  text.ReleaseBuffer();
  return text;
}

}  // namespace

CShellLink::~CShellLink() {
  Close();
  if (m_pLink) m_pLink->Release();
  if (m_bInitialized) CoUninitialize();
}

BOOL CShellLink::Init() {
  if (m_pLink) return TRUE;
  if (!m_bInitialized) m_bInitialized = SUCCEEDED(CoInitialize(nullptr));
  return SUCCEEDED(CoCreateInstance(CLSID_ShellLink, CLSCTX_INPROC_SERVER, &m_pLink));
}

void CShellLink::Close() {
  if (m_strPath.IsEmpty()) return;
  m_strPath.Empty();
  m_pLink->Release();
  m_pLink = nullptr;
}

BOOL CShellLink::Open(const char* link) {
  Close();
  if (!Init()) return FALSE;
  const auto file = fileOf(m_pLink);
  if (!file || FAILED(file->Load(CComBSTR(link), 0))) {
    _TRACE("CShellLink::Open(): Load failed.\n");
    return FALSE;
  }
  m_strPath = link;
  if (m_pLink->Resolve(nullptr, SLR_NO_UI) == S_OK) return TRUE;
  _TRACE("CShellLink::Open(): Resolve failed.\n");
  return FALSE;
}

BOOL CShellLink::Create(const char* target, const char* link, const char* description,
                        const char* arguments, const char* icon, int iconIndex) {
  Close();
  if (!target || !link || !Init()) return FALSE;
  const CString path = target;
  IconPlace shown{icon, iconIndex};
  CString folder = workingFolderFor(path);
  if (basekit::isFolder(shown.file)) folder = std::exchange(shown.file, CString());
  if (shown.file.IsEmpty()) shown = iconOf(path);

  m_pLink->SetPath(path);
  m_pLink->SetDescription(description && *description ? description : target);
  m_pLink->SetArguments(arguments);
  m_pLink->SetWorkingDirectory(folder);
  m_pLink->SetIconLocation(shown.file, shown.index);
  const auto file = fileOf(m_pLink);
  return file && file->Save(CComBSTR(link), FALSE) == S_OK;
}

CString CShellLink::GetIcon(int* index) {
  CString icon = textFrom(m_pLink, &IShellLink::GetIconLocation, index);
  if (!icon.IsEmpty()) return icon;
  *index = 0;
  const CString target = textFrom(m_pLink, &IShellLink::GetPath, nullptr, 0);
  char program[MAX_PATH] = "";
  FindExecutable(target, nullptr, program);
  return *program ? program : systemIcons;
}

CString CShellLink::GetCommandLineA() {
  CString command = textFrom(m_pLink, &IShellLink::GetPath, nullptr, 0);
  const CString arguments = textFrom(m_pLink, &IShellLink::GetArguments);
  if (command.Find(' ') >= 0) command = '"' + command + '"';
  return arguments.IsEmpty() ? command : command + " " + arguments;
}

LONG CreateLink(const char* target, const char* link, const char* description,
                const char* arguments, const char* icon, int iconIndex) {
  return CShellLink().Create(target, link, description, arguments, icon, iconIndex) ? ERROR_SUCCESS
                                                                                    : E_FAIL;
}

HICON FileGetAssociatedIcon(const CString& file, CString& iconFile, int& iconIndex, UINT size) {
  if (file.IsEmpty() && iconFile.IsEmpty()) return nullptr;
  const IconPlace place = iconFile.IsEmpty() ? iconOf(file) : IconPlace{iconFile, iconIndex};
  HICON icon;
  const bool small = size == associatedIconSmall;
  ExtractIconEx(place.file, place.index, small ? nullptr : &icon, small ? &icon : nullptr, 1);
  if (!icon) return nullptr;
  iconFile = place.file;
  iconIndex = place.index;
  return icon;
}
