#include "suite/postview/address/recipient_text.h"

#include <string>

#include "suite/postcore/persons/typed_address.h"
#include "suite/postview/address/address_format.h"

namespace {

constexpr std::string_view lineEnds = "\r\n", marks = ",;:<>@()[]\"\\";

// Up to the next one, outside of quotes and angle brackets, or behind an address in these. A comma
// in front of an address belongs to the name where others stand between ";", and where only so the
// name has an address.
std::string readPiece(std::string_view text, std::size_t& place, bool hasSemicolons) {
  std::string piece;
  bool isQuoted = false, isAddress = false;
  for (; place < text.size(); ++place) {
    const char character = text[place];
    if (lineEnds.find(character) != std::string_view::npos) break;
    if (character == '\\' && isQuoted && place + 1 < text.size())
      piece += text[place++];
    else if (character == '"')
      isQuoted = !isQuoted;
    else if (!isQuoted && isAddress && character == '>')
      return piece + character;
    else if (!isQuoted && character == '<')
      isAddress = true;
    else if (!isQuoted && !isAddress &&
             (character == ';' ||
              (character == ',' && (piece.find('@') != std::string::npos ||
                                    !(hasSemicolons || isNameOfAddress(text.substr(place + 1)))))))
      break;
    piece += text[place];
  }
  return piece;
}

// What isn't understood as an address is a name.
TAddress readRecipient(const CString& piece) {
  TAddress recipient;
  return ParseTypedAddress(piece, recipient) ? recipient
                                             : TAddress{WithoutQuotes(piece), CString()};
}

}  // namespace

CString writeRecipient(const TAddress& recipient) {
  const CString &name = recipient.m_strDisplayName, &address = recipient.m_strAddress;
  if (name.IsEmpty() || address.IsEmpty()) return name.IsEmpty() ? address : name;
  if (name.FindOneOf(std::string(marks).c_str()) < 0) return name + " <" + address + ">";
  CString quoted = name;
  quoted.Replace("\\", "\\\\");
  quoted.Replace("\"", "\\\"");
  return "\"" + quoted + "\" <" + address + ">";
}

void readRecipients(const CString& text, CMailAddressList& recipients) {
  const std::string_view source = text.view();
  const bool hasSemicolons = source.find(';') != std::string_view::npos;
  for (std::size_t place = 0; place < source.size(); ++place) {
    const TAddress recipient = readRecipient(CString(readPiece(source, place, hasSemicolons)));
    if (!recipient.m_strDisplayName.IsEmpty() || !recipient.m_strAddress.IsEmpty())
      recipients.Add(recipient);
  }
}
