/*
 * Applies a registry script in stages: replaceWords puts in the words, Parser builds a tree of
 * Key, and add or remove walks that tree against the registry. The text is parsed and its roots
 * are checked before the transaction begins, so a faulty script never reaches the registry.
 * Additions stop at the first error, and the transaction is committed only without one.
 */
#include "platform/com/registrar.h"

#include <charconv>

#include "platform/registry/registry.h"
#include "platform/registry/transaction.h"

namespace platform {
namespace {

// Bounds the recursion of the parser, and with it that of add and remove, which walk the same
// tree.
constexpr int deepest = 32;

struct Value {
  // REG_NONE marks a value the script doesn't give; write then leaves the registry alone.
  DWORD type = REG_NONE;
  std::string text;
  DWORD number = 0;
};

struct Key {
  enum class Care { ordinary, noRemove, forceRemove, remove } care = Care::ordinary;
  std::string name;
  Value value;  // the default one
  std::vector<std::pair<std::string, Value>> values;
  std::vector<Key> keys;
};

bool sameWord(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) {
    return std::tolower(static_cast<unsigned char>(x)) ==
           std::tolower(static_cast<unsigned char>(y));
  });
}

// Gives nothing for an unknown word or a per cent without a partner. Text put in isn't searched
// again, so a path may itself contain per cents.
std::optional<std::string> replaceWords(std::string_view script, const ScriptWords& words) {
  std::string result;
  for (;;) {
    const auto start = script.find('%');
    result += script.substr(0, start);
    if (start == script.npos) return result;
    const auto end = script.find('%', start + 1);
    if (end == script.npos) return {};
    const auto name = script.substr(start + 1, end - start - 1);
    // "100%%" has an empty name between its per cents and becomes "100%".
    if (name.empty()) {
      result += '%';
    } else {
      const auto word = std::find_if(words.begin(), words.end(),
                                     [&](const auto& each) { return sameWord(each.first, name); });
      if (word == words.end()) return {};
      // Inside quotes a quote counts twice.
      for (const char c : word->second) result.append(c == '\'' ? 2 : 1, c);
    }
    script.remove_prefix(end + 1);
  }
}

// Looks one token ahead: token_ is the next one to be used, and an empty token_ means the end of
// the script.
class Parser {
 public:
  explicit Parser(std::string_view script) : rest_(script) { next(); }

  bool parse(std::vector<Key>& roots) {
    while (!token_.empty()) {
      Key root;
      root.name = token_;
      next();
      if (!take("{") || !parseBody(root, 0)) return false;
      roots.push_back(std::move(root));
    }
    return ok_;
  }

 private:
  // A quoted text keeps its first quote, so it is never taken for a word of the language.
  void next() {
    while (!rest_.empty() && std::isspace(static_cast<unsigned char>(rest_.front()))) {
      rest_.remove_prefix(1);
    }
    token_.clear();
    if (rest_.empty()) return;
    if (rest_.front() == '\'') return nextText();
    std::size_t length = 1;
    // A GUID as a key's name begins with a brace of its own.
    const bool guid = rest_.size() > 1 && rest_.front() == '{' &&
                      !std::isspace(static_cast<unsigned char>(rest_[1]));
    // A lone brace or equals sign is a token by itself; other words run to the next white space,
    // so "a=b" is one word and "a = b" is three.
    if (guid || !std::strchr("{}=", rest_.front())) {
      while (length < rest_.size() && !std::isspace(static_cast<unsigned char>(rest_[length]))) {
        ++length;
      }
    }
    token_ = rest_.substr(0, length);
    rest_.remove_prefix(length);
  }
  void nextText() {
    // The leading quote also tells an empty text '' from the end of the script, where token_ is
    // empty.
    token_ = "'";
    for (std::size_t at = 1; at < rest_.size(); ++at) {
      if (rest_[at] == '\'') {
        // A doubled quote stands for one and doesn't end the text: 'it''s' yields it's.
        if (at + 1 >= rest_.size() || rest_[at + 1] != '\'') {
          rest_.remove_prefix(at + 1);
          return;
        }
        ++at;
      }
      token_ += rest_[at];
    }
    ok_ = false;  // it never ends
    rest_ = {};
  }
  // Moves on only when the word matches, so callers can try one word after another.
  bool take(std::string_view word) {
    if (!sameWord(token_, word)) return false;
    next();
    return true;
  }
  std::string takeName() {
    std::string name = token_;
    if (name.starts_with('\'')) name.erase(0, 1);
    next();
    return name;
  }

