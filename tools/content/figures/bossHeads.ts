/*
 * Turns the equipment of a boss into the SVG text of its head, one drawing function for each
 * helmet name. Each function takes its colours from the `Dress` it gets and keeps no state, so the
 * same dress gives the same head as long as the outline width is unchanged. The text is painted in
 * the order in which it is joined: what comes later covers what came before, and the order of the
 * pieces is therefore part of the drawing. Hair at the back, ears and horns come early, then the
 * face, and whatever lies over the face last. Only the hat and the feathers react to `sway`.
 */
import { INK, move, part, shade, stroke, times, tone, turn } from './drawing';
import type { Dress } from './equipment';

/**
 * Colour of the tusks of `ogre` and the teeth of `witch`. Both are painted after the dark mouth,
 * because the mouth would cover them otherwise.
 */
const BONE = '#f3ead0';
/**
 * A little darker than `BONE`. Besides the horns of `ogre`, it colours the stitches around the
 * patch on the hat of `witch`. The helmet `horn` in equipment.ts repeats this value as a literal,
 * so a change here does not reach it.
 */
const HORN = '#eadfc4';

/** An eye that glows in the dark: `light` around it, and a narrow pupil. */
const glowingEye = (x: number, y: number, width: number, light: string): string =>
  `<ellipse cx="${x}" cy="${y}" rx="${width + 2.6}" ry="${width * 0.6 + 2.4}" fill="${light}" opacity=".35"/>` +
  `<ellipse cx="${x}" cy="${y}" rx="${width}" ry="${width * 0.72}" fill="${light}" stroke="${INK}" stroke-width="1.4"/>` +
  `<ellipse cx="${x + 0.5}" cy="${y}" rx=".8" ry="${width * 0.6}" fill="${INK}"/>` +
  `<circle cx="${x - width * 0.45}" cy="${y - width * 0.25}" r=".6" fill="#fff"/>`;

/**
 * Heads of bosses by helmet, with the middle at 0,0. Bosses are the largest figures of the game, so their faces have
 * more details than `plainFace`.
 */
