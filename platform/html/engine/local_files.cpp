#include "platform/html/engine/local_files.h"

#include <QBuffer>
#include <QFile>
#include <QMap>
#include <QMimeDatabase>
#include <QRegularExpression>
#include <QUrlQuery>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>

#include "platform/html/control/text.h"
#include "platform/html/engine/addresses.h"
#include "platform/html/engine/engine_profile.h"
#include "platform/html/engine/own_pages.h"
#include "platform/html/engine/request_rules.h"
#include "platform/html/engine/shown_picture.h"
#include "platform/html/engine/web_page.h"
#include "platform/kernel/characters.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/unicode.h"

namespace platform::html {

namespace {

constexpr char offerKey[] = "page";
constexpr char passHeader[] = "X-Quorvanta-Pass";
constexpr char eyesHeader[] = "X-Quorvanta-Eyes";
constexpr char kindHeader[] = "X-Quorvanta-Kind";

void reply(QWebEngineUrlRequestJob& job, const QByteArray& type, const QByteArray& data) {
  auto* const buffer = new QBuffer(&job);
  buffer->setData(data);
  buffer->open(QIODevice::ReadOnly);
  job.reply(type, buffer);
}

// Without a word about it the engine would take a text for one in an old code page. Pages in such a
// one say which; letters aren't asked, as signs of HTML can hide in some.
bool isInUtf8(QFile& text, bool isLetter) {
  constexpr qint64 longestLook = 4 << 20;
  const QByteArray bytes = text.peek(longestLook);
  const std::string_view seen(bytes.data(), static_cast<std::size_t>(bytes.size()));
  // The last letter may be cut off.
  return isAscii(seen) ? isLetter : isUtf8(seen.substr(0, characterStart(seen, seen.size() - 1)));
}

// Its name decides, as on a server: a text stays a text, and most pages that say they are XHTML
// have mistakes that only HTML forgives.
QByteArray typeOf(const QString& file) {
  const QMimeDatabase types;
  const QMimeType byName = types.mimeTypeForFile(file, QMimeDatabase::MatchExtension);
  if (!byName.isDefault()) return byName.name().toUtf8();
  const QByteArray seen = types.mimeTypeForFile(file, QMimeDatabase::MatchContent).name().toUtf8();
  return seen == "application/xhtml+xml" ? "text/html" : seen;
}

// The engine asks nobody before it leaves for an empty page, or comes back to the same one again
// and again: a letter says so by itself, and what is read or written would be gone. What names the
// character set stays.
QByteArray withoutOrders(const QByteArray& letter) {
  static const QRegularExpression orders(
      R"(<meta(?=[\s/>])(?!(\s+(http-equiv=["']?content-type|charset=["']?[\w-]+|)"
      R"(content=["']?text/html;\s*charset=[\w-]+)["']?)+\s*/?>))",
      QRegularExpression::CaseInsensitiveOption);
  return QString::fromLatin1(letter).replace(orders, "<link").toLatin1();  // byte by byte
}

void replyFile(QWebEngineUrlRequestJob& job) {
  const QString host = QString::fromStdString(hostPath(filePathOf(job.requestUrl())));
  auto* const file = new QFile(host, &job);
  if (host.isEmpty() || !file->open(QIODevice::ReadOnly))
    return job.fail(QWebEngineUrlRequestJob::UrlNotFound);
  // What a page uses for its look may have any name: "css.php".
  const bool isStyle = job.requestHeaders().value(kindHeader) == "style";
  QByteArray type = isStyle ? "text/css" : typeOf(host);
  if (job.requestHeaders().value(eyesHeader) == "yes") {
    const QByteArray picture = shownPicture(file->readAll(), type);
    return picture.isEmpty() ? job.fail(QWebEngineUrlRequestJob::RequestDenied)
                             : reply(job, "image/svg+xml", picture);
  }
  const bool isLetter = type == "text/html" && job.requestUrl().scheme() == letterScheme;
  if (type.startsWith("text/") && isInUtf8(*file, isLetter)) type += ";charset=utf-8";
  isLetter ? reply(job, type, withoutOrders(file->readAll())) : job.reply(type, file);
}

