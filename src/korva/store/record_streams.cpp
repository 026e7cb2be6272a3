#include "korva/store/record_streams.h"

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
    for (RecordStream* stream : {&record_streams.MDKVEM, &record_streams.MDPRES, &record_streams.MDDRIF})
        stream->next = 1;
    if (traced) print.write("(A)", "*** LEAVE SUBROUTINE SAVINI");
}

}  // namespace korva
