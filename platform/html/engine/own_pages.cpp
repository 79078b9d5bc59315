/*
 * Builds the HTML that is shown in place of a page that failed or was cancelled. faultOf() and
 * faultOfAnswer() turn a number into a short fault name; ownPage() later gets such a name back and
 * finds the wording for it. Both directions read the same constant table. Server and address are
 * escaped once, in ownPage(), and the helpers insert them as they are.
 */
#include "platform/html/engine/own_pages.h"

#include <QUrl>
#include <algorithm>

namespace platform::html {

namespace {

constexpr char frame[] = R"(<!DOCTYPE html>
<html><head><title>%1</title><style>
body { font: 10pt Verdana, Arial, sans-serif; color: #2E3436; background: #FFFFFF; margin: 32px; }
h1 { font-size: 14pt; font-weight: normal; color: #204A87; margin: 0 0 12px; }
hr { border: 0; border-top: 1px solid #BABDB6; margin: 16px 0; }
li { margin: 6px 0; } a { color: #204A87; } code { word-break: break-all; }
</style></head><body><h1>%1</h1><p>%2</p><hr>%3</body></html>)";

constexpr char failure[] = "The page cannot be displayed";
constexpr char untrusted[] = "The site cannot be trusted";

constexpr char again[] = "<ul><li><a href=\"%2\">Try again</a>, or come back later.</li></ul>";
constexpr char spelling[] =
    "<ul><li>See whether the address is spelled correctly.</li>"
    "<li><a href=\"%2\">Try again</a>, or come back later.</li></ul>";
constexpr char danger[] =
    "<ul><li>The page was not opened: others could read what you type there, such as passwords and "
    "card numbers.</li><li>If you know the site well, tell its owner, and "
    "<a href=\"%2\">try again</a> later.</li></ul>";

// %1 is the server, %2 the address.
struct Fault {
  const char* name;
  int error;  // of the engine; 0: none is just this
  const char* title;
  const char* text;
  const char* help;
};
// The engine's numbers are negative and a server's are positive, so one column holds both. A
// search by name stops at the first row, so rows that share a name, as 404 and 410 do, must have
// the same texts: those of the second are never read.
constexpr Fault faults[] = {
    {"certificate-name", -200, untrusted, "The certificate of %1 belongs to another server.",
     danger},
    {"certificate-date", -201, untrusted,
     "The certificate of %1 has expired, or it isn't valid yet. The date of this computer may also "
     "be wrong.",
     danger},
    {"certificate-issuer", -202, untrusted,
     "The certificate of %1 comes from nobody that this computer knows, so this may be another "
     "server that only claims to be %1.",
     danger},
    {"certificate-revoked", -206, untrusted, "The certificate of %1 was withdrawn.", danger},
    {"certificate", 0, untrusted, "The certificate of %1 isn't valid.", danger},
    {"circle", -310, failure,
     "The server %1 sends the browser from one address to the next without end.", again},
    {faultEnded, 0, failure, "The page <code>%2</code> has stopped working.", again},
    {faultFileServer, 0, failure,
     "<code>%2</code> lies on a file server (FTP), and this browser only shows pages of web "
     "servers.",
     "<ul><li>Programs that transfer files, such as the one for your web space, can fetch it.</li>"
     "</ul>"},
    {"no-page", 404, failure, "The server %1 has no page <code>%2</code>.", spelling},
    {"no-page", 410, failure, "The server %1 has no page <code>%2</code>.", spelling},
    {"no-entry", 401, failure, "The server %1 shows <code>%2</code> only to those it knows.",
     again},
    {"no-entry", 403, failure, "The server %1 shows <code>%2</code> only to those it knows.",
     again},
    {"no-answer", 0, failure, "The server %1 has a fault and could not send <code>%2</code>.",
     again}};

QString nameOf(int error, const char* otherwise) {
  const auto* const known = std::ranges::find(faults, error, &Fault::error);
  // Several rows have 0, and a search for it would end at "certificate"; so 0 goes straight to the
  // other name.
  return error == 0 || known == std::end(faults) ? otherwise : known->name;
}

QString page(const QString& title, const QString& what, const QString& help) {
  // arg() with several arguments doesn't look again into what it has put in, so an address with
  // "%20" stays as it is. Chained calls could take such a code for a place to fill.
  return QString(frame).arg(title, what, help);
}

QString unreachable(const QString& host, const QString& address) {
  return page(failure, QString("<code>%1</code> could not be opened.").arg(address),
              QString("<ul><li>See whether the address is spelled correctly.</li>"
                      "<li>See whether you are connected to the Internet.</li>"
                      "<li>The server%1 may be busy or out of order: "
                      "<a href=\"%2\">try again</a>, or come back later.</li></ul>")
                  .arg(host.isEmpty() ? QString() : " " + host, address));
}

}  // namespace

QString faultOf(int error) {
  // From -200 to -299: -200 has a row and gives "certificate-name", -205 has none and gives
  // "certificate". Outside this range a number without a row gives an empty name, for which
  // ownPage() shows the page of an unreachable server.
  const bool isCertificates = error <= -200 && error > -300;
  return nameOf(error, isCertificates ? "certificate" : "");
}

// 404 gives "no-page"; 500 has no row and gives "no-answer".
QString faultOfAnswer(int status) { return nameOf(status, "no-answer"); }

QString ownPage(const QString& name, const QString& fault, const QString& wanted) {
  const QString address = wanted.toHtmlEscaped(), host = QUrl(wanted).host().toHtmlEscaped();
  if (name == "dnserror.htm") {
    const auto* const known = std::ranges::find_if(
        faults, [&](const Fault& each) { return fault == QLatin1String(each.name); });
    if (known == std::end(faults)) return unreachable(host, address);
    // The address goes in last: in the other order, a "%1F" in it would have its "%1" replaced
    // with the server.
    return page(known->title, QString(known->text).replace("%1", host).replace("%2", address),
                QString(known->help).replace("%2", address));
  }
  if (name == "navcancl.htm")
    return page("The page was not opened", QString("<code>%1</code> was not loaded.").arg(address),
                QString());
  return {};
}

}  // namespace platform::html
