/*
 * Computes a centre point for an entity and keeps it for as long as the entity's filed data stays
 * the same. A caller gets a calculator from the factory, calls calculate() and, when that returns
 * true, reads the result with getPoint(). The base class does the caching, while a subclass
 * supplies the entity and the geometry.
 */
#include "dbCentroid.h"

#include "dbEntity.h"
#include "dbMemoryFiler.h"

IVxDbImpCentroidCalculator::~IVxDbImpCentroidCalculator() = default;
VxDbImpCentroidCalculatorBase::~VxDbImpCentroidCalculatorBase() = default;

bool VxDbImpCentroidCalculatorBase::calculate()
{
  if (!entity() || !canCompute())
    return false;
  // The check files the whole entity again and compares the bytes, so even a cached answer costs
  // one dwgOut.
  if (m_context && isCachedContextUnchanged())
    return true;
  // Clearing first means that a failed computation leaves the origin and no context, so the next
  // call computes again.
  reset();
  if (!computeCentroid(m_point))
    return false;
  setCachedContext();
  return true;
}

void VxDbImpCentroidCalculatorBase::reset()
{
  m_context.reset();
  m_point = VxGePoint3d();
}

VxGePoint3d VxDbImpCentroidCalculatorBase::getPoint()
{
  return m_point;
}

void VxDbImpCentroidCalculatorBase::setCachedContext()
{
  m_context = std::make_shared<const Context>(presentContext());
}

bool VxDbImpCentroidCalculatorBase::isCachedContextUnchanged() const
{
  return *m_context == presentContext();
}

VxDbImpCentroidCalculatorBase::Context VxDbImpCentroidCalculatorBase::presentContext() const
{
  VxDbMemoryDwgFiler filer(entity()->database());
  entity()->dwgOut(&filer);
  return filer.buffer().bytes();
}

// --- factory

namespace {
class MiddleOfExtents : public VxDbImpCentroidCalculatorBase
{
public:
  explicit MiddleOfExtents(const VxDbEntity* entity) : m_entity(entity) {}

protected:
  bool computeCentroid(VxGePoint3d& centroid) override
  {
    VxDbExtents extents;
    // A nonzero status means failure, hence the test without a comparison.
    if (m_entity->getGeomExtents(extents) || extents.isEmpty())
      return false;
    // Extents from (0,0,0) to (4,2,0) give (2,1,0).
    centroid = extents.minPoint() + (extents.maxPoint() - extents.minPoint()) * 0.5;
    return true;
  }
  const VxDbEntity* entity() const override { return m_entity; }
  bool canCompute() const override { return true; }

private:
  // Not owned: the entity must outlive the calculator.
  const VxDbEntity* m_entity = nullptr;
};

VxDbCentroidCalculatorFactory::FactoryFunction& factory()
{
  static VxDbCentroidCalculatorFactory::FactoryFunction installed = nullptr;
  return installed;
}
}   // namespace

void VxDbCentroidCalculatorFactory::setFactoryFunction(FactoryFunction function)
{
  factory() = function;
}

IVxDbImpCentroidCalculator* VxDbCentroidCalculatorFactory::create(int kind, VxDbObject* object)
{
  // An installed function replaces the built-in one for all kinds; installing null brings the
  // built-in one back.
  return factory() ? factory()(kind, object) : CentroidCalculatorFactoryFunction(kind, object);
}

IVxDbImpCentroidCalculator* VxDbCentroidCalculatorFactory::CentroidCalculatorFactoryFunction(int kind,
                                                                                             VxDbObject* object)
{
  const VxDbEntity* entity = VxDbEntity::cast(object);
  // Null for an object that is no entity and for any other kind, so callers must test the result.
  return entity && kind == kMiddleOfExtents ? new MiddleOfExtents(entity) : nullptr;
}
