// assocParams.h
//
// Parameters hold the geometry that an action uses, under the name of its role. A parameter refers to an object through
// a dependency of the action, or stores a constant. It belongs to the body of the action or to a compound parameter.
//
// Parameters compute nothing: they return references to the present geometry (assocGeomRef.h).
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

  // Returns the strongest status: its own or, with `withDependencies`, that of one of its dependencies.
  VxDbAssocStatus status(bool withDependencies = true) const;
  Velt::ErrorStatus setStatus(VxDbAssocStatus status, bool notifyParentAction = true, bool setInOwnedParams = false);
  Velt::ErrorStatus getDependencies(bool readers, bool writers, VxArray<VxDbObjectId>& ids) const;

  // All call the implementation class.
  virtual Velt::ErrorStatus makeParamEmpty(bool eraseDependencies);
  virtual Velt::ErrorStatus makeParamConstant();   // stores the present geometry and removes the dependencies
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
  VxDbAssocStatus status = VxDbAssocStatus::upToDate;   // its own, without those of the dependencies

protected:
  void listFields(VxDbFields& fields) override;
};

// A parameter with one dependency at most.
class VxDbImpAssocSingleDependencyActionParam : public VxDbImpAssocActionParam
{
public:
  using VxDbImpAssocActionParam::VxDbImpAssocActionParam;

  // Makes a new dependency, which the action owns, in place of the present one. Fails if the parameter is in no action.
  Velt::ErrorStatus createDependency(const VxDbCompoundObjectId& object, const VxDbSubentId& subent,
                                     bool isGeomDependency, bool reads, bool writes, Int32 order);
  VxDbObjectId dependency() const { return m_dependency; }
  bool hasGeomDependency() const;
  // Velt::NullId if there is no dependency.
  Velt::ErrorStatus getDependentOnCompoundObject(VxDbCompoundObjectId& object) const;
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

// --- a compound parameter, which consists of others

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
  // Returns several references if the edge was split since. A constant is one reference with a curve.
  Velt::ErrorStatus getEdgeRef(VxArray<VxDbEdgeRef>& edges) const;
};

// --- a chain of edges and curves

class VxDbAssocPathActionParam : public VxDbAssocCompoundActionParam
{
  VXDB_CLASS_WITH_IMP(VxDbAssocPathActionParam)
public:
  explicit VxDbAssocPathActionParam(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);
  explicit VxDbAssocPathActionParam(VxDbSystemInternals*) : VxDbAssocPathActionParam(kVxDbAssocDoNotCreateImpObject) {}

  Velt::ErrorStatus setEdgeRefArray(const VxArray<VxDbEdgeRef>& edges, int mode = 0);
  // Returns a group for each edge that was set: several references if it was split since.
  Velt::ErrorStatus getEdgeRefArray(VxArray<VxArray<VxDbEdgeRef>>& edges) const;
};

class VxDbImpAssocPathActionParam : public VxDbImpAssocCompoundActionParam
{
public:
  using VxDbImpAssocCompoundActionParam::VxDbImpAssocCompoundActionParam;

  Velt::ErrorStatus setEdgeRefArray(const VxArray<VxDbEdgeRef>& edges, int mode);
  Velt::ErrorStatus getEdgeRefArray(VxArray<VxArray<VxDbEdgeRef>>& edges) const;
  Velt::ErrorStatus getPathRefArray(VxArray<VxDbPathRef>& paths) const;   // one path for each group
  Velt::ErrorStatus updateEdgeRef(int index, const VxDbEdgeRef& edge);
  bool isReferencingSubentity() const;
  // True if every edge still has the shape that it had when it was set.
  bool compareOriginalToReferenceGeometries() const;
  // Turns edges that are only read and do not exist any more into constants, with the shape that was stored for them.
  Velt::ErrorStatus checkAndRemoveBrokenReadOnlyDependencies();
};

// --- a point

class VxDbAssocVertexActionParam : public VxDbAssocActionParam
{
  VXDB_CLASS_WITH_IMP(VxDbAssocVertexActionParam)
public:
  explicit VxDbAssocVertexActionParam(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);

  // If both flags are false, the new dependency gets those of the present one; it only reads if there is none.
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

// Named coordinate systems that are stored with an object and transformed together with it.
class VxDbAssocObjectCoordSystemPE : public VxRxObject
{
  VXDB_CLASS(VxDbAssocObjectCoordSystemPE)
public:
  static bool hasObjectCoordSystem(const VxDbObject* object, const VxString& name);
  static Velt::ErrorStatus getObjectCoordSystem(const VxDbObject* object, const VxString& name, VxGeMatrix3d& matrix);
  static Velt::ErrorStatus setObjectCoordSystem(VxDbObject* object, const VxString& name, const VxGeMatrix3d& matrix);
};
