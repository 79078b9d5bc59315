#pragma once

#include <memory>

#include "suite/postcore/store/mail_notifications.h"
#include "suite/postcore/store/message_info.h"
#include "suite/postview/module/mail_base_document.h"

// A message in a window of its own, to be read.
class CMailReadDoc : public CMailBaseDocument {
  DECLARE_DYNCREATE(CMailReadDoc)
 public:
  // Before its frame is made.
  virtual void SetMessage(const TMessageKey& message);
  DWORD GetFolderID() const { return m_key.m_dwFolderID; }
  DWORD GetMessageID() const { return m_key.m_dwMessageID; }
  const CMessageInfo* GetMessageInfo() const { return m_pInfo.get(); }  // null: it can't be read

  void DeleteContents() override { m_pInfo.reset(); }
  void LoadNewProfile(const char* profile) override;

 private:
  TMessageKey m_key{0xFFFFFFFF, 0xFFFFFFFF};
  std::unique_ptr<CMessageInfo> m_pInfo;
};
