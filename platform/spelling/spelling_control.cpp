// The checker as programs see it: an automation object whose members have numbers. It belongs to
// the thread of its window.
#include <vector>

#include "platform/com/module.h"
#include "platform/spelling/word_walk.h"
#include "platform/windows/framework/controls/control_site.h"
#include "platform/windows/framework/dispatch.h"

namespace platform::spelling {

namespace {

// One replacement in the text. `place` is a byte offset into the text as it was at that moment, so
// changes can be taken back only from the last to the first.
struct Change {
  std::size_t place;
  std::string before;
  std::string now;
};

// Holds the text, the walk through it and the problem last stopped at. A call moves the walk or
// changes the text, then an event tells the host, which reads the details back through properties
// and calls again to go on.
class SpellingControl : public CComObjectRoot<IDispatch> {
 public:
  explicit SpellingControl(HWND window) : window_(window) {}

  HRESULT Invoke(DISPID member, REFIID, LCID, WORD flags, DISPPARAMS* arguments, VARIANT* result,
                 EXCEPINFO*, UINT*) override {
    const CComPtr<SpellingControl> alive(this);  // a host may close the control in an event
    const std::span<VARIANT> given(arguments->rgvarg, arguments->cArgs);
    if (flags & DISPATCH_PROPERTYPUT)
      return given.size() == 1 ? set(member, given[0]) : DISP_E_BADPARAMCOUNT;
    CComVariant answer;
    // Property reads and methods aren't told apart by `flags`: a number that get doesn't know is
    // tried as a method.
    HRESULT found = get(member, given, answer);
    if (found == DISP_E_MEMBERNOTFOUND) found = run(member, given, answer);
    if (result && SUCCEEDED(found)) VariantCopy(result, &answer);
    return found;
  }

 private:
  static std::string textOf(VARIANT& value) {
    return std::string(eventValue<CString>(value).view());
  }

  HRESULT set(DISPID member, VARIANT& value) {
    switch (member) {
      case SPELL_TEXT:
        walk_.setText(textOf(value));
        // Their places belong to the old text.
        changes_.clear();
        return S_OK;
      case SPELL_WORD_LISTS:
        addWordLists(textOf(value));
        return S_OK;
      case SPELL_REPLACEMENT:
        problem_.replacement = textOf(value);
        return S_OK;
      default:
        break;
    }
    bool* const check = checkOf(member);
    if (!check) return DISP_E_MEMBERNOTFOUND;
    *check = eventValue<LONG>(value) != 0;
    return S_OK;
  }

  bool* checkOf(DISPID member) {
    switch (member) {
      case SPELL_CHECKS_DOUBLE_WORDS:
        return &checks_.doubleWords;
      case SPELL_CHECKS_CAPITALS:
        return &checks_.capitals;
      case SPELL_CHECKS_MIXED_CASE:
        return &checks_.mixedCase;
      case SPELL_CHECKS_DIGITS:
        return &checks_.digits;
      case SPELL_SKIPS_ABBREVIATIONS:
        return &checks_.skipsAbbreviations;
      default:
        return nullptr;
    }
  }

  HRESULT get(DISPID member, std::span<VARIANT> arguments, CComVariant& answer) {
    switch (member) {
      case SPELL_TEXT:
        answer = CComVariant(walk_.text().c_str());
        return S_OK;
      case SPELL_WORD:
        answer = CComVariant(problem_.word.c_str());
        return S_OK;
      case SPELL_REPLACEMENT:
        answer = CComVariant(problem_.replacement.c_str());
        return S_OK;
      case SPELL_POSITION:
        answer = CComVariant(static_cast<LONG>(problem_.place));
        return S_OK;
      case SPELL_SUGGESTION_COUNT:
        answer = CComVariant(static_cast<LONG>(suggestions_.size()));
        return S_OK;
      case SPELL_SUGGESTION: {
        if (arguments.size() != 1) return DISP_E_BADPARAMCOUNT;
        // A negative index turns into a huge one and so gives an empty text, like any index past
        // the end.
        const auto index = static_cast<std::size_t>(eventValue<LONG>(arguments[0]));
        answer = CComVariant(index < suggestions_.size() ? suggestions_[index].c_str() : "");
        return S_OK;
      }
      case SPELL_CAN_UNDO:
        answer = CComVariant(!changes_.empty());
        return S_OK;
      case SPELL_UNDONE_TEXT:
        answer = CComVariant(undone_.now.c_str());
        return S_OK;
      case SPELL_UNDONE_POSITION:
        answer = CComVariant(static_cast<LONG>(undone_.place));
        return S_OK;
      case SPELL_RESTORED_TEXT:
        answer = CComVariant(undone_.before.c_str());
        return S_OK;
      default:
        return DISP_E_MEMBERNOTFOUND;
    }
  }

