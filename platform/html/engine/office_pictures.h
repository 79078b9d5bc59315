// Pictures in what a person copies in an office program: it names files in a folder that goes with
// the program.
#pragma once

#include <QString>
#include <QUrl>

namespace platform::html {

// The picture itself ("data:image/png;base64,…"). Empty for all other files: what is copied from
// the web may name any of the person's.
QString officePicture(const QUrl& address);

}  // namespace platform::html
