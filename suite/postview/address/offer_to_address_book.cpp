/*
 * Asks about the given persons in turn and stores those accepted in the address book. The round
 * ends at a cancel or at the first entry that can't be stored.
 */
#include "suite/postview/address/offer_to_address_book.h"

#include "suite/postview/address/confirm_add_person_dialog.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

// 0, or what to tell the person.
static UINT addToAddressBook(const CString& name, const CString& address) {
  unsigned int id = 0;
  // Checked first, so that an address that is too long gets a message of its own.
  if (address.GetLength() > CPerson::GetMaxAddressLength()) return IDS_PERSON_TOO_LONG;
  return GetAddressBook().AddPersonIfUnique(name, address, id) ? 0 : IDS_PERSON_NOT_STORED;
}

void offerToAddressBook(std::vector<TAddress> persons) {
  UserResponseType answer = answerYes;
  for (std::size_t i = 0; i < persons.size() && answer != answerCancel; ++i) {
    auto& [name, address] = persons[i];
    if (name.IsEmpty()) name = address.SpanExcluding("@");
    // The last argument says whether more persons follow. After yes to all nobody else is asked
    // about.
    if (answer != answerYesToAll) answer = confirmAddPerson(name, address, i + 1 < persons.size());
    if (answer != answerYes && answer != answerYesToAll) continue;
    const UINT failure = addToAddressBook(name, address);
    if (failure == 0) continue;
    AppMessageBox(AfxGetMainWnd(), failure, MB_OK | MB_ICONEXCLAMATION);
    return;
  }
}
