// The dialogs that all programs share: choosing files, folders, fonts, colours and a printer. The
// functions take a record; the classes are the dialogs themselves and may be derived from.
#pragma once

#include "platform/shell/folders.h"
#include "platform/windows/framework/controls/controls.h"
#include "platform/windows/framework/dialogs/dialog.h"
#include "platform/windows/painting/printer.h"

// ---- Files ------------------------------------------------------------------------------------

struct OPENFILENAME {
  DWORD lStructSize = sizeof(OPENFILENAME);
  HWND hwndOwner;
  HINSTANCE hInstance;
  LPCSTR lpstrFilter = nullptr;  // pairs of name and patterns, ended by an empty text
  LPSTR lpstrCustomFilter = nullptr;
  DWORD nMaxCustFilter = 0;
  DWORD nFilterIndex = 0;     // from 1
  LPSTR lpstrFile = nullptr;  // with several files: the folder, then the names
  DWORD nMaxFile = 0;
  LPSTR lpstrFileTitle = nullptr;
  DWORD nMaxFileTitle = 0;
  LPCSTR lpstrInitialDir = nullptr;
  LPCSTR lpstrTitle = nullptr;
  DWORD Flags = 0;
  WORD nFileOffset = 0;
  WORD nFileExtension = 0;
  LPCSTR lpstrDefExt = nullptr;  // without a dot
  LPARAM lCustData = 0;
  void* lpfnHook = nullptr;
  LPCSTR lpTemplateName = nullptr;
};
inline constexpr DWORD OFN_READONLY = 0x1;
inline constexpr DWORD OFN_OVERWRITEPROMPT = 0x2;
inline constexpr DWORD OFN_HIDEREADONLY = 0x4;
inline constexpr DWORD OFN_NOCHANGEDIR = 0x8;
inline constexpr DWORD OFN_NOVALIDATE = 0x100;
inline constexpr DWORD OFN_ALLOWMULTISELECT = 0x200;
inline constexpr DWORD OFN_EXTENSIONDIFFERENT = 0x400;
inline constexpr DWORD OFN_PATHMUSTEXIST = 0x800;
inline constexpr DWORD OFN_FILEMUSTEXIST = 0x1000;
inline constexpr DWORD OFN_CREATEPROMPT = 0x2000;
inline constexpr DWORD OFN_NONETWORKBUTTON = 0x20000;
inline constexpr DWORD OFN_EXPLORER = 0x80000;

BOOL GetOpenFileName(OPENFILENAME* file);
// Why the last of these functions answered FALSE on this thread; 0: the person cancelled.
DWORD CommDlgExtendedError();
inline constexpr DWORD CDERR_DIALOGFAILURE = 0xFFFF;
inline constexpr DWORD CDERR_STRUCTSIZE = 1;
inline constexpr DWORD FNERR_BUFFERTOOSMALL = 0x3003;
SHORT GetFileTitle(LPCSTR path, LPSTR title, WORD size);

// The numbers of their controls.
inline constexpr int edt1 = 0x480;  // file name, first number
inline constexpr int edt2 = 0x481;
inline constexpr int edt3 = 0x482;
inline constexpr int lst1 = 0x460;  // files
inline constexpr int cmb1 = 0x470;  // file type, font
inline constexpr int cmb2 = 0x471;  // folder, style
inline constexpr int cmb3 = 0x472;  // size
inline constexpr int cmb4 = 0x473;  // colour, printer
inline constexpr int chx1 = 0x410;
inline constexpr int chx2 = 0x411;
inline constexpr int rad1 = 0x420;
inline constexpr int rad2 = 0x421;
inline constexpr int rad3 = 0x422;
inline constexpr int stc5 = 0x444;   // sample
inline constexpr int psh14 = 0x40D;  // new folder
inline constexpr int psh15 = 0x40E;

