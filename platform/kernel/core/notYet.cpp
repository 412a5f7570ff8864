/*
 * Gives a body to operations of the kernel's interface that cannot be done yet, so that callers
 * link and get a reported failure. Apart from two empty destructors, each definition hands its own
 * name to notYet, which reports it and makes the answer from the return type alone: KernelFailure
 * for a status, a value-initialised result otherwise, nothing for void. Arguments are left unread,
 * save the source that VxKelCopy keeps, so output parameters still hold what the caller put there.
 * The definitions are not inline: an operation that gets built in another source must leave this
 * list, or the linker finds it twice.
 */
#include "notYet.h"

#include "kelBase.h"
#include "kelAttribs.h"
#include "kelTopo.h"

using kel::notYet;

namespace VxModeler {

// The function passed in is not kept, so nothing is ever called back through it. The answer is
// int{}, which is 0, for this and the three registrations that follow; only the report tells that
// nothing was registered.
int registerAprintfFunc(int (*)(const wchar_t*)) { return notYet<int>("registerAprintfFunc"); }
int registerErabtFunc(void (*)(const wchar_t*)) { return notYet<int>("registerErabtFunc"); }
int registerInventKelTmpFileNameFunc(int (*)()) { return notYet<int>("registerInventKelTmpFileNameFunc"); }
int registerGetResStringFunc(VxString (*)(int)) { return notYet<int>("registerGetResStringFunc"); }
// The template argument chooses the answer, so it has to be the declared return type itself. Where
// it is the same type as kel's Status, the caller gets KernelFailure; with int in its place the
// function would hand out a 0 instead of a failure.
Velt::ErrorStatus modelerInit() { return notYet<Velt::ErrorStatus>("modelerInit"); }
Velt::ErrorStatus modelerTerm() { return notYet<Velt::ErrorStatus>("modelerTerm"); }
// With void both branches of notYet fall away at compile time and only the report is left. The
// caller gets no sign of the failure in return.
void setErrFunc(void (*)(int, const wchar_t* text, bool)) { notYet<void>("setErrFunc"); }
bool outputErrorString(bool) { return notYet<bool>("outputErrorString"); }
size_t liveEntities() { return notYet<size_t>("liveEntities"); }

}  // namespace VxModeler

namespace VxModeler::Debug {

Velt::ErrorStatus setThreadHotMode() { return notYet<Velt::ErrorStatus>("setThreadHotMode"); }
Velt::ErrorStatus setJournaling(bool) { return notYet<Velt::ErrorStatus>("setJournaling"); }
// The answer is a null pointer, not an empty text. Check it before making a std::string of it or
// printing it, as both need a real string. A path given to setJournalPath does not come back here
// either, since it is not stored.
const char* getJournalPath() { return notYet<const char*>("getJournalPath"); }
void setJournalPath(const char*) { notYet<void>("setJournalPath"); }

}  // namespace VxModeler::Debug

namespace VxModeler::HistoryStreamManager {

bool isHistoryStreamManagementEnabled() { return notYet<bool>("isHistoryStreamManagementEnabled"); }
bool isKelEntityInSessionHistoryStream(const ENTITY*) { return notYet<bool>("isKelEntityInSessionHistoryStream"); }

}  // namespace VxModeler::HistoryStreamManager

namespace VxModeler::Query {

// The answer is 0.0. Used as a tolerance it lets only exact matches through: a gap of 1e-9 fails a
// test such as gap <= resabs().
double resabs() { return notYet<double>("resabs"); }

}  // namespace VxModeler::Query

