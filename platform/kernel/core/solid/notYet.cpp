#include "notYet.h"

#include "kelSolid.h"

using kel::notYet;

namespace VxModeler::VxApp {

ES booleanRegions(int, BODY*&, BODY*&) { return notYet<ES>("booleanRegions"); }
ES cleanEntity(ENTITY*) { return notYet<ES>("cleanEntity"); }
ES cleanBodyEntities(const VxArray<ENTITY*>&) { return notYet<ES>("cleanBodyEntities"); }
ES sculptWithSheets(BODY*, bool, bool, double, const VxArray<void*>&, const VxArray<int>&, BODY*&)
{ return notYet<ES>("sculptWithSheets"); }
ES bodyFromMesh(const IndexMesh&, BODY*&, VxArray<FACE*>&, VxArray<VERTEX*>*) { return notYet<ES>("bodyFromMesh"); }
ES boolStitch(BODY*&, BODY*&) { return notYet<ES>("boolStitch"); }
ES stitchSurfaces(BODY*&, BODY* const*, size_t, bool) { return notYet<ES>("stitchSurfaces"); }
ES stitchToSolid(BODY*&, BODY* const*, size_t, bool) { return notYet<ES>("stitchToSolid"); }
bool areIdenticalBodies(const BODY*, const BODY*) { return notYet<bool>("areIdenticalBodies"); }

}  // namespace VxModeler::VxApp

namespace VxModeler::Boolean {

bool unite(BODY*, BODY*) { return notYet<bool>("unite"); }

}  // namespace VxModeler::Boolean

namespace VxModeler::Topo {

bool convertSheetToSolid(BODY*) { return notYet<bool>("convertSheetToSolid"); }
bool convertToDoubleSidedSheet(BODY*) { return notYet<bool>("convertToDoubleSidedSheet"); }

}  // namespace VxModeler::Topo

namespace VxModeler::Repair {

bool checkEntity(const ENTITY*, int) { return notYet<bool>("checkEntity"); }
Velt::ErrorStatus repairBody(BODY*) { return notYet<Velt::ErrorStatus>("repairBody"); }
Velt::ErrorStatus orientFaces(BODY*) { return notYet<Velt::ErrorStatus>("orientFaces"); }
Velt::ErrorStatus setEdgeMergeableMarkers(const VxArray<EDGE*>&, bool)
{ return notYet<Velt::ErrorStatus>("setEdgeMergeableMarkers"); }

}  // namespace VxModeler::Repair
