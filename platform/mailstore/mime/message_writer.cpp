#include "platform/mailstore/mime/message_writer.h"

#include <fcntl.h>
#include <gio/gio.h>
#include <gmime/gmime.h>

#include <algorithm>
#include <cstring>
#include <map>
#include <memory>

#include "platform/internet/host_names.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/paths.h"
#include "platform/kernel/system.h"
#include "platform/kernel/unicode.h"
#include "platform/mailstore/mime/html_sources.h"
#include "platform/mailstore/mime/mime_text.h"
#include "platform/mailstore/mime/text_encoding.h"
#include "platform/mailstore/smtp.h"
#include "platform/mailstore/temporary_file.h"

namespace platform::mail {
namespace {

template <class Object>
using Owned = std::unique_ptr<Object, void (*)(void*)>;

template <class Object>
Owned<Object> own(Object* object) {
  return Owned<Object>(object, [](void* owned) { g_object_unref(owned); });
}

constexpr char charset[] = "utf-8";

struct WritingFailure {
  int result;
};

// A header's value is one line, whatever was put into it.
std::string lineOf(const char* text) {
  std::string line = cleanUtf8(text ? text : "");
  std::ranges::replace_if(
      line, [](unsigned char byte) { return byte < ' ' || byte == 0x7F; }, ' ');
  return line;
}

std::string domainOf(const MAILSTORE_ADDRESS* sender) {
  const std::string address = lineOf(sender ? sender->address : nullptr);
  const std::size_t at = address.rfind('@');
  return at == std::string::npos || at + 1 == address.size() ? "localhost" : address.substr(at + 1);
}

// Writers of text here leave "\r\n", "\n" and "\r\r\n" behind.
std::string withPlainLineEnds(std::string_view text) {
  std::string result;
  result.reserve(text.size());
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '\r') {
      result += text[i];
      continue;
    }
    while (i + 1 < text.size() && text[i + 1] == '\r') ++i;
    if (i + 1 == text.size() || text[i + 1] != '\n') result += '\n';
  }
  return result;
}

// As texts have them on their way; the library sees to it where it doesn't encode them.
std::string withNetworkLineEnds(std::string_view text) {
  std::string result;
  for (const char character : text) {
    if (character == '\n') result += '\r';
    result += character;
  }
  return result;
}

Owned<GMimeObject> textPart(const char* subtype, std::string_view text) {
  std::string content = withPlainLineEnds(text);
  auto part = own(GMIME_OBJECT(g_mime_part_new_with_type("text", subtype)));
  // With an Escape in it, which a stranger's text may bring along, some readers take plain ASCII
  // for Japanese.
  const bool isPlain = isAscii(content) && content.find('\x1B') == std::string::npos;
  g_mime_object_set_content_type_parameter(part.get(), "charset", isPlain ? "us-ascii" : charset);
  GMimeContentEncoding encoding = GMIME_CONTENT_ENCODING_7BIT, now = encoding;
  switch (encodingFor(content)) {
    case TextEncoding::none:
      break;
    case TextEncoding::quotedPrintable:
      encoding = now = GMIME_CONTENT_ENCODING_QUOTEDPRINTABLE;
      content = quotedPrintable(content);
      break;
    case TextEncoding::base64:
      encoding = GMIME_CONTENT_ENCODING_BASE64;
      content = withNetworkLineEnds(content);
      break;
  }
  const auto stream = own(g_mime_stream_mem_new_with_buffer(content.data(), content.size()));
  const auto wrapper = own(g_mime_data_wrapper_new_with_stream(stream.get(), now));
  g_mime_part_set_content(GMIME_PART(part.get()), wrapper.get());
  g_mime_part_set_content_encoding(GMIME_PART(part.get()), encoding);
  return part;
}

constexpr char enclosedMail[] = "message/rfc822";
constexpr char otherFile[] = "application/octet-stream";

