/*
 * Holds the wardrobe of the figures: helmets, coats and shields as functions from a `Dress` to SVG
 * text, and tables that say which kind of figure wears what. `kinds` gives the fixed traits of a
 * kind and `grades` what depends on the rank, while a `Role` from cast.ts adds what is special to
 * one figure. The strings `coat` and `helmet` in a dress are keys into the records of drawings, so
 * a renamed key has to change in the tables and in cast.ts too. Pieces are painted in the order in
 * which they are joined, and parts that swing turn by a share of `sway`.
 */
import { fine, GOLD, INK, part, shade, stroke, times, tone, turn } from './drawing';

/**
 * The values rise with the amount of iron. `CLOTH` is 0 and therefore falsy, so a missing sleeve
 * has to be told apart by comparing with `undefined`.
 */
export enum Sleeve {
  CLOTH,
  /** Iron on the forearms. */
  BRACERS,
  /** Iron on the whole arms, with pauldrons on the shoulders. */
  IRON,
}

/** The highest rank of equipment. */
export const HIGHEST_RANK = 3;

/** The equipment of a figure, and its movement at this moment. */
export interface Dress {
  /**
   * Main colour of the clothes. Coats and helmets derive lighter and darker cloth from it with
   * `shade`. Troops get the colour of their side, heroes one that follows from their portrait.
   */
  team: string;
  metal: string;
  trim: string;
  skin: string;
  hair: string;
  weapon: string;
  /** The weapon that is held and used in the same way. Without it, `weapon` itself. */
  hold?: string;
  /**
   * Key of `coats`. A hero gets `robe` or the name of his realm, which is why `east`, `west` and
   * `south` exist there.
   */
  coat: string;
  /**
   * Name of a helmet. The names `ogre`, `witch`, `iron` and `raven` are keys of `bossHeads`, which
   * draws the whole head with its face, while `helmets` draws only what is worn on one.
   */
  helmet: string;
  /** From 0 to 3. Figures of a higher rank have better equipment. */
  rank: number;
  sleeve: Sleeve;
  /** How far capes and plumes swing. Both follow the body with a delay. */
  sway: number;
  aim: number;
  glow: number;
  shield?: boolean;
  rider?: boolean;
  steed?: string;
  beast?: string;
  creature?: string;
  /**
   * Colour of an animal: the horse of a mounted hero, or the skin of a creature. `wyrm` and
   * `tortoise` have a colour of their own for when it is missing.
   */
  hide?: string;
  /**
   * Colour of the cape. Heroes of the lowest quality have none, and `hem` comes only with
   * qualities 5 and 6.
   */
  cape?: string;
  /** What runs along the lower edge of the cape of a rare hero. */
  hem?: 'gold' | 'ermine';
  realm?: string;
  /** A drawn face that replaces the plain one, and what the person wears on it. */
  face?: string;
  /**
   * SVG text, not a key like `helmet`: marks, beard and hat of the portrait, already joined in
   * that order.
   */
  headgear?: string;
  /** The beard of a drawn face, if it hangs over coat and shoulders. */
  beard?: string;
  girth?: number;
  /** Added to the height of the hips. */
  longerLegs?: number;
  weaponScale?: number;
  /**
   * Size of a kind, set in `kinds` for bosses, beasts and creatures, from 1.2 for `ram` to 1.7.
   * Heroes get `heroScale` instead.
   */
  scale?: number;
  /** Heroes are larger than their troops. */
  heroScale?: number;
}

/**
 * Only path data is shared here, not finished parts. `part` reads the outline width at the moment
 * of the call, so a part made while the module loads would keep the width of that moment, whatever
 * `withOutline` sets later.
 */
const dome = 'M-15 -4 C-17 -25 15 -26 16 -4Z',
  plume = (dress: Dress, d = 'M-1 -18 C-6 -32 -22 -32 -28 -18 C-30 -12 -28 -6 -25 -2 C-24 -12 -16 -18 -1 -15Z') =>
    turn(-dress.sway, 0, -17, part(d, dress.team));
