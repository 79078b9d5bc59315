"""The web server: the provider's own pages, and those of its subscribers."""
import contextlib
import html
import http.server
import os
import re
import string
import urllib.parse

from webspace import QUOTA

PAGES = os.path.join(os.path.dirname(os.path.abspath(__file__)), "pages")


def page(name, **values):
    with open(os.path.join(PAGES, name), encoding="utf-8") as file:
        return string.Template(file.read()).substitute(values)


def framed(title, body):
    return page("frame.html", title=html.escape(title), body=body)


def link(address, text):
    return f'<li><a href="{html.escape(address, quote=True)}">{html.escape(text)}</a></li>'


class Request(http.server.SimpleHTTPRequestHandler):
    """What begins with "/~NAME/" is a file of that subscriber, with all that files can do."""
    server_version = "Quorvanta"
    protocol_version = "HTTP/1.1"

    def do_GET(self):
        self._answer(super().do_GET)

    def do_HEAD(self):
        self._answer(super().do_HEAD)

    def log_message(self, *_):
        pass

    def translate_path(self, path):
        name, rest = self._member(path)
        self.directory = self.server.webspace.of(name)
        return super().translate_path(rest)

    def _member(self, path):
        """The name and the path behind it; no name for the provider's own pages."""
        parts = re.fullmatch(r"/~([^/]+)(/.*)?", urllib.parse.unquote(path.partition("?")[0]))
        if not parts or not self.server.subscribers.knows(parts[1]):
            return None, path
        return parts[1].lower(), urllib.parse.quote(parts[2] or "/")

    def list_directory(self, path):
        """Only a web space without a start page comes here."""
        name, _ = self._member(self.path)
        files = sorted(os.listdir(path))
        self._send(framed(f"Pages of {name}",
                          "<ul>" + "".join(link(urllib.parse.quote(file), file) for file in files) +
                          "</ul>" if files else f"<p>{name} has put up no page yet.</p>"))

    def _path_here(self):
        """Where a page of one of the provider's names lies: "/help/" for that of support, "/~joe/" for
        "joe.home"."""
        host = self.headers.get("Host", "").lower().partition(":")[0]
        name = host.removesuffix("." + self.server.subscribers.domain)
        if name == "support" and self.path == "/":
            return "/help/"
        member = name.removesuffix(".home")
        if member not in (name, "ftp") and not self.path.startswith(f"/~{member}/"):
            return f"/~{member}{self.path}"
        return self.path

    def _answer(self, send_file):
        self.path = self._path_here()
        name, _ = self._member(self.path)
        if name:
            send_file()
            return
        address = urllib.parse.urlsplit(self.path)
        query = urllib.parse.parse_qs(address.query)
        for pattern, show in PLACES:
            if place := re.fullmatch(pattern, address.path):
                text = show(self, query, *place.groups())
                if text:
                    self._send(text)
                    return
        self.send_error(404, "There is no such page")

    def _send(self, text):
        body = text.encode()
        self.send_response(200)
        self.send_header("Content-Type", "text/html; charset=utf-8")
        self.send_header("Content-Length", str(len(body)))
        self.end_headers()
        if self.command != "HEAD":
            self.wfile.write(body)

    # --- The provider's pages

    def _start(self, _):
        return framed("Welcome to Quorvanta", page("start.html"))

    def _side_panel(self, _):
        return framed("Outrider", page("outrider.html"))

    def _help(self, _):
        return framed("Help", page("help.html", domain=self.server.subscribers.domain, quota=QUOTA))

    def _webspace(self, _):
        return framed("Your web space", page("webspace.html", quota=QUOTA))

    def _members(self, _):
        members = [name for name, _ in self._published()]
        return framed("Pages of subscribers",
                      "<ul>" + "".join(link(f"/~{name}/", name) for name in members) + "</ul>"
                      if members else "<p>Nobody has put up a page yet.</p>")

    def _search(self, query):
        words = " ".join(query.get("q", [])).lower().split()
        found = [link(f"/~{name}/{urllib.parse.quote(file)}", f"{file} of {name}")
                 for name, files in self._published() for file, text in files.items()
                 if words and all(word in text for word in words)]
        again = page("start.html").partition("</form>")[0] + "</form>"
        result = f"<ul>{''.join(found)}</ul>" if found else "<p>Nothing was found.</p>"
        return framed("Search", again + (result if words else ""))

    def _quota(self, _, name):
        if not self.server.subscribers.knows(name):
            return None
        usage = round(self.server.webspace.usage(name), 2)
        return framed(f"Web space of {name}", f"<p>Your disk quota is:  {QUOTA} megabytes</p>"
                                              f"<p>Total: {usage} megabytes</p>")

    def _published(self):
        """Subscribers with pages, and the small letters of each page."""
        folder = self.server.webspace.folder
        for name in sorted(os.listdir(folder)):
            files = {}
            for file in sorted(os.listdir(os.path.join(folder, name))):
                if file.lower().endswith((".htm", ".html")):
                    with contextlib.suppress(OSError):  # its owner has just deleted it
                        with open(os.path.join(folder, name, file), encoding="latin-1") as text:
                            files[file] = text.read().lower()
            if files:
                yield name, files


PLACES = (
    (r"/|/index\.html?", Request._start), (r"/AL/Search", Request._search),
    (r"/AL/Outrider", Request._side_panel), (r"/AL/Quota/([^/]+)", Request._quota),
    (r"/help/?", Request._help), (r"/members/?", Request._members),
    (r"/benefits/6mb\.html", Request._webspace),
)


class WebServer(http.server.ThreadingHTTPServer):
    daemon_threads = True
    block_on_close = False

    def __init__(self, subscribers, webspace, port):
        super().__init__(("127.0.0.1", port), Request)
        self.subscribers = subscribers
        self.webspace = webspace
