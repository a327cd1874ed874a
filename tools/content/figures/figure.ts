import { beast, beasts } from './beasts';
import { creatures } from './creatures';
import { GOLD, INK, join, move, part, path, type Point, shade, stroke, tone, turn } from './drawing';
import { coats, type Dress, grades, helmets, kinds, plainFace, shields, weapons } from './equipment';
import { type Foot, type Move, pose, type Pose, reach } from './poses';

/** A cape on the back of a figure. `sway` is how far its lower edge swings back. */
const cape = (sway: number, colour: string): string =>
  part(
    `M-7 -26 C-18 -18 ${-21 - sway * 0.5} 0 ${-29 - sway} ${24 - sway * 0.4} Q${-22 - sway * 0.8} ${30 - sway * 0.3} ${-16 - sway * 0.6} ${25 - sway * 0.2} Q${-8 - sway * 0.4} 31 0 25 L8 -22Z`,
    colour,
  ) +
  tone(
    `M-8 -10 C-10 4 ${-12 - sway * 0.4} 14 ${-16 - sway * 0.6} ${24 - sway * 0.2} Q${-8 - sway * 0.4} 30 0 24 L4 -10Z`,
    '#000',
    0.25,
  ) +
  stroke(
    `M-13 -12 C${-17 - sway * 0.4} 2 ${-19 - sway * 0.6} 12 ${-23 - sway * 0.8} ${23 - sway * 0.3}`,
    '#fff',
    1.4,
    0.35,
  );

const QUIVER =
  part('M-16 -26 L-9 -28 L-4 -6 L-10 -4Z', '#7a5230') + stroke('M-15 -27 l-2 -6 M-11 -28 l-1 -7', '#f4ecd8', 2.4);

/** The armour on a shoulder, in the style of the figure's realm. */
const pauldron = (dress: Dress): string =>
  dress.realm === 'east'
    ? turn(-8, 0, 0, part('M-8 -5 H7 L8 10 H-9Z', dress.team) + stroke('M-7 0 H7 M-8 5 H7', dress.trim, 2))
    : part('M-8 3 C-9 -8 7 -9 8 2 Q0 7 -8 3Z', dress.realm === 'south' ? dress.trim : dress.metal) +
      stroke('M-6 2 Q0 5 6 1', dress.trim, 2);

/** A bow in the hand at `x` and `y`. While `joints.hold` is set, the other hand, at `pull`, holds the string. */
function bow([x, y]: Point, pull: Point, joints: Pose, dress: Dress): string {
  const angle = (joints.aim * Math.PI) / 180;
  /** A point of the bow, seen from the hand that holds it. */
  const at = (ahead: number, up: number): Point => [
    x + ahead * Math.cos(angle) + up * Math.sin(angle),
    y + ahead * Math.sin(angle) - up * Math.cos(angle),
  ];
  const top = at(-6, 25);
  const bottom = at(-6, -25);
  const isDrawn = joints.hold > 0.5;
  const nock: Point = isDrawn ? pull : [(top[0] + bottom[0]) / 2, (top[1] + bottom[1]) / 2];
  const wood = join([
    `M${top} Q${at(8, 14)} ${x} ${y} Q${at(8, -14)} ${bottom}`,
    dress.rank > 2 ? GOLD : '#a8713c',
    2.6,
  ]);
  const arrow = isDrawn
    ? join([path([nock, [x + 13, y]]), '#f4ecd8', 1.8]) + part(`M${x + 12} ${y - 3} l8 3 l-8 3Z`, dress.metal)
    : '';
  return stroke(path([top, nock, bottom]), '#f4ecd8', 1.5) + wood + arrow;
}

const isBare = (dress: Dress): boolean => dress.coat === 'hide';
/** Whether the arms are in armour, with pauldrons on the shoulders. */
const hasIronSleeves = (dress: Dress): boolean => dress.sleeve > 1;

/** Bare feet, iron boots for the highest rank, or leather. */
function bootColour(dress: Dress): string {
  if (isBare(dress)) return shade(dress.skin, 0.9);
  return dress.rank > 2 ? shade(dress.metal, 0.8) : '#5b4030';
}

/**
 * A leg from the hip to the ankle, with a foot that is turned down by `toe` degrees. `light` is below 1 for the leg on
 * the far side.
 */
function drawLeg(dress: Dress, hip: Point, ankleAt: Point, toe: number, light: number): string {
  const { girth = 1, tall = 0 } = dress;
  const boots = bootColour(dress);
  const trousers = isBare(dress) ? boots : '#6a5544';
  const [start, knee, ankle] = reach(hip, ankleAt, 11.9 + tall / 2, -1);
  const angle = (toe * Math.PI) / 180;
  const shin: Point = [(knee[0] + ankle[0]) / 2, (knee[1] + ankle[1]) / 2];
  const tip: Point = [ankle[0] + 6 * Math.cos(angle), ankle[1] + 1 + 6 * Math.sin(angle)];
  return join(
    [path([start, knee, ankle]), shade(trousers, light), 7 * girth],
    [path([shin, ankle, tip]), shade(boots, light), 6.5 * girth],
  );
}

