/*
 * Holds the parameter block QDMPAR and gives access to its fields by name. IQDM00 trims the name
 * and passes it to set or get, which look it up in the table settings; each entry points straight
 * at a field, so a change is there for the next reader of QDMPAR. After a change, announce prints
 * a line for some of the names.
 */
#include "datamanager/storage/settings.h"

#include <string>
#include <variant>

#include "datamanager/storage/reports.h"

namespace datamanager {

Settings QDMPAR;

namespace {

struct Setting {
    std::string_view name;
    // The kind of pointer decides how set and get convert: a bool field is seen from outside as 0
    // or 1.
    std::variant<int*, bool*> value;
    // False for the counts that OPEN00 fills in; get still reads them.
    bool settable = true;
    const char* announced = nullptr;  ///< layout of the line that tells a new value
};

const Setting settings[] = {
    {"IERR", &QDMPAR.IERR, true, "(' Error Flag:        IERR =',I10)"},
    {"IW", &QDMPAR.IW, true, "(' Print unit:        IW     =',I10)"},
    {"MAXSUB", &QDMPAR.MAXSUB, true, "(' Submatrix size:    MAXSUB =',I10)"},
    {"NWORK", &QDMPAR.NWORK, true, "(' Real work area:    NWORK  =',I10)"},
    {"NIWORK", &QDMPAR.NIWORK, true, "(' Integer work area: NIWORK =',I10)"},
    {"IPSW01", &QDMPAR.IPSW[1]},
    {"IPSW02", &QDMPAR.IPSW[2]},
    {"IPSW03", &QDMPAR.IPSW[3]},
    {"IPSW04", &QDMPAR.IPSW[4]},
    {"IPSW05", &QDMPAR.IPSW[5]},
    {"IPSW06", &QDMPAR.IPSW[6]},
    {"IPSW07", &QDMPAR.IPSW[7]},
    {"IPSW08", &QDMPAR.IPSW[8]},
    {"IPSW09", &QDMPAR.IPSW[9]},
    {"IPSWCD", &QDMPAR.IPSWCD},
    {"IPSWMD", &QDMPAR.IPSWMD},
    {"IPSWAL", &QDMPAR.IPSWAL},
    {"IPSWSA", &QDMPAR.IPSWSA},
    {"LENGT", &QDMPAR.LENGT, true, "(' Buffer area:       LENGT  =',I10)"},
    {"NWR", &QDMPAR.NWR},
    {"NMDF", &QDMPAR.NMDF, false},
    {"NSF", &QDMPAR.NSF, false},
    {"NCDF", &QDMPAR.NCDF, false},
    {"NCDA", &QDMPAR.NCDA, false},
    {"NWS", &QDMPAR.NWS},
    {"NIPRL", &QDMPAR.NIPRL},
    {"LENEXT", &QDMPAR.LENEXT},
    {"NBYIN", &QDMPAR.NBYIN},
    {"LMASY", &QDMPAR.LMASY},
    {"LASY", &QDMPAR.LASY},
    {"LZERO", &QDMPAR.LZERO},
    {"IZERO", &QDMPAR.IZERO},
    {"DIRTRA", &QDMPAR.DIRTRA, true, "(' Direct transfer:   IDRTRA =',I10)"},
    {"FSAVE", &QDMPAR.FSAVE},
    {"NSPI", &QDMPAR.NSPI},
    {"MEMA", &QDMPAR.MEMA},
    {"MEMH", &QDMPAR.MEMH},
    {"MEMR", &QDMPAR.MEMR},
    {"MEMP", &QDMPAR.MEMP},
    {"MEMV", &QDMPAR.MEMV},
};

const Setting* find(std::string_view name) {
    for (const Setting& s : settings)
        if (s.name == name) return &s;
    return nullptr;
}

// Runs after the value is stored, so a new IW is already announced on the new unit. NWR and LENEXT
// are told only while IPSWAL is above 2.
void announce(const Setting& s, int value) {
    if (s.announced) records::unit(QDMPAR.IW).write_layout(s.announced, value);
    if (s.name == "LZERO" && value == 0) print("(' Files Not cleared: LZERO  =',A5)", "    F");
    if (s.name == "LZERO" && value == 1) print("(' Zeroing of files:  IZERO  =',I10)", QDMPAR.IZERO);
    if (QDMPAR.IPSWAL <= 2) return;
    if (s.name == "NWR") print("(' Buffer size:       NWR    =',I10)", value);
    // Counted at 8 bytes a number: 134217728 numbers are 1.00 GB.
    if (s.name == "LENEXT")
        print("(' Extended buffer:   LENEXT =',I10,' Numbers',F8.2,' GB')", value, double(value) * 8 / (1 << 30));
}

void set(std::string_view name, int value) {
    const Setting* s = find(name);
    // Unknown print switches, such as IPSW10, are passed over without a message.
    if (!s && name.starts_with("IPSW")) return;
    if (!s || !s->settable) {
        print("(' Not allowed to change parameter: ',A,/,/,' *** ERROR return from IQDM00 ***')", name);
        return;
    }
    if (auto* number = std::get_if<int*>(&s->value)) {
        **number = value;
    } else {
        // Any other number leaves the field as it was, and no line is printed.
        if (value != 0 && value != 1) return;
        *std::get<bool*>(s->value) = value == 1;
    }
    announce(*s, value);
}

void get(std::string_view name, int& value) {
    const Setting* s = find(name);
    if (!s && name.starts_with("IPSW")) return;
    if (!s) {
        print("(' Parameter name not recognized :',A,/,/,' *** ERROR return from IQDM00 ***')", name);
        return;
    }
    value = std::holds_alternative<int*>(s->value) ? *std::get<int*>(s->value) : int(*std::get<bool*>(s->value));
}

}  // namespace

void IQDM00(std::string_view name, int& value, int op) {
    // Blanks at the end are cut, so "IW    " finds IW. For a name of blanks alone find_last_not_of
    // gives npos, and npos + 1 wraps to 0, which leaves an empty name.
    name = name.substr(0, name.find_last_not_of(' ') + 1);
    constexpr const char* trace = "(1X,A,' IQDM00: CPAR=',A,' IPAR=',I10,' IOP=',I4)";
    if (QDMPAR.IPSWAL > 2) print(trace, "Entering", name, value, op);
    if (op == 1)
        set(name, value);
    else if (op == 2)
        get(name, value);
    else
        print("(' Option value not recognized :',I10)", op);
    // The switch is read again: a call that sets IPSWAL from 0 to 3 prints this line but no
    // entering line.
    if (QDMPAR.IPSWAL > 2) print(trace, "Leaving", name, value, op);
}

}  // namespace datamanager
