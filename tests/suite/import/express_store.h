// Writes store files as Outlook Express does.
#pragma once

#include <cstring>
#include <string>
#include <vector>

#include "suite/basekit/basekit.h"

// Builds a store file in one string, in which a position in the string is also the position in the
// file. Messages, folders and stores are appended as records whose places are remembered, and
// finish() appends the index of those places and enters it in the header. Whatever points to
// something is written after it, so blocks and index nodes go from last to first. finish() may be
// called again: it appends a new index and points the header to that.
class ExpressStoreWriter {
 public:
  ExpressStoreWriter() : m_bytes(9500, '\0') {
    // Both replacements are as long as what they replace, so the header keeps its 9500 bytes.
    m_bytes.replace(0, 12, "\xCF\xAD\x12\xFE\xC5\xFD\x74\x6F\x66\xE3\xD1\x11");
    m_bytes.replace(9409, 10, "LocalStore");
  }
  void addMessage(const std::string& text, bool wasRead = false) {
    constexpr std::size_t blockSize = 0x200;
    DWORD next = 0;
    for (std::size_t left = text.size(); left > 0;) {  // from the last block to the first
      // Only the last block may be short: 1300 bytes are put as 276, 512 and 512. An empty text
      // gets no block, and next stays 0.
      const std::size_t size = (left - 1) % blockSize + 1;
      left -= size;
      next = put({0, 0, static_cast<DWORD>(size), next}, text.substr(left, size));
    }
    addRecord({{0x81, wasRead ? 0x80u : 0u}, {0x04, 0}},
              std::string(reinterpret_cast<const char*>(&next), sizeof next));
  }
  void addFolder(DWORD id, DWORD parent, const std::string& name, const std::string& file) {
    // 0x03 holds where the file name starts in the data, behind the name and its zero: 6 for
    // "Inbox".
    addRecord({{0x80, id}, {0x81, parent}, {0x03, static_cast<DWORD>(name.size()) + 1}},
              name + '\0' + file + '\0');
  }
  void addStore(DWORD id, const std::string& name) {
    addRecord({{0x80, id}, {0x05, 0}}, name + '\0');
  }
  // Nodes of up to 50 entries in a chain, each entry with nothing below it.
  std::string finish() {
    constexpr std::size_t longest = 50;
    DWORD next = 0;
    for (std::size_t end = m_records.size(); end > 0;) {
      // With 60 records, the node for 50 to 59 is written first, then the one for 0 to 49, which
      // points to it.
      const std::size_t begin = (end - 1) / longest * longest;
      std::string entries;
      for (std::size_t i = begin; i < end; ++i) {
        const DWORD entry[] = {m_records[i], 0, 0};
        entries.append(reinterpret_cast<const char*>(entry), sizeof entry);
      }
      next = put({0, 0, next, 0, static_cast<DWORD>(end - begin) << 8, 0}, entries);
      end = begin;
    }
    // Without records this stays 0, which makes an empty store.
    std::memcpy(m_bytes.data() + 0xE4, &next, sizeof next);
    return m_bytes;
  }

 private:
  // The first number becomes the place.
  DWORD put(std::vector<DWORD> header, const std::string& content) {
    // Starts at a multiple of 4, filling up with zeros.
    m_bytes.resize((m_bytes.size() + 3) / 4 * 4);
    const auto place = header[0] = static_cast<DWORD>(m_bytes.size());
    m_bytes.append(reinterpret_cast<const char*>(header.data()), header.size() * sizeof(DWORD));
    m_bytes += content;
    return place;
  }
  void addRecord(const std::vector<std::pair<BYTE, DWORD>>& attributes, const std::string& data) {
    std::string body;
    for (const auto& [id, value] : attributes) {
      // The id takes the low byte, which leaves 24 bits for the value.
      const DWORD entry = id | value << 8;
      body.append(reinterpret_cast<const char*>(&entry), sizeof entry);
    }
    body += data;
    m_records.push_back(put(
        {0, static_cast<DWORD>(body.size()), static_cast<DWORD>(attributes.size()) << 16}, body));
  }

  std::string m_bytes;
  std::vector<DWORD> m_records;
};
