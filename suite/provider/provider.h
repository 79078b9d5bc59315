// The provider whose subscribers this build of the suite serves: hosts, pages, telephone numbers
// and keys. A build for another provider changes this file only. Where the registry, an install
// script or an account names something else, that holds.
#pragma once

// Resources use these too.
#define PROVIDER_COMPANY "Quorvanta Network"
#define PROVIDER_DOMAIN "quorvanta.example"
#define PROVIDER_START_PAGE "http://start.quorvanta.example/"
#define PROVIDER_SUPPORT_PHONE "1-800-555-0100"
#define PROVIDER_SALES_PHONE "1-800-555-0101"
#define PROVIDER_SLOGAN "a friendly way onto the Internet"
// The services of a domain that the provider's list doesn't name: name, domain, access, help, home
// page, news, incoming mail, search page, outgoing mail, web space by FTP, mail address, web space,
// side panel.
// Resources take it as one text.
// clang-format off
#define PROVIDER_SERVICES "Unknown|unknown.domain|qvaaccess://%user%:%pass%@%domain%|http://support.%domain%/|http://start.%domain%/|nntp://%user%:%pass%@news.%domain%:119|pop3://%user%:%pass%@mail.%domain%:110|http://start.%domain%/AL/Search|smtp://mail.%domain%:25|ftp://%user%:%pass%@ftp.home.%domain%|mailto://%user%@%domain%|http://%user%.home.%domain%/|http://start.%domain%/AL/Outrider"
// clang-format on

namespace provider {

// --- Services of an account
inline constexpr char domain[] = PROVIDER_DOMAIN;
inline constexpr char mailHost[] = "mail.quorvanta.example";
inline constexpr char newsHost[] = "news.quorvanta.example";
inline constexpr char webSpaceHost[] = "ftp.home.quorvanta.example";
inline constexpr char webSpaceSignUpPage[] = PROVIDER_START_PAGE "benefits/6mb.html";
inline constexpr char homePageHost[] = "home.";  // below an account's domain
inline constexpr char homePagePrefix[] = "http://home.quorvanta.example/~";
inline constexpr char supportSite[] = "http://support.quorvanta.example/";
// Stands in every new address book.
inline constexpr char supportAddress[] = "support@quorvanta.example";
// Signs the letter that welcomes a new member.
inline constexpr char staffAddress[] = "staff@quorvanta.example";
inline constexpr char startPage[] = PROVIDER_START_PAGE;
inline constexpr char searchPage[] = PROVIDER_START_PAGE "AL/Search";
// Beside an account's search page; its user name follows. Tells how full the web space is.
inline constexpr char quotaPage[] = "Quota/";
inline constexpr char sidePanelPage[] = PROVIDER_START_PAGE "AL/Outrider";
// At the end of the signature that new mail gets.
inline constexpr char slogan[] = PROVIDER_SLOGAN;

// --- The dial-up network
// For accounts that name no servers of their own.
inline constexpr char nameServers[] = "192.0.2.53,192.0.2.54";
// Registrations reach one private network only. Their user name and password are settings of the
// dialer ("AltRegUserName", "AltRegPassword").
inline constexpr char registrationNameServer[] = "192.168.0.1";
inline constexpr char registrationPhone[] = "8005550100";  // toll-free

// --- The registration server
inline constexpr char registrationHost[] = "register.quorvanta.example";
inline constexpr unsigned short registrationPort = 12500;
// Where it is when its name can't be looked up.
inline constexpr char registrationAddress[] = "192.0.2.20";
inline constexpr char encryptedRegistrationAddress[] = "192.0.2.21";
// Begins the text by which a client makes itself known.
inline constexpr char identificationScheme[] = "QVA5";
// For a computer without a registration number of its own.
inline constexpr char registrationNumber[] = "10000";
// Modulus of its public key, 256 hexadecimal digits. Empty: the provider that plays on this
// computer makes its own and tells the suite.
inline constexpr char registrationServerKey[] = "";
// Marks the answers to its verification text.
inline constexpr char verificationMask = 0x5A;

// --- Updates
// Whose certificates the updater takes: the authority itself, as PEM text (R"(-----BEGIN …)") that
// tools/sign_channel makes, and what stands in the certificates. Empty: the provider that plays on
// this computer makes its own and tells the suite.
inline constexpr char updateAuthority[] = "";
inline constexpr char updateAuthorityName[] = "Quorvanta Network";
inline constexpr char updateNetworkName[] = "Quorvanta Trust Network";
inline constexpr char updateAuthorityClass[] = "Class 3";
// Who signs: a common name that begins with the company, and this place.
inline constexpr char updateSignerCompany[] = PROVIDER_COMPANY;
inline constexpr char updateSignerCity[] = "Springfield";
// A signer's unit names a tier; its channels lie below these addresses, parted by blanks.
struct ReleaseTier {
  const char* name;
  const char* addresses;
};
inline constexpr ReleaseTier releaseTiers[] = {
    {"Release", "https://updates.quorvanta.example/"},
    {"Beta", "https://beta.quorvanta.example/ https://updates.quorvanta.example/beta/"},
};
// They get the account's name and password, over TLS only.
inline constexpr char updateAccountHosts[] =
    "updates.quorvanta.example:443 beta.quorvanta.example:443";

}  // namespace provider
