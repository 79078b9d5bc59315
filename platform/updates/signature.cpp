/*
 * Checks a list against its detached CMS signature and reports who signed it. checkSignature first
 * matches the signature to the text, then asks whether the one signer's certificate is meant for
 * code and leads up to the authority, and fills in the signer's details last. addAuthority feeds
 * the store of that check and also a TLS connection's store.
 */
#include "platform/updates/signature.h"

#include <openssl/cms.h>
#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include "platform/kernel/files/files.h"
#include "platform/updates/update_client.h"

namespace updates {
namespace {

template <class Thing, auto free>
struct Free {
  void operator()(Thing* thing) const { free(thing); }
};
using Bytes = std::unique_ptr<BIO, Free<BIO, BIO_free_all>>;
using Certificate = std::unique_ptr<X509, Free<X509, X509_free>>;
using Message = std::unique_ptr<CMS_ContentInfo, Free<CMS_ContentInfo, CMS_ContentInfo_free>>;
using Store = std::unique_ptr<X509_STORE, Free<X509_STORE, X509_STORE_free>>;
using Check = std::unique_ptr<X509_STORE_CTX, Free<X509_STORE_CTX, X509_STORE_CTX_free>>;
struct ListEnd {  // of a list that doesn't own its certificates
  void operator()(STACK_OF(X509) * list) const { sk_X509_free(list); }
};
struct FullListEnd {
  void operator()(STACK_OF(X509) * list) const { sk_X509_pop_free(list, X509_free); }
};

// The BIO reads the string's own memory without copying it, so the text must outlive the result.
Bytes bytesOf(const std::string& text) {
  return Bytes(BIO_new_mem_buf(text.data(), static_cast<int>(text.size())));
}

// Keeps the name's order and repeated fields, such as two OU entries. A value that can't be turned
// into UTF-8 is left out.
Signer::Fields fieldsOf(const X509_NAME* name) {
  Signer::Fields fields;
  for (int i = 0; i < X509_NAME_entry_count(name); ++i) {
    const X509_NAME_ENTRY* const entry = X509_NAME_get_entry(name, i);
    unsigned char* text = nullptr;
    const int size = ASN1_STRING_to_UTF8(&text, X509_NAME_ENTRY_get_data(entry));
    if (size < 0) continue;
    fields.emplace_back(OBJ_nid2sn(OBJ_obj2nid(X509_NAME_ENTRY_get_object(entry))),
                        std::string(reinterpret_cast<char*>(text), static_cast<std::size_t>(size)));
    OPENSSL_free(text);
  }
  return fields;
}

Signer signerFrom(X509* certificate) {
  const Bytes text(BIO_new(BIO_s_mem()));
  PEM_write_bio_X509(text.get(), certificate);
  char* start = nullptr;
  const auto size = static_cast<std::size_t>(BIO_get_mem_data(text.get(), &start));
  return {std::string(start, size), fieldsOf(X509_get_subject_name(certificate)),
          fieldsOf(X509_get_issuer_name(certificate))};
}

// OpenSSL reports all usages as allowed when the extension is absent, so its presence has to be
// asked as well.
bool maySignCode(X509* certificate) {
  return X509_get_extension_flags(certificate) & EXFLAG_XKUSAGE &&
         X509_get_extended_key_usage(certificate) & XKU_CODE_SIGN;
}

// Only the authority's certificates are trusted; those in `others` merely help to build the chain.
// Dates::Passed drops the time check for the whole chain, so an expired certificate still counts.
bool isIssuedBy(const std::string& authority, X509* certificate, STACK_OF(X509) * others,
                Dates dates) {
  const Store store(X509_STORE_new());
  addAuthority(store.get(), authority);
  if (dates == Dates::Passed) X509_STORE_set_flags(store.get(), X509_V_FLAG_NO_CHECK_TIME);
  const Check check(X509_STORE_CTX_new());
  return X509_STORE_CTX_init(check.get(), store.get(), certificate, others) == 1 &&
         X509_verify_cert(check.get()) == 1;
}

}  // namespace

void addAuthority(X509_STORE* store, const std::string& authority) {
  const Bytes text = bytesOf(authority);
  while (const Certificate each{PEM_read_bio_X509(text.get(), nullptr, nullptr, nullptr)})
    X509_STORE_add_cert(store, each.get());
  ERR_clear_error();  // the last one wasn't there
}

WORD checkSignature(const std::string& list, const std::string& signature,
                    const std::string& authority, Dates dates, Signer& signer) {
  if (signature.empty()) return updateSignatureMissing;
  ERR_clear_error();
  const Bytes bytes = bytesOf(signature), content = bytesOf(list);
  // Bytes that aren't a CMS message give null and count as a bad signature. CMS_BINARY leaves line
  // ends alone, so the list is checked byte for byte.
  const Message message(d2i_CMS_bio(bytes.get(), nullptr));
  // The certificate is checked below, where it can be told from a wrong signature.
  if (!message || CMS_verify(message.get(), nullptr, nullptr, content.get(), nullptr,
                             CMS_BINARY | CMS_NO_SIGNER_CERT_VERIFY) != 1)
    return updateSignatureBad;
  // The signers can be asked for only after CMS_verify has succeeded. Exactly one is accepted,
  // since Signer describes a single certificate.
  const std::unique_ptr<STACK_OF(X509), ListEnd> signers(CMS_get0_signers(message.get()));
  if (!signers || sk_X509_num(signers.get()) != 1) return updateSignatureBad;
  X509* const certificate = sk_X509_value(signers.get(), 0);
  const std::unique_ptr<STACK_OF(X509), FullListEnd> all(CMS_get1_certs(message.get()));
  if (!maySignCode(certificate) || !isIssuedBy(authority, certificate, all.get(), dates))
    return updateCertificateBad;
  // On failure this isn't reached, and the caller's signer keeps what it had.
  signer = signerFrom(certificate);
  return 0;
}

}  // namespace updates
