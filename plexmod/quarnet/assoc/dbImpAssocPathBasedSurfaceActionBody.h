// dbImpAssocPathBasedSurfaceActionBody.h
//
// What actions have in common whose inputs are curves, edges and points. Each input path is one parameter of the action,
// each point another; their names tell what they are for, their places tell them apart. Indices count the parameters of
// one kind.
//
// A path parameter hands its edges back in groups, one for each edge that it was given: several in a group come from an
// edge that was split since.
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

  // --- paths. Every change marks the action.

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
                                  const VxString& name);   // does not mark the action
  Velt::ErrorStatus setInputPoints(const VxArray<VxDbVertexRef>& points, const VxString& name);
  Velt::ErrorStatus updateInputPoint(int index, const VxDbVertexRef& point);

  // Paths and points in place of all parameters that there are. What is neither is passed over.
  Velt::ErrorStatus setInputSubents(const VxArray<VxDbGeomRef*>& refs);

  // --- inputs and the drawing

  // Whole curves can then be picked, though the surface covers them.
  Velt::ErrorStatus makeInputPathsDrawOnTopOfResultingSurface();
  bool isReferencingSubentity() const;
  Velt::ErrorStatus makeAllVertexParamsConstant();
  // Neither does anything to an action that uses edges of bodies.
  Velt::ErrorStatus checkAndRemoveBrokenReadOnlyDependencies();
  Velt::ErrorStatus makeAllPathParamsConstant();

  bool isSemiAssociativitySatisfiedOverride() override;
  bool checkGeometriesAndRemoveSemiAssociativity() override;
  Velt::ErrorStatus dragStatusOverride(VxDb::DragStat status) override;

protected:
  void listFields(VxDbFields& fields) override;
  // These wires are the curves of the first path. Their edges get numbers that they keep when a curve is drawn anew.
  void numberEdges(const VxArray<ENTITY*>& wires);

private:
  Velt::ErrorStatus markChanged();
};
