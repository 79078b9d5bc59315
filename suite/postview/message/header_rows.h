// The rows that stand above a message.
#pragma once

#include <array>

#include "platform/kernel/types.h"

enum EHeaderRow { rowFrom, rowTo, rowCc, rowBcc, rowDate, rowSubject, headerRowCount };

inline constexpr int hiddenRow = -1;
// The upper edge of each row.
using CRowPositions = std::array<int, headerRowCount>;

// Between the header pane, its parts and its frame.
inline constexpr UINT WM_HEADER_FIELD_TAB = 13532;  // wParam: Shift is held; lParam: the field
inline constexpr UINT WM_FOCUS_BODY = 13533;        // to the frame; wParam: by Shift+Tab
inline constexpr UINT WM_ADD_SELECTED_TO = 13534;   // from the address book to a row
inline constexpr UINT WM_ADD_SELECTED_CC = 13535;
inline constexpr UINT WM_ADD_SELECTED_BCC = 13536;
inline constexpr UINT WM_ADDRESS_BOOK_DBLCLK = 13548;
inline constexpr UINT WM_ADDRESS_BOOK_TAB = 13566;   // wParam: Shift is held
inline constexpr UINT WM_SUBJECT_CHANGED = 13546;    // to the frame
inline constexpr UINT WM_FOCUS_HEADER = 13550;       // to the frame; wParam: by Shift+Tab
inline constexpr UINT WM_HEADER_FIELD_LEFT = 13551;  // lParam: the field that lost the focus
// To the pane: lay out again. To the frame: lParam is the pane's new height; wParam: the view
// stays.
inline constexpr UINT WM_HEADER_LAYOUT = 13561;
inline constexpr UINT WM_FILES_DROPPED = 13541;  // from the body to the frame; lParam: a path
