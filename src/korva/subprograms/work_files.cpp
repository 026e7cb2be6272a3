/*
 * Replaces or deletes one named file at a time. Each failure is put out as a message with the bare
 * file name before its status goes back, so a caller needs only to pass the status on.
 */
#include "korva/subprograms/work_files.h"

#include <filesystem>

#include "core/files/work_files.h"
#include "frame/files.h"
#include "frame/messages.h"

namespace korva {

namespace {

Status report(std::string_view text, const std::string& name, Status status) {
    frame::MSGPUT(text);
    frame::MSGTXT(1, std::filesystem::path(name).filename().native());
    frame::MSGUSE(-1);
    return status;
}

}  // namespace

Status write_work_file(const std::string& name, Status failed, const std::function<Status(records::File&)>& write) {
    constexpr std::string_view no_room = "Cannot write the work file";
    records::File file;
    if (!frame::keep_backup(name) || !file.open(name, records::Open::fresh)) return report(no_room, name, {-20});
    // The file is closed even when its contents failed. Both outcomes are kept, and missing
    // contents are told before a failed close.
    const bool complete = !write(file).failed(), closed = bool(file.close());
    if (!complete) return report("The data are not complete for the work file", name, failed);
    return closed ? Status{} : report(no_room, name, failed);
}

Status write_file_names(const std::string& list, std::span<const std::string> names) {
    // With the old list gone first, write_work_file finds none to keep as a backup.
    if (Status s = delete_work_file(list); s.failed()) return s;
    return write_work_file(list, {-1}, [names](records::File& file) {
        core::write_names(file, names);
        return Status{};
    });
}

Status delete_work_file(const std::string& name) {
    std::error_code error;
    // A file that isn't there sets no error, so deleting it succeeds.
    std::filesystem::remove(name, error);
    return error ? report("Cannot delete the work file", name, {-1}) : Status{};
}

}  // namespace korva
