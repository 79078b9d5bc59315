// Writes a message as a page: with fonts, colours, lists, links and pictures.
#pragma once

#include "platform/html/html.h"
#include "suite/postview/message/body_pictures.h"

class CHtmlBodyEditorHandler;

class CHtmlBodyEditor : public CWnd {
 public:
  static constexpr UINT id = 7011;

  CHtmlBodyEditor();
  ~CHtmlBodyEditor() override;

  // False: there is no editing component.
  bool Create(CWnd* parent);

  // `pictureFolder`: where those lie that the body names without a folder.
  bool SetBody(const CString& html, const CString& pictureFolder);
  // False: the page can't be asked, and what the person wrote isn't known.
  bool GetBody(CString& html);
  const CString& GetPictureFolder() { return m_pictures.GetFolder(); }
  DWORD GetPicturesSizeInKB();
  DWORD GetPicturesSizeInKB(const CString& body) const { return m_pictures.GetSizeInKB(body); }
  CString GetText();
  bool IsEmpty() { return GetText().Trim().IsEmpty(); }

  bool IsChanged() const;
  void SetChanged(BOOL changed);

  void Run(DHTMLEDITCMDID command, const CComVariant& value = CComVariant());
  CComVariant Ask(DHTMLEDITCMDID command) const;  // one of DECMD_GET…
  DWORD GetStatus(DHTMLEDITCMDID command) const;  // DECMDF_…
  BOOL CanRun(DHTMLEDITCMDID command) const {
    return (GetStatus(command) & DECMDF_ENABLED) == DECMDF_ENABLED;
  }
  void TakeWebPictures();                   // see CMailWriteView
  bool InsertPicture(const CString& path);  // False: it can't be read
  void InsertHTML(const CString& html);     // in place of the selection

  bool HasFocus() const;
  CComPtr<IHTMLDocument2> GetPage() const;  // null while there is none
  CComPtr<IHTMLTxtRange> GetSelection() const;
  void SetCaretBehind(LONG letters);
  CString GetHTMLBeforeCaret() const;

 private:
  CComPtr<IHTMLTxtRange> GetWholeText() const;

  CComQIPtr<IDHTMLEdit> m_pEditor;
  CComPtr<CHtmlBodyEditorHandler> m_pHandler;
  CBodyPictures m_pictures;
};