// The control's own pages are the only ones.
void replyOwnPage(QWebEngineUrlRequestJob& job) {
  const QStringList parts = job.requestUrl().path().split('/', Qt::SkipEmptyParts);
  const QString page =
      parts.size() == 2 && parts[0] == ownPagesModule
          ? ownPage(parts[1], job.requestUrl().query(), programAddress(job.requestUrl().fragment()))
          : QString();
  page.isEmpty() ? job.fail(QWebEngineUrlRequestJob::UrlNotFound)
                 : reply(job, "text/html;charset=utf-8", page.toUtf8());
}

}  // namespace

std::map<QString, QByteArray>& LocalFiles::offered() {
  static auto& pages = *new std::map<QString, QByteArray>;
  return pages;
}

QUrl LocalFiles::offer(const QString& html, const QUrl& folder) {
  static int last = 0;
  const QString number = QString::number(++last);
  offered()[number] = html.toUtf8();
  QUrl address = folder;
  QUrlQuery query;
  query.addQueryItem(offerKey, number);
  address.setQuery(query);
  return address;
}

void LocalFiles::letPass(QWebEngineUrlRequestInfo& request, bool isForEyes) {
  request.setHttpHeader(passHeader, EngineProfile::secret().toLatin1());
  request.setHttpHeader(eyesHeader, isForEyes ? "yes" : "no");
  const bool isStyle = request.resourceType() == QWebEngineUrlRequestInfo::ResourceTypeStylesheet;
  request.setHttpHeader(kindHeader, isStyle ? "style" : "");
}

QString LocalFiles::pictureOf(const QUrl& letter, const QUrl& address) {
  QFile file(QString::fromStdString(hostPath(filePathOf(address))));
  const QByteArray type = typeOf(file.fileName());
  if (!isWithin(address, confinedFolder(letter)) || !type.startsWith("image/") ||
      !file.open(QIODevice::ReadOnly))
    return {};
  return "data:" + type + ";base64," + file.readAll().toBase64();
}

QByteArray LocalFiles::contentOf(const QUrl& page) {
  QFile file(QString::fromStdString(hostPath(filePathOf(page))));
  return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

bool hasTooManyPictures(const QByteArray& letter) {
  constexpr qsizetype most = 2000;
  return letter.toLower().count("<img") > most;
}

// What the program itself asks for comes from no page.
bool LocalFiles::mayPass(const QWebEngineUrlRequestJob& job) {
  return job.initiator().isEmpty() ||
         job.requestHeaders().value(passHeader) == EngineProfile::secret().toLatin1();
}

void LocalFiles::requestStarted(QWebEngineUrlRequestJob* job) {
  const QUrl address = job->requestUrl();
  if (address.scheme() == resourceScheme) return replyOwnPage(*job);
  if (!mayPass(*job)) return job->fail(QWebEngineUrlRequestJob::RequestDenied);
  const QString number = QUrlQuery(address).queryItemValue(offerKey);
  const auto page = offered().find(number);
  if (number.isEmpty() || page == offered().end()) return replyFile(*job);
  reply(*job, "text/html;charset=utf-8", withoutOrders(page->second));
  offered().erase(page);
}

QList<QByteArray> localSchemes() {
  QList<QByteArray> names{fileScheme, letterScheme, filmScheme, resourceScheme};
  for (char drive = 'a'; drive <= 'z'; ++drive) names << QByteArray(1, drive);
  return names;
}

// Each page of the disk is a site of its own, whose scripts see no other one's text, storage or
// workers. Only fonts need more than that, which RequestRules refuses to everything else. A letter
// may name files, but a scheme of local ones would count as safe: it could reach devices at home.
void registerLocalSchemes() {
  using Scheme = QWebEngineUrlScheme;
  for (const QByteArray& name : localSchemes()) {
    Scheme scheme(name);
    scheme.setSyntax(Scheme::Syntax::Path);
    scheme.setFlags(name == filmScheme       ? Scheme::NoAccessAllowed
                    : name == letterScheme   ? Scheme::LocalAccessAllowed
                    : name == resourceScheme ? Scheme::LocalScheme | Scheme::LocalAccessAllowed
                                             : Scheme::NoAccessAllowed | Scheme::CorsEnabled);
    Scheme::registerScheme(scheme);
  }
}

}  // namespace platform::html
