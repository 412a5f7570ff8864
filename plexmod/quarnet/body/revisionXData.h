// revisionXData.h
//
// Releases before 30 have no place for an object's revision number. It travels there as extended data of an application
// of its own, and is taken back when the drawing is read.
//
// Both change objects that nobody has open yet: one that is being read, and one in the copy of a drawing that is written
// for the earlier release.
#pragma once

#include "quarnetApi.h"

class VxDbDatabase;
class VxDbImpObject;
class VxDbRevisionGuid;

QUARNET_API void ensureRevisionGuidRegAppTableEntry(VxDbDatabase* drawing);   // the application's, where it is missing
void putRevisionIntoXData(VxDbImpObject& object, const VxDbRevisionGuid& revision);
void takeRevisionFromXData(VxDbImpObject& object, VxDbRevisionGuid& revision);
