/*
 * Puts one named field from the server into the profile. The name is looked up in a table, and the
 * type of the entry's target decides how the value is stored: as a string, an encoded string, a
 * number, or through a function that takes a URL apart into several fields. A field that holds a
 * list sends each of its items back through SetRegFields, so the same table serves both. Unknown
 * names are traced and otherwise ignored, with 0 as the result.
 */
#include "suite/velt/profile_fields.h"

#include <variant>

#include "suite/basekit/trace.h"
#include "suite/interfaces/registration_client.h"
#include "suite/velt/server_session.h"
#include "suite/velt/url_parts.h"

namespace {

using Account = LONG (*)(CProfile& profile, const CString& value);

// Strings of this kind are written with TRUE, just as CAccountExchange::Text reads them.
void setSecret(CProfile& profile, CProfile::ProfileStringEncodeEnum id, const CString& text) {
  profile.SetSTR(id, text, TRUE);
}

CString addressOf(const UrlParts& url) { return url.user + "@" + url.host; }

// --- Fields that hold a whole account ---

LONG setWebSpace(CProfile& profile, const CString& value) {
  const UrlParts url(value);
  profile.SetSTR(CProfile::FtpUserName, url.user);
  setSecret(profile, CProfile::PW4, url.password);
  // A server at a port of its own is named with it.
  constexpr WORD ftpPort = 21;
  CString server = url.host;
  // Port 2121 on the host "files" gives "files:2121"; port 21 or none gives just "files".
  if (url.port && url.port != ftpPort) server.Format("%s:%d", url.host, url.port);
  profile.SetSTR(CProfile::FtpServer, server);
  profile.SetSTR(CProfile::FtpDir, url.path);
  return 0;
}

LONG setNews(CProfile& profile, const CString& value) {
  const UrlParts url(value);
  profile.SetSTR(CProfile::NewsUserName, url.user);
  setSecret(profile, CProfile::PW5, url.password);
  profile.SetSTR(CProfile::NewsServer, url.host);
  // The port has a field of its own here and is stored as it is, not joined to the host as for web
  // space.
  profile.SetDWORD(CProfile::NewsPort, url.port);
  return 0;
}

LONG setUpdates(CProfile& profile, const CString& value) {
  const UrlParts url(value);
  profile.SetSTR(CProfile::UpdatesUserName, url.user);
  setSecret(profile, CProfile::PW6, url.password);
  profile.SetSTR(CProfile::UpdatesServiceUrl, url.host);
  return 0;
}

// The address comes as a URL, of which only user and host are kept; a password in it is dropped.
LONG setEmailAddress(CProfile& profile, const CString& value) {
  profile.SetSTR(CProfile::EmailAddress, addressOf(UrlParts(value)));
  return 0;
}

LONG setOutgoingMail(CProfile& profile, const CString& value) {
  const UrlParts url(value);
  profile.SetSTR(CProfile::OutServer, url.host);
  profile.SetDWORD(CProfile::OutServerPort, url.port);
  return 0;
}

LONG setIncomingMail(CProfile& profile, const CString& value) {
  const UrlParts url(value);
  profile.SetSTR(CProfile::PrimEmailID, url.user);
  setSecret(profile, CProfile::PW2, url.password);
  profile.SetSTR(CProfile::InServer, url.host);
  profile.SetDWORD(CProfile::InServerPort, url.port);
  return 0;
}

LONG setAccess(CProfile& profile, const CString& value) {
  const UrlParts url(value);
  // Tested before anything is stored, so a refused value leaves the access data as they were. The
  // other functions that take a single URL apart accept whatever they get.
  if (url.scheme != "QVAACCESS" || url.user.IsEmpty() || url.password.IsEmpty())
    return veltInternalFailure;
  // USERNAME and PASSWORD write to the same two places, so whichever field comes later wins.
  profile.SetSTR(CProfile::AccessID, url.user);
  setSecret(profile, CProfile::PW1, url.password);
  profile.SetSTR(CProfile::AccessDomain, url.host);
  return 0;
}

// Each such field appends another mailbox, a small profile of its own, and the same one received
// twice appears twice. The unique_ptr frees it if a setter throws; release then hands the bare
// pointer to the list.
LONG addMailbox(CProfile& profile, const CString& value) {
  const UrlParts url(value);
  auto mailbox = std::make_unique<CProfile>();
  mailbox->SetSTR(CProfile::EmailAddress, addressOf(url));
  setSecret(*mailbox, CProfile::PW2, url.password);
  mailbox->SetSTR(CProfile::PrimEmailID, url.user);
  mailbox->SetSTR(CProfile::Domain, url.host);
  mailbox->SetBOOL(CProfile::Mailbox, TRUE);
  profile.m_mailboxes.AddTail(mailbox.release());
  return 0;
}

// Declared ahead because the table below refers to it, while its body needs the table through
// SetRegFields.
LONG setServices(CProfile& profile, const CString& value);

// --- All fields ---

struct Field {
  const char* name;
  // The type of the enumerator chooses the overload in Store, so an id of ProfileStringEncodeEnum
  // is stored encoded without any further mark in the table.
  std::variant<CProfile::ProfileStringEnum, CProfile::ProfileStringEncodeEnum,
               CProfile::ProfileDWordEnum, Account>
      target;
  // Affects the trace only, not how the value is stored. It has to be set by hand, also for URLs
  // that may carry a password, such as EMAILADDRESS.
  bool holdsSecret = false;
};

const Field fields[] = {
    {"FIRSTNAME", CProfile::FName},
    {"LASTNAME", CProfile::LName},
    {"MINITIAL", CProfile::MName},
    {"ADDRESS1", CProfile::Address},
    {"CITY", CProfile::City},
    {"STATE", CProfile::State},
    {"ZIP", CProfile::Zip},
    {"COUNTRY", CProfile::CountryID},
    {"COMPANYNAME", CProfile::Company},
    {"DAYPHONE", CProfile::DayNo},
    {"HOMEPHONE", CProfile::EveNo},
    {"ACCOUNTTYPE", CProfile::AccType},
    {"CREDITCARDNAME", CProfile::CCType},
    {"CREDITCARDNUMBER", CProfile::No1, true},
    {"EXPIRATIONDATE", CProfile::CCExp},
    {"ABANUMBER", CProfile::ABANo, true},
    {"BANKACCOUNTNUMBER", CProfile::BNo, true},
    {"BANKACCOUNTTYPE", CProfile::BType},
    {"USERNAME", CProfile::AccessID},
    {"PASSWORD", CProfile::PW1, true},
    {"REGISTRATIONNO", CProfile::RegNo1},
    {"TRACKINGNO", CProfile::RegNo2},
    {"SERIALNO", CProfile::SerNo},
    {"DOMAIN", CProfile::Domain},
    {"IPADDRESS", CProfile::IPAddress},
    {"NETMASK", CProfile::NetMask},
    {"GATEWAY", CProfile::Gateway},
    {"DNS", CProfile::DNS},
    {"REFEREE", CProfile::ReferralName},
    {"WEBPUBLISH", setWebSpace, true},
    {"NEWS", setNews, true},
    {"HELP", CProfile::Help},
    {"SEARCH", CProfile::Search},
    {"OUTRIDER", CProfile::Outrider},
    {"UPDATES", setUpdates, true},
    {"EMAILADDRESS", setEmailAddress, true},
    {"SENDMAIL", setOutgoingMail, true},
    {"RECEIVEMAIL", setIncomingMail, true},
    {"RECEIVEDMAIL", setIncomingMail, true},
    {"HOME", CProfile::Homepage},
    {"WEBSPACE", CProfile::Webspace},
    {"ACCESS", setAccess, true},
    {"SERVICEURLS", setServices, true},
    {"TRYUSERNAME", CProfile::TryUsername},
    {"ACCOUNTNUMBER", CProfile::AccountNumber},
    {"CISCONFIRMNO", CProfile::CisConfirmNo},
    {"MAILBOX", addMailbox, true},
};

// Compares without regard to case. The result points into the static table, so it stays valid;
// nullptr means an unknown name.
const Field* findField(const CString& name) {
  const auto* const found = std::ranges::find_if(
      fields, [&](const Field& field) { return name.CompareNoCase(field.name) == 0; });
  return found == std::end(fields) ? nullptr : found;
}

// Holds references only, so it may not outlive the call of std::visit that it is made for.
struct Store {
  CProfile& profile;
  const CString& value;

