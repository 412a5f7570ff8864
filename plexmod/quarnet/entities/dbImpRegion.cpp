#include "dbImpRegion.h"

#include "kelMeasure.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "vxSystem.h"

using Velt::ErrorStatus;

VxDbImpRegion::VxDbImpRegion(VxDbEntity* self) : VxDbImpModelerGeometry(self)
{
  setDrawOption(1);
}

ErrorStatus VxDbImpRegion::setKELBody(BODY* body, bool)
{
  const bool hasBody = !isNull();
  assertWriteEnabled(hasBody, hasBody);
  if (!body || !VxModeler::Query::isEntityRegion(body))
    return Velt::InvalidInput;
  VxModeler::Topo::convertToDoubleSidedSheet(body);
  setKELEntity(body, true);
  return Velt::Ok;
}

// --- no region can be made of curves, measured or combined yet

ErrorStatus VxDbRegion::createFromCurves(const VxArray<void*>&, VxArray<void*>&) { return Velt::KernelFailure; }
ErrorStatus VxDbRegion::createFromCurves(const VxArray<VxDbEntity*>&, VxArray<VxDbRegion*>&) { return Velt::KernelFailure; }
ErrorStatus VxDbImpRegion::area(double& area)
{
  return VxDbImpModelerGeometry::area(area);
}
ErrorStatus VxDbImpRegion::getPerimeter(double&) { return Velt::KernelFailure; }
ErrorStatus VxDbImpRegion::getPlane(VxGePlane&) { return Velt::KernelFailure; }
ErrorStatus VxDbImpRegion::getNormal(VxGeVector3d&) { return Velt::KernelFailure; }
ErrorStatus VxDbImpRegion::booleanOper(VxDb::BoolOperType, VxDbRegion*) { return Velt::KernelFailure; }
ErrorStatus VxDbImpRegion::getAreaProp(const VxGePoint3d&, const VxGeVector3d&, const VxGeVector3d&, double&, double&,
                                       VxGePoint2d&, double[2], double&, double[2], VxGeVector2d[2], double[2], VxGePoint2d&,
                                       VxGePoint2d&, double&)
{
  return Velt::KernelFailure;
}
