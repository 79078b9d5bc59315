// The steps by which this process changes the disk: each file that it makes, fills, cuts, renames
// or deletes. A test can break off at any of them.
#pragma once

namespace disk_steps {

enum class End {
  killed,          // as by a crash, in the middle of what the step writes
  full,            // from then on the disk takes nothing more
  fullForChanges,  // nor a change in place, as disks that write each change elsewhere
  failing,         // the disk refuses this step, and no other
};

// Step 1 is the next one. What happens afterwards in this process isn't put right again.
void endAt(int step, End end);
int taken();  // since then

}  // namespace disk_steps
