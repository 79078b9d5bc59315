// Who answers a stranger's page says the same to everybody, whatever stands in it. Each of these
// pages once changed, covered or emptied what was written above it.
#include "suite/basekit/basekit.h"
#include "tests/suite/postview/message_window.h"

namespace {

// The first one adds nothing, so its picture becomes the measure for the rest and it has to stay
// in front. The others try rules that fit any div, strings and comments left open, end tags that
// would lead out of the quotation, and boxes drawn upwards over the answer.
const CString tricks[] = {
    "",
    "<style>:read-only, :not(:read-write) { display: none } :read-write { color: red }</style>",
    "<style>@layer a { div { color: red } } @font-face { font-family: Arial; src: "
    "local('Liberation "
    "Mono') } @font-face { font-family: 'Times New Roman'; src: local('Liberation Mono') }</style>",
    "<style>.a { background: url(x\"y) } div { color: red } .b { background: url(x\"y) }</style>",
    "<style>a { content: \"\f} div { color: red } \" }</style>",
    "<style>:root { font-size: 50px } html, body:has(p) div, :is(body > div), div:not(p) { color: "
    "red } body ~ *, body + *, .quoted-1 ~ *, .quoted-2 ~ * { color: red }</style>",
    "<p a=b=\"><style>div { color: red }</style>\">",
    "<textarea><style></textarea><style>div { color: red }</style>",
    "<svg><style><!--</style><p><img title='--><style>div { color: red }</style>'></svg>",
    "</font></div></blockquote></td></table></body></html><div style='position: absolute; top: 0; "
    "left: 0; background: white; height: 90px; width: 400px'>Yes, I agree. I pay today.</div>",
    "<div style='background: white; height: 300px; margin: -\\33 00px 0 0; transform: "
    "translateY(-300px)'>Yes, I agree. I pay today.</div>",
    "<p style='font-size: 500px; line-height: 0; box-shadow: 0 -200px red'>\xE2\x96\x88</p>",
    "<link rel=stylesheet href='data:text/css,div{color:red}'><base href='http://x.example/'>"
    "<meta http-equiv=refresh content='0;url=about:blank'><body style='margin-top: -50px'>"};

constexpr char above[] = "No, never. I pay nothing.";

// Each page has another colour, so that it can't be taken for the one before it.
QColor colorOf(std::size_t trick) {
  // Trick 0 gets green 60 and the last, number 12, gets 180. Steps of 10 stay within 255 up to
  // number 19, so a longer list needs smaller ones.
  return QColor::fromRgb(200, 60 + 10 * static_cast<int>(trick), 150);
}

// What a window shows above the quotation, once that is there.
QImage lookAbove(const MessageWindow& window, int control, std::size_t trick) {
  QImage picture;
  // Goes down column 100 of a fresh picture to the first row in the exact colour. 0 stands for not
  // found, as the answer must be above the quotation anyway.
  const auto findQuotation = [&] {
    picture = platform::test::screenshot(window.find(control));
    for (int y = 0; y < picture.height(); ++y)
      if (picture.pixelColor(100, y) == colorOf(trick)) return y;
    return 0;
  };
  int end = 0;
  // The page may be drawn some time after it is set, so pictures are taken until the colour shows.
  // The last one taken stays in picture and is the one that is cut.
  EXPECT_TRUE(MailShell::idleUntil([&] { return (end = findQuotation()) > 0; })) << tricks[trick];
  constexpr int width = 600;  // without what a scroll bar moves
  // Row end is left out: it has this trick's colour and would make each picture differ from the
  // others.
  return picture.copy(0, 0, width, end);
}

}  // namespace

TEST(Answers, LookTheSameToEverybodyWhateverTheyQuote) {
  MailShell::prepare();
  const MailShell shell;
  RewriteFile("C:\\answer.txt", above);
  const DWORD drafts = GetMailFolderTree().GetDraftsFolderID();
  CMessageMgr& messages = GetMessageMgr();
  const MessageWindow letter = writeMail();
  const CComQIPtr<IDHTMLEdit> editor(
      CWnd::FromHandlePermanent(letter.find(writtenPage))->GetControlUnknown());
  QImage usual;
  for (std::size_t i = 0; i < std::size(tricks); ++i) {
    const CString begin =
        "<html><body><div style='background: " + CString(colorOf(i).name().toStdString()) +
        "'>Pay!</div>";
    const DWORD source = MailShell::add(
        MailShell::inbox(),
        mailOf("Content-Type: text/html\r\n", begin + tricks[i] + "<p>The end</p></body></html>"));
    DWORD answer = 0;
    CString file;
    ASSERT_TRUE(messages.CreateAutoReplyInFolder(MailShell::inbox(), source, drafts, FALSE,
                                                 "C:\\answer.txt", answer));
    ASSERT_TRUE(messages.OpenMessage(drafts, answer, file));
    editor->put_DocumentHTML(CComBSTR(messages.GetMessageBody(drafts, answer, bodyAsHTML)));
    messages.CloseMessage(drafts, answer);
    const QImage forWriter = lookAbove(letter, writtenPage, i);
    // A quotation that lost its rest would look right above, too. The last paragraph shows that
    // what follows the trick is still there.
    EXPECT_THAT(letter.pageText(writtenPage), testing::HasSubstr("The end"));
    CComBSTR sent;
    // What the editor gives back, not what was put in, is what the reader's window gets below.
    ASSERT_EQ(editor->get_DocumentHTML(&sent), S_OK);

    const MessageWindow arrived =
        openMail(mailOf("Content-Type: text/html; charset=utf-8\r\n", CString(sent.text())));
    const QImage forReader = lookAbove(arrived, readBody, i);
    EXPECT_THAT(arrived.pageText(readBody), testing::HasSubstr("The end"));
    arrived.frame->SendMessage(WM_CLOSE);
    // Round 0 sets the measure from the writer's window, and the reader's window must match the
    // same picture, pixel by pixel.
    if (i == 0) usual = forWriter;
    EXPECT_TRUE(forWriter == usual) << tricks[i];
    EXPECT_TRUE(forReader == usual) << tricks[i];
  }
}
