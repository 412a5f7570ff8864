// assocParams.h
//
// The geometry that an action uses, under the name of its role. A parameter follows an object through a dependency of
// the action, or keeps a constant. It belongs to the action's body, or to another parameter that is made of several.
//
// Parameters compute nothing: they hand out references to what is there now (assocGeomRef.h).
#pragma once

#include "assocActionBody.h"
#include "assocGeomRef.h"

class VxDbAssocPersSubentManagerCloner;
class VxDbImpAssocActionParam;

class VxDbAssocActionParam : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(VxDbAssocActionParam)
public:
  explicit VxDbAssocActionParam(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);
  explicit VxDbAssocActionParam(VxDbSystemInternals*) : VxDbAssocActionParam(kVxDbAssocDoNotCreateImpObject) {}

  const VxString& name() const;
  Velt::ErrorStatus setName(const VxString& name);
  VxDbObjectId parentAction() const;   // null for a parameter that is in no action

  VxDbAssocStatus status(bool withDependencies = true) const;   // the strongest
  Velt::ErrorStatus setStatus(VxDbAssocStatus status, bool notifyParentAction = true, bool setInOwnedParams = false);
  Velt::ErrorStatus getDependencies(bool readers, bool writers, VxArray<VxDbObjectId>& ids) const;

  // All go to the implementation.
  virtual Velt::ErrorStatus makeParamEmpty(bool eraseDependencies);
  virtual Velt::ErrorStatus makeParamConstant();   // keeps what is there now, and depends on nothing
  virtual Velt::ErrorStatus transformConstantGeometry(const VxGeMatrix3d& matrix);
  virtual Velt::ErrorStatus copyConstantGeometryFrom(const VxDbObjectId& otherParam);

protected:
  VxDbImpAssocActionParam* impParam() const;
};

class VxDbImpAssocActionParam : public VxDbImpFieldsObject
{
public:
  explicit VxDbImpAssocActionParam(VxDbAssocActionParam* self) : VxDbImpFieldsObject(self) {}

  virtual Velt::ErrorStatus getDependencies(bool readers, bool writers, VxArray<VxDbObjectId>& ids) const;
  virtual Velt::ErrorStatus makeParamEmpty(bool eraseDependencies);
  virtual Velt::ErrorStatus makeParamConstant();
  virtual Velt::ErrorStatus transformConstantGeometry(const VxGeMatrix3d& matrix);
  virtual Velt::ErrorStatus copyConstantGeometryFrom(const VxDbObjectId& otherParam);
  virtual Velt::ErrorStatus collectPersSubentNamingDataOverride(VxArray<UInt32>& stepIds,
                                                                VxArray<UInt32>& persSubentIds);
  virtual Velt::ErrorStatus clonePersSubentNamingDataOverride(VxDbAssocPersSubentManagerCloner* cloner);

  VxDbAssocActionParam* publicSelf() const { return static_cast<VxDbAssocActionParam*>(self()); }
  Velt::ErrorStatus setChangedDirectlyStatusInParentAction();

  VxString name;
  VxDbAssocStatus status = VxDbAssocStatus::upToDate;   // without the dependencies'

protected:
  void listFields(VxDbFields& fields) override;
};

// A parameter with one dependency at most.
class VxDbImpAssocSingleDependencyActionParam : public VxDbImpAssocActionParam
{
public:
  using VxDbImpAssocActionParam::VxDbImpAssocActionParam;

  // Replaces the one before. The parameter must be in an action, which gets the dependency.
  Velt::ErrorStatus createDependency(const VxDbCompoundObjectId& object, const VxDbSubentId& subent,
                                     bool isGeomDependency, bool reads, bool writes, Int32 order);
  VxDbObjectId dependency() const { return m_dependency; }
  bool hasGeomDependency() const;
  Velt::ErrorStatus getDependentOnCompoundObject(VxDbCompoundObjectId& object) const;   // Velt::NullId without one
  VxDbObjectId dependentOnLeafObject() const;
  Velt::ErrorStatus getTransientSubentIds(VxArray<VxDbSubentId>& ids) const;

  Velt::ErrorStatus getDependencies(bool readers, bool writers, VxArray<VxDbObjectId>& ids) const override;
  Velt::ErrorStatus makeParamEmpty(bool eraseDependencies) override;
  Velt::ErrorStatus makeParamConstant() override;
  Velt::ErrorStatus subErase(bool erasing) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  VxDbObjectId m_dependency;
};

// --- one parameter made of several

class VxDbAssocCompoundActionParam : public VxDbAssocActionParam
{
  VXDB_CLASS_WITH_IMP(VxDbAssocCompoundActionParam)
public:
  explicit VxDbAssocCompoundActionParam(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);
  explicit VxDbAssocCompoundActionParam(VxDbSystemInternals*)
    : VxDbAssocCompoundActionParam(kVxDbAssocDoNotCreateImpObject)
  {}