  HRESULT run(DISPID member, std::span<VARIANT> arguments, CComVariant& answer) {
    answer = CComVariant(LONG{0});
    switch (member) {
      case SPELL_START:
        // The 1 only reports the lack of a dictionary. The walk still starts, since doubled words
        // and stray digits are found without one.
        if (!dictionary_.isThere()) answer = CComVariant(LONG{1});
        walk_.goTo(0);
        goOn();
        return S_OK;
      case SPELL_RESUME:
        goOn();
        return S_OK;
      case SPELL_CHANGE:
        change();
        return S_OK;
      case SPELL_CHANGE_ALL:
        changeAll();
        return S_OK;
      case SPELL_DELETE:
        remove();
        return S_OK;
      case SPELL_IGNORE:
        return S_OK;  // the check is past it already
      case SPELL_IGNORE_ALL:
        walk_.ignoreAll(problem_.word);
        return S_OK;
      case SPELL_SUGGEST:
        suggestions_ = dictionary_.suggestionsFor(problem_.word);
        return S_OK;
      case SPELL_UNDO:
        undo();
        return S_OK;
      case SPELL_ADD_WORD: {
        if (arguments.size() != 4) return DISP_E_BADPARAMCOUNT;
        // Automation passes arguments last first, so the word, second of four, is at 2 and the
        // list at 3. The action isn't looked at.
        const std::string word = textOf(arguments[2]);
        dictionary_.addWord(word);
        // The word counts from now on even when the file can't be written.
        if (!appendToWordList(textOf(arguments[3]), word)) answer = CComVariant(LONG{1});
        return S_OK;
      }
      default:
        return DISP_E_MEMBERNOTFOUND;
    }
  }

  // A list without a folder is one that came with the program.
  static std::string placeOf(const std::string& list) {
    if (list.find('\\') != std::string::npos) return list;
    char program[MAX_PATH] = "";
    GetModuleFileName(nullptr, program, sizeof program);
    // Without a backslash rfind gives npos, and adding 1 makes it 0: the name then stands alone.
    return std::string(program, std::string_view(program).rfind('\\') + 1) + list;
  }

  void addWordLists(const std::string& lists) {
    for (std::size_t begin = 0; begin <= lists.size();) {
      // The last name has no comma behind it, hence the minimum. For "a.txt,b.txt" the rounds
      // begin at 0 and 6, and 12 is past the length of 11.
      const std::size_t end = std::min(lists.find(',', begin), lists.size());
      dictionary_.addWordList(placeOf(lists.substr(begin, end - begin)));
      begin = end + 1;
    }
  }

  // The event comes last in whatever led to it, since its host may go on or end all from there.
  void goOn() {
    suggestions_.clear();
    if (const auto next = walk_.next(dictionary_, checks_)) {
      // Stored before the event, since the host reads word, place and proposal while it runs.
      problem_ = *next;
      fire(problem_.kind);
    } else {
      fire(SPELL_END_OF_TEXT);
    }
  }

  void put(std::size_t place, const std::string& before, const std::string& now) {
    walk_.replace(place, before.size(), now);
    changes_.push_back({place, before, now});
  }

  void change() {
    put(problem_.place, problem_.word, problem_.replacement);
    // The replacement may double the word before it. In "the cta", changing "cta" to "the" moves
    // the walk from 7 back to 4, where the next step finds the doubled word.
    if (checks_.doubleWords) walk_.goToRepeated(problem_.place);
    fire(SPELL_REPLACE_WORD);
  }

  void changeAll() {
    const Problem first = problem_;
    if (first.word == first.replacement) return;
    // Goes from the current place to the end; earlier occurrences stay. Searching on behind the
    // replacement keeps it from being replaced again when it contains the word. Each occurrence
    // has its own event and its own step for undo.
    for (std::optional<std::size_t> place = first.place; place;) {
      problem_.place = *place;
      change();
      place = walk_.find(first.word, *place + first.replacement.size());
    }
    problem_ = first;
  }

  // With the blank before it, so that one blank is left.
  void remove() {
    const Problem problem = problem_;
    // In "The the cat" the word at 4 becomes " the" at 3, leaving "The cat". The event and the
    // undo record both use this wider piece.
    if (problem_.place > 0 && walk_.text()[problem_.place - 1] == ' ') {
      --problem_.place;
      problem_.word.insert(problem_.word.begin(), ' ');
    }
    put(problem_.place, problem_.word, "");
    fire(SPELL_DELETE_WORD, CComVariant(static_cast<LONG>(problem_.place)));
    problem_ = problem;
  }

  void undo() {
    if (changes_.empty()) return;
    // A copy, because the host reads it during the event, after the step has left the list.
    undone_ = changes_.back();
    changes_.pop_back();
    walk_.replace(undone_.place, undone_.now.size(), undone_.before);
    // The restored word is looked at again when the check goes on.
    walk_.goTo(undone_.place);
    fire(SPELL_UNDO_CHANGE);
  }

  void fire(DISPID event) { fireControlEvent(window_, event, DISPPARAMS{}); }
  void fire(DISPID event, CComVariant argument) {
    DISPPARAMS arguments{};
    arguments.rgvarg = &argument;
    arguments.cArgs = 1;
    fireControlEvent(window_, event, arguments);
  }

  const HWND window_;
  Dictionary dictionary_;
  Checks checks_;
  WordWalk walk_;
  Problem problem_;
  std::vector<std::string> suggestions_;
  std::vector<Change> changes_;
  Change undone_{};
};

// Runs with the initialization of static objects, so no other code has to call it. Detach passes
// the pointer's reference on to the caller.
const bool registered = [] {
  registerControl(CLSID_Spelling, [](HWND window) {
    CComPtr<IUnknown> control = static_cast<IUnknown*>(new SpellingControl(window));
    return control.Detach();
  });
  return true;
}();

}  // namespace

}  // namespace platform::spelling
