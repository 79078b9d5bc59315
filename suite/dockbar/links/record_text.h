// Records of links are cut at commas, so a comma inside a field is written as "%2C".
#pragma once

#include "platform/classlib/classlib.h"

// "%2C" that stood there before gets another "25" behind its "%", and loses it again.
CString encodeField(const CString& text);
CString decodeField(const CString& text);
