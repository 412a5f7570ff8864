// namingCore.h
//
// The numbers behind persistent names. A face, edge or vertex is remembered as one 32-bit persistent id; the manager
// here keeps what that id stands for, and the steps: one number for each modelling operation that names what it makes.
// The naming manager of a drawing owns one PersSubentManager. Names themselves live on the entities of a body, so
// resolving an id needs the body and the id's record, never the step.
//
// Nothing here knows a kernel entity or a database object.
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

// One name on an entity: the step that made it, its role there (upper 8 bits) with an index (lower 24), its part.
struct ExplicitId
{
  uint32_t step = 0, a = 0, b = 0;
  bool operator==(const ExplicitId& o) const { return step == o.step && a == o.a && b == o.b; }
  bool operator!=(const ExplicitId& o) const { return !(*this == o); }
  bool operator<(const ExplicitId& o) const { return step != o.step ? step < o.step : a != o.a ? a < o.a : b < o.b; }
};
using ExplicitIds = std::vector<ExplicitId>;

// Numbers with a meaning of their own. They are never issued and are valid steps everywhere.
constexpr uint32_t kStepOutsideDatabase = 1234567;      // made by an entity that is in no drawing
constexpr uint32_t kStepWhileNotIssuing = 1000000000;   // made while the status was 1; all issued numbers lie below
constexpr uint32_t kProfileIdOfMirroredArc = 2000000000;
bool isFixedNumber(uint32_t id);

// In the number of a profile edge or of a piece of a path: it is that of a corner, which the sides on both sides of it bear.
// What begins at the free end of an open line bears that of this end.
constexpr uint32_t kProfileCorner = 1u << 23;

// --- what the owner provides ---

// After a failure writes do nothing, and reads answer 0 and consume nothing.
class OutputStream
{
public:
  virtual ~OutputStream() = default;
  virtual void writeUInt32(uint32_t) = 0;
  virtual void writeDouble(double) = 0;
  virtual void writeInt32(int32_t) = 0;
  virtual void writeExplicitId(const ExplicitId&);   // as three unsigned words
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
  virtual InputStream* inputStream() = 0;     // the record to apply; null: none
  virtual OutputStream* outputStream() = 0;   // begins a new record at every call; null: nothing is recorded
};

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

// What a persistent id stands for. namingKel.h tells how it is found again.
struct PersSubentRecord
{
  SubentKind kind = SubentKind::face;
  uint32_t count = 0;                // entities of the body that had the same identity
  uint32_t ties = 0;                 // how many of them had the same context too,
  uint32_t rank = 0;                 // and which one of these it was
  uint32_t runs = 0;                 // how many lines those form that meet at their ends,
  uint32_t rankOfRun = 0;            // and in which one of these it was
  uint32_t line = 0;                 // along which they are counted, on a face beside them; 0: in body order
  ExplicitIds own;                   // the entity's own names
  std::vector<ExplicitIds> around;   // where these are not enough: those of each neighbour that it lies between
  ExplicitIds context;               // what lies around it further out
  ExplicitIds further;               // beyond that, what none of the others with the same context has
  // Two: what follows what around it alone; three: around corners elsewhere. One: the body was in a mirror already.
  std::vector<ExplicitIds> turns;
  std::vector<ExplicitIds> others;   // for each of the others what only it has around it, then what it has not
  bool otherDatabase = false;        // the steps are another manager's
};

class PersSubentManager final
{
public:
  explicit PersSubentManager(unsigned version);   // 3 for the naming manager, 2 for the plain one
  PersSubentManager(const PersSubentManager&) = delete;
  PersSubentManager& operator=(const PersSubentManager&) = delete;

  void insureStepIdExists(uint32_t id, bool = true);

  // With a filter only the entries it accepts, steps and persistent ids alike. A read that fails marks the stream as
  // failed and leaves the manager empty.
  void write(OutputStream*, IsToBeHandedCallback* filter = nullptr) const;
  void read(InputStream*);

  bool isEmpty() const;
  bool isValidStep(uint32_t id) const;
  bool isValidPersSubent(uint32_t id) const;

  unsigned status() const;   // 0: off, 1: no new ids, 2: full naming
  void setStatus(unsigned);

  // Between the two calls, the first change of every entry is recorded. Recordings may nest: the outermost one counts.
  void beginUndoRecording(UndoStreamProvider*);
  void endUndoRecording();
  // Takes one recorded change back and records the reverse. A record that cannot be read changes nothing and leaves the
  // input stream failed.
  void applyPartialUndo(UndoStreamProvider*);

