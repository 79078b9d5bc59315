// The browser's own pages, as files beside the running program.
#pragma once

#include "platform/classlib/classlib.h"

inline constexpr char blankPage[] = "Blank.htm";
inline constexpr char outriderPage[] = "Outrider.htm";
inline constexpr char searchPage[] = "Search.htm";
inline constexpr char errorPage[] = "NavErr.htm";
inline constexpr char notConnectedPage[] = "NotCon.htm";

// Their links that ask for a connection lead here; no request is ever sent.
inline constexpr char connectMeAddress[] = "http://connect-me.invalid/";

CString localPagePath(const char* name);
// A page on this computer, which no connection brings and none takes away.
bool isLocalAddress(const CString& address);
// Writes those that are missing. One that was edited stays.
void extractLocalPages();
