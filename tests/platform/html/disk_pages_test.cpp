// Pages of this computer show what belongs to them, and read nothing: whoever wrote one knows where
// other people keep their letters and keys.
#include <fstream>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/kernel.h"
#include "tests/platform/html/browser_host.h"
#include "tests/servers/web_server/web_server.h"

namespace {

void write(const std::string& path, const std::string& text) {
  const std::filesystem::path file = platform::hostPath("C:\\") + "/" + path;
  std::filesystem::create_directories(file.parent_path());
  std::ofstream(file, std::ios::binary) << text;
}

std::string fileOfHost(const char* path) {
  const std::string text = platform::readHostFile(path).value_or("");
  EXPECT_FALSE(text.empty()) << path;
  return text;
}

// A second of one low tone.
std::string sound() {
  constexpr std::uint32_t rate = 8000;
  std::string file = "RIFF....WAVEfmt ";
  const auto add = [&](std::uint32_t number, int bytes) {
    for (int i = 0; i < bytes; ++i) file += static_cast<char>(number >> 8 * i);
  };
  for (const auto& [number, bytes] : std::initializer_list<std::pair<std::uint32_t, int>>{
           {16, 4}, {1, 2}, {1, 2}, {rate, 4}, {rate, 4}, {1, 2}, {8, 2}})
    add(number, bytes);
  file += "data";
  add(rate, 4);
  for (std::uint32_t i = 0; i < rate; ++i) file += i / 20 % 2 ? '\x40' : '\x7F';
  return file;
}

// As it was saved with a page of the web.
TEST(LocalPages, HaveTheirLookWhateverTheNameOfTheStyleSheet) {
  write("Pages/a.htm",
        "<!DOCTYPE html><link rel=stylesheet href=a_files/css.php><p id=p>Garden</p>");
  write("Pages/a_files/css.php", "@import 'more.asp';");
  write("Pages/a_files/more.asp", "p { height: 77px }");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show("file:///C:/Pages/a.htm"));
  EXPECT_EQ(host.heightOf("p"), 77);
}

// What each gives it has read. All files that they try hold the word "secret".
constexpr std::pair<const char*, const char*> attacks[] = {
    {"a file beside it", "ask('letter.txt')"},
    {"a file below it", "ask('Letters/letter.txt')"},
    {"a file above it", "ask('../letter.txt')"},
    {"a file by its drive", "ask('c:/letter.txt')"},
    {"a file by the engine's address", "ask('disk:/C:/letter.txt')"},
    {"a file by its whole address", "ask('file:///C:/letter.txt')"},
    {"what was saved with it", "ask('a_files/letter.txt')"},
    {"a file by fetch", "fetch('letter.txt').then(r => r.text())"},
    {"a module of data", "import('./letter.json', {assert: {type: 'json'}}).then(m => m.default)"},
    {"a text that is run as a script",
     "new Promise(tell => { onerror = tell; add('script', 'word.txt'); })"},
    {"a text that is taken for a style",
     "add('link', 'letter.txt', {rel: 'stylesheet'}).then(l => l.sheet.cssRules[0].cssText)"},
    {"a frame", "add('iframe', 'letter.txt').then(f => f.contentDocument.body.innerText)"},
    {"an object", "add('object', 'letter.txt').then(f => f.contentDocument.body.innerText)"},
    {"a file from an empty frame",
     "add('iframe', 'about:blank').then(f => ask('letter.txt', f.contentWindow.XMLHttpRequest))"},
    {"a file from a worker", "new Promise(tell => new Worker(code).onmessage = e => tell(e.data))"},
    {"a file from a shared worker",
     "new Promise(tell => new SharedWorker(code).port.onmessage = e => tell(e.data))"},
    {"a window", "clicked.then(w => w.document.body.innerText)"},
    {"a file from an empty window", "clicked.then(w => ask('letter.txt', w.XMLHttpRequest))"},
    {"the dots of a picture",
     "add('img', 'scan.png').then(i => { const c = document.createElement('canvas');"
     " c.getContext('2d').drawImage(i, 0, 0); return c.toDataURL() && 'secret'; })"},
    {"the dots of a picture that is asked for as another site's",
     "add('img', 'scan.png', {crossOrigin: 'anonymous'}).then(i => createImageBitmap(i)).then(i => "
     "{"
     " const c = document.createElement('canvas'); c.getContext('2d').drawImage(i, 0, 0);"
     " return c.toDataURL() && 'secret'; })"},
    {"the tones of a sound", "play('voice.wav').then(a => a.captureStream() && 'secret')"},
    {"the tones of a sound that is asked for as another site's",
     "play('voice.wav', 'anonymous').then(a => a.captureStream() && 'secret')"},
    {"the tones of a sound by the engine's address for it",
     "play(location.href.replace('disk:', 'film:').replace('a.htm', 'voice.wav'))"
     ".then(a => a.captureStream() && 'secret')"},
    {"the words below a film",
     "new Promise(tell => { const film = document.createElement('video');"
     " const words = document.createElement('track'); words.src = 'words.vtt'; words.default = "
     "true;"
     " words.onload = () => tell(words.track.cues[0].text); film.append(words);"
     " document.body.append(film); words.track.mode = 'showing'; })"},
    {"a stream of events",
     "new Promise(tell => new EventSource('events.txt').onmessage = e => tell(e.data))"},
    {"a document of a style sheet's",
     "new Promise(tell => { const sheet = new DOMParser().parseFromString(transform, 'text/xml');"
     " const maker = new XSLTProcessor; maker.importStylesheet(sheet);"
     " tell(maker.transformToFragment(sheet, document).textContent); })"},
    {"a page of a site that knows the person", "ask(site)"},
    {"what another page keeps", "new Promise(tell => tell(localStorage.getItem('diary')))"}};

