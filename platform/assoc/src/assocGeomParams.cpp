// Parameters for curves, points and objects. In addition to the dependency, they store the geometry that was set. It replaces an
// input that does not exist any more, and shows whether a rebuilt input has really changed.

#include "assocParamExchange.h"
#include "assocParams.h"

#include "dbDatabase.h"
#include "dbOpen.h"
#include "writeAccess.h"

using Velt::ErrorStatus;

namespace {
// Holds up to two dependencies, on the edge and on a face beside it, and a packed copy of the
// curve. Without the edge dependency the parameter is constant, and the copy is its value.
class ImpEdgeParam : public VxDbImpAssocSingleDependencyActionParam
{
public:
  using VxDbImpAssocSingleDependencyActionParam::VxDbImpAssocSingleDependencyActionParam;

  ErrorStatus setEdgeRef(const VxDbEdgeRef& edge, bool reads, bool writes, Int32 order)
  {
    // An edge without an entity makes the parameter constant. Emptying also clears the stored
    // curve, so the new one has to be stored afterwards.
    if (edge.entity().isEmpty())
      makeParamEmpty(true);
    else
    {
      if (const ErrorStatus status = createDependency(edge.entity(), edge.subentId(), true, reads, writes, order))
        return status;
      if (!edge.faceSubentity().isNull())
        followFace(edge);
    }
    // With a dependency this is a snapshot, which hasOriginalGeometry() later compares with the
    // present curve.
    setOriginal(edge.presentCurve().get());
    return setChangedDirectlyStatusInParentAction();
  }

  ErrorStatus getEdgeRef(VxArray<VxDbEdgeRef>& edges) const
  {
    edges.removeAll();
    // A constant parameter gives one edge with only a curve, or no edge if nothing is stored. Both
    // are Ok.
    if (dependency().isNull())
    {
      if (const auto curve = original())
        edges.append(VxDbEdgeRef(VxDbCompoundObjectId(), VxDbSubentId(), VxDbSubentId(), curve.get()));
      return Velt::Ok;
    }
    VxDbCompoundObjectId entity;
    VxArray<VxDbSubentId> ids, faces;
    if (const ErrorStatus status = getDependentOnCompoundObject(entity))
      return status;
    if (const ErrorStatus status = getTransientSubentIds(ids))
      return status;
    // The face is optional, so its status is ignored and faces just stays empty.
    if (const VxDbObjectPointer<VxDbAssocGeomDependency> face(m_faceDependency); face)
      face->getTransientSubentIds(faces);
    // The persistent id may now stand for several edges: if it leads to two, two references are
    // returned, both with the first face.
    for (const VxDbSubentId& id : ids)
      edges.append(VxDbEdgeRef(entity, id, faces.isEmpty() ? VxDbSubentId() : faces[0]));
    return Velt::Ok;
  }

  bool isReferencingSubentity() const
  {
    const VxDbObjectPointer<VxDbAssocGeomDependency> open(dependency());
    // A dependency on the whole object has no persistent id and does not count.
    return open && open->persistentSubentId();
  }

  bool hasOriginalGeometry() const
  {
    VxArray<VxDbEdgeRef> edges;
    // A constant cannot differ from its stored curve.
    if (dependency().isNull())
      return true;
    const auto before = original();
    // Anything that cannot be compared counts as changed: no stored curve, an error, or an edge
    // that has vanished or been split in two.
    if (!before || getEdgeRef(edges) || edges.length() != 1)
      return false;
    const auto now = edges[0].presentCurve();
    return now && now->isEqualTo(*before);
  }

  bool isBrokenReader() const
  {
    const VxDbObjectPointer<VxDbAssocDependency> open(dependency());
    // Dependencies that write, including those that also read, are left out.
    return open && !open->isWriteDependency() && open->isBroken();
  }

  ErrorStatus getDependencies(bool readers, bool writers, VxArray<VxDbObjectId>& ids) const override
  {
    VxDbImpAssocSingleDependencyActionParam::getDependencies(readers, writers, ids);
    // followFace() makes this dependency for reading only, so a request for writers alone does not
    // include it.
    if (readers && !m_faceDependency.isNull())
      ids.append(m_faceDependency);
    return Velt::Ok;
  }

  ErrorStatus makeParamEmpty(bool eraseDependencies) override
  {
    setOriginal(nullptr);
    // The face dependency is removed whatever eraseDependencies says. That flag reaches only the
    // base class.
    leaveFace();
    return VxDbImpAssocSingleDependencyActionParam::makeParamEmpty(eraseDependencies);
  }

