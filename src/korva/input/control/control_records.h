// The records of the analysis input, in memory. A field is read by its number on the card.
//
//     const ControlRecord& water = control(Card::korvaA2);
//     const real density = water(5), gravity = water(10);
//     for (const ControlRecord& section : controls(Card::korvaA6)) ...
//
// Past the end, and in a record that isn't there, every field is 0. Field 1 of a record with keys tells its length;
// only HYDMOTI begins with the keys.
#pragma once

#include <algorithm>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/fixed.h"
#include "korva/store/options.h"

namespace korva {

/// The types of records that an analysis input may hold.
enum class Card {
    IKORVA,
    TEXT,
    DATE,
    korvaA1,  ///< what to compute
    korvaA2,  ///< length, water, axes
    korvaA3,  ///< mass
    korvaA4,  ///< wave headings
    korvaA5,  ///< wave lengths
    korvaA6,  ///< section cuts
    korvaA7,
    korvaA8,   ///< top superelements of the models
    korvaA9,   ///< what goes on the load files
    korvaB2,   ///< Morison elements
    korvaB3,   ///< properties of Morison elements
    korvaC2,   ///< panels tied to parts of members
    korvaD1,   ///< phase angles
    korvaD2,   ///< off-body points
    korvaD3,   ///< current
    HYDDMP,    ///< damping
    HYDREST,   ///< restoring
    HYDPOTT,   ///< settings of the potential solver
    HYDWAVE,   ///< waves of any measure
    HYDLIF,    ///< details of the load files
    HYDMOTI,   ///< prescribed motions
    HYDSTRID,  ///< bodies
    HYDMODID,  ///< their models
    W1MATRIX,  ///< 6 x 6 matrices of bodies
    TDKIFNAM,  ///< names of model files
    HYDCRDM,   ///< fractions of critical damping
    HYDGLPR,
    HYDRESLT,  ///< results wanted on panels
    HYDDUMP,
    HYDCROLL,  ///< roll damping: curve, strips, bilge keel
    HYDSROLL,
    HYDBROLL,
    WMORCON,
    HYD2POTT,  ///< second order: settings, pairs of waves
    HYD2WSUM,
    HYD2WDIF,
    HYDENVID,  ///< free-surface model
    HYDDIR,    ///< wave headings with their seas
    WZEBOPT,   ///< runs of the child programs
    HYDTDENS,  ///< tanks
    D4,
    IEND,
    W1SMATRX,  ///< mass matrices of sections
};

struct CardType {
    std::string_view name;
    int kind;  ///< 20 in sequence, 21 and 22 with one and two keys; 40 and 41 the same with lines of text

    int keys() const { return kind % 10; }
    bool has_lines() const { return kind >= 40; }
};

/// The table of all types, in the order of Card.
std::span<const CardType> ACDTYP();
inline const CardType& type_of(Card card) { return ACDTYP()[int(card)]; }

struct ControlRecord {
    std::vector<real> fields;
    std::vector<std::string> lines;

    bool given() const { return !fields.empty(); }
    int length() const { return int(fields.size()); }
    real operator()(int n) const { return n >= 1 && n <= length() ? fields[n - 1] : 0; }
    /// Field n as the nearest whole number.
    int whole(int n) const;
    /// Whether field n switches something on: 1, whatever stands behind its point.
    bool is_on(int n) const { return int(std::clamp((*this)(n), -2.0f, 2.0f)) == 1; }
    /// `count` fields from field `first` on, as the run data store takes them.
    std::vector<real> from(int first, int count) const;
    Vec3 vector(int first) const { return {{(*this)(first), (*this)(first + 1), (*this)(first + 2)}}; }
    /// 36 fields, column by column.
    Mat6 matrix(int first) const;
};

/// A record by its keys or, of those in sequence, by its number. An empty one when there is none.
const ControlRecord& control(Card card, int first = 1, int second = 0);
/// All records of a type, in the order of the input.
std::span<const ControlRecord> controls(Card card);
inline int count(Card card) { return int(controls(card).size()); }

/// Replaces a field of the first record of a type in sequence; later steps read the new value. A missing record is
/// added.
void rewrite(Card card, int field, real value);
/// Removes the records of a type, as if none had been given.
void leave_out(Card card);

/// Prepares the store: no records.
void ACDTAB();
/// Adds a record. False: one with its keys is there already, and stays.
bool store(Card card, ControlRecord record);

/// Where the panels of the hull come from: the second key under which HYDMODID gives the panel model.
enum class PanelInput { elements = 1, panel_file = 11, with_extra_panels = 21 };
PanelInput panel_input();

/// The matrix by which HYDSTRID or HYDMODID places a body or a model, column by column from field 8 on. Left out it is
/// the unit matrix, and its last element is 1 whether or not the record goes as far.
Mat4 placement_in(const ControlRecord& record);
/// Where a HYDSTRID places its body, which stands upright: of the matrix origin and heading count.
Mat4 body_placement(const ControlRecord& body);

/// What a W1MATRIX is. Other kinds, that of lines among them, stand on result files alone.
enum class GivenMatrix { mass = 11, lines = 32, restoring = 33, coupling_restoring = 34, coupling_damping = 35 };
inline GivenMatrix kind_of(const ControlRecord& matrix) { return GivenMatrix{matrix.whole(6)}; }
bool is_mass_of_body_1(const ControlRecord& matrix);
/// Two kinds have been given for springs. They mean the same.
inline bool is_spring(const ControlRecord& matrix) {
    const GivenMatrix kind = kind_of(matrix);
    return kind == GivenMatrix::restoring || kind == GivenMatrix::coupling_restoring;
}

/// The characteristic length L is that of the first body, where bodies are given.
real given_length();

/// The wave on members by korvaD1; WMORCON may have it diffracted.
WaveOnMembers wave_on_members();

/// The water that a wave is meant for. Any other number counts as finite.
enum class WaterDepth { by_wave_length = 0, finite = 1, deep = 2 };

/// One list of waves, one of headings, whichever records give them.
struct GivenWave {
    int measure = 0;  ///< 0 length, 1 period, 2 angular frequency, 3 wave number
    real value = 0;
    real amplitude = 0;
    WaterDepth water = WaterDepth::by_wave_length;

