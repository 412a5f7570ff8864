#include "drivingAction.h"

#include "assocActionBody.h"
#include "geUtil.h"

void tellDrivingAction(VxDbObject& surface, const wchar_t* valueName, double value)
{
  double present = 0;
  VxString expression, evaluatorId;
  if (surface.database() &&
      !VxDbAssocActionBodyUtils::getCreationActionDoubleParam(&surface, valueName, present, expression, evaluatorId) &&
      !fuzzeq(present, value))
    VxDbAssocActionBodyUtils::setCreationActionDoubleParam(&surface, valueName, value, VxString(), VxString());
}
