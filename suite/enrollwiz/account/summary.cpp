#include "suite/enrollwiz/account/summary.h"

#include "suite/basekit/basekit.h"
#include "suite/enrollwiz/resource.h"
#include "suite/skinframe/skinframe.h"

namespace {

constexpr DWORD northAmerica = 1;

CString modulePath(const char* name) {
  char path[MAX_PATH] = "";
  GetModuleFileName(platform::thisModule(), path, sizeof path);
  CString file = path;
  PathCutFileName(file);
  QvaPathAppend(file, name);
  return file;
}

bool readTemplate(CString& text) {
  for (const char* const name : {"AccountSummary.txt", "AcctSum.txt"}) {
    const CString path = modulePath(name);
    if (!FileExists(path)) continue;
    try {
      text = readFileContent(path);
      return !text.IsEmpty();
    } catch (CException* failure) {
      failure->Delete();
    }
  }
  return false;
}

CString countryName(CWnd& window, DWORD country) {
  CComboBox countries;
  if (!countries.Create(WS_CHILD | CBS_DROPDOWNLIST, CRect(0, 0, 10, 10), &window, 0xFFF0))
    return {};
  GetCountries(countries, country);
  CString name;
  if (const int entry = SetCurCountry(countries, country); entry >= 0)
    countries.GetLBText(entry, name);
  countries.DestroyWindow();
  name.TrimRight();
  return name.Left(std::max(name.ReverseFind(' '), 0)).TrimRight();
}

CString lastDigits(const CString& card) {
  constexpr int shown = 4;
  return card.Right(card.GetLength() > shown ? shown : 1);
}

CString mailboxes(const CProfile& profile) {
  CString text;
  for (POSITION place = profile.m_mailboxes.GetHeadPosition(); place;) {
    const CProfile* const mailbox = profile.m_mailboxes.GetNext(place);
    text += text.IsEmpty() ? CString(MAKEINTRESOURCE(IDS_MAILBOXES)) : CString("\n\t\t\t");
    text += mailbox->GetSTR(CProfile::EmailAddress);
  }
  return text;
}

void addTokens(CWnd& window, const CProfile& profile, CMapStringToString& tokens) {
  constexpr std::pair<const char*, CProfile::ProfileStringEncodeEnum> personal[] = {
      {"{FNAME}", CProfile::FName}, {"{MNAME}", CProfile::MName}, {"{LNAME}", CProfile::LName},
      {"{ADD}", CProfile::Address}, {"{CITY}", CProfile::City},   {"{STATE}", CProfile::State},
      {"{ZIP}", CProfile::Zip}};
  constexpr std::pair<const char*, CProfile::ProfileStringEnum> plain[] = {
      {"{COMP}", CProfile::Company},
      {"{REG1}", CProfile::RegNo1},
      {"{REG2}", CProfile::RegNo2},
      {"{REG3}", CProfile::RegNo3},
      {"{REG4}", CProfile::RegNo4},
      {"{REG5}", CProfile::RegNo5},
      {"{REG6}", CProfile::RegNo6},
      {"{REG7}", CProfile::RegNo7},
      {"{REG8}", CProfile::RegNo8},
      {"{REG9}", CProfile::RegNo9},
      {"{REG10}", CProfile::RegNo10},
      {"{CEXP}", CProfile::CCExp},
      {"{UNAME}", CProfile::PrimEmailID},
      {"{DOMAIN}", CProfile::Domain},
      {"{INSERVER}", CProfile::InServer},
      {"{OUTSERVER}", CProfile::OutServer},
      {"{FTPUSERNAME}", CProfile::FtpUserName},
      {"{FTPSERVER}", CProfile::FtpServer},
      {"{HOMEPAGE}", CProfile::Homepage},
      {"{WEBSPACE}", CProfile::Webspace},
      {"{NEWSUSERNAME}", CProfile::NewsUserName},
      {"{NEWSSERVER}", CProfile::NewsServer},
      {"{DNS}", CProfile::DNS},
      {"{ACCESSID}", CProfile::AccessID},
      {"{SERNO}", CProfile::SerNo},
      {"{COMPUTERID}", CProfile::ComputerID}};
  for (const auto& [token, value] : personal) tokens.SetAt(token, profile.GetSTR(value, TRUE));
  for (const auto& [token, value] : plain) tokens.SetAt(token, profile.GetSTR(value));
  const DWORD country = std::max(profile.GetDWORD(CProfile::CountryID), northAmerica);
  for (const auto& [token, value] :
       {std::pair("{DAYPH}", CProfile::DayNo), {"{EVEPH}", CProfile::EveNo}}) {
    CString number = profile.GetSTR(value, TRUE);
    if (country == northAmerica && !number.IsEmpty())
      number = GetFormattedPhoneNumber(window, number);
    tokens.SetAt(token, number);
  }
  tokens.SetAt("{EMAIL}", profile.GetName());
  tokens.SetAt("{COUNTRY}", countryName(window, country));
  tokens.SetAt("{DATE}", CTime::GetCurrentTime().Format("%A, %B %d, %Y"));
  tokens.SetAt("{CC}", lastDigits(profile.GetSTR(CProfile::No1, TRUE)));
  tokens.SetAt("{MAILBOXES}", mailboxes(profile));
}

}  // namespace

bool makeAccountSummary(CWnd& window, const CProfile& profile, CStringArray& lines) {
  CString text;
  if (!readTemplate(text)) return false;
  CMapStringToString tokens;
  addTokens(window, profile, tokens);
  // Most people have no middle name here.
  if (profile.GetSTR(CProfile::MName, TRUE).IsEmpty()) text.Replace("{MNAME} ", "");
  // And many countries have no states.
  if (profile.GetSTR(CProfile::State, TRUE).IsEmpty()) text.Replace(", {STATE} ", " ");
  ReplaceTokens(&tokens, text);
  CStringArray all;
  StringToStringArray(text, all, '\n');
  for (int i = 0; i < all.GetSize(); ++i) {
    CString line = all[i];
    line.TrimRight('\r');
    if (!line.IsEmpty()) lines.Add(line);
  }
  return true;
}

CString summaryFileName(const CProfile& profile) {
  CString name;
  const CString account = profile.GetSTR(CProfile::PrimEmailID);
  for (const char character : account.view())
    if (std::isalnum(static_cast<unsigned char>(character)) || CString("_-.").Find(character) >= 0)
      name += character;
  name.TrimLeft('.');
  return name.IsEmpty() ? CString("AcctSum") : name;
}

CString unusedSummaryFile(const CProfile& profile) {
  CString folder;
  GetWindowsTempDir(folder);
  for (int number = 0;; ++number) {
    CString name = summaryFileName(profile);
    if (number) name.AppendFormat("%02x", number);
    CString path = folder;
    QvaPathAppend(path, name + ".TXT");
    if (!FileExists(path)) return path;
  }
}
