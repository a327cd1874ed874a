import { readFileSync } from 'node:fs';
import type { Dress } from '../figures/equipment';
import type { Colours } from './parts';

// What the heroes look like, and the other versions of them: phantoms and the god of war.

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

/** Keys in `LANDS` of the backgrounds that belong to no realm. */
export const NIGHT = 4;
export const GLORY = 5;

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

const METALS: Record<string, string> = {
  steel: '#c3cfdc',
  bronze: '#c98d4b',
  gold: '#e2b04a',
  black: '#4a4c58',
  white: '#eef1f2',
  red: '#a83a32',
};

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
