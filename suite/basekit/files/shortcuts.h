// Shortcut files and the icons of files.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/com/com.h"

struct IShellLink;

// One shortcut file: made new, or opened to see where it leads.
class EXPORTED CShellLink {
 public:
  CShellLink() = default;
  virtual ~CShellLink();
  CShellLink(const CShellLink&) = delete;
  CShellLink& operator=(const CShellLink&) = delete;

  BOOL Init();
  BOOL Open(const char* link);
  // Replaces an existing link file. `icon` may also name a folder: the target then works there.
  // Without an icon the link shows that of its target.
  [[nodiscard]] BOOL Create(const char* target, const char* link, const char* description,
                            const char* arguments, const char* icon, int iconIndex);
  CString GetIcon(int* index);
  // The target, in quotes when it holds a blank, and the arguments.
  CString GetCommandLineA();
  CString GetCommandLine() { return GetCommandLineA(); }
  void Close();

 private:
  IShellLink* m_pLink = nullptr;
  CString m_strPath;  // of the open link
  BOOL m_bInitialized = FALSE;
};

// 0, or E_FAIL.
[[nodiscard]] EXPORTED LONG CreateLink(const char* target, const char* link,
                                       const char* description, const char* arguments,
                                       const char* icon, int iconIndex);

enum AssociatedIconSize : UINT { associatedIconLarge = 0, associatedIconSmall = 1 };
// The icon with this index in `iconFile`, or without one the icon that belongs to `file` (a path
// or an extension); both then say where it is from. Null when there is none. The caller destroys
// the icon.
EXPORTED HICON FileGetAssociatedIcon(const CString& file, CString& iconFile, int& iconIndex,
                                     UINT size);
