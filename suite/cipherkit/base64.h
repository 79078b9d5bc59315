// Bytes as printable text, in the standard alphabet with "=" at the end. One unbroken line.
#pragma once

#include "platform/classlib/classlib.h"

extern "C" {

// Nothing is checked or skipped: a character outside the alphabet counts as "A".
EXPORTED void DecodeBase64(const CString& in, CString& out);
EXPORTED void EncodeBase64(const void* bytes, unsigned length, CString& out);

}  // extern "C"
