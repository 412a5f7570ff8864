// assocDependency.h
//
// Links an action to an object that the action reads, writes or both. A dependency belongs to its action and is a
// persistent reactor of the object: it is notified of every change and marks the action for evaluation.
//
// The dependencies on an object form a chain, sorted by order and then by rank; attaching gives a dependency the last
// rank. An action that writes the object without reading it makes the object's shape, and one that does both edits that
// shape in place. An action that only reads gets the shape as the writers before it in the chain have left it.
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
  // Reads, does not write, has order 0, and is marked as changed, because a new dependency has never been evaluated.
  explicit VxDbAssocDependency(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);

  static constexpr Int32 kFirst = INT32_MIN;   // the order if the action makes the object or restores its first state

  bool isReadDependency() const;
  Velt::ErrorStatus setIsReadDependency(bool reads);
  bool isWriteDependency() const;
  Velt::ErrorStatus setIsWriteDependency(bool writes);
  Int32 order() const;
  Velt::ErrorStatus setOrder(Int32 order);

  // Puts the dependency behind all others of its order. InvalidInput if the object lies in another drawing or its class
  // refuses.
  Velt::ErrorStatus attachToObject(const VxDbCompoundObjectId& object);
  Velt::ErrorStatus detachFromObject();
  bool isAttached() const { return !dependentOnObject().isNull(); }
  VxDbObjectId dependentOnObject() const;   // the innermost object if it lies in block references; null if detached
  Velt::ErrorStatus dependentOnCompoundObject(VxDbCompoundObjectId& object) const;
  VxDbObjectId owningAction() const { return ownerId(); }

  VxDbAssocStatus status() const;
  // Also marks the owning action, unless the new status is upToDate. For toErase the action is marked as changed, so
  // that it can react.
  Velt::ErrorStatus setStatus(VxDbAssocStatus status, bool notifyOwningAction = true);
  // Whether the object has been transformed since the last evaluation; mirroring it twice counts as kTransformed.
  enum TransformMark { kNotTransformed = 0, kTransformed = 1, kMirrored = 2 };
  int transformMark() const;
  bool isObjectStateDependent() const;   // false if the action uses only the value of a variable

  // Return the neighbours in the chain; null at its ends.
  VxDbObjectId nextDependencyOnObject() const;
  VxDbObjectId prevDependencyOnObject() const;
  // Returns the chain of an object: the dependencies that read it, those that write it, or both, as the flags say.
  static Velt::ErrorStatus getDependenciesOnObject(const VxDbObject* object, bool readers, bool writers,
                                                   VxArray<VxDbObjectId>& ids);

  // Sets the status to toErase if the object, or the part of it that the action uses, no longer exists.
  void evaluate();
  bool isBroken() const;   // true if the object or its part is missing at present; undo may restore it

  VxDbObjectReactor* asReactor() override;

protected:
  VxDbImpAssocDependency* impDependency() const;
};

class VxDbImpAssocDependency : public VxDbImpFieldsObject, public VxDbObjectReactor
{
public:
  explicit VxDbImpAssocDependency(VxDbAssocDependency* self) : VxDbImpFieldsObject(self) {}

  // Moves this dependency to the place before another one on the same object. Takes over the other's order if that is
  // lower.
  Velt::ErrorStatus positionBeforeOtherDependency(const VxDbObjectId& other);
  // Returns the dependencies among the object's reactors, unsorted; erased ones only if alsoErased is set.
  static Velt::ErrorStatus getDependencyPersistentReactorsOnObject(const VxDbObject* object, bool alsoErased,
                                                                   VxArray<VxDbObjectId>& ids);

  void notify(int what, bool byUndo, VxDbObject* source, VxDbObject* other) override;
  // Called when the object is about to be transformed.
  void noteTransform(const VxGeMatrix3d& matrix);
  const VxGeMatrix3d& moves() const { return m_moves; }   // all since the action last ran, combined
  void clearMarks();                                      // called after the action has run
  virtual bool isBroken() const;
  virtual bool isObjectStateDependent() const { return true; }

  Velt::ErrorStatus subErase(bool erasing) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  friend class VxDbAssocDependency;

  VxDbAssocDependency* publicSelf() const { return static_cast<VxDbAssocDependency*>(self()); }

  VxArray<VxDbObjectId> m_path;   // block references from the outermost inwards, then the object
  bool m_reads = true;
  bool m_writes = false;
  Int32 m_order = 0;
  Int32 m_rank = 0;
  VxDbAssocStatus m_status = VxDbAssocStatus::changedDirectly;
  Int16 m_transformMark = 0;
  VxGeMatrix3d m_moves;
};

// A dependency on a part of an object (a face, edge or vertex), or on the whole object if it has no persistent id of a
// part.
class VxDbAssocGeomDependency : public VxDbAssocDependency
{
  VXDB_CLASS_WITH_IMP(VxDbAssocGeomDependency)
public:
  explicit VxDbAssocGeomDependency(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);

  // Makes a persistent id for the part. The dependency must be in the database.
  Velt::ErrorStatus attachToObject(const VxDbCompoundObjectId& object, const VxDbSubentId& subent);
  using VxDbAssocDependency::attachToObject;

  // Owned by the dependency; null if it depends on the whole object.
  VxDbAssocPersSubentId* persistentSubentId() const;
  // Returns the present ids of the part; one null id if the dependency is on the whole object.
  Velt::ErrorStatus getTransientSubentIds(VxArray<VxDbSubentId>& ids) const;
  // Replaces the surfaces of the faces that getTransientSubentIds returns: one surface for each face, in the same
  // order.
  Velt::ErrorStatus setFaceSubentityGeometry(const VxArray<VxGeSurface*>& surfaces);
};

// A dependency on the value of a variable.
class VxDbAssocValueDependency : public VxDbAssocDependency
{
  VXDB_CLASS_WITH_IMP(VxDbAssocValueDependency)
public:
  explicit VxDbAssocValueDependency(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);
};

// --- extensions by which classes of objects control the dependencies on them

class VxDbAssocDependencyPE : public VxRxObject
{
  VXDB_CLASS(VxDbAssocDependencyPE)
public:
  // `asking` is the class of the action's body, or of the action if it has no body.
  virtual bool allowsDependencies(const VxDbObject* object, bool isWriteDependency, const VxRxClass* asking,
                                  const VxDbAssocDependency* dependency, const VxDbObject* context);
  // Returns in dependentOn the object to which the dependency is attached in place of the given one; by default the
  // same.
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
