// The basic types of the layer. Numbers keep their documented widths on every machine:
// LONG, DWORD, BOOL, HRESULT, COLORREF and all handles are 32 bits; WPARAM, LPARAM and
// LRESULT are as wide as a pointer.
#pragma once

#include <compare>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <type_traits>

using BYTE = std::uint8_t;
using WORD = std::uint16_t;
using DWORD = std::uint32_t;
using UINT = std::uint32_t;
using ULONG = std::uint32_t;
using USHORT = std::uint16_t;
using SHORT = std::int16_t;
using INT = std::int32_t;
using LONG = std::int32_t;
using BOOL = std::int32_t;
using LONGLONG = std::int64_t;
using ULONGLONG = std::uint64_t;
using CHAR = char;
using WCHAR = char16_t;
using HRESULT = std::int32_t;
using SCODE = std::int32_t;
using COLORREF = std::uint32_t;
using ATOM = std::uint16_t;
using LCID = std::uint32_t;

using INT_PTR = std::intptr_t;
using UINT_PTR = std::uintptr_t;
using LONG_PTR = std::intptr_t;
using ULONG_PTR = std::uintptr_t;
using DWORD_PTR = std::uintptr_t;
using SIZE_T = std::size_t;
using WPARAM = std::uintptr_t;
using LPARAM = std::intptr_t;
using LRESULT = std::intptr_t;

using LPSTR = char*;
using LPCSTR = const char*;
using LPWSTR = char16_t*;
using LPCWSTR = const char16_t*;
using LPVOID = void*;
using LPCVOID = const void*;
using LPBYTE = BYTE*;
using LPDWORD = DWORD*;
using LPBOOL = BOOL*;
using LPLONG = LONG*;
using PVOID = void*;

#ifndef TRUE
#define TRUE 1
#define FALSE 0
#endif

// Calling conventions have no meaning here; the words let signatures read as documented.
#define WINAPI
#define CALLBACK

// Marks what a module of the suite offers to others. Everything else in a module is hidden.
#define EXPORTED __attribute__((visibility("default")))

#define MAX_PATH 260
#define INFINITE 0xFFFFFFFFu

// A handle is a 32-bit number that its table looks up at every use, so a stale one is an
// error and never a crash. The tag keeps the kinds apart; a kind converts to its bases.
template <class Tag>
class Handle32 {
 public:
  using tag = Tag;
  // Number 0 is the null handle; nullptr converts to it as well, without a cast.
  constexpr Handle32() = default;
  constexpr Handle32(std::nullptr_t) {}
  // Keeps the low 32 bits: a 64-bit LPARAM loses its upper half, and -1 becomes 0xFFFFFFFF.
  template <std::integral Number>
  constexpr explicit Handle32(Number number) : number_(static_cast<std::uint32_t>(number)) {}
  // Without a cast a handle goes only towards its bases, such as HBITMAP to HGDIOBJ to HANDLE. The
  // same kind is left to the ordinary copy.
  template <class Other>
  requires(std::derived_from<Other, Tag> &&
           !std::same_as<Other, Tag>) constexpr Handle32(Handle32<Other> other)
      : number_(other.number()) {}
  // Every other change of kind, also from a base down to a derived kind, needs a cast. It copies
  // the number and checks nothing at run time.
  template <class Other>
  requires(!std::derived_from<Other, Tag>) constexpr explicit Handle32(Handle32<Other> other)
      : number_(other.number()) {}

  constexpr std::uint32_t number() const { return number_; }
  constexpr explicit operator bool() const { return number_ != 0; }
  // The number is unsigned, so a wider type is filled with zeros: 0xFFFFFFFF becomes 4294967295 in
  // a 64-bit LPARAM, not -1. bool is left out so that only the test against 0 above answers for
  // it.
  template <std::integral Number>
  requires(!std::same_as<Number, bool>) constexpr explicit operator Number() const {
    return static_cast<Number>(number_);
  }
  // A derived kind can be compared with its base, because it converts to the base's type;
  // unrelated kinds such as HWND and HMENU don't compile.
  friend constexpr bool operator==(Handle32 a, Handle32 b) = default;
  friend constexpr auto operator<=>(Handle32 a, Handle32 b) = default;
  friend constexpr bool operator==(Handle32 a, std::nullptr_t) { return a.number_ == 0; }