  LONG operator()(CProfile::ProfileStringEnum id) const {
    profile.SetSTR(id, value);
    return 0;
  }
  LONG operator()(CProfile::ProfileStringEncodeEnum id) const {
    setSecret(profile, id, value);
    return 0;
  }
  LONG operator()(CProfile::ProfileDWordEnum id) const {
    // Reading stops at the first character that isn't a digit: "12ab" gives 12, and text without a
    // number gives 0. A number that is too large becomes 4294967295.
    profile.SetDWORD(id, static_cast<DWORD>(strtoul(value, nullptr, 10)));
    return 0;
  }
  LONG operator()(Account set) const { return set(profile, value); }
};

// Fields that nobody knows are shown by name only: who can tell what they hold?
void trace(const Field* field, const CString& name, const CString& value) {
  // The mask has a fixed length, so it doesn't give away how long the value is. Other values are
  // cut after 384 characters.
  _TRACE("CVelt_SetRegFields: Field = '%s', Value = '%.384s'\n", name,
         field && !field->holdsSecret ? value : CString("********"));
}

// Several fields at once, but no further such list among them.
LONG setServices(CProfile& profile, const CString& value) {
  CStringArray items;
  tokenize(value, '|', items);
  // "HELP=a|SEARCH=b" becomes two calls of SetRegFields. The first item that fails ends the loop,
  // and those before it stay in the profile.
  for (const CString& item : items) {
    CString itemValue;
    const CString name = cutAt(item, '=', itemValue);
    // Without this, a list inside a list would call this function again, as deep as the server's
    // text goes.
    if (name.CompareNoCase("SERVICEURLS") == 0) continue;
    if (const LONG result = SetRegFields(profile, name, itemValue)) return result;
  }
  return 0;
}

}  // namespace

LONG SetRegFields(CProfile& profile, const CString& name, const CString& value) {
  const Field* const field = findField(name);
  // Traced before it is stored, so a field whose value is refused shows up too.
  trace(field, name, value);
  return field ? std::visit(Store{profile, value}, field->target) : 0;
}
