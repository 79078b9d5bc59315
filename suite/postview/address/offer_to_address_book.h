#pragma once

#include <vector>

struct TAddress;

// Asks who of them belongs into the address book, and puts them there. Who has no name gets that of
// his mailbox.
void offerToAddressBook(std::vector<TAddress> persons);
