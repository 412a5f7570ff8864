/*
 * Keeps the inputs of a surface action as parameters of its body: path parameters for curves and
 * edges, vertex parameters for points. The getters, setters and checks go through a few helpers
 * that pick the parameters of one class and open them one by one, so an index counts within a
 * class and not over all parameters. Changes to the inputs end by marking the action as changed
 * directly. On top of this come the checks for semi-associative actions, the draw order of the
 * input curves, drags that start at an input, and the numbering of profile edges.
 */
#include "dbImpAssocPathBasedSurfaceActionBody.h"

#include "assocDrag.h"
#include "assocParamExchange.h"
#include "dbSymbolTables.h"
#include "kelAttribs.h"
#include "kelTopo.h"
#include "naming/cuttingCurve.h"
#include "namingKel.h"
#include "runningEvaluation.h"
#include "surfaces/dbSurface.h"

using Velt::ErrorStatus;
using PathParam = VxDbAssocPathActionParam;
using VertexParam = VxDbAssocVertexActionParam;

namespace {

// setEdgeRefArray and makeParamConstant are called on the parameter itself, while reading path
// references, updating one edge and comparing geometry need its implementation object.
VxDbImpAssocPathActionParam& impOf(const PathParam& param)
{
  return *static_cast<VxDbImpAssocPathActionParam*>(param.imp());
}

// Returns the ids in the order in which the body owns them. The class is read from the id, so no
// parameter is opened. The result is a separate array, which lets eraseAll remove parameters while
// it loops.
template<class Param>
VxArray<VxDbObjectId> paramsOfClass(const VxDbAssocActionBody& body)
{
  VxArray<VxDbObjectId> found;
  // An id without a class, for which objectClass() is null, is skipped.
  for (const VxDbObjectId& id : body.ownedParams())
    if (id.objectClass() && id.objectClass()->isDerivedFrom(Param::desc()))
      found.append(id);
  return found;
}

// Passes each parameter of the class to `call`, until one fails.
template<class Param, class Call>
ErrorStatus eachOf(const VxDbAssocActionBody& body, VxDb::OpenMode mode, const Call& call)
{
  for (const VxDbObjectId& id : paramsOfClass<Param>(body))
  {
    const VxDbObjectPointer<Param> param(id, mode);
    // A parameter that can't be opened ends the loop with its open status, just like an error from
    // `call`. With no parameters of the class the result is Velt::Ok.
    if (const ErrorStatus status = param ? call(*param.object()) : param.status())
      return status;
  }
  return Velt::Ok;
}

// Passes the parameter with this index to `call`. InvalidInput if there is none.
template<class Param, class Call>
ErrorStatus at(const VxArray<VxDbObjectId>& ids, int index, VxDb::OpenMode mode, const Call& call)
{
  if (index < 0 || index >= ids.length())
    return Velt::InvalidInput;
  const VxDbObjectPointer<Param> param(ids[index], mode);
  return param ? call(*param.object()) : param.status();
}

// Counts only parameters of the class. If a body owns a path, a vertex and a path, index 1 for
// PathParam is the third parameter, and index 2 gives InvalidInput.
template<class Param, class Call>
ErrorStatus at(const VxDbAssocActionBody& body, int index, VxDb::OpenMode mode, const Call& call)
{
  return at<Param>(paramsOfClass<Param>(body), index, mode, call);
}

template<class Param>
ErrorStatus eraseAll(VxDbAssocActionBody& body)
{
  // Loops over the copied ids, as removeParam changes the list that the body owns.
  for (const VxDbObjectId& id : paramsOfClass<Param>(body))
    body.removeParam(id, true);
  return Velt::Ok;
}

}   // namespace

