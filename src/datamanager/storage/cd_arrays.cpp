// CD-arrays are vectors in memory. A run that can be restarted keeps them in two files when it closes: the master-file
// holds their lengths and pointers, the CD-file their words.
#include "datamanager/storage/cd_arrays.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <vector>

#include "datamanager/storage/layer.h"
#include "datamanager/storage/reports.h"
#include "frame/files.h"

namespace datamanager {

namespace {

struct CdArray {
    std::vector<std::int32_t> words;
    std::int32_t pointer = 1;  ///< first position that was not handed out
};
std::vector<CdArray> arrays;

constexpr std::int64_t max_positions = INT32_MAX;

bool is_array(int number) { return number >= 1 && number <= int(arrays.size()); }
CdArray& at(int number) { return arrays[number - 1]; }

Status failed(std::string_view routine, int code, std::string_view text, Arguments arguments) {
    print_error(routine, Status{code}, text, arguments);
    return Status{code};
}

constexpr std::string_view bad_argument = "*** Input argument in error.";
constexpr std::string_view outside = "*** Attempt to read outside written data.";
constexpr std::string_view full = "*** Attempt to write outside file limit.";

/// Makes room for `nw` words from `ip` on.
Status reach(std::string_view routine, int array, int ip, std::int64_t nw) {
    if (!is_array(array) || ip < 1 || nw < 0)
        return failed(routine, -2, bad_argument, {{"IA", array}, {"IP", ip}, {"NW", nw}});
    const std::int64_t end = std::int64_t(ip) - 1 + nw;
    if (end >= max_positions) return failed(routine, -4, full, {{"IA", array}, {"IP", ip}, {"NW", nw}});
    auto& words = at(array).words;
    if (nw > 0 && end > std::int64_t(words.size())) words.resize(std::size_t(end));
    return {};
}

}  // namespace

void start_cd_arrays(int number) { arrays.assign(std::size_t(number), CdArray()); }

std::int64_t cd_array_length(int array) { return std::int64_t(at(array).words.size()); }

Status ICDR00(int array, int ip, std::int32_t& word) {
    word = 0;
    if (QDMPAR.IPSWCD > 0) entering("ICDR00", {{"IA", array}, {"IP", ip}});
    const Status status = flagged([&] {
        if (!is_array(array) || ip < 1) return failed("ICDR00", -2, {}, {{"IA", array}, {"IP", ip}});
        const auto& words = at(array).words;
        if (std::size_t(ip) > words.size()) return failed("ICDR00", -3, {}, {{"IA", array}, {"IP", ip}});
        word = words[ip - 1];
        return Status{};
    });
    if (QDMPAR.IPSWCD > 0) leaving("ICDR00", {{"ICDR00", word}});
    return status;
}

Status NCDR01(int array, int& ip, Words words) {
    const Arguments arguments = {{"IA", array}, {"IP", ip}, {"NW", words.size}};
    if (QDMPAR.IPSWCD > 1) entering("NCDR01", arguments);
    const Status status = flagged([&] {
        if (!is_array(array) || ip < 1) return failed("NCDR01", -2, bad_argument, arguments);
        if (words.size == 0) return Status{};
        const auto& stored = at(array).words;
        if (ip - 1 + words.size > std::int64_t(stored.size())) return failed("NCDR01", -3, outside, arguments);
        std::memcpy(words.data, &stored[ip - 1], std::size_t(4 * words.size));
        ip += int(words.size);
        return Status{};
    });
    if (QDMPAR.IPSWCD > 1) leaving("NCDR01", {{"IP", ip}});
    return status;
}

Status NCDW01(int array, int& ip, ConstWords words) {
    if (QDMPAR.IPSWCD > 1) entering("NCDW01", {{"IA", array}, {"IP", ip}, {"NW", words.size}});
    const Status status = flagged([&] {
        if (Status s = reach("NCDW01", array, ip, words.size); !s.done() || words.size == 0) return s;
        std::memcpy(&at(array).words[ip - 1], words.data, std::size_t(4 * words.size));
        ip += int(words.size);
        return Status{};
    });
    if (QDMPAR.IPSWCD > 1) leaving("NCDW01", {{"IP", ip}});
    return status;
}

Status CDAC01(int array, int& ip, std::int64_t nw, std::int32_t value) {
    if (QDMPAR.IPSWCD > 0) entering("CDAC01", {{"IARR", array}, {"IP", ip}, {"NW", nw}, {"ICD", value}});
    const Status status = flagged([&] {
        if (!reach("CDAC01", array, ip, nw).done()) return Status{-1};
        if (nw == 0) return Status{};
        std::fill_n(at(array).words.begin() + (ip - 1), nw, value);
        ip += int(nw);
        return Status{};
    });
    if (QDMPAR.IPSWCD > 0) leaving("CDAC01", {{"IP", ip}});
    return status;
}

Status IACD03(int array, std::int64_t nw, int& ip) {
    if (QDMPAR.IPSWAL > 2) entering("IACD03", {{"IARR", array}, {"NW", nw}});
    ip = 0;
    const Status status = flagged([&] {
        if (!is_array(array) || nw < 0) return failed("IACD03", -2, {}, {{"IARR", array}, {"NW", nw}});
        std::int32_t& pointer = at(array).pointer;
        if (pointer + nw > max_positions) return failed("IACD03", -3, {}, {{"IARR", array}, {"NW", nw}});
        ip = pointer;
        pointer += int(nw);
        return Status{};
    });
    if (QDMPAR.IPSWAL > 2) leaving("IACD03", {{"IP", ip}});
    return status;
}

Status RECD03(int array, int ip, std::int64_t nw) {
    const Arguments arguments = {{"IARR", array}, {"IP", ip}, {"NW", nw}};
    if (QDMPAR.IPSWAL > 2) entering("RECD03", arguments);
    const Status status = flagged([&] {
        if (!is_array(array) || ip < 1 || nw < 1) return failed("RECD03", -2, {}, arguments);
        std::int32_t& pointer = at(array).pointer;
        if (ip + nw > pointer)
            return failed("RECD03", -3, "FIRST FREE ELEMENT IN CD-ARRAY:" + std::to_string(pointer), arguments);
        if (ip + nw == pointer) pointer = ip;
        return Status{};
    });
    if (QDMPAR.IPSWAL > 2) leaving("RECD03");
    return status;
}

namespace {

/// Opens the master-file and the CD-file. New ones leave the older ones as backups.
bool open_cd_files(records::Open how) {
    auto open = [how](int unit) {
        return bool(frame::OPNFIL(unit, "", lasting_name(unit), "", how, records::Form::records));
    };
    return open(layer.master_unit) && open(layer.cd_unit);
}

bool close_cd_files() {
    const bool master = bool(frame::CLOSEF(layer.master_unit)), cd = bool(frame::CLOSEF(layer.cd_unit));
    return master && cd;
}

bool read_cd_arrays() {
    std::vector<std::int32_t> figures(2 * arrays.size());
    if (!records::unit(layer.master_unit).read(figures)) return false;
    for (std::size_t i = 0; i < arrays.size(); ++i) {
        const std::int32_t length = figures[2 * i], pointer = figures[2 * i + 1];
        Array<std::int32_t> words;
        if (length < 0 || pointer < 1 || !words.try_resize(length)) return false;
        if (!records::unit(layer.cd_unit).read(words)) return false;
        arrays[i] = {{words.begin(), words.end()}, pointer};
    }
    return true;
}

bool has_cd_files() { return layer.restartable && layer.master_unit > 0 && layer.cd_unit > 0; }

}  // namespace

Status save_cd_arrays() {
    if (!has_cd_files()) return {};
    if (!open_cd_files(records::Open::fresh)) return Status{-1};
    std::vector<std::int32_t> figures;
    for (const CdArray& array : arrays) {
        figures.push_back(std::int32_t(array.words.size()));
        figures.push_back(array.pointer);
        records::unit(layer.cd_unit).write(array.words);
    }
    records::unit(layer.master_unit).write(figures);
    return Status{close_cd_files() ? 0 : -1};
}

Status restore_cd_arrays() {
    if (!has_cd_files()) return {};
    const bool restored = open_cd_files(records::Open::read) && read_cd_arrays();
    return Status{close_cd_files() && restored ? 0 : -1};
}

}  // namespace datamanager
