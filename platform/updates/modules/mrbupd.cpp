// Sessions with channels, as programs call them.
#include "platform/kernel/characters.h"
#include "platform/updates/files.h"
#include "platform/updates/session.h"
#include "platform/updates/trouble.h"

using namespace updates;

namespace {

// Offers sessions to programs as plain functions with a handle, which is a pointer to a Session.
// Work on a channel goes through run(), which turns exceptions into a notice for the caller's
// callbacks and a result code; simple questions go to the session directly. mrbInitUpdate makes
// the session and mrbTermUpdate ends it, and texts that are returned as pointers belong to it.
Session& sessionOf(UpdateClientHandle handle) { return *static_cast<Session*>(handle); }

// Does the work and turns how it ended into a notice and a result.
template <class Work>
int run(UpdateClientHandle handle, const Work& work) {
  if (!handle) return updateFailed;
  // It stands outside the try block, so the call still counts as open while the handlers below
  // talk to the caller.
  const Session::Call call(sessionOf(handle));
  const Callbacks& callbacks = sessionOf(handle).callbacks();
  try {
    return work(sessionOf(handle));
  } catch (const Trouble& trouble) {
    callbacks.ask(trouble.notice, trouble.text);
  } catch (const StoppedByCaller&) {
    callbacks.ask(updateStopped);
    return updateWasStopped;
  } catch (const LineTooBusy&) {
    callbacks.ask(updateEnded);
    return updateLineTooBusy;
  } catch (const CalledFromCallback&) {
  } catch (const std::exception&) {  // no memory
    callbacks.ask(updateFolderNotWritable);
  }
  // Trouble and lack of memory end here after their notice, and a call from within a callback
  // without one.
  return updateFailed;
}

void copyText(const std::string& text, char* buffer, int size) {
  // A negative size counts as 0.
  platform::copyToBuffer(text, buffer, static_cast<std::size_t>(std::max(size, 0)));
}

}  // namespace

void mrbSetTrust(const UpdateTrust* trust) { setTrust(trust ? *trust : UpdateTrust()); }

UpdateClientHandle mrbInitUpdate(const UpdateClientSession* request) {
  if (!request || !request->channelFolder || !*request->channelFolder) return nullptr;
  try {
    return new Session(*request);
  } catch (const Trouble& trouble) {
    // There is no session to ask through, so callbacks made from the request deliver the notice.
    Callbacks(*request).ask(trouble.notice, trouble.text);
  } catch (const std::exception&) {
  }
  return nullptr;
}

// The destructor also marks a delivered version as handed over, so a program has to come here for
// that. Null does nothing.
void mrbTermUpdate(UpdateClientHandle session) { delete static_cast<Session*>(session); }

int mrbIsPrepareNeeded(UpdateClientHandle session) {
  return session && sessionOf(session).needsPreparation();
}

int mrbPrepareEx(UpdateClientHandle handle, int, int, int) {
  // The comma does the work first and then gives 0 as the result; the other functions here use it
  // likewise.
  return run(handle, [](Session& session) { return session.prepare(), 0; });
}

int mrbIsUpdateAvailable(UpdateClientHandle handle, WORD* reason) {
  if (reason) *reason = 0;
  const int result =
      run(handle, [](Session& session) { return session.isUpdateAvailable() ? 2 : 0; });
  // Inside, 2 stands for an update and 0 for none. The caller gets 1 and 0, and -1 for any other
  // result.
  return result == 2 ? 1 : result == 0 ? 0 : -1;
}

int mrbUpdate(UpdateClientHandle handle, const void* data, int length) {
  // The login is bytes with a length and needs no zero at its end. Null or a length below 1 makes
  // it empty.
  const std::string_view login(static_cast<const char*>(data),
                               data && length > 0 ? static_cast<std::size_t>(length) : 0);
  return run(handle, [&](Session& session) { return session.update(login), updateDownloaded; });
}

int mrbVerifyEx(UpdateClientHandle handle, int mode) {
  return run(handle, [&](Session& session) {
    if (mode == updateRepairs) return session.repair(), 0;
    if (mode == updateRefills) return session.refill(), 0;
    // Any other mode only looks: 0 if all is sound, 1 if not.
    return session.isSound() ? 0 : 1;
  });
}

int mrbClean(UpdateClientHandle handle) {
  return run(handle, [](Session& session) { return session.clean(), 0; });
}

const char* mrbGetLocation(UpdateClientHandle session, const char* file) {
  // The text is valid until the next question for a location or property, as both answers share
  // one string in the session.
  return session && file ? sessionOf(session).location(file) : nullptr;
}

int mrbSetLocation(UpdateClientHandle handle, const char* file, const char* location) {
  if (!file) return updateFailed;
  return run(handle, [&](Session& session) {
    // A null location is passed on as an empty one.
    return session.setLocation(file, location ? location : ""), 0;
  });
}

const char* mrbGetPublishedProperty(UpdateClientHandle session, const char* name,
                                    const char* otherwise) {
  return session && name ? sessionOf(session).property(name, otherwise) : otherwise;
}

int mrbGetCertFieldCount(UpdateClientHandle session, int whose) {
  return session ? static_cast<int>(sessionOf(session).certificateFields(whose).size()) : 0;
}

int mrbGetCertFieldByIndex(UpdateClientHandle session, int whose, int index, char* name,
                           int nameSize, char* value, int valueSize) {
  // The count is 0 for a null session, so this test also keeps null from the lines below.
  if (index < 0 || index >= mrbGetCertFieldCount(session, whose)) return updateFailed;
  const auto& field = sessionOf(session).certificateFields(whose)[static_cast<std::size_t>(index)];
  copyText(field.first, name, nameSize);
  copyText(field.second, value, valueSize);
  return 0;
}

int mrbCanUndo(UpdateClientHandle session) { return session && sessionOf(session).canUndo(); }

int mrbUndo(UpdateClientHandle handle) {
  return run(handle, [](Session& session) { return session.undo(), 0; });
}
