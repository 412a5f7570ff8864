// revisionXData.h
//
// Files of releases before 30 cannot store the revision number of an object. There, it is saved as extended data of a separate
// application, and taken from it when the drawing is read.
//
// putRevisionIntoXData changes objects in the copy of a drawing that is written for an earlier release, and takeRevisionFromXData
// changes objects in a drawing that is being read. In both cases, no other code has opened these objects yet.
#pragma once

#include "quarnetApi.h"

class VxDbDatabase;
class VxDbImpObject;
class VxDbRevisionGuid;

QUARNET_API void ensureRevisionGuidRegAppTableEntry(VxDbDatabase* drawing);   // adds the application if it is missing
void putRevisionIntoXData(VxDbImpObject& object, const VxDbRevisionGuid& revision);
void takeRevisionFromXData(VxDbImpObject& object, VxDbRevisionGuid& revision);
