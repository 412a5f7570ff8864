// namingCore.h
//
// The ids behind persistent names. A face, edge or vertex is referred to by a 32-bit persistent id. The manager here keeps a record
// of what each id stands for. It also issues steps: one number for each modelling operation, which is part of the name of
// everything that the operation makes. The naming manager of a drawing owns one PersSubentManager.
//
// The names themselves are stored on the entities of a body. So an id is resolved from its record and the body; the manager only
// adds whether a step was mirrored.
//
// Nothing here looks into kernel entities or database objects.
//
// Parameters without a name are ignored. They are there because callers of the host pass them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <set>
#include <utility>
#include <vector>

class BODY;

namespace PersSubentNaming {

class IdCloner;

// A name of a face, edge or vertex: the step that made it; in `a` its role (upper 8 bits, a VxModeler::Role) and an index within
// the role (lower 24 bits); in `b` its part, such as the piece of a sweep's path.
struct ExplicitId
{
  uint32_t step = 0, a = 0, b = 0;
  bool operator==(const ExplicitId& o) const { return step == o.step && a == o.a && b == o.b; }
  bool operator!=(const ExplicitId& o) const { return !(*this == o); }
  bool operator<(const ExplicitId& o) const { return step != o.step ? step < o.step : a != o.a ? a < o.a : b < o.b; }
};
using ExplicitIds = std::vector<ExplicitId>;

// Reserved numbers. They are never issued, and every manager accepts them as steps.
constexpr uint32_t kStepOutsideDatabase = 1234567;   // for entities that are in no drawing
// For names given while the manager issues no ids (status 1); all issued numbers are lower.
constexpr uint32_t kStepWhileNotIssuing = 1000000000;
constexpr uint32_t kProfileIdOfMirroredArc = 2000000000;
bool isFixedNumber(uint32_t id);

// Flag that marks the number of a profile edge, or of a piece of a path, as that of a corner. Both sides that meet at the corner
// have this number among their names. A border that is swept from the free end of an open profile has the number of that end.
constexpr uint32_t kProfileCorner = 1u << 23;

// --- what the owner provides ---

// After a failure, writes do nothing, and reads return 0 and consume nothing.
class OutputStream
{
public:
  virtual ~OutputStream() = default;
  virtual void writeUInt32(uint32_t) = 0;
  virtual void writeDouble(double) = 0;
  virtual void writeInt32(int32_t) = 0;
  virtual void writeExplicitId(const ExplicitId& id);   // as three unsigned words
  virtual bool isFailed() const = 0;
  virtual void setFailed() = 0;
};

class InputStream
{
public:
  virtual ~InputStream() = default;
  virtual uint32_t readUInt32() = 0;
  virtual double readDouble() = 0;
  virtual int32_t readInt32() = 0;
  virtual ExplicitId readExplicitId();
  virtual bool isFailed() const = 0;
  virtual void setFailed() = 0;
};

class UndoStreamProvider
{
public:
  virtual ~UndoStreamProvider() = default;
  virtual InputStream* inputStream() = 0;     // the recorded change to apply; null if there is none
  virtual OutputStream* outputStream() = 0;   // starts a new record at every call; null if nothing is to be recorded
};

// Selects the ids that a function works on.
class IsToBeHandedCallback
{
public:
  virtual ~IsToBeHandedCallback() = default;
  virtual bool isToBeHanded(uint32_t id) = 0;
};

class IsMirroredCallback
{
public:
  virtual ~IsMirroredCallback() = default;
  virtual bool isMirrored(uint32_t id) = 0;
};

// --- the manager ---

enum class SubentKind : uint32_t { face = 1, edge, vertex };

// What a persistent id stands for: what is needed to find the face, edge or vertex again in another state of the body. namingKel.h
// tells how. Its identity consists of its own names or, where these are not enough, of those of the entities around it.
struct PersSubentRecord
{
  SubentKind kind = SubentKind::face;
  uint32_t count = 0;       // entities in the body with the same identity
  uint32_t ties = 0;        // tied entities: those of them that have the same context as well
  uint32_t rank = 0;        // index of this entity among the tied ones
  uint32_t runs = 0;        // number of groups of tied entities, such as chains of edges; 0 if not counted
  uint32_t rankOfRun = 0;   // index of the group with this entity
  // Parameter line of an adjacent face along which tied entities are ordered, from 1; 0: in body order.
  uint32_t line = 0;
  ExplicitIds own;                   // the entity's own names
  std::vector<ExplicitIds> around;   // names of each neighbour that it lies between, if its own names are not enough
  ExplicitIds context;               // names of entities further out, to tell those with the same identity apart
  ExplicitIds furtherContext;   // names of entities still further out that no other entity with the same context has
  // The order of neighbours, as seen from outside the body. A list of two names: neighbours that follow each other around this
  // entity, but around no other one with the same context. A list of three names: the faces around some other vertex, whose order
  // shows whether the body was mirrored since. A list of one name: the step was already marked as mirrored when the id was made.
  std::vector<ExplicitIds> neighbourOrder;
  // Two lists of names for each other entity with a similar identity: those of entities that lie only beside the other one, then
  // those of entities that lie only beside this one.
  std::vector<ExplicitIds> differences;
  bool otherDatabase = false;   // the names contain steps of another drawing's manager
};

class PersSubentManager final
{
public:
  explicit PersSubentManager(unsigned version);   // 3 for VxDbAssocPersSubentManager, 2 for VxDbPersSubentManager
  PersSubentManager(const PersSubentManager&) = delete;
  PersSubentManager& operator=(const PersSubentManager&) = delete;

