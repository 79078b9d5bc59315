/*
 * Asks the server for one of the provider's lists and stores the answer in the installation
 * folder. UpdateListFile reads the stamp of the present list, has Download choose the request, and
 * commits the new file only if the whole answer came in. The answers pass through a filter that
 * writes the lines of known lists and leaves other replies to the session. When a list of access
 * numbers fails in a transaction that is about something else, the failure may be forgiven.
 */
#include "suite/velt/list_download.h"

#include "platform/kernel/kernel.h"
#include "suite/accessbook/accessbook.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/installdata/installdata.h"
#include "suite/interfaces/registration_client.h"
#include "suite/velt/resource.h"

namespace {

// Indexed by the value of ListKind, so the names have to stay in the order of its enumerators.
const char* fileName(ListKind kind) {
  static constexpr const char* names[] = {"phones.txt", "products.txt", "ccards.txt",
                                          "phonemsgs.txt", "phonepref.txt"};
  return names[static_cast<int>(kind)];
}

constexpr char allNumbers[] =
    "POPS=ALL,COLUMNS=(COUNTRY,STATE,CITY,NPA,NXX,NUMBER,SERVICES,BILLTYPE,POPID,SPEED,LOGIN,"
    "DISPLAY,DEPSTATUS,MIGRATION,SHORTMSG,SELECTIONMSG)";
constexpr char nearNumbers[] =
    "POPS=NEAR=PHONE:%s,COUNTRY=(1),LOCAL=(0,1),ORDERBY=(local,distance),STATE=(fromphone),"
    "COLUMNS=(COUNTRY,STATE,CITY,NPA,NXX,NUMBER,SERVICES,BILLTYPE,POPID,SPEED,LOGIN,DISPLAY,"
    "DEPSTATUS,MIGRATION,SHORTMSG,SELECTIONMSG)";
constexpr int exchangeLength = 6;  // area code and exchange

// Only data under these names, in any case of letters, get into a file.
constexpr const char* storedLists[] = {"POPS", "DEALTERMS", "MESSAGES"};

// The first line of a list says when it was fetched.
constexpr char stampName[] = "***** Expiration Date";
// As long as a real stamp, which has four digits for the year and two each for month, day, hour
// and minute.
constexpr char noStamp[] = "000000000000";

CString stampLine() {
  SYSTEMTIME now{};
  GetLocalTime(&now);
  CString line;
  line.Format("%s=%d%02d%02d%02d%02d", stampName, now.wYear, now.wMonth, now.wDay, now.wHour,
              now.wMinute);
  return line;
}

// An empty first line, a first line of another kind or one without a value gives the zeros, so a
// request that carries a stamp can be formed even when there is no list yet.
CString stampOf(const CString& firstLine) {
  CString stamp;
  const CString name = cutAt(firstLine, '=', stamp);
  return name.CompareNoCase(stampName) == 0 && !stamp.IsEmpty() ? stamp : CString(noStamp);
}

CString formatted(const char* format, const CString& text) {
  CString result;
  result.Format(format, text);
  return result;
}

CLocation currentLocation() {
  CLocation location;
  location.Load(CLocation::GetDefault());
  return location;
}

// --- When the full list of access numbers is worth its time ---

constexpr UINT actionsOfDevicesWithoutNumbers[] = {11084, 11085, 11100};
constexpr UINT actionWithoutNumbers = 11093;

// The device is asked first: for the three actions above, one that needs no access numbers rules
// the list out even if the transaction is MT_GET_PHONE_LIST. For actionWithoutNumbers, that
// transaction still gets the list.
bool needsAllNumbers(LONG transaction) {
  const UINT setupAction = CSetupData().GetSetupAction();
  CDevice device;
  currentLocation().GetDevice(device);
  const bool dependsOnDevice = std::ranges::find(actionsOfDevicesWithoutNumbers, setupAction) !=
                               std::end(actionsOfDevicesWithoutNumbers);
  if (dependsOnDevice && !device.RequiresPOPPhoneNumbers()) return false;
  return setupAction != actionWithoutNumbers || transaction == MT_GET_PHONE_LIST;
}

}  // namespace

// --- One request ---

