// solidRoundTrip.h
//
// Takes the history of a solid through releases that cannot keep it in the solid's data. It is written into sections of the solid's
// extension dictionary, together with the solid's handle: if the dictionary is copied to another solid, the handle shows that the
// history does not belong to that one.
//
// Another program may have changed the solid in the meantime. So when the drawing has been read, a history from these sections is
// evaluated, and erased if its result differs from the solid's body.
#pragma once

#include "dbTypes.h"

class VxDbObject;

enum class HistorySections { EarlierRelease, Trevok };   // written for releases before 26, and for 26 to 29

Velt::ErrorStatus putHistorySections(VxDbObject& solid, HistorySections which, const VxDbObjectId& history);
// Removes the sections. False when they are not there; the id is null when they belong to another solid.
bool yankHistorySections(VxDbObject& solid, HistorySections which, VxDbObjectId& history);

void checkHistoryAfterRead(VxDbDatabase* database, const VxDbObjectId& solid);
// Converts the colours and materials in a history that an earlier release has written in its regular place.
void tidyHistoryAfterRead(VxDbDatabase* database, const VxDbObjectId& solid);
