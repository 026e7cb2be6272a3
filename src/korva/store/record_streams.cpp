/*
 * Keeps the file and next address of three record streams and writes to them through the data
 * manager. SAVINI with option 1 has to come first, since it assigns the files; SAVWRI then picks a
 * stream by its name and hands its file and address to MAWT02.
 */
#include "korva/store/record_streams.h"

#include "datamanager/storage/md_files.h"
#include "datamanager/storage/settings.h"
#include "korva/store/run_block.h"
#include "records/file.h"

namespace korva {

void SAVINI(int option, StreamFiles files, int print_level) {
    const bool traced = option == 2 && print_level >= 5;
    records::File& print = records::unit(RUNCOM.print);
    if (traced) print.write("(A)", "*** ENTER SUBROUTINE SAVINI");
    if (option == 1) {
        record_streams.MDKVEM.file = files.MDKVEM;
        record_streams.MDPRES.file = files.MDPRES;
        record_streams.MDDRIF.file = files.MDDRIF;
    }
    // This happens for every option, while the files change with option 1 alone. Any other option
    // therefore sends the next record of each stream to address 1 of the file it already had.
    for (RecordStream* stream : {&record_streams.MDKVEM, &record_streams.MDPRES, &record_streams.MDDRIF})
        stream->next = 1;
    if (traced) print.write("(A)", "*** LEAVE SUBROUTINE SAVINI");
}

Status SAVWRI(std::string_view stream, datamanager::ConstWords values, int print_level) {
    records::File& print = records::unit(RUNCOM.print);
    if (print_level > 4) print.write("(/A)", "*** ENTER SUBROUTINE SAVWRI");
    RecordStream* to = stream == "MDKVEM"   ? &record_streams.MDKVEM
                       : stream == "MDPRES" ? &record_streams.MDPRES
                       : stream == "MDDRIF" ? &record_streams.MDDRIF
                                            : nullptr;
    // For an unknown name the status carries the code that QDMPAR.IERR holds at that moment.
    const Status status =
        to != nullptr ? datamanager::MAWT02(to->file, to->next, values) : Status{datamanager::QDMPAR.IERR};
    if (status.failed()) print.write("(A/A,I3)", "*** ERROR RETURN FROM SAVWRI", "    IERR=", status.code);
    if (print_level > 4) print.write("(A)", "*** LEAVE SUBROUTINE SAVWRI");
    return status;
}

}  // namespace korva
