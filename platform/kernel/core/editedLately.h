// Bodies that have lately been edited in their own pose (workpiece.h).
//
// Far from the origin a body loses more digits with each move than round numbers bring back. Then the engine may fail where it
// did not the last time, when a step behind a solid is worked out again. So an edit that is refused is made on the same body
// as it was then.
#pragma once

#include "outcome.h"

namespace kel {

void rememberEdited(const TopoDS_Shape& body);

// The one that differs from this by last digits alone, with the history that leads there. A failure when there is none.
Outcome asEditedLately(const TopoDS_Shape& body);

}   // namespace kel
