/*
 * Accepts a body for a body entity after checking its kind, or null to leave the entity empty.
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
  // A refused body is not handed over and the old one stays.
  if (body && !VxModeler::Query::isEntityBody(body))
    return Velt::InvalidInput;
  setKELEntity(body, true);
  return Velt::Ok;
}
