// Shortcuts: what a link leads to, and its file. The files have the usual format (".lnk"), so
// links that come from elsewhere can be read too.
#pragma once

#include "platform/shell/folders.h"

inline constexpr CLSID CLSID_ShellLink = platform::guid("{00021401-0000-0000-C000-000000000046}");

inline constexpr DWORD SLGP_SHORTPATH = 1;
inline constexpr DWORD SLGP_UNCPRIORITY = 2;
inline constexpr DWORD SLGP_RAWPATH = 4;
inline constexpr DWORD SLR_NO_UI = 1;
inline constexpr DWORD SLR_ANY_MATCH = 2;
inline constexpr DWORD SLR_UPDATE = 4;

struct WIN32_FIND_DATA;

// Texts are cut to the caller's buffer.
struct IShellLink : IUnknown {
  static constexpr IID interfaceId = platform::guid("{000214EE-0000-0000-C000-000000000046}");
  virtual HRESULT GetPath(LPSTR path, int size, WIN32_FIND_DATA* data, DWORD flags) = 0;
  virtual HRESULT GetIDList(LPITEMIDLIST* list) = 0;
  virtual HRESULT SetIDList(LPCITEMIDLIST list) = 0;
  virtual HRESULT GetDescription(LPSTR text, int size) = 0;
  virtual HRESULT SetDescription(LPCSTR text) = 0;
  virtual HRESULT GetWorkingDirectory(LPSTR folder, int size) = 0;
  virtual HRESULT SetWorkingDirectory(LPCSTR folder) = 0;
  virtual HRESULT GetArguments(LPSTR arguments, int size) = 0;
  virtual HRESULT SetArguments(LPCSTR arguments) = 0;
  virtual HRESULT GetHotkey(WORD* key) = 0;
  virtual HRESULT SetHotkey(WORD key) = 0;
  virtual HRESULT GetShowCmd(int* show) = 0;
  virtual HRESULT SetShowCmd(int show) = 0;
  virtual HRESULT GetIconLocation(LPSTR path, int size, int* index) = 0;
  virtual HRESULT SetIconLocation(LPCSTR path, int index) = 0;
  virtual HRESULT SetRelativePath(LPCSTR path, DWORD reserved) = 0;
  // S_OK when the target is there, also when it was found beside the link; else an error.
  virtual HRESULT Resolve(HWND owner, DWORD flags) = 0;
  virtual HRESULT SetPath(LPCSTR path) = 0;
};
inline constexpr IID IID_IShellLink = IShellLink::interfaceId;

struct IPersist : IUnknown {
  static constexpr IID interfaceId = platform::guid("{0000010C-0000-0000-C000-000000000046}");
  virtual HRESULT GetClassID(CLSID* clsid) = 0;
};
struct IPersistFile : IPersist {
  static constexpr IID interfaceId = platform::guid("{0000010B-0000-0000-C000-000000000046}");
  virtual HRESULT IsDirty() = 0;
  virtual HRESULT Load(LPCOLESTR file, DWORD mode) = 0;
  // Replaces the file in one step.
  virtual HRESULT Save(LPCOLESTR file, BOOL remember) = 0;
  virtual HRESULT SaveCompleted(LPCOLESTR file) = 0;
  virtual HRESULT GetCurFile(LPOLESTR* file) = 0;
};
inline constexpr IID IID_IPersistFile = IPersistFile::interfaceId;
