// dbImpAssocPathBasedSurfaceActionBody.h
//
// The base of the actions whose inputs are curves, edges and points. Each path and each point is a parameter of the action. The
// name of a parameter says what it is for; indices count the parameters of one kind, paths or points.
//
// A path parameter returns its edges in groups, one for each edge that was set. A group has several edges if that edge was split
// since.
#pragma once

#include "assocParams.h"
#include "dbAssocPathBasedSurfaceActionBody.h"
#include "dbImpAssocSurfaceActionBody.h"

class ENTITY;

class VxDbImpAssocPathBasedSurfaceActionBody : public VxDbImpAssocSurfaceActionBody
{
public:
  using VxDbImpAssocSurfaceActionBody::VxDbImpAssocSurfaceActionBody;
  using Edges = VxArray<VxDbEdgeRef>;
  using Ids = VxArray<VxDbObjectId>;

  // --- parameters. An empty name stands for all.

  Velt::ErrorStatus getInputPathParams(Ids& params, const VxString& name) const;
  Velt::ErrorStatus getInputVertexParams(Ids& params) const;
  Velt::ErrorStatus removeAllPathParams();
  Velt::ErrorStatus removeAllVertexParams();

  // --- paths. Every change marks the action to be evaluated

  Velt::ErrorStatus getInputPaths(VxArray<VxArray<VxDbPathRef>>& paths) const;   // one path for each group
  Velt::ErrorStatus getInputPaths(VxArray<VxArray<Edges>>& paths) const;
  Velt::ErrorStatus getInputPath(VxArray<VxDbPathRef>& paths, const VxString& name, int index) const;
  Velt::ErrorStatus addInputPath(const VxDbPathRef& path, int& index, const VxString& name);
  Velt::ErrorStatus addInputPath(const VxDbPathRef& path, const VxString& name);
  Velt::ErrorStatus setInputPaths(const VxArray<VxDbPathRef>& paths);
  Velt::ErrorStatus setInputPaths(const VxArray<Edges>& paths);
  Velt::ErrorStatus updateInputPath(int index, const VxDbPathRef& path);
  Velt::ErrorStatus updateInputEdge(int path, int edge, const VxDbEdgeRef& ref);

  // --- points

  Velt::ErrorStatus getInputPoints(VxArray<VxDbVertexRef>& points) const;
  Velt::ErrorStatus getInputPoint(int index, VxDbVertexRef& point) const;
  Velt::ErrorStatus addInputPoint(const VxDbVertexRef& point, int& index,
                                  const VxString& name);   // does not mark the action to be evaluated
  Velt::ErrorStatus setInputPoints(const VxArray<VxDbVertexRef>& points, const VxString& name);
  Velt::ErrorStatus updateInputPoint(int index, const VxDbVertexRef& point);

  // Replaces all parameters by these paths and points. Ignores other references.
  Velt::ErrorStatus setInputSubents(const VxArray<VxDbGeomRef*>& refs);

  // --- inputs and the drawing

  // Moves whole input curves above the surface in the drawing order, so that they can still be picked.
  Velt::ErrorStatus makeInputPathsDrawOnTopOfResultingSurface();
  bool isReferencingSubentity() const;
  Velt::ErrorStatus makeAllVertexParamsConstant();
  // Both do nothing if the action uses edges of bodies.
  Velt::ErrorStatus checkAndRemoveBrokenReadOnlyDependencies();
  Velt::ErrorStatus makeAllPathParamsConstant();

  bool isSemiAssociativitySatisfiedOverride() override;
  bool checkGeometriesAndRemoveSemiAssociativity() override;
  Velt::ErrorStatus dragStatusOverride(VxDb::DragStat status) override;

protected:
  void listFields(VxDbFields& fields) override;
  // Attaches numbers to the edges of these wires, which are the curves of the first path. An edge keeps its numbers when the curve
  // is redrawn.
  void numberEdges(const VxArray<ENTITY*>& wires);

private:
  Velt::ErrorStatus markChanged();
};
