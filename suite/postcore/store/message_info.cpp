#include "suite/postcore/store/message_info.h"

namespace {

TAddress addressFrom(const MAILSTORE_ADDRESS& address) { return {address.name, address.address}; }

COleDateTime dateFrom(const SYSTEMTIME& time) {
  if (time.wYear) return COleDateTime(time);
  COleDateTime none;
  none.SetStatus(COleDateTime::invalid);
  return none;
}

}  // namespace

const TComposedExtension* TComposedExtension::From(const MAILSTORE_EXTENSION* extension) {
  return extension && extension->size == sizeof(TComposedExtension)
             ? reinterpret_cast<const TComposedExtension*>(extension->data)
             : nullptr;
}

CMessageInfo::CMessageInfo(DWORD folder, DWORD message, const MAILSTORE_ENVELOPE& envelope)
    : m_dwMessageID(message),
      m_dwFolderID(folder),
      m_eType(MessageFlagsToType(envelope.flags)),
      m_bUnread(MessageFlagsToIsUnread(envelope.flags)),
      m_strSubject(envelope.subject),
      m_odtDate(dateFrom(envelope.written)),
      m_odtDate2(dateFrom(envelope.received)),
      m_odtAdded(dateFrom(envelope.added)),
      m_bHasAttachments(envelope.attachmentCount > 0) {
  if (envelope.sender) m_pFrom = new TAddress(addressFrom(*envelope.sender));
  for (const MAILSTORE_ADDRESS* entry = envelope.recipients; entry; entry = entry->next) {
    if (entry->kind == MAILSTORE_TO) m_lstTo.Add(addressFrom(*entry));
    if (entry->kind == MAILSTORE_CC) m_lstCc.Add(addressFrom(*entry));
    if (entry->kind == MAILSTORE_BCC) m_lstBcc.Add(addressFrom(*entry));
  }
  m_strSubject.Replace('\n', ' ');
  m_strSubject.Replace('\r', ' ');
  if (envelope.kind == MAILSTORE_RFC822) return;
  const TComposedExtension* const extension = TComposedExtension::From(envelope.extension);
  if (extension && !(extension->m_bHasAttachments & 1)) m_bHasAttachments = FALSE;
}

CMessageInfo::~CMessageInfo() { delete m_pFrom; }

const COleDateTime* CMessageInfo::GetFirstValidDate() const {
  for (const COleDateTime* const date : {&m_odtDate, &m_odtDate2, &m_odtAdded})
    if (date->GetStatus() == COleDateTime::valid) return date;
  return nullptr;
}
