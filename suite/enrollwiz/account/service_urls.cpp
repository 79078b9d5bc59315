#include "suite/enrollwiz/account/service_urls.h"

#include "suite/basekit/basekit.h"
#include "suite/enrollwiz/resource.h"

namespace {

enum Field {
  fieldDomain = 1,
  fieldHelp = 3,
  fieldHomepage = 4,
  fieldNews = 5,
  fieldIncomingMail = 6,
  fieldSearch = 7,
  fieldOutgoingMail = 8,
  fieldWebSpaceServer = 9,
  fieldMailAddress = 10,
  fieldWebspace = 11,
  fieldOutrider = 12,
  fieldCount = 13,
};

// Values go into the parts of a line, never into the line: a password may hold its separators.
class Account {
 public:
  explicit Account(const CProfile& profile) {
    m_tokens.SetAt("%user%", profile.GetSTR(CProfile::PrimEmailID));
    m_tokens.SetAt("%pass%", profile.GetSTR(CProfile::PW2, TRUE));
    m_tokens.SetAt("%domain%", profile.GetSTR(CProfile::Domain));
  }
  CString In(CString text) {
    ReplaceTokens(&m_tokens, text);
    return text;
  }
  // Empty when the address has another number of parts.
  std::vector<CString> Parts(const CString& address, std::size_t count) {
    std::vector<CString> parts = splitAddress(address);
    if (parts.size() != count) return {};
    for (CString& part : parts) part = In(part);
    return parts;
  }

 private:
  CMapStringToString m_tokens;
};

DWORD portOf(const CString& text) { return static_cast<DWORD>(std::strtoul(text, nullptr, 10)); }

void split(const CString& line, CStringArray& fields) {
  fields.RemoveAll();
  StringToStringArray(line, fields, '|');
}

bool findLine(CStdioFile& list, Account& account, const CString& domain, CStringArray& fields) {
  CString line;
  while (list.ReadString(line)) {
    split(line, fields);
    if (fields.GetSize() > fieldDomain &&
        account.In(fields[fieldDomain]).CompareNoCase(domain) == 0)
      return true;
  }
  return false;
}

void fillServers(CProfile& profile, Account& account, const CStringArray& fields) {
  if (const auto news = account.Parts(fields[fieldNews], 4); !news.empty()) {
    profile.SetSTR(CProfile::NewsUserName, news[0]);
    profile.SetSTR(CProfile::PW5, news[1], TRUE);
    profile.SetSTR(CProfile::NewsServer, news[2]);
    profile.SetDWORD(CProfile::NewsPort, portOf(news[3]));
  }
  if (const auto mail = account.Parts(fields[fieldIncomingMail], 4); !mail.empty()) {
    profile.SetSTR(CProfile::InServer, mail[2]);
    profile.SetDWORD(CProfile::InServerPort, portOf(mail[3]));
  }
  if (const auto mail = account.Parts(fields[fieldOutgoingMail], 2); !mail.empty()) {
    profile.SetSTR(CProfile::OutServer, mail[0]);
    profile.SetDWORD(CProfile::OutServerPort, portOf(mail[1]));
  }
  if (const auto space = account.Parts(fields[fieldWebSpaceServer], 3); !space.empty()) {
    profile.SetSTR(CProfile::FtpUserName, space[0]);
    profile.SetSTR(CProfile::PW4, space[1], TRUE);
    profile.SetSTR(CProfile::FtpServer, space[2]);
  }
}

}  // namespace

std::vector<CString> splitAddress(CString address) {
  if (const int scheme = address.Find("//"); scheme >= 0) address = address.Mid(scheme + 2);
  std::vector<CString> parts;
  for (const char separator : {':', '@', ':'}) {
    const int at = address.Find(separator);
    if (at < 0) continue;
    parts.push_back(address.Left(at));
    address = address.Mid(at + 1);
  }
  parts.push_back(address);
  return parts;
}

bool FillServiceUrls(CProfile& profile) {
  CString path = GetInstallDir();
  QvaPathAppend(path, "SrvcUrls.txt");
  CStdioFile list;
  if (!list.Open(path, CFile::modeRead | CFile::shareDenyNone)) return false;
  Account account(profile);
  CStringArray fields;
  if (!findLine(list, account, profile.GetSTR(CProfile::Domain), fields))
    split(CString(MAKEINTRESOURCE(IDS_SERVICE_ADDRESSES)), fields);
  if (fields.GetSize() < fieldCount) return false;
  for (const auto& [field, value] : {std::pair(fieldHelp, CProfile::Help),
                                     {fieldHomepage, CProfile::Homepage},
                                     {fieldSearch, CProfile::Search},
                                     {fieldWebspace, CProfile::Webspace},
                                     {fieldOutrider, CProfile::Outrider}})
    profile.SetSTR(value, account.In(fields[field]));
  fillServers(profile, account, fields);
  constexpr char scheme[] = "mailto://";
  if (fields[fieldMailAddress].Left(sizeof scheme - 1) == scheme)
    profile.SetSTR(CProfile::EmailAddress,
                   account.In(fields[fieldMailAddress].Mid(sizeof scheme - 1)));
  return true;
}
