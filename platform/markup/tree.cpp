/*
 * Parses a page with gumbo, copies the result into Nodes that own their strings, and writes Nodes
 * out again as HTML. The library's tree lies in the blocks of a Workshop, so readTree keeps that
 * alive until TreeCopy is through. The copy works with a stack of its own, open_, and bounds the
 * depth of what it makes. On that bound rests the recursion in write.
 */
#include "platform/markup/tree.h"

#include <gumbo.h>

#include <algorithm>
#include <csetjmp>
#include <cstddef>
#include <cstdlib>
#include <ctime>
#include <memory>

#include "platform/kernel/letters.h"
#include "platform/markup/character_references.h"
#include "platform/markup/names.h"

namespace platform::markup {
namespace {

// ---- Reading -----------------------------------------------------------------------------------

// The library's memory, which goes all at once: it would release a deep tree by a deep recursion.
// It has no limits of its own, and a mail can be made to take it hours. All it does takes memory,
// so this is the place to end it.
class Workshop {
 public:
  // Seconds of computing time: one, and one more for every ten million bytes. A page of 5,000,000
  // bytes gets 1.5.
  explicit Workshop(std::size_t size) : seconds_(1 + static_cast<double>(size) / 10'000'000) {}

  // The result points into blocks_ and is gone with this object. Null means that take jumped back
  // here because time or memory ran out.
  const GumboOutput* read(std::string_view html) {
    GumboOptions options = kGumboDefaultOptions;
    options.max_errors = 0;
    options.userdata = this;
    options.allocator = [](void* workshop, std::size_t size) {
      return static_cast<Workshop*>(workshop)->take(size);
    };
    // Nothing is given back before the end, so total_ counts all that was ever taken, not what is
    // in use.
    options.deallocator = [](void*, void*) {};
    // Between here and there lies only the library, which is written in C.
    return setjmp(wayOut_) == 0 ? gumbo_parse_with_options(&options, html.data(), html.size())
                                : nullptr;
  }

 private:
  static constexpr std::size_t blockSize = 1 << 18, mostMemory = 1 << 29;

  // Time that this thread has computed, not time that has passed: a busy host doesn't shorten the
  // limit. The object must be used on the thread that made it, as begin_ is read from the same
  // clock.
  static double now() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
  }

  // Cuts pieces off the current block one after another. The jumps out of here run no destructors,
  // so nothing that needs one may be alive in this method when they happen.
  void* take(std::size_t size) {
    constexpr std::size_t alignment = alignof(std::max_align_t);
    constexpr int piecesBetweenLooks = 1000;
    // Rounds up so that the next piece is aligned too: with an alignment of 16, a size of 20
    // becomes 32.
    size = (size + alignment - 1) / alignment * alignment;
    if (++pieces_ % piecesBetweenLooks == 0 && now() > begin_ + seconds_) std::longjmp(wayOut_, 1);
    // What is left of the old block is given up. A piece larger than blockSize gets a block of
    // just its size, after which left_ is 0 again.
    if (size > left_) {
      const std::size_t block = std::max(size, blockSize);
      total_ += block;
      void* const memory = total_ > mostMemory ? nullptr : std::malloc(block);
      if (!memory) std::longjmp(wayOut_, 1);
      blocks_.emplace_back(memory, std::free);
      next_ = static_cast<char*>(memory);
      left_ = block;
    }
    left_ -= size;
    return std::exchange(next_, next_ + size);
  }

  const double seconds_;
  const double begin_ = now();
  std::jmp_buf wayOut_;
  std::vector<std::unique_ptr<void, void (*)(void*)>> blocks_;
  char* next_ = nullptr;
  std::size_t left_ = 0, total_ = 0;
  long long pieces_ = 0;
};

// Never empty, because an empty tag marks a Node as a text. For a tag that the library doesn't
// know, the name is cut out of the source, where the whole tag stands.
std::string nameOf(const GumboElement& element) {
  if (element.tag != GUMBO_TAG_UNKNOWN) return gumbo_normalized_tagname(element.tag);
  GumboStringPiece name = element.original_tag;
  gumbo_tag_from_original_text(&name);
  return name.length > 0 ? lowerCase(std::string_view(name.data, name.length)) : "unknown";
}

// The library's tree may be as deep as the page is long, so it is gone through without recursion.
class TreeCopy {
 public:
  // Goes depth first: a child is finished before its parent gets another one. So the pointers in
  // open_ stay good although the vectors of children grow and move their Nodes.
  Node make(const GumboNode& page) {
    Node root = elementFrom(page.v.element);
    open_.push_back({&page, &root});
    while (!open_.empty()) {
      Place& place = open_.back();
      const GumboVector& children = place.source->v.element.children;
      // The count moves on before copy is called, since copy may add to open_ and move the Place
      // that is referred to here.
      if (place.next == children.length)
        open_.pop_back();
      else
        copy(*static_cast<const GumboNode*>(children.data[place.next++]), *place.copy);
    }
    return root;
  }

