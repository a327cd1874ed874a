import { createAvatar } from '@dicebear/core';
import * as lorelei from '@dicebear/lorelei';
import { readFileSync } from 'node:fs';
import { INK, shade } from '../draw/ink';
import type { Dress } from '../figures/equipment';
import { arms, snake } from './arms';
import { coats } from './coats';
import { beards, marks } from './faces';
import { hats } from './hats';
import { at, type Colours, part, tint } from './parts';

/**
 * The looks of a person. content/art/heroes.json has one entry for each hero. Colours are six hexadecimal digits
 * without "#".
 */
export interface Look {
  id: number;
  name: string;
  realm: number;
  /** Key in `LANDS` of the land in the background, if it is not that of the hero's realm. */
  land?: number;
  job: number;
  sex: number;
  quality: number;
  skin: string;
  /**
   * Number of the hairstyle in the library of faces; 0 is bald. `head`, `eyes`, `eyebrows`, `mouth` and `nose` are
   * variants of the same library.
   */
  hair: number;
  hairColour: string;
  head: number;
  eyes: number;
  eyebrows: number;
  mouth: string;
  nose: number;
  armour: string;
  weapon: string;
  team: string;
  /** The coat of a rider's horse. */
  horse?: string;
  headgear?: string;
  beard?: string;
  marks?: string[];
  metal?: string;
  trim?: string;
  paint?: string;
  hat?: string;
  fur?: string;
  spots?: boolean;
  snake?: boolean;
}

const METALS: Record<string, string> = {
  steel: '#c3cfdc',
  bronze: '#c98d4b',
  gold: '#e2b04a',
  black: '#4a4c58',
  white: '#eef1f2',
  red: '#a83a32',
};
const RAYS = Array.from({ length: 12 }, (_, i) => {
  const [from, to] = [i / 6, (i + 0.5) / 6].map((turn) => turn * Math.PI);
  const at = (angle: number) => `${Math.round(200 + 420 * Math.cos(angle))} ${Math.round(130 + 420 * Math.sin(angle))}`;
  return `M200 130 L${at(from)} L${at(to)}Z`;
}).join('');
/** Keys in `LANDS` of the backgrounds that belong to no realm. */
const NIGHT = 4;
const GLORY = 5;
/** Backgrounds of portraits, by realm. `hills` is an SVG path. */
const LANDS: Record<number, [sky: string, light: string, hills: string]> = {
  1: ['#7fb0a6', '#a9d0c2', 'M0 330 q30 -40 60 0 t60 0 t60 0 t60 0 t60 0 t60 0 t60 0 t60 0 V480 H0Z'],
  2: ['#8298bd', '#b4c5dd', 'M0 330 L60 230 L110 300 L180 200 L250 310 L320 220 L400 320 V480 H0Z'],
  3: ['#d9a95f', '#f2d391', 'M0 300 C90 230 150 330 230 290 C300 250 350 270 400 240 V480 H0Z'],
  [NIGHT]: ['#2f2a55', '#8f86d6', 'M0 320 L70 250 L120 300 L200 230 L270 300 L340 240 L400 300 V480 H0Z'],
  [GLORY]: ['#c8452f', '#ffe08a', RAYS],
};

const looks = JSON.parse(readFileSync('content/art/heroes.json', 'utf8')) as Look[];
const looksById = new Map(looks.map((look) => [look.id, look]));

/** Another version of a hero or of a troop type, whose id is `of`. Troop types have a `dress` instead of a face. */
interface Phantom extends Partial<Look> {
  id: number;
  of: number;
  dress?: Partial<Dress>;
}
const phantoms = new Map(
  (JSON.parse(readFileSync('content/art/phantoms.json', 'utf8')) as Phantom[]).map((look) => [look.id, look]),
);
export const phantomOf = (id: number): Phantom | undefined => phantoms.get(id);

/** The looks of a hero. A hero without an entry gets the looks of another hero, which is always the same one. */
export function lookOf(id: number): Look {
  const phantom = phantoms.get(id);
  if (phantom) return { ...lookOf(phantom.of), land: NIGHT, ...phantom };
  return looksById.get(id) ?? { ...looks[id % looks.length], id };
}

/** A hero as the god of war: in gold, in front of bright rays. */
export function warGodOf(id: number): Look {
  const look = lookOf(id);
  const hasPlainHead = ['none', 'band', 'pins', 'topknot', 'scarf'].includes(look.headgear ?? 'none');
  return {
    ...look,
    land: GLORY,
    metal: 'gold',
    team: 'f3ead6',
    trim: 'e2b04a',
    headgear: hasPlainHead ? 'laurel' : look.headgear,
  };
}

