// dbImpExtrudedSurface.h
//
// The working half of an extruded surface.
#pragma once

#include "dbExtrudedSurface.h"
#include "dbImpProfileSurface.h"
#include "dbImpSweepOptions.h"

// Adds the options and the vector of the extrusion to the profile of the base class. From these
// three the body can be built again.
class VxDbImpExtrudedSurface : public VxDbImpProfileSurface
{
public:
  using VxDbImpProfileSurface::VxDbImpProfileSurface;

  Velt::ErrorStatus createExtrudedSurface(const VxDbEntity* profile, const VxGeVector3d& vector,
                                          const VxDbImpSweepOptions& options);
  // Without a profile it only stores the values and leaves the body alone. If the sweep fails, it
  // stores nothing.
  Velt::ErrorStatus setExtrude(VxGeVector3d vector, VxDbImpSweepOptions options);
  // With the flag the action that makes the surface takes the value over.
  Velt::ErrorStatus setHeight(double height, bool tellsAction);
  Velt::ErrorStatus setSweepOptions(const VxDbImpSweepOptions& options, bool tellsAction);
  const VxGeVector3d& vector() const { return m_vector; }
  const VxDbImpSweepOptions& options() const { return m_options; }

  Velt::ErrorStatus regenerateBody() override { return setExtrude(m_vector, m_options); }
  void list() override;

protected:
  void transformInputs(const VxGeMatrix3d& matrix) override;
  void listInputs(VxDbFields& fields) override;

private:
  VxDbImpSweepOptions m_options;
  // Direction and height in one: (0, 0, 5) extrudes by 5 along z.
  VxGeVector3d m_vector;
};
