/*
 * Leads one caller's session with a channel: it gets the signed list from the server, fetches the
 * contents that the store lacks and then delivers the version. Work on the channel begins with a
 * Work object, which holds the channel and refuses calls out of callbacks. Transfers report each
 * arrival to the progress functions, and exceptions from there end a download. Whether something
 * was delivered is remembered until the destructor, which records it as handed over.
 */
#include "platform/updates/session.h"

#include "platform/kernel/kernel.h"
#include "platform/updates/files.h"
#include "platform/updates/managed_line.h"
#include "platform/updates/trouble.h"

namespace updates {

static std::string folderAddress(const char* url) {
  const std::string text = url ? url : "";
  // "a/b" and "a/b/" become the same address, so names can be appended and two addresses compared.
  return text.ends_with('/') ? text : text + "/";
}

// Nobody else changes the channel meanwhile.
class Session::Work {
 public:
  // A second open call means that a callback has called in. It is refused before it asks for the
  // channel, which the outer call may be holding.
  explicit Work(Session& session)
      : hold_(session.calls_ > 1 ? throw CalledFromCallback()
                                 : session.channel_.hold([&] { session.tellProgress(); })) {}

 private:
  const Channel::Hold hold_;
};

Session::Session(const UpdateClientSession& request)
    : callbacks_(request),
      url_(folderAddress(request.channelUrl)),
      callerInstalls_(request.flags & updateCallerInstalls),
      channel_(request.channelFolder) {}

Session::~Session() {
  // The mark is left until the session ends: if the program dies before that, findUpdate() offers
  // the same version again.
  if (!hasDelivered_) return;
  int waits = 0;
  try {
    const Channel::Hold hold = channel_.hold([&] {
      constexpr int most = 10;
      // The exception is the way out of the wait, so that ending a session can't hang on a busy
      // channel. It is caught below, as nothing may leave a destructor.
      if (++waits > most) throw StoppedByCaller();
    });
    channel_.markHandedOver();
  } catch (const Trouble&) {  // then the next download delivers it again
  } catch (const StoppedByCaller&) {
  }
}

void Session::prepare() {
  const Work work(*this);
  if (needsPreparation()) channel_.settle();
}

// --- What the server has ---

SignedList Session::fetchList(Transfer& transfer, std::string_view login) {
  constexpr std::size_t longestSignature = 100'000;
  SignedList made;
  WORD fault = 0;
  // The provider may just be changing both.
  for (int attempt = 0; attempt < 2; ++attempt) {
    try {
      made.text = transfer.fetchText(url_ + listName, longestList, login);
    } catch (const Trouble& trouble) {
      // The text is the HTTP status. A missing list means that there is no such channel, a missing
      // signature below has its own notice, and other trouble goes on unchanged.
      if (trouble.text == "404") throw Trouble{updateChannelUnknown};
      throw;
    }
    try {
      made.signature = transfer.fetchText(url_ + signatureName, longestSignature);
    } catch (const Trouble& trouble) {
      if (trouble.text == "404") throw Trouble{updateSignatureMissing};
      throw;
    }
    fault =
        checkSignature(made.text, made.signature, currentTrust().authority, Dates::Matter, signer_);
    // List and signature may come from two versions, so only a mismatch is worth the second
    // attempt. Any other fault, or none, ends the loop.
    if (fault != updateSignatureBad) break;
  }
  if (fault) throw Trouble{fault};
  auto list = ChannelList::read(made.text);
  // The text is taken apart only after its signature has been accepted.
  if (!list || !channel_.accepts(*list)) throw Trouble{updateAnswerDamaged};
  made.list = std::move(*list);
  made.certificate = signer_.certificate;
  return made;
}

// A channel that has moved tells its new address in the list, which then matters by itself.
bool Session::bringsNothing(const ChannelList& offered) const {
  const auto url = offered.properties.find("URL");
  const bool stays = url == offered.properties.end() || folderAddress(url->second.c_str()) == url_;
  return stays && channel_.isInstalled(offered);
}

std::optional<SignedList> Session::findUpdate(Transfer& transfer, std::string_view login) {
  SignedList offered = fetchList(transfer, login);
  const History past = channel_.history();
  const bool isLatest =
      !past.versions.empty() && past.versions.front().list == hashOfText(offered.text);
  // A list that is already the newest in the history is offered again only if it wasn't handed
  // over. Any other list is compared with what is installed.
  if (isLatest ? past.isHandedOver : bringsNothing(offered.list)) return {};
  return offered;
}

bool Session::isUpdateAvailable() {
  beginProgress();
  Transfer transfer(callbacks_, [this](std::size_t) { tellProgress(); });
  const Work work(*this);
  const auto update = findUpdate(transfer, {});
  // From here on property() answers from the offered list, until a download has delivered it.
  offered_ = update ? std::optional(update->list) : std::nullopt;
  if (!update) {
    callbacks_.tell(updateNothingNew);
    return false;
  }
  callbacks_.tell(updateSize, std::to_string(channel_.sizeHere(update->list)) + "/" +
                                  std::to_string(update->list.size()));
  return true;
}

// --- Download ---

void Session::update(std::string_view login) {
  // Held over all attempts, so nobody changes the channel while the caller makes room on the disk.
  const Work work(*this);
  constexpr int mostAttempts = 10;  // a caller may say yes to everything
  for (int attempt = 1;; ++attempt) {
    try {
      return download(login);
    } catch (const Trouble& trouble) {
      // Only a full disk is worth another attempt, and the tenth failure is final. Contents that
      // are complete stay in the store and aren't fetched again.
      if (trouble.notice != updateDiskFull || attempt == mostAttempts) throw;
    }
    callbacks_.tell(updateDiskFull);
  }
}

void Session::download(std::string_view login) {
  // Counts as a download for the managed line until this function is left, also by an exception.
  const ManagedLine::Download usesTheLine;
  beginProgress();
  Transfer transfer(callbacks_, [this](std::size_t bytes) { onArrived(bytes); });
  const auto update = findUpdate(transfer, login);
  if (!update) {
    callbacks_.tell(updateNothingNew);
    return;
  }
  callbacks_.tell(updateTransferStarts);
  // Set only now, so that the bytes of the list and signature stay out of the progress.
  done_ = channel_.sizeHere(update->list);
  all_ = update->list.size();
  fetchFiles(transfer, update->list);
  for (const std::string& name : channel_.filesGoneFrom(update->list))
    callbacks_.tell(updateRemovesFile, name);
  callbacks_.tell(hasRepaired_ ? updateSignatureGoodAgain : updateSignatureGood);
  // By now all contents are in the store, so a caller who stopped earlier leaves the channel's
  // versions as they were.
  channel_.deliver(*update);
  offered_.reset();
  hasDelivered_ = true;
  hasRepaired_ = false;
  callbacks_.ask(updateDone);
}

void Session::fetchFiles(Transfer& transfer, const ChannelList& list) {
  // Read once for all files. It can't be const, since the lookup below adds an empty place for a
  // file that is installed nowhere.
  Locations::Places places = channel_.locations().all();
  for (const ChannelFile& file : list.files)
    if (!channel_.contents().has(file) && !channel_.contents().adopt(file, places[file.name]))
      fetchFile(transfer, file);
  // Makes the pause count as over, so the final state is told even right after another report.
  told_ = {};
  tellProgress();
}

void Session::fetchFile(Transfer& transfer, const ChannelFile& file) {
  callbacks_.tell(updateFetchesFile, file.name);
  const std::string address = url_ + "files/" + file.hash;
  const std::string part = channel_.contents().partOf(file);
  makeFolders(part.substr(0, part.rfind('\\')));
  // A part that was cut in a crash may be wrong: once more from its beginning.
  for (int attempt = 0; attempt < 2; ++attempt) {
    // A part that is too long can't be continued. One of exactly the right size is only checked,
    // without a transfer.
    if (sizeOf(part) > file.size) removeFile(part);
    if (sizeOf(part) != file.size) transfer.fetchFile(address, part, file.size);
    if (channel_.contents().completePart(file)) return;
    // completePart() has removed the wrong part, so its bytes no longer count: with 400 of 1000
    // here before and 600 fetched, all 1000 go.
    done_ -= file.size;
  }
  throw Trouble{updateAnswerDamaged, file.name};
}

void Session::onArrived(std::size_t bytes) {
  // While all_ is 0 only the list and signature arrive, and these aren't part of the sum.
  if (all_ > 0) done_ += static_cast<std::int64_t>(bytes);
  ManagedLine& line = ManagedLine::shared();
  line.count(bytes);
  tellProgress();
  if (line.isTooBusy()) throw LineTooBusy();
}

void Session::beginProgress() {
  done_ = all_ = 0;
  // The first report comes after a full pause, so a quick answer brings none.
  told_ = std::chrono::steady_clock::now();
}

// Often enough for a caller who wants to stop, and not for each packet.
void Session::tellProgress() {
  constexpr auto pause = std::chrono::milliseconds(250);
  const auto now = std::chrono::steady_clock::now();
  if (now - told_ < pause) return;
  told_ = now;
  // The count may leave the range, for instance when more arrives than the list promised.
  const std::int64_t done = std::clamp<std::int64_t>(done_, 0, all_);
  if (all_ > 0) callbacks_.tell(updateBytes, std::to_string(done) + "/" + std::to_string(all_));
  // 512 of 2048 gives "25%". Division rounds down, so "100%" means everything. Without a sum it
  // stays at "0%", which still lets the caller hear from us.
  callbacks_.tell(updatePercent, std::to_string(all_ > 0 ? done * 100 / all_ : 0) + "%");
}

// --- What is here ---

void Session::repair() {
  const Work work(*this);
  // Comes before any change: without an authority no signature could be checked.
  if (currentTrust().authority.empty()) throw Trouble{updateCertificateBad};
  if (isSound()) return;
  channel_.repair();
  // The next download then says that the signature is good again, and the destructor no longer
  // marks anything as handed over.
  hasRepaired_ = true;
  hasDelivered_ = false;
}

void Session::refill() {
  const Work work(*this);
  channel_.refill();
}

void Session::clean() {
  // Has to come before Work, which would throw here and turn the call into a failure.
  if (calls_ > 1) return;  // a download that the caller refuses has changed nothing yet
  const Work work(*this);
  channel_.drop();
  hasDelivered_ = false;
}

void Session::undo() {
  const Work work(*this);
  if (!channel_.canUndo()) throw Trouble{updateNothingNew};
  // Taken before undo(), which may change the places; the loop below needs to know what was
  // installed.
  const Locations::Places places = channel_.locations().all();
  channel_.undo(!callerInstalls_);
  hasDelivered_ = false;
  const auto now = channel_.current();
  // Nothing is left to compare with if no version remains.
  if (!now) return;
  for (const std::string& name : channel_.filesGoneFrom(now->list))
    if (places.contains(name)) callbacks_.ask(updateDropsFile, name);
}

const char* Session::location(const std::string& name) {
  answer_ = channel_.locations().find(name);
  return answer_.empty() ? nullptr : answer_.c_str();
}

const char* Session::property(const std::string& name, const char* otherwise) {
  // This has to live as long as the reference to its properties below.
  const auto version = offered_ ? std::nullopt : channel_.current();
  if (!offered_ && !version) return otherwise;
  const auto& properties = (offered_ ? *offered_ : version->list).properties;
  const auto property = properties.find(name);
  if (property == properties.end()) return otherwise;
  // Copied, because the list that it comes from may end with this function.
  answer_ = property->second;
  return answer_.c_str();
}

const Signer::Fields& Session::certificateFields(int whose) {
  // Before any list was fetched, the signer is taken from the current version. The result of the
  // check is dropped, as only the fields are wanted.
  const auto version = signer_.certificate.empty() ? channel_.current() : std::nullopt;
  if (version)
    checkSignature(version->text, version->signature, currentTrust().authority, Dates::Passed,
                   signer_);
  return whose == updateIssuerFields ? signer_.issuer : signer_.owner;
}

}  // namespace updates
