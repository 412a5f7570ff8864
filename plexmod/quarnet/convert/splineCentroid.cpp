// Computes the centroid of the area inside a closed spline with the modelling kernel. While the module is loaded, its factory
// function replaces the host's own.

#include "convert/entityConversion.h"
#include "dbCentroid.h"
#include "dbSpline.h"
#include "kelSurf.h"
#include "kelTopo.h"
#include "kernel/kelOwner.h"

namespace {

class SplineCentroid : public VxDbImpCentroidCalculatorBase
{
public:
  explicit SplineCentroid(const VxDbSpline* spline) : m_spline(spline) {}

protected:
  // Builds a wire from the spline and a sheet from the wire, then asks the sheet for its centroid.
  // If either body is null the result is false. The owners release both bodies on every way out.
  bool computeCentroid(VxGePoint3d& centroid) override
  {
    const KelOwner<ENTITY> wire(vxdbEntity2KelEntity(m_spline));
    if (!wire)
      return false;
    const KelOwner<BODY> sheet(VxModeler::Create::sheetFromWire(static_cast<const BODY*>(wire.get()), true, true));
    return sheet && VxModeler::Topo::VxKelBody(sheet.get()).getCentroid(centroid, VxGeContext::gTol.equalPoint());
  }
  const VxDbEntity* entity() const override { return m_spline; }
  bool canCompute() const override { return m_spline->isClosed(); }

private:
  const VxDbSpline* m_spline;
};

IVxDbImpCentroidCalculator* makeCalculator(int kind, VxDbObject* object)
{
  // makeCalculator replaces the host's factory function for all kinds, so a kind that it does not
  // handle must be passed on.
  if (kind != VxDbCentroidCalculatorFactory::kAreaCentroid)
    return VxDbCentroidCalculatorFactory::CentroidCalculatorFactoryFunction(kind, object);
  const VxDbSpline* const spline = VxDbSpline::cast(object);
  return spline ? new SplineCentroid(spline) : nullptr;
}

// The constructor runs when the module is loaded and the destructor when it is unloaded, so that
// the host keeps no pointer to a function that is gone.
const struct Installed
{
  Installed() { VxDbCentroidCalculatorFactory::setFactoryFunction(makeCalculator); }
  ~Installed() { VxDbCentroidCalculatorFactory::setFactoryFunction(nullptr); }
} kInstalled;

}   // namespace
