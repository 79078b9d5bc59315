/*
 * Translates between three views of a key: the host's Qt event, the virtual key number, and the
 * place on a US keyboard with the characters found there. virtualKeyOf turns an event into a
 * virtual key, and textOf needs that result to choose between the host's text and this layout's
 * own. The tables here are constant; what changes is the key array of the thread's InputState and
 * the list of hot keys, both used under windowLock(). GetKeyState and GetKeyboardState read that
 * array, while GetAsyncKeyState and takeHotKey ask for the keys that are down right now.
 */
#include "platform/windows/manager/input/keyboard.h"

#include "platform/windows/manager/host/hardware.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/input_state.h"

namespace platform {

namespace {

// The order matters, because searches take the first match: '*' is found at the 8 key with Shift
// and '-' at the main row, before the keypad. A scan code alone isn't unique. 0x53 is Delete when
// extended and the keypad's decimal key when not, so a search by place must look at both fields.
constexpr KeyPlace keys[] = {
    {VK_ESCAPE, 0x01, false, 0x1B, 0x1B},
    {'1', 0x02, false, '1', '!'},
    {'2', 0x03, false, '2', '@'},
    {'3', 0x04, false, '3', '#'},
    {'4', 0x05, false, '4', '$'},
    {'5', 0x06, false, '5', '%'},
    {'6', 0x07, false, '6', '^'},
    {'7', 0x08, false, '7', '&'},
    {'8', 0x09, false, '8', '*'},
    {'9', 0x0A, false, '9', '('},
    {'0', 0x0B, false, '0', ')'},
    {VK_OEM_MINUS, 0x0C, false, '-', '_'},
    {VK_OEM_PLUS, 0x0D, false, '=', '+'},
    {VK_BACK, 0x0E, false, '\b', '\b'},
    {VK_TAB, 0x0F, false, '\t', '\t'},
    {'Q', 0x10, false, 'q', 'Q'},
    {'W', 0x11, false, 'w', 'W'},
    {'E', 0x12, false, 'e', 'E'},
    {'R', 0x13, false, 'r', 'R'},
    {'T', 0x14, false, 't', 'T'},
    {'Y', 0x15, false, 'y', 'Y'},
    {'U', 0x16, false, 'u', 'U'},
    {'I', 0x17, false, 'i', 'I'},
    {'O', 0x18, false, 'o', 'O'},
    {'P', 0x19, false, 'p', 'P'},
    {VK_OEM_4, 0x1A, false, '[', '{'},
    {VK_OEM_6, 0x1B, false, ']', '}'},
    {VK_RETURN, 0x1C, false, '\r', '\r'},
    {VK_CONTROL, 0x1D, false, 0, 0},
    {'A', 0x1E, false, 'a', 'A'},
    {'S', 0x1F, false, 's', 'S'},
    {'D', 0x20, false, 'd', 'D'},
    {'F', 0x21, false, 'f', 'F'},
    {'G', 0x22, false, 'g', 'G'},
    {'H', 0x23, false, 'h', 'H'},
    {'J', 0x24, false, 'j', 'J'},
    {'K', 0x25, false, 'k', 'K'},
    {'L', 0x26, false, 'l', 'L'},
    {VK_OEM_1, 0x27, false, ';', ':'},
    {VK_OEM_7, 0x28, false, '\'', '"'},
    {VK_OEM_3, 0x29, false, '`', '~'},
    {VK_SHIFT, 0x2A, false, 0, 0},
    {VK_OEM_5, 0x2B, false, '\\', '|'},
    {'Z', 0x2C, false, 'z', 'Z'},
    {'X', 0x2D, false, 'x', 'X'},
    {'C', 0x2E, false, 'c', 'C'},
    {'V', 0x2F, false, 'v', 'V'},
    {'B', 0x30, false, 'b', 'B'},
    {'N', 0x31, false, 'n', 'N'},
    {'M', 0x32, false, 'm', 'M'},
    {VK_OEM_COMMA, 0x33, false, ',', '<'},
    {VK_OEM_PERIOD, 0x34, false, '.', '>'},
    {VK_OEM_2, 0x35, false, '/', '?'},
    {VK_MULTIPLY, 0x37, false, '*', '*'},
    {VK_MENU, 0x38, false, 0, 0},
    {VK_SPACE, 0x39, false, ' ', ' '},
    {VK_CAPITAL, 0x3A, false, 0, 0},
    {VK_F1, 0x3B, false, 0, 0},
    {VK_F2, 0x3C, false, 0, 0},
    {VK_F3, 0x3D, false, 0, 0},
    {VK_F4, 0x3E, false, 0, 0},
    {VK_F5, 0x3F, false, 0, 0},
    {VK_F6, 0x40, false, 0, 0},
    {VK_F7, 0x41, false, 0, 0},
    {VK_F8, 0x42, false, 0, 0},
    {VK_F9, 0x43, false, 0, 0},
    {VK_F10, 0x44, false, 0, 0},
    {VK_NUMLOCK, 0x45, true, 0, 0},
    {VK_SCROLL, 0x46, false, 0, 0},
    {VK_HOME, 0x47, true, 0, 0},
    {VK_UP, 0x48, true, 0, 0},
    {VK_PRIOR, 0x49, true, 0, 0},
    {VK_SUBTRACT, 0x4A, false, '-', '-'},
    {VK_LEFT, 0x4B, true, 0, 0},
    {VK_RIGHT, 0x4D, true, 0, 0},
    {VK_ADD, 0x4E, false, '+', '+'},
    {VK_END, 0x4F, true, 0, 0},
    {VK_DOWN, 0x50, true, 0, 0},
    {VK_NEXT, 0x51, true, 0, 0},
    {VK_INSERT, 0x52, true, 0, 0},
    {VK_DELETE, 0x53, true, 0, 0},
    {VK_F11, 0x57, false, 0, 0},
    {VK_F12, 0x58, false, 0, 0},
    {VK_APPS, 0x5D, true, 0, 0},
    {VK_DIVIDE, 0x35, true, '/', '/'},
    {VK_DECIMAL, 0x53, false, '.', '.'},
    {VK_NUMPAD0, 0x52, false, '0', '0'},
    {VK_NUMPAD1, 0x4F, false, '1', '1'},
    {VK_NUMPAD2, 0x50, false, '2', '2'},
    {VK_NUMPAD3, 0x51, false, '3', '3'},
    {VK_NUMPAD4, 0x4B, false, '4', '4'},
    {VK_NUMPAD5, 0x4C, false, '5', '5'},
    {VK_NUMPAD6, 0x4D, false, '6', '6'},
    {VK_NUMPAD7, 0x47, false, '7', '7'},
    {VK_NUMPAD8, 0x48, false, '8', '8'},
    {VK_NUMPAD9, 0x49, false, '9', '9'},
};

// Pairs a Qt key with a virtual key. Several host keys may share one virtual key, as Qt names a
// key by the sign it gives.
struct HostKey {
  int host;
  int virtualKey;
};
// For one virtual key, the entry that hostKeyOf should give back must come first: VK_TAB gives
// Key_Tab, not Key_Backtab, and VK_OEM_1 gives Key_Semicolon, not Key_Colon.
constexpr HostKey hostKeys[] = {
    {Qt::Key_Backspace, VK_BACK},
    {Qt::Key_Tab, VK_TAB},
    {Qt::Key_Backtab, VK_TAB},
    {Qt::Key_Return, VK_RETURN},
    {Qt::Key_Enter, VK_RETURN},
    {Qt::Key_Shift, VK_SHIFT},
    {Qt::Key_Control, VK_CONTROL},
    {Qt::Key_Alt, VK_MENU},
    {Qt::Key_Pause, VK_PAUSE},
    {Qt::Key_CapsLock, VK_CAPITAL},
    {Qt::Key_Escape, VK_ESCAPE},
    {Qt::Key_Space, VK_SPACE},
    {Qt::Key_PageUp, VK_PRIOR},
    {Qt::Key_PageDown, VK_NEXT},
    {Qt::Key_End, VK_END},
    {Qt::Key_Home, VK_HOME},
    {Qt::Key_Left, VK_LEFT},
    {Qt::Key_Up, VK_UP},
    {Qt::Key_Right, VK_RIGHT},
    {Qt::Key_Down, VK_DOWN},
    {Qt::Key_Print, VK_SNAPSHOT},
    {Qt::Key_Insert, VK_INSERT},
    {Qt::Key_Delete, VK_DELETE},
    {Qt::Key_Help, VK_HELP},
    {Qt::Key_Menu, VK_APPS},
    {Qt::Key_Meta, VK_LWIN},
    {Qt::Key_NumLock, VK_NUMLOCK},
    {Qt::Key_ScrollLock, VK_SCROLL},
    {Qt::Key_Semicolon, VK_OEM_1},
    {Qt::Key_Colon, VK_OEM_1},
    {Qt::Key_Equal, VK_OEM_PLUS},
    {Qt::Key_Plus, VK_OEM_PLUS},
    {Qt::Key_Comma, VK_OEM_COMMA},
    {Qt::Key_Less, VK_OEM_COMMA},
    {Qt::Key_Minus, VK_OEM_MINUS},
    {Qt::Key_Underscore, VK_OEM_MINUS},
    {Qt::Key_Period, VK_OEM_PERIOD},
    {Qt::Key_Greater, VK_OEM_PERIOD},
    {Qt::Key_Slash, VK_OEM_2},
    {Qt::Key_Question, VK_OEM_2},
    {Qt::Key_QuoteLeft, VK_OEM_3},
    {Qt::Key_AsciiTilde, VK_OEM_3},
    {Qt::Key_BracketLeft, VK_OEM_4},
    {Qt::Key_BraceLeft, VK_OEM_4},
    {Qt::Key_Backslash, VK_OEM_5},
    {Qt::Key_Bar, VK_OEM_5},
    {Qt::Key_BracketRight, VK_OEM_6},
    {Qt::Key_BraceRight, VK_OEM_6},
    {Qt::Key_Apostrophe, VK_OEM_7},
    {Qt::Key_QuoteDbl, VK_OEM_7},
    {Qt::Key_Exclam, '1'},
    {Qt::Key_At, '2'},
    {Qt::Key_NumberSign, '3'},
    {Qt::Key_Dollar, '4'},
    {Qt::Key_Percent, '5'},
    {Qt::Key_AsciiCircum, '6'},
    {Qt::Key_Ampersand, '7'},
    {Qt::Key_Asterisk, '8'},
    {Qt::Key_ParenLeft, '9'},
    {Qt::Key_ParenRight, '0'},
};

// Of the keys that type letters, digits and signs, by the place that they have on every keyboard.
constexpr int firstDigitPlace = 0x02, lastDigitPlace = 0x0B, lastTypingPlace = 0x35;

// The host counts its key codes from 8, so 24 is place 0x10, the Q key. An event without a native
// code gives -8, which matches no entry of the table.
int placeOf(const QKeyEvent& event) {
  constexpr int hostsFirst = 8;
  return static_cast<int>(event.nativeScanCode()) - hostsFirst;
}
// Gives 0 unless the place types a visible character: the test against ' ' leaves out Tab, Enter,
// Shift and the like. The limit keeps out the keypad, whose keys aren't extended either, and the
// test for extended keeps VK_DIVIDE from being mixed up with VK_OEM_2, as both have 0x35.
int keyAt(int place) {
  if (place > lastTypingPlace) return 0;
  for (const KeyPlace& key : keys)
    if (key.scanCode == place && !key.extended && key.plain > ' ') return key.virtualKey;
  return 0;
}

// Works for Qt keys as well as virtual keys, since both use the ASCII codes for A to Z and 0 to 9.
bool isLetterOrDigit(int virtualKey) {
  return (virtualKey >= 'A' && virtualKey <= 'Z') || (virtualKey >= '0' && virtualKey <= '9');
}

// Gives 0 for a keypad key that has no number of its own here, such as Enter, or an arrow while
// Num Lock is off. The caller then goes on with the ordinary tables.
int keypadKey(int host) {
  if (host >= Qt::Key_0 && host <= Qt::Key_9) return VK_NUMPAD0 + host - Qt::Key_0;
  switch (host) {
    case Qt::Key_Asterisk:
      return VK_MULTIPLY;
    case Qt::Key_Plus:
      return VK_ADD;
    case Qt::Key_Minus:
      return VK_SUBTRACT;
    case Qt::Key_Slash:
      return VK_DIVIDE;
    case Qt::Key_Period:
    case Qt::Key_Comma:
      return VK_DECIMAL;
    default:
      return 0;
  }
}

}  // namespace

// The result points into the constant table and stays valid. It is null for keys without an entry,
// such as VK_PAUSE or the mouse buttons.
const KeyPlace* findKey(int virtualKey) {
  const auto* found = std::find_if(std::begin(keys), std::end(keys), [=](const KeyPlace& key) {
    return key.virtualKey == virtualKey;
  });
  return found == std::end(keys) ? nullptr : found;
}

// `shifted` is written only when a key is found. The test for a zero character is needed because
// keys like Shift have 0 in both columns and would match it. Where both columns are equal, as for
// the space, no Shift is asked for.
const KeyPlace* findKeyTyping(char character, bool& shifted) {
  for (const KeyPlace& key : keys)
    if (character && (key.plain == character || key.shifted == character)) {
      shifted = key.plain != character;
      return &key;
    }
  return nullptr;
}

// In each entry of `states`, 0x80 means that the key is down and 1 that it is toggled, which
// counts for Caps Lock only.
BYTE characterOf(int virtualKey, const BYTE* states) {
  const KeyPlace* key = findKey(virtualKey);
  if (!key || !key->plain) return 0;
  const bool control = states[VK_CONTROL] & 0x80;
  const bool alt = states[VK_MENU] & 0x80;
  bool shifted = states[VK_SHIFT] & 0x80;
  const bool letter = virtualKey >= 'A' && virtualKey <= 'Z';
  // Ctrl makes control codes: Ctrl+C gives 'C' - 'A' + 1 = 3, whatever Shift and Caps Lock say.
  // Digits and signs give nothing with it, and neither does any key when Alt is held too.
  if (control) {
    if (alt) return 0;
    if (letter) return static_cast<BYTE>(virtualKey - 'A' + 1);
    if (virtualKey == VK_RETURN) return '\n';
    if (virtualKey == VK_BACK) return 0x7F;
    return virtualKey == VK_SPACE || virtualKey == VK_ESCAPE ? static_cast<BYTE>(key->plain) : 0;
  }
  // Caps Lock reverses Shift, and for letters only: with both, Q types 'q', but 1 still types '!'.
  if (letter && (states[VK_CAPITAL] & 1)) shifted = !shifted;
  return static_cast<BYTE>(shifted ? key->shifted : key->plain);
}

// Packs the lParam of a key message: a repeat count of 1, the scan code from bit 16, extended in
// bit 24, Alt in bit 29, was down before in bit 30 and released in bit 31. The left arrow gives
// 0x014B0001 when first pressed and 0xC14B0001 when released. A key without an entry has scan code
// 0.
LPARAM keyFlags(int virtualKey, bool down, bool repeated, bool alt) {
  const KeyPlace* key = findKey(virtualKey);
  DWORD flags = 1;
  if (key) flags |= static_cast<DWORD>(key->scanCode) << 16 | (key->extended ? 1u << 24 : 0);
  if (alt) flags |= 1u << 29;
  if (repeated || !down) flags |= 1u << 30;
  if (!down) flags |= 1u << 31;
  return static_cast<LPARAM>(flags);
}

// The order of the tests decides. The keypad goes first, since its 7 has the same Qt key as the 7
// of the main row and would end as '7' instead of VK_NUMPAD7.
int virtualKeyOf(const QKeyEvent& event) {
  const int host = event.key();
  if (event.modifiers() & Qt::KeypadModifier)
    if (const int key = keypadKey(host)) return key;
  if (isLetterOrDigit(host)) return host;
  if (host >= Qt::Key_F1 && host <= Qt::Key_F12) return VK_F1 + host - Qt::Key_F1;
  const int place = placeOf(event);
  // The digit row goes by place and before hostKeys. On a layout that types '-' at place 0x07 the
  // key is still '6', where the table would make it VK_OEM_MINUS.
  if (place >= firstDigitPlace && place <= lastDigitPlace) return keyAt(place);
  for (const HostKey& entry : hostKeys)
    if (entry.host == host) return entry.virtualKey;
  return keyAt(place);  // letters of other scripts
}

// The host knows its layout. But it has a text also for keys that type nothing, such as Delete, and
// for those that are held together with Ctrl or Alt.
QString textOf(const QKeyEvent& event, int virtualKey) {
  const bool control = event.modifiers() & Qt::ControlModifier;
  const bool alt = event.modifiers() & Qt::AltModifier;
  const KeyPlace* const key = findKey(virtualKey);
  // A key that is unknown here counts as a sign, so that the host's text for it is kept. Delete
  // has no character and Backspace one below ' ', so both take the path through characterOf: the
  // first gives an empty text, the second '\b'.
  const bool isSign = !virtualKey || (key && key->plain >= ' ');
  if (control || !isSign || (alt && isLetterOrDigit(virtualKey))) {
    BYTE states[256]{};
    states[VK_SHIFT] = event.modifiers() & Qt::ShiftModifier ? 0x80 : 0;
    states[VK_CONTROL] = control ? 0x80 : 0;
    states[VK_MENU] = alt ? 0x80 : 0;
    const BYTE character = characterOf(virtualKey, states);
    return character ? QString(QChar(character)) : QString();
  }
  const QString text = event.text();
  constexpr char16_t lastPlain = 0x7E;
  // With Alt, a host text that starts beyond ASCII is dropped. Letters and digits with Alt don't
  // come this far.
  if (alt && !text.isEmpty() && text[0] > QChar(lastPlain)) return {};
  return text;
}

// Letters and digits skip the table, where '1' stands beside Key_Exclam and would come back as
// that. They have the same number in Qt, so they are returned as they are, like any key without an
// entry.
int hostKeyOf(int virtualKey) {
  if (virtualKey >= VK_F1 && virtualKey <= VK_F12) return Qt::Key_F1 + virtualKey - VK_F1;
  if (!isLetterOrDigit(virtualKey))
    for (const HostKey& entry : hostKeys)
      if (entry.virtualKey == virtualKey) return entry.host;
  return virtualKey;
}

namespace {
// `modifiers` holds MOD_ flags, which are compared as a whole.
struct HotKey {
  HWND window;
  int id;
  UINT modifiers;
  int virtualKey;
};
// Made at the first use and never destroyed, so a thread that still runs while the program ends
// doesn't find a dead list. Hold windowLock() while using it.
std::vector<HotKey>& hotKeys() {
  static std::vector<HotKey>& all = *new std::vector<HotKey>;
  return all;
}
}  // namespace

// The modifiers are those held now, not those of the last message that a thread read. They must
// match exactly: a hot key for Ctrl+K isn't taken when Shift is down as well.
bool takeHotKey(int virtualKey) {
  const UINT modifiers = (isKeyDownNow(VK_MENU) ? MOD_ALT : 0) |
                         (isKeyDownNow(VK_CONTROL) ? MOD_CONTROL : 0) |
                         (isKeyDownNow(VK_SHIFT) ? MOD_SHIFT : 0);
  std::lock_guard guard(windowLock());
  // Entries whose window is gone are dropped here, before the search, so they can't swallow a key.
  // Entries with a null window stay.
  std::erase_if(hotKeys(), [](const HotKey& key) { return key.window && !findWindow(key.window); });
  for (const HotKey& key : hotKeys())
    if (key.virtualKey == virtualKey && key.modifiers == modifiers) {
      // Posted, not sent, because the lock is held. Should two entries match, the first one gets
      // the message.
      PostMessage(key.window, WM_HOTKEY, static_cast<WPARAM>(key.id),
                  MAKELPARAM(static_cast<int>(modifiers), virtualKey));
      return true;
    }
  return false;
}

}  // namespace platform

using namespace platform;

// Tells the state as of the input that this thread has taken so far. A key that is down gives a
// negative number, as callers test for: 0xFF80, or 0xFF81 if it is toggled too.
SHORT GetKeyState(int key) {
  if (key < 0 || key > 255) return 0;
  std::lock_guard guard(windowLock());
  const BYTE state = inputState()->keys[key];
  return static_cast<SHORT>((state & 0x80 ? 0xFF80 : 0) | (state & 1));
}
// Only the top bit is ever set; whether the key was pressed since the last call isn't told.
SHORT GetAsyncKeyState(int key) {
  return isKeyDownNow(key) ? static_cast<SHORT>(0x8000) : SHORT{0};
}
// `states` must have room for 256 bytes.
BOOL GetKeyboardState(BYTE* states) {
  std::lock_guard guard(windowLock());
  std::copy_n(inputState()->keys, 256, states);
  return TRUE;
}
