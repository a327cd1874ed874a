import { clamp } from '../../../src/engine/clamp';
import { GOLD, INK, shade } from './drawing';
import { type Dress, HIGHEST_RANK, Sleeve } from './equipment';
import { beards, marks } from '../people/faces';
import { part } from '../people/parts';
import { hats } from '../people/hats';
import { coloursOf, faceOf, type Look, lookOf, phantomOf } from '../people/person';
import { rowsOf } from '../tables';
import { readFileSync } from 'node:fs';

/** A kind of figure, and the equipment in which this figure differs from its kind. */
export interface Role {
  kind: string;
  dress: Partial<Dress>;
}

const REALMS: Record<number, string> = { 1: 'east', 2: 'west', 3: 'south' };
/** The weapon of the small figure, by that of the portrait. Small figures have only seven weapons. */
const WEAPONS: Record<string, string> = {
  sabre: 'sword',
  halberd: 'spear',
  glaive: 'spear',
  trident: 'spear',
  quiver: 'bow',
  crossbow: 'bow',
  gun: 'bow',
  crook: 'staff',
  lantern: 'staff',
  brush: 'staff',
  balance: 'staff',
  key: 'staff',
  fan: 'staff',
  star: 'staff',
};
/** Values of `job` in the looks of a hero. */
const INFANTRY = 1;
const CAVALRY = 2;
/** Beards that leave the chin visible. */
const SMALL_BEARDS = ['goatee', 'wisp'];
const CHIN = 'M470 640 H712 C712 720 690 790 590 792 C500 790 470 720 470 640Z';

/** Scales a drawing from the size of a portrait to that of a figure. */
const scaleToFigure = (body: string): string =>
  `<g transform="translate(-39 -42) scale(.0735)" fill="none">${body}</g>`;
const withOutline = (body: string): string =>
  `<g stroke="${INK}" stroke-width="26" stroke-linejoin="round" stroke-linecap="round">${body}</g>`;
const beardOf = ({ beard = 'none', hairColour }: Look): string => beards[beard](`#${hairColour}`);

/** The head of the portrait, scaled down. The face is drawn twice: the first copy makes the outline. */
function headOfPortrait(look: Look): string {
  const art = faceOf(look);
  const colours = coloursOf(look);
  const signs = (look.marks ?? []).map((sign) => marks[sign](colours)).join('');
  const worn = signs + beardOf(look) + hats[look.headgear ?? 'none'](colours);
  return scaleToFigure(
    `<g stroke="${INK}" stroke-width="52" stroke-linejoin="round">${art}</g>${art}` + withOutline(worn),
  );
}

/**
 * A beard that hangs over coat and shoulders is separate from the head, because coat and shoulders are drawn over the
 * head.
 */
function hangingBeard(look: Look): string | undefined {
  const { beard = 'none', skin } = look;
  if (beard === 'none' || beard === 'stubble') return undefined;
  const chin = SMALL_BEARDS.includes(beard) ? part(CHIN, `#${skin}`) : '';
  return scaleToFigure(withOutline(chin + beardOf(look)));
}

/** The weapon of the small figure. A rider has a lance instead of a spear. */
function weaponOf({ weapon, job }: Look): string {
  const smallWeapon = WEAPONS[weapon] ?? weapon;
  return job === CAVALRY && smallWeapon === 'spear' ? 'lance' : smallWeapon;
}

/** Heroes are larger than soldiers, with longer legs. */
const HERO_PROPORTIONS = { longerLegs: 9, weaponScale: 1.15, heroScale: 1.35 };

/**
 * The small figure of a hero, with the face, colours and weapon of his portrait. Cavalry rides, and infantry with a
 * sword or an axe has a shield.
 */
export function heroRole(id: number): Role {
  const look = lookOf(id);
  const { team } = coloursOf(look);
  const realm = REALMS[look.realm];
  const isInRobe = look.armour === 'robe' || look.armour === 'silk';
  const weapon = weaponOf(look);
  const isMounted = look.job === CAVALRY;
  return {
    kind: 'hero',
    dress: {
      face: headOfPortrait(look),
      beard: hangingBeard(look),
      skin: `#${look.skin}`,
      team,
      realm,
      // Each realm has its own coat of armour.
      coat: isInRobe ? 'robe' : realm,
      weapon,
      shield: look.job === INFANTRY && (weapon === 'sword' || weapon === 'axe'),
      steed: isMounted ? 'horse' : undefined,
      cape: shade(team, 0.8),
      metal: '#e6ecf4',
      trim: GOLD,
      rank: HIGHEST_RANK,
      sleeve: Sleeve.IRON,
      ...HERO_PROPORTIONS,
    },
  };
}

/** Monsters and beasts by id, from content/art/beasts.json. */
const beasts = JSON.parse(readFileSync('content/art/beasts.json', 'utf8')) as Record<
  string,
  Partial<Dress> & { kind: string }
>;
export const MONSTERS = Object.keys(beasts).filter((id) => Number(id) > 1000);
export const isMonster = (id: number): boolean => MONSTERS.includes(String(id));

/** The figure of a monster or beast. An unknown id gets that of a wyrm. */
export function beastRole(id: number): Role {
  const { kind, ...dress } = beasts[id] ?? { kind: 'wyrm' };
  return { kind, dress };
}

/** People who work in the city. */
export const TOWNSFOLK: Record<string, Role> = {
  901: { kind: 'farmer', dress: { rank: 0, team: '#7f9448' } },
  902: { kind: 'maid', dress: { rank: 0, team: '#b5563f', hair: '#7a4526' } },
};

/** Figures of troop types, by the column `job` of the table Army. */
const KINDS: Record<number, string> = { 1: 'guard', 2: 'rider', 3: 'spearman', 4: 'archer', 5: 'strategist' };

/** Quality of a troop type that the table Army does not contain. */
const USUAL_QUALITY = 3;

/** The figure of a troop type, in the colour `team` of its side. Townsfolk have figures as well. */
export function troopRole(id: string, team: string): Role {
  if (id in TOWNSFOLK) return TOWNSFOLK[id];
  // Some ids are variants of a troop type: the same figure with other clothes or weapons.
  const variant = phantomOf(Number(id));
  if (variant) {
    const { kind, dress } = troopRole(String(variant.of), team);
    return { kind, dress: { ...dress, ...variant.dress } };
  }
  const row = rowsOf('Army').find((troopType) => String(troopType.id) === id);
  return {
    kind: KINDS[Number(row?.job)] ?? 'guard',
    // The equipment gets better with the quality: from rank 0 for quality 2 to rank 3 for quality 5 and above.
    dress: { team, rank: clamp(Number(row?.quality ?? USUAL_QUALITY) - 2, 0, 3) },
  };
}