const shine = tone('M-11 -7 C-10 -14 -5 -17 0 -17 C-5 -14 -7 -11 -7 -6Z', '#fff', 0.55);
/** Helmets for a head with its middle at 0,0. The face looks to the right. */
export const helmets: Record<string, (dress: Dress) => string> = {
  // An empty drawing rather than a missing key, so that a bare head needs no special case.
  none: () => '',
  // The loose ends of the knot come first and swing around a point at the back of the head, where
  // the band then covers their root.
  band: (dress) =>
    turn(-dress.sway, -12, -5, part('M-12 -7 L-27 -3 L-23 1 L-28 6 L-12 -2Z', dress.team)) +
    part('M-14 -8 Q2 -12 15 -8 L15 -3 Q2 -7 -14 -3Z', dress.team),
  cap: () => part(dome, '#93683f') + part('M-15 -8 H16 V-3 H-15Z', '#6d4a2c'),
  straw: () =>
    part('M-9 -8 C-9 -24 11 -24 11 -8Z', '#e3bd62') +
    part('M-22 -5 Q1 -15 24 -5 Q1 1 -22 -5Z', '#ecca76') +
    stroke('M-9 -9 Q1 -13 11 -9', '#b5483a', 2.6),
  scarf: (dress) => part('M-15 4 C-20 -20 18 -22 15 -6 C4 -12 -4 -9 -6 -2 L-9 12Z', shade(dress.team, 1.25)),
  kettle: (dress) =>
    part('M-14 -7 C-14 -24 14 -24 15 -7Z', dress.metal) +
    shine +
    part('M-21 -5 C-12 -11 13 -11 22 -5 L18 -2 H-17Z', shade(dress.metal, 0.86)),
  // The guard for the nose is no piece of its own. The front edge of the helmet runs down to y = 5
  // between x = 5 and 9, and leaves the eyes free on both sides.
  nasal: (dress) =>
    part('M-15 -4 L-16 12 C-12 15 -8 14 -5 12 L-3 -3Z', shade(dress.metal, 0.7)) +
    part('M-15 -2 C-16 -16 -6 -22 0 -27 C6 -22 16 -16 16 -2 L10 -3 L9 5 L6 5 L5 -3Z', dress.metal) +
    shine,
  // This helmet closes over the face: the metal reaches down to about y = 15, and a dark slit
  // takes the place of the eyes. The plume comes first, so that its root vanishes under the metal.
  knight: (dress) =>
    plume(dress) +
    part('M-15 -6 C-16 -24 15 -24 16 -6 L17 7 C12 15 2 16 -4 14 L-14 11Z', dress.metal) +
    shine +
    part('M-2 -5 H17 L18 -1 H-2Z', INK) +
    stroke('M5 4 V9 M9 4 V9 M13 3 V8', INK, 1.8) +
    part('M-15 -8 Q1 -12 16 -8 L16 -5 Q1 -9 -15 -5Z', dress.trim),
  // Spearmen wear it at rank 2 as well as at rank 3. The line in the colour of the trim, which
  // only rank 3 gets, is what tells the two helmets apart.
  crest: (dress) =>
    turn(
      -dress.sway * 0.5,
      0,
      -12,
      part('M14 -17 C8 -34 -22 -34 -25 -6 L-24 6 L-17 2 C-18 -18 -2 -22 10 -14Z', dress.team),
    ) +
    part('M-15 -4 C-16 -22 14 -23 16 -7 L11 -5 L10 5 L7 5 L6 -3 L-3 -2 L0 12 L-14 10Z', dress.metal) +
    shine +
    (dress.rank > 2 ? stroke('M-13 -6 Q1 -11 15 -7', dress.trim, 3) : ''),
  horn: (dress) =>
    part(
      'M-12 -12 C-26 -14 -27 -27 -22 -33 C-21 -23 -14 -20 -7 -19Z M11 -14 C24 -15 26 -27 21 -33 C20 -24 13 -21 7 -20Z',
      '#eadfc4',
    ) +
    part(dome, dress.metal) +
    shine +
    part('M-15 -5 H16 V0 H-15Z', dress.trim),
  // The hood turns as a whole around the middle of the head, so its front edge moves a little over
  // the face too. The share of 0.4 keeps that small.
  hood: (dress) =>
    turn(
      -dress.sway * 0.4,
      0,
      0,
      part('M-17 14 C-21 2 -20 -12 -27 -17 C-14 -25 14 -26 16 -3 C12 -9 3 -10 -2 -6 C-5 -1 -2 8 3 13Z', dress.team),
    ) + stroke('M-12 -10 Q-16 0 -12 10', INK, 1.4, 0.35),
  hat: (dress) =>
    turn(
      -dress.sway,
      -4,
      -14,
      part('M-4 -14 C-12 -26 -24 -28 -32 -24 C-26 -20 -18 -14 -6 -10Z', dress.rank > 2 ? GOLD : '#f1e7cf'),
    ) +
    part('M-15 -6 C-13 -22 10 -23 14 -8 L24 -3 C14 -1 -6 -3 -19 0Z', dress.team) +
    stroke('M-15 -5 Q0 -9 15 -6', dress.trim, 2.4),
  // The golden wing is painted last, over the metal, and only it swings. Its pivot at -4,-6 lies
  // on the helmet, so it stays attached at any `sway`.
  wing: (dress) =>
    part('M-15 -4 L-16 13 L-5 12 L-3 -3Z', dress.team) +
    part('M-15 -2 C-17 -23 14 -23 16 -5 L11 -2Z', dress.metal) +
    shine +
    turn(
      -dress.sway * 0.4,
      -4,
      -6,
      part('M-3 -3 C-16 -6 -24 -18 -24 -32 C-16 -28 -12 -24 -10 -20 C-8 -22 0 -12 2 -6Z', GOLD),
    ),
  // Strategists wear it at ranks 2 and 3. At rank 3 the band turns golden and a blue jewel is
  // added.
  scholar: (dress) =>
    turn(-dress.sway, -10, -14, part('M-9 -16 C-20 -18 -27 -12 -29 0 L-24 2 C-22 -6 -18 -11 -9 -11Z', dress.team)) +
    part('M-14 -4 C-15 -14 -12 -20 -9 -24 C-6 -32 6 -32 8 -24 C12 -20 15 -12 15 -6Z', shade(dress.team, 0.62)) +
    stroke('M-9 -22 Q0 -25 8 -22', dress.trim, 1.8) +
    part('M-14 -8 Q1 -13 15 -9 L15 -4 Q1 -8 -14 -3Z', dress.rank > 2 ? GOLD : dress.metal) +
    (dress.rank > 2 ? part('M5 -13 L8 -18 L11 -13 L8 -8Z', '#7cc8f5') : ''),
};
/** A rivet. */
const dot = (x: number, y: number, colour: string): string =>
  `<circle cx="${x}" cy="${y}" r="1.1" fill="${colour}" stroke="${INK}" stroke-width=".6"/>`;