  void insureStepIdExists(uint32_t id, bool = true);

  // Writes all steps and persistent ids, or only those that the filter accepts. A read that fails marks the stream as failed and
  // leaves the manager empty.
  void write(OutputStream* stream, IsToBeHandedCallback* filter = nullptr) const;
  void read(InputStream* stream);

  bool isEmpty() const;
  bool isValidStep(uint32_t id) const;
  bool isValidPersSubent(uint32_t id) const;

  unsigned status() const;   // 0: off, 1: no new ids, 2: full naming
  void setStatus(unsigned status);

  // Between the two calls, each entry is recorded as it was before its first change. Calls may nest: only the outermost pair
  // counts.
  void beginUndoRecording(UndoStreamProvider* provider);
  void endUndoRecording();
  // Undoes one recorded change, and records its reverse. If the record cannot be read, nothing changes and the input stream is
  // marked as failed.
  void applyPartialUndo(UndoStreamProvider* provider);

  uint32_t createNewStep();   // a number that was never issued before; 0 when they are used up
  bool isGeneratedId(uint32_t id) const;
  void deleteStep(uint32_t id, bool = true);              // `id` may also be a persistent id; names on bodies stay
  void getAllStepIds(std::vector<uint32_t>& ids) const;   // persistent ids too, ascending
  // Removes all ids that are neither listed nor referred to by ids that stay. Returns how many. An empty list removes nothing.
  size_t purgeUnusedIds(const std::vector<uint32_t>& used);
  void takeOver(PersSubentManager& other);   // moves all entries here; an id that exists here keeps its own entry
  // Toggles the mirrored flag of every step that both callbacks accept. A null filter accepts all.
  void mirrorStepIds(IsMirroredCallback* mirrored, IsToBeHandedCallback* filter);

  unsigned version() const { return m_version; }
  void setVersion(unsigned version) { m_version = version; }
  void setIsCreatedInTrevokBeta2() {}   // data of that version has the same form
  void remapPersSubentIdToClones(uint32_t id, IdCloner* cloner);
  static void registerCustomAttribs() {}   // nothing to register: the kernel stores names itself

  // --- for naming the entities of bodies ---

