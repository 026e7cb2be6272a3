/*
 * Moves whole records between the caller's words and the save-files in layer.save, and keeps count
 * of the position in each. The four record calls look up their entry with save_file, run one
 * operation on its unit and pass the outcome through reported, which logs a failure and turns it
 * into a Status. open_save_files needs layer.save filled beforehand; close_save_files clears the
 * units, after which the record calls return -1.
 */
#include "datamanager/storage/save_files.h"

#include <algorithm>
#include <string>

#include "datamanager/storage/layer.h"
#include "datamanager/storage/message_log.h"
#include "datamanager/storage/reports.h"
#include "frame/files.h"

namespace datamanager {

namespace {

Status reported(std::string_view routine, std::string_view action, int unit, IoStatus io) {
    if (io) return {};
    print("(/,' *** ERROR ***  Error detected in ',A)", routine);
    CMSG00("Error " + std::string(action) + std::to_string(unit) + ". Status is :" + std::to_string(io.code));
    CMSG00(frame::IOSTXT(io));
    return Status{-io.code};
}

// The range test comes first, as file n is entry n - 1; null also stands for an entry without a
// unit above 0.
SaveFile* save_file(int file) {
    return file >= 1 && file <= QDMPAR.NSF && layer.save[file - 1].unit > 0 ? &layer.save[file - 1] : nullptr;
}

}  // namespace

Status ITPO00(int file, ConstWords record) {
    SaveFile* const save = save_file(file);
    if (!save || record.size != save->record) return Status{-1};
    const std::span words(static_cast<const std::int32_t*>(record.data), std::size_t(record.size));
    const Status status = reported("ITPO00", "writing on unit : ", save->unit, records::unit(save->unit).write(words));
    if (!status.done()) return status;
    // next is the word, counted from 1, at which the next record begins. With records of 100 words
    // the first write leaves next at 101 and highest at 100. highest may drop here, since a write
    // ends the file.
    save->next += save->record;
    save->highest = save->next - 1;
    return {};
}

Status ITPI00(int file, Words record) {
    SaveFile* const save = save_file(file);
    if (!save || record.size != save->record) return Status{-1};
    std::span words(static_cast<std::int32_t*>(record.data), std::size_t(record.size));
    const Status status = reported("ITPI00", "reading on unit:", save->unit, records::unit(save->unit).read(words));
    if (!status.done()) return status;
    save->next += save->record;
    // Reading cuts nothing off, so after a rewind highest keeps the larger figure.
    save->highest = std::max(save->highest, save->next - 1);
    return {};
}

Status ITPR00(int file) {
    SaveFile* const save = save_file(file);
    if (!save) return Status{-1};
    save->next = 1;
    return reported("ITPR00", "rewinding unit:", save->unit, records::unit(save->unit).rewind());
}

Status ITPB00(int file) {
    SaveFile* const save = save_file(file);
    if (!save) return Status{-1};
    // At the first record next stays at 1.
    save->next = std::max<std::int64_t>(save->next - save->record, 1);
    return reported("ITPB00", "backspaceing unit:", save->unit, records::unit(save->unit).backspace());
}

Status open_save_files(bool restart) {
    for (std::size_t j = 0; j < layer.save.size(); ++j) {
        const SaveFile& save = layer.save[j];
        if (save.unit <= 0) continue;
        const IoStatus opened =
            frame::OPNFIL(save.unit, "", lasting_name(save.unit), "",
                          restart ? records::Open::old : records::Open::fresh, records::Form::records);
        if (!opened) {
            print_error("SAOP00", Status{-1}, frame::IOSTXT(opened), {{"FILE", int(j) + 1}, {"UNIT", save.unit}});
            return Status{-1};
        }
        if (QDMPAR.IPSWSA >= 0)
            print("(5X,'SAVE-FILE',I3,' OPENED ON UNIT',I4,' WITH BLOCKSIZE=',I6,' WORDS')", int(j) + 1, save.unit,
                  save.record);
    }
    return {};
}

Status close_save_files() {
    Status first;
    for (SaveFile& save : layer.save) {
        if (save.unit <= 0) continue;
        const Status s = reported("MACL02", "closing unit:", save.unit, records::unit(save.unit).close());
        // A failure does not stop the loop: the other files are closed too, and the first bad
        // status is returned.
        if (first.done()) first = s;
        save.unit = 0;
    }
    return first;
}

}  // namespace datamanager