/** The colours of a hero's clothes and weapons, with the usual ones where his looks name none. */
export function coloursOf(look: Look): Colours {
  return {
    team: `#${look.team}`,
    trim: `#${look.trim ?? 'e2b04a'}`,
    metal: METALS[look.metal ?? 'steel'],
    steel: '#dbe4ee',
    paint: `#${look.paint ?? 'b8342c'}`,
    hat: `#${look.hat ?? 'dcb868'}`,
    fur: `#${look.fur ?? 'b9a58a'}`,
    spots: look.spots,
  };
}

const BALD_HAIR = 34;

/**
 * What the library draws around the face: the `<svg>` element itself, metadata and masks. Transparent paths, such as the
 * hair of a bald head, are removed as well.
 */
const AROUND_FACE =
  /^<svg[^>]*>|<metadata.*<\/metadata>|<mask.*?<\/mask>| mask="[^"]*"|<\/svg>$|<path [^>]*fill="transparent"\/>/g;

/** The face and hair alone, as SVG on a field of 980 x 980. */
export function faceOf(look: Look): string {
  /** The name that the library gives to a form of the nose, eyes and so on: "variant07". */
  const variant = (number: number) => [`variant${String(number).padStart(2, '0')}`] as never;
  const avatar = createAvatar(lorelei, {
    seed: look.name,
    // The library always draws hair. For a bald head, the hair is transparent, and `AROUND_FACE` removes it.
    hair: variant(look.hair || BALD_HAIR),
    hairColor: [look.hair ? look.hairColour : 'transparent'],
    skinColor: [look.skin],
    head: variant(look.head),
    eyes: variant(look.eyes),
    eyebrows: variant(look.eyebrows),
    eyebrowsColor: [shade(`#${look.hairColour}`, 0.6).slice(1)],
    mouth: [look.mouth] as never,
    nose: variant(look.nose),
    beardProbability: 0,
    glassesProbability: 0,
    earringsProbability: 0,
    hairAccessoriesProbability: 0,
    frecklesProbability: 0,
  });
  return avatar.toString().replace(AROUND_FACE, '');
}

const NECK_SHADOW = tint('M350 680 C420 750 500 775 600 772 L612 800 C520 850 400 830 345 760Z', 0.22);

/** What a person wears on the head and face, and his beard. A veil covers the beard. */
function headDetails(look: Look, colours: Colours): string {
  const { marks: faceMarks = [], beard = 'none', headgear = 'none' } = look;
  const marksBelowBeard = faceMarks.filter((mark) => mark !== 'veil').map((mark) => marks[mark](colours));
  const veil = faceMarks.includes('veil') ? marks.veil(colours) : '';
  return [...marksBelowBeard, beards[beard](`#${look.hairColour}`), veil, hats[headgear](colours)].join('');
}

/** Places a drawing of 980 x 980 on the head, with outlines of the given width. */
const onHead = (body: string, lineWidth = 13): string =>
  `<g transform="translate(18 -28) scale(.3714)" stroke-width="${lineWidth}">${body}</g>`;

/** Places a weapon beside the head, leaning a little to the right. */
const besideHead = (weapon: string): string => at(340, 14, 7, weapon);

/** The face with thick lines around it. Its black lines are left out, as they would become thick too. */
const thickFace = (face: string): string => onHead(face.replace(/<path [^>]*fill="#0+"\/>/g, ''), 24);

/** A person from the belt up, 400 x 480. Hats and weapons reach up to 90 above this field. */
export function person(look: Look): string {
  const colours = coloursOf(look);
  const face = faceOf(look);
  const weapon = besideHead(arms[look.weapon](colours));
  // Only the edge of the thick face remains visible around the other one.
  const outlineOfFace = thickFace(face);
  const faceWithoutOutline = `<g stroke="none">${onHead(face)}</g>`;
  const fromBackToFront = [
    weapon,
    outlineOfFace,
    faceWithoutOutline,
    onHead(NECK_SHADOW),
    coats[look.armour](colours),
    look.snake ? snake() : '',
    onHead(headDetails(look, colours)),
  ];
  return `<g fill="none" stroke="${INK}" stroke-width="4" stroke-linejoin="round" stroke-linecap="round">${fromBackToFront.join('')}</g>`;
}

/** The background of a hero: the land of his realm. */
export function homeland({ land, realm }: Look): string {
  const [sky, light, hills] = LANDS[land ?? realm] ?? LANDS[2];
  return (
    part('M-50 -100 H450 V500 H-50Z', sky) + `<circle cx="200" cy="130" r="150" fill="${light}"/>` + tint(hills, 0.14)
  );
}