class CCommonDialog : public CDialog {
  DECLARE_DYNAMIC(CCommonDialog)
 public:
  explicit CCommonDialog(CWnd* parent) { m_pParentWnd = parent; }
};

class CFileDialog : public CCommonDialog {
  DECLARE_DYNAMIC(CFileDialog)
 public:
  // The filter is "name|patterns|name|patterns||".
  explicit CFileDialog(BOOL open, LPCSTR defaultExtension = nullptr, LPCSTR fileName = nullptr,
                       DWORD flags = OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT,
                       LPCSTR filter = nullptr, CWnd* parent = nullptr);
  INT_PTR DoModal() override;

  CString GetPathName() const;
  CString GetFileName() const;
  CString GetFileTitle() const;
  CString GetFolderPath() const;  // of the open dialog, later the last one
  // The files that were chosen, with OFN_ALLOWMULTISELECT.
  POSITION GetStartPosition() const;
  CString GetNextPathName(POSITION& position) const;

  OPENFILENAME m_ofn;
  BOOL m_bOpenFileDialog;

 protected:
  virtual BOOL OnFileNameOK() { return FALSE; }  // TRUE keeps the dialog open
  virtual void OnInitDone() {}
  virtual void OnFileNameChange() {}
  virtual void OnFolderChange() {}
  virtual void OnTypeChange() {}

  BOOL OnInitDialog() override;
  void OnOK() override;
  afx_msg void OnListChanged(NMHDR* notice, LRESULT* result);
  afx_msg void OnListDoubleClick(NMHDR* notice, LRESULT* result);
  afx_msg void OnNameTyped();
  afx_msg void OnTypeChosen();
  afx_msg void OnDriveChosen();
  afx_msg void OnUp();
  afx_msg void OnNewFolder();
  DECLARE_MESSAGE_MAP()

 private:
  struct FileType {
    CString name;
    std::vector<CString> patterns;
  };
  void ReadFilter();
  void ShowFolder(const CString& folder);
  CListCtrl& List() const;
  int ChosenFolder() const;  // the only selected item, if it is a folder; else -1
  void FillDrives();
  std::vector<CString> NamesTyped() const;
  bool Accept(const std::vector<CString>& names);
  bool Confirm(const CString& path);
  CString WithExtension(const CString& path) const;
  bool Deliver(const std::vector<CString>& paths);

  platform::DialogTemplate layout_;
  std::vector<FileType> types_;
  std::vector<CString> wildcard_;  // typed in place of the type's patterns
  CString folder_;
  CString filter_;  // as in the record, with zeros between
  CString defaultExtension_;
  char fileName_[MAX_PATH] = {};
  char fileTitle_[MAX_PATH] = {};
  std::vector<CString> chosen_;
  bool namingSelected_ = false;  // the name comes from the list, not from the person
};

// ---- Folders ----------------------------------------------------------------------------------

using BFFCALLBACK = int (*)(HWND dialog, UINT message, LPARAM lParam, LPARAM data);
struct BROWSEINFO {
  HWND hwndOwner;
  LPCITEMIDLIST pidlRoot = nullptr;  // null: the desktop
  LPSTR pszDisplayName = nullptr;    // MAX_PATH bytes for the name that was chosen
  LPCSTR lpszTitle = nullptr;
  UINT ulFlags = 0;
  BFFCALLBACK lpfn = nullptr;
  LPARAM lParam = 0;
  int iImage = 0;
};
inline constexpr UINT BIF_RETURNONLYFSDIRS = 0x1;
inline constexpr UINT BIF_DONTGOBELOWDOMAIN = 0x2;
inline constexpr UINT BIF_STATUSTEXT = 0x4;
inline constexpr UINT BFFM_INITIALIZED = 1;                // to the callback
inline constexpr UINT BFFM_SELCHANGED = 2;                 // lParam: the place
inline constexpr UINT BFFM_SETSTATUSTEXT = WM_USER + 100;  // to the dialog
inline constexpr UINT BFFM_ENABLEOK = WM_USER + 101;
inline constexpr UINT BFFM_SETSELECTION = WM_USER + 102;  // wParam TRUE: lParam is a path
LPITEMIDLIST SHBrowseForFolder(BROWSEINFO* info);         // null: cancelled