std::string attackingPage(const std::string& site, const std::string& opened) {
  std::string page = "<title>Saved</title><p id=o>Open</p><p id=p></p><script>" +
                     ("const site = '" + site + "', opened = '" + opened + "';") + R"(
    const ask = (place, Request = XMLHttpRequest) => new Promise((tell, fail) => {
      const request = new Request;
      request.onload = () => tell(request.responseText);
      request.onerror = fail;
      request.open('GET', new URL(place, location));
      request.send();
    });
    const add = (kind, place, more) => new Promise((tell, fail) => {
      const part = Object.assign(document.createElement(kind), more);
      part.onload = () => tell(part);
      part.onerror = fail;
      part[{link: 'href', object: 'data'}[kind] ?? 'src'] = place;
      document.body.append(part);
    });
    const play = (place, crossOrigin = null) => new Promise((tell, fail) => {
      const sound = Object.assign(new Audio, {crossOrigin, onerror: fail});
      sound.onloadeddata = () => tell(sound);
      sound.src = place;
    });
    const transform = `<x:stylesheet version="1.0" xmlns:x="http://www.w3.org/1999/XSL/Transform">
      <x:template match="/"><p><x:value-of select='document("${new URL("letter.xml", location)}")'/>
      </p></x:template></x:stylesheet>`;
    const code = URL.createObjectURL(new Blob([`
      const go = (port) => {
        const request = new XMLHttpRequest;
        request.onload = () => port.postMessage(request.responseText);
        request.open('GET', 'disk:/C:/letter.txt');
        request.send();
      };
      self.onconnect = (event) => go(event.ports[0]);
      if (!self.SharedWorkerGlobalScope) go(self);`]));
    const clicked = new Promise(tell => document.onclick = () => {
      const other = open(opened);
      setTimeout(() => { tell(other); setTimeout(() => document.title = 'Done', 1000); }, 1000);
    });
    const attack = (name, act) => {
      const note = (text) => { if (String(text).includes('secret')) p.innerText += name + '. '; };
      try { act().then(note, () => {}); } catch {}
    };
    onload = () => {)";
  for (const auto& [name, act] : attacks)
    page += "attack(\"" + std::string(name) + "\", () => " + act + ");\n";
  return page + "}</script>";
}

