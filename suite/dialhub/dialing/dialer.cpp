/*
 * Prepares a dial, places its call and keeps what is known about the line. Dial and DialRegServer
 * gather device, credentials and numbers, and Start copies the credentials into the dial record
 * and launches the dial thread. StartRasDial places the call; the system's answers reach
 * OnRasEvent, which finds the dialer through a global, and Report stores them and sets an event
 * for whoever calls TakeReport. The global's lock guards the present dialer and entry, m_lock the
 * connection, report and stop flag; where both are held, the global's is taken first.
 */
#include "suite/dialhub/dialing/dialer.h"

#include "platform/desktop/objects.h"
#include "suite/basekit/basekit.h"
#include "suite/dialhub/app.h"
#include "suite/dialhub/devices/collections.h"
#include "suite/dialhub/dialing/connections.h"
#include "suite/dialhub/dialing/dial_procedure.h"
#include "suite/dialhub/dialing/fixed_text.h"
#include "suite/dialhub/dialing/pace.h"
#include "suite/dialhub/dialing/ras_entry.h"
#include "suite/dialhub/dialing/ras_library.h"
#include "suite/dialhub/errors.h"
#include "suite/dialhub/settings.h"
#include "suite/dialhub/windows/status_thread.h"
#include "suite/dialhub/windows/trace.h"
#include "suite/profilestore/profilestore.h"
#include "suite/provider/provider.h"

namespace {

// Positive, so SUCCEEDED() would accept it: callers have to compare with S_OK. noCredentials is
// negative and counts as a failure.
constexpr HRESULT notDialable = 0x40000;
constexpr HRESULT noCredentials = static_cast<HRESULT>(0x80040000);
constexpr DWORD authenticationPause = 50;
constexpr unsigned archiveRead = 1;

// The dial-up system knows no context for its calls: they find the dialer here.
struct Current {
  std::mutex lock;
  COHDialer* dialer = nullptr;
  CString entry;
} current;

CCMException failure(const CString& text, HRESULT result = E_FAIL) {
  return CCMException(result, text);
}

// How long the dial thread waits after a state before it looks again; nothing: the state doesn't
// count.
std::optional<DWORD> pauseAfter(DWORD state, DWORD before) {
  switch (state) {
    case RASCS_DeviceConnected:
      return 500;
    case RASCS_LogonNetwork:
      return 750;
    case RASCS_ConnectDevice:
    case RASCS_Authenticate:
    case RASCS_Connected:
      return INFINITE;
    // Keeps the wait in force: a disconnection after RASCS_LogonNetwork is recorded with 750
    // again.
    case RASCS_Disconnected:
      return before;
    default:
      return std::nullopt;
  }
}

// A failed deletion is ignored here, whereas PrepareRegistration gives up on one because it needs
// the name free.
void deleteGuestEntry() {
  CRasEntry guest;
  if (guest.FindByName(guestEntryName) == S_OK) guest.Delete();
}

CString digitsOf(const CString& text) {
  CString digits;
  for (int i = 0; i < text.GetLength(); ++i)
    if (text[i] >= '0' && text[i] <= '9') digits += text[i];
  return digits;
}

}  // namespace

// Both events are manual-reset and start unset, so they stay set until reset explicitly. The
// global has room for one dialer, and from the last line on callbacks are led to this one.
COHDialer::COHDialer(const CLSID& progress)
    : m_progress(progress),
      m_stopEvent(CreateEvent(nullptr, TRUE, FALSE, nullptr)),
      m_stateEvent(CreateEvent(nullptr, TRUE, FALSE, nullptr)) {
  _Module.Lock();  // a connection keeps the program
  std::lock_guard guard(current.lock);
  current.dialer = this;
}

