// The pages that the control shows by itself, when a load failed or was refused.
#pragma once

#include <QString>

namespace platform::html {

inline constexpr char ownPagesModule[] = "html.dll";

// "dnserror.htm" or "navcancl.htm", for the address that was wanted.
QString ownPage(const QString& name, const QString& wanted);

}  // namespace platform::html
