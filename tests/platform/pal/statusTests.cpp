/*
 * Compares the statuses built into the program with a copy of their names and numbers written out
 * by hand. The macro list VELT_STATUSES is expanded into pairs of the same form as the copy, so
 * that one comparison of two vectors covers names, numbers, order and count. A second test looks
 * at the texts, for a known status and for a number without an entry. The copy is deliberately not
 * derived from the list: if it were, both sides would change together and the test could not
 * notice anything.
 */
#include "veltStatus.h"

#include <gtest/gtest.h>

#include <string>
#include <utility>
#include <vector>

// Other modules and saved files identify statuses by number, so no number may change.
TEST(Status, NumbersStay)
{
  // The rows stand in the order of the list, which here is also the order of the numbers. Gaps are
  // allowed, as between 7 and 12, and a gap says nothing about whether a number may be used. A new
  // status needs a row at the matching place. If an existing row no longer fits, the list has
  // changed in a way that other modules and saved files would notice, so adapting the row here
  // would only hide that.
  const std::vector<std::pair<std::string, int>> known = {{"Ok", 0},
                                                          {"NothingToOffer", 1},
                                                          {"NotApplicable", 2},
                                                          {"InvalidInput", 3},
                                                          {"CannotEvaluate", 4},
                                                          {"ValuesDiffer", 5},
                                                          {"OutOfMemory", 6},
                                                          {"NotOpenForRead", 7},
                                                          {"NoHandleTable", 12},
                                                          {"NoObject", 15},
                                                          {"NullId", 16},
                                                          {"RecordNotWritable", 18},
                                                          {"NullRecord", 19},
                                                          {"NullBody", 20},
                                                          {"UnsupportedKind", 21},
                                                          {"NotFound", 22},
                                                          {"OutOfRange", 24},
                                                          {"AlreadyExists", 26},
                                                          {"NoMapper", 28},
                                                          {"WrongKind", 34},
                                                          {"AlreadyInDatabase", 35},
                                                          {"DifferentClasses", 39},
                                                          {"EndOfObject", 41},
                                                          {"NotOpen", 44},
                                                          {"NotOpenForWrite", 45},
                                                          {"WrongClass", 46},
                                                          {"MissingGroup", 48},
                                                          {"ForeignGroup", 50},
                                                          {"FilerError", 51},
                                                          {"WrongChunkGroup", 52},
                                                          {"BadRecord", 53},
                                                          {"CannotOpenFile", 72},
                                                          {"FileError", 73},
                                                          {"NoRecord", 74},
                                                          {"Erased", 80},
                                                          {"CannotOpenForWrite", 87},
                                                          {"LayerLocked", 89},
                                                          {"NameTaken", 95},
                                                          {"CannotUnerase", 105},
                                                          {"AllErrorsFixed", 120},
                                                          {"ErrorsLeft", 122},
                                                          {"CannotFix", 123},
                                                          {"NoDatabase", 124},
                                                          {"NoExtendedData", 126},
                                                          {"NotUniform", 136},
                                                          {"NotInDatabase", 137},
                                                          {"KernelFailure", 150},
                                                          {"SizeOutOfRange", 151},
                                                          {"NotCoplanar", 152},
                                                          {"Degenerate", 153},
                                                          {"RevolveFailed", 154},
                                                          {"NotPlanar", 158},
                                                          {"Cancelled", 180},
                                                          {"WrongSubentType", 230},
                                                          {"RegisteredAlready", 260},
                                                          {"NotRegistered", 261},
                                                          {"RestoreFailed", 300},
                                                          {"UnknownVersion", 301},
                                                          {"NoMeshData", 335},
                                                          {"NodeFailed", 337},
                                                          {"EmptyCopy", 356},
                                                          {"NoNodeBody", 374},
                                                          {"BadBodyStream", 380},
                                                          {"NoRevision", 394},
                                                          {"CannotWriteFile", 402},
                                                          {"HatchTooDense", 420},
                                                          {"MissingSection", 431},
                                                          {"NullOutput", 506},
                                                          {"NoInterference", 551},
                                                          {"WhollyBehind", 552},
                                                          {"NoPrimitive", 20054},
                                                          {"EmptyEntity", 20059},
                                                          {"NoBlend", 20062},
                                                          {"NoFinalBody", 20073},
                                                          {"SubentNotFound", 20074},
                                                          {"ProfileRefused", 20075},
                                                          {"HistoryFull", 20076},
                                                          {"ToolMissesSurface", 20091},
                                                          {"ToolEndsInside", 20092},
                                                          {"ResultChanged", 20093},
                                                          {"ValueChanged", 20094},
                                                          {"InputsBroken", 20095},
                                                          {"InputsUnusable", 20099},
                                                          {"NoCreationAction", 20100}};
// Turns one entry of the list into one pair: the entry for Ok becomes {"Ok", Velt::Ok}, with the
// name made into a string by the # operator. The value comes from the enumerator and not from the
// number parameter, so the test sees what callers get when they use the name. The text parameter
// is not needed here. The comma at the end separates the entries, and the one after the last entry
// is allowed in a braced list.
#define LISTED(name, number, text) {#name, Velt::name},
  // VELT_STATUSES calls the macro it is given once for each entry. The enumerators convert to int
  // without a cast, which works only as long as the enumeration is unscoped.
  const std::vector<std::pair<std::string, int>> listed = {VELT_STATUSES(LISTED)};
#undef LISTED
  // Vectors are equal only if they have the same size and equal pairs at the same positions. A
  // renamed, moved, added or removed status therefore fails just like a changed number. With an
  // entry missing from the middle, all later pairs are shifted, so the first difference is the one
  // to look at.
  EXPECT_EQ(listed, known);
}

// A caller can hold a number that has no entry, for instance from a cast, and must still get a
// readable text instead of null.
TEST(Status, EveryNumberHasAText)
{
  EXPECT_STREQ(veltErrorStatusText(Velt::Ok), L"Success");
  // The cast produces a value that no enumerator has, so the text is made from the number itself.
  EXPECT_STREQ(veltErrorStatusText(Velt::ErrorStatus(4711)), L"Status 4711");
}
