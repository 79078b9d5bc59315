// Paper as a place to paint on. A context made for a printer paints one page after the other; the
// finished job goes to the printer, or into a PDF file when the caller names one.
#pragma once

#include "platform/windows/painting/gdi.h"

inline constexpr int CCHDEVICENAME = 32;
struct DEVMODE {
  CHAR dmDeviceName[CCHDEVICENAME];
  WORD dmSpecVersion;
  WORD dmDriverVersion;
  WORD dmSize;
  WORD dmDriverExtra;
  DWORD dmFields;
  SHORT dmOrientation;
  SHORT dmPaperSize;
  SHORT dmPaperLength;
  SHORT dmPaperWidth;
  SHORT dmScale;
  SHORT dmCopies;
  SHORT dmDefaultSource;
  SHORT dmPrintQuality;
  SHORT dmColor;
  SHORT dmDuplex;
};
inline constexpr DWORD DM_ORIENTATION = 0x1;
inline constexpr DWORD DM_PAPERSIZE = 0x2;
inline constexpr DWORD DM_COPIES = 0x100;
inline constexpr SHORT DMORIENT_PORTRAIT = 1;
inline constexpr SHORT DMORIENT_LANDSCAPE = 2;
inline constexpr SHORT DMPAPER_LETTER = 1;
inline constexpr SHORT DMPAPER_A4 = 9;

struct DOCINFO {
  int cbSize;
  LPCSTR lpszDocName;
  LPCSTR lpszOutput;  // a file in place of the printer
  LPCSTR lpszDatatype;
  DWORD fwType;
};
inline constexpr int SP_ERROR = -1;

int StartDoc(HDC context, const DOCINFO* document);  // above 0: the job's number
int StartPage(HDC context);
int EndPage(HDC context);
int EndDoc(HDC context);  // returns when the job is with the printer
int AbortDoc(HDC context);

namespace platform {

inline constexpr int printerResolution = 300;
// No printer reaches the edge of its paper: what can be painted on begins here on each side.
inline constexpr int printerMargin = printerResolution / 4;

// CreateDC for anything but the screen.
// For what makes a PDF file by itself: where to put it, and what to do with it. The file goes.
struct PrintOrder {
  std::string printer;  // empty: the usual one
  int copies = 1;
};
std::string newPrintFile();  // of the host; empty: there is no place for it
bool printFile(const std::string& hostPath, const PrintOrder& order);

HDC createPrinterContext(LPCSTR printer, const DEVMODE* settings);
void forgetPrinterContext(HDC context);  // DeleteDC; a job that has not ended comes to nothing

}  // namespace platform