// --- parameters

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::getInputPathParams(Ids& params, const VxString& name) const
{
  params.removeAll();
  // An empty name stands for all path parameters, and none of them needs to be opened.
  if (name.isEmpty())
  {
    params = paramsOfClass<PathParam>(*publicSelf());
    return Velt::Ok;
  }
  return eachOf<PathParam>(*publicSelf(), VxDb::kForRead, [&](const PathParam& param) {
    if (param.name() == name)
      params.append(param.objectId());
    // Always Velt::Ok, so that a name that differs doesn't end the search. Only a failed open
    // does.
    return Velt::Ok;
  });
}

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::getInputVertexParams(Ids& params) const
{
  params = paramsOfClass<VertexParam>(*publicSelf());
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::removeAllPathParams()
{
  return eraseAll<PathParam>(*publicSelf());
}

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::removeAllVertexParams()
{
  return eraseAll<VertexParam>(*publicSelf());
}

// Called once the inputs have changed. Its status becomes the result of most path setters, so they
// can fail here even though the parameter was set.
ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::markChanged()
{
  return publicSelf()->setStatus(VxDbAssocStatus::changedDirectly);
}

// --- paths

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::getInputPaths(VxArray<VxArray<VxDbPathRef>>& paths) const
{
  paths.removeAll();
  return eachOf<PathParam>(*publicSelf(), VxDb::kForRead, [&](const PathParam& param) {
    VxArray<VxDbPathRef> path;
    const ErrorStatus status = impOf(param).getPathRefArray(path);
    // The loop ends at the first path that can't be read, so entry i always belongs to path
    // parameter i. The paths read before the error stay in `paths`.
    if (!status)
      paths.append(path);
    return status;
  });
}

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::getInputPaths(VxArray<VxArray<Edges>>& paths) const
{
  paths.removeAll();
  return eachOf<PathParam>(*publicSelf(), VxDb::kForRead, [&](const PathParam& param) {
    VxArray<Edges> path;
    const ErrorStatus status = param.getEdgeRefArray(path);
    if (!status)
      paths.append(path);
    return status;
  });
}

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::getInputPath(VxArray<VxDbPathRef>& paths, const VxString& name,
                                                                 int index) const
{
  // Rejected here because getInputPathParams would take an empty name as a request for all paths.
  // `paths` is still unchanged at this point.
  if (name.isEmpty())
    return Velt::InvalidInput;
  paths.removeAll();
  Ids params;
  if (const ErrorStatus status = getInputPathParams(params, name))
    return status;
  // The index counts only the parameters with this name.
  return at<PathParam>(params, index, VxDb::kForRead,
                       [&](const PathParam& param) { return impOf(param).getPathRefArray(paths); });
}

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::addInputPath(const VxDbPathRef& path, int& index,
                                                                 const VxString& name)
{
  VxDbObjectId id;
  index = -1;
  if (const ErrorStatus status = publicSelf()->addParam(name, PathParam::desc(), id, index))
    return status;
  // addParam makes the parameter without edges, so it must be opened for writing and filled before
  // the action is marked.
  const VxDbObjectPointer<PathParam> param(id, VxDb::kForWrite);
  const ErrorStatus status = param ? param->setEdgeRefArray(path.edgeRefs()) : param.status();
  return status ? status : markChanged();
}

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::addInputPath(const VxDbPathRef& path, const VxString& name)
{
  int index = -1;
  return addInputPath(path, index, name);
}

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::setInputPaths(const VxArray<VxDbPathRef>& paths)
{
  // The list of old parameters is built before the call, so it can't contain those that the
  // function adds.
  const ErrorStatus status = exchangeParams(*this, paramsOfClass<PathParam>(*publicSelf()), [&] {
    ErrorStatus added = Velt::Ok;
    // Stops at the first path that fails, and exchangeParams receives that error.
    for (int i = 0; i < paths.length() && !added; ++i)
      added = addInputPath(paths[i], VxString());
    return added;
  });
  return status ? status : markChanged();
}

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::setInputPaths(const VxArray<Edges>& paths)
{
  VxArray<VxDbPathRef> refs;
  // Wraps each edge list as a path, so that both overloads replace the parameters in the same way.
  for (const Edges& path : paths)
    refs.append(VxDbPathRef(path));
  return setInputPaths(refs);
}

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::updateInputPath(int index, const VxDbPathRef& path)
{
  const ErrorStatus status = at<PathParam>(*publicSelf(), index, VxDb::kForWrite,
                                           [&](PathParam& param) { return param.setEdgeRefArray(path.edgeRefs()); });
  // The action is marked only after a successful update. A bad index leaves its status alone.
  return status ? status : markChanged();
}

// `path` counts the path parameters of the body, `edge` the references inside that parameter. Only
// `path` is checked here; `edge` goes on to updateEdgeRef.
ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::updateInputEdge(int path, int edge, const VxDbEdgeRef& ref)
{
  const ErrorStatus status = at<PathParam>(*publicSelf(), path, VxDb::kForWrite,
                                           [&](PathParam& param) { return impOf(param).updateEdgeRef(edge, ref); });
  return status ? status : markChanged();
}

// --- points

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::getInputPoints(VxArray<VxDbVertexRef>& points) const
{
  points.removeAll();
  return eachOf<VertexParam>(*publicSelf(), VxDb::kForRead, [&](const VertexParam& param) {
    VxDbVertexRef point;
    const ErrorStatus status = param.getVertexRef(point);
    if (!status)
      points.append(point);
    return status;
  });
}

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::getInputPoint(int index, VxDbVertexRef& point) const
{
  return at<VertexParam>(*publicSelf(), index, VxDb::kForRead,
                         [&](const VertexParam& param) { return param.getVertexRef(point); });
}

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::addInputPoint(const VxDbVertexRef& point, int& index,
                                                                  const VxString& name)
{
  VxDbObjectId id;
  index = -1;
  if (const ErrorStatus status = publicSelf()->addParam(name, VertexParam::desc(), id, index))
    return status;
  const VxDbObjectPointer<VertexParam> param(id, VxDb::kForWrite);
  return param ? param->setVertexRef(point, true, false, 0) : param.status();
}

// Unlike setInputPaths, it removes the old parameters first and goes on after an error. If the
// second of three points fails, the third is still added and the error of the second is returned.
ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::setInputPoints(const VxArray<VxDbVertexRef>& points,
                                                                   const VxString& name)
{
  removeAllVertexParams();
  ErrorStatus result = Velt::Ok;
  for (const VxDbVertexRef& point : points)
  {
    int index = -1;
    const ErrorStatus status = addInputPoint(point, index, name);
    result = result ? result : status;
  }
  // addInputPoint doesn't mark the action, so this is done once after the last point.
  markChanged();
  return result;
}

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::updateInputPoint(int index, const VxDbVertexRef& point)
{
  const ErrorStatus status = at<VertexParam>(*publicSelf(), index, VxDb::kForWrite, [&](VertexParam& param) {
    return param.setVertexRef(point, false, false, 0);
  });
  return status ? status : markChanged();
}

// Replaces the parameters of the body with one for each reference, in the order of `refs`. A
// reference that is neither a vertex nor a path adds nothing and is no error.
ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::setInputSubents(const VxArray<VxDbGeomRef*>& refs)
{
  // This removes parameters of every class, not just paths and points, so values must be set after
  // this call.
  publicSelf()->removeAllParams(true);
  ErrorStatus result = Velt::Ok;
  for (const VxDbGeomRef* const ref : refs)
  {
    int index = -1;
    ErrorStatus status = Velt::Ok;
    if (const auto* const point = VxDbVertexRef::cast(ref))
      status = addInputPoint(*point, index, VxString());
    else if (const auto* const path = VxDbPathRef::cast(ref))
      status = addInputPath(*path, index, VxString());
    // Keeps the first error while the remaining references are still added.
    result = result ? result : status;
  }
  markChanged();
  return result;
}

// --- inputs and the drawing

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::makeInputPathsDrawOnTopOfResultingSurface()
{
  // Without a resulting surface there is nothing to order, which is not an error.
  const VxDbObjectId id = resultingSurface();
  if (id.isNull())
    return Velt::Ok;
  const VxDbObjectPointer<VxDbSurface> surface(id);
  if (!surface)
    return surface.status();
  VxArray<VxArray<Edges>> paths;
  if (const ErrorStatus status = getInputPaths(paths))
    return status;
  Ids curves;
  for (const auto& path : paths)
    for (const Edges& group : path)
      for (const VxDbEdgeRef& edge : group)
        if (const VxDbObjectId curve = edge.entity().leafId();
            edge.subentId().isNull() && !curve.isNull() && !curves.contains(curve))
          curves.append(curve);
  // Returns before the sort table is opened for writing, as there is nothing to move.
  if (curves.isEmpty())
    return Velt::Ok;
  const VxDbObjectPointer<VxDbBlockTableRecord> block(surface->ownerId());
  if (!block)
    return block.status();
  VxDbSortentsTable* order = nullptr;
  if (const ErrorStatus status = block->getSortentsTable(VxDb::kForWrite, true, order))
    return status;
  // The status is kept until the table is closed, because `order` is a plain pointer that doesn't
  // close itself.
  const ErrorStatus status = order->moveAbove(curves, id);
  order->close();
  return status;
}

// True at the first path that refers to a part of an entity. The two functions below then leave
// all paths alone, not just that one.
bool VxDbImpAssocPathBasedSurfaceActionBody::isReferencingSubentity() const
{
  for (const VxDbObjectId& id : paramsOfClass<PathParam>(*publicSelf()))
  {
    const VxDbObjectPointer<PathParam> param(id);
    if (!param)
      return false;
    if (impOf(*param.object()).isReferencingSubentity())
      return true;
  }
  return false;
}

ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::checkAndRemoveBrokenReadOnlyDependencies()
{
  if (isReferencingSubentity())
    return Velt::Ok;
  ErrorStatus first = Velt::Ok;
  const ErrorStatus opened = eachOf<PathParam>(*publicSelf(), VxDb::kForRead, [&](const PathParam& param) {
    const ErrorStatus status = impOf(param).checkAndRemoveBrokenReadOnlyDependencies();
    first = first ? first : status;
    // The error is kept in `first` and not returned, because returning it would make eachOf skip
    // the remaining paths.
    return Velt::Ok;
  });
  // An error from a parameter takes precedence over a failed open, which ends the loop.
  return first ? first : opened;
}

// Works like the function above: every path is tried, and the first error is returned.
ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::makeAllPathParamsConstant()
{
  if (isReferencingSubentity())
    return Velt::Ok;
  ErrorStatus first = Velt::Ok;
  const ErrorStatus opened = eachOf<PathParam>(*publicSelf(), VxDb::kForWrite, [&](PathParam& param) {
    const ErrorStatus status = param.makeParamConstant();
    first = first ? first : status;
    return Velt::Ok;
  });
  return first ? first : opened;
}

// Stops at the first error and has no test for subentities, as that one concerns paths only.
ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::makeAllVertexParamsConstant()
{
  return eachOf<VertexParam>(*publicSelf(), VxDb::kForWrite,
                             [](VertexParam& param) { return param.makeParamConstant(); });
}

// --- semi-associative actions and drags

// False if the surface was moved without its inputs, or an input has another shape than when it was made.
bool VxDbImpAssocPathBasedSurfaceActionBody::isSemiAssociativitySatisfiedOverride()
{
  if (isResultingSurfaceMovedAlone())
    return false;
  // ValuesDiffer only serves to end the loop at the first changed input. A parameter that can't be
  // opened also makes the result false, and an action without paths passes.
  return eachOf<PathParam>(*publicSelf(), VxDb::kForRead, [](const PathParam& param) {
           return impOf(param).compareOriginalToReferenceGeometries() ? Velt::Ok : Velt::ValuesDiffer;
         }) == Velt::Ok;
}

// True only if the link was really removed. An action that is not semi-associative and a surface
// that can't be opened both give false.
bool VxDbImpAssocPathBasedSurfaceActionBody::checkGeometriesAndRemoveSemiAssociativity()
{
  if (!isSemiAssociative())
    return false;
  const VxDbObjectId id = resultingSurface();
  // The pointer is a temporary, so the surface is closed again before the call below works on it.
  if (reportEvaluationError(VxDbObjectPointer<VxDbSurface>(id).status()))
    return false;
  bool removed = false;
  removeUnsatisfiedSemiAssociativityFromObject(id, removed);
  return removed;
}

// If an input is dragged, its surface is added to the drag.
ErrorStatus VxDbImpAssocPathBasedSurfaceActionBody::dragStatusOverride(VxDb::DragStat status)
{
  VxDbAssocDragInterface* const drag = VxDbAssocDragInterface::instance();
  const VxDbObjectId surface = resultingSurface();
  // Acts only at the start of a drag, and not for a surface that already takes part in it. Every
  // way out of this function returns Velt::Ok, so the drag is never stopped from here.
  if (status != VxDb::kDragStart || dragFollowers() == DragFollowers::None || !drag || surface.isNull() ||
      surface.isErased() || drag->isMember(surface))
    return Velt::Ok;
  const VxDbObjectPointer<VxDbAssocAction> action(publicSelf()->parentAction());
  Ids inputs;
  // If the action can't be opened, `inputs` stays empty and nothing is added.
  if (action)
    action->getDependentObjects(true, false, inputs);
  for (const VxDbObjectId& input : inputs)
    if (!input.isErased() && drag->isMember(input))
    {
      drag->addToDrag(surface);
      // One dragged input is enough, and the surface must be added only once.
      break;
    }
  return Velt::Ok;
}

// Marks the edges of each profile wire with numbers from followCuttingCurve, stored as attributes.
// Wire i is matched with the parameter i owned by the first path parameter.
void VxDbImpAssocPathBasedSurfaceActionBody::numberEdges(const VxArray<ENTITY*>& wires)
{
  namespace Naming = PersSubentNaming::KELInterface;
  Ids curves;
  // The status isn't needed. Without a path parameter `curves` stays empty and the loop below
  // doesn't run.
  at<PathParam>(*publicSelf(), 0, VxDb::kForRead, [&](const PathParam& path) {
    curves = path.ownedParams();
    return Velt::Ok;
  });
  // The match goes by position, so it holds only if both lists have the same length. With three
  // wires and two curves no edge is numbered.
  for (int i = 0; i < wires.length() && wires.length() == curves.length(); ++i)
  {
    const auto* const wire = VxModeler::Query::isEntityBody(wires[i]) ? static_cast<BODY*>(wires[i]) : nullptr;
    std::vector<EDGE*> edges;
    std::vector<bool> reversed;
    Naming::getProfileEdgesFromProfileBody(wire, edges, reversed);
    const VxDbObjectPointer<VxDbAssocActionParam> curve(curves[i], VxDb::kForWrite);
    // The numbers tell the edges of one wire apart, so a wire with a single edge gets none.
    if (!curve || edges.size() < 2)
      continue;
    Ids inputs;
    curve->getDependencies(true, false, inputs);
    // The moves come from the first input of the curve, or from the dependency on the resulting
    // surface if the curve has no input.
    const VxGeMatrix3d moves = movesOf(inputs.isEmpty() ? resultingSurfaceDep(false, false) : inputs[0]);
    const bool isSampled = isSample(draggingState(*publicSelf()));
    const CuttingCurve line = followCuttingCurve(*curve.object(), wire, VxGeVector3d(), isSampled, moves);
    for (size_t edge = 0; edge < edges.size(); ++edge)
      for (const UInt32 number : line.numbers[edge])
        VxModeler::VxApp::attachIntAttribToEntity(edges[edge], Naming::getProfileEdgeIndexAttribName(), number);
  }
}

void VxDbImpAssocPathBasedSurfaceActionBody::listFields(VxDbFields& fields)
{
  // The fields of the base come first, then the level of this class. It adds no fields of its own
  // here, as paths and points live in parameters.
  VxDbImpAssocSurfaceActionBody::listFields(fields);
  listLevel(fields, L"VxDbAssocPathBasedSurfaceActionBody");
}
