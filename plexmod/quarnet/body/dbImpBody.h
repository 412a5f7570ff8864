// dbImpBody.h
//
// Implementation of VxDbBody. It accepts any kernel body.
#pragma once

#include "dbBody.h"
#include "dbImpModelerGeometry.h"

class VxDbImpBody : public VxDbImpModelerGeometry
{
public:
  explicit VxDbImpBody(VxDbEntity* self);

  Velt::ErrorStatus setKELBody(BODY* body) override;
  void list() override;
};
