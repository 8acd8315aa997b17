#pragma once

// The script runtime reports a crash on the console. If the heap was locked or damaged, it may hang over
// that. From this call on, a report that takes too long ends with the process.
void LimitCrashReports();