  Velt::ErrorStatus addParam(const VxDbObjectId& param, int& index);
  Velt::ErrorStatus removeAllParams(bool alsoErase);
  const VxArray<VxDbObjectId>& ownedParams() const;
  VxDbObjectId paramAtName(const VxString& name, int index = 0) const;
  VxDbObjectId paramAtIndex(int index) const;
};

class VxDbImpAssocCompoundActionParam : public VxDbImpAssocActionParam, public VxDbImpAssocActionParamOwner
{
public:
  explicit VxDbImpAssocCompoundActionParam(VxDbAssocActionParam* self)
    : VxDbImpAssocActionParam(self), VxDbImpAssocActionParamOwner(static_cast<VxDbImpObject&>(*this))
  {}

  Velt::ErrorStatus getDependencies(bool readers, bool writers, VxArray<VxDbObjectId>& ids) const override;
  Velt::ErrorStatus makeParamEmpty(bool eraseDependencies) override;
  Velt::ErrorStatus makeParamConstant() override;
  Velt::ErrorStatus transformConstantGeometry(const VxGeMatrix3d& matrix) override;
  Velt::ErrorStatus subErase(bool erasing) override;

protected:
  void listFields(VxDbFields& fields) override;
};

// --- an edge or a whole curve

class VxDbAssocEdgeActionParam : public VxDbAssocActionParam
{
  VXDB_CLASS_WITH_IMP(VxDbAssocEdgeActionParam)
public:
  explicit VxDbAssocEdgeActionParam(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);

  Velt::ErrorStatus setEdgeRef(const VxDbEdgeRef& edge, bool reads, bool writes, Int32 order);
  // Several when the edge was split since. A constant is one reference with a curve.
  Velt::ErrorStatus getEdgeRef(VxArray<VxDbEdgeRef>& edges) const;
};

// --- a chain of them

class VxDbAssocPathActionParam : public VxDbAssocCompoundActionParam
{
  VXDB_CLASS_WITH_IMP(VxDbAssocPathActionParam)
public:
  explicit VxDbAssocPathActionParam(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);
  explicit VxDbAssocPathActionParam(VxDbSystemInternals*) : VxDbAssocPathActionParam(kVxDbAssocDoNotCreateImpObject) {}

  Velt::ErrorStatus setEdgeRefArray(const VxArray<VxDbEdgeRef>& edges, int mode = 0);
  // One group for each edge that was set.
  Velt::ErrorStatus getEdgeRefArray(VxArray<VxArray<VxDbEdgeRef>>& edges) const;
};

class VxDbImpAssocPathActionParam : public VxDbImpAssocCompoundActionParam
{
public:
  using VxDbImpAssocCompoundActionParam::VxDbImpAssocCompoundActionParam;

  Velt::ErrorStatus setEdgeRefArray(const VxArray<VxDbEdgeRef>& edges, int mode);
  Velt::ErrorStatus getEdgeRefArray(VxArray<VxArray<VxDbEdgeRef>>& edges) const;
  Velt::ErrorStatus getPathRefArray(VxArray<VxDbPathRef>& paths) const;   // the same groups
  Velt::ErrorStatus updateEdgeRef(int index, const VxDbEdgeRef& edge);
  bool isReferencingSubentity() const;
  // Whether every edge still has the shape that it had when it was set.
  bool compareOriginalToReferenceGeometries() const;
  // An edge that is only read and is not there any more becomes what it was.
  Velt::ErrorStatus checkAndRemoveBrokenReadOnlyDependencies();
};

// --- a point

class VxDbAssocVertexActionParam : public VxDbAssocActionParam
{
  VXDB_CLASS_WITH_IMP(VxDbAssocVertexActionParam)
public:
  explicit VxDbAssocVertexActionParam(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);

  // With neither flag it goes on as it was: reading, when it is new.
  Velt::ErrorStatus setVertexRef(const VxDbVertexRef& vertex, bool reads, bool writes, Int32 order);
  Velt::ErrorStatus getVertexRef(VxDbVertexRef& vertex) const;
};

// --- a whole object

class VxDbAssocObjectActionParam : public VxDbAssocActionParam
{
  VXDB_CLASS_WITH_IMP(VxDbAssocObjectActionParam)
public:
  explicit VxDbAssocObjectActionParam(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);

  Velt::ErrorStatus setObject(const VxDbCompoundObjectId& object, bool reads, bool writes, Int32 order);
  Velt::ErrorStatus getObject(VxDbCompoundObjectId& object) const;   // Velt::NullId when there is none
};

// Coordinate systems by name that an object carries along: every transform of the object moves them.
class VxDbAssocObjectCoordSystemPE : public VxRxObject
{
  VXDB_CLASS(VxDbAssocObjectCoordSystemPE)
public:
  static bool hasObjectCoordSystem(const VxDbObject* object, const VxString& name);
  static Velt::ErrorStatus getObjectCoordSystem(const VxDbObject* object, const VxString& name, VxGeMatrix3d& matrix);
  static Velt::ErrorStatus setObjectCoordSystem(VxDbObject* object, const VxString& name, const VxGeMatrix3d& matrix);
};