  ErrorStatus makeParamConstant() override
  {
    VxArray<VxDbEdgeRef> edges;
    // The present curve has to be read while the dependency still exists. If it cannot be read, or
    // there is more than one edge, the curve stored last becomes the constant.
    if (getEdgeRef(edges) == Velt::Ok && edges.length() == 1)
      if (const auto now = edges[0].presentCurve())
        setOriginal(now.get());
    leaveFace();
    return VxDbImpAssocSingleDependencyActionParam::makeParamConstant();
  }

  ErrorStatus transformConstantGeometry(const VxGeMatrix3d& matrix) override
  {
    // A parameter with a dependency takes its geometry from the object, so only constants are
    // transformed.
    const auto curve = dependency().isNull() ? original() : nullptr;
    // An identity matrix returns early, so that the parent action is not marked as changed for
    // nothing.
    if (!curve || matrix.isEqualTo(VxGeMatrix3d::kIdentity))
      return Velt::Ok;
    // Works on an unpacked curve, so a failure leaves the stored one untouched.
    if (!curve->transformBy(matrix))
      return Velt::NotUniform;
    setOriginal(curve.get());
    return setChangedDirectlyStatusInParentAction();
  }

  ErrorStatus copyConstantGeometryFrom(const VxDbObjectId& otherParam) override
  {
    const VxDbObjectPointer<VxDbAssocEdgeActionParam> other(otherParam);
    VxArray<VxDbEdgeRef> edges;
    if (!other)
      return other.status();
    // Unless the other parameter has exactly one edge, this one stays unchanged, and the status
    // may still be Ok.
    if (const ErrorStatus status = other->getEdgeRef(edges); status || edges.length() != 1)
      return status;
    const auto curve = edges[0].presentCurve();
    // Only the curve is passed on, so the result is a constant even if the other parameter refers
    // to an entity.
    return setEdgeRef(VxDbEdgeRef(VxDbCompoundObjectId(), VxDbSubentId(), VxDbSubentId(), curve.get()), true, false, 0);
  }

  ErrorStatus subErase(bool erasing) override
  {
    // Skipped during undo, because leaveFace() would make new changes to the action.
    if (erasing && !isUndoing())
      leaveFace();
    return VxDbImpAssocSingleDependencyActionParam::subErase(erasing);
  }

protected:
  void listFields(VxDbFields& fields) override
  {
    VxDbImpAssocSingleDependencyActionParam::listFields(fields);
    // The order and the codes are the stored format. Changing them would make data that is already
    // saved unreadable.
    fields.beginClass(L"VxDbAssocEdgeActionParam");
    fields.version(90, 1);
    fields.value(330, m_faceDependency);
    fields.list(90, 40, m_original);
  }

private:
  // Each call unpacks a new curve that the caller owns. Changes to it count only after
  // setOriginal().
  std::unique_ptr<VxGeCurve3d> original() const { return std::unique_ptr<VxGeCurve3d>(VxGeIO::unpack(m_original)); }
  void setOriginal(const VxGeCurve3d* curve)
  {
    // Clearing an empty curve returns before write access is taken, so the object is not modified
    // needlessly.
    if (!curve && m_original.isEmpty())
      return;
    const VxDbAssocWriteAccess writing(*self());
    m_original.removeAll();
    if (curve)
      VxGeIO::pack(*curve, m_original);
  }

  // Makes a dependency on the face whose border the edge is. The parameter works without it if that fails or the face is gone.
  void followFace(const VxDbEdgeRef& edge)
  {
    const VxDbObjectPointer<VxDbAssocAction> action(publicSelf()->parentAction());
    VxDbObjectId id;
    if (action->addDependency(VxDbAssocGeomDependency::desc(), nullptr, true, false, 0, id))
      return;
    // A status other than zero means failure, so this branch takes back the dependency that was
    // just added.
    if (VxDbObjectPointer<VxDbAssocGeomDependency>(id, VxDb::kForWrite)
          ->attachToObject(edge.entity(), edge.faceSubentity()))
      action->removeDependency(id, true);
    else
      vxdbAssocSet(*self(), m_faceDependency, id);
  }
  void leaveFace()
  {
    if (m_faceDependency.isNull())
      return;
    // The parent action may not be available any more. The id is cleared in any case.
    if (const VxDbObjectPointer<VxDbAssocAction> action(publicSelf()->parentAction(), VxDb::kForRead, true); action)
      action->removeDependency(m_faceDependency, true);
    vxdbAssocSet(*self(), m_faceDependency, VxDbObjectId());
  }

