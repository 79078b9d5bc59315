// The spelling checker, as a dialog uses it.
#include "platform/spelling/spelling.h"

#include <fstream>

#include "platform/kernel/files/files.h"
#include "platform/windows/framework/framework.h"
#include "platform/windows/manager/test.h"
#include "tests/support/desktop.h"

using testing::ElementsAre;

namespace {

// Keeps the text that the checker looks at, as an editor does.
class Writer : public CWnd {
 public:
  // The popup has to exist before the checker, which becomes its child. The id given to the
  // control is the one in the event map, so a different id would leave the handlers without
  // events.
  explicit Writer(const std::string& newText) : text(newText) {
    CreateEx(0, "#32770", "Letter", WS_POPUP, CRect(0, 0, 10, 10), nullptr, 0);
    EXPECT_TRUE(checker.CreateControl(CLSID_Spelling, "", 0, CRect(0, 0, 0, 0), this, id));
    for (const DISPID check :
         {SPELL_CHECKS_DOUBLE_WORDS, SPELL_CHECKS_CAPITALS, SPELL_CHECKS_MIXED_CASE,
          SPELL_CHECKS_DIGITS, SPELL_SKIPS_ABBREVIATIONS})
      checker.SetProperty(check, true);
    // From here on the checker and this window each work on the text. The checker announces its
    // changes as events, and put() has to repeat them here or the positions no longer match.
    checker.SetProperty(SPELL_TEXT, text.c_str());
  }

  template <class... Values>
  void run(DISPID method, const Values&... values) {
    // The result is received but not looked at: what the tests check comes through events and
    // properties.
    SHORT result = 0;
    checker.InvokeHelper(method, DISPATCH_METHOD, VT_I2, &result, values...);
  }
  std::string word(DISPID member = SPELL_WORD) const {
    CString value;
    checker.GetProperty(member, VT_BSTR, &value);
    return value.GetString();
  }
  LONG number(DISPID member) const {
    LONG value = 0;
    checker.GetProperty(member, VT_I4, &value);
    return value;
  }
  // "4 the" for a double word.
  std::vector<std::string> problems() {
    // The checker stops at a problem and goes on when it is resumed; a resume without a change
    // passes over the word. The end event sets isDone, and without it the loop wouldn't finish, so
    // events must arrive before the call returns.
    for (run(SPELL_START); !isDone; run(SPELL_RESUME)) {
    }
    return found;
  }

  CWnd checker;
  std::string text;
  std::vector<std::string> found;
  bool isDone = false;

 protected:
  void onProblem(int kind) {
    // The position counts the chars of this string, not letters, so a letter of several bytes
    // earlier in the text moves it by more than one. A mismatch means that the two texts have
    // drifted apart.
    EXPECT_EQ(text.substr(static_cast<std::size_t>(number(SPELL_POSITION)), word().size()), word());
    found.push_back(std::to_string(kind) + " " + word());
  }
  // The expected lists below use these event numbers: 1 for an unknown word, 2 for digits, 3 for
  // mixed case, 4 for a double word and 5 for missing capitals.
  void onUnknown() { onProblem(SPELL_UNKNOWN_WORD); }
  void onDigits() { onProblem(SPELL_WORD_WITH_DIGITS); }
  void onMixed() { onProblem(SPELL_MIXED_CASE); }
  void onDouble() { onProblem(SPELL_DOUBLE_WORD); }
  void onCapitals() { onProblem(SPELL_CAPITALS); }
  void onEnd() { isDone = true; }
  void onReplace() { put(number(SPELL_POSITION), word(), word(SPELL_REPLACEMENT)); }
  // While this event is handled, SPELL_WORD has to include the blank that goes with the word:
  // put() removes just that text, and "the the cat" must become "the cat" with one blank.
  void onDelete(LONG place) { put(place, word(), ""); }
  // The undone text is what stands there now and the restored text is what returns, as when "small
  // cat" gives way to "cta".
  void onUndo() {
    put(number(SPELL_UNDONE_POSITION), word(SPELL_UNDONE_TEXT), word(SPELL_RESTORED_TEXT));
  }
  DECLARE_EVENTSINK_MAP()

