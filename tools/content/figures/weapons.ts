/*
 * Draws what a figure holds as SVG text, with one function for each weapon. A function joins its
 * shapes into one string, and SVG paints them in that order, so a later shape covers the joints of
 * earlier ones, and light comes before the thing that shines. Heights grow downwards, so negative
 * numbers lie above the grip. The `Dress` brings colours, the rank and the changing values `glow`,
 * `sway` and `aim`; no state is kept between calls.
 */
import { GOLD, INK, part, stroke, times, tone, turn, WOOD } from './drawing';
import type { Dress } from './equipment';

/** The blue light of a staff while its owner casts a spell. `y` is the height of its middle. */
const glow = (dress: Dress, y: number): string =>
  dress.glow ? `<circle cy="${y}" r="${10 + dress.glow * 9}" fill="#9fe0ff" opacity=".45"/>` : '';

/**
 * The lower end stays at 30, and `top` must be negative to rise above the grip: -44 gives a pole
 * 74 long.
 */
const pole = (top: number, colour = WOOD): string => part(`M-1.4 30 V${top} H1.4 V30Z`, colour);

/** A bent line with an outline, such as the bow of a crossbow. */
const rod = (path: string, colour: string, width: number): string =>
  stroke(path, INK, width + 3) + stroke(path, colour, width);