namespace VxModeler::Base {

// The four numbers are not written. A caller that leaves them uninitialised would read
// indeterminate values afterwards, so set them before the call.
void getModelerVersion(int&, int&, int&, int&) { notYet<void>("getModelerVersion"); }
bool isValidSaveVersion(int) { return notYet<bool>("isValidSaveVersion"); }
// On false the reference to the copy is untouched, not set to null. A caller that tests the
// pointer instead of the answer must start it at nullptr, or it may take an old pointer for the
// new copy.
bool copyWithOwner(const ENTITY*, ENTITY*&, bool, bool) { return notYet<bool>("copyWithOwner"); }
bool copyWithoutOwner(FACE*, ENTITY*&, bool) { return notYet<bool>("copyWithoutOwner"); }
// The entity is still alive after this false, and whoever owned it owns it still.
bool deleteEntity(ENTITY*) { return notYet<bool>("deleteEntity"); }
// The matrix is not applied: the body stays where it was, and false is the only sign of it in the
// answer. The same holds for transformEntity and reverseBody.
bool transformBody(BODY*, const VxGeMatrix3d&) { return notYet<bool>("transformBody"); }
bool transformEntity(ENTITY*, const VxGeMatrix3d&, bool) { return notYet<bool>("transformEntity"); }
bool reverseBody(BODY*) { return notYet<bool>("reverseBody"); }

}  // namespace VxModeler::Base

namespace VxModeler {

// A constructor has no answer to give, so the report is all that tells of the failure; the object
// exists and its destructor will run. No scope is opened, and m_scope is null to say so.
AutoKelRollback::AutoKelRollback(bool) : m_scope(nullptr) { notYet<void>("AutoKelRollback"); }
// There is no scope to close, as the constructor leaves m_scope null. Being silent here also keeps
// it to one report for each object instead of two.
AutoKelRollback::~AutoKelRollback() {}

}  // namespace VxModeler

namespace VxModeler::KelUtils {

void showError(int, const wchar_t*) { notYet<void>("showError"); }
// Only the pointer to the source is kept; no entity is copied here. getCopy and getOriginal do not
// look at it and answer null for whatever they are asked.
VxKelCopy::VxKelCopy(const ENTITY* source, bool, bool) : m_source(source) { notYet<void>("VxKelCopy"); }
// Deletes nothing: m_source belongs to the caller, and the constructor has made no entity of its
// own.
VxKelCopy::~VxKelCopy() {}
ENTITY* VxKelCopy::getCopy(const ENTITY*) const { return notYet<ENTITY*>("getCopy"); }
ENTITY* VxKelCopy::getOriginal(const ENTITY*) const { return notYet<ENTITY*>("getOriginal"); }

}  // namespace VxModeler::KelUtils

namespace VxDbKel {

ES removeColor(ENTITY*) { return notYet<ES>("removeColor"); }
bool hasColor(const ENTITY*) { return notYet<bool>("hasColor"); }
ES roundTripColor(BODY*) { return notYet<ES>("roundTripColor"); }
ES removeMaterial(ENTITY*) { return notYet<ES>("removeMaterial"); }
bool hasMaterial(const ENTITY*) { return notYet<bool>("hasMaterial"); }
bool hasMaterialMapper(const ENTITY*) { return notYet<bool>("hasMaterialMapper"); }
ES removeVisualStyle(ENTITY*) { return notYet<ES>("removeVisualStyle"); }

}  // namespace VxDbKel