  // Returns a number for this list of parent names within the step. An equal list gets the same number at every rebuild, a new one
  // the next number.
  uint32_t sourceNumber(uint32_t step, ExplicitIds parents);
  // True if `isMeant` accepts one of the parents that the step has numbered.
  bool isNamedFrom(uint32_t step, bool (*isMeant)(const ExplicitId& parent)) const;
  uint32_t addPersSubent(PersSubentRecord record);   // the new persistent id; 0 when the numbers are used up
  const PersSubentRecord* persSubent(uint32_t id) const;
  bool isMirrored(uint32_t step) const;
  // True if an earlier release has marked the step as mirrored. Its names did not tell the direction of a profile, so every arc in
  // a mirrored profile counted as reversed.
  bool countsProfileAsMirrored(uint32_t step) const;
  void noteUnmirroredProfile(uint32_t step);   // makes countsProfileAsMirrored false for this step
  bool wasIssued(uint32_t id) const;           // also when it was deleted since
  uint32_t drawNumber();                       // issues a number without making an entry

private:
  friend class IdCloner;

  struct Entry
  {
    bool isStep = true;
    bool mirrored = false;   // of a step: mirrored an odd number of times
    // Of a step: like `mirrored`, but without mirroring by earlier releases (see countsProfileAsMirrored).
    bool mirroredSince = false;
    std::vector<ExplicitIds> sources;   // of a step: lists of parent names, each sorted (see sourceNumber)
    PersSubentRecord subent;            // of a persistent id
  };
  struct Coder;

  static constexpr unsigned kPlainVersion = 2, kNamingVersion = 3, kFullNaming = 2;
  static constexpr uint32_t kStatusRecord = 0;   // stands in place of an id in undo records of the status

  const Entry* find(uint32_t id) const;
  uint32_t add(Entry entry);
  void neverIssue(uint32_t id);
  void saveForUndo(uint32_t id);   // to be called before every change of the entry
  void writeState(OutputStream& stream, uint32_t id) const;

  unsigned m_version;
  unsigned m_status = 2;
  uint32_t m_next = 1;   // next number to issue; never decreases
  std::map<uint32_t, Entry> m_entries;

  UndoStreamProvider* m_undo = nullptr;
  int m_undoDepth = 0;
  std::set<uint32_t> m_saved;   // ids that the current undo recording already has
};

// --- copies ---

// Gives copied objects ids of their own, in the same manager or in that of another drawing. First all ids are cloned or paired.
// Then prepareCloning makes the records of the clones refer to each other instead of the originals. Then the names on the copied
// bodies are rewritten.
class IdCloner
{
public:
  IdCloner(const PersSubentManager* source, PersSubentManager* destination);
  virtual ~IdCloner() = default;
  IdCloner(const IdCloner&) = delete;
  IdCloner& operator=(const IdCloner&) = delete;

  // Returns the same clone at every call; an id that the source lacks stays as it is.
  virtual uint32_t cloneId(uint32_t id);
  virtual void prepareCloning();
  virtual void addClonedPair(uint32_t source, uint32_t clone);
  virtual void remapStepIdsInClonedBody(BODY* body) = 0;

  uint32_t mode = 0;   // 2 while ids are cloned and paired; then 1 between two managers, 0 within one
  bool flag = false;   // unused

protected:
  // Returns the clone of a step. Between two managers, a step without a clone gets a new number, because its old one could belong
  // to an unrelated step of the destination.
  uint32_t cloneOfStep(uint32_t step);
  bool isRemapped(const std::vector<uint32_t>& steps) const;   // true if the steps are clones already

private:
  friend class PersSubentManager;

  void remap(PersSubentManager::Entry& entry);
  void remap(ExplicitIds& names);

  const PersSubentManager* m_source;
  PersSubentManager* m_destination;
  std::map<uint32_t, uint32_t> m_clones;
  std::set<uint32_t> m_results;
  std::vector<std::pair<uint32_t, uint32_t>> m_made;   // entries that this cloner made, with their originals
};

}   // namespace PersSubentNaming
