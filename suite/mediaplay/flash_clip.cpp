/*
 * Shows a Flash movie in a dialog that answers the messages of an MCI window, so that the play bar
 * can drive both alike. The size comes from the file's header, or from the dialog's own area when
 * the header gives none. Create loads the movie into the control that OnInitDialog made and notes
 * the first and last frame, on which later answers and seeks rest.
 */
#include "suite/mediaplay/flash_clip.h"

#include "platform/media/mci.h"
#include "suite/mediaplay/resource.h"

namespace {

constexpr UINT messageReturnFocus = 0x1400;

// Behind the file's length: a number of bits, then so many for each side, in twentieths of a pixel.
class SideReader {
 public:
  explicit SideReader(std::span<const BYTE> bytes) : m_bytes(bytes) {}

  // Takes the bits from the highest of each byte downwards. Over five bits the number is signed:
  // 111110 starts as -1, stays -1 through the ones and ends as -2. Past the end it gives 0, and
  // Failed stays set.
  int Read(int count) {
    int value = 0;
    for (int i = 0; i < count; ++i, ++m_place) {
      if (m_place / 8 >= m_bytes.size()) {
        m_failed = true;
        return 0;
      }
      const int bit = m_bytes[m_place / 8] >> (7 - m_place % 8) & 1;
      value = i == 0 && count > 5 ? -bit : value * 2 + bit;  // the first one is the sign
    }
    return value;
  }
  bool Failed() const { return m_failed; }

 private:
  std::span<const BYTE> m_bytes;
  std::size_t m_place = 0;
  bool m_failed = false;
};

}  // namespace

std::optional<CSize> flashClipSize(const CString& path) {
  constexpr std::size_t sizePlace = 8;
  // Enough for the widest case: 5 bits and four sides of 31 make 129 bits, which 17 bytes hold.
  BYTE header[sizePlace + 17] = {};
  CFile file;
  if (!file.Open(path, CFile::modeRead | CFile::shareDenyNone)) return std::nullopt;
  const UINT length = file.Read(header, sizeof header);
  if (length <= sizePlace || std::memcmp(header, "FWS", 3) != 0) return std::nullopt;
  SideReader reader({header + sizePlace, length - sizePlace});
  const int width = reader.Read(5);
  // The reads have to keep the file's order: left, right, top, bottom. Sides of 0 and 11000 make
  // 550 pixels.
  const int left = reader.Read(width), right = reader.Read(width);
  const int top = reader.Read(width), bottom = reader.Read(width);
  const CSize size(right / 20 - left / 20, bottom / 20 - top / 20);
  const bool fits = size.cx > 0 && size.cx <= GetSystemMetrics(SM_CXSCREEN) && size.cy > 0 &&
                    size.cy <= GetSystemMetrics(SM_CYSCREEN);
  if (reader.Failed() || !fits) return std::nullopt;
  return size;
}

CFlashClipDlg::CFlashClipDlg(const CString& path, CWnd* parent)
    : CDialog(IDD_FLASH_CLIP, parent), m_strPath(path) {}

bool CFlashClipDlg::Create(CWnd* owner) {
  // Creating the dialog runs OnInitDialog, so the control has its window by now if it could be
  // made.
  if (!CDialog::Create(IDD_FLASH_CLIP, owner) || !m_movie.m_hWnd) return false;
  Resize(100);
  m_movie.SetMovie("FILE://" + m_strPath);
  m_movie.SetLoop(FALSE);
  m_movie.SetMenu(FALSE);
  m_movie.SetScale("ShowAll");
  m_movie.StopPlay();
  m_lStart = m_movie.GetFrameNum();
  m_lEnd = m_movie.GetTotalFrames();
  return true;
}

BOOL CFlashClipDlg::OnInitDialog() {
  CDialog::OnInitDialog();
  CRect area;
  GetClientRect(&area);
  m_size = flashClipSize(m_strPath).value_or(area.Size());
  m_movie.Create(nullptr, WS_CHILD | WS_VISIBLE, area, this, IDC_MOVIE);
  // Posted, not sent, so the focus goes back to the parent after the dialog is set up.
  PostMessage(messageReturnFocus);
  return TRUE;
}

void CFlashClipDlg::Resize(int percent) {
  const CSize size(m_size.cx * percent / 100, m_size.cy * percent / 100);
  for (CWnd* const window : {static_cast<CWnd*>(this), static_cast<CWnd*>(&m_movie)})
    window->SetWindowPos(nullptr, 0, 0, size.cx, size.cy, SWP_NOZORDER | SWP_NOACTIVATE);
}

LRESULT CFlashClipDlg::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
  if (const auto answer = Answer(message, lParam)) return *answer;
  return CDialog::WindowProc(message, wParam, lParam);
}

std::optional<LRESULT> CFlashClipDlg::Answer(UINT message, LPARAM lParam) {
  switch (message) {
    case MCIWNDM_SETZOOM:
      Resize(static_cast<int>(lParam));
      return 0;
    case MCIWNDM_GETSTART:
      return m_lStart;
    case MCIWNDM_GETLENGTH:
    case MCIWNDM_GETEND:
      return m_lEnd;
    case MCIWNDM_GET_SOURCE:
      GetWindowRect(reinterpret_cast<RECT*>(lParam));
      return 0;
    case MCIWNDM_GETMODE:
      return m_movie.GetPlaying() ? MCI_MODE_PLAY : MCI_MODE_PAUSE;
    case MCIWNDM_GETPOSITION:
      // The bar compares this with the number of frames: in a movie of 100, frame 99 gives 100,
      // the end.
      return m_movie.CurrentFrame() + 1;
    case MCI_PLAY:
    case MCI_RESUME:
      m_movie.Play();
      return 0;
    case MCI_STOP:
    case MCI_PAUSE:
      m_movie.Stop();
      return 0;
    case MCI_SEEK:
      return Seek(static_cast<LONG>(lParam));
    case messageReturnFocus:
      GetParent()->SetFocus();
      return 0;
    case WM_CLOSE:
      DestroyWindow();
      return 0;
    default:
      return std::nullopt;
  }
}

LRESULT CFlashClipDlg::Seek(LONG frame) {
  // MCIWND_START is negative too and means the beginning. Places past the end become the last one.
  if (frame < 0 && frame != MCIWND_END) {
    m_movie.Rewind();
    m_movie.Stop();
    return 0;
  }
  if (frame == MCIWND_END || frame > m_lEnd) frame = m_lEnd;
  m_movie.SetFrameNum(frame);
  return frame;
}
