import { clamp } from '../../../src/engine/clamp';
import { GOLD, shade } from './drawing';
import { type Dress, Sleeve } from './equipment';
import { beards, marks } from '../people/faces';
import { part } from '../people/parts';
import { hats } from '../people/hats';
import { faceOf } from '../people/libraryFace';
import { coloursOf, type Look, lookOf, phantomOf } from '../people/looks';
import { rowsOf } from '../tables';
import { readFileSync } from 'node:fs';

// Who the small figures are: for each hero, monster, beast and troop type, its kind (such as a knight) and its
// equipment (`Dress`). A hero's equipment follows his `Look`, which describes his portrait.

/** A kind of figure, and the equipment in which this figure differs from its kind. */
export interface Role {
  kind: string;
  dress: Partial<Dress>;
}

const REALMS: Record<number, string> = { 1: 'east', 2: 'west', 3: 'south' };
/** Weapons that are held like another one. */
const HOLDS: Record<string, string> = {
  sabre: 'sword',
  halberd: 'spear',
  glaive: 'spear',
  trident: 'spear',
  crossbow: 'gun',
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
/** The lowest `quality` in the looks of a hero. */
const LOWEST_QUALITY = 2;
/** Beards that leave the chin visible. */
const SMALL_BEARDS = ['goatee', 'wisp'];
const CHIN = 'M470 640 H712 C712 720 690 790 590 792 C500 790 470 720 470 640Z';

const beardOf = ({ beard = 'none', hairColour }: Look): string => beards[beard](`#${hairColour}`);

/** What the person of a portrait wears on the head and in the face, with the beard. */
function headgearOf(look: Look): string {
  const colours = coloursOf(look);
  const signs = (look.marks ?? []).map((sign) => marks[sign](colours)).join('');
  return signs + beardOf(look) + hats[look.headgear ?? 'none'](colours);
}

/**
 * The beard once more, for the part that hangs over coat and shoulders. These are drawn over the head, and would cover
 * it. Behind a small beard, the chin is drawn again too.
 */
function hangingBeard(look: Look): string | undefined {
  const { beard = 'none', skin } = look;
  if (beard === 'none' || beard === 'stubble') return undefined;
  const chin = SMALL_BEARDS.includes(beard) ? part(CHIN, `#${skin}`) : '';
  return chin + beardOf(look);
}

/**
 * The clothes and armour of a hero by the `quality` of his looks: the rarer, the more splendid. `rank` chooses the
 * pieces of armour, from 0 for the simplest to 3.
 */
const SPLENDOUR: Record<number, Partial<Dress>> = {
  2: { rank: 1, metal: '#b4bac2', trim: '#b98d5a', sleeve: Sleeve.BRACERS },
  3: { rank: 2, metal: '#ccd5e0', trim: '#dde6f0', sleeve: Sleeve.IRON },
  4: { rank: 3, metal: '#e6ecf4', trim: GOLD, sleeve: Sleeve.IRON },
  5: { rank: 3, metal: '#e6ecf4', trim: GOLD, sleeve: Sleeve.IRON, hem: 'gold' },
  6: { rank: 3, metal: '#f2cd72', trim: '#f6dc94', sleeve: Sleeve.IRON, hem: 'ermine' },
};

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
  const isMounted = look.job === CAVALRY;
  // The portrait of an archer may show only his quiver.
  const weapon = look.weapon === 'quiver' ? 'bow' : look.weapon;
  const hold = HOLDS[weapon] ?? weapon;
  const splendour = SPLENDOUR[look.quality];
  return {
    kind: 'hero',
    dress: {
      face: faceOf(look),
      headgear: headgearOf(look),
      beard: hangingBeard(look),
      skin: `#${look.skin}`,
      team,
      realm,
      // Each realm has its own coat of armour.
      coat: isInRobe ? 'robe' : realm,
      weapon,
      // A rider holds a spear like a lance.
      hold: isMounted && hold === 'spear' ? 'lance' : hold,
      shield: look.job === INFANTRY && (hold === 'sword' || hold === 'axe'),
      steed: isMounted ? 'horse' : undefined,
      hide: isMounted ? `#${look.horse ?? '8a5c3a'}` : undefined,
      cape: look.quality > LOWEST_QUALITY ? shade(team, 0.8) : undefined,
      ...splendour,
      ...HERO_PROPORTIONS,
    },
  };
}

/** Monsters and beasts by id, from content/art/beasts.json. */
const beasts = JSON.parse(readFileSync('content/art/beasts.json', 'utf8')) as Record<
  string,
  Partial<Dress> & { kind: string }
>;
/** Beasts with smaller ids are those that players own (table Horse). */
const FIRST_MONSTER = 1001;
export const MONSTERS = Object.keys(beasts).filter((id) => Number(id) >= FIRST_MONSTER);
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