namespace VxModeler::VxApp {

// Nothing is attached, so the calls below cannot find it again: after attaching 7,
// getIntAttribsFromEntity leaves its array as it was, without a 7 and without clearing older
// entries.
void attachIntAttribToEntity(ENTITY*, const char*, Int64) { notYet<void>("attachIntAttribToEntity"); }
void getIntAttribsFromEntity(const ENTITY*, const char*, VxArray<Int64>&) { notYet<void>("getIntAttribsFromEntity"); }
void removeIntAttribsFromEntity(ENTITY*, const char*) { notYet<void>("removeIntAttribsFromEntity"); }
void removeIntAttribsFromBody(BODY*, const char*) { notYet<void>("removeIntAttribsFromBody"); }
void findEntitiesWithIntAttrib(const BODY*, const char*, Int64, VxArray<ENTITY*>&)
{ notYet<void>("findEntitiesWithIntAttrib"); }
void findEntitiesWithIntAttribs(const BODY*, const char*, const VxArray<Int64>&, VxArray<VxArray<ENTITY*>>&)
{ notYet<void>("findEntitiesWithIntAttribs"); }
ES seedEntitiesWithDisplayAttributes(BODY*, const char*, int, VxArray<ENTITY*>&, VxArray<int>&)
{ return notYet<ES>("seedEntitiesWithDisplayAttributes"); }
// The array parameter is really a pointer to the first of two entries, and neither is written. Set
// both to null beforehand to be able to tell that no faces came.
void getSweepBodyEndcapFaces(const BODY*, FACE*[2]) { notYet<void>("getSweepBodyEndcapFaces"); }
bool getLoftBodyEndcapFaces(const BODY*, FACE*&, FACE*&) { return notYet<bool>("getLoftBodyEndcapFaces"); }
void removeLoftEndcapAttributes(BODY*) { notYet<void>("removeLoftEndcapAttributes"); }

}  // namespace VxModeler::VxApp

namespace VxModeler::Attrib {

// Both overloads report the same name, so the report does not tell whether the stream or the
// string was asked for. Neither target is written to.
void getCustomAttributesfromEntity(const ENTITY*, std::ostream&) { notYet<void>("getCustomAttributesfromEntity"); }
void getCustomAttributesfromEntity(const ENTITY*, std::string&) { notYet<void>("getCustomAttributesfromEntity"); }

}  // namespace VxModeler::Attrib

namespace VxModeler {

void getNamingIds(const ENTITY*, std::vector<NamingId>&) { notYet<void>("getNamingIds"); }
void setNamingIds(ENTITY*, const std::vector<NamingId>&) { notYet<void>("setNamingIds"); }
bool getOrigin(const ENTITY*, Origin&) { return notYet<bool>("getOrigin"); }
void setOrigin(ENTITY*, const Origin&) { notYet<void>("setOrigin"); }
void clearOrigins(BODY*) { notYet<void>("clearOrigins"); }
const char* profileEdgeIndexAttribName() { return notYet<const char*>("profileEdgeIndexAttribName"); }

}  // namespace VxModeler

