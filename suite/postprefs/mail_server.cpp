#include "suite/postprefs/mail_server.h"

#include "suite/basekit/registry/registry.h"
#include "suite/profilestore/kept_secret.h"
#include "suite/provider/provider.h"

IMPLEMENT_SERIAL(CMailServer, CObject, 1)

CMailServer::CMailServer()
    : m_strIncomingServer(provider::mailHost), m_strOutgoingServer(provider::mailHost) {}

bool CMailServer::operator==(const CMailServer& other) const {
  const auto values = [](const CMailServer& server) {
    return std::tie(server.m_strIncomingServer, server.m_dwPort, server.m_strAccountName,
                    server.m_strPassword, server.m_strEmailAddress, server.m_bLeaveOnServer,
                    server.m_strOutgoingServer, server.m_dwSmtpPort);
  };
  return values(*this) == values(other);
}

CString CMailServer::GetAccountPassword() const { return revealSecret(m_strPassword); }

void CMailServer::SetAccountPassword(const char* password) { m_strPassword = keepSecret(password); }

void CMailServer::SetEncrpytedAccountPassword(const char* stored) {
  const CString text(stored);
  m_strPassword = isKeptSecret(text) ? text : keepSecret(revealSecret(text));
}

void CMailServer::Serialize(CArchive& archive) {
  if (archive.IsStoring()) {
    archive << m_strIncomingServer << m_dwPort << m_strAccountName << m_strPassword
            << m_strEmailAddress << m_bLeaveOnServer << m_strOutgoingServer << m_dwSmtpPort;
    return;
  }
  CString password;
  archive >> m_strIncomingServer >> m_dwPort >> m_strAccountName >> password >> m_strEmailAddress >>
      m_bLeaveOnServer >> m_strOutgoingServer >> m_dwSmtpPort;
  SetEncrpytedAccountPassword(password);
}

BOOL CMailServer::Load(CRegistry& key) {
  CString password;
  if (!key.GetValue("In", m_strIncomingServer) || !key.GetValue("Name", m_strAccountName) ||
      !key.GetValue("PW", password) || !key.GetValue("LeaveOnServer", m_bLeaveOnServer) ||
      !key.GetValue("Address", m_strEmailAddress))
    return FALSE;
  SetEncrpytedAccountPassword(password);
  key.GetValue("Port", m_dwPort);
  key.GetValue("SMPT Port", m_dwSmtpPort);
  if (CString server; key.GetValue("Outgoint Server", server)) m_strOutgoingServer = server;
  return TRUE;
}

BOOL CMailServer::Save(CRegistry& key) const {
  return key.SetValue("In", m_strIncomingServer) && key.SetValue("Port", m_dwPort) &&
         key.SetValue("Name", m_strAccountName) && key.SetValue("PW", m_strPassword) &&
         key.SetValue("Address", m_strEmailAddress) &&
         key.SetValue("LeaveOnServer", m_bLeaveOnServer) &&
         key.SetValue("Outgoint Server", m_strOutgoingServer) &&
         key.SetValue("SMPT Port", m_dwSmtpPort);
}
