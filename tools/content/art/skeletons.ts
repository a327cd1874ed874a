/*
 * Turns jointed models into a pair of files each: one picture that holds the pieces, and a JSON
 * file with the bones and animations that move them. A model comes either from the fixed table
 * `MODELS` or, when a role is given, from `unitModel`, which picks a beast or a person by the
 * folder in the name. `paintPieces` then draws the pieces onto one sheet and notes where each
 * ended up, and `buildSkeleton` writes both results under the same name. Bones, tracks and piece
 * sizes are in model units, while places in the picture are in pixels, `SCALE` to a unit.
 */
import type { SkeletonAnimation, SkeletonFile } from '../../../src/engine/SkeletonFormat';
import type { Canvas } from '@napi-rs/canvas';
import { basename } from 'node:path';
import { writeWhole } from '../files';
import { emblem } from '../emblems';
import { translate } from '../../../server/core/translation';
import type { Role } from '../figures/cast';
import { figure } from '../figures/figure';
import { FACES, familyFor, textWidth } from '../fonts';
import { drawItem } from '../items/icons';
import { giveVolume, scaled } from '../relief/relief';
import { encodeWebp, FrameSheet } from './FrameSheet';
import { heroModel } from './heroModel';
import { glow, type Model, track } from './Model';

/**
 * Pixels per model unit. The sheet, the relief, the pivots and the written file all use it, so
 * they change together.
 */
const SCALE = 2;
/** The text on the ribbon that unrolls after a victory, in the language of the build. */
export const victory = (): string => translate('Victory');
/**
 * `size` is the largest font size and `room` the greatest width of the word. A word that is 344
 * wide at size 28 is drawn at 28 * 172 / 344 = 14.
 */
const RIBBON = { size: 28, room: 172 };

/**
 * Sixteen wedges, 22.5 degrees apart, fill the circle around the middle of a square of 320. Their
 * fill `r` is defined by `rayColors`, so the two strings must stand in the same drawing.
 */
const RAYS =
  '<g transform="translate(160 160)">' +
  Array.from(
    { length: 16 },
    (_, i) => `<path d="M0 0 L150 -13 V13Z" transform="rotate(${i * 22.5})" fill="url(#r)"/>`,
  ).join('') +
  '</g>';
/**
 * The gradient is in user space, so its centre 0,0 is the hub where the rays meet, and each ray
 * fades out towards its tip at 150. Relative to the box of each path, the light would not start at
 * the hub.
 */
const rayColors = (color: string) =>
  `<defs><radialGradient id="r" gradientUnits="userSpaceOnUse" cx="0" cy="0" r="150"><stop offset="0" stop-color="${color}" stop-opacity=".7"/><stop offset="1" stop-color="${color}" stop-opacity="0"/></radialGradient></defs>`;
/** The font size at which a word fits on the ribbon. */
const sizeOf = (word: string) => RIBBON.size * Math.min(1, RIBBON.room / textWidth(word, RIBBON.size, FACES.title));
const ribbon = (word: string) =>
  '<defs><linearGradient id="b" x2="0" y2="1"><stop offset="0" stop-color="#c4523f"/><stop offset="1" stop-color="#84291c"/></linearGradient></defs>' +
  '<g stroke="#2a2023" stroke-width="2.5" stroke-linejoin="round"><path d="M14 104H56V142H14L28 123ZM246 104H204V142H246L232 123Z" fill="#6d2115"/>' +
  '<path d="M34 92H226V134H34Z" fill="url(#b)"/></g><path d="M40 97H220M40 129H220" stroke="#f0cc84" stroke-width="1.5"/>' +
  `<text x="130" y="123" ${familyFor('title', word)} font-size="${sizeOf(word)}" letter-spacing="2" text-anchor="middle" fill="#ffe9b8">${word}</text>`;

/**
 * Animation at the end of a battle: an emblem drops in front of turning rays. With `word`, a ribbon unrolls below it.
 */
