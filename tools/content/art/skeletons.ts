import type { BoneProperty, SkeletonAnimation, SkeletonBone, SkeletonFile } from '../../../src/engine/SkeletonFormat';
import { type Canvas, createCanvas } from '@napi-rs/canvas';
import { basename } from 'node:path';
import { type Drawing, paint } from '../atlas';
import { writeWhole } from '../files';
import { emblem } from '../emblems';
import { translate } from '../../../server/core/translation';
import type { Role } from '../figures/cast';
import { kinds } from '../figures/equipment';
import { figure } from '../figures/figure';
import { FACES, familyFor, textWidth } from '../fonts';
import { drawItem } from '../items/icons';

const SCALE = 2;
/** The text on the ribbon that unrolls after a victory, in the language of the build. */
export const victory = (): string => translate('Victory');
const RIBBON = { size: 28, room: 172 };

interface Model {
  /** Square pictures: an emblem (`icon`) or the content of an SVG of that size (`body`). */
  pieces: Record<string, { size: number; icon?: string; tone?: string; body?: string; pivot?: [number, number] }>;
  bones: SkeletonBone[];
  animations: SkeletonAnimation[];
}

/** The changes of one property of a bone. Each key is a time in milliseconds, a value, and how the change begins. */
const track = (bone: string, property: BoneProperty, ...keys: SkeletonAnimation['tracks'][number]['keys']) => ({
  bone,
  property,
  keys,
});

const RAYS =
  '<g transform="translate(160 160)">' +
  Array.from(
    { length: 16 },
    (_, i) => `<path d="M0 0 L150 -13 V13Z" transform="rotate(${i * 22.5})" fill="url(#r)"/>`,
  ).join('') +
  '</g>';
const rayColors = (color: string) =>
  `<defs><radialGradient id="r" gradientUnits="userSpaceOnUse" cx="0" cy="0" r="150"><stop offset="0" stop-color="${color}" stop-opacity=".7"/><stop offset="1" stop-color="${color}" stop-opacity="0"/></radialGradient></defs>`;
const glow = (color: string) =>
  `<defs><radialGradient id="w"><stop offset="0" stop-color="${color}" stop-opacity=".8"/><stop offset="1" stop-color="${color}" stop-opacity="0"/></radialGradient></defs><circle cx="100" cy="100" r="100" fill="url(#w)"/>`;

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
    sign: { size: 190, icon, tone },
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

/** First id of a hero. Lower ids are troop types, which have the same kind of model. */
const FIRST_HERO = 1000;
/** Ids above this are monsters. Monsters have different sizes, and are scaled to fill the picture. */
const FIRST_MONSTER = 90_000;
/** Distance of the ground below the middle of a drawn person or beast. */
const GROUND = 40;
const BELOW_FEET = 9;

/** Side length of the square picture of a hero or soldier. Riders need more room for their lances. */
const roomOf = ({ dress }: Role): number => (dress.steed ? 360 : 300);

/** A person or beast that stands at the lower edge of a square picture with the side length `room`. */
function standingFigure(id: string, { kind, dress }: Role, room: number): string {
  const isTroop = Number(id) < FIRST_HERO;
  const isMonster = Number(id) > FIRST_MONSTER;
  const scale = isTroop ? 2.5 : isMonster ? 2.4 / (dress.scale ?? kinds[kind].scale ?? 1) : 1.85;
  return `<g transform="translate(${room / 2} ${room - BELOW_FEET - GROUND * scale}) scale(${scale})">${figure(kind, dress, 'stand', 0.25)}</g>`;
}

