// Sheets that have been stitched to a body, but are not part of its tree yet.
//
// A mesh is turned into a body patch by patch. If the tree were made anew for each patch, the time would grow with the
// square of their number. So stitching only checks that a patch meets the others, and all patches join the tree when it
// is next needed.
#pragma once

#include "topology.h"

#include "../solid/stitch.h"

namespace kel {

struct PendingSewing
{
  PatchStitcher patches;
  std::vector<std::unique_ptr<Body>> sheets;   // they keep the attributes of the patches
};

// Adds a sheet to those that are pending for the body, and takes ownership of it. Fails without taking it if the sheet
// meets neither the body nor a pending sheet.
Status stitchLater(BODY* blank, Body& sheet);

void sewPending(Body&);

}   // namespace kel