COHDialer::~COHDialer() {
  // They have nothing left to do but to end.
  for (CWinThread* const thread :
       {m_dialThread.get(), static_cast<CWinThread*>(m_statusThread.get())}) {
    // The threads work on this object, so nothing may be taken down before both have ended.
    if (thread && thread->m_hThread) WaitForSingleObject(thread->m_hThread, INFINITE);
  }
  {
    // Taking the lock waits for a callback that is under way; later ones find no dialer and do
    // nothing.
    std::lock_guard guard(current.lock);
    current.dialer = nullptr;
    current.entry.Empty();
  }
  if (m_isTemporary && !m_strEntry.IsEmpty()) CRasEntry(m_strEntry).Delete();
  // The setting is cleared only after auto-dial is back on, so an interruption in between leaves
  // it as it was.
  if (m_restoreAutoDial) {
    SetAutoDial(TRUE);
    settings::write("", "ResetAutoDial", DWORD(0));
  }
  CloseHandle(m_stopEvent);
  CloseHandle(m_stateEvent);
  _Module.Unlock();
}

CString COHDialer::currentEntry() {
  std::lock_guard guard(current.lock);
  return current.entry;
}

// --- Preparing ---

HRESULT COHDialer::Dial(const CString& entry, const CString& location) {
  m_strEntry = entry;
  m_strLocation = location;
  deleteGuestEntry();
  try {
    // The prefix marks an entry made from a profile, and the rest of the name is the profile's.
    // The 1 taken off is the closing zero: with a prefix of three characters, sizeof is 4 and Mid
    // starts at 3.
    const CString profile = entry.Left(sizeof entryPrefix - 1) == entryPrefix
                                ? entry.Mid(sizeof entryPrefix - 1)
                                : CString();
    // A prefixed name whose profile doesn't load is treated like an ordinary entry.
    const bool isProfile = !profile.IsEmpty() && CProfile().Load(profile) == 0;
    if (isProfile) {
      PrepareProfile(profile, location);
    } else {
      PrepareEntry();
    }
    // Can only be asked now, since the preparation above finds the device.
    if (m_device.Type() == CDevice::typeNetworkAdapter && !m_device.IsPPPOE()) return notDialable;
    // Comes before the entry is created below, so that the entry of a standing connection isn't
    // written anew.
    if (findConnection(entry)) {
      Trace("COHDialer::Dial", "RAS connection is active");
      return S_FALSE;
    }
    if (isProfile) {
      const HRESULT result = CRasEntry(entry).CreateCpp(profile, location);
      if (result != S_OK) throw failure("Unable to create connectoid", result);
    }
    Trace("COHDialer::Dial", "USERNAME IN CONNECTOID (2) %s", m_strUser);
    Start(m_strUser, m_strPassword);
    return S_OK;
  } catch (const CCMException& error) {
    report(error, false, "COHDialer::Dial");
    return error.result;
  }
}

void COHDialer::PrepareProfile(const CString& profileName, const CString& locationName) {
  CLocation location;
  // Error 3 goes on like success; any other code ends the preparation.
  if (const LONG error = location.Load(locationName); error && error != 3) {
    throw failure("Unable to load location " + locationName + "...");
  }
  location.GetDevice(m_device);
  CProfile profile;
  profile.Load(profileName);
  m_strUser = accessName(profile.GetSTR(CProfile::AccessID), profile.GetSTR(CProfile::NamePrefix),
                         profile.GetSTR(CProfile::AccessDomain));
  m_strPassword = profile.GetSTR(CProfile::PW1, TRUE);
  // Without a need for numbers the list stays empty, which Connected later uses to tell the kinds
  // of registration apart.
  if (!m_device.RequiresPOPPhoneNumbers()) return;
  location.GetNumbersToDial(m_numbers);
  if (m_numbers.IsEmpty()) throw failure("Phone list is empty");
}

void COHDialer::PrepareEntry() {
  CRasEntry entry(m_strEntry);
  RASENTRY properties{};
  RASDIALPARAMS parameters{};
  BOOL hasPassword = FALSE;
  // An ordinary entry is the only source here: credentials come from its dial parameters, device
  // and number from its properties.
  if (entry.ReadDialParams(parameters, hasPassword) != S_OK ||
      entry.ReadProperties(properties, false) != S_OK) {
    throw CCMException(E_FAIL, 0, entry.GetLastError());
  }
  m_strUser = textOf(parameters.szUserName);
  m_strPassword = textOf(parameters.szPassword);
  const CString device = textOf(properties.szDeviceName);
  if (!m_device.Find(device)) {
    throw failure("Unable to find device for connectoid " + m_strEntry + " (device is " + device +
                  ")...");
  }
  if (!m_device.RequiresPOPPhoneNumbers()) return;
  CPhoneNumber number;
  number.Set(textOf(properties.szAreaCode), "", textOf(properties.szLocalPhoneNumber), "", "",
             properties.dwCountryCode, properties.dwCountryID, 0, FALSE, FALSE);
  // The list gets just this one number, so a plain entry has no alternatives to move on to.
  m_numbers.Add(number);
}