export const bossHeads: Record<string, (dress: Dress) => string> = {
  // Ear and horns come before the skull, which hides their roots. The brow must follow the eyes,
  // since its lower edge cuts them off and makes the frown: the left eye reaches up to y = 0.6 - 3
  // * 0.72 = -1.56, while the brow covers it down to about -0.3 at that place. The right eye is
  // narrower, 2.4 instead of 3, as the head is turned to the right. Nothing here depends on
  // `sway`, so the head is rigid.
  ogre: ({ skin }) =>
    part('M-9 -3 C-16 -8 -22 -8 -28 -13 C-28 -2 -21 7 -9 8Z', shade(skin, 0.86)) +
    tone('M-12 -1 C-17 -3 -21 -5 -24 -8 C-23 -2 -18 3 -12 4Z', '#5c3a34', 0.5) +
    part(
      'M-12 -10 C-25 -16 -25 -28 -17 -35 C-18 -26 -11 -22 -4 -19Z M6 -19 C14 -20 19 -26 17 -36 C26 -28 24 -15 12 -10Z',
      HORN,
    ) +
    stroke('M-20 -20 L-15 -22 M-17 -15 L-11 -18 M20 -20 L16 -22 M17 -15 L12 -17', '#a58f68', 1.6) +
    part('M-15 -4 C-17 -22 14 -23 16 -6 L17 2 C23 5 23 15 17 19 C9 24 -6 23 -12 16 C-16 11 -15 3 -15 -4Z', skin) +
    tone('M-10 15 C-2 20 10 18 20 9 C22 15 17 20 11 21 C3 23 -6 21 -10 15Z', '#000', 0.18) +
    tone('M-11 -8 C-10 -15 -4 -17 1 -17 C-4 -14 -7 -11 -8 -6Z', '#fff', 0.3) +
    glowingEye(4.6, 0.6, 3, '#ffd23e') +
    glowingEye(14, 0.4, 2.4, '#ffd23e') +
    part('M-3 -6 C2 -8 7 -5 9.6 -1.6 C12 -5 16 -7 19 -4 L18 -1 L10 1.4 L-1 -2Z', shade(skin, 0.8)) +
    part('M7 4 C4 8 7 10 10 9.4 C13 11 17 9 15.6 5.4 C14 2 9 1 7 4Z', shade(skin, 0.92)) +
    part('M-2 13 Q9 9.6 20 11.4 Q19 16 10 17 Q1 18 -2 13Z', '#4a2420') +
    part('M1 16.4 L2.6 5.4 L7.4 16Z M14.4 15.4 L18.4 5 L19.4 13Z', BONE) +
    stroke('M-7 2 L-2 11 M-8.6 7.4 L-3.4 5.4', '#5f6d42', 1.6),
  // The hat comes last, so that it covers the top of the skull and the roots of the hair. Crown,
  // patch and brim swing together by half of `sway` around 0,-10: a sway of 10 turns them by 5.
  // The band and the buckle stand outside that turn and keep still. A new piece of the face
  // belongs inside the outer `move`, or it would sit 5 units ahead of the rest.
  witch: (dress) => {
    const { skin, hair, team, trim } = dress;
    // Crown and brim share this colour with the small square on the buckle. The square is painted
    // over the buckle and looks like a hole only as long as it matches the hat.
    const cloth = shade(team, 0.7);
    // Further back than other heads: the staff would hide the eyes.
    return move(
      -5,
      0,
      part('M-12 -6 C-19 2 -18 14 -23 23 L-16 20 L-15 26 L-10 19 L-6 22 L-4 -4Z', hair) +
        stroke('M-14 0 Q-15 10 -17 17 M-9 0 Q-9 10 -11 17', shade(hair, 0.7), 1.4) +
        part(
          'M-12 -6 C-13 -18 13 -18 14 -5 L14.4 -1 C21 -1 31 4 31.6 14 C27 9.6 20 8 14.6 8.6 L13 12 C14 16 12 20 9 21 C5 20 3 17 0 14.6 C-8 13 -12 6 -12 -6Z',
          skin,
        ) +
        tone('M-3 13 Q6 12 14.6 8.6 L13 12 C14 16 12 20 9 21 C5 20 3 17 -3 13Z', '#000', 0.16) +
        tone('M-2 5 Q2 9 0 13 Q-6 11 -8 5Z', '#6f4a5c', 0.25) +
        stroke('M21 3.6 Q25 5.4 27.4 8.4', shade(skin, 1.18), 1.6) +
        `<circle cx="25" cy="3.4" r="1.8" fill="${shade(skin, 0.78)}" stroke="${INK}" stroke-width="1"/>` +
        `<circle cx="5" cy="16.6" r="1.4" fill="${shade(skin, 0.78)}" stroke="${INK}" stroke-width="1"/>` +
        glowingEye(4.4, 0.4, 3.6, '#ffce3a') +
        glowingEye(12.8, 0.2, 2.3, '#ffce3a') +
        stroke('M-1.6 -5.2 L7.6 -2.4 M10.6 -2.4 L15 -5', INK, 2.6) +
        part('M1 9.4 Q8 12.6 14 9.4 Q11 15.4 6 14.6 Q2.4 13.6 1 9.4Z', '#4a1f2c') +
        part('M3.4 10.4 L5 13.6 L6.8 11.2Z M10 11.2 L11 13.4 L12.4 10.2Z', BONE) +
        part('M-9 -6 C-12 2 -10 10 -14 17 L-8 14 L-7 18 C-4 10 -4 2 -3 -6Z', shade(hair, 1.06)) +
        move(
          0,
          -4,
          turn(
            -dress.sway * 0.5,
            0,
            -10,
            part(
              'M-13 -8 C-9 -20 -8 -28 -16 -33 C-20 -36 -27 -34 -31 -29 C-31 -39 -18 -45 -8 -40 C4 -34 11 -22 14 -9Z',
              cloth,
            ) +
              tone('M1 -34 C8 -27 12 -18 14 -9 L5 -10 C6 -19 6 -27 1 -34Z', '#000', 0.22) +
              stroke('M-10 -26 Q-6 -24 -2 -26', INK, 1.5, 0.6) +
              part('M-4 -29 L4 -26.6 L2.4 -19 L-5 -21.4Z', shade(trim, 0.62)) +
              stroke(
                'M-3 -30.6 L-3.6 -27 M2.6 -28.6 L1.8 -25.2 M1.8 -21.4 L1 -17.8 M-3.6 -23.2 L-4.2 -19.8',
                HORN,
                1.1,
              ) +
              part('M-27 -8 C-14 -17 14 -17 29 -8 C16 -2 -14 -1 -27 -8Z', cloth) +
              tone('M-22 -7 Q2 0 25 -7 Q4 -2 -22 -7Z', '#000', 0.3),
          ) +
            stroke('M-12.6 -13 Q0 -17 13.4 -13', trim, 3.6) +
            part('M2 -18 H9 V-12 H2Z', shade(trim, 1.2)) +
            part('M4.4 -16 H6.8 V-14 H4.4Z', cloth),
        ),
    );
  },
  // The key is the name of a helmet, not of a kind: `colossus` wears this one. No skin is drawn,
  // as metal closes the whole head. Each opening is built up from dark to bright: first the hole,
  // then the glow, and for the mouth the bars on top, so that the fire seems to burn behind them.
  // The five rivets stand at x = -12, -5.4, 1.2, 7.8 and 14.4, and take their heights from a list
  // that follows the curve of the band. More rivets need more heights in that list.
  iron: ({ metal, trim }) =>
    part('M-15 -8 L-22 -27 L-10 -19 L0 -31 L10 -19 L22 -27 L17 -8 L17 8 L10 18 H-6 L-15 10Z', metal) +
    tone('M9 -18 L22 -27 L17 -8 L17 8 L10 18 H4 L9 4Z', '#1c1838', 0.28) +
    tone('M-11 -9 C-11 -14 -6 -18 -1 -19 C-6 -14 -8 -11 -8 -6Z', '#fff', 0.55) +
    part('M-16 -11 Q1 -16 18 -11 V-6 Q1 -10 -16 -6Z', trim) +
    times(5, (i) => `<circle cx="${-12 + i * 6.6}" cy="${[-9.6, -11, -11.4, -11, -9.4][i]}" r="1.2" fill="${INK}"/>`) +
    part('M-3 -3.6 L8 -1 L19 -3.6 L18 4 L10 3.4 L8 5 L6 3.4 L-2 4Z', '#25141a') +
    `<ellipse cx="3.4" cy="1" rx="5.4" ry="3.6" fill="#ff6a1e" opacity=".45"/><ellipse cx="13.4" cy="1" rx="4.6" ry="3.4" fill="#ff6a1e" opacity=".45"/>` +
    `<path d="M-.4 -1 L6.4 1.2 L5 2.8 L.6 2.6Z M17.4 -1 L10.8 1.2 L12 2.8 L16.6 2.6Z" fill="#ffd86a" stroke="#ff7a22" stroke-width="1.2" stroke-linejoin="round"/>` +
    part('M0 8.4 L16 8.4 L12 15.4 H3Z', '#25141a') +
    tone('M2 9.6 H14.6 L11.4 14.4 H3.8Z', '#ff7a22', 0.8) +
    stroke('M4 8.4 L5 15 M8 8.4 V15 M12 8.4 L11 15', shade(metal, 0.7), 2) +
    stroke('M-11 0 L-6 7 M-9.4 -1 L-6.4 3', INK, 1.3, 0.6),
  // The feathers at the back turn by 0.4 of `sway` around -8,-14, a point that the helmet covers
  // afterwards, so their roots stay hidden while they swing. The golden beak repeats the curve
  // from 16,-12 to 36,1 of the helmet below it. If one of the two paths changes, the other must
  // follow, or the team colour shows along the edge. The shadow over the eyes has to come before
  // them, since it would dim their glow.
  raven: (dress) => {
    const { skin, hair, team } = dress;
    return (
      part('M-13 -4 C-19 4 -17 14 -21 20 L-14 18 L-12 23 L-7 17 L-3 -2Z', hair) +
      part(
        'M-12 -5 C-13 -18 13 -18 14 -4 L14.4 0 L18.6 5 C18 7 16 7.4 14 7 L13 11 L8 17 C3 17 -3 14 -6 11 C-10 7 -12 2 -12 -5Z',
        skin,
      ) +
      tone('M-6 11 C-1 10 3 8 5 4 L8 9 L13 11 L8 17 C3 17 -3 14 -6 11Z', '#3b2a58', 0.3) +
      part('M3.6 11.6 Q9 10 13 11 L9.4 21 Q5 17 3.6 11.6Z', hair) +
      tone('M-2 -4 H16 L15.4 4 L12 3 L9 1 L6 7 L3 3.4 L-2 2Z', '#2a2036', 0.75) +
      glowingEye(4, -0.4, 3.2, '#b99bff') +
      glowingEye(12.2, -0.4, 2.2, '#b99bff') +
      stroke('M-0.8 -4.4 L7.6 -2 M10.4 -2.2 L15 -4.4', INK, 2.4) +
      stroke('M5.4 9.8 Q9.6 11 13 8.6', INK, 1.6) +
      part('M-9 -5 C-12 3 -10 9 -13 15 L-8 13 L-6 17 C-3 9 -5 2 -4 -5Z', hair) +
      turn(
        -dress.sway * 0.4,
        -8,
        -14,
        part(
          'M-2 -16 C-8 -34 -24 -41 -38 -36 L-30 -31 L-40 -27 L-30 -24 L-38 -17 L-27 -17 L-31 -9 L-12 -9Z',
          shade(team, 0.8),
        ) +
          stroke('M-8 -16 Q-18 -28 -30 -33 M-10 -14 Q-20 -21 -32 -25 M-12 -11 Q-20 -15 -29 -16', shade(team, 1.6), 1.4),
      ) +
      part(
        'M-15 -3 C-19 -26 12 -28 16 -12 C24 -11 32 -7 36 1 C28 -2 20 -3 12 -4 C4 -8 -6 -7 -15 -3Z',
        shade(team, 1.15),
      ) +
      part('M16 -12 C24 -11 32 -7 36 1 C28 -2 20 -3 14 -4 C17 -6 18 -9 16 -12Z', '#d8a13c') +
      stroke('M17 -7.4 Q26 -6 33 -1', INK, 1.2, 0.7) +
      tone('M-11 -9 C-11 -16 -4 -20 2 -20 C-4 -16 -7 -13 -8 -7Z', '#b6bcf0', 0.35) +
      stroke('M-8 -8 q3 -3 5 0 M-2 -11 q3 -3 5 0 M-5 -15 q3 -3 5 0', shade(team, 0.6), 1.4) +
      `<circle cx="9.4" cy="-13" r="3" fill="#ffd84a" stroke="${INK}" stroke-width="1.6"/><circle cx="10" cy="-13" r="1.2" fill="${INK}"/>`
    );
  },
};