std::string contentTypeOf(const std::string& name) {
  gchar* const kind = g_content_type_guess(name.c_str(), nullptr, 0, nullptr);
  gchar* const type = g_content_type_get_mime_type(kind);
  std::string result = type ? type : "";
  g_free(type);
  g_free(kind);
  // These would have to be taken apart.
  const bool isContainer = (result.starts_with("message/") && result != enclosedMail) ||
                           result.starts_with("multipart/");
  return result.empty() || isContainer ? otherFile : result;
}

// As a message in a message has to be, which nobody may encode.
bool isSevenBit(int file) {
  constexpr std::size_t longestLine = 998;
  std::size_t length = 0;
  bool isPlain = true;
  const bool isRead = readAll(file, [&](std::string_view block) {
    for (const char character : block) {
      length = character == '\n' ? 0 : length + 1;
      isPlain = isPlain && character > 0 && length <= longestLine;
    }
  });
  return isRead && isPlain;
}

void setFileName(GMimeObject* part, const std::string& name) {
  g_mime_part_set_filename(GMIME_PART(part), name.c_str());
  GMimeParam* const ofType = g_mime_param_list_get_parameter(
      g_mime_content_type_get_parameters(g_mime_object_get_content_type(part)), "name");
  GMimeParam* const ofDisposition = g_mime_param_list_get_parameter(
      g_mime_content_disposition_get_parameters(g_mime_object_get_content_disposition(part)),
      "filename");
  for (GMimeParam* const parameter : {ofType, ofDisposition})
    if (parameter) g_mime_param_set_charset(parameter, charset);
  // Older mail programs read this one only, and only in this form.
  if (!ofType) return;
  g_mime_param_set_value(ofType, headerWords(name).c_str());
  g_mime_param_set_encoding_method(ofType, GMIME_PARAM_ENCODING_METHOD_RFC2047);
}

Owned<GMimeObject> filePart(const char* path, const char* nameHere, const char* disposition) {
  // Other systems allow letters that no name may have here.
  const std::string name = lineOf(nameForHost(nameHere ? nameHere : "").c_str());
  const int file = ::open(hostPath(path ? path : "").c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) throw WritingFailure{SMTP_FILE_NOT_OPENED};
  const auto stream = own(g_mime_stream_fs_new(file));  // which closes the file
  std::string type = contentTypeOf(name);
  const bool isMail = type == enclosedMail && isSevenBit(file);
  if (type == enclosedMail && !isMail) type = otherFile;
  const std::size_t slash = type.find('/');
  auto part = own(GMIME_OBJECT(
      g_mime_part_new_with_type(type.substr(0, slash).c_str(), type.substr(slash + 1).c_str())));
  const auto wrapper =
      own(g_mime_data_wrapper_new_with_stream(stream.get(), GMIME_CONTENT_ENCODING_DEFAULT));
  g_mime_part_set_content(GMIME_PART(part.get()), wrapper.get());
  g_mime_part_set_content_encoding(
      GMIME_PART(part.get()), isMail ? GMIME_CONTENT_ENCODING_7BIT : GMIME_CONTENT_ENCODING_BASE64);
  g_mime_object_set_disposition(part.get(), disposition);
  setFileName(part.get(), name);
  return part;
}

Owned<GMimeObject> containerOf(const char* subtype, std::vector<Owned<GMimeObject>> parts) {
  if (parts.size() == 1) return std::move(parts[0]);
  auto container = own(GMIME_OBJECT(g_mime_multipart_new_with_subtype(subtype)));
  for (const Owned<GMimeObject>& part : parts)
    g_mime_multipart_add(GMIME_MULTIPART(container.get()), part.get());
  return container;
}

// The HTML body with its pictures, which it names by their content IDs from here on. They are those
// that came with the message: a text may be a stranger's, so no file is looked for by what it says.
class HtmlBody {
 public:
  explicit HtmlBody(const MAILSTORE_BIN& record) : domain_(domainOf(record.sender)) {
    for (const MAILSTORE_ATTACHMENT* file = record.attachments; file; file = file->next)
      if (file->htmlSource) files_[file->htmlSource] = file;
    html_ = withSources(record.html, [this](const std::string& source, std::string_view) {
      return referenceFor(source);
    });
  }

