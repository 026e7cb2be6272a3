// The general open. A new file never costs the old one of its name: that stays as NAME.bak until the next run.
#include "frame/files.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <iterator>

#include "frame/process.h"
#include "frame/texts.h"
#include "platform/files.h"

namespace frame {

namespace {

struct StatusText {
    int code;
    const char* text;
};

// The order is free, since IOSTXT searches by code from the front. Codes left out, such as 58 and
// 65, get its general text instead.
constexpr StatusText status_texts[] = {
    {21, "DUPLICATE FILE SPECIFICATIONS"},
    {22, "INPUT RECORD TOO LONG"},
    {23, "BACKSPACE ERROR"},
    {24, "END-OF-FILE DURING READ"},
    {25, "RECORD NUMBER OUTSIDE RANGE"},
    {26, "OPEN OR DEFINE FILE REQUIRED"},
    {27, "TOO MANY RECORDS IN I/O STATEMEMT"},
    {28, "CLOSE ERROR"},
    {29, "FILE NOT FOUND"},
    {30, "OPEN FAILURE"},
    {31, "MIXED FILE ACCESS MODE"},
    {32, "INVALID LOGICAL UNIT NUMBER"},
    {33, "ENDFILE ERROR"},
    {34, "UNIT ALREADY OPEN"},
    {35, "SEGMENTED RECORD FORMAT ERROR"},
    {36, "ATTEMPT TO ACCESS NON-EXISTENT RECORD"},
    {37, "INCONSISTENT RECORD LENGTH"},
    {38, "ERROR DURING WRITE"},
    {39, "ERROR DURING READ"},
    {40, "RECURSIVE I/O OPERATION"},
    {41, "INSUFFICIENT VIRTUAL MEMORY"},
    {42, "NO SUCH DEVICE"},
    {43, "FILE NAME SPECIFICATION ERROR"},
    {44, "INCONSISTENT RECORD TYPE"},
    {45, "KEYWORD VALUE ERROR IN OPEN STATEMENT"},
    {46, "INCONSISTENT OPEN/CLOSE PARAMETERS"},
    {47, "WRITE TO READONLY FILE"},
    {48, "INVALID ARGUMENT TO FORTRAN RUN-TIME LIBRARY"},
    {49, "INVALID KEY SPECIFICATION"},
    {50, "INCONSISTENT KEY CHANGE OR DUPLICATE KEY"},
    {51, "INCONSISTENT FILE ORGANIZATION"},
    {52, "SPECIFIED RECORD LOCKED"},
    {53, "NO CURRENT RECORD"},
    {54, "REWRITE ERROR"},
    {55, "DELETE ERROR"},
    {56, "UNLOCK ERROR"},
    {57, "FIND ERROR"},
    {59, "LIST-DIRECTED I/O SYNTAX ERROR"},
    {60, "INFINITE FORMAT LOOP"},
    {61, "FORMAT/VARIABLE-TYPE MISMATCH"},
    {62, "SYNTAX ERROR IN FORMAT"},
    {63, "OUTPUT CONVERSION ERROR"},
    {64, "INPUT CONVERSION ERROR"},
    {66, "OUTPUT STATEMENT OVERFLOWS RECORD"},
    {67, "INPUT STATEMENT REQUIRES TOO MUCH DATA"},
    {68, "VARIABLE FORMAT EXPRESSION VALUE ERROR"},
    {600, "ACCESS NOT ALLOWED"},
    {601, "FILE ALREADY EXISTS"},
    {602, "FILE NOT FOUND"},
    {603, "TOO MANY OPEN FILES"},
    {605, "ILLEGAL STRUCTURE FOR UNFORMATTED FILE"},
    {607, "FILE READ-ONLY OR LOCKED AGAINST WRITING"},
    {608, "NO SPACE LEFT ON DEVICE"},
    {612, "FILE NOT OPEN FOR READING OR FILE LOCKED"},
    {613, "END OF FILE ENCOUNTERED"},
    {616, "INVALID NUMBER IN INPUT"},
};

}  // namespace

// True when a new file may take the path. A path that is missing, or is a directory or a device,
// has nothing to keep and is left as it is.
bool keep_backup(const std::string& path) {
    std::error_code ignored;
    if (!std::filesystem::is_regular_file(path, ignored)) return true;
    // An empty file is removed and not renamed, so it does not take the place of a backup that has
    // content. If the size can't be read, file_size gives its largest value, not 0, and the file
    // is renamed like a full one.
    if (std::filesystem::file_size(path, ignored) == 0) return platform::remove_file(path).status.done();
    return RENAMF(path, path + ".bak").done();
}

// Puts no separator between the parts: the directory must bring its slash and the extension its
// point, as in "out/", "KORVA1" and ".LIS" for "out/KORVA1.LIS".
std::string FILNAM(std::string_view dir, std::string_view name, std::string_view ext) {
    std::string full;
    for (std::string_view part : {dir, name, ext}) full += trimmed(part);
    return full;
}

// Only a fresh open touches an earlier file of that name; with any other mode the path goes
// straight to the unit.
IoStatus OPNFIL(int unit, std::string_view dir, std::string_view name, std::string_view ext, records::Open how,
                records::Form form) {
    const std::string path = FILNAM(dir, name, ext);
    if (how == records::Open::fresh) {
        // When the close fails, its status is returned and the old file has not been moved yet.
        if (const IoStatus closed = CLOSEF(unit); !closed) return closed;  // it may be the one to be put aside
        // An old file that can't be put aside stops the open, so that its content is not lost to
        // the new one.
        if (!keep_backup(path)) return {records::io::exists};
    }
    return records::unit(unit).open(path, how, form);
}

IoStatus CLOSEF(int unit) { return records::unit(unit).close(); }

Status RENAMF(const std::string& from, const std::string& to) {
    return platform::RenameFile(from, to, platform::WriteProtected::moves).status;
}

// A listed code 29 gives "    29:FILE NOT FOUND"; the unlisted 58 gives the operating system line
// with the number in the same six places.
std::string IOSTXT(IoStatus status) {
    const auto found = std::ranges::find(status_texts, status.code, &StatusText::code);
    // The longest listed text has 44 characters, 51 with number and colon, so it fits; snprintf
    // would cut a longer one.
    char text[80];
    if (found != std::end(status_texts))
        std::snprintf(text, sizeof text, "%6d:%s", found->code, found->text);
    else
        std::snprintf(text, sizeof text, "OPERATING SYSTEM MESSAGE NO.: %6d", status.code);
    return text;
}

// Builds a name from the letter and the number. A number above the limit is told on the print unit
// and gives -1.
Status INTNAM(char letter, int number, std::string& name) {
    constexpr int largest = 9999999;
    // Cleared before the check, so that a refused number leaves an empty name and not one from an
    // earlier call.
    name.clear();
    if (number > largest) {
        print_file().write("(A,I12)", " *** ERROR *** INTEGER PART OF FILENAME =", number);
        print_file().write("(A,I12)", "               MUST BE SMALLER THAN      ", largest);
        return {-1};
    }
    name = letter + JUSINT(number);
    return {};
}

}  // namespace frame