interface Arm {
  shoulder: Point;
  hand: Point;
  drawing: string;
}

function sleeveColour(dress: Dress): string {
  if (isBare(dress)) return dress.skin;
  return hasIronSleeves(dress) ? dress.metal : dress.team;
}

/**
 * An arm in its sleeve, from the shoulder at `x` towards the wanted place of the hand. `light` is below 1 for the arm on
 * the far side.
 */
function drawArm(dress: Dress, x: number, to: Point, light: number): Arm {
  const { girth = 1 } = dress;
  const [shoulder, elbow, hand] = reach([x, -20], to, 10.5 * girth, 1);
  const hasBracer = dress.sleeve > 0 && !isBare(dress);
  const drawing = join(
    [path([shoulder, elbow, hand]), shade(sleeveColour(dress), light), 6.5 * girth],
    hasBracer && [path([elbow, hand]), shade(dress.metal, light * 0.9), 6.5 * girth],
  );
  return { shoulder, hand, drawing };
}

/** The hand of an arm. Hands are drawn after the weapon that they hold. */
function drawFist(dress: Dress, { hand: [x, y] }: Arm): string {
  const hasGlove = hasIronSleeves(dress) && !dress.face && !isBare(dress);
  const color = hasGlove ? dress.metal : dress.skin;
  return move(x, y, `<circle r="${3.9 * (dress.girth ?? 1)}" fill="${color}" stroke="${INK}" stroke-width="2"/>`);
}

/** Places a part of a portrait, such as its face, on the small figure. */
const fromPortrait = (drawing: string, joints: Pose): string => move(0, -31, turn(joints.head, 0, 8, drawing), 0.8);

/** The face of a hero's portrait, or a plain face with a helmet. */
function drawHead(dress: Dress, joints: Pose): string {
  if (dress.face) return fromPortrait(dress.face, joints);
  const head = plainFace(dress) + (helmets[dress.helmet] ?? helmets.none)(dress);
  return move(1, -37, turn(joints.head, 0, 10, head), (dress.girth ?? 1) > 1 ? 0.8 : 1);
}

/** The shield in front of the hand that holds it. */
function drawShield(dress: Dress, { hand: [x, y] }: Arm, joints: Pose): string {
  const shield = shields[Math.min(3, dress.rank)](dress);
  return move(x + 2, y, turn(-joints.lean / 2, 0, 0, shield), dress.face ? 1.05 : 0.95);
}

/** Everything above the hips, which are at 0,0. Drawn from the back to the front. */
function upperBody(dress: Dress, joints: Pose): string {
  const far = drawArm(dress, 5, [joints.fx, joints.fy], 0.8);
  const near = drawArm(dress, -4 * (dress.girth ?? 1), [joints.hx, joints.hy], 0.94);
  const isArcher = dress.weapon === 'bow';
  const belt = stroke('M-11 -3 Q1 0 12 -3', '#4d3420', 4) + stroke('M4 -2.4 H8', dress.trim, 4);
  const head = drawHead(dress, joints);
  return [
    dress.cape ? cape(dress.sway, dress.cape) : '',
    // The coat covers a head with the face of a portrait, and the far arm if it bears no shield. Other heads and arms are
    // drawn over the coat.
    isArcher ? QUIVER : '',
    dress.shield ? '' : far.drawing + (isArcher ? '' : drawFist(dress, far)),
    dress.face ? head : '',
    coats[dress.coat](dress),
    isBare(dress) ? '' : belt,
    dress.face ? '' : head,
    dress.shield ? far.drawing + drawShield(dress, far, joints) : '',
    isArcher
      ? bow(far.hand, near.hand, joints, dress) + drawFist(dress, far)
      : move(near.hand[0], near.hand[1], turn(dress.aim, 0, 0, weapons[dress.weapon](dress)), dress.arms ?? 1),
    near.drawing,
    hasIronSleeves(dress) ? move(near.shoulder[0], near.shoulder[1], pauldron(dress)) : '',
    dress.beard ? fromPortrait(dress.beard, joints) : '',
    drawFist(dress, near),
  ].join('');
}

