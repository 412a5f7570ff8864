// dbCentroid.h
//
// Centroids of objects. A calculator belongs to one object and one kind of centroid, and stores the result until the
// object changes. A factory creates the calculators. A module that supports more kinds installs its own factory, which
// calls the default one for all others.
#pragma once

#include "dbTypes.h"

#include <memory>
#include <vector>

class VxDbEntity;
class VxDbObject;

class IVxDbImpCentroidCalculator
{
public:
  virtual ~IVxDbImpCentroidCalculator();
  virtual bool calculate() = 0;   // false if the object has no such centroid
  virtual void reset() = 0;
  virtual VxGePoint3d getPoint() = 0;   // the last result
};

// Stores the result that derived classes compute.
class VxDbImpCentroidCalculatorBase : public IVxDbImpCentroidCalculator
{
public:
  ~VxDbImpCentroidCalculatorBase() override;
  bool calculate() override;
  void reset() override;
  VxGePoint3d getPoint() override;

protected:
  virtual bool computeCentroid(VxGePoint3d& centroid) = 0;
  virtual const VxDbEntity* entity() const = 0;
  virtual bool canCompute() const = 0;   // whether the entity has such a centroid at all

private:
  // The entity's data, as it files them, when the centroid was computed. If they have changed, the result is outdated.
  using Context = std::vector<UInt8>;

  virtual void setCachedContext();
  virtual bool isCachedContextUnchanged() const;
  Context presentContext() const;

  std::shared_ptr<const Context> m_context;
  VxGePoint3d m_point;
};

class VxDbCentroidCalculatorFactory
{
public:
  enum Types { kMiddleOfExtents = 1, kAreaCentroid = 2 };
  using FactoryFunction = IVxDbImpCentroidCalculator* (*)(int kind, VxDbObject* object);

  // Returns a new calculator, which the caller deletes. Null if no factory can compute this kind for the object.
  static IVxDbImpCentroidCalculator* create(int kind, VxDbObject* object);

  static void setFactoryFunction(FactoryFunction function);   // null restores the default factory
  static IVxDbImpCentroidCalculator* CentroidCalculatorFactoryFunction(int kind, VxDbObject* object);
};
