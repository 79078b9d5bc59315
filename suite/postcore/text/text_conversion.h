// Plain text to HTML and back, and what the engine finds in plain text.
#pragma once

#include "platform/classlib/classlib.h"

// A body with links; a text that holds "<HTML>" is one already.
EXPORTED CString TextToHTMLBody(CString text);
EXPORTED CString TextToHTMLDocument(const char* text);
// Of what somebody else wrote as text, also about HTML.
EXPORTED CString PlainTextToHTMLBody(CString text);
EXPORTED CString PlainTextToHTMLDocument(const char* text);
EXPORTED BOOL ContainsHTMLTag(const CString& text);
// FALSE when a file can't be opened or made.
EXPORTED BOOL TextFileToHTMLFile(const char* source, const char* target);
EXPORTED BOOL HTMLFileToTextFile(const char* source, const char* target);
// In the lines that a person sees, none longer than `width`; 0: each as long as it is.
// `showsAddresses`: those behind links stand there, too.
EXPORTED CString HTMLToText(CString html, int width = 70, BOOL showsAddresses = FALSE);
// Width 0 leaves the text as it is.
EXPORTED CString WrapText(CString text, int width, CString lineEnd);
EXPORTED BOOL LooksLikeInternetAddress(CString text);
// Pieces between any of the separators, trimmed.
EXPORTED void SplitList(CString text, CString separators, CStringList& items);