/** Draws a person in the given pose. A rider sits on the place `seat` of his mount, which hides his far leg. */
function person(dress: Dress, joints: Pose, seat?: Point): string {
  const upper = turn(joints.lean, 0, 0, upperBody(dress, joints));
  if (seat) {
    const hip: Point = [joints.x * 0.5 + seat[0], joints.y * 0.6 + seat[1]];
    const stirrup: Point = [seat[0] + 11, seat[1] + 24];
    return move(hip[0], hip[1], upper) + drawLeg(dress, [hip[0] - 1, hip[1] + 2], stirrup, 0, 1);
  }
  const hip: Point = [joints.x, 14 + joints.y - (dress.tall ?? 0)];
  const leg = ([ahead, up, toe]: Foot, x: number, light: number): string =>
    drawLeg(dress, [hip[0] + x, hip[1] + 2], [ahead, 36.5 - up - Math.max(0, toe) * 0.1], toe, light);
  const [nearFoot, farFoot] = joints.feet;
  return leg(farFoot, 4, 0.78) + leg(nearFoot, -3, 1) + move(hip[0], hip[1], upper);
}

/** The whole equipment of a figure: what is `wanted`, else what its kind has, else what its rank has. */
function dressOf(kind: string, wanted: Partial<Dress>): Dress {
  const { helmets: helmetByRank, ...usual } = kinds[kind] ?? {};
  const rank = wanted.rank ?? 2;
  return {
    team: '#44699a',
    skin: '#e9bd92',
    hair: '#4a3120',
    weapon: 'sword',
    sway: 0,
    aim: 0,
    glow: 0,
    helmet: helmetByRank?.[rank] ?? 'kettle',
    rank,
    ...grades[rank],
    ...usual,
    ...wanted,
  };
}

/**
 * How far capes, plumes and tails swing back. They follow the body late, so this depends on how far the body has moved
 * since the moment before.
 */
function swayOf(dress: Dress, name: Move, phase: number, joints: Pose): number {
  const walks = name === 'walk';
  const isMounted = !!(dress.steed ?? dress.beast);
  // Walking repeats, so there is a moment before its beginning as well: 0.86 is 0.14 before the next round.
  const before = pose(name, Math.max(0, walks ? phase + 0.86 : phase - 0.12), dress.weapon);
  const headwind = isMounted ? 16 : 9;
  return (
    (walks ? headwind : 2) +
    3 * Math.sin(phase * 2 * Math.PI * (walks ? 2 : 1) - 1.2) +
    (joints.x - before.x) * 1.1 +
    (joints.lean - before.lean) * 0.5 -
    (joints.y - before.y) * 0.8
  );
}

/** A four-legged beast, with its rider if it is the steed of one. It rears up when it strikes or is hit. */
function mountWithRider(mount: string, dress: Dress, name: Move, phase: number, joints: Pose): string {
  const rearing = name === 'strike' ? -joints.x / 2 : name === 'hit' ? joints.lean * 0.3 : 0;
  const rider = dress.steed ? person(dress, { ...joints, x: 0 }, beasts[mount].seat) : '';
  const drawing = beast(mount, joints, phase, name === 'walk', dress) + rider;
  return move(joints.x * 0.6, -joints.hop * 0.7, turn(rearing, -18, 36, drawing));
}

/** Draws a creature, a beast with or without its rider, or a person on foot. */
function drawBody(dress: Dress, name: Move, phase: number, joints: Pose): string {
  if (dress.creature) return creatures[dress.creature](joints, phase, dress, name === 'walk');
  const mount = dress.steed ?? dress.beast;
  return mount ? mountWithRider(mount, dress, name, phase, joints) : person(dress, joints);
}

/**
 * A figure at one moment of a move (`phase`, from 0 to 1). The figure is 100 high around 0,0, and the ground is at y =
 * 40. `wanted` replaces parts of the usual equipment of its `kind`.
 */
export function figure(kind: string, wanted: Partial<Dress>, name: Move, phase: number): string {
  const dress = dressOf(kind, wanted);
  const joints = pose(name, phase, dress.weapon);
  dress.sway = swayOf(dress, name, phase, joints);
  dress.aim = joints.aim - joints.lean * 0.5;
  dress.glow = joints.glow;
  dress.rider = !!dress.steed;
  const body = drawBody(dress, name, phase, joints);
  const isLong = !!(dress.steed ?? dress.beast ?? dress.creature);
  const shadow = `<ellipse cx="${joints.roll / 3}" cy="40" rx="${(isLong ? 36 : 18) - joints.roll * 0.2}" ry="${isLong ? 6.5 : 5}" fill="#15100c" opacity=".3"/>`;
  // A creature has no legs to fall from: it only tips over a little.
  const roll = dress.creature ? joints.roll * 0.2 : joints.roll;
  const scale = (dress.big ?? 1) * (dress.scale ?? 1);
  return move(0, 40 - 40 * scale, shadow + turn(roll, isLong ? -24 : -12, 38, body), scale);
}
