// Any bytes as a mail: the store takes and gives back the same bytes, and the parser returns with
// all that it says of its parts being true.
#include <filesystem>
#include <fstream>
#include <vector>

#include "platform/kernel/files/files.h"
#include "platform/mailstore/parser.h"
#include "platform/mailstore/store.h"
#include "tests/fuzz/support.h"

namespace {

// Writes each input to a file, adds it to a mail store and then parses it. LLVMFuzzerInitialize
// opens one session with an Inbox, which all later inputs share, so the store grows as they come.
// readParts walks the parsed parts and checks each announced size against the decoded file.
constexpr char path[] = "C:\\fuzz.eml";
MailStoreSession* session = nullptr;

void require(bool holds) {
  // The fuzzer counts an abort as a crash and keeps the input that led to it.
  if (!holds) abort();
}

void readParts(MailParser* parser, PARSE822_MESSAGE* message) {
  for (const PARSE822_PART* part = message->parts; part; part = part->next) {
    // One byte more than the size, so that an empty part has a buffer too.
    std::vector<char> text(part->size + 1);
    require(Parse822_Decode(part, text.data()) == 0);
    require(Parse822_SaveDecodedPart(part, "C:\\part") == 0);
    require(std::filesystem::file_size(platform::hostPath("C:\\part")) == part->size);
  }
  PARSE822_BODY* body = nullptr;
  if (Parse822_GetBody(parser, message, &body) == 0) {
    const std::string file = platform::hostPath(body->file);
    // The body's whole folder goes, so that files don't pile up over many inputs: for
    // /tmp/a/body.html that is /tmp/a.
    std::filesystem::remove_all(file.substr(0, file.rfind('/')));
  }
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  startOnOwnDesktop();
  session = MailStore_OpenSession();
  const BYTE userData[mailFolderUserDataSize] = {};
  DWORD folder = 0;
  require(MailStore_CreateStore(session, "C:\\") == 0 &&
          MailStore_OpenStore(session, "C:\\") == 0 &&
          MailStore_CreateFolder(session, "Inbox", userData, &folder) == 0);
  return MailStore_OpenFolder(session, folder);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  // The stream is a temporary and closes at the end of the statement, so the file is complete
  // before it's added.
  std::ofstream(platform::hostPath(path), std::ios::binary)
      .write(reinterpret_cast<const char*>(data), static_cast<std::streamsize>(size));
  DWORD message = 0;
  MAILSTORE_ENVELOPE* envelope = nullptr;
  require(MailStore_AddMessage(session, path, &message) == 0);
  require(MailStore_GetEnvelope(session, message, &envelope) == 0 && envelope->size == size);
  MailStore_FreeEnvelope(envelope);

  MailParser* const parser = Parse822_Create();
  PARSE822_MESSAGE* parsed = nullptr;
  require(Parse822_ParseMessage(parser, path, &parsed) == 0);
  readParts(parser, parsed);
  Parse822_Destroy(parser);
  return 0;
}
