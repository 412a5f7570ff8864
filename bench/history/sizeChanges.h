// A plate with 20 pins and 19 holes, of which one size changes: in an early step, in the middle or in the last. Time to rebuild the
// solid, relative to the bare engine, which computes all booleans again.
#pragma once

void changeSizes();
