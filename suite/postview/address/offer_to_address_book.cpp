#include "suite/postview/address/offer_to_address_book.h"

#include "suite/postview/address/confirm_add_person_dialog.h"
#include "suite/postview/module/mail_client.h"

void OfferToAddressBook(const TAddress& person) {
  CString name = person.m_strDisplayName, address = person.m_strAddress;
  if (name.IsEmpty()) name = address.SpanExcluding("@");
  const UserResponseType answer = ConfirmAddPerson(name, address, FALSE);
  unsigned int id = 0;
  if (answer == answerYes || answer == answerYesToAll)
    GetAddressBook().AddPersonIfUnique(name, address, id);
}
