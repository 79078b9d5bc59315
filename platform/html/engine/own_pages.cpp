#include "platform/html/engine/own_pages.h"

#include <QUrl>

namespace platform::html {

namespace {

constexpr char frame[] = R"(<!DOCTYPE html>
<html><head><title>%1</title><style>
body { font: 10pt Verdana, Arial, sans-serif; color: #2E3436; background: #FFFFFF; margin: 32px; }
h1 { font-size: 14pt; font-weight: normal; color: #204A87; margin: 0 0 12px; }
hr { border: 0; border-top: 1px solid #BABDB6; margin: 16px 0; }
li { margin: 6px 0; } a { color: #204A87; } code { word-break: break-all; }
</style></head><body><h1>%1</h1><p>%2</p><hr>%3</body></html>)";

QString page(const QString& title, const QString& what, const QString& help) {
  return QString(frame).arg(title, what, help);
}

}  // namespace

QString ownPage(const QString& name, const QString& wanted) {
  const QString address = wanted.toHtmlEscaped();
  if (name == "dnserror.htm") {
    const QString host = QUrl(wanted).host().toHtmlEscaped();
    return page("The page cannot be displayed",
                QString("<code>%1</code> could not be opened.").arg(address),
                QString("<ul><li>See whether the address is spelled correctly.</li>"
                        "<li>See whether you are connected to the Internet.</li>"
                        "<li>The server%1 may be busy or out of order: "
                        "<a href=\"%2\">try again</a>, or come back later.</li></ul>")
                    .arg(host.isEmpty() ? QString() : " " + host, address));
  }
  if (name == "navcancl.htm")
    return page("The page was not opened", QString("<code>%1</code> was not loaded.").arg(address),
                QString());
  return {};
}

}  // namespace platform::html
