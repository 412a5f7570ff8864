/*
 * Implements the general body entity: setKELBody refuses kernel entities that are not bodies, and
 * lets null through to empty the entity.
 */
#include "dbImpBody.h"

#include "kelTopo.h"

using Velt::ErrorStatus;

VxDbImpBody::VxDbImpBody(VxDbEntity* self) : VxDbImpModelerGeometry(self)
{
  setDrawOption(1);
}

ErrorStatus VxDbImpBody::setKELBody(BODY* body)
{
  assertWriteEnabled();
  if (body && !VxModeler::Query::isEntityBody(body))
    return Velt::InvalidInput;
  return takeOver(body);
}

void VxDbImpBody::list()
{
  VxDbImpModelerGeometry::list();
  listBox({8005, 8006, 8007, 8008, 8004});
}