const battleEnd = (name: string, icon: string, tone: string, color: string, word = ''): Model => ({
  pieces: {
    rays: { size: 320, body: rayColors(color) + RAYS },
    sign: { size: 190, body: `<g transform="scale(${190 / 512})">${emblem(icon, tone)}</g>` },
    ribbon: { size: 260, body: word && ribbon(word) },
  },
  bones: [
    { name: 'rays', piece: 'rays' },
    { name: 'sign', piece: 'sign' },
    { name: 'ribbon', piece: 'ribbon', y: 90 },
  ],
  animations: [
    {
      name,
      duration: 1500,
      tracks: [
        track('sign', 'scaleX', [0, 2.4, 'quadIn'], [260, 0.92], [380, 1.04], [500, 1]),
        track('sign', 'scaleY', [0, 2.4, 'quadIn'], [260, 0.92], [380, 1.04], [500, 1]),
        track('sign', 'alpha', [0, 0], [200, 1]),
        track('ribbon', 'alpha', [0, 0], [380, 0], [460, 1]),
        track('ribbon', 'scaleX', [380, 0.2, 'cubicOut'], [680, 1]),
        track('rays', 'alpha', [0, 0], [260, 0], [500, 1]),
        track('rays', 'rotation', [0, 0], [1500, 40]),
        track('rays', 'scaleX', [260, 0.4, 'cubicOut'], [700, 1.25]),
        track('rays', 'scaleY', [260, 0.4, 'cubicOut'], [700, 1.25]),
      ],
      labels: [{ name: 'shake', time: 260 }],
    },
  ],
});

/** A beast that charges over the whole battlefield, away from the player or towards him. */
const beastModel = ({ kind, dress }: Role): Model => {
  // With `side` 1 the beast runs to the right and up, with -1 it is mirrored and runs to the left
  // and down. The keys of `y` are 300 ms apart, and the odd ones lie 34 higher, which makes one
  // leap every 600 ms. For side 1, key 0 is at 300 * 0.3 = 90, key 1 at 240 * 0.3 - 34 = 38 and
  // key 2 at 180 * 0.3 = 54. Each "hit" comes 100 ms after a landing, so the labels must move with
  // the leaps.
  const charge = (name: string, side: number): SkeletonAnimation => ({
    name,
    duration: 4000,
    labels: [700, 1300, 1900, 2500].map((time) => ({ name: 'hit', time })),
    tracks: [
      track('beast', 'x', [0, -620 * side], [3000, 620 * side], [4000, 900 * side]),
      track('beast', 'scaleX', [0, side], [4000, side]),
      track(
        'beast',
        'y',
        ...Array.from({ length: 14 }, (_, i): [number, number, 'sineInOut'] => [
          i * 300,
          (300 - side * i * 60) * 0.5 * 0.6 - (i % 2 ? 34 : 0),
          'sineInOut',
        ]),
      ),
      track('beast', 'alpha', [0, 0], [300, 1], [3000, 1], [3500, 0]),
    ],
  });
  // The bone "beast" has no piece: it carries the light and the body, so that one set of tracks
  // moves both. The figure itself is a single frozen moment of the walk.
  return {
    pieces: {
      glow: { size: 200, body: glow('#ffca78') },
      beast: {
        size: 280,
        body: `<g transform="translate(140 190) scale(1.05)">${figure(kind, dress, 'walk', 0.15)}</g>`,
      },
    },
    bones: [
      { name: 'beast' },
      { name: 'light', parent: 'beast', piece: 'glow', scaleX: 2, scaleY: 1.6 },
      { name: 'body', parent: 'beast', piece: 'beast' },
    ],
    animations: [charge('beimian', 1), charge('zhengmian', -1)],
  };
};

/**
 * The pivot near the foot keeps the drum on the ground while a beat squashes it. With a beat of
 * 300, the drum is lowest at 150 ms, together with the label "hit", is back in shape at 300 and
 * rests until 600. The wave spreads only after the hit.
 */
