// How pages write letters that they can't hold, or that mean something else there: "&auml;",
// "&#8211;".
#pragma once

#include <string>
#include <string_view>

namespace platform::markup {

// `reference` is what stands between "&" and ";". 0: there is no such letter.
char32_t letterByReference(std::string_view reference);

// The text that an attribute's value stands for, and how it is written between double quotes.
std::string decoded(std::string_view value);
std::string escaped(std::string_view value);

}  // namespace platform::markup
