#pragma once

#include "platform/windows/framework/framework.h"

// Asks for a file and writes the message into it, in the form that the file's name stands for.
void saveMessageAs(DWORD folder, DWORD message, CWnd* parent);
