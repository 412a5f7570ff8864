// Changing a body at its faces and edges: fillets, chamfers, offsets, shells, tapers, moved faces.
//
// Everything works in place: entities that still exist keep their addresses and attributes. An operation that fails
// leaves the body as it was.
//
// Parameters without a name are ignored. They are there because callers of the host pass them.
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

// Rounds edges, and also the edges that continue them smoothly. New faces take the colour and material of the history node where
// these differ from the operand's.
class KEL_API FilletEdges
{
public:
  FilletEdges() = default;
  ~FilletEdges();
  FilletEdges(const FilletEdges&) = delete;
  FilletEdges& operator=(const FilletEdges&) = delete;

  void setAnnotationHandler(VxDbKel::BlendAnnotations* handler) { m_annotations = handler; }

  // `radii` holds one radius for all edges or one for each; the setbacks are empty or hold one for each edge. A setback is the
  // distance from the end of an edge at which its fillet ends. Where all edges of a corner have one, a smooth face fills the
  // corner. At an end where no other fillet begins a setback has no effect; elsewhere it is refused unless it is 0.
  ES compute(const VxArray<EDGE*>& edges, const VxArray<double>& radii, const VxArray<double>& startSetbacks,
             const VxArray<double>& endSetbacks, const VxCmColor& operandColor, const VxCmColor& nodeColor,
             const VxDbObjectId& operandMaterial, const VxDbObjectId& nodeMaterial, const VxArray<bool>*,
             bool* changed);
  // Returns the body as it would become. It belongs to this object and is valid until the next call.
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
KEL_API ES offsetBody(BODY* body, double distance);
KEL_API ES offsetFaces(FACE* const* faces, size_t count, double distance, bool = false, bool = false);
KEL_API ES moveFaces(FACE* const* faces, size_t count, const VxGeMatrix3d& matrix, bool = false);
KEL_API ES taperFaces(FACE* const* faces, size_t count, const VxGeVector3d& draft, const VxGePoint3d& base,
                      double angle, bool = false, Anno::PointerTrackerFaceTaper* = nullptr);
KEL_API ES removeFaces(FACE* const* faces, size_t count, bool = true, bool = false);
// Hollows the body out. Without open faces, the cavity is closed.
KEL_API ES shellBody(BODY* body, FACE* const* openFaces, size_t count, double thickness);

// Adds a volume that was swept from a flat face of the body, or subtracts it. The far end of the volume replaces the face and keeps
// its attributes. A face that no longer exists is accepted too. The volume is consumed on success.
KEL_API ES mergeSweptVolume(BODY*& body, FACE* face, BODY*& volume, bool remove);

// Moves faces, edges and vertices; the neighbours follow. Option 2 lets them be split into triangles.
KEL_API ES tweakBodySubentities(const VxDbKel::BodySubentityTweakData* records, int count, int option, bool = false);
KEL_API int isTweakableEntity(const ENTITY* entity);   // 0: it can be moved

enum class GapClosureType { extended, round, straight };
KEL_API ES offsetFaceEdges(FACE* face, double distance, GapClosureType gaps, ENTITY*& wire);
KEL_API ES offsetWireBody(BODY* wire, double distance, const VxGeVector3d& normal, ENTITY*& result);

// Thickens along the normals of the sheet, against them if the thickness is negative.
KEL_API ES thickenSheet(BODY*& sheet, double thickness, bool = false);
KEL_API ES offsetSheet(const BODY* sheet, double distance, BODY*& result, bool = false,
                       Anno::PointerTrackerOffset* = nullptr);
// Returns one result for each sheet, null where the offset fails.
KEL_API ES offsetSheets(const VxArray<BODY*>& sheets, double distance, VxArray<BODY*>& results, bool = false,
                        Anno::PointerTrackerOffset* = nullptr);

}   // namespace VxApp

namespace LOP {

namespace BlendEdge {
// Returns the middle of an edge, and from there the unit directions into its two faces. The first one leads into `base` if that is
// given.
KEL_API bool getEdgePointNormalData(EDGE* edge, FACE* base, VxGePoint3d& point, VxGeVector3d& first,
                                    VxGeVector3d& second);
}   // namespace BlendEdge

// Offsets the same faces several times in a row. Fillets beside the faces follow, as in offsetFaces.
class KEL_API OffsetReblend
{
public:
  explicit OffsetReblend(bool) {}
  bool start(FACE* const* faces, size_t count);   // all faces must belong to one body
  bool doOffset(double distance);                 // relative to their present position
  bool stop(bool);                                // false when there was nothing to stop

private:
  std::vector<FACE*> m_faces;
};

}   // namespace LOP

namespace VxApp {
// Returns the point for a grip on a fillet: beside `near`, in the middle of its width, with the normal there that points to the
// side of `towards`. NotApplicable if the face is no fillet.
KEL_API ES getFilletFaceHandle(FACE* face, const VxGePoint3d& near, VxGePoint3d& handle, const VxGeVector3d& towards,
                               VxGeVector3d& normal);
}   // namespace VxApp

}   // namespace VxModeler
