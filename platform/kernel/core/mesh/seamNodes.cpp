/*
 * Extends the engine's own algorithms so that closed surfaces start out with inner nodes. A range
 * splitter notes the coordinates of the border points while the engine adds them, and later lays
 * rows of nodes across the closed direction at those coordinates. A factory hands out this
 * splitter for spline, Bezier, offset and revolved surfaces and leaves other types to its base,
 * and a meshing context is made that uses the factory.
 */
#include "seamNodes.h"

#include <BRepMesh_BoundaryParamsRangeSplitter.hxx>
#include <BRepMesh_Context.hxx>
#include <BRepMesh_CustomDelaunayBaseMeshAlgo.hxx>
#include <BRepMesh_DelabellaBaseMeshAlgo.hxx>
#include <BRepMesh_DelabellaMeshAlgoFactory.hxx>
#include <BRepMesh_DelaunayBaseMeshAlgo.hxx>
#include <BRepMesh_DelaunayDeflectionControlMeshAlgo.hxx>
#include <BRepMesh_FaceDiscret.hxx>
#include <BRepMesh_MeshAlgoFactory.hxx>
#include <BRepMesh_NURBSRangeSplitter.hxx>
#include <Precision.hxx>

#include <set>

namespace kel {
namespace {

template<class Engine>
class SeamNodes : public Engine
{
public:
  // Coordinates of an earlier face must not put nodes into this one.
  void Reset(const IMeshData::IFaceHandle& face, const IMeshTools_Parameters& parameters) override
  {
    m_us.clear();
    m_vs.clear();
    Engine::Reset(face, parameters);
  }

  void AddPoint(const gp_Pnt2d& onBorder) override
  {
    m_us.insert(onBorder.X());
    m_vs.insert(onBorder.Y());
    Engine::AddPoint(onBorder);
  }

  Handle(IMeshData::ListOfPnt2d) GenerateSurfaceNodes(const IMeshTools_Parameters& parameters) const override
  {
    Handle(IMeshData::ListOfPnt2d) nodes = Engine::GenerateSurfaceNodes(parameters);
    const auto [uFirst, uLast] = this->GetRangeU();
    const auto [vFirst, vLast] = this->GetRangeV();
    const bool isUClosed = this->GetSurface()->IsUClosed(), isVClosed = this->GetSurface()->IsVClosed();
    if (nodes.IsNull() && (isUClosed || isVClosed))
      nodes = new IMeshData::ListOfPnt2d;
    // Five rows at sixths of the range: with u from 0 to 6, nodes at 1 to 5 for every v noted on
    // the border. The ends are left out because the border has its nodes there. A surface closed
    // both ways gets both sets.
    for (int column = 1; column < kColumns; column++)
    {
      const double share = double(column) / kColumns;
      if (isUClosed)
        for (const double v : m_vs)
          nodes->Append(gp_Pnt2d(uFirst + share * (uLast - uFirst), v));
      if (isVClosed)
        for (const double u : m_us)
          nodes->Append(gp_Pnt2d(u, vFirst + share * (vLast - vFirst)));
    }
    return nodes;
  }

private:
  static constexpr int kColumns = 6;

  // One of each pair of neighbours that are the same.
  struct Apart
  {
    // Values closer than the tolerance count as equal, and the set keeps the first. Otherwise the
    // two sides of a seam, differing by rounding, would give pairs of nearly identical nodes.
    bool operator()(double a, double b) const { return a < b - Precision::PConfusion(); }
  };
  std::set<double, Apart> m_us, m_vs;   // of points on the border
};

template<class Engine, class Triangulation>
class WithSeams : public Engine
{
public:
  Handle(IMeshTools_MeshAlgo) GetAlgo(GeomAbs_SurfaceType type, const IMeshTools_Parameters& parameters) const override
  {
    if (type == GeomAbs_BSplineSurface || type == GeomAbs_BezierSurface || type == GeomAbs_OffsetSurface)
      return new BRepMesh_DelaunayDeflectionControlMeshAlgo<SeamNodes<BRepMesh_NURBSRangeSplitter>, Triangulation>;
    if (type == GeomAbs_SurfaceOfRevolution)
      return new BRepMesh_DelaunayDeflectionControlMeshAlgo<SeamNodes<BRepMesh_BoundaryParamsRangeSplitter>,
                                                            Triangulation>;
    return Engine::GetAlgo(type, parameters);
  }
};

}   // namespace

Handle(IMeshTools_Context) meshingWithSeams(IMeshTools_MeshAlgoType type)
{
  Handle(IMeshTools_MeshAlgoFactory) algorithms;
  // The triangulation has to go with the base factory, so that all types of surfaces are cut up by
  // the same method. Any type but Delabella gets Delaunay.
  if (type == IMeshTools_MeshAlgoType_Delabella)
    algorithms = new WithSeams<BRepMesh_DelabellaMeshAlgoFactory,
                               BRepMesh_CustomDelaunayBaseMeshAlgo<BRepMesh_DelabellaBaseMeshAlgo>>;
  else
    algorithms = new WithSeams<BRepMesh_MeshAlgoFactory, BRepMesh_DelaunayBaseMeshAlgo>;
  const Handle(IMeshTools_Context) context = new BRepMesh_Context(type);
  context->SetFaceDiscret(new BRepMesh_FaceDiscret(algorithms));
  return context;
}

}   // namespace kel
