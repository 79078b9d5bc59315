// Library-internal: who vouches for a channel's list. A signature is a detached CMS message, made
// with a certificate for signing code that the trusted authority issued.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/kernel/types.h"

struct x509_store_st;

namespace updates {

struct Signer {
  using Fields = std::vector<std::pair<std::string, std::string>>;
  std::string certificate;  // as PEM text
  Fields owner;
  Fields issuer;
};

enum class Dates {
  Matter,  // the certificate must be valid now
  Passed,  // it was when the list came
};
// 0, or the notice that says what is wrong.
WORD checkSignature(const std::string& list, const std::string& signature,
                    const std::string& authority, Dates dates, Signer& signer);

// Makes the authority's certificates trusted ones of the store.
void addAuthority(x509_store_st* store, const std::string& authority);

}  // namespace updates