  Owned<GMimeObject> part() {
    std::vector<Owned<GMimeObject>> parts;
    parts.push_back(textPart("html", htmlFrom(html_, charset)));
    std::ranges::move(pictures_, std::back_inserter(parts));
    return containerOf("related", std::move(parts));
  }

 private:
  std::optional<std::string> referenceFor(const std::string& source) {
    if (const auto known = references_.find(source); known != references_.end())
      return known->second;
    const auto stored = files_.find(source);
    if (stored == files_.end()) return std::nullopt;
    gchar* const id = g_mime_utils_generate_message_id(domain_.c_str());
    const std::string contentId = id;
    g_free(id);
    pictures_.push_back(filePart(stored->second->file, stored->second->name, "inline"));
    g_mime_object_set_content_id(pictures_.back().get(), contentId.c_str());
    return references_[source] = "cid:" + contentId;
  }

  const std::string domain_;
  // By their sources.
  std::map<std::string, const MAILSTORE_ATTACHMENT*> files_;
  std::map<std::string, std::string> references_;  // by the sources in the text
  std::vector<Owned<GMimeObject>> pictures_;
  std::string html_;
};

Owned<GMimeObject> bodyOf(const MAILSTORE_BIN& record) {
  std::vector<Owned<GMimeObject>> forms;
  const bool hasHtml = record.html && *record.html;
  if (!hasHtml || (record.text && *record.text))
    forms.push_back(textPart("plain", cleanUtf8(record.text ? record.text : "")));
  if (hasHtml) forms.push_back(HtmlBody(record).part());
  std::vector<Owned<GMimeObject>> parts;
  parts.push_back(containerOf("alternative", std::move(forms)));
  for (const MAILSTORE_ATTACHMENT* file = record.attachments; file; file = file->next)
    if (!file->htmlSource) parts.push_back(filePart(file->file, file->name, "attachment"));
  return containerOf("mixed", std::move(parts));
}

GDateTime* dateOf(const SYSTEMTIME& time) {
  SYSTEMTIME universal = time;
  if (!universal.wYear) GetSystemTime(&universal);
  GDateTime* const utc = g_date_time_new_utc(universal.wYear, universal.wMonth, universal.wDay,
                                             universal.wHour, universal.wMinute, universal.wSecond);
  if (!utc) return nullptr;
  GDateTime* const local = g_date_time_to_local(utc);
  g_date_time_unref(utc);
  return local;
}

// All at once: the library writes the whole header anew for each change.
void addPeople(GMimeMessage* message, const MAILSTORE_ADDRESS* chain) {
  static constexpr std::pair<DWORD, GMimeAddressType> shown[] = {
      {MAILSTORE_SENDER, GMIME_ADDRESS_TYPE_FROM},
      {MAILSTORE_TO, GMIME_ADDRESS_TYPE_TO},
      {MAILSTORE_CC, GMIME_ADDRESS_TYPE_CC}};
  for (const auto& [kind, type] : shown) {
    const auto people = own(internet_address_list_new());
    for (const MAILSTORE_ADDRESS* entry = chain; entry; entry = entry->next) {
      if (entry->kind != kind) continue;
      const auto person =
          own(internet_address_mailbox_new(headerWords(lineOf(entry->name)).c_str(),
                                           mailAddressForNetwork(lineOf(entry->address)).c_str()));
      internet_address_set_charset(person.get(), charset);
      internet_address_list_add(people.get(), person.get());
    }
    if (internet_address_list_length(people.get()) > 0)
      internet_address_list_append(g_mime_message_get_addresses(message, type), people.get());
  }
}

void addHeader(GMimeMessage* message, const std::string& name, const char* value) {
  g_mime_object_set_header(GMIME_OBJECT(message), name.c_str(), lineOf(value).c_str(), charset);
}

