// gatewayEdit.h
//
// Functions that edit bodies at their faces and edges. Arguments and results are those of the kernel functions with the same names
// (kelEdit.h). If the kernel is not loaded, they return KernelFailure and do not load it.
#pragma once

#include "kelTypes.h"
#include "quarnetApi.h"

class VxCmColor;
class VxDbObjectId;
namespace VxModeler {
namespace LOP {
class OffsetReblend;
}
}   // namespace VxModeler

namespace VxDbKel {

using ES = Velt::ErrorStatus;
class BlendAnnotations;

// How the gaps between edges that have been offset outwards are closed.
enum class GapClosureType { extended, round, straight };

QUARNET_API ES offsetBody(BODY* body, double distance);
QUARNET_API ES offsetWireBody(BODY* wire, double distance, const VxGeVector3d& normal, ENTITY*& result);
QUARNET_API ES offsetSheet(const BODY* sheet, double distance, BODY*& result, bool flag,
                           VxModeler::Anno::PointerTrackerOffset* tracker);
QUARNET_API ES offsetSheets(const VxArray<BODY*>& sheets, double distance, VxArray<BODY*>& results, bool flag,
                            VxModeler::Anno::PointerTrackerOffset* tracker);
QUARNET_API ES offsetFaces(FACE* const* faces, size_t count, double distance, bool flag);
QUARNET_API ES offsetFaceEdges(FACE* face, double distance, GapClosureType gaps, ENTITY*& result);
QUARNET_API ES thickenSheet(BODY*& sheet, double thickness, bool flag);
QUARNET_API ES shellBody(BODY*& body, FACE* const* openFaces, size_t count, double thickness);
QUARNET_API ES taperFaces(FACE* const* faces, size_t count, const VxGeVector3d& direction, const VxGePoint3d& base,
                          double angle, bool flag, VxModeler::Anno::PointerTrackerFaceTaper* tracker);
QUARNET_API ES removeFaces(FACE* const* faces, size_t count, bool flag1, bool flag2);
QUARNET_API ES isTweakableEntity(const ENTITY* entity);   // Ok if it can be moved

// --- fillets and chamfers. Either all edges are changed or none. `annotations`, if given, records which new face was made from
// which edge. New faces get the colour and material of the node where these differ from the operand's.

// `radii` holds one radius for all edges or one for each. The setbacks are empty or hold one value for each edge.
QUARNET_API ES filletEdges(const VxArray<EDGE*>& edges, const VxArray<double>& radii,
                           const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks,
                           const VxCmColor& operandColor, const VxCmColor& nodeColor,
                           const VxDbObjectId& operandMaterial, const VxDbObjectId& nodeMaterial, bool& changed,
                           const VxArray<bool>* edgeFlags, BlendAnnotations* annotations);
QUARNET_API ES chamferEdges(const VxArray<EDGE*>& edges, FACE* baseFace, double baseDist, double otherDist,
                            const VxCmColor& operandColor, const VxCmColor& nodeColor,
                            const VxDbObjectId& operandMaterial, const VxDbObjectId& nodeMaterial, bool& changed,
                            BlendAnnotations* annotations);
// The same for a base face that an earlier cut may have divided into several pieces.
ES chamferEdges(const VxArray<EDGE*>& edges, const VxArray<ENTITY*>& baseFace, double baseDist, double otherDist,
                const VxCmColor& operandColor, const VxCmColor& nodeColor, const VxDbObjectId& operandMaterial,
                const VxDbObjectId& nodeMaterial, bool& changed, BlendAnnotations* annotations);
// Returns the piece of the face that contains the edge, or the first piece if none does. Null if `face` is empty.
FACE* pieceAt(const EDGE* edge, const VxArray<ENTITY*>& face);

QUARNET_API ES getEdgeBlendHandleData(EDGE* edge, FACE* face, VxGePoint3d& middle, VxGeVector3d& first,
                                      VxGeVector3d& second);
QUARNET_API ES getFilletFaceHandle(FACE* face, const VxGePoint3d& point, VxGePoint3d& handle,
                                   const VxGeVector3d& direction, VxGeVector3d& handleDirection);

// Offsets faces along their normals, together with the fillets around them, in one or more steps between start and stop.
class QUARNET_API OffsetReblend
{
public:
  explicit OffsetReblend(bool flag = false);
  ~OffsetReblend();
  OffsetReblend(const OffsetReblend&) = delete;
  OffsetReblend& operator=(const OffsetReblend&) = delete;

  ES start(const VxArray<FACE*>& faces);
  ES doOffset(double distance);
  ES stop(bool flag);

private:
  VxModeler::LOP::OffsetReblend* m_offset;   // null without a kernel
};

}   // namespace VxDbKel