HRESULT COHDialer::DialRegServer() {
  m_isRegistration = true;
  m_strEntry = guestEntryName;
  try {
    PrepareRegistration();
    return S_OK;
  } catch (const CCMException& error) {
    report(error, false, "COHDialer::DialRegServer");
    return error.result;
  }
}

void COHDialer::PrepareRegistration() {
  CRasEntry guest;
  // The new entry is created under the same name, so an old one has to go first; finding none is
  // fine.
  if (guest.FindByName(guestEntryName) == S_OK && guest.Delete() != S_OK) {
    throw failure("Unable to delete default connectoid");
  }
  CLocation location;
  m_strLocation = CLocation::GetDefault();
  if (const LONG error = location.Load(m_strLocation); error && error != 3) {
    throw failure("Unable to load default location");
  }
  location.GetDevice(m_device);
  if (m_device.RequiresPOPPhoneNumbers()) {
    UseRegistrationNumber(location);
  } else {
    UseStoredCredentials();
  }
  // Set before the creation, so that the destructor also removes an entry whose creation failed
  // halfway.
  m_isTemporary = true;
  const HRESULT result = guest.CreateCppDefault(location);
  if (result != S_OK) throw CCMException(result, CCMException::silent);
  Trace("COHDialer::DialRegServer", "USERNAME IN CONNECTOID (3) %s", m_strEntry);
  Start(m_strUser, m_strPassword);
}

void COHDialer::UseRegistrationNumber(CLocation& location) {
  m_strUser = settings::text("", "AltRegUserName");
  m_strPassword = settings::text("", "AltRegPassword");
  // One half of the pair is useless without the other. The separate result lets the caller tell
  // missing credentials from other failures.
  if (m_strUser.IsEmpty() || m_strPassword.IsEmpty()) {
    throw failure("Can't find appropriate Access ID or password", noCredentials);
  }
  CString digits = digitsOf(settings::text("", "AltRegPhoneNumber"));
  // Only exactly ten digits count: an empty setting, or eleven digits because of a leading 1,
  // gives way to the provider's number.
  if (digits.GetLength() != 10) digits = provider::registrationPhone;
  CPhoneNumber number = tollFreeNumber(digits);
  m_numbers.Add(number);

  CDeviceList modems;
  // Next moves to the first modem as well as testing for one, so the loop below must look at the
  // current modem before it moves on.
  if (collectModems(modems) != S_OK || !modems.Next()) throw failure("No modems found");
  // Kept now because the loop runs the list to its end.
  const CString first = modems.GetName();
  const BYTE kind = modems.GetSubType();
  bool isPresent = false;
  do {
    isPresent = isPresent || m_device.Name() == modems.GetName();
  } while (modems.Next());
  // The location's device is not among the modems, so the first one replaces it. The location has
  // to learn of it too, as the guest entry is created from the location.
  if (!isPresent) {
    m_device.SetName(first);
    m_device.SetType(CDevice::typeDialUpDevice);
    m_device.SetSubType(kind);
    location.SetDevice(m_device);
  }
  m_registrationNumber = true;
}