  VxDbObjectId m_faceDependency;
  VxArray<double> m_original;   // packed
};

// Works like the edge parameter, with a point and a flag in place of the packed curve and without
// a face.
class ImpVertexParam : public VxDbImpAssocSingleDependencyActionParam
{
public:
  using VxDbImpAssocSingleDependencyActionParam::VxDbImpAssocSingleDependencyActionParam;

  ErrorStatus setVertexRef(const VxDbVertexRef& vertex, bool reads, bool writes, Int32 order)
  {
    // With neither flag set, the present kind of access is kept: a parameter that only writes goes
    // on writing. One without a dependency becomes a reader. This has to be read before the
    // dependency is replaced below.
    if (!reads && !writes)
    {
      const VxDbObjectPointer<VxDbAssocDependency> before(dependency());
      reads = !before || before->isReadDependency();
      writes = before && before->isWriteDependency();
    }
    if (vertex.entity().isEmpty())
      makeParamEmpty(true);
    else if (const ErrorStatus status =
               createDependency(vertex.entity(), vertex.subentId(), true, reads, writes, order))
      return status;
    // Comes after makeParamEmpty(), which clears the point. An empty reference leaves no point
    // stored.
    setPoint(vertex.point(), !vertex.isEmpty());
    return setChangedDirectlyStatusInParentAction();
  }

  ErrorStatus getVertexRef(VxDbVertexRef& vertex) const
  {
    // Set before anything can fail, so that a caller who gets an error still receives the point
    // stored last.
    vertex = m_hasPoint ? VxDbVertexRef(m_point) : VxDbVertexRef();
    if (dependency().isNull())
      return Velt::Ok;
    VxDbCompoundObjectId entity;
    VxArray<VxDbSubentId> ids;
    if (const ErrorStatus status = getDependentOnCompoundObject(entity))
      return status;
    if (const ErrorStatus status = getTransientSubentIds(ids))
      return status;
    // Unlike getEdgeRef(), which returns an empty list with Ok, a vanished vertex is an error
    // here.
    if (ids.isEmpty())
      return Velt::SubentNotFound;
    vertex = VxDbVertexRef(entity, ids[0], m_point);
    return Velt::Ok;
  }

  ErrorStatus makeParamEmpty(bool eraseDependencies) override
  {
    setPoint(VxGePoint3d(), false);
    return VxDbImpAssocSingleDependencyActionParam::makeParamEmpty(eraseDependencies);
  }

  ErrorStatus makeParamConstant() override
  {
    VxDbVertexRef vertex;
    // Reads the point while the dependency still exists. If that fails, the stored point stays and
    // becomes the constant.
    if (getVertexRef(vertex) == Velt::Ok && !vertex.isEmpty())
      setPoint(vertex.point(), true);
    return VxDbImpAssocSingleDependencyActionParam::makeParamConstant();
  }

  ErrorStatus transformConstantGeometry(const VxGeMatrix3d& matrix) override
  {
    // Only a stored point without a dependency is moved, and an identity matrix does not mark the
    // action as changed.
    if (!m_hasPoint || !dependency().isNull() || matrix.isEqualTo(VxGeMatrix3d::kIdentity))
      return Velt::Ok;
    setPoint(matrix * m_point, true);
    return setChangedDirectlyStatusInParentAction();
  }

  ErrorStatus copyConstantGeometryFrom(const VxDbObjectId& otherParam) override
  {
    const VxDbObjectPointer<VxDbAssocVertexActionParam> other(otherParam);
    VxDbVertexRef vertex;
    if (!other)
      return other.status();
    const ErrorStatus status = other->getVertexRef(vertex);
    // Copies only the position, so the result is a constant. If the other parameter is empty, this
    // one stays as it is.
    return status || vertex.isEmpty() ? status : setVertexRef(VxDbVertexRef(vertex.point()), true, false, 0);
  }

protected:
  void listFields(VxDbFields& fields) override
  {
    VxDbImpAssocSingleDependencyActionParam::listFields(fields);
    fields.beginClass(L"VxDbAssocVertexActionParam");
    fields.version(90, 1);
    fields.value(290, m_hasPoint);
    fields.value(10, m_point);
  }

private:
  void setPoint(const VxGePoint3d& point, bool hasPoint)
  {
    // Without a point before or after there is nothing to write, so the object is not opened for
    // change.
    if (!hasPoint && !m_hasPoint)
      return;
    const VxDbAssocWriteAccess writing(*self());
    m_point = point;
    m_hasPoint = hasPoint;
  }

