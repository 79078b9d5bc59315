#include "suite/import/contacts/ldif_file.h"

#include "suite/basekit/basekit.h"
#include "suite/cipherkit/cipherkit.h"
#include "suite/import/shared/foreign_text.h"

namespace {

// Today's programs have other names for some attributes than older ones.
CString attributeName(CString name) {
  static const std::map<CString, LPCSTR> names = {{"l", "locality"},
                                                  {"street", "streetaddress"},
                                                  {"mozillahomestreet", "streetaddress"},
                                                  {"c", "countryname"},
                                                  {"mobile", "cellphone"},
                                                  {"pager", "pagerphone"},
                                                  {"mozillanickname", "xmozillanickname"},
                                                  {"mozillasecondemail", "mail"},
                                                  {"xmozillasecondemail", "mail"}};
  const auto found = names.find(name.MakeLower());
  return found == names.end() ? name : CString(found->second);
}

// "name: text" or "name:: text in Base64".
std::pair<CString, CString> readLine(const CString& line) {
  const int colon = line.Find(':');
  if (colon < 0) return {};
  CString value = line.Mid(colon + 1);
  if (value[0] == ':') {
    const CString encoded = value.Mid(1).Trim();
    DecodeBase64(encoded, value);
  }
  return {attributeName(line.Left(colon).Trim()), fieldText(value.view())};
}

class PersonReader {
 public:
  void Add(const CString& line) {
    if (line.IsEmpty()) return EndPerson();
    const auto [name, value] = readLine(line);
    if (name == "mail" && !value.IsEmpty())
      m_addresses.push_back(value);
    else if (!name.IsEmpty() && HasRoomFor(name, value))
      m_person.emplace(name, value);
  }
  std::vector<LdifPerson> Finish() {
    EndPerson();
    return std::move(m_persons);
  }

 private:
  // Each of a person's addresses is handed out with all that is known of him.
  bool HasRoomFor(const CString& name, const CString& value) {
    constexpr std::size_t mostAttributes = 100, mostText = 50'000;
    m_text += name.view().size() + value.view().size();
    return m_person.size() < mostAttributes && m_text < mostText;
  }
  void EndPerson() {
    CString& name = m_person["cn"];
    if (name.IsEmpty()) name = (m_person["givenname"] + " " + m_person["sn"]).Trim();
    const auto shared = std::make_shared<const LdifAttributes>(std::move(m_person));
    for (const CString& address : m_addresses) m_persons.emplace_back(shared, address);
    m_addresses.clear();
    m_person.clear();
    m_text = 0;
  }

  std::vector<LdifPerson> m_persons;
  LdifAttributes m_person;
  std::size_t m_text = 0;  // its length
  std::vector<CString> m_addresses;
};

}  // namespace

CString LdifPerson::operator[](const char* name) const {
  const auto found = m_shared->find(name);
  const CString value = found == m_shared->end() ? CString() : found->second;
  const bool isAddress = CString(name) == "mail" || (value.IsEmpty() && CString(name) == "cn");
  return isAddress ? m_strAddress : value;
}

LdifAttributes LdifPerson::GetAll() const {
  LdifAttributes all = *m_shared;
  for (const char* const name : {"cn", "mail"}) all[name] = (*this)[name];
  return all;
}

// A line that begins with a blank goes on with the one before it.
std::vector<LdifPerson> readLdifFile(const CString& path) {
  PersonReader reader;
  CString content = readFileContent(path);
  content.Replace("\r\n", "\n");
  content.Replace("\n ", "");
  std::string_view rest = content.view();
  while (!rest.empty()) {
    const std::string_view line = rest.substr(0, rest.find('\n'));
    reader.Add(CString(line));
    rest.remove_prefix(std::min(rest.size(), line.size() + 1));
  }
  return reader.Finish();
}
