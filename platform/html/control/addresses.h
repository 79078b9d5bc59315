// Addresses as hosts and people write them.
#pragma once

#include <QString>

namespace platform::html {

// "www.example.org", "C:\My Documents\a.htm" and the like as whole addresses.
QString completeAddress(const QString& text);
QString fileAddress(const QString& path);

}  // namespace platform::html
