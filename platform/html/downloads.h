// Files that pages of the calling thread still fetch for the person. They end with the program.
#pragma once

namespace platform::html {

int runningDownloads();
void cancelDownloads();
// With the connection, whose servers would be waited for in vain. The person is told of each.
void loseDownloads();

}  // namespace platform::html
