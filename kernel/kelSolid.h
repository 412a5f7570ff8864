// Exported functions that make solids from numbers, combine and cut bodies, stitch sheets, and clean, check and repair.
//
// Sizes must be finite and above Query::resabs(), unless said otherwise; otherwise the functions return InvalidInput and no body.
//
// If a boolean succeeds, the tool is deleted and its reference becomes null. The result is in the other reference, which is null if
// nothing is left. If it fails, both bodies are unchanged and still belong to the caller.
//
// Parameters without a name are ignored. They are there because callers of the host pass them.
#pragma once

#include "kelTypes.h"

class VxGePlane;

namespace VxModeler {

namespace VxApp {

using ES = Velt::ErrorStatus;

// --- primitives ---

KEL_API ES box(double length, double width, double height, BODY*& body);   // centred on the origin
// Makes a wedge whose vertical face is at -x; negative sizes mirror it.
KEL_API ES wedge(double length, double width, double height, BODY*& body);
// The base lies at z = -height / 2. The top is similar to the base and may be larger; if topXRadius is 0, it is an apex.
KEL_API ES frustum(double height, double xRadius, double yRadius, double topXRadius, BODY*& body);
KEL_API ES sphere(const VxGePoint3d& center, double radius, BODY*& body);
// If majorRadius is less than minorRadius, the torus is its outer skin alone; a negative one gives the inner skin, a lemon.
KEL_API ES torus(const VxGePoint3d& center, double majorRadius, double minorRadius, BODY*& body);
KEL_API ES pyramid(double height, double xRadius, double yRadius, double topRadius, unsigned sides, BODY*& body);

// --- booleans: 0 unite, 1 intersect, 2 subtract ---

KEL_API ES booleanBodies(int operation, BODY*& tool, BODY*& blank);   // the result is in blank
// Like booleanBodies, but also merges faces that become flush in a cut or an intersection. Only for solids without a history: when
// a history is rebuilt with other sizes, the faces may separate again, and later steps would miss one of them.
KEL_API ES combineAndMergeFaces(int operation, BODY*& tool, BODY*& blank);
KEL_API ES booleanRegions(int operation, BODY*& own, BODY*& other);   // the result is in own
// True if the bounding boxes of the solids in one body lie apart from those in the other. Their union then only adds the tool's
// lumps behind those of the blank, and splitting them off again restores both.
KEL_API bool haveDisjointBoxes(BODY* one, BODY* other);
// Moves all lumps behind the first `count` to a new body.
KEL_API ES splitOffLumpsAfter(BODY* body, int count, BODY*& rest);

// --- cuts ---

// Returns in `one` the part on the side to which the sheet's normal points, in `two` the other; `solid` is then null. If the sheet
// does not divide the solid, the status is Ok, both parts are null and the solid stays. The sheet always stays.
KEL_API ES sliceBodyBySheet(BODY*& sheet, BODY*& solid, BODY*& one, BODY*& two);
KEL_API ES sectionBody(const BODY* one, const BODY* other, BODY*& wires);   // null if they do not meet
KEL_API ES imprint(ENTITY* tool, BODY* body, bool = false);   // draws the tool's edges on the body; the tool stays

// Makes a body of each lump: the first is the body itself, the others are new.
KEL_API ES separateBody(BODY* body, VxArray<ENTITY*>& lumps);
// Makes new bodies of the faces, if there are several, or of the edges of a wire or a single planar face; otherwise none.
KEL_API ES explodeBody(BODY* body, std::vector<BODY*>& pieces);

// --- cleaning and stitching ---

KEL_API ES cleanEntity(ENTITY* entity);   // merges neighbours on one surface or curve, if they look the same
// Removes these faces; neighbouring faces are extended to close the gaps. Of the edges and vertices, it removes those that only
// divide a surface or a curve.
KEL_API ES cleanBodyEntities(const VxArray<ENTITY*>& entities);
// Makes the solid that the sheets (BODY*) enclose together with `body`, which may be null. The result is null if they enclose none.
// On success the sheets are deleted.
KEL_API ES sculptWithSheets(BODY* body, bool, bool, double, const VxArray<void*>& sheets, const VxArray<int>&,
                            BODY*& result);
// Makes a body of copies of the faces.
KEL_API ES createBodyFromFaces(BODY*& body, FACE* const* faces, size_t count, bool = false, bool = true);
// Returns one face for each entry of the mesh, in order; null if it has no area. The mesh may be open or non-manifold, and its
// polygons slightly non-planar.
KEL_API ES bodyFromMesh(const IndexMesh& mesh, BODY*& body, VxArray<FACE*>& faces,
                        VxArray<VERTEX*>* vertices = nullptr);
// Joins sheets along free edges that coincide. NotApplicable if there are none.
KEL_API ES boolStitch(BODY*& blank, BODY*& tool);
KEL_API ES stitchSurfaces(BODY*& result, BODY* const* sheets, size_t count, bool = false);
KEL_API ES stitchToSolid(BODY*& result, BODY* const* sheets, size_t count, bool = false);

KEL_API bool areIdenticalBodies(const BODY* one, const BODY* other);

}   // namespace VxApp

namespace Boolean {
KEL_API bool unite(BODY* blank, BODY* tool);   // also joins two wires to one; the tool is deleted
// `kept` keeps the part on the side to which the plane's normal points. `other` is null if the plane does not cut the body.
KEL_API bool sectionBodyByPlane(BODY*& kept, const VxGePlane& plane, BODY*& other);
// Like sectionBodyByPlane, but also merges the cut faces with faces in the same plane.
KEL_API bool sliceAndMergeFaces(BODY*& kept, const VxGePlane& plane, BODY*& other);
}   // namespace Boolean

namespace Topo {
KEL_API bool convertSheetToSolid(BODY* sheet);         // false if it is not closed; the normals then point outwards
KEL_API bool convertToDoubleSidedSheet(BODY* solid);   // the faces stay, but enclose no volume
}   // namespace Topo

namespace Create {
// A radius of -1 makes an unbounded plane.
KEL_API BODY* planarDiskBody(const VxGePoint3d& center, const VxGeVector3d& normal, double radius);
}   // namespace Create

namespace Repair {
KEL_API bool checkEntity(const ENTITY* entity, int level);   // from level 70 on also whether faces intersect
KEL_API Velt::ErrorStatus repairBody(BODY* body);
KEL_API Velt::ErrorStatus orientFaces(BODY* body);
KEL_API Velt::ErrorStatus setEdgeMergeableMarkers(const VxArray<EDGE*>& edges, bool mergeable);
}   // namespace Repair

}   // namespace VxModeler
