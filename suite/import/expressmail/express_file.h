#pragma once

#include <optional>
#include <vector>

#include "platform/classlib/classlib.h"

// What a store file says of one message or folder: numbers and texts, each under an attribute.
class CExpressRecord {
 public:
  CExpressRecord(BYTE attributeCount, std::vector<BYTE> body)
      : m_nAttributes(attributeCount), m_body(std::move(body)) {}

  // As it stands: a number, or the place of the value in the data.
  std::optional<DWORD> Find(BYTE attribute) const;
  // Small numbers stand in place of their place, under a number of their own.
  std::optional<DWORD> GetNumber(BYTE attribute) const;
  CString GetTextAt(DWORD place) const;  // ends with the record at the latest
  CString GetText(BYTE attribute) const;

 private:
  std::optional<DWORD> GetNumberAt(DWORD place) const;

  std::size_t m_nAttributes;
  std::vector<BYTE> m_body;  // the attributes, then the data
};

// A file of Outlook Express's mail store: a tree of records and the blocks of text that they name.
// Whatever the file claims, nothing is read twice or beyond its end.
class CExpressFile {
 public:
  // False: it can't be read or isn't such a file.
  bool Open(const CString& path);
  bool HoldsMessages();

  std::vector<DWORD> CollectRecords();
  std::optional<CExpressRecord> ReadRecord(DWORD offset, DWORD longestBody);
  // Adds the block to the text and gives the place of the next one, 0 after the last.
  std::optional<DWORD> ReadBlock(DWORD offset, std::string& text);

 private:
  bool Read(ULONGLONG offset, void* data, DWORD size);

  CFile m_file;
  ULONGLONG m_nLength = 0;
  std::vector<bool> m_readBlocks;  // by their offset in units of four bytes
};
