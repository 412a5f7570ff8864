// Tests of bodies in files and copies, and of the kernel's journal.
#include "convert/kernelQueries.h"
#include "dbDatabase.h"
#include "kernel/gateway.h"
#include "kernel/gatewayTopology.h"
#include "kernelTest.h"
#include "opmx/bodyRecord.h"
#include "ownProcess.h"
#include "rxVariables.h"
#include "vxSystem.h"
#include "vxText.h"

#include <filesystem>

namespace {

using BodyFile = KernelTest;
using kelclient::BodyPtr;

// The process id keeps tests that run at the same time apart. An existing folder is accepted, and
// each caller removes the folder when it is done.
std::filesystem::path ownFolder()
{
  const auto folder = std::filesystem::temp_directory_path() / ("gateway" + std::to_string(getpid()));
  std::filesystem::create_directory(folder);
  return folder;
}

// With "KFJOURNAL" on, the journal is written into the folder that the settings name, within the temporary folder.
void journalGoesWhereTheSettingsSay()
{
  const std::filesystem::path temporary = ownFolder();
  // The folder, the setting and the variable must all be in place before the kernel starts, since
  // the start announces the location of the journal.
  setenv("TMPDIR", temporary.c_str(), 1);
  PAL::Settings::set(PAL::Settings::Scope::product, L"Settings.Package", L"KFJournalPath", L"kj");
  VxRxVariablesDictionary::setInt16(VxRxVariablesDictionary::get()->getVariable(L"KFJOURNAL"), 1);
  // The lambda captures nothing, so it can only reach a variable with static storage.
  static std::wstring printed;
  vxutSetOutput([](const wchar_t* text) { printed += text; });
  modelerStart();
  const VxString location = vxFromUtf8((temporary / "kj").c_str());
  EXPECT_NE(printed.find(VxString::format(L"\nJournal files location: %s\n", location)), std::wstring::npos);
  // Gives the journal something to record. The body itself is not needed.
  kelclient::box(1, 1, 1);
  EXPECT_FALSE(std::filesystem::is_empty(temporary / "kj"));
  // Journaling stops before the folder is removed, so nothing more is written to it.
  VxDbKel::setJournaling(false);
  std::filesystem::remove_all(temporary);
}

void restoreFlagFollowsItsVariable(const VxResValue& value, int flag)
{
  VxRxVariablesDictionary::get()->define(L"KELRESTORE", value);
  EXPECT_EQ(vxModelerKfRestoreFlag(), flag);
}

}   // namespace

// Each round overwrites the same file, as text and as binary and with both units.
TEST_F(BodyFile, TextAndBinaryComeBackWithTheUnitOfTheDrawing)
{
  const std::filesystem::path folder = ownFolder();
  const VxString path = vxFromUtf8((folder / "body").c_str());
  const BodyPtr body = kelclient::box(2, 3, 4);
  VxDbDatabase db;
  for (const bool text : {true, false})
    for (const Int16 measurement : {0, 1})
    {
      db.setMeasurement(measurement);
      ASSERT_EQ(vxdbSaveBodyWithoutCopying(body.get(), &db, path.c_str(), text, false, 0), 0);
      VxArray<ENTITY*> restored;
      int version = 0;
      ASSERT_EQ(VxDbKel::restoreEntities(restored, path, text, &version, true, true, true, true), 0);
      ASSERT_EQ(restored.length(), 1);
      const BodyPtr again(static_cast<BODY*>(restored[0]));
      EXPECT_TRUE(VxDbKel::isClosedSolid(again.get()));
      // The volume is 24 for either unit, so the scale is only reported and not applied to the
      // body.
      EXPECT_NEAR(volumeOf(again.get()), 24, 1e-9);
      EXPECT_EQ(version, 2180);
      double scale = 0;
      EXPECT_TRUE(vxdbGetLastRestoredBodyFileScaleInfo(scale));
      EXPECT_EQ(scale, measurement == 0 ? 25.4 : 1.0);
    }
  VxArray<ENTITY*> none;
  EXPECT_NE(VxDbKel::restoreEntities(none, L"/nowhere/body", true, nullptr, true, true, true, true), 0);
  // The cast picks the overload for a bare body, since a plain nullptr has no type to choose by.
  EXPECT_EQ(vxdbSaveBodyWithoutCopying(static_cast<BODY*>(nullptr), &db, path.c_str(), true, false, 0),
            Velt::InvalidInput);
  // The list is still empty after the failed restore, and saving nothing is refused.
  EXPECT_EQ(VxDbKel::saveEntities(none, path, true, &db, 0, true), Velt::InvalidInput);
  std::filesystem::remove_all(folder);
}

// Both 0 and 2180, the version that the files of the previous test report, are accepted. A null
// body is refused even with an accepted version.
TEST_F(BodyFile, VersionsThatCannotBeWritten)
{
  const BodyPtr body = kelclient::box(1, 1, 1);
  EXPECT_EQ(VxDbKel::approximateForSave(body.get(), 0), 0);
  EXPECT_EQ(VxDbKel::approximateForSave(body.get(), 2180), 0);
  EXPECT_EQ(VxDbKel::approximateForSave(body.get(), -1), Velt::InvalidInput);
  EXPECT_EQ(VxDbKel::approximateForSave(body.get(), 17), Velt::InvalidInput);
  EXPECT_EQ(VxDbKel::approximateForSave(nullptr, 0), Velt::InvalidInput);
}

// The mapping works both ways: a face leads to its copy, and the copy leads back to that face.
TEST_F(BodyFile, CopyKnowsWhatCameFromWhat)
{
  const BodyPtr body = kelclient::box(1, 2, 3);
  VxArray<FACE*> faces;
  ASSERT_EQ(VxDbKel::getAllFaces(body.get(), faces, false), 0);
  VxDbKel::VxDbKelCopy copy(body.get(), true, true);
  // The test never takes over the copied body, so the object is told to delete it.
  copy.setDeleteCopiedEntity(true);
  ENTITY* const face = copy.getCopy(faces[3]);
  ASSERT_NE(face, nullptr);
  EXPECT_NE(face, faces[3]);
  EXPECT_EQ(copy.getOriginal(face), faces[3]);
  // Starts as a real pointer to show that copying null succeeds and still writes null to the
  // result.
  ENTITY* none = body.get();
  EXPECT_EQ(VxDbKel::copyEntity(nullptr, none, true, true), 0);
  EXPECT_EQ(none, nullptr);
}

// The environment, the settings and the kernel's start affect the whole process, so this must not
// share one with other tests.
TEST(KernelSettings, JournalGoesWhereTheSettingsSay)
{
  RUN_IN_OWN_PROCESS(journalGoesWhereTheSettingsSay());
}
// The type of the variable decides: the number 0 gives 0, while the text "0" gives 1 and is not
// read as a number.
TEST(KernelSettings, RestoreFlag)
{
  RUN_IN_OWN_PROCESS(restoreFlagFollowsItsVariable(Int16(0), 0));
  RUN_IN_OWN_PROCESS(restoreFlagFollowsItsVariable(VxString(L"0"), 1));
}
