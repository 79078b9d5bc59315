// Library-internal: what the update client tells of its work, and what it asks.
#pragma once

#include "suite/update/patchcore/client/client_session.h"
#include "suite/update/patchcore/dialogs/download_dialog.h"

class CUpdate;

// Of one update, on its thread. Answers 1 where the work must stop.
class UpdateNotices {
 public:
  UpdateNotices(CUpdate& update, const ClientSession& session)
      : m_update(update), m_session(session) {}

  // For a session's request, with this object as user data.
  static int OnNotice(WORD code, const char* text, void* notices);
  static int OnAuthenticate(const char* scheme, const char* realm, char* buffer, int size, void*);
  static int OnValue(const char* name, char* buffer, int size, void*);

  WORD GetLast() const { return m_last; }  // but for the one that all is done
  LONGLONG GetSpaceNeeded() const { return m_kilobytes; }
  // Files that are no longer part of the component.
  const std::vector<CString>& GetRemoved() const { return m_removed; }
  HWND GetWindow() const { return m_pDialog ? m_pDialog->GetSafeHwnd() : HWND(); }
  void CloseWindow() { m_pDialog.reset(); }
  // After a failure. While the client works it may still have another password.
  void TellWrongPassword();

 private:
  struct Notice;
  static const Notice notices[];

  int Take(WORD code, const CString& text);
  int FetchesFile(WORD code, const CString& name);
  int ReplacesFile(WORD code, const CString& name);
  int TellsSize(WORD code, const CString& sizes);
  int IsDone(WORD code, const CString& text);
  int HasEnded(WORD code, const CString& text);
  int RemovesFile(WORD code, const CString& name);
  int SignatureIsGood(WORD code, const CString& text);
  int SignatureIsBad(WORD code, const CString& text);
  int ServerRefuses(WORD code, const CString& status);
  int DiskIsFull(WORD code, const CString& text);
  int FolderIsNotWritable(WORD code, const CString& text);
  int Stops(WORD code, const CString& text);
  int Fails(WORD code, const CString& text);
  int TransferStarts(WORD code, const CString& text);
  int TellsBytes(WORD code, const CString& bytes);
  int TellsPercent(WORD code, const CString& percent);

  CUpdate& m_update;
  const ClientSession& m_session;
  std::unique_ptr<CDownloadDlg> m_pDialog;
  WORD m_last = 0;
  bool m_wantsPassword = false;
  LONGLONG m_kilobytes = 0;
  std::vector<CString> m_removed;
};
