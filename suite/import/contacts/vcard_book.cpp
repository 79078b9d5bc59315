// The Windows Address Book's library over the vCard files in its folder and in the person's documents,
// as every address book and telephone can export them. Who has several addresses is several entries.
#include <cstring>
#include <deque>
#include <map>

#include "platform/com/module.h"
#include "platform/mailstore/mime/mime_text.h"
#include "platform/shell/folders.h"
#include "suite/basekit/basekit.h"
#include "suite/import/contacts/windows_library.h"
#include "suite/import/shared/foreign_text.h"

namespace {

using Card = std::map<WabProperty, CString>;

// Each of his addresses is an entry of its own, but all of them share the rest.
struct Person {
  Card card;
  std::vector<CString> addresses;
};

// A "=" counts as a code when two hex digits follow it; otherwise it is copied as it stands, so a
// broken code stays visible. "=41=" gives "A=": 41 becomes one byte, and the last "=" has nothing
// behind it.
CString decodeQuotedPrintable(const CString& text) {
  std::string decoded;
  for (int i = 0; i < text.GetLength(); ++i) {
    const CString code = text.Mid(i + 1, 2);
    if (text[i] == '=' && code.GetLength() == 2 &&
        code.SpanIncluding("0123456789ABCDEFabcdef") == code) {
      decoded += static_cast<char>(std::stoi(code.GetString(), nullptr, 16));
      // The loop itself steps over the "="; this skips the two digits.
      i += 2;
    } else {
      decoded += text[i];
    }
  }
  return CString(decoded);
}

// The parts between semicolons, without the backslashes that protect characters.
std::vector<CString> partsOf(const CString& value) {
  // Starts with one part, so even an empty value has a parts[0], which CardReader::Add reads
  // without asking.
  std::vector<CString> parts(1);
  for (int i = 0; i < value.GetLength(); ++i) {
    if (value[i] == ';') {
      parts.emplace_back();
    } else if (value[i] == '\\' && i + 1 < value.GetLength()) {
      const char next = value[++i];
      // A protected line break becomes a blank. "Doe\;Co;Sales" gives "Doe;Co" and "Sales"; a lone
      // backslash at the very end is kept.
      parts.back() += next == 'n' || next == 'N' ? ' ' : next;
    } else {
      parts.back() += value[i];
    }
  }
  return parts;
}

// One line of a card: "item1.TEL;TYPE=HOME:0123".
struct Line {
  // The example above gives the name "TEL", the options ";TYPE=HOME" and the single part "0123".
  // Without a colon the name stays empty and there are no parts; CardReader::Add knows no empty
  // name and so doesn't touch them.
  explicit Line(const CString& text) {
    const int colon = text.Find(':');
    if (colon < 0) return;
    const CString before = text.Left(colon).MakeUpper();
    name = before.SpanExcluding(";");
    name = name.Mid(name.ReverseFind('.') + 1);
    // Measured on the text with its "item1." prefix, because the name has already lost it.
    options = before.Mid(before.SpanExcluding(";").GetLength());
    CString value = text.Mid(colon + 1);
    // Has to come before the character set, which describes the decoded bytes.
    if (options.Find("QUOTED-PRINTABLE") >= 0) value = decodeQuotedPrintable(value);
    constexpr char charset[] = "CHARSET=";
    if (const int named = options.Find(charset); named >= 0) {
      // sizeof counts the closing zero, hence the -1: in ";CHARSET=UTF-8;X" the word is found at
      // 1, and 1 + 9 - 1 = 9 is where "UTF-8" begins.
      const CString set = options.Mid(named + static_cast<int>(sizeof charset) - 1);
      value = CString(platform::mail::plainTextFrom(value.view(), set.SpanExcluding(";")));
    }
    parts = partsOf(fieldText(value.view()));
  }
  CString name, options;
  std::vector<CString> parts;
};

// Collects one card at a time in m_person and appends it to the caller's list at its END. What is
// left of a card without END is thrown away by the next BEGIN.
class CardReader {
 public:
  explicit CardReader(std::deque<Person>& persons) : m_persons(persons) {}

