// How pages write letters that they can't hold, or that mean something else there: "&auml;",
// "&#8211;".
#pragma once

#include <string_view>

// `reference` is what stands between "&" and ";". 0: there is no such letter.
char32_t letterByReference(std::string_view reference);
