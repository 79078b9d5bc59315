// The keyboard layout: what a key types, and the numbers that go with it.
#pragma once

#include <QKeyEvent>

#include "platform/kernel/types.h"

namespace platform {

struct KeyPlace {
  int virtualKey;
  BYTE scanCode;
  bool extended;
  char plain;  // 0: types nothing
  char shifted;
};
const KeyPlace* findKey(int virtualKey);
const KeyPlace* findKeyTyping(char character, bool& shifted);
// What the key types in this state of the keyboard; 0: nothing.
BYTE characterOf(int virtualKey, const BYTE* states);
int hostKeyOf(int virtualKey);  // Qt::Key
LPARAM keyFlags(int virtualKey, bool down, bool repeated, bool alt);

}  // namespace platform