  VxGePoint3d m_point;
  bool m_hasPoint = false;
};

// These casts are not checked. They rely on each constructor below making the implementation class
// that matches its public class.
ImpEdgeParam& impOf(const VxDbAssocEdgeActionParam* param)
{
  return *static_cast<ImpEdgeParam*>(param->imp());
}
ImpVertexParam& impOf(const VxDbAssocVertexActionParam* param)
{
  return *static_cast<ImpVertexParam*>(param->imp());
}
VxDbImpAssocPathActionParam& impOf(const VxDbAssocPathActionParam* param)
{
  return *static_cast<VxDbImpAssocPathActionParam*>(param->imp());
}
VxDbImpAssocSingleDependencyActionParam& impOf(const VxDbAssocObjectActionParam* param)
{
  return *static_cast<VxDbImpAssocSingleDependencyActionParam*>(param->imp());
}
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocEdgeActionParam, ImpEdgeParam)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocVertexActionParam, ImpVertexParam)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocPathActionParam, VxDbImpAssocPathActionParam)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocObjectActionParam, VxDbImpAssocSingleDependencyActionParam)

VxDbAssocEdgeActionParam::VxDbAssocEdgeActionParam(VxDbAssocCreateImpObject create)
  : VxDbAssocActionParam(kVxDbAssocDoNotCreateImpObject)
{
  // With the other value, the caller has to supply an ImpEdgeParam before any method is used.
  if (create == kVxDbAssocCreateImpObject)
    makeImp<ImpEdgeParam>(this);
}

ErrorStatus VxDbAssocEdgeActionParam::setEdgeRef(const VxDbEdgeRef& edge, bool reads, bool writes, Int32 order)
{
  return impOf(this).setEdgeRef(edge, reads, writes, order);
}

ErrorStatus VxDbAssocEdgeActionParam::getEdgeRef(VxArray<VxDbEdgeRef>& edges) const
{
  return impOf(this).getEdgeRef(edges);
}

VxDbAssocVertexActionParam::VxDbAssocVertexActionParam(VxDbAssocCreateImpObject create)
  : VxDbAssocActionParam(kVxDbAssocDoNotCreateImpObject)
{
  if (create == kVxDbAssocCreateImpObject)
    makeImp<ImpVertexParam>(this);
}

ErrorStatus VxDbAssocVertexActionParam::setVertexRef(const VxDbVertexRef& vertex, bool reads, bool writes, Int32 order)
{
  return impOf(this).setVertexRef(vertex, reads, writes, order);
}

ErrorStatus VxDbAssocVertexActionParam::getVertexRef(VxDbVertexRef& vertex) const
{
  return impOf(this).getVertexRef(vertex);
}

VxDbAssocObjectActionParam::VxDbAssocObjectActionParam(VxDbAssocCreateImpObject create)
  : VxDbAssocActionParam(kVxDbAssocDoNotCreateImpObject)
{
  if (create == kVxDbAssocCreateImpObject)
    makeImp<VxDbImpAssocSingleDependencyActionParam>(this);
}

ErrorStatus VxDbAssocObjectActionParam::setObject(const VxDbCompoundObjectId& object, bool reads, bool writes,
                                                  Int32 order)
{
  // The null subentity makes this a dependency on the whole object.
  return impOf(this).createDependency(object, VxDbSubentId(), false, reads, writes, order);
}

ErrorStatus VxDbAssocObjectActionParam::getObject(VxDbCompoundObjectId& object) const
{
  return impOf(this).getDependentOnCompoundObject(object);
}

// --- paths

VxDbAssocPathActionParam::VxDbAssocPathActionParam(VxDbAssocCreateImpObject create)
  : VxDbAssocCompoundActionParam(kVxDbAssocDoNotCreateImpObject)
{
  if (create == kVxDbAssocCreateImpObject)
    makeImp<VxDbImpAssocPathActionParam>(this);
}

ErrorStatus VxDbAssocPathActionParam::setEdgeRefArray(const VxArray<VxDbEdgeRef>& edges, int mode)
{
  return impOf(this).setEdgeRefArray(edges, mode);
}

ErrorStatus VxDbAssocPathActionParam::getEdgeRefArray(VxArray<VxArray<VxDbEdgeRef>>& edges) const
{
  return impOf(this).getEdgeRefArray(edges);
}