// ---- Fonts ------------------------------------------------------------------------------------

struct CHOOSEFONT {
  DWORD lStructSize = sizeof(CHOOSEFONT);
  HWND hwndOwner;
  HDC hDC;
  LOGFONT* lpLogFont = nullptr;
  INT iPointSize = 0;  // in tenths
  DWORD Flags = 0;
  COLORREF rgbColors = 0;
  LPARAM lCustData = 0;
  void* lpfnHook = nullptr;
  LPCSTR lpTemplateName = nullptr;
  HINSTANCE hInstance;
  LPSTR lpszStyle = nullptr;
  WORD nFontType = 0;
  INT nSizeMin = 0;
  INT nSizeMax = 0;
};
inline constexpr DWORD CF_SCREENFONTS = 0x1;
inline constexpr DWORD CF_INITTOLOGFONTSTRUCT = 0x40;
inline constexpr DWORD CF_EFFECTS = 0x100;
inline constexpr DWORD CF_LIMITSIZE = 0x2000;
inline constexpr DWORD CF_FIXEDPITCHONLY = 0x4000;
inline constexpr DWORD CF_FORCEFONTEXIST = 0x10000;

class CFontDialog : public CCommonDialog {
  DECLARE_DYNAMIC(CFontDialog)
 public:
  explicit CFontDialog(LOGFONT* initial = nullptr, DWORD flags = CF_EFFECTS | CF_SCREENFONTS,
                       CDC* printer = nullptr, CWnd* parent = nullptr);
  INT_PTR DoModal() override;

  void GetCurrentFont(LOGFONT* font) const { *font = m_lf; }
  CString GetFaceName() const { return m_lf.lfFaceName; }
  int GetSize() const { return m_cf.iPointSize; }
  BOOL IsBold() const { return m_lf.lfWeight >= FW_BOLD; }
  BOOL IsItalic() const { return m_lf.lfItalic != 0; }
  BOOL IsUnderline() const { return m_lf.lfUnderline != 0; }
  BOOL IsStrikeOut() const { return m_lf.lfStrikeOut != 0; }
  COLORREF GetColor() const { return m_cf.rgbColors; }

  CHOOSEFONT m_cf;
  LOGFONT m_lf{};

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  afx_msg void OnFontChosen();
  afx_msg void OnFontTyped();
  DECLARE_MESSAGE_MAP()

 private:
  bool ReadControls();
  void ShowSample();
  platform::DialogTemplate layout_;
  CFont sample_;
};

// ---- Colours ----------------------------------------------------------------------------------

struct CHOOSECOLOR {
  DWORD lStructSize = sizeof(CHOOSECOLOR);
  HWND hwndOwner;
  HWND hInstance;
  COLORREF rgbResult = 0;
  COLORREF* lpCustColors = nullptr;  // sixteen
  DWORD Flags = 0;
  LPARAM lCustData = 0;
  void* lpfnHook = nullptr;
  LPCSTR lpTemplateName = nullptr;
};
inline constexpr DWORD CC_RGBINIT = 0x1;
inline constexpr DWORD CC_FULLOPEN = 0x2;

class CColorDialog : public CCommonDialog {
  DECLARE_DYNAMIC(CColorDialog)
 public:
  explicit CColorDialog(COLORREF initial = 0, DWORD flags = 0, CWnd* parent = nullptr);
  INT_PTR DoModal() override;
  COLORREF GetColor() const { return m_cc.rgbResult; }
  void SetCurrentColor(COLORREF color);
  static COLORREF* GetSavedCustomColors();

