#include "suite/import/expressmail/express_file.h"

#include <array>
#include <cstring>
#include <set>

#include "platform/kernel/letters.h"
#include "suite/import/shared/foreign_text.h"

namespace {

constexpr std::array<BYTE, 12> messageSignature = {0xCF, 0xAD, 0x12, 0xFE, 0xC5, 0xFD,
                                                   0x74, 0x6F, 0x66, 0xE3, 0xD1, 0x11};
constexpr DWORD signatureOfAll = 4;  // how much of it the folder list has too
constexpr DWORD rootPlace = 0xE4;
constexpr DWORD kindPlace = 9409;
constexpr DWORD blockLimit = 0x4000;

struct [[gnu::packed]] IndexEntry {
  DWORD record;
  DWORD child;
  DWORD unused;
};
struct [[gnu::packed]] IndexHeader {
  DWORD offset;
  DWORD unused;
  DWORD next;
  BYTE unusedToo[5];
  BYTE count;
  BYTE rest[6];
};
static_assert(sizeof(IndexHeader) == 24);
struct [[gnu::packed]] RecordHeader {
  DWORD offset;
  DWORD bodySize;
  WORD unused;
  BYTE attributeCount;
  BYTE unusedToo;
};
struct [[gnu::packed]] BlockHeader {
  DWORD offset;
  DWORD unused;
  DWORD size;
  DWORD next;
};

struct IndexNode {
  DWORD next = 0;
  std::vector<IndexEntry> entries;
  std::size_t done = 0;
};

constexpr std::size_t attributeSize = 4;

}  // namespace

std::optional<DWORD> CExpressRecord::Find(BYTE attribute) const {
  for (std::size_t i = 0; i < m_nAttributes; ++i) {
    const BYTE* const entry = &m_body[i * attributeSize];
    if (entry[0] == attribute)
      return DWORD{entry[1]} | DWORD{entry[2]} << 8 | DWORD{entry[3]} << 16;
  }
  return {};
}

std::optional<DWORD> CExpressRecord::GetNumber(BYTE attribute) const {
  constexpr BYTE inPlace = 0x80;
  if (const auto number = Find(attribute | inPlace)) return number;
  const auto place = Find(attribute);
  return place ? GetNumberAt(*place) : std::nullopt;
}

std::optional<DWORD> CExpressRecord::GetNumberAt(DWORD place) const {
  const std::size_t begin = m_nAttributes * attributeSize + place;
  DWORD number = 0;
  if (begin + sizeof number > m_body.size()) return {};
  std::memcpy(&number, &m_body[begin], sizeof number);
  return number;
}

CString CExpressRecord::GetTextAt(DWORD place) const {
  const std::size_t begin = m_nAttributes * attributeSize + place;
  if (begin >= m_body.size()) return {};
  const std::string_view rest(reinterpret_cast<const char*>(&m_body[begin]), m_body.size() - begin);
  return CString(foreignText(std::string(rest.substr(0, rest.find('\0')))));
}

CString CExpressRecord::GetText(BYTE attribute) const {
  const std::optional<DWORD> place = Find(attribute);
  return place ? GetTextAt(*place) : CString();
}

bool CExpressFile::Open(const CString& path) {
  std::array<BYTE, signatureOfAll> signature;
  if (!m_file.Open(path, CFile::modeRead | CFile::shareDenyNone)) return false;
  m_nLength = m_file.GetLength();
  m_readBlocks.assign(static_cast<std::size_t>(m_nLength / 4 + 1), false);
  return Read(0, signature.data(), signatureOfAll) &&
         std::memcmp(signature.data(), messageSignature.data(), signatureOfAll) == 0;
}

bool CExpressFile::HoldsMessages() {
  std::array<BYTE, messageSignature.size()> signature;
  char kind[13] = "";
  return Read(0, signature.data(), signature.size()) && signature == messageSignature &&
         Read(kindPlace, kind, sizeof kind - 1) && platform::equalIgnoringCase(kind, "LocalStore");
}

bool CExpressFile::Read(ULONGLONG offset, void* data, DWORD size) {
  if (offset + size > m_nLength) return false;
  try {
    m_file.Seek(static_cast<LONGLONG>(offset), CFile::begin);
    return m_file.Read(data, size) == size;
  } catch (CFileException* failure) {
    failure->Delete();
    return false;
  }
}

// A node's entries come in order, each before the nodes below it.
std::vector<DWORD> CExpressFile::CollectRecords() {
  std::vector<DWORD> records;
  std::set<DWORD> seenNodes, seenRecords;
  std::vector<IndexNode> way;
  const auto enter = [&](DWORD offset) {
    IndexHeader header;
    if (offset == 0 || !seenNodes.insert(offset).second || !Read(offset, &header, sizeof header) ||
        header.offset != offset)
      return;
    IndexNode node{header.next, std::vector<IndexEntry>(header.count)};
    const auto size = static_cast<DWORD>(node.entries.size() * sizeof(IndexEntry));
    if (Read(ULONGLONG{offset} + sizeof header, node.entries.data(), size))
      way.push_back(std::move(node));
  };
  DWORD root = 0;
  if (Read(rootPlace, &root, sizeof root)) enter(root);
  while (!way.empty()) {
    IndexNode& node = way.back();
    if (node.done < node.entries.size()) {
      const IndexEntry entry = node.entries[node.done++];
      if (seenRecords.insert(entry.record).second) records.push_back(entry.record);
      enter(entry.child);
    } else {
      const DWORD next = node.next;
      way.pop_back();
      enter(next);
    }
  }
  return records;
}

std::optional<CExpressRecord> CExpressFile::ReadRecord(DWORD offset, DWORD longestBody) {
  RecordHeader header;
  if (!Read(offset, &header, sizeof header) || header.offset != offset ||
      header.bodySize >= longestBody || header.bodySize < header.attributeCount * attributeSize)
    return {};
  std::vector<BYTE> body(header.bodySize);
  if (!Read(ULONGLONG{offset} + sizeof header, body.data(), header.bodySize)) return {};
  return CExpressRecord(header.attributeCount, std::move(body));
}

std::optional<DWORD> CExpressFile::ReadBlock(DWORD offset, std::string& text) {
  BlockHeader header;
  if (!Read(offset, &header, sizeof header) || header.offset != offset ||
      header.size >= blockLimit || m_readBlocks[offset / 4])
    return {};
  m_readBlocks[offset / 4] = true;
  const std::size_t length = text.size();
  text.resize(length + header.size);
  if (Read(ULONGLONG{offset} + sizeof header, text.data() + length, header.size))
    return DWORD{header.next};
  text.resize(length);
  return {};
}
