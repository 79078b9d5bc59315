/*
 * Numbers the frames of a page and matches the engine's loads with the frames that speak up later.
 * frameFor() can give a new load a number before its frame is known; begins() learns the frame's
 * path and claims that number, and completes() reports the end. leaves() notes a click, which
 * tells frameFor() the frame that navigates until takeTarget() has used it up.
 */
#include "platform/html/engine/page_frames.h"

#include <QJsonArray>

#include "platform/html/engine/addresses.h"

namespace platform::html {

void PageFrames::clear() {
  // lastFrame_ goes on counting, so a number of the former page isn't given again.
  frames_.clear();
  newFrames_.clear();
  leaving_ = {};
}

std::optional<QString> PageFrames::pathOf(int frame) const {
  if (frame == 0) return QString();
  for (const auto& [path, each] : frames_)
    if (each.number == frame) return path;
  return std::nullopt;
}

int PageFrames::numberAt(const QString& path) const {
  const auto frame = frames_.find(path);
  // 0 is the page itself, but also the answer for an unknown path.
  return frame == frames_.end() ? 0 : frame->second.number;
}

std::vector<PageLink> PageFrames::linksAt(const QString& path) const {
  const auto frame = frames_.find(path);
  return frame == frames_.end() ? std::vector<PageLink>() : frame->second.links;
}

void PageFrames::leaves(const QString& path, const QJsonObject& about) {
  std::vector<PageLink>& links = frames_[path].links;
  links.clear();
  for (const QJsonValue& each : about["links"].toArray())
    links.push_back({each["kind"].toString(), programAddress(each["address"].toString()),
                     each["target"].toString()});
  leaving_.isFresh = true;
  leaving_.to = about["to"].isNull() ? std::nullopt : std::optional(about["to"].toString());
  leaving_.target = about["target"].toString();
}

QString PageFrames::takeTarget() {
  return std::exchange(leaving_.isFresh, false) ? leaving_.target : QString();
}

// Qt 6.4 doesn't tell which frame asks. A frame's first load gets a new number; a link that the
// person has followed was seen by page_script.js.
int PageFrames::frameFor(const QUrl& address, QWebEnginePage::NavigationType type) {
  const bool isKnown =
      type != QWebEnginePage::NavigationTypeOther && type != QWebEnginePage::NavigationTypeTyped;
  if (isKnown) {
    const auto told = leaving_.isFresh && leaving_.to ? frames_.find(*leaving_.to) : frames_.end();
    // Without a fresh click that names a known frame, the first one in the order of paths is
    // taken, leaving out the page itself.
    const auto any = std::find_if(frames_.begin(), frames_.end(),
                                  [](const auto& each) { return !each.first.isEmpty(); });
    if (const auto frame = told != frames_.end() ? told : any; frame != frames_.end()) {
      frame->second.isLoading = true;
      return frame->second.number;
    }
  }
  newFrames_[++lastFrame_] = programAddress(address);
  return lastFrame_;
}

std::optional<int> PageFrames::begins(const QString& path, const QString& address) {
  Frame& frame = frames_[path];
  frame.links.clear();
  auto load = std::find_if(newFrames_.begin(), newFrames_.end(),
                           [&](const auto& each) { return each.second == address; });
  // An address that fits no load, perhaps after a redirect, takes the oldest number: with 3 and 4
  // waiting, 3. An empty page doesn't, or it would use up the number of a load that is still on
  // its way.
  if (load == newFrames_.end() && address != "about:blank") load = newFrames_.begin();
  if (load != newFrames_.end()) {
    frame.number = load->first;
    frame.isLoading = true;
    newFrames_.erase(load);
  }
  // A frame with no load to claim needs a number too, as pathOf() takes 0 for the page itself.
  if (frame.number == 0) frame.number = ++lastFrame_;
  return frame.isLoading ? std::optional(frame.number) : std::nullopt;
}

std::optional<int> PageFrames::completes(const QString& path) {
  const auto frame = frames_.find(path);
  // The flag falls with the first report, so a second one for the same load gives nothing.
  if (frame == frames_.end() || !std::exchange(frame->second.isLoading, false)) return std::nullopt;
  return frame->second.number;
}

}  // namespace platform::html
