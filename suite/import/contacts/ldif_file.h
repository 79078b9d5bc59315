// Address books in the form that every program can export: LDIF.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "platform/classlib/classlib.h"

// Values by the names of their attributes in lower case.
using LdifAttributes = std::map<CString, CString>;

// Who has several addresses is several persons, which share all else.
class LdifPerson {
 public:
  LdifPerson(std::shared_ptr<const LdifAttributes> shared, const CString& address)
      : m_shared(std::move(shared)), m_strAddress(address) {}
  CString operator[](const char* name) const;
  LdifAttributes GetAll() const;

 private:
  std::shared_ptr<const LdifAttributes> m_shared;
  CString m_strAddress;
};

// Who has no address isn't among them, and all have a name.
// Throws a CFileException when the file can't be read.
std::vector<LdifPerson> readLdifFile(const CString& path);
