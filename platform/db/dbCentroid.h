// dbCentroid.h
//
// Centroids of objects. A calculator belongs to one object and one kind of centroid, and remembers the result for as
// long as the object does not change. A factory hands them out; a module that knows more puts its own factory in front
// of the default one and passes on what it does not know.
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
  virtual bool calculate() = 0;   // false: there is none
  virtual void reset() = 0;
  virtual VxGePoint3d getPoint() = 0;   // the last result
};

// Remembers the result of a computation that derived classes do.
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
  // What the result was computed from: the entity as it files itself.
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

  // A new calculator for the caller to delete, or null when nobody knows how.
  static IVxDbImpCentroidCalculator* create(int kind, VxDbObject* object);

  static void setFactoryFunction(FactoryFunction function);   // null: the default one again
  static IVxDbImpCentroidCalculator* CentroidCalculatorFactoryFunction(int kind, VxDbObject* object);
};