const DRUM: Model = {
  pieces: {
    ground: { size: 120, body: '<ellipse cx="60" cy="60" rx="56" ry="16" fill="#000" opacity=".4"/>' },
    drum: { size: 96, ...drawItem('drum red', 96), pivot: [0.5, 0.97] },
    wave: { size: 160, body: '<circle cx="80" cy="80" r="72" fill="none" stroke="#ffe2a0" stroke-width="4"/>' },
  },
  bones: [
    { name: 'ground', piece: 'ground' },
    { name: 'wave', piece: 'wave', y: -40, alpha: 0 },
    { name: 'drum', piece: 'drum' },
  ],
  animations: [300, 200].map((beat, i) => ({
    name: `beat_${i + 1}`,
    duration: beat * 2,
    labels: [{ name: 'hit', time: beat / 2 }],
    tracks: [
      track('drum', 'scaleY', [0, 1], [beat / 2, 0.88], [beat, 1], [beat * 2, 1]),
      track('drum', 'scaleX', [0, 1], [beat / 2, 1.07], [beat, 1], [beat * 2, 1]),
      track('wave', 'alpha', [0, 0], [beat / 2, 0.8], [beat * 2, 0]),
      track('wave', 'scaleX', [0, 0.3], [beat / 2, 0.3], [beat * 2, 1.3]),
      track('wave', 'scaleY', [0, 0.2], [beat / 2, 0.2], [beat * 2, 0.8]),
    ],
  })),
};

/**
 * The key names the files, while the first argument of `battleEnd` names the animation inside:
 * "lose" holds the animation "fail". Functions delay the translation of the word until the model
 * is built.
 */
const MODELS: Record<string, () => Model> = {
  // `skeletons` in works.ts compares names with this key to redraw the model when the word
  // changes, so rename both together.
  win: () => battleEnd('win', 'laurel-crown', 'gold', '#ffd27a', victory()),
  lose: () => battleEnd('fail', 'cracked-shield', 'silver', '#8fa6c9'),
  zhangu: () => DRUM,
};

export const skeletonNames = (): string[] => Object.keys(MODELS);

/** Paints the pieces of a model into one picture. Also returns the place of each piece in the picture. */
async function paintPieces(model: Model): Promise<{ picture: Canvas; pieces: SkeletonFile['pieces'] }> {
  // The order of this list links each frame number to its piece further down.
  const drawings = Object.entries(model.pieces);
  const largest = Math.max(...drawings.map(([, { size }]) => size));
  const isSparse = true;
  const sheet = new FrameSheet(largest, largest, SCALE, isSparse);
  const numbers: number[] = [];
  // Pieces are drawn one by one because each has its own relief. Each call must add exactly one
  // number, or the names below would shift.
  for (const [, { body, relief }] of drawings)
    numbers.push(...(await sheet.draw([body], relief && ((pixels) => giveVolume(pixels, scaled(relief, SCALE))))));
  const picture = sheet.paint();
  const pieces: SkeletonFile['pieces'] = {};
  sheet.framesOf(numbers).forEach(({ x, y, w, h, left = 0, top = 0 }, i) => {
    const [name, { size, pivot = [0.5, 0.5] }] = drawings[i];
    // Empty borders are cut off, so the pivot may lie outside the piece.
    const [pivotX, pivotY] = pivot.map((share) => share * size * SCALE);
    // The pivot is measured from the uncut square, then made a share of the cut picture. For a
    // size of 96 and a share of 0.97 it lies at 186.24 pixels; with 20 empty rows cut off above
    // and 160 left, that gives 166.24 / 160 = 1.039, just below the piece.
    pieces[name] = { x, y, w, h, pivotX: (pivotX - left) / w, pivotY: (pivotY - top) / h };
  });
  return { picture, pieces };
}

/** Model of a unit. `name` is "hero/1001" for a person or monster, and "horse/12" for a beast to ride on. */
function unitModel(name: string, role: Role): Model {
  // This `kind` is the folder in the name, not the `kind` of the role. A beast needs no id, as its
  // role says everything.
  const [kind, id] = name.split('/');
  return kind === 'horse' ? beastModel(role) : heroModel(id, role);
}

/** Writes the picture and the animations of a unit, or without `role` those of a model in `MODELS`. */
export async function buildSkeleton(out: string, name: string, role: Role | null): Promise<void> {
  // Without a role, `name` must be a key of `MODELS`.
  const model = role ? unitModel(name, role) : MODELS[name]();
  const { picture, pieces } = await paintPieces(model);
  const file = `${out}/res/spine/${name}`;
  writeWhole(`${file}.webp`, await encodeWebp(picture));
  // The image is named without its folder, since both files lie side by side.
  const data: SkeletonFile = {
    image: `${basename(file)}.webp`,
    scale: SCALE,
    pieces,
    bones: model.bones,
    animations: model.animations,
  };
  writeWhole(`${file}.sk`, JSON.stringify(data));
}
