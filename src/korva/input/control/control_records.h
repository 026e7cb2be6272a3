// The records of the analysis input, in memory. A word is read by its number.
//
//     const ControlRecord& water = control(Card::korvaA2);
//     const real depth = water(8), gravity = water(12);
//     for (const ControlRecord& section : controls(Card::korvaA6)) ...
//
// Words count from 1. A record kept in sequence has its length and its number in front, so the first value of its card
// is word 3. A record with keys is the card itself: word 1 tells its length, the keys follow. Past the end, and in a
// record that isn't there, every word is 0.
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
    std::vector<real> words;
    std::vector<std::string> lines;

    bool given() const { return !words.empty(); }
    int length() const { return int(words.size()); }
    real operator()(int n) const { return n >= 1 && n <= length() ? words[n - 1] : 0; }
    /// Word n as the nearest whole number.
    int whole(int n) const;
    /// Whether word n switches something on: 1, whatever stands behind its point.
    bool is_on(int n) const { return int(std::clamp((*this)(n), -2.0f, 2.0f)) == 1; }
    /// `count` words from word `first` on, as the run data store takes them.
    std::vector<real> from(int first, int count) const;
    Vec3 vector(int first) const { return {{(*this)(first), (*this)(first + 1), (*this)(first + 2)}}; }
};

/// A record by its keys or, of those in sequence, by its number. An empty one when there is none.
const ControlRecord& control(Card card, int first = 1, int second = 0);
/// All records of a type, in the order of the input.
std::span<const ControlRecord> controls(Card card);
inline int count(Card card) { return int(controls(card).size()); }

/// Replaces a word of the first record of a type; later steps read the new value. A missing record is added.
void rewrite(Card card, int word, real value);

/// Prepares the store: no records.
void ACDTAB();
/// Adds a record. False: one with its keys is there already, and stays.
bool store(Card card, ControlRecord record);

/// Where the panels of the hull come from: the second key under which HYDMODID gives the panel model.
enum class PanelInput { elements = 1, panel_file = 11, with_extra_panels = 21 };
PanelInput panel_input();

/// The matrix by which HYDSTRID or HYDMODID places a body or a model, column by column from word 8 on. Left out it is
/// the unit matrix, and its last element is 1 whether or not the record goes as far.
Mat4 placement_in(const ControlRecord& record);

/// Word 6 of W1MATRIX: what the matrix is. Other kinds, that of lines among them, stand on result files alone.
enum class GivenMatrix { mass = 11, lines = 32, restoring = 33, coupling_restoring = 34, coupling_damping = 35 };
/// Two kinds have been given for springs. They mean the same.
inline bool is_spring(const ControlRecord& matrix) {
    const GivenMatrix kind{matrix.whole(6)};
    return kind == GivenMatrix::restoring || kind == GivenMatrix::coupling_restoring;
}

/// The wave on members by korvaD1; WMORCON may have it diffracted.
WaveOnMembers wave_on_members();

/// One list of waves, one of headings, whichever records give them.
struct GivenWave {
    int measure = 0;  ///< 0 length, 1 period, 2 angular frequency, 3 wave number
    real value = 0;
    real amplitude = 0;
    int depth = 0;  ///< 0 by the wave length, 1 finite depth, 2 deep water
};
std::vector<GivenWave> given_waves();
/// The records of the headings: word 3 is the angle in radians, word 4 the weight in a short-crested sea.
std::span<const ControlRecord> given_headings();

/// The phase angles that korvaD1 asks for, in radians; never more than 100.
std::vector<real> ACDDIR();

}  // namespace korva
