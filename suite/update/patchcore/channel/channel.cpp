#include "suite/update/patchcore/channel/channel.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/update/patchcore/library.h"

using basekit::readNumber;

CChThread::CChThread(const CString& component)
    : m_strComponent(component), m_strKeyPath(CString(componentsKey) + "\\" + component) {
  const auto text = [this](LPCSTR name) {
    return basekit::readText(HKEY_LOCAL_MACHINE, m_strKeyPath, name);
  };
  m_strChannelDir = pathJoin(pathJoin(GetInstallDir(), "Update"), component);
  m_strSub = text("Sub");
  m_strScript = pathJoin(text("UserDir"), text(""));
  ReadDescription();
  m_status.lastAction = static_cast<LastAction>(readNumber(m_strKeyPath, "LastAction", actionNone));
  basekit::readValue(HKEY_LOCAL_MACHINE, m_strKeyPath, "LastTime", m_status.lastTime);
}

void CChThread::ReadDescription() {
  const auto text = [this](LPCSTR name) {
    return basekit::readText(HKEY_LOCAL_MACHINE, m_strKeyPath, name);
  };
  ChangeStatus([&](Status& status) {
    status.url = text("URL");
    status.name = text("Name");
    status.info = text("Info");
    status.type = readNumber(m_strKeyPath, "Type");
    status.isSubscribed = readNumber(m_strKeyPath, "Subscribed") != 0;
  });
}

std::unique_ptr<CChThread> CChThread::Read(const CString& component) {
  std::unique_ptr<CChThread> channel(new CChThread(component));
  return channel->m_status.url.IsEmpty() ? nullptr : std::move(channel);
}

CChThread::Status CChThread::GetStatus() const {
  const CSingleLock lock(&m_lock, TRUE);
  return m_status;
}

BOOL CChThread::IsActive() const {
  const Status status = GetStatus();
  return status.isSubscribed && status.state != channelLostConnection &&
         status.state != channelCancelled;
}
