/*
 * Walks through the elements of a live page and points its pictures and image buttons at copies
 * fetched from the web. The page's address is first split into server and folder; a BASE element
 * with a web address replaces both for the elements behind it. A picture is resolved from its SRC
 * as written, where that can be read, and anything else from the address that the page made of it.
 * Fetch of the base class then gives the file whose path is written back into the element.
 */
#include "suite/postcore/messages/html_document_localizer.h"

#include <cctype>
#include <string>

#include "platform/com/com.h"
#include "platform/html/html_document.h"
#include "suite/pathkit/pathkit.h"

namespace {

// Takes over the BSTR: it is freed here along with the converted bytes, so the caller must not use
// it afterwards.
CString textOf(BSTR text) {
  const auto free = [](char* bytes) { ::operator delete(bytes); };
  const std::unique_ptr<char, decltype(free)> bytes(CStringConvert::ToMBS(text));
  SysFreeString(text);
  return bytes.get();
}

template <class Object>
CString Read(Object* object, HRESULT (Object::*getter)(BSTR*)) {
  BSTR text = nullptr;
  return (object->*getter)(&text) >= 0 ? textOf(text) : CString();
}

// `shorten` wants characters that it may write to, so it gets a copy. The slash at the end goes
// because GetPlace takes what follows the last slash for a name.
CString shortened(const CString& url, char* (*shorten)(char*)) {
  std::string text(url.view());
  const CString result(shorten(text.data()));
  return result.Right(1) == "/" ? result.Left(result.GetLength() - 1) : result;
}

bool startsWith(const CString& text, const CString& beginning) {
  return text.Left(beginning.GetLength()).CompareNoCase(beginning) == 0;
}

}  // namespace

CHtmlDocumentLocalizer::CHtmlDocumentLocalizer() {
  char folder[MAX_PATH] = "";
  GetTempPath(sizeof folder, folder);
  m_strTempFolder = folder;
  m_strTempFolder.Replace('\\', '/');
}

int CHtmlDocumentLocalizer::NormalizeHTMLToLocalFile(const char* baseURL, IHTMLDocument2* document,
                                                     const char* folder,
                                                     CAttachmentList* pictures) const {
  TPlace place = GetPlace(baseURL);
  TDownloads downloads{folder, pictures};
  CComPtr<IHTMLElementCollection> elements;
  LONG count = 0;
  if (document->get_all(&elements) < 0 || !elements || elements->get_length(&count) < 0) return 1;
  for (LONG i = 0; i < count; ++i) {
    CComPtr<IDispatch> element;
    if (elements->item(CComVariant(i), CComVariant(i), &element) < 0 || !element) continue;
    const CComQIPtr<IHTMLElement> written(element);
    if (written && Read(written.p, &IHTMLElement::get_tagName) == "BASE") {
      const CString base =
          GetPropertyFromTag(Read(written.p, &IHTMLElement::get_outerHTML), "href");
      // A BASE that is empty or relative leaves the place in force as it was.
      if (IsWebAddress(base)) place = GetPlace(base);
    }
    const CComQIPtr<IHTMLImgElement> picture(element);
    const CComQIPtr<IHTMLInputImage> button(element);
    if (!picture && !button) continue;

    CString url = picture ? Read(picture.p, &IHTMLImgElement::get_href)
                          : Read(button.p, &IHTMLInputImage::get_src);
    // Cut out of the tag's HTML, because the property above is already resolved against wherever
    // the page was loaded from. A button has no `source` and goes through NormalizeFile.
    const CString source =
        picture && written
            ? GetPropertyFromTag(Read(written.p, &IHTMLElement::get_outerHTML), "src")
            : CString();
    if (url.IsEmpty() || IsLocalFile(source)) continue;
    url = source.IsEmpty()
              ? NormalizeFile(place.m_strRoot, place.m_strDirectory, url)
              : NormalizeFileFromSrcAttribute(place.m_strRoot, place.m_strDirectory, source);
    const CString path = IsWebAddress(url) ? Fetch(url, downloads) : CString();
    if (path.IsEmpty()) continue;
    const BSTR local = CStringConvert::ToBSTR(path);
    picture ? picture->put_src(local) : button->put_src(local);
    SysFreeString(local);
  }
  return 1;
}

CHtmlDocumentLocalizer::TPlace CHtmlDocumentLocalizer::GetPlace(const CString& baseURL) {
  const CString page = baseURL.SpanExcluding("?#"), root = shortened(page, CURL::GetURLRoot);
  const CString directory = shortened(page, CURL::GetURLDirectory);
  // There are many more kinds of pages than that knows: "list.php".
  const int name = directory.ReverseFind('/');
  const BOOL isPage = name >= root.GetLength() && directory.Find('.', name) >= 0;
  return {root, isPage ? directory.Left(name) : directory};
}

CString CHtmlDocumentLocalizer::GetPropertyFromTag(const CString& tag, const CString& name) {
  const std::string_view text = tag.view();
  const std::string wanted = " " + std::string(name.view());
  const auto skipBlanks = [&](std::size_t place) {
    while (place < text.size() && std::isspace(static_cast<unsigned char>(text[place]))) ++place;
    return place;
  };
  for (std::size_t found = 0; (found = text.find(wanted, found)) != std::string_view::npos;) {
    found += wanted.size();
    std::size_t begin = skipBlanks(found);
    // An attribute that only begins alike, such as "srcset", has no "=" at this place, and the
    // search goes on behind it.
    if (begin >= text.size() || text[begin] != '=') continue;
    begin = skipBlanks(begin + 1);
    const bool isQuoted = begin < text.size() && text[begin] == '"';
    if (isQuoted) ++begin;
    const char* const ends = isQuoted ? "\"" : " \t\r\n\v\f\">";
    // A value without an end runs to the end of the tag. An empty one is passed over for a later
    // attribute.
    const std::size_t end = std::min(text.find_first_of(ends, begin), text.size());
    if (end == begin) continue;
    CString value(text.substr(begin, end - begin));
    value.Replace("&amp;", "&");
    return value;
  }
  return CString();
}

BOOL CHtmlDocumentLocalizer::IsLocalFile(const CString& text) {
  return text.GetLength() > 2 && text[1] == ':' && (text[2] == '\\' || text[2] == '/');
}

CString CHtmlDocumentLocalizer::NormalizeFileFromSrcAttribute(const CString& root,
                                                              const CString& directory,
                                                              const CString& url) {
  if (!GetScheme(url).IsEmpty()) return url;
  CString place = directory, rest = url;
  rest.Replace('\\', '/');
  // Has to come before the test for a single "/", which would match as well and put the server's
  // name behind the root.
  if (rest.Left(2) == "//") return GetScheme(root) + ":" + rest;
  if (rest.Left(1) == "/") return MakeURL(root, rest);
  if (rest.Left(2) == "./") rest = rest.Mid(2);
  while (rest.Left(3) == "../") {
    rest = rest.Mid(3);
    if (const int end = place.ReverseFind('/'); end >= 0) place = place.Left(end);
  }
  return MakeURL(place, rest);
}

CString CHtmlDocumentLocalizer::NormalizeFile(const CString& root, const CString& directory,
                                              const CString& url) const {
  const CString scheme = "file:///";
  if (!startsWith(url, scheme)) return url;
  const CString path = url.Mid(scheme.GetLength());
  if (startsWith(path, m_strTempFolder))
    return MakeURL(directory, path.Mid(m_strTempFolder.GetLength()));
  const int slash = path.Find('/');
  return slash < 0 ? url : MakeURL(root, path.Mid(slash + 1));
}