ErrorStatus VxDbImpAssocPathActionParam::setEdgeRefArray(const VxArray<VxDbEdgeRef>& edges, int)
{
  // Passes a copy of the list of owned parameters, because addParam() changes that list while the
  // function runs.
  const ErrorStatus status = exchangeParams(*this, VxArray<VxDbObjectId>(ownedParams()), [&] {
    ErrorStatus added = Velt::Ok;
    for (int i = 0; i < edges.length() && !added; ++i)
    {
      VxDbObjectId id;
      int index = -1;
      // Each edge gets its own parameter, in the order of the array and for reading only. The
      // first error ends the loop and goes back to exchangeParams().
      added = addParam(VxString(), VxDbAssocEdgeActionParam::desc(), id, index);
      if (!added)
        added = VxDbObjectPointer<VxDbAssocEdgeActionParam>(id, VxDb::kForWrite)->setEdgeRef(edges[i], true, false, 0);
    }
    return added;
  });
  // The action is marked as changed only if the exchange succeeded.
  return status ? status : setChangedDirectlyStatusInParentAction();
}

ErrorStatus VxDbImpAssocPathActionParam::getEdgeRefArray(VxArray<VxArray<VxDbEdgeRef>>& groups) const
{
  groups.removeAll();
  for (const VxDbObjectId& id : ownedParams())
  {
    const VxDbObjectPointer<VxDbAssocEdgeActionParam> edge(id);
    // One group for each owned parameter, so group i belongs to parameter i. A group is empty if
    // its edge has vanished and has several entries if it was split.
    VxArray<VxDbEdgeRef> group;
    if (const ErrorStatus status = edge ? edge->getEdgeRef(group) : edge.status())
      return status;
    groups.append(group);
  }
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocPathActionParam::getPathRefArray(VxArray<VxDbPathRef>& paths) const
{
  paths.removeAll();
  VxArray<VxArray<VxDbEdgeRef>> groups;
  const ErrorStatus status = getEdgeRefArray(groups);
  // Runs on an error too: if the third parameter fails, the caller gets two paths together with
  // the status.
  for (const auto& group : groups)
    paths.append(VxDbPathRef(group));
  return status;
}

ErrorStatus VxDbImpAssocPathActionParam::updateEdgeRef(int index, const VxDbEdgeRef& edge)
{
  const VxDbObjectPointer<VxDbAssocEdgeActionParam> param(paramAtIndex(index), VxDb::kForWrite);
  // An index without an edge parameter cannot be opened and gives InvalidInput.
  return param ? param->setEdgeRef(edge, true, false, 0) : Velt::InvalidInput;
}

namespace {
// Returns the number of edges for which the test is true.
template<class Test>
int countEdges(const VxDbImpAssocActionParamOwner& path, const Test& test)
{
  int count = 0;
  // Parameters that cannot be opened are not counted. The test gets an edge that it may change,
  // which the removal of broken dependencies below makes use of.
  for (const VxDbObjectId& id : path.ownedParams())
    if (const VxDbObjectPointer<VxDbAssocEdgeActionParam> edge(id); edge)
      count += test(impOf(edge.object()));
  return count;
}
}   // namespace

bool VxDbImpAssocPathActionParam::isReferencingSubentity() const
{
  return countEdges(*this, [](const ImpEdgeParam& edge) { return edge.isReferencingSubentity(); }) > 0;
}

bool VxDbImpAssocPathActionParam::compareOriginalToReferenceGeometries() const
{
  // One edge that has changed or cannot be opened is enough for false: two of three do not match
  // the length. A path without edges gives true, as 0 equals 0.
  return countEdges(*this, [](const ImpEdgeParam& edge) { return edge.hasOriginalGeometry(); }) ==
         ownedParams().length();
}

ErrorStatus VxDbImpAssocPathActionParam::checkAndRemoveBrokenReadOnlyDependencies()
{
  ErrorStatus result = Velt::Ok;
  // Used here for its loop, and the count is ignored. Broken edges become constants with the curve
  // stored last, so the path keeps its shape and its number of edges.
  countEdges(*this, [&](ImpEdgeParam& edge) {
    if (!edge.isBrokenReader())
      return false;
    const ErrorStatus status = edge.makeParamConstant();
    // Keeps the first error but goes on, so that one failure does not leave later edges broken.
    result = result ? result : status;
    return true;
  });
  return result;
}
