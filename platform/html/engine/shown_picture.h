// A picture that a page may show and its scripts can't read: what they paint of it stays theirs to
// look at only.
#pragma once

#include <QByteArray>

namespace platform::html {

// As a drawing around it. Empty: its kind isn't known, so it can't be shown so.
QByteArray shownPicture(const QByteArray& picture, const QByteArray& type);

}  // namespace platform::html