/** Small embroidered lozenges, one at each point of `places`: "M1 2 M3 4". */
const lozenges = (places: string, colour: string): string =>
  `<path d="${places.replace(/M\S+ \S+/g, '$& m0 -1.7 l1.3 1.7 l-1.3 1.7 l-1.3 -1.7z')}" fill="${colour}"/>`;
/**
 * Shapes that several coats share. `dark` follows the right edge of `chest` exactly, so a coat
 * with another torso needs a shadow of its own, as `hide` has. It belongs after `chest`, which
 * would cover it, and before trimmings that should stay bright.
 */
const chest = 'M-11 -22 C-8 -27 9 -27 12 -22 L12.5 -2 H-12Z',
  skirt = 'M-12 -4 H12.5 L15.5 7 Q1 11 -14.5 7Z',
  dark = tone('M5 -25 Q12 -24 12.5 -18 V-2 H1 Q8 -10 5 -25Z', '#000', 0.18);
/** Coats, with the hips at 0,0 and the neck at 0,-26. */
export const coats: Record<string, (dress: Dress) => string> = {
  cloth: (dress) =>
    part(skirt, dress.team) + part(chest, dress.team) + dark + stroke('M3 -25 L6 -18 L9 -24', dress.trim, 2),
  leather: (dress) => part(skirt, dress.team) + part(chest, '#a0703f') + dark + stroke('M-9 -20 L10 -5', '#5b3c22', 3),
  // Four rows of rings at y = -20, -15.4, -10.8 and -6.2. The strip of cloth follows last and
  // covers the rings and their shadow in the middle.
  mail: (dress) =>
    part(skirt, dress.team) +
    part(chest, dress.metal) +
    times(4, (r) => stroke(`M-10 ${-20 + r * 4.6} q2.7 3 5.4 0 t5.4 0 t5.4 0 t5 0`, INK, 1.1, 0.55)) +
    dark +
    part('M-1 -25 H8 L9 10 H0Z', dress.team),
  plate: (dress) =>
    part(skirt, dress.team) +
    stroke('M-13.5 5.5 Q1 9 14.5 5.5', dress.trim, 2.4) +
    part(chest, dress.metal) +
    dark +
    tone('M-8 -21 Q-4 -24 -1 -23 L-3 -8 L-8 -8Z', '#fff', 0.6) +
    stroke('M4 -24 V-3', INK, 1.2, 0.6) +
    stroke('M-9 -23 Q1 -18 11 -23', dress.trim, 3),
  // The lower edge trails behind the body, at the back twice as far as in front. With a sway of 10
  // its corners move from -17 and 16 to -21 and 14. The rank shows in the trimmings: rank 0 has no
  // line along the edge, and the pale panel starts at rank 2.
  robe: (dress) =>
    part(`M-12 -4 H12 L${16 - dress.sway * 0.2} 18 Q1 22 ${-17 - dress.sway * 0.4} 18Z`, dress.team) +
    part(chest, dress.team) +
    dark +
    part('M0 -25 H8 L7 18 H1Z', dress.rank > 1 ? '#efe2c2' : shade(dress.team, 1.35)) +
    fine(lozenges('M-8 -15 M-8 -8 M-10 4 M-11 11 M12 4 M12.4 11 M-5 7.5 M-4 -11.5', dress.trim)) +
    (dress.rank ? stroke(`M-16 15 Q1 19 ${15 - dress.sway * 0.2} 15`, dress.trim, 2.4) : ''),
  // The torso has the colour of the skin, as this figure wears only a loincloth and a strap. It is
  // wider than `chest`, so neither that path nor `dark` would fit.
  hide: (dress) =>
    part('M-15 -20 C-12 -28 12 -28 15 -20 C20 -8 20 4 12 8 H-12 C-20 2 -19 -10 -15 -20Z', dress.skin) +
    tone('M6 -24 Q16 -20 17 -6 Q16 6 10 7 Q10 -8 6 -24Z', '#000', 0.16) +
    part('M-15 0 Q2 6 17 0 L14 14 L9 9 L4 15 L-2 9 L-8 14 L-14 10Z', '#7a5635') +
    stroke('M-13 -20 L14 -3', '#4d3420', 4),
  // Folds, lozenge and rivets are inside `fine` and vanish from small figures. The collar stays
  // outside and comes last, to cover the upper end of the chest.
  west: (dress) =>
    part('M-13 -4 H13 L18 16 L9 13 L1 18 L-7 13 L-17 16Z', dress.team) +
    stroke('M-15 13 L-7 10 L1 15 L9 10 L16 13', dress.trim, 2) +
    part(chest, dress.metal) +
    dark +
    tone('M-8 -21 Q-4 -24 -1 -23 L-3 -7 L-8 -7Z', '#fff', 0.65) +
    stroke('M5 -23 L4 -4', INK, 1.2, 0.6) +
    fine(
      stroke('M-9 0 L-11 11 M-4 1 L-5 10 M2 1 V13 M8 1 L9 10', INK, 0.9, 0.45) +
        part('M1 -14 L4 -11 L1 -6 L-2 -11Z', dress.team) +
        times(3, (i) => dot(-9.5 + i * 0.4, -17 + i * 5, dress.trim)),
    ) +
    part('M-10 -24 Q1 -16 11 -24 L10 -20 Q1 -12 -9 -20Z', dress.trim),
  // Rows of small plates. Every second row is shifted by 2, so that the gaps do not line up. The
  // lines on the skirt leave out its middle, where the cloth is split.
  east: (dress) =>
    part('M-13 -4 H13 L17 15 H3 L1 4 L-1 15 H-17Z', shade(dress.team, 0.8)) +
    times(2, (r) => stroke(`M${-14 - r} ${3 + r * 5} H-1 M4 ${3 + r * 5} H${15 + r}`, dress.trim, 1.8)) +
    part(chest, dress.team) +
    times(
      4,
      (r) =>
        stroke(`M-10.5 ${-20 + r * 4.7} H11`, dress.trim, 1.8) +
        stroke(`M${-8 + (r % 2) * 2} ${-20 + r * 4.7} v4 m5 -4 v4 m5 -4 v4 m5 -4 v4`, INK, 1, 0.6),
    ) +
    dark +
    part('M-10 -25 Q1 -18 11 -25 L9 -21 Q1 -15 -8 -21Z', '#efe2c2'),
  // Six strips hang from the belt, from x = -14 in steps of 5, in turns brown and in the colour of
  // the team. The chest is painted after them and hides their upper ends.
  south: (dress) =>
    part('M-12 -4 H12 L15 8 H-15Z', '#efe2c2') +
    times(6, (i) => part(`M${-14 + i * 5} 0 h4 l.6 13 h-5Z`, i % 2 ? dress.team : '#9a5f34')) +
    part(chest, dress.trim) +
    times(4, (r) => stroke(`M${-10 + (r % 2) * 2} ${-21 + r * 4.6} q2.4 4 4.8 0 t4.8 0 t4.8 0 t4 0`, INK, 1.1, 0.6)) +
    dark +
    part('M-11 -22 L-5 -26 L12 -9 L12 -3Z', dress.team),
};
/** Shields by rank. */
export const shields: ((dress: Dress) => string)[] = [
  (dress) =>
    part('M0 -11 A11 11 0 1 0 .1 -11Z', '#a87843') +
    stroke('M-4 -9 V9 M4 -9 V9', INK, 1.2, 0.5) +
    part('M0 -3 A3 3 0 1 0 .1 -3Z', dress.metal),
  (dress) =>
    part('M0 -13 A12 13 0 1 0 .1 -13Z', dress.team) +
    part('M0 -4 A4 4 0 1 0 .1 -4Z', dress.metal) +
    stroke('M0 -10 V-6 M0 6 V10 M-9 0 H-6 M6 0 H9', dress.metal, 2),
  (dress) =>
    part('M-10 -14 Q0 -18 10 -14 V2 Q9 12 0 17 Q-9 12 -10 2Z', dress.team) +
    stroke('M0 -14 V14 M-8 -3 H8', '#f0e4c6', 3.4),
  (dress) =>
    part('M-11 -16 Q0 -21 11 -16 V4 Q10 15 0 21 Q-10 15 -11 4Z', dress.trim) +
    part('M-7 -12 Q0 -16 7 -12 V3 Q6 11 0 15 Q-6 11 -7 3Z', dress.team) +
    part('M0 -9 L4 -1 L0 8 L-4 -1Z', dress.trim),
];
/**
 * One entry for each rank from 0 to `HIGHEST_RANK`, in that order. A further rank would need an
 * entry here, a shield, and one more helmet in each list of `kinds`. It would also need a new
 * limit in `troopRole`, which clamps to 3.
 */
