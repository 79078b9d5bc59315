// Plain text to HTML and back, and what the engine finds in plain text.
#pragma once

#include "platform/classlib/classlib.h"

// The text of a page that looks like it, with links. Nothing in it has to be escaped before.
EXPORTED CString PlainTextToHTMLBody(const CString& text);
EXPORTED CString TextToHTMLDocument(const char* text);
// For files of the person's own, which may be pages: those hold "<HTML>".
EXPORTED CString TextToHTMLBody(CString text);
EXPORTED BOOL ContainsHTMLTag(const CString& text);
// FALSE when a file can't be opened or made.
EXPORTED BOOL TextFileToHTMLFile(const char* source, const char* target);
EXPORTED BOOL HTMLFileToTextFile(const char* source, const char* target);
// In the lines that a person sees, none longer than `width`; 0: each as long as it is.
// `showsAddresses`: those behind links stand there, too.
EXPORTED CString HTMLToText(CString html, int width = 70, BOOL showsAddresses = FALSE);
// Whether a person sees nothing there.
EXPORTED BOOL IsBlankText(CString text);
EXPORTED BOOL IsBlankPage(const CString& html);
// Width 0 leaves the text as it is.
EXPORTED CString WrapText(CString text, int width, CString lineEnd);
EXPORTED BOOL LooksLikeInternetAddress(CString text);
// Pieces between any of the separators, trimmed.
EXPORTED void SplitList(CString text, CString separators, CStringList& items);
