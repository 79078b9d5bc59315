/*
 * Lets a program paint pages on an image in memory and turns them into a PDF, which goes to the
 * `lp` command or stays as the file the caller named. createPrinterContext ties a Paper to a
 * device context; StartDoc then gives it a Job, StartPage whitens the image, EndPage copies it
 * into the PDF, and EndDoc completes the file and hands it on. The Job's presence is the state:
 * there is one at most for each context, and pages are refused without it. A lock guards the table
 * of papers, and each surface has its own for the pixels.
 */
#include "platform/windows/painting/printer.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QPageLayout>
#include <QPainter>
#include <QPdfWriter>
#include <QSaveFile>
#include <map>
#include <mutex>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/windows/painting/host_text.h"
#include "platform/windows/painting/surface.h"

namespace platform {

namespace {

// A PDF file that exists only once it is complete. That for the printer is a temporary one.
struct Job {
  Job(const std::string& host, bool printed)
      : path(host), toPrinter(printed), file(QString::fromStdString(host)), writer(&file) {}
  // Runs before the members end, and on every way out of a job, so the temporary file goes whether
  // or not it was printed.
  ~Job() {
    if (toPrinter) unlink(path.c_str());
  }

  const std::string path;
  const bool toPrinter;
  // The order of these three matters: members end in reverse, so the painter finishes before the
  // writer it paints on, and the writer before its file. Without a commit QSaveFile discards what
  // was written.
  QSaveFile file;
  QPdfWriter writer;
  QPainter painter;  // from the first page on
};

struct Paper {
  std::string printer;
  std::shared_ptr<Surface> surface;
  QPageLayout layout;
  int copies = 1;
  std::unique_ptr<Job> job;
};

std::mutex papersLock;
std::map<DWORD, std::shared_ptr<Paper>>& papers() {
  // Never destroyed, so threads still running at exit find the map intact.
  static auto& all = *new std::map<DWORD, std::shared_ptr<Paper>>;
  return all;
}
std::shared_ptr<Paper> paperOf(HDC context) {
  const std::lock_guard guard(papersLock);
  const auto found = papers().find(context.number());
  if (found != papers().end()) return found->second;
  SetLastError(ERROR_INVALID_HANDLE);
  return nullptr;
}

bool sendToPrinter(const std::string& path, const PrintOrder& order,
                   const std::string& title = {}) {
  std::vector<std::string> words{"lp", "-s", "-n", std::to_string(order.copies)};
  if (!order.printer.empty()) words.insert(words.end(), {"-d", order.printer});
  if (!title.empty()) words.insert(words.end(), {"-t", title});
  // The "--" ends the options, so a path that begins with a dash still counts as a file.
  words.insert(words.end(), {"--", path});
  std::vector<char*> arguments;
  // These pointers borrow the strings in `words`, which must not change until the process has been
  // started.
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  pid_t id = 0;
  if (posix_spawnp(&id, "lp", nullptr, nullptr, arguments.data(), environ) != 0) return false;
  int status = 0;
  // A signal can interrupt the wait; it is then taken up again.
  while (waitpid(id, &status, 0) < 0 && errno == EINTR) {
  }
  return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

}  // namespace

std::string newPrintFile() {
  char folder[MAX_PATH] = {}, name[MAX_PATH] = {};
  GetTempPath(sizeof folder, folder);
  return GetTempFileName(folder, "PRN", 0, name) ? hostPath(name) : std::string();
}

// Takes over the file: it is deleted whether printing worked or not, and only after `lp` has
// ended.
bool printFile(const std::string& path, const PrintOrder& order) {
  const bool printed = sendToPrinter(path, order);
  unlink(path.c_str());
  return printed;
}

HDC createPrinterContext(LPCSTR printer, const DEVMODE* settings) {
  auto paper = std::make_shared<Paper>();
  paper->printer = printer ? printer : "";
  // Anything but Letter becomes A4, and anything but landscape becomes portrait; dmFields is not
  // consulted.
  const bool letter = settings && settings->dmPaperSize == DMPAPER_LETTER;
  const bool across = settings && settings->dmOrientation == DMORIENT_LANDSCAPE;
  paper->layout = QPageLayout(QPageSize(letter ? QPageSize::Letter : QPageSize::A4),
                              across ? QPageLayout::Landscape : QPageLayout::Portrait, QMarginsF());
  // A count of 0 or less means one copy.
  paper->copies = settings ? std::clamp<int>(settings->dmCopies, 1, 9999) : 1;
  paper->surface = std::make_shared<Surface>();
  // The image covers the sheet without its margins: Letter upright has 2550 x 3300 dots at 300 per
  // inch, less 75 on each side makes 2400 x 3150.
  const QSize size = paper->layout.fullRectPixels(printerResolution).size() -
                     2 * QSize(printerMargin, printerMargin);
  paper->surface->image = QImage(size, QImage::Format_RGB32);
  paper->surface->image.fill(Qt::white);
  DrawingTarget target;
  target.surface = paper->surface;
  target.visible = QRegion(QRect({0, 0}, size));
  target.resolution = printerResolution;
  target.printer = true;
  const HDC context = createWindowContext(target);
  const std::lock_guard guard(papersLock);
  papers()[context.number()] = std::move(paper);
  return context;
}

void forgetPrinterContext(HDC context) {
  std::shared_ptr<Paper> paper;  // ends outside the lock
  const std::lock_guard guard(papersLock);
  const auto found = papers().find(context.number());
  if (found == papers().end()) return;
  paper = std::move(found->second);
  papers().erase(found);
}

}  // namespace platform

using namespace platform;

int StartDoc(HDC context, const DOCINFO* document) {
  const auto paper = paperOf(context);
  // A second StartDoc fails until the first job has ended or been aborted.
  if (!paper || paper->job) return SP_ERROR;
  const LPCSTR output = document ? document->lpszOutput : nullptr;
  const bool toPrinter = !output || !*output;
  const std::string host = toPrinter ? newPrintFile() : hostPath(output);
  if (host.empty()) return SP_ERROR;
  auto job = std::make_unique<Job>(host, toPrinter);
  if (!job->file.open(QIODevice::WriteOnly)) return SP_ERROR;
  job->writer.setPageLayout(paper->layout);
  job->writer.setResolution(printerResolution);
  if (document && document->lpszDocName)
    job->writer.setTitle(platform::hostText(document->lpszDocName));
  // The paper gets the job only once its file is open and set up; a failure before this leaves the
  // context free for another try.
  paper->job = std::move(job);
  return 1;
}

int StartPage(HDC context) {
  const auto paper = paperOf(context);
  if (!paper || !paper->job) return SP_ERROR;
  const std::lock_guard guard(paper->surface->lock);
  // Removes the previous page, which would otherwise show through on the next.
  paper->surface->image.fill(Qt::white);
  return 1;
}

int EndPage(HDC context) {
  const auto paper = paperOf(context);
  if (!paper || !paper->job) return SP_ERROR;
  Job& job = *paper->job;
  // begin() already opens the first page, so newPage() is only for later ones; calling it at once
  // would leave an empty sheet in front.
  const bool begun = job.painter.isActive() ? job.writer.newPage() : job.painter.begin(&job.writer);
  if (!begun) return SP_ERROR;
  // Without this hint Qt may store the page as a lossy JPEG, which blurs letters.
  job.painter.setRenderHint(QPainter::LosslessImageRendering);
  const std::lock_guard guard(paper->surface->lock);
  // Writer and image share one resolution, so a dot stays a dot; the offset restores the margin
  // left out of the image.
  job.painter.drawImage(QPoint(printerMargin, printerMargin), paper->surface->image);
  return 1;
}

int EndDoc(HDC context) {
  const auto paper = paperOf(context);
  if (!paper || !paper->job) return SP_ERROR;
  // Taken out of the paper first, so the context can start a new document however this one ends.
  const std::unique_ptr<Job> job = std::move(paper->job);
  if (!job->painter.isActive()) return 1;  // there was nothing to print
  // end() completes the PDF and commit() puts it at its path, so both must come before `lp` reads
  // that path.
  if (!job->painter.end() || !job->file.commit()) return SP_ERROR;
  const std::string title = job->writer.title().toStdString();
  const PrintOrder order{paper->printer, paper->copies};
  return !job->toPrinter || sendToPrinter(job->path, order, title) ? 1 : SP_ERROR;
}

int AbortDoc(HDC context) {
  const auto paper = paperOf(context);
  if (!paper) return SP_ERROR;
  // The uncommitted file is discarded with the job. With no job this does nothing and still
  // succeeds.
  paper->job.reset();
  return 1;
}