  CHOOSECOLOR m_cc;

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnDrawItem(int id, LPDRAWITEMSTRUCT item) override;
  afx_msg void OnColorPressed(UINT id);
  afx_msg void OnNumberTyped();
  DECLARE_MESSAGE_MAP()

 private:
  COLORREF colorOf(UINT id) const;
  void ShowNumbers();
  platform::DialogTemplate layout_;
  COLORREF chosen_ = 0;
  bool showing_ = false;
};

// ---- Printers ---------------------------------------------------------------------------------

struct DEVNAMES {  // offsets of three texts behind the record
  WORD wDriverOffset;
  WORD wDeviceOffset;
  WORD wOutputOffset;
  WORD wDefault;
};
struct PRINTDLG {
  DWORD lStructSize = sizeof(PRINTDLG);
  HWND hwndOwner;
  HGLOBAL hDevMode;  // the caller frees both
  HGLOBAL hDevNames;
  HDC hDC;
  DWORD Flags = 0;
  WORD nFromPage = 0;
  WORD nToPage = 0;
  WORD nMinPage = 0;
  WORD nMaxPage = 0;
  WORD nCopies = 1;
  HINSTANCE hInstance;
  LPARAM lCustData = 0;
};
inline constexpr DWORD PD_ALLPAGES = 0x0;
inline constexpr DWORD PD_SELECTION = 0x1;
inline constexpr DWORD PD_PAGENUMS = 0x2;
inline constexpr DWORD PD_NOSELECTION = 0x4;
inline constexpr DWORD PD_NOPAGENUMS = 0x8;
inline constexpr DWORD PD_COLLATE = 0x10;
inline constexpr DWORD PD_PRINTSETUP = 0x40;
inline constexpr DWORD PD_NOWARNING = 0x80;
inline constexpr DWORD PD_RETURNDC = 0x100;
inline constexpr DWORD PD_USEDEVMODECOPIES = 0x40000;
inline constexpr DWORD PD_HIDEPRINTTOFILE = 0x100000;

namespace platform {

// The printers that WIN.INI lists: [devices] name=driver,port and [windows]
// device=name,driver,port.
struct Printer {
  CString name;
  CString driver;
  CString port;
};
std::vector<Printer> printers();  // the default one first

}  // namespace platform

class CPrintDialog : public CCommonDialog {
  DECLARE_DYNAMIC(CPrintDialog)
 public:
  explicit CPrintDialog(BOOL setupOnly,
                        DWORD flags = PD_ALLPAGES | PD_USEDEVMODECOPIES | PD_NOPAGENUMS |
                                      PD_HIDEPRINTTOFILE | PD_NOSELECTION,
                        CWnd* parent = nullptr);
  INT_PTR DoModal() override;

  BOOL GetDefaults();  // without a dialog; FALSE: there is no printer
  int GetCopies() const;
  int GetFromPage() const { return PrintRange() ? m_pd.nFromPage : -1; }
  int GetToPage() const { return PrintRange() ? m_pd.nToPage : -1; }
  BOOL PrintRange() const { return (m_pd.Flags & PD_PAGENUMS) != 0; }
  BOOL PrintSelection() const { return (m_pd.Flags & PD_SELECTION) != 0; }
  BOOL PrintCollate() const { return (m_pd.Flags & PD_COLLATE) != 0; }
  CString GetDeviceName() const { return nameAt(&DEVNAMES::wDeviceOffset); }
  CString GetDriverName() const { return nameAt(&DEVNAMES::wDriverOffset); }
  CString GetPortName() const { return nameAt(&DEVNAMES::wOutputOffset); }
  DEVMODE* GetDevMode() const;
  HDC CreatePrinterDC();

  PRINTDLG m_pd;

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;

 private:
  CString nameAt(WORD DEVNAMES::*offset) const;
  void Take(const platform::Printer& printer);
  platform::DialogTemplate layout_;
};