namespace VxModeler::Topo {

// These questions all answer false, which says nothing about the body. One and the same body is
// not empty, yet neither solid, sheet, wire nor mixed, and has getFaceCount() 0. Code that takes
// the last kind for granted once the others are ruled out would go wrong on that.
bool VxKelBody::isEmpty() const { return notYet<bool>("isEmpty"); }
bool VxKelBody::isSolid() const { return notYet<bool>("isSolid"); }
bool VxKelBody::isClosedSolid() const { return notYet<bool>("isClosedSolid"); }
bool VxKelBody::isSheetBody() const { return notYet<bool>("isSheetBody"); }
bool VxKelBody::isWireBody() const { return notYet<bool>("isWireBody"); }
bool VxKelBody::isMixedBody() const { return notYet<bool>("isMixedBody"); }
// A list comes back empty, so a loop over it runs zero times and looks just like a body without
// lumps. Only the report tells the two apart.
std::vector<VxKelLump> VxKelBody::getLumps() const { return notYet<std::vector<VxKelLump>>("getLumps"); }
std::vector<WIRE*> VxKelBody::getWires() const { return notYet<std::vector<WIRE*>>("getWires"); }
std::vector<VxKelLoop> VxKelBody::getLoops() const { return notYet<std::vector<VxKelLoop>>("getLoops"); }
std::vector<VxKelFace> VxKelBody::getFaces() const { return notYet<std::vector<VxKelFace>>("getFaces"); }
std::vector<VxKelEdge> VxKelBody::getEdges(bool) const { return notYet<std::vector<VxKelEdge>>("getEdges"); }
std::vector<VxKelVertex> VxKelBody::getVertices() const { return notYet<std::vector<VxKelVertex>>("getVertices"); }
// The answer is VxKelFace{}, whatever the index. So the wrapper types returned by value here must
// keep a default constructor, or notYet no longer compiles for them.
VxKelFace VxKelBody::getFaceAt(int) const { return notYet<VxKelFace>("getFaceAt"); }
int VxKelBody::getFaceCount() const { return notYet<int>("getFaceCount"); }
int VxKelBody::getEdgeCount() const { return notYet<int>("getEdgeCount"); }
BODY* VxKelBody::copy(bool) const { return notYet<BODY*>("copy"); }
std::vector<SHELL*> VxKelLump::getShells() const { return notYet<std::vector<SHELL*>>("getShells"); }
std::vector<VxKelFace> VxKelLump::getFaces() const { return notYet<std::vector<VxKelFace>>("getFaces"); }
int VxKelLump::getShellCount() const { return notYet<int>("getShellCount"); }
std::vector<VxKelEdge> VxKelLoop::getEdges() const { return notYet<std::vector<VxKelEdge>>("getEdges"); }
bool VxKelLoop::isInternal() const { return notYet<bool>("isInternal"); }
int VxKelLoop::getCoedgeCount() const { return notYet<int>("getCoedgeCount"); }
VxKelFace VxKelLoop::getFace() const { return notYet<VxKelFace>("getFace"); }
// Gives a default coedge, not a neighbour. A walk that follows getNext until it is back at its
// start cannot rely on getting there.
VxKelCoedge VxKelCoedge::getNext() const { return notYet<VxKelCoedge>("getNext"); }
VxKelCoedge VxKelCoedge::getPrev() const { return notYet<VxKelCoedge>("getPrev"); }
VxKelEdge VxKelCoedge::getEdge() const { return notYet<VxKelEdge>("getEdge"); }
VxKelFace VxKelCoedge::getFace() const { return notYet<VxKelFace>("getFace"); }
VxKelLoop VxKelCoedge::getLoop() const { return notYet<VxKelLoop>("getLoop"); }
bool VxKelCoedge::isReversed() const { return notYet<bool>("isReversed"); }
VxGePoint3d VxKelVertex::getPoint() const { return notYet<VxGePoint3d>("getPoint"); }
std::vector<VxKelEdge> VxKelVertex::getEdges() const { return notYet<std::vector<VxKelEdge>>("getEdges"); }
VxKelBody VxKelFace::getBody() const { return notYet<VxKelBody>("getBody"); }
std::vector<VxKelLoop> VxKelFace::getLoops() const { return notYet<std::vector<VxKelLoop>>("getLoops"); }
VxKelLoop VxKelFace::getOuterLoop() const { return notYet<VxKelLoop>("getOuterLoop"); }
std::vector<VxKelFace> VxKelEdge::getFaces(bool) const { return notYet<std::vector<VxKelFace>>("getFaces"); }
VxKelCoedge VxKelEdge::getCoedge(const VxKelFace&) const { return notYet<VxKelCoedge>("getCoedge"); }

}  // namespace VxModeler::Topo

