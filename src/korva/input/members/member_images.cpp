// Parts on the sides of the hull that the panel model leaves out: they are found as mirror images of tied parts.
#include <algorithm>
#include <array>
#include <cmath>

#include "frame/messages.h"
#include "korva/input/members/coupling_input.h"
#include "korva/store/options.h"

namespace korva {

namespace {

// Added in double, which keeps the rounding of the sum small beside the tolerance it is compared
// with.
double sum(const Vec3& p) { return double(p[0]) + p[1] + p[2]; }

// The signs turn the centre of a tied part into that of its image, and `flag` is the word that
// tie() sets in the part found there.
struct Image {
    int flag;  ///< its word
    int x, y;  ///< signs of its coordinates
    const char* name;
};
// The reflection in the xz-plane turns y and keeps x, and the other way round for the yz-plane.
// The first of the four words, part::images itself, marks the tied part.
constexpr Image images[] = {{part::images + 3, 1, -1, "XZ-PLANE REFLECTION"},
                            {part::images + 1, -1, 1, "YZ-PLANE REFLECTION"},
                            {part::images + 2, -1, -1, "Z-AXIS REFLECTION (X,Y<0)"}};

// Each coordinate that changes sign needs its own symmetry, so the image about the z axis asks for
// both.
bool is_wanted(const Image& image) {
    return (image.x > 0 || LOGCOM(Option::symmetric_x)) && (image.y > 0 || LOGCOM(Option::symmetric_y));
}

Status tie(const MemberPart& place, int coupling, int flag) {
    std::array<real, part::words> words;
    const Keys keys{place.member, place.part};
    if (Status s = PGHYD(Get::record, Record::member_parts, keys, words); !s.done()) return s;
    // One of the flags' words of a free tube tells its field point.
    if (words[part::coupling] == 0) std::fill_n(words.begin() + part::images, 4, 0.0f);
    // Also tells a later call that the flag words are in use. A part that lies on a symmetry plane
    // is its own image and is tied again, and its earlier flags must then survive.
    words[part::coupling] = real(coupling);
    words[flag] = 1;
    return PGHYD(Put::rewrite, Record::member_parts, keys, words);
}

}  // namespace

// at() searches by bisection, which works only while the places stay sorted by this sum.
MemberPlaces::MemberPlaces(std::vector<MemberPart> places) : places_(std::move(places)) {
    std::ranges::stable_sort(places_, {}, [](const MemberPart& place) { return sum(place.centre); });
}

// If each coordinate is off by less than the tolerance, the sum is off by less than three times
// that, so bisection on the sum misses no candidate. Different points can share a sum, as (3, 1,
// 0) and (0, 4, 0) do, hence the test by coordinates.
std::vector<MemberPart> MemberPlaces::at(MemberType type, const Vec3& p, real tolerance) const {
    const auto by_sum = [](const MemberPart& place) { return sum(place.centre); };
    const auto first = std::ranges::lower_bound(places_, sum(p) - 3.0 * tolerance, {}, by_sum);
    const auto last = std::ranges::upper_bound(places_, sum(p) + 3.0 * tolerance, {}, by_sum);
    std::vector<MemberPart> found;
    std::copy_if(first, last, std::back_inserter(found), [&](const MemberPart& place) {
        const Vec3 d = place.centre - p;
        return place.type == type && std::max({std::abs(d[0]), std::abs(d[1]), std::abs(d[2])}) < tolerance;
    });
    // Makes the first one found the lowest member and part, whatever their order by sum.
    std::ranges::sort(found, {}, [](const MemberPart& place) { return std::pair(place.member, place.part); });
    return found;
}

// Marks the tied part itself, then looks for one part of the same type at each image of its
// centre. Missing or doubled images go to the error list, while the status fails only when a
// record can't be read or written.
Status DUAMOR(int coupling, const MemberPart& tied, const MemberPlaces& places, ErrorList& errors) {
    if (Status s = tie(tied, coupling, part::images); !s.done()) return frame::called_from("DUAMOR", s);
    for (const Image& image : images) {
        if (!is_wanted(image)) continue;
        const Vec3 at{{real(image.x) * tied.centre[0], real(image.y) * tied.centre[1], tied.centre[2]}};
        const std::vector<MemberPart> found = places.at(tied.type, at, REACOM(Real::tolerance));
        // With several parts at the place the first is still tied, and the error below counts the
        // others.
        if (!found.empty())
            if (Status s = tie(found[0], coupling, image.flag); !s.done()) return frame::called_from("DUAMOR", s);
        if (found.size() == 1) continue;
        const std::string which = "          THE " + std::string(image.name) + " OF CG OF SUBELEMENT NO." +
                                  number(tied.part, 3) + " OF MORISON ELEMENT NUMBER" + number(tied.number, 6);
        constexpr std::string_view heading = "*** ERROR WHEN GENERATING THE DUAL MODEL.";
        if (found.empty())
            errors.summary({heading, which + " IS NOT FOUND."});
        else
            errors.summary({heading, which + " COINCIDES WITH ", "          MORE THAN ONE SUBELEMENT."},
                           int(found.size()) - 1);
    }
    return {};
}

}  // namespace korva
