// What belongs to a page of the disk and goes with its copy: pictures, styles and what these load.
// The engine brings only files of the web.
#pragma once

#include <QMap>
#include <QUrl>
#include <functional>

namespace platform::html {

// On the copies: the page could only show what they are of, and so it stays.
inline constexpr char forEyesNote[] = "user.quorvanta.eyes";

class SavedFiles {
 public:
  using Belongs = std::function<bool(const QUrl& file)>;
  // `folder` gets the files, and is made for the first.
  SavedFiles(const QUrl& page, const QString& folder, Belongs belongs)
      : page_(page), folder_(folder), belongs_(std::move(belongs)) {}

  // The page's text as the engine has written it, with the new places of its files.
  QByteArray bringFor(const QByteArray& text);

 private:
  // As addresses in the copy; empty: it stays where it is.
  QString bring(const QUrl& file);
  QByteArray bringForStyles(const QByteArray& styles, const QUrl& base, const QString& way);

  const QUrl page_;
  const QString folder_;
  const Belongs belongs_;
  QMap<QUrl, QString> names_;  // in the folder
};

}  // namespace platform::html
