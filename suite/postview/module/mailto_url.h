// Addresses of the form "mailto:ann@example.org?subject=Hi", as links and other programs give them.
#pragma once

#include "platform/classlib/classlib.h"

struct TURLParam {
  CString m_strName;
  CString m_strValue;
};
using CURLParams = CList<TURLParam, const TURLParam&>;

// "scheme:rest?name=value&name=value". Nothing is decoded. False without a scheme.
bool SplitUrl(const CString& url, CString& scheme, CString& rest, CURLParams& parameters);

struct TMailtoUrl {
  CStringList m_lstTo;
  CStringList m_lstCc;
  CString m_strSubject;
  CString m_strBody;
};
bool ParseMailtoUrl(const CString& url, TMailtoUrl& mail);  // False for other schemes

// "%20" and the like; letters beyond ASCII are UTF-8 in them, or else Windows-1252.
CString decodeEscapes(const CString& text);
CString decodeLines(const CString& text);  // however their ends are written
