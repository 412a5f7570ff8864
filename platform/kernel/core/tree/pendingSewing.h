// Sheets that have been stitched to a body, but are not part of its tree yet.
//
// A mesh is turned into a body patch by patch. Making the tree anew each time would cost the square of their number, so
// stitching only makes sure that a patch meets the others, and the tree takes them all when it is next asked for.
#pragma once

#include "topology.h"

#include "../solid/stitch.h"

namespace kel {

struct PendingSewing
{
  Patches patches;
  std::vector<std::unique_ptr<Body>> sheets;   // hold the attributes
};

// Takes over the sheet when it meets the body, which may have others pending; else answers why not and takes nothing.
Status stitchLater(BODY* blank, Body& sheet);

void sewPending(Body&);

}   // namespace kel
