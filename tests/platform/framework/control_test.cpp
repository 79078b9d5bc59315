// COM controls in windows, and the controls that draw themselves.
#include "platform/windows/framework/framework.h"
#include "tests/platform/windows/test_window.h"

using namespace platform::test;

namespace {

// Drives a COM control through its window and checks that a check list box moves its marks along
// with its items. A factory registered for the class ID builds the Player behind a CWnd, which
// then reaches it by number for properties and methods. Playing calls back the other way: Player
// fires an event through its window, the host's sink map picks the handler by control ID 7 and
// event number, and the answer returns through a by-reference argument before the call ends.
constexpr CLSID playerClass = platform::guid("{D27CDB6E-AE6D-11CF-96B8-444553540000}");
constexpr DISPID movie = 102, play = 112, failing = 113, beforePlay = 250;

// Keeps a movie's name and asks its surroundings before it plays.
class Player : public IDispatch {
 public:
  explicit Player(HWND window) : window_(window) { ++alive; }
  ~Player() override { --alive; }
  static inline int alive = 0;

  HRESULT QueryInterface(REFIID iid, void** object) override {
    *object = iid == IID_IUnknown || iid == IID_IDispatch ? static_cast<IDispatch*>(this) : nullptr;
    if (!*object) return E_NOINTERFACE;
    AddRef();
    return S_OK;
  }
  ULONG AddRef() override { return ++references_; }
  ULONG Release() override {
    const ULONG left = --references_;
    if (!left) delete this;
    return left;
  }
  HRESULT Invoke(DISPID id, REFIID, LCID, WORD flags, DISPPARAMS* given, VARIANT* result,
                 EXCEPINFO* info, UINT*) override {
    if (id == movie && (flags & DISPATCH_PROPERTYPUT)) {
      name_ = platform::bstrText(given->rgvarg[0].bstrVal);
      return S_OK;
    }
    if (id == movie) {
      result->vt = VT_BSTR;
      result->bstrVal = platform::newBstr(name_);
      return S_OK;
    }
    if (id == play) {
      VARIANT_BOOL cancel = VARIANT_FALSE;
      // Automation passes arguments last to first, so element 0 is the handler's second parameter,
      // cancel, and element 1 is the name.
      VARIANT arguments[2];
      arguments[0].vt = VT_BYREF | VT_BOOL;
      arguments[0].pboolVal = &cancel;
      const CComBSTR text(name_);
      arguments[1].vt = VT_BSTR;
      arguments[1].bstrVal = text;
      // The handler has to run before this returns, since cancel lives on this stack and is read
      // on the next lines: "banned.swf" sets it, and play then answers VARIANT_FALSE.
      platform::fireControlEvent(window_, beforePlay, {arguments, nullptr, 2, 0});
      result->vt = VT_BOOL;
      result->boolVal = cancel ? VARIANT_FALSE : VARIANT_TRUE;
      return S_OK;
    }
    info->bstrDescription = platform::newBstr("No such film");
    return DISP_E_EXCEPTION;
  }

 private:
  HWND window_;
  // The creator holds the first reference, so the pointer from the factory needs no AddRef, and
  // the Release that reaches zero deletes the object.
  ULONG references_ = 1;
  std::string name_;
};

class CHost : public CWnd {
 public:
  CString asked;
  void OnBeforePlay(const CString& name, VARIANT_BOOL* cancel) {
    asked = name;
    *cancel = name == "banned.swf" ? VARIANT_TRUE : VARIANT_FALSE;
  }
  DECLARE_EVENTSINK_MAP()
};
BEGIN_EVENTSINK_MAP(CHost, CWnd)
ON_EVENT(CHost, 7, beforePlay, &CHost::OnBeforePlay)
END_EVENTSINK_MAP()

TEST(Control, IsDrivenByNumberAndAsksItsWindow) {
  CHost host;
  ASSERT_TRUE(host.CreateEx(0, nullptr, "", WS_POPUP, CRect(0, 0, 200, 100), nullptr, 0));
  CWnd player;
  // No factory is registered yet, so this must fail and leave the same object fit for the second
  // attempt.
  EXPECT_FALSE(player.CreateControl(playerClass, "", WS_VISIBLE, CRect(0, 0, 50, 50), &host, 7));
  platform::registerControl(playerClass, [](HWND window) { return new Player(window); });
  ASSERT_TRUE(player.CreateControl(playerClass, "", WS_VISIBLE, CRect(0, 0, 50, 50), &host, 7));

  player.SetProperty(movie, "intro.swf");
  CString name;
  player.GetProperty(movie, VT_BSTR, &name);
  EXPECT_EQ(name, "intro.swf");
  BOOL plays = FALSE;
  player.InvokeHelper(play, DISPATCH_METHOD, VT_BOOL, &plays);
  EXPECT_TRUE(plays);
  EXPECT_EQ(host.asked, "intro.swf");
  player.SetProperty(movie, CString("banned.swf"));
  player.InvokeHelper(play, DISPATCH_METHOD, VT_BOOL, &plays);
  EXPECT_FALSE(plays);
  try {
    // Player has no case for 113 and answers DISP_E_EXCEPTION with a description, which must
    // arrive here as an exception thrown by pointer; the handler has to free it with Delete.
    player.InvokeHelper(failing, DISPATCH_METHOD, VT_EMPTY, nullptr, 5);
    ADD_FAILURE() << "the control's error was lost";
  } catch (COleDispatchException* exception) {
    EXPECT_EQ(exception->m_strDescription, "No such film");
    exception->Delete();
  }
  host.DestroyWindow();
  // Destroying the host takes the control's window along, and a count of zero shows that the
  // references to the Player were given back.
  EXPECT_EQ(Player::alive, 0);
}

TEST(CheckListBox, KeepsItsMarksWithItsItems) {
  CWnd parent;
  ASSERT_TRUE(
      parent.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(50, 50, 250, 200), nullptr, 0));
  CCheckListBox list;
  ASSERT_TRUE(
      list.Create(WS_VISIBLE | WS_BORDER | LBS_NOTIFY, CRect(10, 10, 180, 140), &parent, 5));
  for (const char* name : {"Mail", "Browser", "Chat"}) list.AddString(name);
  // Marks "Browser", which moves from index 1 to 0 once "Mail" is deleted; the mark must move with
  // it.
  list.SetCheck(1, 1);
  list.DeleteString(0);
  EXPECT_EQ(list.GetCheck(0), 1);
  CRect row;
  list.GetItemRect(1, row);
  list.ClientToScreen(&row);
  // Row 1 is "Chat" by now. Six pixels from the left edge hits its box and sets the mark, while
  // the later click at 60 falls on the text and must leave it set.
  click({row.left + 6, row.CenterPoint().y});
  pump();
  EXPECT_EQ(list.GetCheck(1), 1);
  click({row.left + 60, row.CenterPoint().y});
  pump();
  EXPECT_EQ(list.GetCheck(1), 1);
  savePicture(parent, "checklist");
}

}  // namespace
