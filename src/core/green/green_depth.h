// The water depth as the wave Green function sees it at one frequency.
#pragma once

namespace core {

/// The water is infinitely deep until HGRN98 sets a depth.
struct GreenDepth {
    float V = -1;     ///< K times the depth; 0 or less: infinite
    float ratio = 1;  ///< k0 / K: wave number at this depth over that of deep water
    /// The same as two numbers, the first of 12 bits: a distance may be thousands of waves long, and its phase takes
    /// more digits than one number has.
    float ratio_high = 1, ratio_low = 0;

    // The rest holds for finite depth only. Lengths are times K, as everywhere in the Green function.

    float wave = 1;      ///< strength of the wave that travels: 1 in deep water
    float near = 0;      ///< up to this distance the tables or harmonics hold, beyond it the modes
    float bands = 0;     ///< bands of the tables for each unit of distance
    bool images = true;  ///< the next images in surface and sea bed are added one by one; false: the tables hold them

    /// Modes that die out: K0(mu X) cos mu(V - Y1) cos mu(V - Y2).
    struct Mode {
        double mu = 1;
        float strength = 0;
    };
    Mode evanescent[7];

    /// What the real part has beyond that of deep water and the images of the source, times V. One table depends on the
    /// difference of the depths, the other on their sum; each has eight bands of distance.
    alignas(32) float difference[37][8] = {};
    alignas(32) float sum[39][8] = {};

    /// In shallow water the same as factors of rho^n P_n, with lengths over the depth: the vertical slopes are far
    /// smaller than their terms and take more digits than the tables have.
    bool shallow = false;
    double difference_harmonics[41] = {}, sum_harmonics[41] = {};
};

}  // namespace core
