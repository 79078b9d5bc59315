// The provider's lists: access numbers, offers, credit cards and messages.
#pragma once

#include "suite/profilestore/profilestore.h"
#include "suite/velt/list_file.h"
#include "suite/velt/server_session.h"

enum class ListKind { phones, products, creditCards, phoneMessages, preferredPhones };

// Downloads lists and puts them into the installation folder, each as a whole or not at all.
class CListDownload {
 public:
  CListDownload(CServerSession& session, const CProfile& profile, LONG action)
      : m_session(session), m_profile(profile), m_action(action) {}

  // 0 also when the list isn't wanted now, or when an account's transaction can go on without it.
  LONG UpdateListFile(ListKind kind);

 private:
  LONG Download(ListKind kind, CListFile& file, const CString& timeStamp);
  LONG ReceiveListFileInfo(CListFile& file, const CString& request, bool withHeader);
  LONG ReceiveOffers(CListFile& file);
  LONG ReportFileError(const char* trace, const CListFile& file);
  bool IsNeeded(ListKind kind) const;

  CServerSession& m_session;
  const CProfile& m_profile;
  const LONG m_action;
};