 private:
  struct Place {
    const GumboNode* source;
    Node* copy;
    unsigned next = 0;
  };

  static Node elementFrom(const GumboElement& element) {
    Node node{nameOf(element), {}, {}, {}};
    for (unsigned i = 0; i < element.attributes.length; ++i) {
      const auto& attribute = *static_cast<const GumboAttribute*>(element.attributes.data[i]);
      node.attributes.emplace_back(lowerCase(std::string_view(attribute.name)), attribute.value);
    }
    return node;
  }

  // Text directly in an SVG element is left out by copy; text in foreignObject, in HTML elements
  // within it and in formulas is kept.
  static bool isDrawn(const GumboElement& element) {
    return element.tag_namespace == GUMBO_NAMESPACE_SVG && element.tag != GUMBO_TAG_FOREIGNOBJECT;
  }

  void copy(const GumboNode& node, Node& parent) {
    constexpr std::size_t deepest = 250;
    switch (node.type) {
      case GUMBO_NODE_TEXT:
      case GUMBO_NODE_WHITESPACE:
        if (!isDrawn(node.parent->v.element))
          parent.children.push_back({{}, node.v.text.text, {}, {}});
        return;
      case GUMBO_NODE_ELEMENT:
        // An element that is left out is still opened, but with the copy of its parent as target,
        // so its children move up to there. With <html> as the first, elements come to lie at most
        // 250 deep.
        if (node.v.element.tag_namespace != GUMBO_NAMESPACE_HTML || open_.size() >= deepest)
          return open_.push_back({&node, &parent});
        open_.push_back({&node, &parent.children.emplace_back(elementFrom(node.v.element))});
        return;
      default:
        return;
    }
  }

  std::vector<Place> open_;
};

// ---- Writing -----------------------------------------------------------------------------------

constexpr std::string_view withoutEnd[] = {
    "area", "base",  "basefont", "bgsound", "br",   "col",   "embed",  "frame", "hr",
    "img",  "input", "keygen",   "link",    "meta", "param", "source", "track", "wbr"};
// These are left out together with all that they hold.
constexpr std::string_view unwritable[] = {"iframe", "noembed", "noframes", "noscript", "plaintext",
                                           "script", "style",   "template", "xmp"};

// Calls itself for each level, which is fine for trees from readTree; one built by hand must not
// be much deeper.
void write(const Node& node, std::string& result) {
  if (node.tag.empty()) {
    result += escaped(node.text);
    return;
  }
  if (isOneOf(unwritable, node.tag)) return;
  result += "<" + node.tag;
  for (const auto& [name, value] : node.attributes)
    result.append(" ").append(name).append("=\"").append(escaped(value)).append("\"");
  result += ">";
  // Such an element has no end tag, and children that were put into it are not written.
  if (isOneOf(withoutEnd, node.tag)) return;
  // The first line end there belongs to the tag.
  const bool keepsLines = node.tag == "pre" || node.tag == "textarea" || node.tag == "listing";
  // A reader drops a line end right behind the start tag. For a text "\na" two are written, so
  // that one is left when it is read again.
  if (keepsLines && !node.children.empty() && node.children[0].text.starts_with('\n'))
    result += "\n";
  for (const Node& child : node.children) write(child, result);
  result += "</" + node.tag + ">";
}

}  // namespace

// An attribute with an empty value looks the same as a missing one.
std::string Node::attribute(std::string_view name) const {
  const auto found =
      std::ranges::find(attributes, name, &std::pair<std::string, std::string>::first);
  return found == attributes.end() ? std::string() : found->second;
}

// Names are compared as they are, so the name must come in lower case. A known attribute keeps its
// place in the order.
void Node::set(std::string name, std::string value) {
  const auto found =
      std::ranges::find(attributes, name, &std::pair<std::string, std::string>::first);
  if (found == attributes.end())
    attributes.emplace_back(std::move(name), std::move(value));
  else
    found->second = std::move(value);
}

std::optional<Tree> readTree(std::string_view html) {
  Workshop workshop(html.size());
  const GumboOutput* const output = workshop.read(html);
  if (!output || !output->root) return std::nullopt;
  // Only full quirks mode counts here, not the limited one.
  return Tree{TreeCopy().make(*output->root),
              output->document->v.document.doc_type_quirks_mode == GUMBO_DOCTYPE_QUIRKS};
}

std::string written(const Node& node) {
  std::string result;
  write(node, result);
  return result;
}

}  // namespace platform::markup