/** The model of a hero in windows: a breathing figure with animations for attack, victory and defeat. */
const heroModel = (id: string, role: Role): Model => ({
  pieces: {
    glow: { size: 200, body: glow('#ffca78') },
    figure: {
      size: roomOf(role),
      body: standingFigure(id, role, roomOf(role)),
      pivot: [0.5, 1 - BELOW_FEET / roomOf(role)],
    },
    ground: {
      size: 300,
      body: '<ellipse cx="150" cy="150" rx="130" ry="26" fill="#000" opacity=".4"/><ellipse cx="150" cy="150" rx="118" ry="21" fill="none" stroke="#dcb264" stroke-width="3"/>',
    },
  },
  bones: [
    { name: 'ground', piece: 'ground' },
    { name: 'glow', piece: 'glow', y: -150, scaleX: 1.8, scaleY: 1.8 },
    { name: 'figure', piece: 'figure' },
  ],
  animations: [
    {
      name: 'stand',
      duration: 2400,
      tracks: [
        track('figure', 'scaleY', [0, 1, 'sineInOut'], [1200, 1.025, 'sineInOut'], [2400, 1]),
        track('glow', 'alpha', [0, 0.5], [1200, 0.9], [2400, 0.5]),
      ],
    },
    {
      name: 'attack',
      duration: 700,
      labels: [{ name: 'hit', time: 300 }],
      tracks: [
        track('figure', 'rotation', [0, 0], [180, -14, 'quadIn'], [300, 24], [700, 0]),
        track('figure', 'x', [0, 0], [180, -16, 'quadIn'], [300, 46], [700, 0]),
        track('glow', 'alpha', [0, 0.5], [300, 1], [700, 0.5]),
      ],
    },
    {
      name: 'win',
      duration: 900,
      tracks: [
        track('figure', 'y', [0, 0, 'quadOut'], [300, -46, 'quadIn'], [600, 0], [900, 0]),
        track('figure', 'scaleY', [0, 0.92], [150, 1.06], [600, 0.94], [750, 1]),
        track('glow', 'alpha', [0, 0.5], [300, 1], [900, 0.5]),
      ],
    },
    {
      name: 'dead',
      duration: 800,
      tracks: [
        track('figure', 'rotation', [0, 0, 'quadIn'], [500, 82], [800, 82]),
        track('glow', 'alpha', [0, 0.5], [500, 0]),
      ],
    },
  ],
});

/** A beast that charges over the whole battlefield, away from the player or towards him. */
const beastModel = ({ kind, dress }: Role): Model => {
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

const DRUM: Model = {
  pieces: {
    ground: { size: 120, body: '<ellipse cx="60" cy="60" rx="56" ry="16" fill="#000" opacity=".4"/>' },
    drum: { size: 96, body: drawItem('drum red', 96).body, pivot: [0.5, 0.97] },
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

const MODELS: Record<string, () => Model> = {
  win: () => battleEnd('win', 'laurel-crown', 'gold', '#ffd27a', victory()),
  lose: () => battleEnd('fail', 'cracked-shield', 'silver', '#8fa6c9'),
  zhangu: () => DRUM,
};

export const skeletonNames = (): string[] => Object.keys(MODELS);

const SPACE_BETWEEN = 4;

/** Paints the pieces of a model side by side into one picture. Also returns the place of each piece in the picture. */
async function paintPieces(model: Model): Promise<{ canvas: Canvas; pieces: SkeletonFile['pieces'] }> {
  const drawings = Object.entries(model.pieces);
  const canvas = createCanvas(
    drawings.reduce((sum, [, { size }]) => sum + size * SCALE + SPACE_BETWEEN, 0),
    Math.max(...drawings.map(([, { size }]) => size * SCALE)),
  );
  const pieces: SkeletonFile['pieces'] = {};
  let x = 0;
  for (const [name, { size, icon, tone = 'gold', body = '', pivot }] of drawings) {
    const drawing: Drawing = icon
      ? { name, width: size, height: size, body: emblem(icon, tone), viewBox: '0 0 512 512' }
      : { name, width: size, height: size, body };
    canvas.getContext('2d').drawImage(await paint(drawing, SCALE), x, 0);
    pieces[name] = { x, y: 0, w: size * SCALE, h: size * SCALE, pivotX: pivot?.[0], pivotY: pivot?.[1] };
    x += size * SCALE + SPACE_BETWEEN;
  }
  return { canvas, pieces };
}

/** Model of a unit. `name` is "hero/1001" for a person or monster, and "horse/12" for a beast to ride on. */
function unitModel(name: string, role: Role): Model {
  const [kind, id] = name.split('/');
  return kind === 'horse' ? beastModel(role) : heroModel(id, role);
}

/** Writes the picture and the animations of a unit, or without `role` those of a model in `MODELS`. */
export async function buildSkeleton(out: string, name: string, role: Role | null): Promise<void> {
  const model = role ? unitModel(name, role) : MODELS[name]();
  const { canvas, pieces } = await paintPieces(model);
  const file = `${out}/res/spine/${name}`;
  writeWhole(`${file}.png`, await canvas.encode('png'));
  const data: SkeletonFile = {
    image: `${basename(file)}.png`,
    scale: SCALE,
    pieces,
    bones: model.bones,
    animations: model.animations,
  };
  writeWhole(`${file}.sk`, JSON.stringify(data));
}
