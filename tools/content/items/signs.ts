/*
 * Builds small SVG emblems and the coin, cube and seal that icons share, all as strings. The
 * emblems are bare outlines around 0,0, so `sign` can scale them first and then move them to their
 * place. Coins and seals pass radius / 24 as that scale: at radius 24 an emblem keeps its own
 * size, and its farthest points, 17 from the middle, stay just inside the coin's ring at 17.28.
 */
import { at, box, dim, disc, line, lit, poly, solid, star, tint } from './shapes';

// Small flat emblems around 0,0
export const SIGNS: Record<string, string> = {
  star: star(0, 1, 13),
  sun: star(0, 0, 14, 8, 0.58),
  flake: star(0, 0, 14, 6, 0.32),
  crown: 'M-11 9L-13-7L-5 1L0-11L5 1L13-7L11 9Z',
  leaf: 'M-10 11C-15-6-2-13 12-12C13 3 5 13-6 8L-8 12Z',
  flower: [0, 72, 144, 216, 288].map((a) => disc(7 * Math.sin(a / 57.3), -7 * Math.cos(a / 57.3), 5.4)).join(''),
  moon: 'M5-12A13 13 0 1 0 12 8A11 11 0 0 1 5-12Z',
  shield: 'M-11-11H11V1C11 8 5 12 0 14C-5 12-11 8-11 1Z',
  spear: 'M0-17L7-4L2-2V15H-2V-2L-7-4Z',
  bow: 'M-6-16C15-10 15 10-6 16V11C6 6 6-6-6-11ZM-15-1.8H9V-6L17 0L9 6V1.8H-15Z',
  eye: 'M-15 0Q0-15 15 0Q0 15-15 0ZM-5 0A5 5 0 0 0 5 0A5 5 0 0 0-5 0Z',
  hoof: 'M-8 12C-18-6-8-14 0-14S18-6 8 12L3 11C9-2 6-8 0-8S-9-2-3 11Z',
  sword: 'M-2.5-13L0-17L2.5-13V4H8V8H2.5V15H-2.5V8H-8V4H-2.5Z',
  bolt: 'M3-17L-10 3H-2L-5 17L10-5H1L8-17Z',
  hole: box(-6, -6, 12, 12, 1),
  cross: 'M-4-13H4V-4H13V4H4V13H-4V4H-13V-4H-4Z',
};
/**
 * `name` must be a key of SIGNS. The type accepts any string, and an unknown one would end up as
 * the text "undefined" in the path.
 */
export const sign = (name: string, x: number, y: number, scale: number, colour: string) =>
  at(x, y, scale, tint(SIGNS[name], colour));
/**
 * Each entry is also a key of SIGNS, so renaming an emblem there means renaming it here.
 */
export const ARMS = ['shield', 'spear', 'bow', 'eye', 'hoof'];

// Parts that several icons use
export const coin = (x: number, y: number, radius: number, colour: string, emblem = 'crown') =>
  solid(disc(x, y, radius), colour) +
  line(disc(x, y, radius * 0.72), 2, dim(colour)) +
  sign(emblem, x, y, radius / 24, dim(colour, 0.6));
/**
 * `x` and `y` are the corner where the three visible faces meet, and `size` is half the width: 48,
 * 48, 20 fills 28 to 68 both ways. The light is in the fixed shades of the faces, so `turn` cannot
 * correct it. The lines come last, because the fills would cover them.
 */
export const cube = (x: number, y: number, size: number, colour: string) =>
  tint(
    poly([
      [x, y],
      [x + size, y - size / 2],
      [x + size, y + size / 2],
      [x, y + size],
    ]),
    dim(colour),
  ) +
  tint(
    poly([
      [x, y],
      [x - size, y - size / 2],
      [x - size, y + size / 2],
      [x, y + size],
    ]),
    colour,
  ) +
  tint(
    poly([
      [x, y],
      [x + size, y - size / 2],
      [x, y - size],
      [x - size, y - size / 2],
    ]),
    lit(colour, 0.55),
  ) +
  line(
    poly([
      [x, y - size],
      [x + size, y - size / 2],
      [x + size, y + size / 2],
      [x, y + size],
      [x - size, y + size / 2],
      [x - size, y - size / 2],
    ]),
    4,
  ) +
  line(`M${x - size} ${y - size / 2}L${x} ${y}L${x + size} ${y - size / 2}M${x} ${y}V${y + size}`, 2.5);
/**
 * With 9 points and an inner radius of 0.86, the star becomes a disc with a jagged edge: at radius
 * 24 its notches are still 20.64 from the middle, which leaves room for the emblem.
 */
export const seal = (x: number, y: number, radius: number, colour: string, emblem = 'star') =>
  solid(star(x, y, radius, 9, 0.86), colour, 4, 3.5) + sign(emblem, x, y, radius / 24, lit(colour, 0.6));
