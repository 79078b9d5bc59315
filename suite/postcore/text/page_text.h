// The text of a page in the lines that a person sees there.
#pragma once

#include <string>
#include <string_view>

// No line is longer than `width`; 0: each is as long as it is. Between lines stands CR LF.
// `showsAddresses`: those behind links stand behind the links' texts, in one piece each.
std::string getTextOfPage(std::string_view html, int width, bool showsAddresses = false);
