// Solids: primitives, booleans, cuts, stitching, cleaning, checking.
//
// Sizes must be finite and above Query::resabs(), unless said otherwise; else the answer is InvalidInput, without a
// body.
//
// Booleans consume the tool when they succeed: it is deleted and its reference becomes null. The result takes the other
// reference, null when nothing is left. When they fail, both bodies are as before and still the caller's.
#pragma once

#include "kelTypes.h"

class VxGePlane;

namespace VxModeler {

namespace VxApp {

using ES = Velt::ErrorStatus;

// --- primitives ---

KEL_API ES box(double length, double width, double height, BODY*&);     // centred on the origin
KEL_API ES wedge(double length, double width, double height, BODY*&);   // upright face at -x; negative sizes mirror it
// Base at -height / 2; the top is similar to the base, 0 makes a point, larger than the base is allowed.
KEL_API ES frustum(double height, double xRadius, double yRadius, double topXRadius, BODY*&);
KEL_API ES sphere(const VxGePoint3d& center, double radius, BODY*&);
// A major radius below the minor one gives the outer skin, a negative one the lemon inside.
KEL_API ES torus(const VxGePoint3d& center, double majorRadius, double minorRadius, BODY*&);
KEL_API ES pyramid(double height, double xRadius, double yRadius, double topRadius, unsigned sides, BODY*&);

// --- booleans: 0 unite, 1 intersect, 2 subtract ---

KEL_API ES booleanBodies(int operation, BODY*& tool, BODY*& blank);   // the result is in blank
// The same for solids whose steps are not recorded: also joins faces that continue each other after a cut. Later steps would lose
// one of them when a new size separates them again.
KEL_API ES combineForGood(int operation, BODY*& tool, BODY*& blank);
KEL_API ES booleanRegions(int operation, BODY*& own, BODY*& other);   // the result is in own
// Solids that stand apart are united side by side: the lumps of the tool come behind those of the blank.
KEL_API bool standApart(BODY*, BODY*);
KEL_API ES leaveFirstLumps(BODY*, int count, BODY*& rest);   // what came behind becomes a body of its own

// --- cuts ---

// `one` is the solid's part on the side of the sheet's normal, `two` the other; the solid is then null. A sheet that
// does not separate it: 0, no parts, nothing consumed.
KEL_API ES sliceBodyBySheet(BODY*& sheet, BODY*& solid, BODY*& one, BODY*& two);
KEL_API ES sectionBody(const BODY*, const BODY*, BODY*& wires);   // null: nothing in common
KEL_API ES imprint(ENTITY* tool, BODY* body, bool = false);       // the tool stays the caller's

// The lumps as bodies of their own: the first is the body itself, the others are new.
KEL_API ES separateBody(BODY*, VxArray<ENTITY*>& lumps);
// Faces of a body that has several, edges of a single planar face or a wire, nothing of anything else.
KEL_API ES explodeBody(BODY*, std::vector<BODY*>& pieces);

// --- cleaning and stitching ---

KEL_API ES cleanEntity(ENTITY*);   // merges faces and edges that need not be apart and do not look different
KEL_API ES
cleanBodyEntities(const VxArray<ENTITY*>&);   // removes faces, and edges or vertices that the shape can spare
// The volume that sheets (BODY*) enclose, null where they enclose none. They are consumed on success.
KEL_API ES sculptWithSheets(BODY* body, bool, bool, double, const VxArray<void*>& sheets, const VxArray<int>& flags,
                            BODY*& result);
KEL_API ES createBodyFromFaces(BODY*&, FACE* const* faces, size_t count, bool = false, bool = true);   // copies them
// One face for each entry, in order. Open and non-manifold meshes and slightly bent polygons are welcome.
KEL_API ES bodyFromMesh(const IndexMesh&, BODY*&, VxArray<FACE*>& faces, VxArray<VERTEX*>* vertices = nullptr);
// Joins sheets along free edges that coincide; NotApplicable when none do.
KEL_API ES boolStitch(BODY*& blank, BODY*& tool);
KEL_API ES stitchSurfaces(BODY*& result, BODY* const* sheets, size_t count, bool = false);
KEL_API ES stitchToSolid(BODY*& result, BODY* const* sheets, size_t count, bool = false);

KEL_API bool areIdenticalBodies(const BODY*, const BODY*);

}   // namespace VxApp

namespace Boolean {
KEL_API bool unite(BODY* blank, BODY* tool);   // also wires, into one; the tool is consumed
// `kept` keeps the side of the plane's normal, `other` is null when the plane does not cut.
KEL_API bool sectionBodyByPlane(BODY*& kept, const VxGePlane&, BODY*& other);
KEL_API bool sliceForGood(BODY*& kept, const VxGePlane&, BODY*& other);   // joins the cut with faces in its plane
}   // namespace Boolean

namespace Topo {
KEL_API bool convertSheetToSolid(BODY*);         // false when it does not close; faces then point outward
KEL_API bool convertToDoubleSidedSheet(BODY*);   // faces that bound no volume
}   // namespace Topo

namespace Create {
KEL_API BODY* planarDiskBody(const VxGePoint3d& center, const VxGeVector3d& normal, double radius);   // -1: unbounded
}   // namespace Create

namespace Repair {
KEL_API bool checkEntity(const ENTITY*, int level);   // from 70 on also whether faces cross
KEL_API Velt::ErrorStatus repairBody(BODY*);
KEL_API Velt::ErrorStatus orientFaces(BODY*);
KEL_API Velt::ErrorStatus setEdgeMergeableMarkers(const VxArray<EDGE*>&, bool mergeable);
}   // namespace Repair

}   // namespace VxModeler