  // A line can go on in the next one, so it is handed to Add when its successor turns out to be a
  // new line. The first call passes an empty line, which Add ignores.
  void Read(const CString& path) {
    CString content = readFileContent(path);
    content.Replace("\r\n", "\n");
    std::string_view rest = content.view();
    std::string line;
    while (!rest.empty()) {
      const std::string_view next = rest.substr(0, rest.find('\n'));
      // The last line may have no line break behind it; without the limit one character too many
      // would be removed.
      rest.remove_prefix(std::min(rest.size(), next.size() + 1));
      // Asked before the test for folded lines: behind a "=" a leading blank belongs to the text
      // and must stay.
      if (BreaksOff(line)) {
        line.pop_back();
        line += next;
      } else if (next.starts_with(' ') || next.starts_with('\t')) {
        // One blank marks the folding and is dropped; further ones are part of the value.
        line += next.substr(1);
      } else {
        Add(Line(CString(line)));
        line = next;
      }
    }
    // The last line has no successor that would hand it over.
    Add(Line(CString(line)));
  }

 private:
  // Text in this code goes on behind a "=" at the end; elsewhere the "=" is part of the value.
  static bool BreaksOff(const std::string& line) {
    // The line grows with each piece that is joined to it, so just its start is searched. A colon
    // further back than this counts as none.
    constexpr std::size_t longestName = 1000;  // with its options; it is looked at for each break
    const std::string_view start = std::string_view(line).substr(0, longestName);
    return line.ends_with('=') && start.find(':') != start.npos &&
           CString(start.substr(0, start.find(':'))).MakeUpper().Find("QUOTED-PRINTABLE") >= 0;
  }
  // Sorts a line into the current card. emplace keeps what is there, so the first telephone number
  // of a kind wins over later ones.
  void Add(const Line& line) {
    static const std::map<CString, std::vector<WabProperty>> names = {
        {"FN", {WabProperty::displayName}},
        {"N", {WabProperty::surname, WabProperty::givenName}},
        {"ORG", {WabProperty::company}}};
    static constexpr WabProperty address[] = {WabProperty::street, WabProperty::locality,
                                              WabProperty::state, WabProperty::postalCode,
                                              WabProperty::country};
    // ";;1 Main St;Springfield;IL" has two empty parts in front; parts[2] is the street, parts[3]
    // the locality and parts[4] the state. A shorter address ends the loop early.
    constexpr std::size_t firstAddressPart = 2;  // behind box and supplement
    if (line.name == "BEGIN") {
      m_person = {};
    } else if (line.name == "END") {
      EndCard();
    } else if (line.name == "EMAIL") {
      m_person.addresses.push_back(line.parts[0]);
    } else if (line.name == "TEL") {
      // FAX is asked for first, so a fax at home is a fax and not a home telephone. Without either
      // word the number counts as a business one.
      const WabProperty kind = line.options.Find("FAX") >= 0    ? WabProperty::businessFax
                               : line.options.Find("HOME") >= 0 ? WabProperty::homePhone
                                                                : WabProperty::businessPhone;
      m_person.card.emplace(kind, line.parts[0]);
    } else if (line.name == "ADR") {
      for (std::size_t i = 0; i < std::size(address) && i + firstAddressPart < line.parts.size();
           ++i)
        m_person.card.emplace(address[i], line.parts[i + firstAddressPart]);
    } else if (const auto found = names.find(line.name); found != names.end()) {
      // "Doe;Jane;M" fills surname and given name; parts beyond the listed properties are ignored.
      for (std::size_t i = 0; i < found->second.size() && i < line.parts.size(); ++i)
        m_person.card.emplace(found->second[i], line.parts[i]);
    }
  }
  // A card without an EMAIL line is dropped, since AddRow makes its rows from the addresses.
  void EndCard() {
    CompleteName(m_person.card);
    if (!m_person.addresses.empty()) m_persons.push_back(std::move(m_person));
    m_person = {};
  }
  // Falls back from the full name to given name and surname, then to the company. The lookup also
  // creates the displayName entry, which AddRow needs to notice a card without a name. References
  // into a map outlive insertions, so `name` stays good.
  static void CompleteName(Card& card) {
    CString& name = card[WabProperty::displayName];
    if (name.IsEmpty())
      name = (card[WabProperty::givenName] + " " + card[WabProperty::surname]).Trim();
    if (name.IsEmpty()) name = card[WabProperty::company];
  }

