// The status numbers that nearly every operation returns, and the integer types of the host.
//
// A status is a plain number: 0 is success, and a number without a name here is as valid as one with a name (kernel and
// engine statuses pass through unchanged). To give a number a name, add a row to the table.
#pragma once

#include <cstdint>

using Int8 = std::int8_t;
using Int16 = std::int16_t;
using Int32 = std::int32_t;
using Int64 = std::int64_t;
using UInt8 = std::uint8_t;
using UInt16 = std::uint16_t;
using UInt32 = std::uint32_t;
using UInt64 = std::uint64_t;

// S(name, number, text)
#define VELT_STATUSES(S)                                                                                               \
  S(Ok, 0, "Success")                                                                                                  \
  S(NothingToOffer, 1, "Nothing to offer")                                                                             \
  S(NotApplicable, 2, "Not applicable or read-only")                                                                   \
  S(InvalidInput, 3, "Invalid input")                                                                                  \
  S(CannotEvaluate, 4, "Cannot be evaluated")                                                                          \
  S(ValuesDiffer, 5, "Several values that differ")                                                                     \
  S(OutOfMemory, 6, "Out of memory")                                                                                   \
  S(NotOpenForRead, 7, "Object is not open for reading")                                                               \
  S(NoHandleTable, 12, "No handle table")                                                                              \
  S(NoObject, 15, "No object")                                                                                         \
  S(NullId, 16, "Null object id")                                                                                      \
  S(RecordNotWritable, 18, "Record is not open for writing")                                                           \
  S(NullRecord, 19, "Null record")                                                                                     \
  S(NullBody, 20, "No entity or no body")                                                                              \
  S(UnsupportedKind, 21, "Unsupported kind of entity")                                                                 \
  S(NotFound, 22, "Not found")                                                                                         \
  S(OutOfRange, 24, "Index out of range")                                                                              \
  S(AlreadyExists, 26, "Exists already")                                                                               \
  S(NoMapper, 28, "No material or mapper")                                                                             \
  S(WrongKind, 34, "Value or object of the wrong kind")                                                                \
  S(AlreadyInDatabase, 35, "Already in a database, or the database is not empty")                                      \
  S(DifferentClasses, 39, "Objects of different classes")                                                              \
  S(EndOfObject, 41, "End of the object's data")                                                                       \
  S(NotOpen, 44, "Nothing is open")                                                                                    \
  S(NotOpenForWrite, 45, "Not open for write")                                                                         \
  S(WrongClass, 46, "Object of the wrong class")                                                                       \
  S(MissingGroup, 48, "Missing group")                                                                                 \
  S(ForeignGroup, 50, "Group belongs to another reader")                                                               \
  S(FilerError, 51, "Filer is in error")                                                                               \
  S(WrongChunkGroup, 52, "Wrong group in a chunk")                                                                     \
  S(BadRecord, 53, "Cannot be read or written: damaged, or of another format")                                         \
  S(CannotOpenFile, 72, "File cannot be opened")                                                                       \
  S(FileError, 73, "Error in a file")                                                                                  \
  S(NoRecord, 74, "Record is missing")                                                                                 \
  S(Erased, 80, "Object is erased")                                                                                    \
  S(CannotOpenForWrite, 87, "Object cannot be opened for writing now")                                                 \
  S(LayerLocked, 89, "Object is on a locked layer")                                                                    \
  S(NameTaken, 95, "Name is taken")                                                                                    \
  S(CannotUnerase, 105, "Erasing or un-erasing refused")                                                               \
  S(AllErrorsFixed, 120, "All errors were fixed")                                                                      \
  S(ErrorsLeft, 122, "Errors were left unfixed")                                                                       \
  S(CannotFix, 123, "Error cannot be fixed")                                                                           \
  S(NoDatabase, 124, "No database")                                                                                    \
  S(NoExtendedData, 126, "No such extended data")                                                                      \
  S(NotUniform, 136, "Transform is not uniform")                                                                       \
  S(NotInDatabase, 137, "Object is not in a database")                                                                 \
  S(KernelFailure, 150, "Modeling operation failed")                                                                   \
  S(SizeOutOfRange, 151, "Size out of range")                                                                          \
  S(NotCoplanar, 152, "Curves are not coplanar")                                                                       \
  S(Degenerate, 153, "Degenerate geometry")                                                                            \
  S(RevolveFailed, 154, "Revolving failed")                                                                            \
  S(NotPlanar, 158, "Not planar")                                                                                      \
  S(Cancelled, 180, "Cancelled")                                                                                       \
  S(WrongSubentType, 230, "Sub-entity of the wrong type")                                                              \
  S(RegisteredAlready, 260, "Registered already")                                                                      \
  S(NotRegistered, 261, "Not registered")                                                                              \
  S(RestoreFailed, 300, "Body could not be restored")                                                                  \
  S(UnknownVersion, 301, "Unknown format version")                                                                     \
  S(NoMeshData, 335, "Mesh has no data or is not closed")                                                              \
  S(NodeFailed, 337, "History node failed or was cancelled")                                                           \
  S(EmptyCopy, 356, "Copy has no body")                                                                                \
  S(NoNodeBody, 374, "History node has no body")                                                                       \
  S(BadBodyStream, 380, "Body stream does not hold one entity")                                                        \
  S(NoRevision, 394, "Object has no revision")                                                                         \
  S(CannotWriteFile, 402, "File cannot be written")                                                                    \
  S(HatchTooDense, 420, "Hatch is too dense")                                                                          \
  S(MissingSection, 431, "Round-trip section is missing")                                                              \
  S(NullOutput, 506, "Null pointer or missing body")                                                                   \
  S(NoInterference, 551, "Bodies do not meet")                                                                         \
  S(WhollyBehind, 552, "Body lies wholly behind")                                                                      \
  S(NoPrimitive, 20054, "No single primitive in the history")                                                          \
  S(EmptyEntity, 20059, "Entity without body")                                                                         \
  S(NoBlend, 20062, "No fillet or chamfer was made")                                                                   \
  S(NoFinalBody, 20073, "Evaluation ended without a final body")                                                       \
  S(SubentNotFound, 20074, "Named edge or face was not found")                                                         \
  S(ProfileRefused, 20075, "Profile was refused")                                                                      \
  S(HistoryFull, 20076, "History has too many nodes")                                                                  \
  S(ToolMissesSurface, 20091, "Cutting object does not meet the surface")                                              \
  S(ToolEndsInside, 20092, "Cutting curve ends inside the surface")                                                    \
  S(ResultChanged, 20093, "Associativity broken: the result was changed")                                              \
  S(ValueChanged, 20094, "Associativity broken: a driving value was changed")                                          \
  S(InputsBroken, 20095, "Associativity broken: an input is missing")                                                  \
  S(InputsUnusable, 20099, "Inputs cannot be used")                                                                    \
  S(NoCreationAction, 20100, "Object has no action that made it")