  bool parseBody(Key& key, int depth) {
    while (!take("}")) {
      // The root's body has depth 0, so content is accepted down to depth 32. The end of the
      // script before a closing brace fails here too.
      if (token_.empty() || depth > deepest || !ok_) return false;
      if (take("val")) {
        // The name may be '', which write takes as the key's default value.
        std::string name = takeName();
        Value value;
        if (!take("=") || !parseValue(value)) return false;
        key.values.emplace_back(std::move(name), std::move(value));
        continue;
      }
      Key inner;
      // Tried in this order, and the last one found counts. A key that really has such a name must
      // be quoted, as the kept quote prevents a match.
      if (take("NoRemove")) inner.care = Key::Care::noRemove;
      if (take("ForceRemove")) inner.care = Key::Care::forceRemove;
      if (take("Delete")) inner.care = Key::Care::remove;
      inner.name = takeName();
      // Also catches a script that ends after one of these words.
      if (inner.name.empty()) return false;
      if (take("=") && !parseValue(inner.value)) return false;
      if (take("{") && !parseBody(inner, depth + 1)) return false;
      key.keys.push_back(std::move(inner));
    }
    return ok_;
  }
  bool parseValue(Value& value) {
    if (take("s")) {
      // A text value must be quoted; a bare word is refused.
      if (!token_.starts_with('\'')) return false;
      value.type = REG_SZ;
      value.text = takeName();
      return true;
    }
    if (!take("d")) return false;
    value.type = REG_DWORD;
    std::string text = takeName();
    const bool hex = text.starts_with("&H") || text.starts_with("&h") || text.starts_with("0x");
    if (hex) text.erase(0, 2);
    const auto [end, error] =
        std::from_chars(text.data(), text.data() + text.size(), value.number, hex ? 16 : 10);
    // The number must use up the whole text and fit: &H1F gives 31, while 12x, -1 and 4294967296
    // are refused.
    return error == std::errc() && end == text.data() + text.size();
  }

  std::string_view rest_;
  std::string token_;
  bool ok_ = true;
};

std::optional<HKEY> rootKey(std::string_view name) {
  static constexpr std::pair<std::string_view, HKEY> roots[] = {
      {"HKCR", HKEY_CLASSES_ROOT},  {"HKEY_CLASSES_ROOT", HKEY_CLASSES_ROOT},
      {"HKCU", HKEY_CURRENT_USER},  {"HKEY_CURRENT_USER", HKEY_CURRENT_USER},
      {"HKLM", HKEY_LOCAL_MACHINE}, {"HKEY_LOCAL_MACHINE", HKEY_LOCAL_MACHINE},
      {"HKU", HKEY_USERS},          {"HKEY_USERS", HKEY_USERS},
  };
  for (const auto& [text, key] : roots) {
    if (sameWord(text, name)) return key;
  }
  return {};
}

LONG write(HKEY key, const std::string& name, const Value& value) {
  if (value.type == REG_NONE) return 0;
  const bool text = value.type == REG_SZ;
  // The size of a text includes its closing zero: 'Dummy Class' has 11 characters and is written
  // as 12 bytes.
  return RegSetValueEx(
      key, name.empty() ? nullptr : name.c_str(), 0, value.type,
      text ? reinterpret_cast<const BYTE*>(value.text.c_str())
           : reinterpret_cast<const BYTE*>(&value.number),
      text ? static_cast<DWORD>(value.text.size() + 1) : static_cast<DWORD>(sizeof value.number));
}

LONG add(HKEY parent, const Key& key) {
  if (key.care == Key::Care::remove || key.care == Key::Care::forceRemove) {
    // The result is ignored, as the key may well not exist yet.
    SHDeleteKey(parent, key.name.c_str());
    if (key.care == Key::Care::remove) return 0;
  }
  HKEY made;
  // Opens the key if it is already there, so its other values and keys stay.
  LONG error = RegCreateKey(parent, key.name.c_str(), &made);
  if (error != 0) return error;
  error = write(made, {}, key.value);
  for (const auto& [name, value] : key.values) {
    // After an error the rest is skipped, but the loops run out so that the key is still closed.
    if (error == 0) error = write(made, name, value);
  }
  for (const Key& inner : key.keys) {
    if (error == 0) error = add(made, inner);
  }
  RegCloseKey(made);
  return error;
}

void remove(HKEY parent, const Key& key) {
  if (key.care == Key::Care::forceRemove || key.care == Key::Care::remove) {
    SHDeleteKey(parent, key.name.c_str());
    return;
  }
  HKEY open;
  if (RegOpenKey(parent, key.name.c_str(), &open) != 0) return;
  // Inner keys go first, because this key can be deleted only when none are left below it.
  for (const Key& inner : key.keys) remove(open, inner);
  for (const auto& [name, value] : key.values) RegDeleteValue(open, name.c_str());
  DWORD left = 0;
  // Counts keys, not values: a default value, which isn't deleted above, doesn't hold the key
  // back.
  RegQueryInfoKey(open, nullptr, nullptr, nullptr, &left, nullptr, nullptr, nullptr, nullptr,
                  nullptr, nullptr, nullptr);
  RegCloseKey(open);
  if (left == 0 && key.care != Key::Care::noRemove) RegDeleteKey(parent, key.name.c_str());
}

}  // namespace

HRESULT applyRegistryScript(std::string_view script, const ScriptWords& words, bool adding) {
  const auto text = replaceWords(script, words);
  std::vector<Key> roots;
  if (!text || !Parser(*text).parse(roots)) return E_INVALIDARG;
  for (const Key& root : roots) {
    if (!rootKey(root.name)) return E_INVALIDARG;
  }
  RegistryTransaction registration;
  LONG error = 0;
  for (const Key& root : roots) {
    const HKEY key = *rootKey(root.name);
    // Starts below the root, so a root such as HKCR is itself never created or deleted.
    for (const Key& inner : root.keys) {
      if (!adding) {
        remove(key, inner);
      } else if (error == 0) {
        error = add(key, inner);
      }
    }
  }
  if (error == 0) error = registration.commit();
  // Wraps the system's error code in an HRESULT: 5 becomes 0x80070005.
  return error == 0 ? S_OK : static_cast<HRESULT>(0x80070000u | static_cast<DWORD>(error));
}

}  // namespace platform