 private:
  static constexpr UINT id = 1000;
  // Checks that the old text really stands at that place before replacing it, so a wrong position
  // fails here and not in some later comparison.
  void put(LONG place, const std::string& old, const std::string& now) {
    EXPECT_EQ(text.substr(static_cast<std::size_t>(place), old.size()), old);
    text.replace(static_cast<std::size_t>(place), old.size(), now);
  }
};
// Ties the events of the control with this id to the handlers. Without the entry for
// SPELL_END_OF_TEXT, problems() would go on forever.
BEGIN_EVENTSINK_MAP(Writer, CWnd)
ON_EVENT(Writer, id, SPELL_UNKNOWN_WORD, &Writer::onUnknown)
ON_EVENT(Writer, id, SPELL_WORD_WITH_DIGITS, &Writer::onDigits)
ON_EVENT(Writer, id, SPELL_MIXED_CASE, &Writer::onMixed)
ON_EVENT(Writer, id, SPELL_DOUBLE_WORD, &Writer::onDouble)
ON_EVENT(Writer, id, SPELL_CAPITALS, &Writer::onCapitals)
ON_EVENT(Writer, id, SPELL_END_OF_TEXT, &Writer::onEnd)
ON_EVENT(Writer, id, SPELL_REPLACE_WORD, &Writer::onReplace)
ON_EVENT(Writer, id, SPELL_DELETE_WORD, &Writer::onDelete)
ON_EVENT(Writer, id, SPELL_UNDO_CHANGE, &Writer::onUndo)
END_EVENTSINK_MAP()

TEST(Spelling, FindsWhatAReaderWouldStumbleOver) {
  // What a list leaves out counts as much as what it holds. A comma keeps "that, that" from being
  // a double word, while a line break between "the" and "the" doesn't. 2nd, MP3 and B52 pass
  // though they have digits, QZXP passes as an abbreviation, and addresses and paths are skipped
  // whole. Of "wel-known" just the wrong half is reported.
  const struct {
    const char* text;
    std::vector<std::string> problems;
  } cases[] = {
      {"", {}},
      {"Dear Anne, it's 5 o'clock. The dog’s ball – I've got it!", {}},
      {"The cta sat on teh mat.", {"1 cta", "1 teh"}},
      {"See you in paris on monday", {"5 paris", "5 monday"}},
      {"It is  the\r\nthe end; that, that was THE", {"4 the"}},
      {"THe end of a wOrd", {"3 THe", "3 wOrd"}},
      {"he11o, 2nd MP3 on the B52", {"2 he11o"}},
      {"Mail qzx@example.org or see www.qzxq.org, http://qzx/qzx and C:\\qzx.txt", {}},
      {"The QZXP is a pub", {}},
      {"well-known wel-known", {"1 wel"}},
      {"A qzüxy cat; “the the", {"1 qzüxy", "4 the"}},
      {"Привет, Καλημέρα and 日本語の文章", {}},
  };
  for (const auto& each : cases)
    EXPECT_EQ(Writer(each.text).problems(), each.problems) << each.text;
}

TEST(Spelling, ChangesReachTheTextAndCanBeUndone) {
  Writer writer("The cta and the the cta saw a cta.");
  writer.run(SPELL_START);
  writer.run(SPELL_SUGGEST);
  ASSERT_GT(writer.number(SPELL_SUGGESTION_COUNT), 0);
  CString first;
  // Suggestions are counted from 0.
  writer.checker.InvokeHelper(SPELL_SUGGESTION, DISPATCH_PROPERTYGET, VT_BSTR, &first, SHORT{0});
  EXPECT_FALSE(first.IsEmpty());

  writer.checker.SetProperty(SPELL_REPLACEMENT, "small cat");
  writer.run(SPELL_CHANGE);
  EXPECT_EQ(writer.text, "The small cat and the the cta saw a cta.");
  writer.run(SPELL_UNDO);
  EXPECT_EQ(writer.text, "The cta and the the cta saw a cta.");
  writer.run(SPELL_RESUME);
  // The same place is reported twice: by the start, and by the resume after the undo has brought
  // the word back.
  EXPECT_THAT(writer.found, ElementsAre("1 cta", "1 cta"));

  writer.checker.SetProperty(SPELL_REPLACEMENT, "cat");
  writer.run(SPELL_CHANGE_ALL);
  // Both remaining places change in this one call, so the next stop is the double word and not
  // another "cta".
  EXPECT_EQ(writer.text, "The cat and the the cat saw a cat.");
  writer.run(SPELL_RESUME);
  EXPECT_EQ(writer.found.back(), "4 the");
  writer.run(SPELL_DELETE);
  EXPECT_EQ(writer.text, "The cat and the cat saw a cat.");
  writer.run(SPELL_RESUME);
  EXPECT_TRUE(writer.isDone);
}

TEST(Spelling, SeesThatACorrectedWordRepeatsTheOneBeforeIt) {
  Writer writer("On the teh mat, of a qzx");
  writer.run(SPELL_START);
  writer.checker.SetProperty(SPELL_REPLACEMENT, "the");
  writer.run(SPELL_CHANGE);
  // Changing "teh" to "the" creates a double word that wasn't in the text before. It is found only
  // if the check takes the replacement into account together with the word in front of it.
  writer.run(SPELL_RESUME);
  EXPECT_EQ(writer.found.back(), "4 the");
  writer.run(SPELL_DELETE);
  writer.run(SPELL_RESUME);
  writer.checker.SetProperty(SPELL_REPLACEMENT, "wlak");  // as the person wants it
  writer.run(SPELL_CHANGE);
  // The replacement is unknown too, but it isn't reported: what the person typed is accepted, and
  // the check reaches the end.
  writer.run(SPELL_RESUME);
  EXPECT_TRUE(writer.isDone);
  EXPECT_EQ(writer.text, "On the mat, of a wlak");
}

TEST(Spelling, LearnsThePersonsOwnWords) {
  const std::string list = "C:\\userdict.tlx";
  Writer writer("Quorvanta and Zilpix, zilpix and ZILPIX");
  // The second list doesn't exist. Naming it must not disturb the check or the use of the first.
  writer.checker.SetProperty(SPELL_WORD_LISTS, (list + ",missing.tlx").c_str());
  writer.run(SPELL_START);
  writer.run(SPELL_IGNORE_ALL);
  writer.run(SPELL_RESUME);
  EXPECT_THAT(writer.found, ElementsAre("1 Quorvanta", "1 Zilpix"));
  // Added in small letters, the word also covers the spelling "ZILPIX" that follows, so the resume
  // runs to the end.
  writer.run(SPELL_ADD_WORD, list.c_str(), "zilpix", SHORT{'i'}, "");
  writer.run(SPELL_RESUME);
  EXPECT_TRUE(writer.isDone);

  // A second checker accepts the word just by naming the same list, so the word was stored in the
  // file and not merely remembered by the first.
  Writer next("Zilpix");
  next.checker.SetProperty(SPELL_WORD_LISTS, list.c_str());
  EXPECT_THAT(next.problems(), ElementsAre());
}

TEST(Spelling, KnowsTheWordsThatCameWithTheProgram) {
  char program[MAX_PATH] = "";
  GetModuleFileName(nullptr, program, sizeof program);
  const std::string name = "spelling_test_words.tlx";
  // The property gets this name without a folder, and the checker has to find it beside the
  // program. The count of rfind plus one keeps the backslash.
  const std::string list =
      platform::hostPath(std::string(program, std::string_view(program).rfind('\\') + 1) + name);
  std::ofstream(list) << "Zilpix\n";
  Writer writer("Zilpix");
  writer.checker.SetProperty(SPELL_WORD_LISTS, ("C:\\userdict.tlx," + name).c_str());
  EXPECT_THAT(writer.problems(), ElementsAre());
  // The file lies in the program's own folder and would otherwise stay there for later runs.
  std::filesystem::remove(list);
}

}  // namespace
