// The Flash control as programs see it: an automation object whose members have numbers.
#include "platform/com/module.h"
#include "platform/media/flash/flash_window.h"
#include "platform/windows/framework/controls/control_site.h"
#include "platform/windows/framework/dispatch.h"

namespace platform::flash {

namespace {

constexpr CLSID classId = platform::guid("{D27CDB6E-AE6D-11CF-96B8-444553540000}");

// Numbers by which a caller names a member: call() runs methods and reads properties, set() writes
// properties, and both give DISP_E_MEMBERNOTFOUND for a number they don't handle.
enum Member : DISPID {
  movie = 0x66,
  loop = 0x6A,
  frameNumber = 0x6B,  // from 0
  play = 0x70,
  stop = 0x71,
  rewindMovie = 0x74,
  backgroundColor = 0x7B,  // red in the high byte of three
  totalFrames = 0x7C,
  playing = 0x7D,
  stopPlay = 0x7E,
  currentFrame = 0x80,
  menu = 0x87,
  scale = 0x89,
};
// Stands for "no colour set here": set() turns it into nullopt, and call() gives it back while
// background() is empty. It can't be mistaken for a colour read back, as those lie between 0 and
// 0xFFFFFF.
constexpr LONG movieBackground = -1;

// Keeps the window's handle, not the FlashWindow, and looks that up anew at each call. So the
// automation object may outlive the window's object; calls then end in E_FAIL.
class FlashControl : public CComObjectRoot<IDispatch> {
 public:
  explicit FlashControl(HWND window) : window_(window) {}

  HRESULT Invoke(DISPID member, REFIID, LCID, WORD flags, DISPPARAMS* arguments, VARIANT* result,
                 EXCEPINFO*, UINT*) override {
    const std::shared_ptr<FlashWindow> window = FlashWindow::of(window_);
    if (!window) return E_FAIL;
    // A property put needs exactly one argument. Methods and reads go to call(), which isn't given
    // their arguments.
    if (flags & DISPATCH_PROPERTYPUT) {
      return arguments->cArgs == 1 ? set(*window, member, arguments->rgvarg[0])
                                   : DISP_E_BADPARAMCOUNT;
    }
    CComVariant answer;
    const HRESULT found = call(*window, member, answer);
    // The caller may pass no result. For a method or an unknown member the copied answer is an
    // empty variant.
    if (result) VariantCopy(result, &answer);
    return found;
  }

 private:
  HRESULT call(FlashWindow& window, DISPID member, CComVariant& answer) {
    switch (member) {
      case play:
        window.play();
        return S_OK;
      case stop:
      case stopPlay:
        window.stop();
        return S_OK;
      case rewindMovie:
        window.goTo(0);
        return S_OK;
      case movie:
        answer = CComVariant(window.path().c_str());
        return S_OK;
      case loop:
        answer = CComVariant(window.loops);
        return S_OK;
      case frameNumber:
      case currentFrame:
        answer = CComVariant(LONG{window.frame()});
        return S_OK;
      case totalFrames:
        answer = CComVariant(LONG{window.length()});
        return S_OK;
      case playing:
        answer = CComVariant(window.isPlaying());
        return S_OK;
      case backgroundColor: {
        // The mask takes off the alpha byte. Opaque white is 0xFFFFFFFF, which as a LONG is -1 and
        // would read as movieBackground; masked it is 0xFFFFFF.
        const auto color = window.background();
        answer = CComVariant(color ? static_cast<LONG>(color->rgb() & 0xFFFFFF) : movieBackground);
        return S_OK;
      }
      case menu:
        answer = menu_;
        return S_OK;
      case scale:
        answer = scale_;
        return S_OK;
      default:
        return DISP_E_MEMBERNOTFOUND;
    }
  }

  HRESULT set(FlashWindow& window, DISPID member, VARIANT& value) {
    switch (member) {
      case movie:
        window.load(std::string(eventValue<CString>(value).view()));
        return S_OK;
      case loop:
        window.loops = eventValue<LONG>(value) != 0;
        return S_OK;
      case frameNumber:
        window.goTo(eventValue<LONG>(value));
        return S_OK;
      case playing:
        eventValue<LONG>(value) ? window.play() : window.stop();
        return S_OK;
      case backgroundColor: {
        const LONG color = eventValue<LONG>(value);
        // A QColor made from a QRgb is opaque whatever its high byte holds, so 0xFF0000 gives full
        // red.
        window.setBackground(color == movieBackground
                                 ? std::nullopt
                                 : std::optional(QColor(static_cast<QRgb>(color))));
        return S_OK;
      }
      case menu:
        menu_ = value;
        return S_OK;
      case scale:
        scale_ = value;
        return S_OK;
      default:
        return DISP_E_MEMBERNOTFOUND;
    }
  }

  const HWND window_;
  // Only remembered: there is no menu, and a movie always shows whole.
  CComVariant menu_{true};
  CComVariant scale_{"ShowAll"};
};

// Initialised for its side effect: the class is registered while statics are set up, without a
// call from elsewhere.
const bool registered = [] {
  const auto make = [](HWND window) {
    // CComPtr takes a reference and Detach hands it on, so the receiver of the pointer owns one
    // reference.
    CComPtr<IUnknown> control = static_cast<IUnknown*>(new FlashControl(window));
    return control.Detach();
  };
  registerControl(classId, make, FlashWindow::windowClass);
  return true;
}();

}  // namespace

}  // namespace platform::flash
