// What a list shows of one stored message, and the marks that the engine keeps with it.
#pragma once

#include <memory>

#include "platform/classlib/classlib.h"
#include "platform/mailstore/store.h"

enum EMessageType : DWORD {
  messageReceived = 0,
  messageDraft = 1,
  messageSent = 2,
  messageReadyToSend = 3,  // taken by the send pass that runs now
};

struct TAddress {
  CString m_strDisplayName;
  CString m_strAddress;
};
// Its entries go with it.
class CMailAddressList : public CList<TAddress*, TAddress*> {
 public:
  CMailAddressList() = default;
  ~CMailAddressList() override { DeleteAll(); }
  CMailAddressList(const CMailAddressList&) = delete;
  CMailAddressList& operator=(const CMailAddressList&) = delete;
  void Add(const TAddress& address) { AddTail(new TAddress(address)); }
  void DeleteAll() {
    while (!IsEmpty()) delete RemoveHead();
  }
};

class EXPORTED CMessageInfo {
 public:
  CMessageInfo() = default;
  CMessageInfo(DWORD folder, DWORD message, const MAILSTORE_ENVELOPE& envelope);
  ~CMessageInfo();
  CMessageInfo(const CMessageInfo&) = delete;
  CMessageInfo& operator=(const CMessageInfo&) = delete;

  // The first date that is one: when it was written, received or added.
  const COleDateTime* GetFirstValidDate() const;

  DWORD m_dwMessageID = 0xFFFFFFFF;
  DWORD m_dwFolderID = 0xFFFFFFFF;
  EMessageType m_eType = messageReceived;
  BOOL m_bUnread = TRUE;
  // Owned by this record.
  TAddress* m_pFrom = nullptr;
  CMailAddressList m_lstTo;
  CMailAddressList m_lstCc;
  CMailAddressList m_lstBcc;
  CString m_strSubject;  // in one line
  // Of a message that is being written: header lines that tell what it answers.
  CString m_strAnswerHeaders;
  // And that the person goes on writing it after it is stored (CMessageMgr::HoldMessage).
  BOOL m_bHeld = FALSE;
  COleDateTime m_odtDate;
  COleDateTime m_odtDate2;
  COleDateTime m_odtAdded;
  BOOL m_bHasAttachments = FALSE;
};

// The flags word of a stored message. Each mark has a hexadecimal digit of its own.
inline constexpr DWORD messageTypeMask = 0x0000000F;
inline constexpr DWORD messageUnread = 0x00000010;
inline constexpr DWORD messageHTML = 0x00000100;
// Of letters in the Outbox: the person is writing it; its server will never take it as it is.
inline constexpr DWORD messageHeld = 0x00001000;
inline constexpr DWORD messageRefused = 0x00010000;

constexpr EMessageType MessageFlagsToType(DWORD flags) {
  return static_cast<EMessageType>(flags & messageTypeMask);
}
constexpr void SetTypeInMessageFlags(EMessageType type, DWORD& flags) {
  flags = (flags & 0x11111110) | type;
}
constexpr bool MessageFlagsToIsUnread(DWORD flags) { return (flags & messageUnread) != 0; }
constexpr void SetIsUnreadInMessageFlags(BOOL unread, DWORD& flags) {
  flags = unread ? flags | messageUnread : flags & ~messageUnread;
}
constexpr bool MessageFlagsToIsHTML(DWORD flags) { return (flags & messageHTML) != 0; }
constexpr void SetIsHTMLInMessageFlags(BOOL html, DWORD& flags) {
  flags = html ? flags | messageHTML : flags & ~messageHTML;
}

// What the engine keeps with a message that was composed here.
struct TComposedExtension {
  static constexpr DWORD kind = 500;

  BYTE m_bHasAttachments = 0;
  char m_szBaseFolder[512] = "";  // where the pictures of an HTML body lie

  static const TComposedExtension* From(const MAILSTORE_EXTENSION* extension);
};
static_assert(sizeof(TComposedExtension) == 513);

struct FreeEnvelope {
  void operator()(MAILSTORE_ENVELOPE* envelope) const { MailStore_FreeEnvelope(envelope); }
};
using CEnvelope = std::unique_ptr<MAILSTORE_ENVELOPE, FreeEnvelope>;

// Of the current folder of the store; null when it can't be read.
inline CEnvelope readEnvelope(MailStoreSession* session, DWORD message) {
  MAILSTORE_ENVELOPE* envelope = nullptr;
  MailStore_GetEnvelope(session, message, &envelope);
  return CEnvelope(envelope);
}
