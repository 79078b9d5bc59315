// Files that pages of the calling thread still fetch for the person. They end with the program.
#pragma once

namespace platform::html {

int runningDownloads();
void cancelDownloads();

}  // namespace platform::html
