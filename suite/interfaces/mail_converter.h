// What a converter of mail (converter.h) offers besides: the folders of a mail program, and their
// import into one of the suite's mailboxes.
#pragma once

#include "platform/com/com.h"

struct MailFolderInfo {
  char store[260];  // the folder of the disk
  char path[260];   // in the store: "\Archive\2000"
  char file[260];
  char name[264];
  DWORD size;  // of the file
};
static_assert(sizeof(MailFolderInfo) == 1048);

struct MailFolderList {
  static constexpr DWORD version = 12;

  DWORD cbSize = version;
  MailFolderInfo** items = nullptr;  // made with new, like each item
  DWORD count = 0;

  // The items may have been taken out.
  void Free() {
    for (DWORD i = 0; i < count; ++i) delete items[i];
    delete[] items;
    items = nullptr;
    count = 0;
  }
};

// Bytes done since the last call. 0: stop.
using ImportProgressCallback = int (*)(int count, const char* folder, void* context);

struct IMailConverter : IUnknown {
  static constexpr IID interfaceId = platform::guid("{929EB092-DEAF-4E0B-BC17-464647B8913D}");
  // `path` and `message` hold 260 bytes. Everything gives 0 on success.
  virtual HRESULT GetDefaultStoreFolder(char* path, int* found, int* reserved) = 0;
  virtual HRESULT CheckStoreFolder(const char* folder) = 0;
  virtual HRESULT GetFolderList(const char* folder, MailFolderList* list) = 0;
  // Not 0: the message, unless it is empty, is for the user; `stop` says whether to go on with the
  // next folder.
  virtual HRESULT ImportFolder(MailFolderInfo* folder, const char* profile, int* stop,
                               char* message, void* context, ImportProgressCallback callback) = 0;
  virtual HRESULT Reserved(void* first, void* second) = 0;  // E_NOTIMPL
};
