/*
 * Turns a mail into a flat list of parts and decoded header texts, with GMime doing the parsing.
 * The constructor parses the file, collect() walks the tree and has leafFrom() set the flags of
 * each part, and markEmbedded() then looks for attachments that the shown HTML refers to. Contents
 * stay in the file until one of the free functions asks for them. Parts point into the tree and to
 * the mutex of their ParsedMail without owning either, so they must not outlive it. Header texts
 * go from headersOf() through a decoder of the library to lineFrom().
 */
#include "platform/mailstore/mime/parsed_mail.h"

#include <fcntl.h>
#include <gmime/gmime.h>

#include <algorithm>
#include <cstring>
#include <map>
#include <set>

#include "platform/kernel/files/files.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/system.h"
#include "platform/kernel/unicode.h"
#include "platform/mailstore/mime/address_list.h"
#include "platform/mailstore/mime/header_text.h"
#include "platform/mailstore/mime/header_traps.h"
#include "platform/mailstore/mime/html_sources.h"
#include "platform/mailstore/mime/mime_text.h"
#include "platform/mailstore/mime/part_locations.h"
#include "platform/mailstore/parser.h"
#include "platform/mailstore/store.h"

namespace platform::mail {
namespace {

constexpr std::string_view lineEnd = "\r\n";  // whatever the sender's system has
// Bounds the recursion of holdsText() and collect(); parts that lie deeper are left out of the
// list.
constexpr int deepestPart = 100;
constexpr int deepestLostPart = 3;  // each level takes the memory of all below it

template <class Object>
using Owned = std::unique_ptr<Object, void (*)(void*)>;

// Takes over the reference that the caller holds and adds none. What the library merely lends,
// such as the stream of a data wrapper, must not go in here, or it is released once too often.
template <class Object>
Owned<Object> own(Object* object) {
  return Owned<Object>(object, [](void* owned) {
    if (owned) g_object_unref(owned);
  });
}

// Real mail keeps to few rules; whatever can be understood is.
GMimeParserOptions* parserOptions() {
  // Made once, even when several threads come at the same time. The library has to be started
  // before the first call to it, so this also serves as its start for the constructor of
  // ParsedMail.
  static GMimeParserOptions* const options = [] {
    startMimeLibrary();
    GMimeParserOptions* const loose = g_mime_parser_options_new();
    const char* charsets[] = {"utf-8", "windows-1252", nullptr};
    g_mime_parser_options_set_fallback_charsets(loose, charsets);
    g_mime_parser_options_set_allow_addresses_without_domain(loose, TRUE);
    return loose;
  }();
  return options;
}

// With the line ends of the internet.
GMimeFormatOptions* mailFormat() {
  // Doesn't start the library itself. Whoever has a part to write got it from a ParsedMail, whose
  // constructor has called parserOptions().
  static GMimeFormatOptions* const format = [] {
    GMimeFormatOptions* const made = g_mime_format_options_new();
    g_mime_format_options_set_newline_format(made, GMIME_NEWLINE_FORMAT_DOS);
    return made;
  }();
  return format;
}

// Header texts are one line.
std::string lineFrom(const char* utf8) {
  // Null gives an empty text. Line ends become a space first, and then the control characters that
  // are left, so "a\tb" becomes "a b".
  std::string text = utf8 ? withLineEnds(plainTextFrom(utf8, "utf-8"), " ") : std::string();
  // The byte has to be unsigned: as a signed char, the bytes of letters beyond ASCII would be
  // negative, count as less than a space and be wiped out.
  std::ranges::replace_if(
      text, [](unsigned char byte) { return byte < ' ' || byte == 0x7F; }, ' ');
  return text;
}

// All with this name, as senders meant them; `charset` is that of the message's text.
std::vector<std::string> headersOf(GMimeObject* object, const char* name, const char* charset) {
  std::vector<std::string> found;
  GMimeHeaderList* const headers = g_mime_object_get_header_list(object);
  for (int i = 0; i < g_mime_header_list_get_count(headers); ++i) {
    GMimeHeader* const header = g_mime_header_list_get_header_at(headers, i);
    // The raw value, not the library's decoded one: tidyHeader() needs the sender's own bytes to
    // apply `charset` to them.
    const char* const text = g_mime_header_get_raw_value(header);
    if (text && equalIgnoringCase(g_mime_header_get_name(header), name))
      found.push_back(tidyHeader(text, charset));
  }
  return found;
}

std::string decodedName(const std::string& name) {
  gchar* const decoded = g_mime_utils_header_decode_phrase(parserOptions(), name.c_str());
  std::string text = lineFrom(decoded);
  g_free(decoded);
  return text;
}

// Some senders write "Smith, John <john@example.org>" without the quotation marks that it needs,
// and what stands before the comma looks like a person of its own.
void joinLastName(std::vector<MailAddress>& addresses) {
  if (addresses.size() < 2) return;
  const MailAddress& last = addresses.end()[-2];
  MailAddress& person = addresses.back();
  const bool isWord = last.name.empty() && last.kind == MAILSTORE_SENDER &&
                      last.address.find('@') == std::string::npos;
  // The kinds must agree because To, Cc and Bcc go into one list: the last entry of To must not
  // melt into the first of Cc.
  if ((!isWord && !last.address.empty()) || last.kind != person.kind || person.name.empty() ||
      person.address.empty())
    return;
  // At least one of the name and the address of `last` is empty here, so the two together are the
  // word, wherever the address list put it. The name must be set before the erase, which makes
  // both references invalid.
  person.name = last.name + last.address + ", " + person.name;
  addresses.erase(addresses.end() - 2);
}

ParsedMail::Date dateFrom(GDateTime* date) {
  ParsedMail::Date result;
  if (!date) return result;
  // Beyond these years there are no dates of Windows, and no mail.
  const int year = g_date_time_get_year(date);
  // The margin at the lower end also keeps `universal` above 0, which stands for "no date",
  // whatever the time zone.
  if (year < 1602 || year > 9998) return result;
  // In the order of SYSTEMTIME's fields, where the day of the week comes before the day of the
  // month. GLib counts Monday as 1 and Sunday as 7, Windows Sunday as 0, hence the remainder.
  result.time = {static_cast<WORD>(year),
                 static_cast<WORD>(g_date_time_get_month(date)),
                 static_cast<WORD>(g_date_time_get_day_of_week(date) % 7),
                 static_cast<WORD>(g_date_time_get_day_of_month(date)),
                 static_cast<WORD>(g_date_time_get_hour(date)),
                 static_cast<WORD>(g_date_time_get_minute(date)),
                 static_cast<WORD>(g_date_time_get_second(date)),
                 0};
  // GLib gives the offset in microseconds.
  const int minutes = static_cast<int>(g_date_time_get_utc_offset(date) / 60'000'000);
  // Division and remainder both keep the sign: 330 minutes become 5 * 100 + 30 = 530, and -330
  // become -500 - 30 = -530.
  result.zone = minutes / 60 * 100 + minutes % 60;
  constexpr std::int64_t unixBegin = 11'644'473'600;  // in seconds of a FILETIME
  // A FILETIME counts steps of 100 nanoseconds, ten million to a second. The Unix time 0 thus
  // becomes 116444736000000000.
  result.universal = (g_date_time_to_unix(date) + unixBegin) * 10'000'000;
  return result;
}

bool isMultipart(GMimeObject* object) { return object && GMIME_IS_MULTIPART(object); }

// Goes down into nested multiparts, so that an HTML text inside a "related" part counts for the
// alternative that contains it.
bool holdsText(GMimeObject* object, const char* subtype, int depth = 0) {
  if (!isMultipart(object)) {
    GMimeContentType* const type = g_mime_object_get_content_type(object);
    return g_mime_content_type_is_type(type, "text", subtype);
  }
  if (depth > deepestPart) return false;
  auto* const container = GMIME_MULTIPART(object);
  for (int i = 0; i < g_mime_multipart_get_count(container); ++i)
    if (holdsText(g_mime_multipart_get_part(container, i), subtype, depth + 1)) return true;
  return false;
}

// The form of the body that is shown: the last one with HTML, else the first.
int shownAlternative(GMimeMultipart* alternatives) {
  // Senders put the richest form last, so the search begins at the end. Of plain, HTML and
  // calendar it gives 1. Index 0 needs no test, as it is the answer when nothing else fits.
  for (int i = g_mime_multipart_get_count(alternatives) - 1; i > 0; --i)
    if (holdsText(g_mime_multipart_get_part(alternatives, i), "html")) return i;
  return 0;
}

// The one that is read as plain text.
int plainAlternative(GMimeMultipart* alternatives) {
  // The first with plain text wins. Without one, the shown form serves for both purposes, so that
  // a mail with HTML alone still has a text to read.
  for (int i = 0; i < g_mime_multipart_get_count(alternatives); ++i)
    if (holdsText(g_mime_multipart_get_part(alternatives, i), "plain")) return i;
  return shownAlternative(alternatives);
}

// "text; charset=utf-8" and "text/html charset=utf-8": the library finds no type there, or no
// character set.
void mendType(GMimeObject* object) {
  // The text of the header itself is searched, since the parsed type lacks what the library
  // couldn't understand.
  const char* const header = g_mime_object_get_header(object, "Content-Type");
  if (!GMIME_IS_TEXT_PART(object) || !header) return;
  const std::string line = lowerCase(header);
  GMimeContentType* const type = g_mime_object_get_content_type(object);
  // A type that was understood as text keeps its subtype. For "text; charset=utf-8" there is no
  // "html" in the line, and it becomes text/plain.
  if (!g_mime_content_type_is_type(type, "text", "*")) {
    g_mime_content_type_set_media_type(type, "text");
    g_mime_content_type_set_media_subtype(type, line.find("html") == line.npos ? "plain" : "html");
  }
  constexpr std::string_view parameter = "charset=";
  const std::size_t place = line.find(parameter);
  // A character set that the library did find is left alone.
  if (place == line.npos || g_mime_content_type_get_parameter(type, "charset")) return;
  const std::string charset = line.substr(place + parameter.size());
  // Ends at the first separator: "charset=utf-8; format=flowed" gives "utf-8". Without a
  // separator, the rest of the line is taken.
  g_mime_content_type_set_parameter(type, "charset",
                                    charset.substr(0, charset.find_first_of("; \t\r\n")).c_str());
}

// Invitations, which calendars read, and business cards.
bool isForPrograms(GMimeContentType* type) {
  return std::ranges::any_of(
      std::initializer_list<const char*>{"calendar", "directory", "vcard", "x-vcard"},
      [=](const char* subtype) { return g_mime_content_type_is_type(type, "text", subtype); });
}

// To which of a message's two forms a part belongs.
struct Forms {
  bool isShown = true, isPlain = true;
};

MailPart leafFrom(GMimeObject* object, Forms forms) {
  // Must come first, as it may change the type on which the flags below depend.
  mendType(object);
  GMimeContentType* const type = g_mime_object_get_content_type(object);
  const char* const disposition = g_mime_object_get_disposition(object);
  const bool named = g_mime_object_get_content_disposition_parameter(object, "filename");
  MailPart part{object, 0, false};
  if (GMIME_IS_MESSAGE_PART(object)) {
    part.flags = PARSE822_ENCLOSED_MESSAGE | PARSE822_ATTACHMENT;
  } else if (!g_mime_content_type_is_type(type, "text", "*")) {
    // Text becomes an attachment when it is for programs, when its disposition comes with a file
    // name, or when the disposition is something other than "inline". So "inline" alone leaves it
    // in the body, while "inline; filename=a.txt" doesn't.
    part.flags = PARSE822_ATTACHMENT;
  } else if (isForPrograms(type) ||
             (disposition &&
              (named || (*disposition && !equalIgnoringCase(disposition, "inline"))))) {
    part.flags = PARSE822_TEXT | PARSE822_ATTACHMENT;
  } else {
    part.flags = PARSE822_TEXT;
    if (g_mime_content_type_is_type(type, "text", "html")) part.flags |= PARSE822_HTML;
    if (!forms.isPlain) part.flags |= PARSE822_NOT_PLAIN;
    // For body text only; attachments keep the false from above, which charset() and
    // markEmbedded() rely on to pass them over.
    part.isShown = forms.isShown;
  }
  return part;
}

// The boundary that the text itself seems to use: a line with dashes, and a header behind it.
std::string boundaryIn(std::string_view text) {
  // From "--abc", followed by a line that begins with "Content-Type:", it gives "abc". A line with
  // a quotation mark is passed over, because findLostParts() puts the result between such marks.
  while (!text.empty()) {
    const std::size_t end = std::min(text.find('\n'), text.size());
    std::string_view line = text.substr(0, end);
    line = line.substr(0, line.find_last_not_of(" \r") + 1);
    // Before the test below, so that `text` begins with the next line there. The last line may
    // have no line end, and removing more than there is would be undefined.
    text.remove_prefix(std::min(end + 1, text.size()));
    if (line.size() > 2 && line.starts_with("--") && line.find('"') == std::string_view::npos &&
        equalIgnoringCase(text.substr(0, 8), "Content-"))
      return std::string(line.substr(2));
  }
  return {};
}

// When the boundary that the header names never comes, all lies in front of the first part.
void findLostParts(GMimeMultipart* container) {
  // Parses the prologue once more as a part of its own, under a header with the boundary that
  // boundaryIn() found. The result is a multipart of the same subtype inside `container`, and
  // collect() goes on into it.
  const char* const prologue = g_mime_multipart_get_prologue(container);
  if (g_mime_multipart_get_count(container) > 0 || !prologue) return;
  const std::string boundary = boundaryIn(prologue);
  GMimeContentType* const type = g_mime_object_get_content_type(GMIME_OBJECT(container));
  const std::string header = "Content-Type: multipart/" +
                             std::string(g_mime_content_type_get_media_subtype(type)) +
                             "; boundary=\"" + boundary + "\"\n";
  // Without a boundary the text begins with an empty line, that is, with an empty header. The
  // prologue then becomes a single part of the default type, plain text.
  const std::string text = (boundary.empty() ? "" : header) + "\n" + prologue;
  const auto stream = own(g_mime_stream_mem_new_with_buffer(text.data(), text.size()));
  const auto parser = own(g_mime_parser_new_with_stream(stream.get()));
  const auto found = own(g_mime_parser_construct_part(parser.get(), parserOptions()));
  // The container takes a reference of its own, so the part lives on when `found` lets go.
  if (found) g_mime_multipart_add(container, found.get());
}

// Lists the leaves in the order in which they stand in the mail. Multiparts themselves don't get
// into the list.
void collect(GMimeObject* object, Forms forms, std::vector<MailPart>& parts, int depth) {
  if (!object || depth > deepestPart) return;
  if (!isMultipart(object)) {
    parts.push_back(leafFrom(object, forms));
    return;
  }
  auto* const container = GMIME_MULTIPART(object);
  // Has to happen before the alternatives are chosen and the parts counted, or the recovered ones
  // would be missed.
  if (depth < deepestLostPart) findLostParts(container);
  const bool alternatives = g_mime_content_type_is_type(g_mime_object_get_content_type(object),
                                                        "multipart", "alternative");
  const int shown = alternatives ? shownAlternative(container) : -1;
  const int plain = alternatives ? plainAlternative(container) : -1;
  for (int i = 0; i < g_mime_multipart_get_count(container); ++i) {
    // A part belongs to a form only if the multiparts around it do. With plain text beside a
    // "related" part of HTML and a picture, `shown` is 1 and `plain` is 0: the HTML is shown but
    // marked as not plain, and the plain text is the other way round.
    const Forms formsOfPart{forms.isShown && (!alternatives || i == shown),
                            forms.isPlain && (!alternatives || i == plain)};
    collect(g_mime_multipart_get_part(container, i), formsOfPart, parts, depth + 1);
  }
}

// Attachments that an HTML body refers to are shown by it.
void markEmbedded(std::vector<MailPart>& parts) {
  // Parts may share an ID; a reference to it then marks them together.
  std::multimap<std::string, std::size_t> ids;
  PartLocations locations;
  for (std::size_t i = 0; i < parts.size(); ++i) {
    // Compares the whole value, so enclosed messages and attached texts, which have further flags,
    // can't become embedded.
    if (parts[i].flags != PARSE822_ATTACHMENT) continue;
    if (g_mime_object_get_content_id(parts[i].object)) ids.emplace(contentIdOf(parts[i]), i);
    locations.add(contentLocationOf(parts[i]), i);
  }
  // Spares decoding the HTML when there is nothing that it could refer to.
  if (ids.empty() && locations.isEmpty()) return;
  std::set<std::size_t> shown;
  for (const MailPart& part : parts) {
    if (!part.isShown || !(part.flags & PARSE822_HTML)) continue;
    const std::string html = textOf(part);
    // Both searches serve to gather the references here; the text that they give back is dropped.
    withReferences(html, [&](const std::string& id) {
      const auto [begin, end] = ids.equal_range(id);
      for (auto each = begin; each != end; ++each) shown.insert(each->second);
      return std::nullopt;
    });
    if (locations.isEmpty()) continue;
    withSources(html, [&](const std::string& source, std::string_view) {
      if (const auto found = locations.find(source)) shown.insert(*found);
      return std::nullopt;
    });
  }
  // Replaces the flag instead of adding one: an embedded part no longer counts as an attachment.
  for (const std::size_t i : shown) parts[i].flags = PARSE822_EMBEDDED;
}

// The lock holds as long as the caller keeps the result. While the constructor runs, parts have no
// mutex yet, and the lock is empty. The mutex can't be taken twice by one thread, so a function
// that has its turn must not call another that waits for one.
std::unique_lock<std::mutex> waitForTurn(const MailPart& part) {
  return part.turn ? std::unique_lock(*part.turn) : std::unique_lock<std::mutex>();
}

GMimeDataWrapper* contentOf(const MailPart& part) {
  return GMIME_IS_PART(part.object) ? g_mime_part_get_content(GMIME_PART(part.object)) : nullptr;
}

// False only when the stream refuses: a part may have no content.
bool writeDecoded(const MailPart& part, GMimeStream* stream) {
  // Parts of one message read through the same file, whose position they would move under each
  // other.
  const auto turn = waitForTurn(part);
  if (GMIME_IS_MESSAGE_PART(part.object)) {
    GMimeMessage* const enclosed = g_mime_message_part_get_message(GMIME_MESSAGE_PART(part.object));
    return !enclosed ||
           g_mime_object_write_to_stream(GMIME_OBJECT(enclosed), mailFormat(), stream) >= 0;
  }
  GMimeDataWrapper* const content = contentOf(part);
  if (!content) return true;
  if (g_mime_data_wrapper_get_encoding(content) != GMIME_CONTENT_ENCODING_BASE64)
    return g_mime_data_wrapper_write_to_stream(content, stream) >= 0;
  // Some senders leave out the signs that fill up the end. Without them the library drops it.
  constexpr std::string_view filling = "==";
  // The "==" goes through the same decoder behind the content. "TWE", which lacks its last sign,
  // becomes "TWE==", and the first four signs give "Ma".
  const auto decoder = own(g_mime_stream_filter_new(stream));
  const auto filter = own(g_mime_filter_basic_new(GMIME_CONTENT_ENCODING_BASE64, FALSE));
  g_mime_stream_filter_add(GMIME_STREAM_FILTER(decoder.get()), filter.get());
  GMimeStream* const source = g_mime_data_wrapper_get_stream(content);
  // The source may stand at its end from an earlier reading. The flush comes last, since the
  // filter may still hold bytes back.
  return g_mime_stream_reset(source) == 0 &&
         g_mime_stream_write_to_stream(source, decoder.get()) >= 0 &&
         g_mime_stream_write(decoder.get(), filling.data(), filling.size()) >= 0 &&
         g_mime_stream_flush(decoder.get()) == 0;
}

std::string contentAsText(const MailPart& part) {
  GByteArray* const bytes = g_byte_array_new();
  const auto stream = own(g_mime_stream_mem_new_with_byte_array(bytes));  // which owns the bytes
  // The result is not looked at: if reading breaks off, the text is what had arrived by then.
  writeDecoded(part, stream.get());
  return std::string(reinterpret_cast<const char*>(bytes->data), bytes->len);
}

const char* charsetOf(const MailPart& part) {
  return g_mime_object_get_content_type_parameter(part.object, "charset");
}

bool isBodyText(const MailPart& part) {
  return part.flags & PARSE822_TEXT && !(part.flags & PARSE822_ATTACHMENT);
}

// Streams for files wait for the disk at their end. A mail may hold thousands of pictures.
bool writeTo(int file, const std::function<bool(GMimeStream*)>& write) {
  const auto stream = own(g_mime_stream_pipe_new(file));
  // The descriptor stays the caller's; otherwise it would be closed together with the stream.
  g_mime_stream_pipe_set_owner(GMIME_STREAM_PIPE(stream.get()), FALSE);
  return write(stream.get()) && g_mime_stream_flush(stream.get()) == 0;
}

}  // namespace

ParsedMail::ParsedMail(int file, std::int64_t begin, std::int64_t end)
    : message_(nullptr, [](void* owned) {
        if (owned) g_object_unref(owned);
      }) {
  // First of all, because this starts the library.
  GMimeParserOptions* const options = parserOptions();
  const Descriptor harmless = withoutTraps(file, begin, end);
  // When withoutTraps() gives a file of its own, that one is read from its beginning to its end,
  // and the bounds of the caller's file no longer apply.
  if (harmless) file = harmless.number(), begin = 0, end = -1;
  // The stream owns the duplicate and closes it when the last part of the tree is done with it.
  // This is why contents can be read long after the constructor.
  const auto stream =
      own(g_mime_stream_fs_new_with_bounds(::fcntl(file, F_DUPFD_CLOEXEC, 0), begin, end));
  const auto parser = own(g_mime_parser_new_with_stream(stream.get()));
  message_.reset(g_mime_parser_construct_message(parser.get(), options));
  // An empty message takes the place of one that can't be parsed, so the methods can use
  // `message_` without asking.
  if (!message_) message_.reset(g_mime_message_new(FALSE));
  collect(g_mime_message_get_mime_part(message_.get()), {}, parts_, 0);
  markEmbedded(parts_);
  const char* const mailCharset = charset();
  // Comes after markEmbedded(), which reads contents while no other thread can know the object.
  // The mutex lies on the heap, so its address stays the same when the ParsedMail is moved.
  // `mailCharset` points into a part's content type and lives as long as the message.
  for (MailPart& part : parts_) part.turn = turn_.get(), part.mailCharset = mailCharset;
}

ParsedMail::~ParsedMail() = default;

// Of the first shown text that names one; null when none does. Attachments and lesser forms don't
// count.
const char* ParsedMail::charset() const {
  for (const MailPart& part : parts_)
    if (const char* const named = charsetOf(part); named && part.isShown) return named;
  return nullptr;
}

std::string ParsedMail::subject() const {
  const auto lines = headersOf(GMIME_OBJECT(message_.get()), "Subject", charset());
  if (lines.empty()) return {};
  // Folds are undone before decoding, and lineFrom() then removes line breaks that were hidden in
  // encoded words. Of several subjects the first counts.
  gchar* const unfolded = g_mime_utils_header_unfold(lines[0].c_str());
  gchar* const decoded = g_mime_utils_header_decode_text(parserOptions(), unfolded);
  std::string result = lineFrom(decoded);
  g_free(decoded);
  g_free(unfolded);
  return result;
}

std::string ParsedMail::messageId() const {
  const std::string id = lineFrom(g_mime_message_get_message_id(message_.get()));
  // Without an ID there are no brackets either, so that callers can test for an empty text.
  return id.empty() ? id : "<" + id + ">";
}

std::string ParsedMail::references() const {
  GMimeObject* const message = GMIME_OBJECT(message_.get());
  const char* line = g_mime_object_get_header(message, "References");
  // In-Reply-To counts only when there is no References header at all.
  if (!line) line = g_mime_object_get_header(message, "In-Reply-To");
  GMimeReferences* const known = g_mime_references_parse(parserOptions(), line ? line : "");
  const int count = g_mime_references_length(known);
  std::string result;
  // Of a long conversation the first one and the last ones.
  constexpr int mostLast = 20;
  for (int i = 0; i < count; ++i) {
    const std::string id = lineFrom(g_mime_references_get_message_id(known, i));
    constexpr std::size_t longestId = 250;
    // Of 30 IDs, the first and those from index 10 on stay. Up to 21 there is no gap. Overlong
    // ones are left out wherever they stand.
    if ((i == 0 || i >= count - mostLast) && id.size() <= longestId) result += "<" + id + "> ";
  }
  g_mime_references_free(known);
  result += messageId();
  // Removes the space that is left when the message has no ID of its own. If nothing was found,
  // npos + 1 is 0 and the result is empty.
  return result.substr(0, result.find_last_not_of(' ') + 1);
}

void ParsedMail::addPeople(const char* header, DWORD kind, std::vector<MailAddress>& people) const {
  for (const std::string& line : headersOf(GMIME_OBJECT(message_.get()), header, charset())) {
    for (const auto& [name, address] : readAddresses(line)) {
      // Names are decoded after the list has been taken apart, so a comma inside an encoded name
      // can't split it.
      people.push_back({kind, decodedName(name), lineFrom(address.c_str())});
      joinLastName(people);
    }
  }
}

std::vector<MailAddress> ParsedMail::senders() const {
  std::vector<MailAddress> result;
  addPeople("From", MAILSTORE_SENDER, result);
  // Only when From yields nobody; the two are not mixed.
  if (result.empty()) addPeople("Sender", MAILSTORE_SENDER, result);
  return result;
}

std::vector<MailAddress> ParsedMail::replyTo() const {
  std::vector<MailAddress> result;
  addPeople("Reply-To", MAILSTORE_SENDER, result);
  return result;
}

std::vector<MailAddress> ParsedMail::recipients() const {
  std::vector<MailAddress> result;
  addPeople("To", MAILSTORE_TO, result);
  addPeople("Cc", MAILSTORE_CC, result);
  addPeople("Bcc", MAILSTORE_BCC, result);
  return result;
}

ParsedMail::Date ParsedMail::written() const {
  return dateFrom(g_mime_message_get_date(message_.get()));
}

ParsedMail::Date ParsedMail::received() const {
  // Servers put their line on top of the others, and the library gives the first one. The date
  // stands behind its last semicolon.
  const char* const line = g_mime_object_get_header(GMIME_OBJECT(message_.get()), "Received");
  const char* const date = line ? std::strrchr(line, ';') : nullptr;
  if (!date) return {};
  GDateTime* const decoded = g_mime_utils_header_decode_date(date + 1);
  const Date result = dateFrom(decoded);
  if (decoded) g_date_time_unref(decoded);
  return result;
}

bool ParsedMail::isPlainText() const {
  // The flags must be text and nothing more, which rules out HTML and attachments. A single text
  // inside a multipart doesn't count either. A message without parts does.
  return parts_.empty() || (parts_.size() == 1 && parts_[0].flags == PARSE822_TEXT &&
                            !isMultipart(g_mime_message_get_mime_part(message_.get())));
}

// Who signs a message in the second way may leave it readable, and says so.
bool ParsedMail::isEncrypted() const {
  // One such part is enough. For S/MIME the parameter decides: "signed-data" is readable,
  // "enveloped-data" and "authenveloped-data" are not, and a missing one counts as encrypted.
  return std::ranges::any_of(parts_, [](const MailPart& part) {
    GMimeContentType* const type = g_mime_object_get_content_type(part.object);
    if (g_mime_content_type_is_type(type, "application", "pgp-encrypted")) return true;
    const char* const use = g_mime_content_type_get_parameter(type, "smime-type");
    return (g_mime_content_type_is_type(type, "application", "pkcs7-mime") ||
            g_mime_content_type_is_type(type, "application", "x-pkcs7-mime")) &&
           (!use || lowerCase(use).ends_with("enveloped-data"));
  });
}

std::string textOf(const MailPart& part) {
  const std::string text = contentAsText(part);
  // Attached texts keep their bytes, character set and line ends.
  if (!isBodyText(part)) return text;
  const char* const charset = charsetOf(part);
  return part.flags & PARSE822_HTML ? htmlFrom(text, charset)
                                    : withLineEnds(plainTextFrom(text, charset), lineEnd);
}

std::string plainTextAsHtml(const MailPart& part) {
  return withLineEnds(plainTextToHtml(contentAsText(part), charsetOf(part)), lineEnd);
}

std::uint64_t sizeOf(const MailPart& part) {
  // Has to agree with what writeContent() writes: the converted text for the body, the decoded
  // bytes for the rest. Those are merely counted by a stream that keeps nothing.
  if (isBodyText(part)) return textOf(part).size();
  const auto stream = own(g_mime_stream_null_new());
  writeDecoded(part, stream.get());
  return GMIME_STREAM_NULL(stream.get())->written;
}

bool writeContent(const MailPart& part, int file) {
  return writeTo(file, [&](GMimeStream* stream) {
    if (!isBodyText(part)) return writeDecoded(part, stream);
    const std::string text = textOf(part);
    // A short write is a failure, too.
    return g_mime_stream_write(stream, text.data(), text.size()) ==
           static_cast<ssize_t>(text.size());
  });
}

// Writes the content still in its transfer encoding, for example as base64.
bool writeUndecoded(const MailPart& part, int file) {
  GMimeDataWrapper* const content = contentOf(part);
  // An enclosed message has no such content and is written whole. This must happen before the turn
  // is taken, because writeContent() takes it itself and would wait forever.
  if (!content) return writeContent(part, file);
  const auto turn = waitForTurn(part);
  return writeTo(file, [&](GMimeStream* stream) {
    GMimeStream* const source = g_mime_data_wrapper_get_stream(content);
    return g_mime_stream_reset(source) == 0 && g_mime_stream_write_to_stream(source, stream) >= 0;
  });
}

// Some senders write "C:\Plans\a.txt" as it is, though the backslash takes a meaning from the
// character behind it there. Then all backslashes are gone from the value, which can't be cut any
// more.
static std::string nameFromPath(std::string_view header, const std::string& name) {
  // A backslash that survived in the name means that the sender doubled it as he should, and
  // nothing has to be mended.
  const std::size_t slash = header.rfind('\\');
  if (slash == std::string_view::npos || name.find('\\') != std::string::npos) return name;
  // With "C:\Plans\a.txt" in the header the parsed name is "C:Plansa.txt", and this finds "a.txt".
  // Without a sign that ends it, the piece reaches to the end of the header.
  const std::string_view file =
      header.substr(slash + 1, header.find_first_of("\"\r\n;", slash) - slash - 1);
  // The last backslash may belong to another parameter or stand before a quotation mark; then the
  // piece doesn't match the name's end or is empty, and the name stays as it is.
  return file.size() > 1 && name.ends_with(file) ? std::string(file) : name;
}

// What bytes of a name are in that don't say it.
static const char* charsetOfNames(const MailPart& part) {
  // A part in windows-1251 lends its own set to its names. One in UTF-8, or with a set that says
  // little, leaves the choice to the set of the body's text.
  const char* const ofPart = charsetOf(part);
  return saysLittle(ofPart) || equalIgnoringCase(ofPart, "utf-8") ? part.mailCharset : ofPart;
}

// The library believes what a name says about its character set. This one has a letter for each
// byte, and so gives them back.
constexpr char anyBytes[] = "iso-8859-1";

// Undoes the decoding by `anyBytes`: the letters U+00C3 and U+00A4 become the bytes C3 A4, which
// are "ä" in UTF-8. Letters from U+0100 on can't have been single bytes and are written as
// characters.
static std::string bytesFrom(const char* letters) {
  std::string bytes;
  for (const char32_t letter : toUtf32(letters ? letters : ""))
    letter < 0x100 ? bytes.push_back(static_cast<char>(letter)) : appendCode(bytes, letter);
  return bytes;
}

template <class Parse, class ParametersOf>
static std::string parameterOf(const MailPart& part, const char* header, const char* name,
                               Parse parse, ParametersOf parametersOf) {
  const char* const charset = charsetOfNames(part);
  const auto lines = headersOf(part.object, header, charset);
  if (lines.empty()) return {};
  // A copy, because replaceCharset() changes it, while nameFromPath() below needs the header as it
  // was.
  std::string line = lines[0];
  const std::optional<std::string> named = replaceCharset(line, name, anyBytes);
  const auto parsed = own(parse(parserOptions(), line.c_str()));
  GMimeParamList* const parameters = parametersOf(parsed.get());
  std::string result;
  for (int i = 0; i < g_mime_param_list_length(parameters); ++i) {
    GMimeParam* const parameter = g_mime_param_list_get_parameter_at(parameters, i);
    if (!equalIgnoringCase(g_mime_param_get_name(parameter), name)) continue;
    const char* const value = g_mime_param_get_value(parameter);
    const char* const setOfValue = g_mime_param_get_charset(parameter);
    // Only values that were read as `anyBytes` after the exchange are turned back into bytes and
    // then read in the set that the sender named, or in that of the names if he left it empty.
    // Others are decoded already, and doing it again would spoil them.
    const bool isBytes = named && setOfValue && equalIgnoringCase(setOfValue, anyBytes);
    const std::string text = lineFrom(
        isBytes ? plainTextFrom(bytesFrom(value), named->empty() ? charset : named->c_str()).c_str()
                : value);
    // A name that is there twice was written for old mail programs, too, without its letters.
    if (result.empty() || !isAscii(text)) result = text;
  }
  return nameFromPath(lines[0], result);
}

std::string contentTypeParameter(const MailPart& part, const char* name) {
  return parameterOf(part, "Content-Type", name, g_mime_content_type_parse,
                     g_mime_content_type_get_parameters);
}

std::string dispositionParameter(const MailPart& part, const char* name) {
  return parameterOf(part, "Content-Disposition", name, g_mime_content_disposition_parse,
                     g_mime_content_disposition_get_parameters);
}

std::string contentIdOf(const MailPart& part) {
  return lineFrom(g_mime_object_get_content_id(part.object));
}

std::string contentLocationOf(const MailPart& part) {
  std::string location = lineFrom(g_mime_object_get_header(part.object, "Content-Location"));
  std::erase(location, ' ');  // where the line was folded
  return location;
}

std::string dispositionOf(const MailPart& part) {
  return lineFrom(g_mime_object_get_disposition(part.object));
}

std::pair<std::string, std::string> contentTypeOf(const MailPart& part) {
  GMimeContentType* const type = g_mime_object_get_content_type(part.object);
  return {lineFrom(g_mime_content_type_get_media_type(type)),
          lineFrom(g_mime_content_type_get_media_subtype(type))};
}

std::string headerOf(const std::function<std::string(std::uint64_t, std::size_t)>& read) {
  constexpr std::size_t blockSize = 16 * 1024;
  std::string header;
  for (;;) {
    // The empty line may be cut by the end of a block, as in "\r\n\r" and "\n". Going back a few
    // bytes finds its beginning again without searching the whole header each time.
    const std::size_t searched = header.size() > 4 ? header.size() - 4 : 0;
    const std::string block = read(header.size(), blockSize);
    header += block;
    for (std::size_t end = header.find('\n', searched); end != std::string::npos;
         end = header.find('\n', end + 1)) {
      const std::string_view rest = std::string_view(header).substr(end + 1);
      if (rest.starts_with("\n") || rest.starts_with("\r\n")) {
        // Keeps the end of the last line but not the empty line: "A: b\r\n\r\nText" gives "A:
        // b\r\n".
        header.resize(end + 1);
        return header;
      }
    }
    // The message ended without an empty line, so all of it is header. Short blocks do no harm,
    // since reading goes on where the last one stopped.
    if (block.empty()) return header;
  }
}

}  // namespace platform::mail
