// A plate with 20 pins and 19 holes in turn. One size of it changes, of an early step, one in the middle or the last: the
// solid after it against the bare engine, which works out all booleans again.
#pragma once

void changeSizes();
