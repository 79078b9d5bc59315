#pragma once

struct TAddress;

// Asks whether somebody belongs into the address book, and puts him there. Without a name he gets
// that of his mailbox.
void OfferToAddressBook(const TAddress& person);
