/*
 * Finds the address that a typed name stands for. ResolveName tries the text as an address first,
 * then compares it with the address book, and asks only when there isn't exactly one person of
 * that name. The two prefix searches ask nothing. All of them walk the book by ascending ID
 * through forEachPerson.
 */
#include "suite/postview/address/name_resolution.h"

#include <algorithm>

#include "platform/kernel/letters.h"
#include "suite/postcore/persons/typed_address.h"
#include "suite/postcore/text/text_conversion.h"
#include "suite/postview/address/person_list_editor_dialog.h"
#include "suite/postview/address/resolution_dialogs.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/widgets/app_message_box.h"

namespace {

// Completion runs while the person types and looks no farther than this ID: somebody with ID 1001
// isn't suggested, though ResolveName doesn't have this limit.
constexpr unsigned int lastCompletedID = 1000;

// With each person up to that ID, until the function answers FALSE.
template <class Function>
void forEachPerson(unsigned int lastID, const Function& function) {
  CPersonList& book = GetAddressBook();
  const unsigned int last = std::min(lastID, book.GetMaxPersonID());
  for (unsigned int id = 0; id <= last; ++id) {
    CPerson person;
    // IDs may have gaps; one without a person is passed over and doesn't end the walk.
    if (book.GetPerson(id, person) && !function(person)) return;
  }
}

bool beginsWith(const CPerson& person, const CString& text) {
  const std::string_view name = person.GetDisplayName();
  // substr stops at the end of a short name, which then can't equal the longer text. An empty text
  // fits every name, so callers should rule it out, as AutoComplete does.
  return platform::equalIgnoringCase(name.substr(0, text.view().size()), text.view());
}

// One of the typed words is the beginning of a word of the name, or the other way round.
bool isSimilar(const CStringList& typedWords, const CString& name) {
  CStringList words;
  SplitList(name, " ", words);
  for (POSITION i = typedWords.GetHeadPosition(); i;) {
    const std::string_view typed = typedWords.GetNext(i).view();
    for (POSITION j = words.GetHeadPosition(); j;) {
      const std::string_view word = words.GetNext(j).view();
      // Only the common length is compared: "Jo" fits "Johnson", and "Johnson" fits "John". An
      // empty word would fit everything and is left out.
      const std::size_t shorter = std::min(typed.size(), word.size());
      if (shorter > 0 &&
          platform::equalIgnoringCase(typed.substr(0, shorter), word.substr(0, shorter)))
        return true;
    }
  }
  return false;
}

TAddress addressOf(const CPerson& person) { return {person.GetDisplayName(), person.GetAddress()}; }

bool askWhichOne(const CString& typedName, const std::vector<CPerson>& persons, TAddress& result) {
  CMultipleMatchesFoundDlg dialog(typedName, nullptr);
  for (const CPerson& person : persons) dialog.AddMatch(person.GetAddress(), person.GetPersonID());
  CPerson chosen;
  if (dialog.DoModal() != IDOK || !GetAddressBook().GetPerson(dialog.GetSelectedPersonID(), chosen))
    return false;
  // The matches share one name, so the dialog lists addresses and gives back an ID. The name stays
  // as it was typed, not as the book spells it.
  result = {typedName, chosen.GetAddress()};
  return true;
}

bool askAboutSimilar(const CString& typedName, const std::vector<CPerson>& persons,
                     TAddress& result) {
  CSuggestionsDlg dialog(typedName, GetAddressBook(), nullptr);
  for (const CPerson& person : persons)
    dialog.AddSuggestion(person.GetDisplayName(), person.GetAddress());
  if (dialog.DoModal() != IDOK) return false;
  dialog.GetSelectedAddress(result.m_strDisplayName, result.m_strAddress);
  return true;
}

bool askForNewEntry(const CString& typedName, TAddress& result) {
  CString question;
  question.Format(CString(MAKEINTRESOURCE(IDS_NAME_NOT_FOUND)), typedName.GetString());
  if (AppMessageBox(nullptr, question, MB_YESNO | MB_ICONEXCLAMATION) != IDYES) return false;
  return askForPerson(
      IDS_ADD_ADDRESS, CPerson(0, typedName, ""),
      [&result](const CPerson& person) {
        unsigned int id = 0;
        // Filled in before the book has accepted the person, so the result counts only when the
        // function returns true.
        result = addressOf(person);
        return GetAddressBook().AddPerson(person.GetDisplayName(), person.GetAddress(), id);
      },
      nullptr);
}

}  // namespace

bool ResolveName(const CString& typedName, TAddress& result) {
  if (ParseTypedAddress(typedName, result)) return true;
  if (typedName.Find('@') >= 0) {  // no name in the address book has one
    CString text;
    text.Format(CString(MAKEINTRESOURCE(IDS_ADDRESS_NOT_UNDERSTOOD)), typedName.GetString());
    AppMessageBox(nullptr, text, MB_OK | MB_ICONEXCLAMATION);
    return false;
  }
  std::vector<CPerson> exact, similar;
  CStringList typedWords;
  SplitList(typedName, " ", typedWords);
  forEachPerson(CPerson::noPerson, [&](const CPerson& person) {
    if (typedName.CompareNoCase(person.GetDisplayName()) == 0)
      exact.push_back(person);
    else if (exact.empty() && isSimilar(typedWords, person.GetDisplayName()))
      similar.push_back(person);
    return true;
  });
  if (exact.size() == 1) {
    result = addressOf(exact.front());
    return true;
  }
  if (!exact.empty()) return askWhichOne(typedName, exact, result);
  return similar.empty() ? askForNewEntry(typedName, result)
                         : askAboutSimilar(typedName, similar, result);
}

bool FindUniquePrefixMatch(const CString& text, CString& name, CString& address) {
  int matches = 0;
  forEachPerson(CPerson::noPerson, [&](const CPerson& person) {
    // The first match is written at once and the second ends the walk. After FALSE, name and
    // address may therefore hold a person who isn't the only match.
    if (beginsWith(person, text) && ++matches == 1) {
      name = person.GetDisplayName();
      address = person.GetAddress();
    }
    return matches < 2;
  });
  return matches == 1;
}

bool FindFirstPrefixMatch(const CString& text, CString& name, CString& address) {
  BOOL found = FALSE;
  forEachPerson(lastCompletedID, [&](const CPerson& person) {
    if (!beginsWith(person, text)) return true;
    name = person.GetDisplayName();
    address = person.GetAddress();
    found = TRUE;
    // The lowest ID wins, not the closest name. Without a match, name and address stay untouched.
    return false;
  });
  return found;
}