void addHeaderLines(GMimeMessage* message, std::string_view lines) {
  while (!lines.empty()) {
    const std::size_t end = std::min(lines.find('\n'), lines.size());
    const std::string_view line = lines.substr(0, end);
    if (const std::size_t colon = line.find(':'); colon != std::string_view::npos) {
      const std::size_t begin = std::min(line.find_first_not_of(' ', colon + 1), line.size());
      const std::size_t last = line.find_last_not_of("\r\n ");
      const std::string name(line.substr(0, colon)), value(line.substr(begin, last + 1 - begin));
      // One of them may be there several times.
      g_mime_object_append_header(GMIME_OBJECT(message), name.c_str(),
                                  lineOf(value.c_str()).c_str(), nullptr);
    }
    lines.remove_prefix(std::min(end + 1, lines.size()));
  }
}

// The same whenever the same letter is written, so that a mailbox knows a second copy of it. What
// no recipient may see has no part in it.
std::string messageIdOf(const MAILSTORE_BIN& record) {
  const std::string domain = domainOf(record.sender);
  if (!record.date.wYear) {
    const std::unique_ptr<gchar, void (*)(gpointer)> id(
        g_mime_utils_generate_message_id(domain.c_str()), g_free);
    return id.get();
  }
  const std::unique_ptr<GChecksum, void (*)(GChecksum*)> digest(g_checksum_new(G_CHECKSUM_SHA256),
                                                                g_checksum_free);
  const auto add = [&](const void* bytes, std::size_t size) {
    g_checksum_update(digest.get(), static_cast<const guchar*>(bytes), static_cast<gssize>(size));
  };
  const auto addText = [&](const char* text) {
    add(text ? text : "", std::strlen(text ? text : "") + 1);
  };
  add(&record.date, sizeof record.date);
  for (const char* text : {record.subject, record.text, record.html, record.headers}) addText(text);
  for (const MAILSTORE_ADDRESS* entry = record.recipients; entry; entry = entry->next)
    if (entry->kind != MAILSTORE_BCC) addText(entry->address);
  for (const MAILSTORE_ATTACHMENT* file = record.attachments; file; file = file->next)
    addText(file->name);
  return std::string(g_checksum_get_string(digest.get())).substr(0, 32) + "@" + domain;
}

Owned<GMimeMessage> messageFrom(const MAILSTORE_BIN& record,
                                const std::vector<ExtraHeader>& headers) {
  auto message = own(g_mime_message_new(TRUE));
  addPeople(message.get(), record.sender);
  addPeople(message.get(), record.recipients);
  constexpr std::size_t name = std::string_view("Subject: ").size();
  g_mime_message_set_subject(message.get(), headerWords(lineOf(record.subject), name).c_str(),
                             charset);
  if (GDateTime* const date = dateOf(record.date)) {
    g_mime_message_set_date(message.get(), date);
    g_date_time_unref(date);
  }
  g_mime_message_set_message_id(message.get(), messageIdOf(record).c_str());
  addHeaderLines(message.get(), record.headers ? record.headers : "");
  for (const ExtraHeader& header : headers)
    addHeader(message.get(), header.name, header.value.c_str());
  g_mime_message_set_mime_part(message.get(), bodyOf(record).get());
  g_mime_object_encode(GMIME_OBJECT(message.get()), GMIME_ENCODING_CONSTRAINT_7BIT);
  return message;
}

}  // namespace

int writeMessage(const MAILSTORE_BIN& record, const std::vector<ExtraHeader>& headers, int file) {
  startMimeLibrary();
  try {
    const auto message = messageFrom(record, headers);
    const auto stream = own(g_mime_stream_fs_new(file));
    g_mime_stream_fs_set_owner(GMIME_STREAM_FS(stream.get()), FALSE);
    GMimeFormatOptions* const format = g_mime_format_options_new();
    g_mime_format_options_set_newline_format(format, GMIME_NEWLINE_FORMAT_DOS);
    const ssize_t written =
        g_mime_object_write_to_stream(GMIME_OBJECT(message.get()), format, stream.get());
    g_mime_format_options_free(format);
    return written >= 0 && g_mime_stream_flush(stream.get()) == 0 ? 0 : SMTP_FILE_NOT_WRITTEN;
  } catch (const WritingFailure& failure) {
    return failure.result;
  }
}

}  // namespace platform::mail
