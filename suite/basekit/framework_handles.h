// Library-internal: what the system calls need of the class library's windows and contexts.
#pragma once

#include "platform/kernel/types.h"

class CComboBox;
class CDC;
class CRect;
class CWnd;

HWND handleOf(const CWnd* window);
HWND handleOf(const CComboBox& combo);
HDC handleOf(const CDC& context);
RECT& rectangleOf(CRect& rectangle);
// 0: the program has no application object yet.
DWORD applicationThread();
