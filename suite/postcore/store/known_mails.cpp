/*
 * Tells whether a folder already holds a mail by comparing content hashes, reading a stored
 * message only once a mail of the same size turns up.
 */
#include "suite/postcore/store/known_mails.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"

bool isSameMail(const char* file, const char* other) {
  try {
    return readFileContent(file) == readFileContent(other);
  } catch (CFileException* failure) {
    // A file that can't be read equals none.
    failure->Delete();
    return false;
  }
}

bool CKnownMails::Contains(MailStoreSession* session, DWORD folder, const CString& mail) {
  if (std::exchange(m_dwFolder, folder) != folder) ListSizes(session);
  // extract takes the size group out of m_unread, so each of its messages is read at most once
  // until the folder changes.
  if (const auto same = m_unread.extract(static_cast<DWORD>(mail.GetLength()))) {
    for (const DWORD message : same.mapped()) {
      char file[MAX_PATH] = "";
      if (MailStore_ExtractMessage(session, message, file) != 0) continue;
      Add(readFileContent(file));
      DeleteFile(file);
    }
  }
  return m_known.contains(KeyOf(mail));
}

void CKnownMails::ListSizes(MailStoreSession* session) {
  m_unread.clear();
  m_known.clear();
  DWORD message = 0;
  for (int result = MailStore_MoveFirst(session, &message); result == 0;
       result = MailStore_MoveNext(session, &message)) {
    MAILSTORE_ENVELOPE* envelope = nullptr;
    if (MailStore_GetEnvelope(session, message, &envelope) != 0) continue;
    m_unread[envelope->size].push_back(message);
    MailStore_FreeEnvelope(envelope);
  }
}