 private:
  std::uint32_t number_ = 0;
};

// Equal handles have equal hashes, as unordered containers need. The kind has no part in it.
template <class Tag>
struct std::hash<Handle32<Tag>> {
  std::size_t operator()(Handle32<Tag> handle) const noexcept { return handle.number(); }
};

namespace handle_kind {
// These types hold no data; only their inheritance counts, as Handle32 reads it to decide which
// conversions need no cast. A new kind has to derive from Any to pass as a HANDLE.
struct Any {};
struct Module : Any {};
struct Key : Any {};
struct Window : Any {};
struct DeviceContext : Any {};
struct Menu : Any {};
struct Accelerators : Any {};
struct Icon : Any {};
struct Monitor : Any {};
struct Global : Any {};
struct Resource : Any {};
struct ImageList : Any {};
struct TreeItem : Any {};
struct Drop : Any {};
struct Hook : Any {};
struct Position : Any {};
// A second level: what derives from it passes as HGDIOBJ and as HANDLE, while an HICON passes only
// as HANDLE.
struct GdiObject : Any {};
struct Bitmap : GdiObject {};
struct Brush : GdiObject {};
struct Pen : GdiObject {};
struct Font : GdiObject {};
struct Region : GdiObject {};
struct Palette : GdiObject {};
}  // namespace handle_kind

using HANDLE = Handle32<handle_kind::Any>;
using HMODULE = Handle32<handle_kind::Module>;
using HINSTANCE = HMODULE;
using HKEY = Handle32<handle_kind::Key>;
using HWND = Handle32<handle_kind::Window>;
using HDC = Handle32<handle_kind::DeviceContext>;
using HMENU = Handle32<handle_kind::Menu>;
using HACCEL = Handle32<handle_kind::Accelerators>;
using HICON = Handle32<handle_kind::Icon>;
using HCURSOR = HICON;
using HMONITOR = Handle32<handle_kind::Monitor>;
using HGLOBAL = Handle32<handle_kind::Global>;
using HRSRC = Handle32<handle_kind::Resource>;
using HIMAGELIST = Handle32<handle_kind::ImageList>;
using HTREEITEM = Handle32<handle_kind::TreeItem>;
using HDROP = Handle32<handle_kind::Drop>;
using HHOOK = Handle32<handle_kind::Hook>;
using HDWP = Handle32<handle_kind::Position>;
using HGDIOBJ = Handle32<handle_kind::GdiObject>;
using HBITMAP = Handle32<handle_kind::Bitmap>;
using HBRUSH = Handle32<handle_kind::Brush>;
using HPEN = Handle32<handle_kind::Pen>;
using HFONT = Handle32<handle_kind::Font>;
using HRGN = Handle32<handle_kind::Region>;
using HPALETTE = Handle32<handle_kind::Palette>;

// Not zero, so it tests as true: a call that fails with this value has to be compared with it.
inline constexpr HANDLE INVALID_HANDLE_VALUE{0xFFFFFFFFu};

// Cast to the real type before it is called; the compiler lets this one pass without a warning.
using FARPROC = void (*)();

struct POINT {
  LONG x;
  LONG y;
};
struct SIZE {
  LONG cx;
  LONG cy;
};
struct RECT {
  LONG left;
  LONG top;
  LONG right;
  LONG bottom;
};
using LPPOINT = POINT*;
using LPSIZE = SIZE*;
using LPRECT = RECT*;
using LPCRECT = const RECT*;

// One 64-bit count of 100-nanosecond steps since 1601, high * 2^32 + low. Its alignment is that of
// a DWORD, so join the halves by shifting, not by casting the pointer to a 64-bit one.
struct FILETIME {
  DWORD dwLowDateTime;
  DWORD dwHighDateTime;
};
// Months count from 1, days of the week from 0 for Sunday.
struct SYSTEMTIME {
  WORD wYear;
  WORD wMonth;
  WORD wDayOfWeek;
  WORD wDay;
  WORD wHour;
  WORD wMinute;
  WORD wSecond;
  WORD wMilliseconds;
};

