// dbImpRevolvedSurface.h
//
// The working half of a revolved surface.
#pragma once

#include "dbImpProfileSurface.h"
#include "dbImpRevolveOptions.h"
#include "dbRevolvedSurface.h"

class VxDbImpRevolvedSurface : public VxDbImpProfileSurface
{
public:
  using VxDbImpProfileSurface::VxDbImpProfileSurface;

  struct Turn
  {
    VxGePoint3d point;
    VxGeVector3d axis;
    double angle = 0;
  };
  Velt::ErrorStatus createRevolvedSurface(const VxDbEntity* profile, Turn turn, double startAngle,
                                          const VxDbImpRevolveOptions& options);
  Velt::ErrorStatus setRevolve(Turn turn, VxDbImpRevolveOptions options);
  // With the flag the action that makes the surface takes the value over.
  Velt::ErrorStatus setRevolveAngle(double angle, bool tellsAction);
  const Turn& turn() const { return m_turn; }
  double startAngle() const { return m_startAngle; }
  const VxDbImpRevolveOptions& options() const { return m_options; }

  Velt::ErrorStatus regenerateBody() override { return setRevolve(m_turn, m_options); }
  void list() override;

protected:
  void transformInputs(const VxGeMatrix3d& matrix) override;
  void listInputs(VxDbFields& fields) override;

private:
  VxDbImpRevolveOptions m_options;
  Turn m_turn;
  double m_startAngle = 0;   // the profile is kept as turned by it
};
