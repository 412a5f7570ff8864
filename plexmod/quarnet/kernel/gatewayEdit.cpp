#include "gatewayEdit.h"

#include "kelEdit.h"
#include "kelTopo.h"
#include "kernelCall.h"

namespace VxApp = VxModeler::VxApp;

namespace VxDbKel {

ES offsetBody(BODY* body, double distance)
{
  return callKernel([&] { return VxApp::offsetBody(body, distance); });
}

ES offsetWireBody(BODY* wire, double distance, const VxGeVector3d& normal, ENTITY*& result)
{
  return callKernel([&] { return VxApp::offsetWireBody(wire, distance, normal, result); });
}

ES offsetSheet(const BODY* sheet, double distance, BODY*& result, bool flag,
               VxModeler::Anno::PointerTrackerOffset* tracker)
{
  return callKernel([&] { return VxApp::offsetSheet(sheet, distance, result, flag, tracker); });
}

ES offsetSheets(const VxArray<BODY*>& sheets, double distance, VxArray<BODY*>& results, bool flag,
                VxModeler::Anno::PointerTrackerOffset* tracker)
{
  return callKernel([&] { return VxApp::offsetSheets(sheets, distance, results, flag, tracker); });
}

ES offsetFaces(FACE* const* faces, size_t count, double distance, bool flag)
{
  return callKernel([&] { return VxApp::offsetFaces(faces, count, distance, flag, false); });
}

ES offsetFaceEdges(FACE* face, double distance, GapClosureType gaps, ENTITY*& result)
{
  return callKernel(
    [&] { return VxApp::offsetFaceEdges(face, distance, static_cast<VxApp::GapClosureType>(gaps), result); });
}

ES thickenSheet(BODY*& sheet, double thickness, bool flag)
{
  return callKernel([&] { return VxApp::thickenSheet(sheet, thickness, flag); });
}

ES shellBody(BODY*& body, FACE* const* openFaces, size_t count, double thickness)
{
  return callKernel([&] { return VxApp::shellBody(body, openFaces, count, thickness); });
}

ES taperFaces(FACE* const* faces, size_t count, const VxGeVector3d& direction, const VxGePoint3d& base, double angle,
              bool flag, VxModeler::Anno::PointerTrackerFaceTaper* tracker)
{
  return callKernel([&] { return VxApp::taperFaces(faces, count, direction, base, angle, flag, tracker); });
}

ES removeFaces(FACE* const* faces, size_t count, bool flag1, bool flag2)
{
  return callKernel([&] { return VxApp::removeFaces(faces, count, flag1, flag2); });
}

ES isTweakableEntity(const ENTITY* entity)
{
  return callKernel([&] { return ES(VxApp::isTweakableEntity(entity)); });
}

ES filletEdges(const VxArray<EDGE*>& edges, const VxArray<double>& radii, const VxArray<double>& startSetbacks,
               const VxArray<double>& endSetbacks, const VxCmColor& operandColor, const VxCmColor& nodeColor,
               const VxDbObjectId& operandMaterial, const VxDbObjectId& nodeMaterial, bool& changed,
               const VxArray<bool>* edgeFlags, BlendAnnotations* annotations)
{
  return callKernel([&] {
    VxApp::FilletEdges fillet;
    fillet.setAnnotationHandler(annotations);
    return fillet.compute(edges, radii, startSetbacks, endSetbacks, operandColor, nodeColor, operandMaterial,
                          nodeMaterial, edgeFlags, &changed);
  });
}

ES chamferEdges(const VxArray<EDGE*>& edges, FACE* baseFace, double baseDist, double otherDist,
                const VxCmColor& operandColor, const VxCmColor& nodeColor, const VxDbObjectId& operandMaterial,
                const VxDbObjectId& nodeMaterial, bool& changed, BlendAnnotations* annotations)
{
  VxArray<ENTITY*> whole;
  whole.append(baseFace);
  return chamferEdges(edges, whole, baseDist, otherDist, operandColor, nodeColor, operandMaterial, nodeMaterial,
                      changed, annotations);
}

ES chamferEdges(const VxArray<EDGE*>& edges, const VxArray<ENTITY*>& baseFace, double baseDist, double otherDist,
                const VxCmColor& operandColor, const VxCmColor& nodeColor, const VxDbObjectId& operandMaterial,
                const VxDbObjectId& nodeMaterial, bool& changed, BlendAnnotations* annotations)
{
  return callKernel([&] {
    VxArray<VxGeChamferParam> params;
    for (ENTITY* const piece : baseFace)
    {
      VxArray<EDGE*> own;
      for (EDGE* const edge : edges)
        if (pieceAt(edge, baseFace) == piece)
          own.append(edge);
      if (!own.isEmpty())
        params.append(VxGeChamferParam{own, static_cast<FACE*>(piece), baseDist, otherDist});
    }
    VxApp::ChamferEdges chamfer;
    chamfer.setAnnotationHandler(annotations);
    return chamfer.compute(params, operandColor, nodeColor, operandMaterial, nodeMaterial, &changed);
  });
}

FACE* pieceAt(const EDGE* edge, const VxArray<ENTITY*>& face)
{
  for (ENTITY* const piece : face)
  {
    VxArray<EDGE*> around;
    if (face.length() > 1)
      VxModeler::Query::getAllFaceEdges(static_cast<FACE*>(piece), around, false);
    if (around.contains(const_cast<EDGE*>(edge)))
      return static_cast<FACE*>(piece);
  }
  return face.isEmpty() ? nullptr : static_cast<FACE*>(face[0]);
}

ES getEdgeBlendHandleData(EDGE* edge, FACE* face, VxGePoint3d& middle, VxGeVector3d& first, VxGeVector3d& second)
{
  return statusOf(
    callKernel([&] { return VxModeler::LOP::BlendEdge::getEdgePointNormalData(edge, face, middle, first, second); }),
    Velt::InvalidInput);
}

ES getFilletFaceHandle(FACE* face, const VxGePoint3d& point, VxGePoint3d& handle, const VxGeVector3d& direction,
                       VxGeVector3d& handleDirection)
{
  return callKernel([&] { return VxApp::getFilletFaceHandle(face, point, handle, direction, handleDirection); });
}

OffsetReblend::OffsetReblend(bool flag) : m_offset(callKernel([&] { return new VxModeler::LOP::OffsetReblend(flag); }))
{}

OffsetReblend::~OffsetReblend()
{
  delete m_offset;
}

ES OffsetReblend::start(const VxArray<FACE*>& faces)
{
  return statusOf(m_offset && m_offset->start(faces.asArrayPtr(), static_cast<size_t>(faces.length())));
}

ES OffsetReblend::doOffset(double distance)
{
  return statusOf(m_offset && m_offset->doOffset(distance));
}

ES OffsetReblend::stop(bool flag)
{
  return statusOf(m_offset && m_offset->stop(flag));
}

}   // namespace VxDbKel
