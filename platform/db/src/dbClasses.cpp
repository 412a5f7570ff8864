// The runtime classes of this library, parents before children. A new class adds its row.

#include "dbBlockReference.h"
#include "dbClass.h"
#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbEntity.h"
#include "dbFaces.h"
#include "dbGraph.h"
#include "dbGroup.h"
#include "dbHatch.h"
#include "dbLongTransaction.h"
#include "dbProxy.h"
#include "dbSpline.h"
#include "dbStyle.h"
#include "dbSymbolTables.h"
#include "extensions.h"
#include "giDraw.h"

#include <mutex>

namespace {
// One class to register. The members after parent have defaults, so a class without objects of its
// own needs just two names. Since the rows are filled by position, a row that sets a late member
// must also give the ones before it, as VxDbEntity does with nullptr, nullptr and 0 ahead of its
// makeMembers.
struct Row
{
  const wchar_t* name;
  // A name and not a pointer, because the table is constant and exists before the class objects
  // do. VxRxObject is the one parent used here that has no row of its own.
  const wchar_t* parent;
  VxRxCreateFn create = nullptr;   // only for classes whose objects are filed
  const wchar_t* dxfName = nullptr;
  // Zero means that the class has no number, and registerClasses() then sets none.
  int number = 0;   // by which the host knows some entity classes
  // Null for a class that publishes no members; the entity and spline rows set it.
  VxRxMakeMembersFn makeMembers = nullptr;
};

// The create functions in the table below.
template<class T>
VxRxObject* create()
{
  // Each instantiation is a plain function whose address fits VxRxCreateFn. T needs a default
  // constructor and VxRxObject as a base, and the caller receives an object made with new.
  return new T;
}

// The loop in registerClasses() takes the rows from top to bottom, so a row placed above its
// parent's row would be registered before that parent. For example, VxDbLine needs VxDbCurve,
// which needs VxDbEntity, VxDbObject and VxGiDrawable, and they stand in the reverse of that
// order. Rows without a create function describe classes that cannot be made by name.
const Row kRows[] = {
  {L"VxGiDrawable", L"VxRxObject"},
  {L"VxGiGraphicsKernel", L"VxRxObject"},
  {L"VxGsIntGraphicsKernel", L"VxGiGraphicsKernel"},
  {L"VxGiContext", L"VxRxObject"},
  {L"VxGiContextParallelDrawPE", L"VxRxObject"},
  {L"VxGiSubEntityTraits", L"VxRxObject"},
  {L"VxGiDrawableTraits", L"VxGiSubEntityTraits"},
  {L"VxGiWorldGeometry", L"VxRxObject"},
  {L"VxGiWorldGeometry2", L"VxGiWorldGeometry"},

  {L"VxDbEntityCachePE", L"VxRxObject"},
  {L"VxDbPropertyFilterCustomizationPE", L"VxRxObject"},
  {L"VxDbSubentXformationPE", L"VxRxObject"},
  {L"VxDb3dProfilePE", L"VxRxObject"},
  {L"VxDbRayIntersectPE", L"VxRxObject"},
  {L"VxDbComputeVolumePE", L"VxRxObject"},
  {L"VxDbSubEntityProvider", L"VxRxObject"},
  {L"VxDbRevisionGuidPE", L"VxRxObject"},
  {L"VxDbEntityHyperlinkPE", L"VxRxObject"},
  {L"VxDbPlaneCoordinateSystemPE", L"VxRxObject"},
  {L"VxDbSubEntity", L"VxRxObject"},
  {L"VxGraph", L"VxRxObject", create<VxGraph>},
  {L"VxGraphNode", L"VxRxObject"},

  {L"VxDbDwgFiler", L"VxRxObject"},
  {L"VxDbDxfFiler", L"VxRxObject"},
  {L"VxRxEventReactor", L"VxRxObject"},
  {L"VxDbDatabase", L"VxRxObject"},
  {L"VxDbObject", L"VxGiDrawable"},
  {L"VxDbEntity", L"VxDbObject", nullptr, nullptr, 0, vxdbMakeEntityMembers},
  {L"VxDbCurve", L"VxDbEntity"},
  {L"VxDbLine", L"VxDbCurve", create<VxDbLine>, L"LINE", 19},
  {L"VxDbArc", L"VxDbCurve", create<VxDbArc>, L"ARC", 17},
  {L"VxDbCircle", L"VxDbCurve", create<VxDbCircle>, L"CIRCLE", 18},
  {L"VxDbEllipse", L"VxDbCurve", create<VxDbEllipse>, L"ELLIPSE", 35},
  {L"VxDbRay", L"VxDbCurve", create<VxDbRay>, L"RAY", 40},
  {L"VxDbXline", L"VxDbCurve", create<VxDbXline>, L"XLINE", 41},
  {L"VxDbSpline", L"VxDbCurve", create<VxDbSpline>, L"SPLINE", 36, vxdbMakeSplineMembers},
  {L"VxDbPolyline", L"VxDbCurve", create<VxDbPolyline>, L"LWPOLYLINE", 77},
  {L"VxDb2dPolyline", L"VxDbCurve", create<VxDb2dPolyline>, L"POLYLINE2D"},
  {L"VxDb2dPolylineVertex", L"VxDbEntity", create<VxDb2dPolylineVertex>, L"VERTEX2D"},
  {L"VxDb3dPolyline", L"VxDbCurve", create<VxDb3dPolyline>, L"POLYLINE3D", 16},
  {L"VxDb3dPolylineVertex", L"VxDbEntity", create<VxDb3dPolylineVertex>, L"VERTEX3D"},
  {L"VxDbPoint", L"VxDbEntity", create<VxDbPoint>, L"POINT", 27},
  {L"VxDbFace", L"VxDbEntity", create<VxDbFace>, L"3DFACE", 28},
  {L"VxDbSolid", L"VxDbEntity", create<VxDbSolid>, L"SOLID", 31},
  {L"VxDbTrace", L"VxDbEntity", create<VxDbTrace>, L"TRACE", 32},
  {L"VxDbMline", L"VxDbEntity", create<VxDbMline>, L"MLINE"},
  {L"VxDbPolyFaceMesh", L"VxDbEntity", create<VxDbPolyFaceMesh>, L"POLYFACEMESH"},
  {L"VxDbPolyFaceMeshVertex", L"VxDbEntity", create<VxDbPolyFaceMeshVertex>, L"MESHVERTEX"},
  {L"VxDbFaceRecord", L"VxDbEntity", create<VxDbFaceRecord>, L"MESHFACE"},
  {L"VxDbHatch", L"VxDbEntity", create<VxDbHatch>, L"HATCH"},
  {L"VxDbBlockReference", L"VxDbEntity", create<VxDbBlockReference>, L"INSERT"},
  {L"VxDbAttribute", L"VxDbEntity", create<VxDbAttribute>, L"ATTRIBUTE"},
  {L"VxDbProxyObject", L"VxDbObject", create<VxDbProxyObject>, L"PROXY_OBJECT"},
  {L"VxDbProxyEntity", L"VxDbEntity", create<VxDbProxyEntity>, L"PROXY_ENTITY"},

  {L"VxDbDictionary", L"VxDbObject", create<VxDbDictionary>, L"DICTIONARY"},
  {L"VxDbXrecord", L"VxDbObject", create<VxDbXrecord>, L"XRECORD"},
  {L"VxDbSymbolTable", L"VxDbObject"},
  {L"VxDbBlockTable", L"VxDbSymbolTable", create<VxDbBlockTable>, L"BLOCK_TABLE"},
  {L"VxDbLayerTable", L"VxDbSymbolTable", create<VxDbLayerTable>, L"LAYER_TABLE"},
  {L"VxDbLinetypeTable", L"VxDbSymbolTable", create<VxDbLinetypeTable>, L"LINETYPE_TABLE"},
  {L"VxDbRegAppTable", L"VxDbSymbolTable", create<VxDbRegAppTable>, L"APPLICATION_TABLE"},
  {L"VxDbSymbolTableRecord", L"VxDbObject"},
  {L"VxDbBlockTableRecord", L"VxDbSymbolTableRecord", create<VxDbBlockTableRecord>, L"BLOCK_RECORD"},
  {L"VxDbLayerTableRecord", L"VxDbSymbolTableRecord", create<VxDbLayerTableRecord>, L"LAYER"},
  {L"VxDbLinetypeTableRecord", L"VxDbSymbolTableRecord", create<VxDbLinetypeTableRecord>, L"LINETYPE"},
  {L"VxDbRegAppTableRecord", L"VxDbSymbolTableRecord", create<VxDbRegAppTableRecord>, L"APPLICATION"},
  {L"VxDbSortentsTable", L"VxDbObject", create<VxDbSortentsTable>, L"DRAWING_ORDER"},
  {L"VxDbGroup", L"VxDbObject", create<VxDbGroup>, L"GROUP"},
  {L"VxDbLongTransaction", L"VxDbObject", create<VxDbLongTransaction>, L"LONG_TRANSACTION"},
  {L"VxDbMaterial", L"VxDbObject", create<VxDbMaterial>, L"MATERIAL"},
  {L"VxDbVisualStyle", L"VxDbObject", create<VxDbVisualStyle>, L"VISUAL_STYLE"},
};

// Turns the table into class objects. It must run once per process, which vxdbStartHost() sees to.
void registerClasses()
{
  constexpr int kOldestVersion = 19;   // of the releases that drawings can be saved for
  // The begin and end calls bracket the whole table, so all rows belong to one initialization.
  vxrxBeginClassObjectInitialization();
  for (const Row& row : kRows)
  {
    // Each class gets the same oldest version and the same application name; what differs between
    // classes comes from the row.
    VxRxClass* cls = newVxRxClass(row.name, row.parent, kOldestVersion, 0, 0, row.create, row.dxfName,
                                  L"Drawing Database", nullptr, row.makeMembers, nullptr);
    // VxDbLine, for instance, gets 19 here, while VxDbHatch leaves the column out and is skipped.
    if (row.number)
      vxrxSetClassId(cls, row.number);
  }
  vxrxEndClassObjectInitialization();
  // Comes after the end of the initialization, when all classes of the table have been registered.
  vxdbAttachHyperlinks();
}
}   // namespace

// The VxDbDatabase constructor calls this, so making a database is enough to have the classes.
// Calling it again is cheap and has no effect.
void vxdbStartHost()
{
  static std::once_flag once;
  // Threads that arrive during the first call wait until the table is complete. Nothing that
  // registerClasses() reaches may call vxdbStartHost(), because entering call_once again on the
  // same flag can deadlock.
  std::call_once(once, registerClasses);
}
