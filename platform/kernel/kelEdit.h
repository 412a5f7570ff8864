// Changing a body at its faces and edges: fillets, chamfers, offsets, shells, tapers, moved faces.
//
// Everything works in place: entities that still exist keep their addresses and attributes. An operation that fails
// leaves the body as it was.
#pragma once

#include "kelTypes.h"

class VxCmColor;
class VxDbObjectId;

namespace VxDbKel {
class BlendAnnotations;
}

namespace VxModeler {

namespace VxApp {

using ES = Velt::ErrorStatus;

// Rounds edges, all or none; edges that continue them smoothly follow. New faces take the node's colour and material
// where these differ from the operand's.
class KEL_API FilletEdges
{
public:
  FilletEdges() = default;
  ~FilletEdges();
  FilletEdges(const FilletEdges&) = delete;
  FilletEdges& operator=(const FilletEdges&) = delete;

  void setAnnotationHandler(VxDbKel::BlendAnnotations* handler) { m_annotations = handler; }

  // One radius for all edges or one for each. Setbacks none or one for each, from the ends of the edge: where all edges of a
  // corner have one, the fillets end there and one smooth face fills the corner. One where a fillet ends alone does nothing;
  // elsewhere they are refused, unless they are 0.
  ES compute(const VxArray<EDGE*>& edges, const VxArray<double>& radii, const VxArray<double>& startSetbacks,
             const VxArray<double>& endSetbacks, const VxCmColor& operandColor, const VxCmColor& nodeColor,
             const VxDbObjectId& operandMaterial, const VxDbObjectId& nodeMaterial, const VxArray<bool>* edgeFlags,
             bool* changed);
  // The body as it would become. It belongs to this object and stays until the next call.
  const BODY* preview(const VxArray<EDGE*>& edges, const VxArray<double>& radii, const VxArray<double>& startSetbacks,
                      const VxArray<double>& endSetbacks);

private:
  VxDbKel::BlendAnnotations* m_annotations = nullptr;
  BODY* m_preview = nullptr;
};

class KEL_API ChamferEdges
{
public:
  ChamferEdges() = default;
  ~ChamferEdges();
  ChamferEdges(const ChamferEdges&) = delete;
  ChamferEdges& operator=(const ChamferEdges&) = delete;

  void setAnnotationHandler(VxDbKel::BlendAnnotations* handler) { m_annotations = handler; }

  // Every edge must lie on its base face.
  ES compute(const VxArray<VxGeChamferParam>& params, const VxCmColor& operandColor, const VxCmColor& nodeColor,
             const VxDbObjectId& operandMaterial, const VxDbObjectId& nodeMaterial, bool* changed);
  const BODY* preview(const VxArray<VxGeChamferParam>& params);

private:
  VxDbKel::BlendAnnotations* m_annotations = nullptr;
  BODY* m_preview = nullptr;
};

// Positive distances go outward.
KEL_API ES offsetBody(BODY*, double distance);
KEL_API ES offsetFaces(FACE* const* faces, size_t count, double distance, bool = false, bool = false);
KEL_API ES moveFaces(FACE* const* faces, size_t count, const VxGeMatrix3d&, bool = false);
KEL_API ES taperFaces(FACE* const* faces, size_t count, const VxGeVector3d& draft, const VxGePoint3d& base,
                      double angle, bool = false, Anno::PointerTrackerFaceTaper* = nullptr);
KEL_API ES removeFaces(FACE* const* faces, size_t count, bool = true, bool = false);
KEL_API ES shellBody(BODY*, FACE* const* openFaces, size_t count, double thickness);   // no open face: a hollow body

// Adds a volume that was swept from a flat face of the body, or takes it out of the body. The face goes on at the far end,
// and keeps what it carries; a face that is gone by now makes no difference. The volume is consumed on success.
KEL_API ES mergeSweptVolume(BODY*& body, FACE* face, BODY*& volume, bool remove);

// Moves faces, edges and vertices; the neighbours follow. Option 2 lets them be split into triangles.
KEL_API ES tweakBodySubentities(const VxDbKel::BodySubentityTweakData*, int count, int option, bool = false);
KEL_API int isTweakableEntity(const ENTITY*);   // 0: it can be moved

enum class GapClosureType { extended, round, straight };
KEL_API ES offsetFaceEdges(FACE*, double distance, GapClosureType, ENTITY*& wire);
KEL_API ES offsetWireBody(BODY* wire, double distance, const VxGeVector3d& normal, ENTITY*& result);

// Along the normal; the sign counts.
KEL_API ES thickenSheet(BODY*&, double thickness, bool = false);
KEL_API ES offsetSheet(const BODY*, double distance, BODY*&, bool = false, Anno::PointerTrackerOffset* = nullptr);
// As many results as sheets, null where one fails.
KEL_API ES offsetSheets(const VxArray<BODY*>&, double distance, VxArray<BODY*>&, bool = false,
                        Anno::PointerTrackerOffset* = nullptr);

}   // namespace VxApp

namespace LOP {

namespace BlendEdge {
// The middle of an edge and the unit directions from there into both faces; `base`, when given, is the first face.
KEL_API bool getEdgePointNormalData(EDGE*, FACE* base, VxGePoint3d&, VxGeVector3d& first, VxGeVector3d& second);
}   // namespace BlendEdge

// Offsets of the same faces, one after the other. Fillets beside the faces follow, as in offsetFaces.
class KEL_API OffsetReblend
{
public:
  explicit OffsetReblend(bool) {}
  bool start(FACE* const* faces, size_t count);   // of one body
  bool doOffset(double distance);                 // from where they are now
  bool stop(bool);                                // false when there was nothing to stop

private:
  std::vector<FACE*> m_faces;
};

}   // namespace LOP

namespace VxApp {
// Where to take hold of a fillet: the middle across it, beside `near`, and its normal there, on the side of `towards`. Does
// not apply to other faces.
KEL_API ES getFilletFaceHandle(FACE*, const VxGePoint3d& near, VxGePoint3d& handle, const VxGeVector3d& towards,
                               VxGeVector3d& way);
}   // namespace VxApp

}   // namespace VxModeler
