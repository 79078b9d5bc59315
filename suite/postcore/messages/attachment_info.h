// The files that go with a message. A new one is a file of the person's for a message that is being
// written; a saved one belongs to an opened message and lives as long as that.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/kernel/kernel.h"
#include "platform/mailstore/parser.h"
#include "platform/mailstore/store.h"

class CMessageMgr;

class EXPORTED CAttachmentInfo {
 public:
  virtual ~CAttachmentInfo() = default;

  [[nodiscard]] virtual BOOL SaveAttachmentToFile(CString path, BOOL overwrite,
                                                  CMessageMgr& messages) = 0;
  // Under its own name in the temporary folder, or in a folder below when there is such a file.
  [[nodiscard]] virtual BOOL SaveAttachmentToTempFile(CString& path, CString& folder, CString& name,
                                                      CMessageMgr& messages);
  // In the temporary folder itself, under a name that is free.
  [[nodiscard]] virtual BOOL SaveAttachmentToTempFile(CString& path, CString& name,
                                                      CMessageMgr& messages);
  // For the store, which copies the file. The caller deletes the record, whose texts are this
  // object's. Null: can't be put into a message that is being written.
  virtual MAILSTORE_ATTACHMENT* CreateBINAttachmentData() const { return nullptr; }
  virtual CAttachmentInfo* Copy() const = 0;

  CString GetFileName() const { return m_strFileName; }
  DWORD GetSize() const { return m_dwSize; }
  // A picture that the HTML body shows.
  void SetHTMLAttachment(BOOL html) { m_bHTMLAttachment = html; }
  BOOL IsHTMLAttachment() const { return m_bHTMLAttachment; }

 protected:
  void SetFileName(const CString& name) { m_strFileName = name; }
  void SetSize(DWORD size) { m_dwSize = size; }
  MAILSTORE_ATTACHMENT* RecordFor(const CString& file) const;

 private:
  CString m_strFileName;
  DWORD m_dwSize = 0;
  BOOL m_bHTMLAttachment = FALSE;
};

using CAttachmentList = CList<CAttachmentInfo*, CAttachmentInfo*>;

class EXPORTED CNewAttachmentInfo : public CAttachmentInfo {
 public:
  // With a copy, later changes of the file don't matter, and nobody else can change the copy.
  CNewAttachmentInfo(CString path, BOOL makeCopy);
  ~CNewAttachmentInfo() override;
  CNewAttachmentInfo(const CNewAttachmentInfo&) = delete;
  CNewAttachmentInfo& operator=(const CNewAttachmentInfo&) = delete;

  [[nodiscard]] BOOL SaveAttachmentToFile(CString path, BOOL overwrite,
                                          CMessageMgr& messages) override;
  MAILSTORE_ATTACHMENT* CreateBINAttachmentData() const override;
  CAttachmentInfo* Copy() const override;

 private:
  CString GetContentFile() const { return m_strTempFile.IsEmpty() ? m_strFilePath : m_strTempFile; }

  const CString m_strFilePath;
  CString m_strTempFile;
  CString m_strTempFolder;
  HANDLE m_hTempFile = INVALID_HANDLE_VALUE;
};

// A part of a received message.
class EXPORTED CSaved822AttachmentInfo : public CAttachmentInfo {
 public:
  explicit CSaved822AttachmentInfo(const PARSE822_PART* part);

  [[nodiscard]] BOOL SaveAttachmentToFile(CString path, BOOL overwrite,
                                          CMessageMgr& messages) override;
  CAttachmentInfo* Copy() const override { return new CSaved822AttachmentInfo(m_pPart); }

 private:
  const PARSE822_PART* const m_pPart;
};

// A file that was attached to a message composed here.
class EXPORTED CSavedBINAttachmentInfo : public CAttachmentInfo {
 public:
  CSavedBINAttachmentInfo(CString storedFile, DWORD size, CString name);

  [[nodiscard]] BOOL SaveAttachmentToFile(CString path, BOOL overwrite,
                                          CMessageMgr& messages) override;
  MAILSTORE_ATTACHMENT* CreateBINAttachmentData() const override { return RecordFor(m_strFile); }
  CAttachmentInfo* Copy() const override { return new CSavedBINAttachmentInfo(*this); }

 private:
  const CString m_strFile;
};

// What the system knows of content types ("text/plain") and extensions (".txt"); empty for nothing.
EXPORTED CString GetMimeExtension(CString contentType);
EXPORTED CString GetMimeContentType(CString extension);
