/*
 * Exercises file and console streams against real files, a pipe, a device and a replaced standard
 * input. Files live in a temporary folder that belongs to the fixture, and GoogleTest builds a new
 * fixture for each test. One long test follows a single file through saving, seeking, cutting,
 * closing and reopening, so its steps depend on their order.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include "core/text/MFormat.h"
#include "core/text/shownPath.h"
#include "io/streams/MConsoleStream.h"
#include "io/streams/MStdFileStream.h"
#include "support/ByteStream.h"
#include "support/TemporaryFolder.h"
#include "support/throws.h"

namespace {

class MStdFileStreamTest : public testing::Test {
 protected:
  TemporaryFolder m_folder;
};

TEST_F(MStdFileStreamTest, ReadsWritesAndCutsOneFile) {
  const MString name = m_folder.Write("a.txt", "old content");
  // The file may not be written to, yet opening it for saving must succeed and start out empty.
  std::filesystem::permissions(m_folder.Native() / "a.txt", std::filesystem::perms::owner_read);
  MStdFileStream file(name, MStdFileStream::ForSaving);
  EXPECT_EQ(file.GetSize(), 0);
  file.Write("0123456789", 10);
  EXPECT_EQ(file.GetSize(), 10);
  EXPECT_TRUE(file.IsEnd());
  file.Seek(2, MStream::FromStart);
  char bytes[20];
  EXPECT_EQ(file.Read(bytes, 2), 2);
  // Reading stopped at 4, so the "4" is replaced and the content becomes 0123x56789.
  file.Write("x", 1);  // goes on where reading stopped
  EXPECT_EQ(file.Read(bytes, 20), 5);
  EXPECT_EQ(std::string(bytes, 5), "56789");
  EXPECT_EQ(file.Read(bytes, 20), 0);
  EXPECT_THROWS(file.Seek(-1, MStream::FromStart), "Could not perform file seek.", 256);
  // Four before the end of ten is 6, and cutting there leaves 0123x5.
  file.Seek(-4, MStream::FromEnd);
  file.Truncate();
  file.Close();
  file.Close();
  EXPECT_THROWS(file.Write("x", 1), "File stream is not initialized.", 258);

  file.Open("", MStdFileStream::ForReading);  // the same file again
  EXPECT_EQ(file.ReadAllText(true), "0123x5");
  // Position 5 of 6 is not yet the end, although the read before had reached it.
  EXPECT_FALSE((file.Seek(5, MStream::FromStart), file.IsEnd()));

  ByteStream target("> ");
  target.position = 2;
  AppendFileToStream(name, target);
  // A missing file adds nothing and raises no error.
  AppendFileToStream(m_folder.Path("missing"), target);
  EXPECT_EQ(target.bytes, "> 0123x5");
}

TEST_F(MStdFileStreamTest, TellsWhichFileCannotBeOpened) {
  const MString notOpen = "File \"{0}\" could not be open. Make sure it exists.";
  const MString notCreated =
      "File \"{0}\" could not be created. Make sure there is no write-protected file already existing.";
  const MString missing = m_folder.Path("missing");
  const MString nowhere = m_folder.Path("missing/file");
  EXPECT_THROWS(MStdFileStream(missing, MStdFileStream::ForReading), Format(notOpen, ToShownPath(missing)), 257);
  EXPECT_THROWS(MStdFileStream(missing, 0), Format(notOpen, ToShownPath(missing)), 257);
  EXPECT_THROWS(MStdFileStream(m_folder.Path(), MStdFileStream::ForReading),
                Format(notOpen, ToShownPath(m_folder.Path())), 257);
  EXPECT_THROWS(MStdFileStream(nowhere, MStdFileStream::ForSaving), Format(notCreated, ToShownPath(nowhere)), 257);
  // An empty name means the previous file, and a new stream has none.
  EXPECT_THROWS(MStdFileStream("", MStdFileStream::ForReading), Format(notOpen, ""), 257);
  // Without a writer, a pipe would keep its reader waiting for ever.
  const MString pipe = m_folder.Path("pipe");
  ASSERT_EQ(mkfifo(PathToNative(pipe).c_str(), 0600), 0);
  EXPECT_THROWS(MStdFileStream(pipe, MStdFileStream::ForReading), Format(notOpen, ToShownPath(pipe)), 257);
}

TEST_F(MStdFileStreamTest, ReportsAFullDisk) {
  // Linux refuses writes to this device as if the disk were full. The write itself goes into a
  // buffer, so the error appears at Flush. The message shows the path without its drive.
  MStdFileStream file("C:/dev/full", MStdFileStream::ForChanging);
  file.Write("x", 1);
  EXPECT_THROWS(file.Flush(), "Error writing to file \"/dev/full\". Probably disk full.", 256);
}

TEST(MConsoleStream, ReadsLinesAndWritesUtf8) {
  // Keeps the real standard input, which is put back below for the tests that follow.
  const int input = dup(STDIN_FILENO);
  std::FILE* lines = std::tmpfile();
  std::fputs("one\r\nlonger\ntwo", lines);
  // Sends the buffered text to the file and returns to its start, where the descriptor will be
  // read.
  std::rewind(lines);
  dup2(fileno(lines), STDIN_FILENO);
  testing::internal::CaptureStdout();
  {
    MConsoleStream console;
    char line[5];
    std::string read;
    while (console.ReadLine(line, sizeof(line)) == MStream::LineRead) read += std::string(line) + "|";
    // Four characters fit. "one" and its carriage return fill the first piece, so the line feed
    // left over yields an empty one; "longer" is split in two.
    EXPECT_EQ(read, "one||long|er|two|");
    console.WriteLine(u"čau");
    console.Flush();
  }
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "čau\n");
  dup2(input, STDIN_FILENO);
  close(input);
  std::fclose(lines);
}

}  // namespace