  uint32_t createNewStep();   // a number that was never issued before; 0 when they are used up
  bool isGeneratedId(uint32_t id) const;
  void deleteStep(uint32_t id, bool = true);          // or a persistent id; names on bodies stay
  void getAllStepIds(std::vector<uint32_t>&) const;   // persistent ids too, ascending
  // Removes what is neither listed nor needed by what stays, and tells how many. An empty list removes nothing.
  size_t purgeUnusedIds(const std::vector<uint32_t>& used);
  void takeOver(PersSubentManager& other);   // an id that exists here keeps its entry; the other is empty then
  // Turns the mirrored mark of every step that both accept; no filter accepts all.
  void mirrorStepIds(IsMirroredCallback*, IsToBeHandedCallback* filter);

  unsigned version() const { return m_version; }
  void setVersion(unsigned version) { m_version = version; }
  void setIsCreatedInTrevokBeta2() {}   // such data has the same form
  void remapPersSubentIdToClones(uint32_t id, IdCloner*);
  static void registerCustomAttribs() {}   // the kernel knows names by itself

  // --- for naming the entities of bodies ---

  // The place of this list of parents among those from which the step has named something; a new one is appended. Equal
  // parents get equal numbers at every rebuild.
  uint32_t sourceNumber(uint32_t step, ExplicitIds parents);
  bool isNamedFrom(uint32_t step, bool (*isMeant)(const ExplicitId& parent)) const;   // whether one of them is
  uint32_t addPersSubent(PersSubentRecord);   // the new persistent id; 0 when the numbers are used up
  const PersSubentRecord* persSubent(uint32_t id) const;
  bool isMirrored(uint32_t step) const;
  // Mirrored in a drawing saved before corners said how a profile runs. Every arc was taken to run the other way then.
  bool turnsArcs(uint32_t step) const;
  void keepArcs(uint32_t step);   // no longer
  bool wasIssued(uint32_t id) const;   // also when it was deleted since
  uint32_t drawNumber();               // issued, but without an entry

private:
  friend class IdCloner;

  struct Entry
  {
    bool isStep = true;
    bool mirrored = false;              // of a step,
    bool mirroredSince = false;         // the mirrors in which the corners of a profile say how it runs,
    std::vector<ExplicitIds> sources;   // each list sorted
    PersSubentRecord subent;            // of a persistent id
  };
  struct Coder;

  static constexpr unsigned kPlainVersion = 2, kNamingVersion = 3, kFullNaming = 2;
  static constexpr uint32_t kStatusRecord = 0;   // in the place of an id

  const Entry* find(uint32_t id) const;
  uint32_t add(Entry);
  void neverIssue(uint32_t id);
  void saveForUndo(uint32_t id);   // before every change
  void writeState(OutputStream&, uint32_t id) const;

  unsigned m_version;
  unsigned m_status = 2;
  uint32_t m_next = 1;   // never goes back
  std::map<uint32_t, Entry> m_entries;

  UndoStreamProvider* m_undo = nullptr;
  int m_undoDepth = 0;
  std::set<uint32_t> m_saved;   // in this recording
};

// --- copies ---

// Gives copied objects numbers of their own, in the same manager or in another drawing's. First all ids are cloned or
// paired; then prepareCloning makes the clones speak of each other; then the copies are rewritten.
class IdCloner
{
public:
  IdCloner(const PersSubentManager* source, PersSubentManager* destination);
  virtual ~IdCloner() = default;
  IdCloner(const IdCloner&) = delete;
  IdCloner& operator=(const IdCloner&) = delete;

  virtual uint32_t cloneId(uint32_t id);   // the same clone at every call; an id that the source lacks stays
  virtual void prepareCloning();
  virtual void addClonedPair(uint32_t source, uint32_t clone);
  virtual void remapStepIdsInClonedBody(BODY*) = 0;

  uint32_t mode = 0;   // 2 while ids are cloned and paired; then 1 between two managers, 0 within one
  bool flag = false;   // unused

protected:
  // Between two managers a step that nobody has cloned gets a number too: kept as it is, it could be that of an unrelated
  // step there.
  uint32_t cloneOfStep(uint32_t step);
  bool isRemapped(const std::vector<uint32_t>& steps) const;   // they are clones already

private:
  friend class PersSubentManager;

  void remap(PersSubentManager::Entry&);
  void remap(ExplicitIds&);

  const PersSubentManager* m_source;
  PersSubentManager* m_destination;
  std::map<uint32_t, uint32_t> m_clones;
  std::set<uint32_t> m_results;
  std::vector<std::pair<uint32_t, uint32_t>> m_made;   // entries that this cloner made, with their originals
};

}   // namespace PersSubentNaming