    /// Whether the sea bed counts. By its length it does for a wave of more than twice the depth.
    bool has_finite_depth(real length, real depth) const {
        return water == WaterDepth::by_wave_length ? length / 2 > depth : water != WaterDepth::deep;
    }
};
std::vector<GivenWave> given_waves();
struct GivenHeading {
    real angle = 0;    ///< radians
    real weight = 0;   ///< in a short-crested sea; 1 where each heading is a sea of its own
    int spectrum = 0;  ///< see Sea
};
std::vector<GivenHeading> given_headings();

/// Whether the liquid in tanks has panels of its own. Else it moves as if it were frozen.
inline bool tanks_have_panels() { return count(Card::HYDTDENS) > 0 && controls(Card::HYDTDENS)[0].whole(2) == 2; }

/// What a HYDRESLT asks for on panels.
enum class PanelResult { velocities = 21, on_selected = 40 };
inline PanelResult result_of(const ControlRecord& wanted) { return PanelResult{wanted.whole(4)}; }

// Fields that several places read.
namespace water_field {  // korvaA2
inline constexpr int depth = 6, zero_height = 7, match_distance = 8, drag_amplitude = 9, gravity = 10, match_angle = 11;
}
namespace model_field {  // korvaA8
inline constexpr int members = 1, panels = 2, structure = 3, mass = 4;
}
namespace transfer_field {  // korvaA9
inline constexpr int moorings = 1, added_mass = 2, load_cases = 3, natural_periods = 4;
}
namespace step_field {  // korvaD1
inline constexpr int wave = 1, drag = 2, steps = 3, first_phase = 4, phase_step = 5;
}
namespace solver_field {  // HYDPOTT
inline constexpr int method = 1, quadrature = 4, logarithm = 5, panel_size = 6, irregular = 15;
inline constexpr int radiation_of_some_modes = 7, diffraction_of_some_modes = 8;  ///< unless 0
inline constexpr int first_mode = 9;  ///< surge, then sway to yaw: unless 0, the mode is one of these
}  // namespace solver_field
namespace second_field {  // HYD2POTT
inline constexpr int radiation = 4, diffraction = 5, sums = 12, differences = 13;
}
namespace matrix_field {  // W1MATRIX
inline constexpr int moving_body = 3, feeling_body = 4, first_entry = 7;
}
namespace placed_field {  // HYDMODID
inline constexpr int top = 4, symmetry_x = 5, symmetry_y = 6;
}
namespace load_field {  // HYDLIF
inline constexpr int symmetry_x = 2, symmetry_y = 3, accelerations = 4, first_load_case = 5;
}
namespace roll_field {
inline constexpr int has_keel = 4, amplitudes = 5;  // HYDCROLL
inline constexpr int strips = 3, strip_types = 5;   // HYDSROLL
}  // namespace roll_field
/// The field of HYDCRDM with the fraction of the critical damping for a mode, which counts from 0.
inline constexpr int critical_fraction(int mode) { return 5 + 7 * mode; }

/// The phase angles that korvaD1 asks for, in radians; never more than 100.
std::vector<real> ACDDIR();

}  // namespace korva