LONG CListDownload::ReceiveListFileInfo(CListFile& file, const CString& request, bool withHeader) {
  _TRACE("Entering CVelt_ReceiveListFileInfo...\n");
  if (const LONG result = m_session.SendCommand("GET", request)) return result;
  bool isWritten = true;  // if not, the answer is read to its end all the same
  const auto use = [&](int code, const CString& data) -> LONG {
    // Other codes, errors among them, are the session's business, and its result becomes that of
    // this reply.
    if (code != replyData && code != replyUsa) return m_session.HandleServerReply(code, data);
    CString line;
    // The name before the equals sign only selects the reply; what follows it is the line for the
    // file.
    const CString list = cutAt(data, '=', line);
    const bool isStored = std::ranges::any_of(
        storedLists, [&](const char* name) { return list.CompareNoCase(name) == 0; });
    if (!isStored) return 0;
    // Only with something behind it: a header alone would replace a good list.
    if (std::exchange(withHeader, false)) isWritten = file.WriteLine(stampLine());
    // After one failed write the flag stays false, and no later line is tried, so the file can't
    // get a gap in its middle.
    isWritten = isWritten && file.WriteLine(line);
    return 0;
  };
  const LONG result = m_session.ReadReplies(CServerSession::longestList, use);
  // An error of the session comes before a failed write, which is reported only when the answer
  // was read through. The caller can thus tell whether the connection is still in step.
  return result == 0 && !isWritten ? LONG{veltListFileFailure} : result;
}

LONG CListDownload::ReceiveOffers(CListFile& file) {
  // Three questions fill one file. Only the first may write the stamp, so it can't land between
  // offers, and the first failure keeps the remaining questions from being asked.
  const CString number = m_profile.GetSTR(CProfile::RegNo1);
  LONG result = ReceiveListFileInfo(file, "DEALINFO=" + number, true);
  for (const char* const further : {"OTHERDEALS=", "INCREMENTALDEALS="})
    if (result == 0) result = ReceiveListFileInfo(file, further + number, false);
  return result;
}

// --- One list ---

LONG CListDownload::Download(ListKind kind, CListFile& file, const CString& timeStamp) {
  switch (kind) {
    case ListKind::phones:
      // A list that isn't wanted gives 0 with nothing written, and Commit then leaves the present
      // file alone.
      return needsAllNumbers(m_action) ? ReceiveListFileInfo(file, allNumbers, true) : 0;
    case ListKind::products:
      return ReceiveOffers(file);
    case ListKind::creditCards:
      return ReceiveListFileInfo(file, formatted("CCNAMES=%s=ALL", timeStamp), true);
    case ListKind::phoneMessages:
      return ReceiveListFileInfo(file, formatted("MESSAGES=%s=ALL", timeStamp), true);
    case ListKind::preferredPhones:
      break;
  }
  const CString number = currentLocation().m_strLocalNumber.Left(exchangeLength);
  // The request needs all six digits; with a local number of five, nothing is asked and the
  // present list stays.
  if (number.GetLength() < exchangeLength) return 0;
  return ReceiveListFileInfo(file, formatted(nearNumbers, number), true);
}

// The text in trace must hold exactly one %s, which takes the path of the target.
LONG CListDownload::ReportFileError(const char* trace, const CListFile& file) {
  _TRACE(trace, file.GetTarget());
  m_session.m_message.SetError(IDS_FILE_ERROR,
                               formatted(veltString(IDS_FILE_ERROR), file.GetTarget()));
  return veltListFileFailure;
}

// An account can do with the access numbers that are there.
bool CListDownload::IsNeeded(ListKind kind) const {
  const bool isPhoneList = kind == ListKind::phones || kind == ListKind::preferredPhones;
  return !isPhoneList || m_action == MT_GET_PHONE_LIST || m_action == MT_GET_PREFERRED_PHONE_LIST;
}

LONG CListDownload::UpdateListFile(ListKind kind) {
  _TRACE("Entering CVelt_UpdateListFile...\n");
  // A missing value counts as TRUE; a stored 0 turns off the download of every list, and that is a
  // success.
  if (basekit::readNumber(basekit::versionKey, "DownloadLists", TRUE) == 0) return 0;

  CListFile file;
  CString firstLine;
  if (!file.SetTarget(fileName(kind)))
    return ReportFileError("UpdateListFile: Unable to open file %s ...\n", file);
  if (!file.ReadFirstLine(firstLine))
    return ReportFileError("UpdateListFile: Unable to read from file %s ...\n", file);

  // Kept because a failed download may leave its error in the session, where it would outlive a
  // failure that is forgiven below.
  const ServerMessage before = m_session.m_message;
  LONG result = Download(kind, file, stampOf(firstLine));
  // Without a successful Commit, the destructor of file removes what was gathered.
  if (result == 0 && !file.Commit()) result = veltListFileFailure;
  // Only after a whole answer is the next one that of the next question.
  const bool isAnswered = result == veltServerError || result == veltListFileFailure;
  // For phones in a transaction other than the two list requests, veltServerError is forgiven and
  // becomes 0. A cancellation or a lost connection is returned even then, since the session can't
  // go on.
  if (result == 0 || IsNeeded(kind) || !isAnswered) return result;
  _TRACE("UpdateListFile() - Error (%d) occurred during pop list download.\n", result);
  m_session.m_message = before;
  return 0;
}
