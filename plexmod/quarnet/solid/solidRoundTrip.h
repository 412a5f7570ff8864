// solidRoundTrip.h
//
// Some releases cannot keep the history of a solid in its data. It travels through them in sections of the solid's
// extension dictionary, with the solid's handle: so a history that was copied along to another solid is not taken for
// that one's own.
//
// Another program may have changed the solid meanwhile. A history that came back this way is therefore evaluated once the
// drawing has been read, and goes when it does not come to the body that is there.
#pragma once

#include "dbTypes.h"

class VxDbObject;

enum class HistorySections { EarlierRelease, Trevok };   // written for releases before 26, and for 26 to 29

Velt::ErrorStatus putHistorySections(VxDbObject& solid, HistorySections which, const VxDbObjectId& history);
// Removes the sections. False when they are not there; the id is null when they belong to another solid.
bool yankHistorySections(VxDbObject& solid, HistorySections which, VxDbObjectId& history);

void checkHistoryAfterRead(VxDbDatabase* database, const VxDbObjectId& solid);
// One that was in its place, but may have looks that this release keeps otherwise.
void tidyHistoryAfterRead(VxDbDatabase* database, const VxDbObjectId& solid);
