// The message that the mailbox shows below its list. It stays open in the engine meanwhile.
#pragma once

#include "suite/postcore/messages/temp_file_creator.h"
#include "suite/postview/attach/message_use.h"
#include "suite/postview/message/preview_pane.h"

class CMessagePreview {
 public:
  static constexpr DWORD none = 0xFFFFFFFF;

  void SetPane(CPreviewPane* pane) { m_pPane = pane; }

  void Show(const CMessageInfo& message);
  void Refresh();  // the same again, after the settings were changed
  void Clear();    // the pane is blank
  void Close();    // the pane stays as it is

  DWORD GetFolderID() const { return m_dwFolderID; }
  DWORD GetMessageID() const { return m_dwMessageID; }
  bool IsShown(const CMessageInfo& message) const {
    return m_dwFolderID == message.m_dwFolderID && m_dwMessageID == message.m_dwMessageID;
  }

 private:
  bool ShowBody();

  CPreviewPane* m_pPane = nullptr;
  CMessageUse m_use;
  std::unique_ptr<CTempFileCreator> m_pFiles;  // of the message that shows
  DWORD m_dwFolderID = none;
  DWORD m_dwMessageID = none;
};