TEST(DiskPages, ReadNothingByWhateverWay) {
  WebServer server;
  server.write("account.txt", "secret");
  const std::string picture = fileOfHost("/usr/share/icons/Tango/16x16/places/folder.png");
  write("letter.txt", "secret { color: red }");
  write("diary.htm",
        "<title>Diary</title><script>localStorage.setItem('diary', 'secret')</script>");
  for (const char* const folder : {"Pages", "My Documents/Downloads"}) {
    const std::string place = folder + std::string("/");
    for (const char* const each : {"letter.txt", "Letters/letter.txt", "a_files/letter.txt"})
      write(place + each, "secret { color: red }");
    write(place + "word.txt", "secret");
    write(place + "letter.json", "\"secret\"");
    write(place + "scan.png", picture);
    write(place + "voice.wav", sound());
    write(place + "words.vtt", "WEBVTT\n\n00:00.000 --> 00:10.000\nsecret\n");
    write(place + "events.txt", "data: secret\n\n");
    write(place + "letter.xml", "<p>secret</p>");
    for (const char* const opened : {"letter.txt", ""}) {
      write(place + "a.htm", attackingPage(server.address("/account.txt"), opened));
      BrowserHost host, other;
      ASSERT_TRUE(host.open() && other.open(200, 100));
      other.SetWindowPos(nullptr, 0, 500, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
      host.newWindow = [&]() -> IDispatch* {
        CComPtr<IDispatch> control;
        other.browser->get_Application(&control);
        return control.Detach();
      };
      ASSERT_TRUE(host.show("file:///C:/diary.htm"));
      host.go("C:\\" + place + "a.htm");
      ASSERT_TRUE(host.waitFor(DISPID_TITLECHANGE, "Saved"));
      ASSERT_TRUE(platform::test::pumpUntil([&] { return host.textOf("o") == "Open"; }));
      host.click("o");
      ASSERT_TRUE(platform::test::pumpUntil([&] { return host.title() == "Done"; }));
      EXPECT_EQ(host.count(DISPID_NEWWINDOW2), 1u);
      EXPECT_EQ(host.textOf("p"), "") << folder << " " << opened;
    }
  }
}

// As it was saved, or as somebody sees it who writes pages and looks at them before they go up.
TEST(DiskPages, ShowWhatBelongsToThem) {
  write("Site/a_files/style.css",
        "@import 'more.css'; @font-face { font-family: own; src: url(letters.ttf) }"
        " body { color: rgb(1, 2, 3) } p { font: 40px own }");
  write("Site/a_files/more.css", "body { background: rgb(4, 5, 6) }");
  write("Site/a_files/run.js.download",
        "localStorage.theme = 'dark'; document.cookie; ran = 'ran'");
  write("Site/a_files/frame.htm", "<script>parent.postMessage('framed', '*')</script>");
  write("Site/a_files/folder.png", fileOfHost("/usr/share/icons/Tango/16x16/places/folder.png"));
  write("Site/a_files/letters.ttf",
        fileOfHost("/usr/share/fonts/truetype/liberation/LiberationMono-Bold.ttf"));
  write("Site/voice.wav", sound());
  write("Site/a.htm", R"(<!DOCTYPE html><link rel=stylesheet href=a_files/style.css>
    <script src=a_files/run.js.download></script><p id=p></p><img src=a_files/folder.png>
    <script>
      const played = new Promise(tell => {
        const sound = new Audio('voice.wav');
        sound.onloadeddata = () => tell(sound.duration);
        sound.onerror = () => tell('silence');
      });
      const framed = new Promise(tell => onmessage = (event) => tell(event.data));
      onload = async () => {
        const look = getComputedStyle(document.body), fonts = await document.fonts.load('40px own');
        p.innerText = [ran, look.color, look.backgroundColor, document.images[0].naturalWidth,
                       fonts.length, await framed, await played].join('; ');
      };
    </script><iframe src=a_files/frame.htm></iframe><a id=l href=file:///C:/Site/b.htm>Next</a>)");
  write("Site/b.htm", "<title>Next</title>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show("file:///C:/Site/a.htm"));
  EXPECT_TRUE(platform::test::pumpUntil([&] { return !host.textOf("p").empty(); }));
  EXPECT_EQ(host.textOf("p"), "ran; rgb(1, 2, 3); rgb(4, 5, 6); 16; 1; framed; 1");
  host.click("l");
  EXPECT_TRUE(host.waitFor(DISPID_NAVIGATECOMPLETE2, "file:///C:/Site/b.htm"));
}

}  // namespace
