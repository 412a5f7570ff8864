// assocDependency.h
//
// One thread between an action and an object: the action reads the object, writes it, or both. A dependency belongs to
// its action and hangs on the object as a reactor, so it hears of every change and tells the action.
//
// The dependencies on an object form a chain: by their order, then by their rank, which is that of attaching. A write
// dependency that does not read makes the object, one that also reads edits it in place, and the others use what the
// writers before them have left.
//
// A dependency keeps no geometry and computes nothing.
#pragma once

#include "assocPersSubent.h"
#include "assocTypes.h"
#include "dbImpFieldsObject.h"
#include "dbReactor.h"

class VxDbImpAssocDependency;

class VxDbAssocDependency : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(VxDbAssocDependency)
public:
  // Reads, does not write, order 0, and counts as changed: whoever is new has never been evaluated.
  explicit VxDbAssocDependency(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);

  static constexpr Int32 kFirst = INT32_MIN;   // the order of what makes an object or brings back its first state

  bool isReadDependency() const;
  Velt::ErrorStatus setIsReadDependency(bool reads);
  bool isWriteDependency() const;
  Velt::ErrorStatus setIsWriteDependency(bool writes);
  Int32 order() const;
  Velt::ErrorStatus setOrder(Int32 order);

  // Comes last among those of its order. Velt::InvalidInput when the object's class refuses.
  Velt::ErrorStatus attachToObject(const VxDbCompoundObjectId& object);
  Velt::ErrorStatus detachFromObject();
  bool isAttached() const { return !dependentOnObject().isNull(); }
  VxDbObjectId dependentOnObject() const;   // inside the blocks, if any; null when detached
  Velt::ErrorStatus dependentOnCompoundObject(VxDbCompoundObjectId& object) const;
  VxDbObjectId owningAction() const { return ownerId(); }

  VxDbAssocStatus status() const;
  // The owning action takes over a change; one that is to be erased counts as changed for it, so that it can react.
  Velt::ErrorStatus setStatus(VxDbAssocStatus status, bool notifyOwningAction = true);
  // What happened to the object since the last evaluation.
  enum TransformMark { kNotTransformed = 0, kTransformed = 1, kMirrored = 2 };
  int transformMark() const;
  bool isObjectStateDependent() const;   // false: only a value is used, which has its own ways

  // Neighbours in the chain; null at its ends.
  VxDbObjectId nextDependencyOnObject() const;
  VxDbObjectId prevDependencyOnObject() const;
  // The chain of an object: the readers, the writers, or both.
  static Velt::ErrorStatus getDependenciesOnObject(const VxDbObject* object, bool readers, bool writers,
                                                   VxArray<VxDbObjectId>& ids);

  // Looks whether the object and the part of it are still there, and is to be erased when not.
  void evaluate();
  bool isBroken() const;   // now; what is not there now may come back when its object is restored

  VxDbObjectReactor* asReactor() override;

protected:
  VxDbImpAssocDependency* impDependency() const;
};

class VxDbImpAssocDependency : public VxDbImpFieldsObject, public VxDbObjectReactor
{
public:
  explicit VxDbImpAssocDependency(VxDbAssocDependency* self) : VxDbImpFieldsObject(self) {}

  // Before the other one on the same object, taking over its order when that is lower.
  Velt::ErrorStatus positionBeforeOtherDependency(const VxDbObjectId& other);
  // Dependencies hanging on an object, not in the order of the chain; with the flag also those of erased actions.
  static Velt::ErrorStatus getDependencyPersistentReactorsOnObject(const VxDbObject* object, bool alsoErased,
                                                                   VxArray<VxDbObjectId>& ids);

  void notify(int what, bool byUndo, VxDbObject* source, VxDbObject* other) override;
  // The object is about to be transformed.
  void noteTransform(const VxGeMatrix3d& matrix);
  const VxGeMatrix3d& moves() const { return m_moves; }   // all since the action ran
  void clearMarks();                                      // the action has run
  virtual bool isBroken() const;
  virtual bool isObjectStateDependent() const { return true; }

  Velt::ErrorStatus subErase(bool erasing) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  friend class VxDbAssocDependency;

  VxDbAssocDependency* publicSelf() const { return static_cast<VxDbAssocDependency*>(self()); }

  VxArray<VxDbObjectId> m_path;   // blocks from outside in, then the object
  bool m_reads = true;
  bool m_writes = false;
  Int32 m_order = 0;
  Int32 m_rank = 0;
  VxDbAssocStatus m_status = VxDbAssocStatus::changedDirectly;
  Int16 m_transformMark = 0;
  VxGeMatrix3d m_moves;
};

// On a part of an object, or on the whole of it when it has no id for a part.
class VxDbAssocGeomDependency : public VxDbAssocDependency
{
  VXDB_CLASS_WITH_IMP(VxDbAssocGeomDependency)
public:
  explicit VxDbAssocGeomDependency(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);

  // Makes the persistent id; the dependency must be in the database.
  Velt::ErrorStatus attachToObject(const VxDbCompoundObjectId& object, const VxDbSubentId& subent);
  using VxDbAssocDependency::attachToObject;

  VxDbAssocPersSubentId* persistentSubentId() const;   // still the dependency's
  // What it names now. A whole object is reported as one null id.
  Velt::ErrorStatus getTransientSubentIds(VxArray<VxDbSubentId>& ids) const;
  // One surface for each face that is named now.
  Velt::ErrorStatus setFaceSubentityGeometry(const VxArray<VxGeSurface*>& surfaces);
};

// On the value of a variable.
class VxDbAssocValueDependency : public VxDbAssocDependency
{
  VXDB_CLASS_WITH_IMP(VxDbAssocValueDependency)
public:
  explicit VxDbAssocValueDependency(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);
};

// --- what classes of objects say to dependencies

class VxDbAssocDependencyPE : public VxRxObject
{
  VXDB_CLASS(VxDbAssocDependencyPE)
public:
  // The class of the action's body that asks, or of the action when it has none.
  virtual bool allowsDependencies(const VxDbObject* object, bool isWriteDependency, const VxRxClass* asking,
                                  const VxDbAssocDependency* dependency, const VxDbObject* context);
  // What a dependency on the object really hangs on.
  virtual Velt::ErrorStatus getDependentOnCompoundObject(const VxDbObject* object, const VxDbCompoundObjectId& id,
                                                         const VxDbAssocDependency* dependency,
                                                         VxDbCompoundObjectId& dependentOn);
};

class VxDbAssocAnnotationPE : public VxRxObject
{
  VXDB_CLASS(VxDbAssocAnnotationPE)
public:
  virtual bool allowsAssociativeAnnotation() { return true; }
};

class VxDbAssocObjectEquivalencePE : public VxRxObject
{
  VXDB_CLASS(VxDbAssocObjectEquivalencePE)
public:
  virtual bool isEquivalentWith(const VxDbObject* first, const VxDbObject* second, const VxDbObject* context);
};
