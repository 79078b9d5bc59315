// What a page of another library asks of the sign-up wizard's window. They carry pointers: the
// wizard takes them from its own program only.
#pragma once

#include "platform/messages/constants.h"

inline constexpr UINT WM_WIZARD_ADDPAGE =
    3027;  // wParam: the CETabPage, which the wizard owns then
inline constexpr UINT WM_WIZARD_ACTIVATEPAGE =
    3028;                                     // wParam: a page's index; -2: the last one added
inline constexpr UINT WM_WIZARD_PLAY = 2028;  // lParam: the CMediaEntry of a clip
inline constexpr UINT WM_WIZARD_INSERTSTEP =
    2029;                                          // wParam, lParam: names; the second step follows
inline constexpr UINT WM_WIZARD_CLIPENDED = 2031;  // to the page that shows