void COHDialer::UseStoredCredentials() {
  // The global fields are the first choice; the pair from the profile is held back as the second.
  m_strUser = CProfile::GetGlobalSTR(CProfile::Field1, TRUE);
  m_strPassword = CProfile::GetGlobalSTR(CProfile::Field2, TRUE);
  CProfile profile;
  bool isLoaded = false;
  try {
    isLoaded = profile.SerializeEx(archiveRead);
  } catch (CException* error) {  // a damaged archive is as good as none
    error->Delete();
  }
  if (!isLoaded) throw failure("CProfile::SerializeEx(load) failed");
  m_secondUser = profile.GetSTR(CProfile::AccessID);
  m_secondPassword = profile.GetSTR(CProfile::PW1, TRUE);
  // Name and password are replaced together, so that a name from one source never meets a password
  // from another.
  if (m_secondUser.IsEmpty() || m_secondPassword.IsEmpty()) {
    m_secondUser = profile.GetSTR(CProfile::PrimEmailID);
    m_secondPassword = profile.GetSTR(CProfile::PW2, TRUE);
  }
  const CString prefix = profile.GetSTR(CProfile::NamePrefix);
  const CString domain = profile.GetSTR(CProfile::AccessDomain);
  const bool hasSecond = !m_secondUser.IsEmpty() && !m_secondPassword.IsEmpty();
  if (hasSecond) m_secondUser = accessName(m_secondUser, prefix, domain);
  if (m_strUser.IsEmpty() || m_strPassword.IsEmpty()) {
    if (!hasSecond) throw failure("Can't find appropriate Access ID or password", noCredentials);
    // The second pair moves up and is emptied, so the same credentials aren't kept for another
    // try.
    m_strUser = std::exchange(m_secondUser, CString());
    m_strPassword = std::exchange(m_secondPassword, CString());
  } else if (!prefix.IsEmpty() && m_strUser.Left(prefix.GetLength()) != prefix) {
    // Added only where it is missing: with the prefix "ab/", "joe" becomes "ab/joe" and "ab/joe"
    // stays.
    m_strUser = prefix + m_strUser;
  }
}

void COHDialer::Start(const CString& user, const CString& password) {
  m_record.dwSize = sizeof m_record;
  // put throws on a text that is too long, and does so before any thread exists.
  put(m_record.szEntryName, m_strEntry);
  put(m_record.szUserName, user);
  put(m_record.szPassword, password);
  {
    std::lock_guard guard(current.lock);
    current.entry = m_strEntry;
  }
  m_dialThread = std::make_unique<CWinThread>(&CDialProcedure::ThreadMain, this);
  // The destructor waits on the handle and unique_ptr frees the object, so the thread must not
  // delete itself.
  m_dialThread->m_bAutoDelete = FALSE;
  // Counted before it can run, or its own ThreadEnds could come first; a failed creation takes the
  // count back.
  ++m_threads;
  // Suspended, so that the priority is in force before its first step.
  if (!m_dialThread->CreateThread(CREATE_SUSPENDED)) {
    --m_threads;
    m_dialThread.reset();
    throw failure("Unable to start dialing");
  }
  m_dialThread->SetThreadPriority(THREAD_PRIORITY_BELOW_NORMAL);
  m_dialThread->ResumeThread();
}

// --- Threads ---

void COHDialer::ThreadEnds() {
  --m_threads;  // from here on the dialer may be gone
  // A free function, because no member may be touched after the count has dropped.
  postDialFinished();
}

bool COHDialer::StartStatusThread() {
  auto thread = std::make_unique<CStatusThread>(*this);
  ++m_threads;
  if (!thread->CreateThread()) {
    --m_threads;
    return false;
  }
  // The pointer is moved away below, and the wait for the window happens outside the lock so that
  // PostToStatus isn't held up meanwhile.
  CStatusThread& started = *thread;
  {
    std::lock_guard guard(m_lock);
    m_statusThread = std::move(thread);
  }
  return started.WaitForWindow();
}

void COHDialer::PostToStatus(UINT message) {
  std::lock_guard guard(m_lock);
  if (m_statusThread) m_statusThread->PostToWindow(message);
}

void COHDialer::Stop() {
  {
    std::lock_guard guard(m_lock);
    // The flag precedes the event: whoever the event wakes already finds IsStopped true.
    m_isStopped = true;
  }
  SetEvent(m_stopEvent);
  // The line is hung up even while the dial thread waits for a client that doesn't answer.
  PostToStatus(messageCloseStatus);
}

bool COHDialer::IsStopped() {
  std::lock_guard guard(m_lock);
  return m_isStopped;
}

// --- The line ---

