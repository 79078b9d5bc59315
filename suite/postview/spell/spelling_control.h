// The checker's control, whose members have numbers; see platform/spelling/spelling.h.
#pragma once

#include "platform/spelling/spelling.h"
#include "platform/windows/framework/framework.h"

// Turns the spelling control's numbered members into ordinary calls for the dialog. Values go
// through SetProperty and GetProperty, commands through Run. A check sets the word lists, options
// and text, then calls Start; after each reported word the dialog gives a command such as Change
// or Ignore and then Resume. The control's events don't pass through here but go to the parent's
// event map.
class CWSpell : public CWnd {
 public:
  using CWnd::Create;
  bool Create(CWnd* parent, UINT id) {
    // The control gets an empty rectangle, so it takes no room in the dialog and works only
    // through calls and events.
    return CreateControl(CLSID_Spelling, "", 0, CRect(0, 0, 0, 0), parent, id);
  }

  void SetText(const CString& text) { SetProperty(SPELL_TEXT, text.GetString()); }
  void SetWordLists(const CString& files) { SetProperty(SPELL_WORD_LISTS, files.GetString()); }
  void SetOption(SpellingMember option) { SetProperty(option, true); }

  CString GetWord() const { return GetString(SPELL_WORD); }
  CString GetReplacement() const { return GetString(SPELL_REPLACEMENT); }
  void SetReplacement(const CString& word) { SetProperty(SPELL_REPLACEMENT, word.GetString()); }
  LONG GetPosition() const { return GetNumber(SPELL_POSITION); }

  short Start() { return Run(SPELL_START); }  // 0, or there is no dictionary
  void Resume() { Run(SPELL_RESUME); }
  void Change() { Run(SPELL_CHANGE); }
  void ChangeAll() { Run(SPELL_CHANGE_ALL); }
  void Delete() { Run(SPELL_DELETE); }
  void Ignore() { Run(SPELL_IGNORE); }
  void IgnoreAll() { Run(SPELL_IGNORE_ALL); }
  void Undo() { Run(SPELL_UNDO); }
  bool CanUndo() const { return GetNumber(SPELL_CAN_UNDO) != 0; }
  // False: it is known for this time only.
  [[nodiscard]] bool AddWord(const CString& file, const CString& word) {
    return Run(SPELL_ADD_WORD, file.GetString(), word.GetString(), short{'i'}, "") == 0;
  }

  void Suggest() { Run(SPELL_SUGGEST); }
  int GetSuggestionCount() const { return GetNumber(SPELL_SUGGESTION_COUNT); }
  // This property takes an index, which GetProperty can't pass, so it is read with InvokeHelper.
  // The dialog counts from 0 up to GetSuggestionCount() - 1.
  CString GetSuggestion(int index) {
    CString word;
    InvokeHelper(SPELL_SUGGESTION, DISPATCH_PROPERTYGET, VT_BSTR, &word, index);
    return word;
  }

  CString GetUndoneText() const { return GetString(SPELL_UNDONE_TEXT); }
  LONG GetUndonePosition() const { return GetNumber(SPELL_UNDONE_POSITION); }
  CString GetRestoredText() const { return GetString(SPELL_RESTORED_TEXT); }

 private:
  // Reads each result as a short, which only Start and AddWord use.
  template <class... Values>
  short Run(DISPID method, const Values&... values) {
    short result = 0;
    InvokeHelper(method, DISPATCH_METHOD, VT_I2, &result, values...);
    return result;
  }
  CString GetString(DISPID member) const {
    CString text;
    GetProperty(member, VT_BSTR, &text);
    return text;
  }
  // The VT type must fit the variable that receives the value: VT_I4 fills a LONG, as VT_BSTR
  // fills a CString above.
  LONG GetNumber(DISPID member) const {
    LONG number = 0;
    GetProperty(member, VT_I4, &number);
    return number;
  }
};