  std::deque<Person>& m_persons;
  Person m_person;
};

// Empty when there is no such folder.
CString pathOf(int folder) {
  CString path;
  const BOOL isFound = SHGetSpecialFolderPath(HWND(), path.GetBuffer(MAX_PATH), folder, FALSE);
  path.ReleaseBuffer();
  return isFound ? path : CString();
}

// The rows point to the values, and these to the texts in m_persons. The constructor therefore
// finishes one layer before it starts the next, and nothing changes afterwards; the pointers hold
// as long as the table lives.
class Table : public CComObjectRoot<IWabTable> {
 public:
  explicit Table(const CString& folder) {
    ReadFolder(folder);
    // Other programs of this computer don't find the way to the book's own folder.
    ReadFolder(pathOf(CSIDL_PERSONAL));
    // Somebody with two addresses gets two rows with the same card.
    for (const Person& person : m_persons)
      for (const CString& address : person.addresses) AddRow(person.card, address);
    for (const std::vector<WabValue>& values : m_values)
      m_rows.push_back({static_cast<DWORD>(values.size()), values.data()});
  }
  HRESULT GetRowCount(DWORD* count) override {
    *count = static_cast<DWORD>(m_rows.size());
    return S_OK;
  }
  // Hands out the pointer to the whole array; `count` is merely checked against its size.
  HRESULT QueryRows(DWORD count, const WabRow** rows) override {
    *rows = m_rows.data();
    return count <= m_rows.size() ? S_OK : E_INVALIDARG;
  }

 private:
  void ReadFolder(const CString& folder) {
    CardReader reader(m_persons);
    CFileFind find;
    // An empty folder must not be searched: the pattern would then mean the root of the current
    // drive.
    for (BOOL more = !folder.IsEmpty() && find.FindFile(folder + "\\*.vcf"); more;) {
      // FindNextFile has to run before GetFilePath is valid. It returns FALSE already for the last
      // file, which is still read in this round.
      more = find.FindNextFile();
      try {
        reader.Read(find.GetFilePath());
      } catch (CFileException* failure) {  // the others can still be read
        // MFC throws a pointer, which whoever catches it must free.
        failure->Delete();
      }
    }
  }
  void AddRow(const Card& card, const CString& address) {
    std::vector<WabValue>& values = m_values.emplace_back();
    values.reserve(card.size() + 1);
    for (const auto& [property, text] : card) {
      // An empty name is replaced by the address; other empty texts are left out.
      const bool isNameless = property == WabProperty::displayName && text.IsEmpty();
      if (isNameless || !text.IsEmpty())
        values.push_back({property, isNameless ? address.GetString() : text.GetString()});
    }
    if (!address.IsEmpty()) values.push_back({WabProperty::eMailAddress, address.GetString()});
  }

  // Deques leave their elements in place when they grow at the end, so pointers to them hold.
  std::deque<Person> m_persons;
  std::deque<std::vector<WabValue>> m_values;
  std::vector<WabRow> m_rows;
};

class Container : public CComObjectRoot<IWabContainer> {
 public:
  explicit Container(const char* folder) : m_strFolder(folder) {}
  HRESULT GetContentsTable(IWabTable** table) override {
    *table = new Table(m_strFolder);
    (*table)->AddRef();
    return S_OK;
  }

 private:
  const CString m_strFolder;
};

// Its entry ID is the folder's path.
class AddressBook : public CComObjectRoot<IWabAddressBook> {
 public:
  // The size includes the closing zero, because OpenEntry reads the ID as a string. The memory
  // comes from malloc to match the free in LibraryObject::FreeBuffer.
  HRESULT GetPAB(DWORD* size, void** entryId) override {
    CString folder = pathOf(CSIDL_APPDATA);
    if (folder.IsEmpty()) return E_FAIL;
    folder += "\\Microsoft\\Address Book";
    *size = static_cast<DWORD>(folder.GetLength()) + 1;
    *entryId = std::malloc(*size);
    if (!*entryId) return E_OUTOFMEMORY;
    std::memcpy(*entryId, folder.GetString(), *size);
    return S_OK;
  }
  // The container keeps its own copy of the path, so the caller may free the ID straight away, as
  // CIEAddressBook::OpenBook does.
  HRESULT OpenEntry(DWORD, const void* entryId, IWabContainer** container) override {
    *container = new Container(static_cast<const char*>(entryId));
    (*container)->AddRef();
    return S_OK;
  }
};

class LibraryObject : public CComObjectRoot<IWabObject> {
 public:
  HRESULT FreeBuffer(void* buffer) override {
    std::free(buffer);
    return S_OK;
  }
};

}  // namespace

// Both objects come with a reference that the caller has to release.
HRESULT WABOpen(IWabAddressBook** book, IWabObject** object, void*, DWORD) {
  if (!book || !object) return E_INVALIDARG;
  *book = new AddressBook;
  (*book)->AddRef();
  *object = new LibraryObject;
  (*object)->AddRef();
  return S_OK;
}