void COHDialer::StartRasDial() {
  DWORD error = 0;
  {
    // Its first reports wait until the connection's handle is known.
    std::lock_guard guard(current.lock);
    // HangUp takes the same global lock. It therefore runs either before this test or after the
    // handle is stored, and no call slips between.
    if (IsStopped()) return;  // whoever hangs up has been here
    setDialState(DialState::dialing);
    HRASCONN connection;
    error = RasLibrary::instance().call(
        static_cast<DWORD (*)(LPVOID, LPCSTR, LPRASDIALPARAMS, DWORD, LPVOID, LPHRASCONN)>(
            &::RasDial),
        "RasDialA", nullptr, nullptr, &m_record, RASNOTIFIER_RasDialFunc1,
        reinterpret_cast<LPVOID>(&OnRasEvent), &connection);
    std::lock_guard own(m_lock);
    // A refused call leaves an empty handle, which is what lets the report below pass the
    // comparison in Report.
    m_connection = error == 0 ? connection : HRASCONN();
  }
  if (error == 0) return;
  Trace("RasDialThread", "RasDialStart failed...err=%d", error);
  Report(HRASCONN(), RASCS_Disconnected, error, 0);
}

void CALLBACK COHDialer::OnRasEvent(HRASCONN connection, UINT, RASCONNSTATE state, DWORD error,
                                    DWORD extendedError) {
  // Sleeps before taking the lock, so that only this callback is delayed.
  if (error == 0 && state == RASCS_Authenticate) Sleep(paced(authenticationPause));
  std::lock_guard guard(current.lock);
  if (current.dialer) current.dialer->Report(connection, state, error, extendedError);
}

void COHDialer::Report(HRASCONN connection, DWORD state, DWORD error, DWORD extendedError) {
  std::lock_guard guard(m_lock);
  if (connection != m_connection) return;  // a late word of an earlier call
  if (error == 0) {
    const auto pause = pauseAfter(state, m_report.pause);
    // A repeated or uncounted state leaves the report and the event untouched. With an error,
    // every state counts.
    if (state == m_report.state || !pause) return;
    m_report.pause = *pause;
  } else {
    // No wait after an error: it is to be dealt with at once.
    m_report.pause = 0;
  }
  m_report.state = state;
  m_report.error = error;
  m_report.extendedError = extendedError;
  SetEvent(m_stateEvent);
}

RasReport COHDialer::TakeReport() {
  std::lock_guard guard(m_lock);
  // Reset and copy share the lock with Report, so a later report sets the event again. Only the
  // latest is kept; earlier ones are overwritten.
  ResetEvent(m_stateEvent);
  return m_report;
}

void COHDialer::ResetReport() {
  std::lock_guard guard(m_lock);
  // The state goes back to RASCS_Disconnected, so a disconnection without an error counts as a
  // repetition until another state has come.
  m_report = RasReport();
  ResetEvent(m_stateEvent);
}

HRASCONN COHDialer::GetConnection() {
  std::lock_guard guard(m_lock);
  return m_connection;
}

void COHDialer::HangUp() {
  HRASCONN connection;
  {
    std::lock_guard starting(current.lock);
    std::lock_guard guard(m_lock);
    // Emptying the handle makes a second call harmless and lets Report drop what still arrives for
    // the old connection.
    connection = std::exchange(m_connection, HRASCONN());
  }
  // Outside both locks, since callbacks need them while the line goes down.
  if (connection) hangUp(connection);
}

void COHDialer::Connected() {
  setDialState(DialState::connected);
  // A registration by phone number is not announced to the programs; one without numbers is, like
  // any ordinary dial.
  if (!m_isRegistration || m_numbers.IsEmpty()) postToFrame(messageNotifyAll, TRUE, FALSE);
}

void COHDialer::EndConnection(bool suspended) {
  // Remembered because the state changes below. A dial that never got through ends without word of
  // a loss.
  const bool stood = dialState() == DialState::connected;
  if (stood) setDialState(DialState::disconnecting);
  HangUp();
  // First the state, then the word: while it is connected, no loss is believed.
  setDialState(DialState::idle);
  if (stood) postToFrame(messageNotifyAll, FALSE, suspended);
}