/** Weapons, with the grip at 0,0 and the point up. */
export const weapons: Record<string, (dress: Dress) => string> = {
  // The guard begins at -6 and the blade ends at -5, so the guard, painted last, hides the foot of
  // the blade.
  sword: (dress) =>
    part('M-3 -5 L-2.6 -33 L0 -39 L2.6 -33 L3 -5Z', dress.metal) +
    stroke('M0 -8 V-32', '#fff', 1.2, 0.7) +
    part('M-7 -6 H7 V-3 H-7Z M-1.5 -3 H1.5 V5 H-1.5Z', dress.trim),
  axe: (dress) =>
    part('M-1.5 16 V-36 H1.5 V16Z', WOOD) +
    part('M1 -36 C12 -42 19 -34 17 -20 C12 -25 7 -25 1 -23Z M-1 -34 L-8 -30 L-1 -26Z', dress.metal) +
    stroke('M15 -34 Q18 -28 16 -23', '#fff', 1.4, 0.8),
  // The prongs are one path painted twice, 4.4 wide in ink and then 2 wide in grey, which leaves
  // an edge of 1.2 on both sides. Both paths must stay equal.
  fork: () =>
    part('M-1.5 26 V-26 H1.5 V26Z', WOOD) +
    stroke('M-6 -42 V-28 Q0 -24 6 -28 V-42 M0 -42 V-26', INK, 4.4) +
    stroke('M-6 -42 V-28 Q0 -24 6 -28 V-42 M0 -42 V-26', '#aab2ba', 2),
  basket: () =>
    stroke('M-10 4 Q0 -14 10 4', INK, 4.4) +
    stroke('M-10 4 Q0 -14 10 4', '#c08a4a', 2) +
    part('M-8 3 A4 4 0 0 1 0 2 A4 4 0 0 1 8 3Z', '#c8483a') +
    part('M-12 3 H12 L9 15 H-9Z', '#c99a56') +
    stroke('M-10 8 H10', '#8a5f30', 1.6),
  club: () =>
    part('M-2 12 L-6 -34 C-6 -44 8 -44 7 -34 L2 12Z', '#7a5635') +
    part('M-6 -30 L-12 -33 L-6 -36Z M7 -30 L13 -33 L7 -36Z M-5 -18 L-10 -21 L-5 -24Z', '#e8ddc2'),
  spear: (dress) =>
    part('M-1.2 30 V-44 H1.2 V30Z', WOOD) +
    part('M-4.5 -44 L0 -60 L4.5 -44 L0 -41Z', dress.metal) +
    (dress.rank > 1 ? part('M-3 -40 H3 L5 -30 L0 -34 L-5 -30Z', dress.team) : ''),
  // From rank 2 on, the lance has a pennant in the team's colour; from rank 3 on, its shaft is
  // pale as well. The pennant hangs at -8 when `sway` and `aim` are 0, and an `aim` of 10 alone
  // makes that -16.
  lance: (dress) =>
    part('M-1.8 26 L-1.2 -58 H1.2 L1.8 26Z', dress.rank > 2 ? '#e9ddc0' : WOOD) +
    part('M-3.5 -56 L0 -70 L3.5 -56Z', dress.metal) +
    (dress.rank > 1
      ? turn(
          dress.sway * 0.5 - dress.aim * 0.8 - 8,
          0,
          -50,
          part('M0 -54 L-20 -52 L-14 -48 L-20 -43 L0 -44Z', dress.team),
        )
      : ''),
  // Rank 0 has no mount below the crystal. Each rank lifts the crystal's tip by 1, to -52 at rank
  // 3, while its foot stays at -34.
  staff: (dress) =>
    part('M-1.5 32 V-32 H1.5 V32Z', dress.rank > 2 ? '#5a3b66' : WOOD) +
    (dress.rank ? part('M-7 -40 C-9 -30 9 -30 7 -40 L4 -34 H-4Z', dress.trim) : '') +
    glow(dress, -41) +
    part(`M0 ${-49 - dress.rank} L6 -41 L0 -34 L-6 -41Z`, '#7cc8f5') +
    tone('M-1 -47 L-4 -41 L0 -41Z', '#fff', 0.8),
  sabre: (dress) =>
    part('M-2.6 -5 C3 -16 3 -31 -9 -42 C8 -37 13 -18 3.4 -5Z', dress.metal) +
    stroke('M2.6 -10 C6 -20 4 -30 -2 -36', '#fff', 1.2, 0.7) +
    part('M-7 -6 H7 V-3 H-7Z M-1.5 -3 H1.5 V5 H-1.5Z', dress.trim),
  halberd: (dress) =>
    pole(-44) +
    part(
      'M1 -50 C9 -54 15 -46 12 -34 C9 -39 5 -40 1 -39Z M-1 -48 L-9 -43 L-1 -39Z M-2.8 -48 L0 -62 L2.8 -48Z',
      dress.metal,
    ) +
    stroke('M10 -47 Q12 -43 11 -39', '#fff', 1.2, 0.8),
  glaive: (dress) =>
    pole(-38, '#8c3a30') +
    part('M-3 -38 C-9 -50 -5 -62 6 -69 C5 -58 9 -47 3 -38Z', dress.metal) +
    stroke('M-2 -42 C-4 -50 -2 -56 2 -61', '#fff', 1.2, 0.8) +
    part('M-4 -39 H4 V-35 H-4Z', dress.trim),
  // The lower edge of the head sags to -38 in the middle, which covers the end of the pole at -40.
  trident: (dress) =>
    pole(-40) + part('M-10 -57 L-6.4 -44 H-2 L0 -62 L2 -44 H6.4 L10 -57 L10.5 -42 Q0 -34 -10.5 -42Z', dress.metal),
  // The string is drawn back to -4, where the bolt starts. Its ends must match those of the bow,
  // at 13 to both sides.
  crossbow: (dress) =>
    part('M-2.4 16 L-2 -26 H2 L2.4 16Z', WOOD) +
    stroke('M-13 -13 L0 -4 L13 -13', '#f4ecd8', 1.3) +
    rod('M-13 -13 Q-8 -22 0 -22 Q8 -22 13 -13', dress.metal, 2.6) +
    stroke('M0 -4 V-30', '#f4ecd8', 1.8),
  gun: () =>
    part('M-1.9 -6 L-1.7 -46 H1.7 L1.9 -6Z', '#59606e') +
    part('M-3 18 C-5 8 -2.6 2 -2.6 -16 H2.6 V4 L4 18Z', '#7a4a2c') +
    stroke('M-2 -14 H2 M-2 -30 H2', GOLD, 2),
  crook: (dress) => glow(dress, -44) + rod('M0 30 V-36 C0 -54 -16 -50 -13 -41 C-11 -36 -6 -38 -7 -42', '#b98345', 2.8),
  // The three circles overlap, so the light is strongest in the middle, with an opacity of about
  // 0.41. Unlike `glow`, they also show when `dress.glow` is 0.
  lantern: (dress) =>
    pole(-40) +
    rod('M0 -40 Q5 -46 10 -41', '#6d4a2c', 1.8) +
    [17, 13, 9]
      .map((radius) => `<circle cx="10" cy="-31" r="${radius + dress.glow * 7}" fill="#ffd76a" opacity=".16"/>`)
      .join('') +
    part('M5 -38 H15 L17 -31 L15 -24 H5 L3 -31Z', '#f08a3c') +
    stroke('M8 -37 L7 -31 L8 -25 M12 -37 L13 -31 L12 -25', INK, 1, 0.6) +
    part('M6 -41 H14 V-38 H6Z M6 -24 H14 V-21 H6Z', GOLD),
  brush: (dress) =>
    glow(dress, -46) +
    pole(-38, '#b98a4e') +
    part('M-4.4 -38 C-8 -48 -2 -52 0 -61 C2 -52 8 -48 4.4 -38Z', '#3c3a48') +
    part('M-4.6 -39 H4.6 V-34 H-4.6Z', '#c8402f'),
  balance: (dress) =>
    glow(dress, -44) +
    pole(-46) +
    rod('M-12 -46 H12', GOLD, 2) +
    stroke('M-12 -46 L-16 -34 M-12 -46 L-8 -34 M12 -46 L8 -34 M12 -46 L16 -34', INK, 1.2) +
    part('M-17 -34 H-7 Q-12 -26 -17 -34Z M7 -34 H17 Q12 -26 7 -34Z M0 -53 L4 -46 L0 -40 L-4 -46Z', GOLD),
  key: (dress) => glow(dress, -46) + part('M-1.7 30 V-56 H1.7 V-53 H11 V-47 H7 V-44 H11 V-38 H1.7 V30Z', GOLD),
  // The leaves stand 16 degrees apart, from -48 to 48, and alternate in colour. The light is
  // inside the outer turn, so it leans with them.
  fan: (dress) =>
    // Leans ahead, so that it does not hide the face.
    turn(
      34,
      0,
      0,
      glow(dress, -20) +
        times(7, (i) =>
          turn(
            -48 + i * 16,
            0,
            -3,
            part('M0 -3 C-4.4 -12 -4 -21 0 -27 C4 -21 4.4 -12 0 -3Z', i % 2 ? '#f3ead6' : dress.trim),
          ),
        ) +
        part('M-1.6 -6 H1.6 V8 H-1.6Z', WOOD),
    ),
  // The ring has its middle at -45 and a radius of 9, so its lowest point meets the top of the
  // pole at -36.
  star: (dress) =>
    glow(dress, -44) +
    pole(-36, '#6f4a2c') +
    `<circle cy="-45" r="9" fill="none" stroke="${INK}" stroke-width="6"/><circle cy="-45" r="9" fill="none" stroke="${GOLD}" stroke-width="2.8"/>` +
    part('M0 -52 L2 -47 L7 -45 L2 -43 L0 -38 L-2 -43 L-7 -45 L-2 -47Z', '#ffe58a'),
};
