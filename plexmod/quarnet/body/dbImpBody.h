// dbImpBody.h
//
// The working half of a body entity. It takes any kernel body as it is.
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
