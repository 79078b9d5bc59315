// Reads messages in the form of the internet (RFC 822 and MIME). Texts come out in UTF-8, whatever
// the sender wrote in; what can't be read is left out, and no message is refused for its form. All
// operations return 0, or another number when they fail.
#pragma once

#include "platform/kernel/types.h"

inline constexpr int PARSE822_FAILED = 1;
inline constexpr int PARSE822_NO_HTML = 0xFF;

// What a part is. Containers are no parts of their own, an enclosed message is one part.
inline constexpr DWORD PARSE822_TEXT = 0x01;
inline constexpr DWORD PARSE822_ATTACHMENT = 0x02;  // not shown with the body
inline constexpr DWORD PARSE822_ENCLOSED_MESSAGE = 0x08;
inline constexpr DWORD PARSE822_HTML = 0x10;       // the body, or a piece of it
inline constexpr DWORD PARSE822_NOT_PLAIN = 0x20;  // text that is there in plain text, too
inline constexpr DWORD PARSE822_EMBEDDED = 0x80;   // a picture or the like that the HTML body shows

// In these records an absent text is null.
struct PARSE822_ADDRESS {
  const char* name;
  const char* address;
  PARSE822_ADDRESS* next;
};

struct PARSE822_PART {
  DWORD size;   // decoded, exactly
  DWORD flags;  // PARSE822_…
  const char* type;
  const char* subtype;
  const char* disposition;
  const char* fileName;
  const char* secondName;  // as the content type has it
  const char* contentId;   // without the angle brackets
  PARSE822_PART* next;
};

// Lives until it is released or its parser is destroyed, and its parts with it.
struct PARSE822_MESSAGE {
  const char* headers;
  const char* body;  // only of a message without MIME parts
  const char* subject;
  const char* messageId;   // with the angle brackets
  const char* references;  // the IDs of those that it answers, the oldest first, and its own
  PARSE822_ADDRESS* from;
  PARSE822_ADDRESS* replyTo;
  SYSTEMTIME date;  // as written, in the sender's own time; without a year: none
  int zone;         // ±hhmm
  PARSE822_PART* parts;
  bool encrypted;  // or a part of it
};

// An HTML body with its pictures in a folder of its own, directly below the temporary folder. The
// caller deletes the folder.
struct PARSE822_BODY {
  const char* file;
};

class MailParser;

MailParser* Parse822_Create();
void Parse822_Destroy(MailParser* parser);

// `headersOnly`: of a file that ends with the header or whose rest doesn't matter.
int Parse822_ParseMessage(MailParser* parser, const char* file, PARSE822_MESSAGE** message,
                          bool headersOnly = false);

// PARSE822_NO_HTML: the message has no HTML body.
int Parse822_GetBody(MailParser* parser, PARSE822_MESSAGE* message, PARSE822_BODY** body);

// `buffer` holds the part's size and a closing zero.
int Parse822_Decode(const PARSE822_PART* part, char* buffer);
// The part decoded, and as it came. Both replace a file that is there.
int Parse822_SaveDecodedPart(const PARSE822_PART* part, const char* file);
int Parse822_SavePart(const PARSE822_PART* part, const char* file);
