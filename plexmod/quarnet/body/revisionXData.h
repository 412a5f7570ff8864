// revisionXData.h
//
// Releases before 30 have no place for an object's revision number. It travels there as extended data of an application
// of its own, and is taken back when the drawing is read.
//
// putRevisionIntoXData and takeRevisionFromXData change objects that nobody has opened yet: the former one in the copy of a drawing
// that is written for the earlier release, the latter one that is being read.
#pragma once

#include "quarnetApi.h"

class VxDbDatabase;
class VxDbImpObject;
class VxDbRevisionGuid;

QUARNET_API void ensureRevisionGuidRegAppTableEntry(VxDbDatabase* drawing);   // adds the application if it is missing
void putRevisionIntoXData(VxDbImpObject& object, const VxDbRevisionGuid& revision);
void takeRevisionFromXData(VxDbImpObject& object, VxDbRevisionGuid& revision);
