/*
 * Defines functions of the modeler's edit and blend namespaces, most of which hand their own name
 * to notYet and return what it gives, in their own return type. Their arguments have no names and
 * are not read, so nothing is written to the reference parameters here. The two destructors and
 * isTweakableEntity do without notYet.
 */
#include "notYet.h"

#include "kelEdit.h"
#include "kelBase.h"

using kel::notYet;

namespace VxModeler::VxApp {

// The preview belongs to this object and goes with it, so a pointer to it must not be used
// afterwards.
FilletEdges::~FilletEdges() { Base::deleteEntity(m_preview); }
const BODY* FilletEdges::preview(const VxArray<EDGE*>&, const VxArray<double>&, const VxArray<double>&,
                                 const VxArray<double>&)
{ return notYet<const BODY*>("preview"); }
ChamferEdges::~ChamferEdges() { Base::deleteEntity(m_preview); }
const BODY* ChamferEdges::preview(const VxArray<VxGeChamferParam>&) { return notYet<const BODY*>("preview"); }
ES offsetBody(BODY*, double) { return notYet<ES>("offsetBody"); }
ES offsetFaces(FACE* const*, size_t, double, bool, bool) { return notYet<ES>("offsetFaces"); }
ES moveFaces(FACE* const*, size_t, const VxGeMatrix3d&, bool) { return notYet<ES>("moveFaces"); }
ES taperFaces(FACE* const*, size_t, const VxGeVector3d&, const VxGePoint3d&, double, bool,
              Anno::PointerTrackerFaceTaper*)
{ return notYet<ES>("taperFaces"); }
ES removeFaces(FACE* const*, size_t, bool, bool) { return notYet<ES>("removeFaces"); }
ES shellBody(BODY*, FACE* const*, size_t, double) { return notYet<ES>("shellBody"); }
// Answers 1 for any pointer, null included, as it is not looked at.
int isTweakableEntity(const ENTITY*) { return 1; }
// The ENTITY*& is left as the caller had it, so it needs a value beforehand if it is read after
// the call.
ES offsetFaceEdges(FACE*, double, GapClosureType, ENTITY*&) { return notYet<ES>("offsetFaceEdges"); }
ES offsetWireBody(BODY*, double, const VxGeVector3d&, ENTITY*&) { return notYet<ES>("offsetWireBody"); }
ES thickenSheet(BODY*&, double, bool) { return notYet<ES>("thickenSheet"); }
ES offsetSheet(const BODY*, double, BODY*&, bool, Anno::PointerTrackerOffset*) { return notYet<ES>("offsetSheet"); }
ES offsetSheets(const VxArray<BODY*>&, double, VxArray<BODY*>&, bool, Anno::PointerTrackerOffset*)
{ return notYet<ES>("offsetSheets"); }

}  // namespace VxModeler::VxApp

namespace VxModeler::LOP::BlendEdge {

bool getEdgePointNormalData(EDGE*, FACE*, VxGePoint3d&, VxGeVector3d&, VxGeVector3d&)
{ return notYet<bool>("getEdgePointNormalData"); }

}  // namespace VxModeler::LOP::BlendEdge

namespace VxModeler::LOP {

// start, doOffset and stop touch no members here, so nothing is carried from one to the next.
bool OffsetReblend::start(FACE* const*, size_t) { return notYet<bool>("start"); }
bool OffsetReblend::doOffset(double) { return notYet<bool>("doOffset"); }
bool OffsetReblend::stop(bool) { return notYet<bool>("stop"); }

}  // namespace VxModeler::LOP

namespace VxModeler::VxApp {

ES getFilletFaceHandle(FACE*, const VxGePoint3d&, VxGePoint3d&, const VxGeVector3d&, VxGeVector3d&)
{ return notYet<ES>("getFilletFaceHandle"); }

}  // namespace VxModeler::VxApp