namespace Velt {
// Turns one row of the table into one enumerator: S(Ok, 0, "Success") becomes Ok = 0, and the
// comma after the last one is allowed in an enum. The text is unused here, but the parameter must
// stay because each row passes three arguments. The macro is undefined right after the enum, so
// another expansion of the table can define its own. In the table, each row except the last ends
// in a backslash; a row added at the end needs one on the row before it. A // comment between rows
// would swallow the rows after it, since lines are joined before comments are removed.
#define VELT_STATUS(name, number, text) name = number,
// The fixed type int makes every int a valid value, so a number without a name survives the
// conversion and back. Without it, the range would follow from the largest enumerator, and
// converting a number outside it would be undefined. The names lie directly in Velt and convert to
// int by themselves, while an int needs a cast to become a status. As Ok is 0, a status used as a
// condition is true for anything but success. A repeated name does not compile, but a repeated
// number does, and makes two names for one status. A switch over statuses needs a default for the
// unnamed numbers.
enum ErrorStatus : int { VELT_STATUSES(VELT_STATUS) };
#undef VELT_STATUS
}   // namespace Velt

// A short English text, for messages and aborts. Never null; for a number without a name it shows the number and is
// valid until this thread asks again.
const wchar_t* veltErrorStatusText(Velt::ErrorStatus status);