namespace VxModeler::Query {

// The status is the answer to go by: the array is neither filled nor cleared, so its old entries
// are not faces of this body.
ES getAllFaces(const BODY*, VxArray<FACE*>&, bool) { return notYet<ES>("getAllFaces"); }
ES getAllEdges(const BODY*, VxArray<EDGE*>&, bool) { return notYet<ES>("getAllEdges"); }
ES getAllVertices(const BODY*, std::vector<Topo::VxKelVertex>&, bool) { return notYet<ES>("getAllVertices"); }
ES getAllFaceEdges(const FACE*, VxArray<EDGE*>&, bool) { return notYet<ES>("getAllFaceEdges"); }
// Reports the same name as the overload for a face, as the names given to notYet carry neither
// parameters nor namespace. isWireBody, too, is reported alike from here and from VxKelBody.
ES getAllFaceEdges(const BODY*, VxArray<EDGE*>&, bool) { return notYet<ES>("getAllFaceEdges"); }
ES getAllWireEdges(const BODY*, VxArray<EDGE*>&, bool) { return notYet<ES>("getAllWireEdges"); }
ES getAllEdgeFaces(const EDGE*, VxArray<FACE*>&, bool) { return notYet<ES>("getAllEdgeFaces"); }
ES getAllFaceLoopEdges(const FACE*, const EDGE*, VxArray<EDGE*>&, bool) { return notYet<ES>("getAllFaceLoopEdges"); }
ES getAllLoopsEdges(const BODY*, VxArray<int>&, VxArray<int>&, VxArray<int>&, VxArray<EDGE*>&)
{ return notYet<ES>("getAllLoopsEdges"); }
// The array is both input and output. It keeps the order it came in, so after a failure it must
// not be taken for a connected chain.
ES orderWireEdges(VxArray<EDGE*>&) { return notYet<ES>("orderWireEdges"); }
ES getCoedges(const ENTITY*, std::vector<COEDGE*>&) { return notYet<ES>("getCoedges"); }
ES getEdgeVertices(const EDGE*, VERTEX*&, VERTEX*&) { return notYet<ES>("getEdgeVertices"); }
bool isEntityBody(const ENTITY*) { return notYet<bool>("isEntityBody"); }
bool isEntityFace(const ENTITY*) { return notYet<bool>("isEntityFace"); }
bool isEntityEdge(const ENTITY*) { return notYet<bool>("isEntityEdge"); }
bool isEntityLine(const ENTITY*) { return notYet<bool>("isEntityLine"); }
bool isEntityCircle(const ENTITY*) { return notYet<bool>("isEntityCircle"); }
bool isEntityArc(const ENTITY*) { return notYet<bool>("isEntityArc"); }
bool isEntityEllipse(const ENTITY*) { return notYet<bool>("isEntityEllipse"); }
bool isEntitySpline(const ENTITY*) { return notYet<bool>("isEntitySpline"); }
bool isEntityPoint(const ENTITY*, VxGePoint3d&) { return notYet<bool>("isEntityPoint"); }
bool isWireBody(const BODY*, bool) { return notYet<bool>("isWireBody"); }
bool isEntityRegion(const ENTITY*) { return notYet<bool>("isEntityRegion"); }
bool coplanarRegions(const BODY*, const BODY*) { return notYet<bool>("coplanarRegions"); }
bool isDegenerate(const ENTITY*, bool) { return notYet<bool>("isDegenerate"); }
bool isManifoldEntity(const ENTITY*) { return notYet<bool>("isManifoldEntity"); }
bool hasRotation(const BODY*) { return notYet<bool>("hasRotation"); }
// Null here is the value-initialised pointer and does not mean that the entity stands alone
// without a body.
BODY* getOwningBody(const ENTITY*) { return notYet<BODY*>("getOwningBody"); }

}  // namespace VxModeler::Query

namespace VxModeler::VxApp {

Velt::ErrorStatus getEdgesFiltered(const ENTITY*, std::vector<EDGE*>&, bool, bool)
{ return notYet<Velt::ErrorStatus>("getEdgesFiltered"); }

}  // namespace VxModeler::VxApp

namespace VxModeler::KelUtils {

// Both edge references keep their old values, as in getEdgeVertices; go by the status before using
// them.
Velt::ErrorStatus getWireEntityEdges(const ENTITY*, EDGE*&, EDGE*&)
{ return notYet<Velt::ErrorStatus>("getWireEntityEdges"); }
EDGE* edgeFromEntity(const ENTITY*, bool) { return notYet<EDGE*>("edgeFromEntity"); }

}  // namespace VxModeler::KelUtils
