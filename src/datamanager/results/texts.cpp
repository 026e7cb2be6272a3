// Records of texts. DATE and TEXT hold two numbers, the number of lines and their length, then the packed lines. The
// other groups hold their reference, the name and the lines as number * 100 + length, then all these texts, packed.
#include <algorithm>
#include <array>
#include <cstring>

#include "datamanager/results/groups.h"
#include "datamanager/storage/text_packing.h"
#include "frame/texts.h"

namespace datamanager {

namespace {

// The length of a line shares one word with the number of lines, as 100 * lines + length, so this
// must stay below 100. Three lines of 64 give 364.
constexpr int max_named_columns = 64;

// The packed words are copied bit by bit, since a conversion to real would change their value. The
// place is kept as an index because resize may move the data.
void append(std::vector<real>& record, std::string_view text, int columns) {
    const std::vector<std::int32_t> packed = TXPK00(text, columns);
    const std::size_t at = record.size();
    record.resize(at + packed.size());
    std::memcpy(record.data() + at, packed.data(), packed.size() * 4);
}

Status wrong_type(std::string_view routine, std::string_view name) {
    return failure(routine, -7301, "Impossible data group type.", name);
}

}  // namespace

Status PTXT73(std::string_view name, References ref, const TextRecord& text) {
    if (results.output == 0) return failure("PTXT73", -7308, "Impossible file type.", name);
    GroupKind kind;
    const int found = NDGR73(name, kind).code;
    // A name without a known group becomes a group of texts here, while PRES73 alone would give it
    // an ordinary kind.
    if (found == condition::unknown_group) kind = GroupKind(text_code);
    if (!kind.has_texts() || kind.nref > 1) return wrong_type("PTXT73", name);
    if (found != 0)
        if (Status s = PTAB73(name, {-1, 0}, kind.code()); s.failed()) return s;

    const int lines = int(text.lines.size());
    std::vector<real> record;
    if (kind.nref == 0) {
        const int columns = std::clamp(text.columns, 0, max_packed_text);
        // Word 1 is filled in at the end, when the packed length is known; PRES73 takes it as the
        // length of the record.
        record = {0, real(ref[0]), real(ref.count > 1 ? ref[1] : 0), real(lines), real(columns)};
        for (const std::string& line : text.lines) append(record, line, columns);
    } else {
        const int columns = std::clamp(text.columns, 0, max_named_columns);
        // A name of 5 characters is padded to 8 and gives 108: one text of length 8. An empty name
        // gives 0 and adds no text.
        const int title = std::clamp(frame::LENTRM(text.name), 8, max_named_columns);
        const bool named = frame::LENTRM(text.name) > 0;
        record = {0, real(ref[0]), real(named ? 100 + title : 0), real(lines > 0 ? 100 * lines + columns : 0)};
        if (named) append(record, text.name, title);
        for (const std::string& line : text.lines) append(record, line, columns);
    }
    record[0] = real(record.size());
    return PRES73(name, record);
}

Status GTXT73(std::string_view name, References ref, TextRecord& text) {
    text = {};
    std::vector<real> record;
    const Status status = GRES73(name, ref, record);
    if (status.failed() || is_missing(status)) return status;
    GroupKind kind;
    (void)LDGR73(name, kind);
    if (!kind.has_texts()) return wrong_type("GTXT73", name);

    const std::size_t head = kind.nref == 0 ? 5 : 4;
    // A record shorter than its head is filled up with zeros, so the counts below can be read and
    // come out as 0.
    record.resize(std::max(record.size(), head));
    int names = 0, lines = whole(record[3]);
    if (kind.nref == 0) {
        text.columns = whole(record[4]);
    } else {
        names = whole(record[2]) / 100;
        // The length must be taken before the division: 364 gives 64 columns, then 3 lines.
        text.columns = lines % 100;
        lines /= 100;
    }
    std::size_t at = head;
    for (int i = 0; i < names + lines; ++i) {
        // The start is held to the end of the record, because subspan must not begin behind it.
        const Unpacked next = TXPK00(std::span<const real>(record).subspan(std::min(at, record.size())));
        at += std::size_t(std::max(next.words, 0));
        if (next.words < 2 || at > record.size())
            return failure("GTXT73", -7335, "Error decoding Text record, IDGR:", name, std::array{int(at), i});
        const std::string_view line = frame::trimmed(next.text);
        if (i >= names)
            text.lines.emplace_back(line);
        else if (i == 0)
            text.name = line;
    }
    return status;
}

}  // namespace datamanager