// The result has no sign: a coordinate of -5 packed into a message comes out as 0xFFFB, and a cast
// to SHORT brings back -5.
constexpr WORD LOWORD(std::uint64_t value) { return static_cast<WORD>(value & 0xFFFF); }
constexpr WORD HIWORD(std::uint64_t value) { return static_cast<WORD>((value >> 16) & 0xFFFF); }
constexpr BYTE LOBYTE(std::uint64_t value) { return static_cast<BYTE>(value & 0xFF); }
constexpr BYTE HIBYTE(std::uint64_t value) { return static_cast<BYTE>((value >> 8) & 0xFF); }
constexpr WORD MAKEWORD(int low, int high) {
  return static_cast<WORD>((low & 0xFF) | ((high & 0xFF) << 8));
}
// The mask keeps a negative low part from filling the high one: MAKELONG(-1, 2) is 0x0002FFFF. The
// shift is done on a DWORD so that a negative high part keeps its low 16 bits.
constexpr LONG MAKELONG(int low, int high) {
  return static_cast<LONG>((static_cast<DWORD>(low) & 0xFFFF) | (static_cast<DWORD>(high) << 16));
}
// The step through DWORD keeps the sign from spreading: with 64 bits MAKELPARAM(0, -1) is
// 0xFFFF0000 with zeros above.
constexpr LPARAM MAKELPARAM(int low, int high) {
  return static_cast<LPARAM>(static_cast<DWORD>(MAKELONG(low, high)));
}
constexpr WPARAM MAKEWPARAM(int low, int high) {
  return static_cast<WPARAM>(static_cast<DWORD>(MAKELONG(low, high)));
}

// A resource or class may be named by a number that travels in a text pointer.
inline LPCSTR MAKEINTRESOURCE(int number) {
  return reinterpret_cast<LPCSTR>(static_cast<std::uintptr_t>(static_cast<WORD>(number)));
}
// Also true for null, so a caller that treats null differently has to test for it first.
inline bool IS_INTRESOURCE(const void* name) {
  return reinterpret_cast<std::uintptr_t>(name) >> 16 == 0;
}

// Only the sign decides, so S_FALSE is a success too; a comparison with S_OK is stricter.
constexpr bool SUCCEEDED(HRESULT result) { return result >= 0; }
constexpr bool FAILED(HRESULT result) { return result < 0; }
inline constexpr HRESULT S_OK = 0;
inline constexpr HRESULT S_FALSE = 1;
// The top bit makes the value negative once it is cast to 32 signed bits, and that is what FAILED
// looks for.
inline constexpr HRESULT E_NOTIMPL = static_cast<HRESULT>(0x80004001);
inline constexpr HRESULT E_NOINTERFACE = static_cast<HRESULT>(0x80004002);
inline constexpr HRESULT E_POINTER = static_cast<HRESULT>(0x80004003);
inline constexpr HRESULT E_ABORT = static_cast<HRESULT>(0x80004004);
inline constexpr HRESULT E_FAIL = static_cast<HRESULT>(0x80004005);
inline constexpr HRESULT E_UNEXPECTED = static_cast<HRESULT>(0x8000FFFF);
// In the codes from 0x80070000 on the low half is a Windows error number, here 5.
inline constexpr HRESULT E_ACCESSDENIED = static_cast<HRESULT>(0x80070005);
inline constexpr HRESULT E_OUTOFMEMORY = static_cast<HRESULT>(0x8007000E);
inline constexpr HRESULT E_INVALIDARG = static_cast<HRESULT>(0x80070057);

struct SECURITY_ATTRIBUTES {
  DWORD nLength;
  LPVOID lpSecurityDescriptor;
  BOOL bInheritHandle;
};
using LPSECURITY_ATTRIBUTES = SECURITY_ATTRIBUTES*;

struct GUID {
  DWORD Data1;
  WORD Data2;
  WORD Data3;
  BYTE Data4[8];
  friend bool operator==(const GUID&, const GUID&) = default;
  // Goes field by field in the declared order, comparing numbers and not raw memory, so a GUID can
  // be the key of an ordered container.
  friend auto operator<=>(const GUID&, const GUID&) = default;
};
// 4 + 2 + 2 + 8 bytes: there is no padding between the fields.
static_assert(sizeof(GUID) == 16);
using CLSID = GUID;
using IID = GUID;
using REFCLSID = const GUID&;
using REFIID = const GUID&;