export const grades = [
  { coat: 'cloth', metal: '#b9a98f', trim: '#e6d3a4', sleeve: Sleeve.CLOTH },
  { coat: 'leather', metal: '#aab2ba', trim: '#8c6a3a', sleeve: Sleeve.CLOTH },
  { coat: 'mail', metal: '#b7c2cf', trim: '#c9973f', sleeve: Sleeve.BRACERS },
  { coat: 'plate', metal: '#dbe4ee', trim: GOLD, sleeve: Sleeve.IRON },
];
/**
 * Cast.ts refers to these keys by name: `guard` stands in for an unknown job and `wyrm` for an
 * unknown beast, so these two must stay. Kinds with a list `helmets` change their helmet with the
 * rank, those with a single `helmet` do not. `hero` is empty because `heroRole` supplies his
 * clothes and weapon. Entries with `beast` or `creature` name no coat or helmet, as these are not
 * drawn as people.
 */
export const kinds: Record<string, Partial<Dress> & { helmets?: string[] }> = {
  // `helmets` holds one helmet for each rank.
  hero: {},
  guard: { weapon: 'sword', shield: true, helmets: ['cap', 'kettle', 'nasal', 'knight'] },
  spearman: { weapon: 'spear', shield: true, helmets: ['band', 'kettle', 'crest', 'crest'] },
  archer: { weapon: 'bow', helmets: ['band', 'hood', 'hat', 'wing'] },
  rider: { weapon: 'lance', steed: 'horse', helmets: ['cap', 'nasal', 'crest', 'knight'] },
  strategist: { weapon: 'staff', coat: 'robe', helmets: ['band', 'hood', 'scholar', 'scholar'] },
  farmer: { weapon: 'fork', coat: 'cloth', helmet: 'straw', sleeve: Sleeve.CLOTH },
  maid: { weapon: 'basket', coat: 'robe', helmet: 'scarf', sleeve: Sleeve.CLOTH },
  ogre: { weapon: 'club', coat: 'hide', skin: '#93a06b', helmet: 'ogre', girth: 1.5, scale: 1.5 },
  witch: { weapon: 'staff', coat: 'robe', helmet: 'witch', skin: '#b4c98c', hair: '#d8d8cc', scale: 1.4 },
  colossus: {
    weapon: 'axe',
    coat: 'plate',
    helmet: 'iron',
    metal: '#8d97a5',
    sleeve: Sleeve.IRON,
    girth: 1.35,
    scale: 1.7,
  },
  raven: {
    weapon: 'sword',
    coat: 'mail',
    helmet: 'raven',
    skin: '#d9cfdd',
    hair: '#23222d',
    metal: '#6b7080',
    sleeve: Sleeve.IRON,
    scale: 1.5,
  },
  wolf: { beast: 'wolf', weapon: 'bite', scale: 1.25 },
  'wolf king': { beast: 'wolf king', weapon: 'bite', scale: 1.7 },
  boar: { beast: 'boar', weapon: 'bite', scale: 1.7 },
  ram: { beast: 'ram', weapon: 'bite', scale: 1.2 },
  wyrm: { creature: 'wyrm', weapon: 'bite', scale: 1.7 },
  tortoise: { creature: 'tortoise', weapon: 'bite', scale: 1.5 },
  phoenix: { creature: 'phoenix', weapon: 'bite', scale: 1.6 },
};
/**
 * The hair is painted over the skin and leaves the face free on the right. Eyes, brows and mouth
 * stand right of the middle, at x = 4 and 11 for the eyes, which makes the head look to the right
 * like the helmets. A helmet has to be painted after it, as its metal is meant to cover hair and
 * cheeks.
 */
export const plainFace = (dress: Dress) =>
  part('M-13 -4 C-14 -18 14 -18 14 -3 C15 8 8 13 1 13 C-8 13 -13 6 -13 -4Z', dress.skin) +
  part('M-14 0 C-17 -19 10 -20 14 -8 C4 -12 -3 -9 -5 -4 L-7 4 L-12 6Z', dress.hair) +
  tone('M-4 12 Q9 12 13 2 Q14 12 2 13Z', '#000', 0.16) +
  stroke('M4 1.5 V5 M11 1.5 V5', INK, 2.8) +
  stroke('M1 -3 L6 -1.6 M9.5 -1.6 L13.5 -3', INK, 1.6) +
  stroke('M6 9.4 H10', INK, 1.5);
