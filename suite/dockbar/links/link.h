// What one button of the toolbar stands for.
#pragma once

#include <memory>

#include "platform/windows/framework/framework.h"

inline constexpr char toolBarCaption[] = "Quorvanta Toolbar";

// A program or document, a web address, an e-mail address, or a folder of further links. Texts have
// no blanks in front.
class CABarLink : public CObject {
 public:
  enum Kind { kindFolder = 0, kindFile = 1, kindUrl = 2, kindAddress = 3 };

  CABarLink() = default;
  ~CABarLink() override;
  CABarLink(const CABarLink&) = delete;
  CABarLink& operator=(const CABarLink&) = delete;

  // Null for a number that is no kind.
  static std::unique_ptr<CABarLink> Make(int kind);
  // From the stored text "kind,name,command,icon file,icon index"; null when it isn't complete.
  static std::unique_ptr<CABarLink> FromRecord(const CString& record);
  // The link that a dropped file or shortcut makes; null when it can't be read.
  static std::unique_ptr<CABarLink> FromFile(const CString& path);
  std::unique_ptr<CABarLink> Copy() const;

  virtual int GetKindCode() const = 0;
  virtual UINT GetKindTextId() const = 0;
  // What the link does when its button is clicked. FALSE when the user was told why it can't.
  virtual BOOL Open(CWnd* owner) = 0;
  bool IsFolder() const { return GetKindCode() == kindFolder; }

  void Set(const char* name, const char* command, const char* iconFile, int iconIndex);
  // False: nothing to open, and the link is unchanged. Without an icon it shows that of its
  // program.
  bool SetFields(const CString& name, const CString& command, CString iconFile, int iconIndex);
  void SetDefaultIcon();  // the kind's own
  CString GetRecord() const;
  bool Differs(const CABarLink& other) const;

  const CString& GetName() const { return m_strName; }
  const CString& GetCommand() const { return m_strCommand; }
  const CString& GetIconFile() const { return m_strIconFile; }
  int GetIconIndex() const { return m_nIconIndex; }
  HICON GetIcon(BOOL large) const;

 protected:
  virtual UINT GetDefaultIconId() const = 0;
  virtual CString GetProgram() const { return {}; }  // whose icon it may show

 private:
  // Loaded when it is first seen: an update may bring thousands of links.
  struct Icon {
    HICON handle;
    bool isCurrent = false;
  };
  void LoadIcon(Icon& icon, UINT size) const;

  CString m_strCommand;
  CString m_strName;
  CString m_strIconFile;
  int m_nIconIndex = 0;  // negative: a resource's number
  mutable Icon m_smallIcon, m_largeIcon;
};

class CABarLinkFile : public CABarLink {
 public:
  int GetKindCode() const override { return kindFile; }
  UINT GetKindTextId() const override;
  BOOL Open(CWnd* owner) override;

 protected:
  UINT GetDefaultIconId() const override;
  CString GetProgram() const override;
};

class CABarLinkUrl : public CABarLink {
 public:
  int GetKindCode() const override { return kindUrl; }
  UINT GetKindTextId() const override;
  BOOL Open(CWnd* owner) override;

 protected:
  UINT GetDefaultIconId() const override;
};

class CABarLinkAddress : public CABarLink {
 public:
  int GetKindCode() const override { return kindAddress; }
  UINT GetKindTextId() const override;
  BOOL Open(CWnd* owner) override;

 protected:
  UINT GetDefaultIconId() const override;
};
