import { beast, beasts } from './beasts';
import { creatures } from './creatures';
import { GOLD, INK, join, move, part, path, type Point, shade, stroke, tone, turn, type Piece } from './drawing';
import {
  coats,
  type Dress,
  grades,
  helmets,
  kinds,
  plainFace,
  shields,
  weapons,
  HIGHEST_RANK,
  Sleeve,
} from './equipment';
import { type Foot, type Move, pose, type Pose, reach, Bend } from './poses';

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

/** An arrow from the drawn string to a little ahead of the hand that holds the bow. */
const arrow = (string: Point, [x, y]: Point, dress: Dress): string =>
  join([path([string, [x + 13, y]]), '#f4ecd8', 1.8]) + part(`M${x + 12} ${y - 3} l8 3 l-8 3Z`, dress.metal);

/** Points of a bow by their distances from the hand that holds it: towards the target, and up along the bow. */
const pointsOfBow =
  ([x, y]: Point, degrees: number) =>
  (ahead: number, up: number): Point => {
    const angle = (degrees * Math.PI) / 180;
    return [x + ahead * Math.cos(angle) + up * Math.sin(angle), y + ahead * Math.sin(angle) - up * Math.cos(angle)];
  };

/** A bow in the hand `grip`. When it is drawn, the other hand, at `pull`, holds the string and an arrow. */
function bow(grip: Point, pull: Point, joints: Pose, dress: Dress): string {
  const at = pointsOfBow(grip, joints.aim);
  const [upperTip, lowerTip] = [at(-6, 25), at(-6, -25)];
  // Between the grip and each tip, the wood bends towards the target.
  const [upperBend, lowerBend] = [at(8, 14), at(8, -14)];
  const wood = `M${upperTip} Q${upperBend} ${grip[0]} ${grip[1]} Q${lowerBend} ${lowerTip}`;
  const woodColour = dress.rank >= HIGHEST_RANK ? GOLD : '#a8713c';
  const isDrawn = joints.hold > 0.5;
  const betweenTips: Point = [(upperTip[0] + lowerTip[0]) / 2, (upperTip[1] + lowerTip[1]) / 2];
  const string = path([upperTip, isDrawn ? pull : betweenTips, lowerTip]);
  return stroke(string, '#f4ecd8', 1.5) + join([wood, woodColour, 2.6]) + (isDrawn ? arrow(pull, grip, dress) : '');
}

/** Heights of the hips, of an ankle on the ground, and of the ground itself, as y. */
const HIP_Y = 14;
const ANKLE_Y = 36.5;
const GROUND_Y = 40;

const isBare = (dress: Dress): boolean => dress.coat === 'hide';
const hasIronSleeves = (dress: Dress): boolean => dress.sleeve === Sleeve.IRON;

/** Bare feet, iron boots for the highest rank, or leather. */
function bootColour(dress: Dress): string {
  if (isBare(dress)) return shade(dress.skin, 0.9);
  return dress.rank > 2 ? shade(dress.metal, 0.8) : '#5b4030';
}

/** The figure looks to the right. Its far arm and leg are behind the body, and darker. */
type Side = 'near' | 'far';

/** Length of the thigh, and of the lower leg. */
const LEG_BONE_LENGTH = 11.9;
const FOOT_LENGTH = 6;

/** The end of a foot whose toes point down by `toeDown` degrees. */
function toesOf([ankleX, ankleY]: Point, toeDown: number): Point {
  const angle = (toeDown * Math.PI) / 180;
  return [ankleX + FOOT_LENGTH * Math.cos(angle), ankleY + 1 + FOOT_LENGTH * Math.sin(angle)];
}

/** A leg from the hip towards an ankle that may be out of reach. The toes point down by `toeDown` degrees. */
function drawLeg(dress: Dress, side: Side, hip: Point, wantedAnkle: Point, toeDown: number): string {
  const { girth = 1, longerLegs = 0 } = dress;
  const light = side === 'far' ? 0.78 : 1;
  const footColour = bootColour(dress);
  const legColour = isBare(dress) ? footColour : '#6a5544';
  const boneLength = LEG_BONE_LENGTH + longerLegs / 2;
  const [start, knee, ankle] = reach(hip, wantedAnkle, boneLength, Bend.AHEAD);
  const topOfBoot: Point = [(knee[0] + ankle[0]) / 2, (knee[1] + ankle[1]) / 2];
  return join(
    [path([start, knee, ankle]), shade(legColour, light), 7 * girth],
    [path([topOfBoot, ankle, toesOf(ankle, toeDown)]), shade(footColour, light), 6.5 * girth],
  );
}

/** Height of the shoulders above the hips, as y. */
const SHOULDER_Y = -20;

interface Arm {
  shoulder: Point;
  hand: Point;
  drawing: string;
}

function sleeveColour(dress: Dress): string {
  if (isBare(dress)) return dress.skin;
  return hasIronSleeves(dress) ? dress.metal : dress.team;
}

/** Draws an arm that reaches for `wantedHand`, or as far towards it as the arm is long. */
function drawArm(dress: Dress, side: Side, wantedHand: Point): Arm {
  // How thick the figure is.
  const { girth = 1 } = dress;
  const shoulderX = side === 'far' ? 5 : -4 * girth;
  const boneLength = 10.5 * girth;
  const width = 6.5 * girth;
  const [shoulder, elbow, hand] = reach([shoulderX, SHOULDER_Y], wantedHand, boneLength, Bend.BACK);
  const brightness = side === 'far' ? 0.8 : 0.94;
  const sleeve: Piece = [path([shoulder, elbow, hand]), shade(sleeveColour(dress), brightness), width];
  // Covers the lower arm.
  const bracer: Piece = [path([elbow, hand]), shade(dress.metal, brightness * 0.9), width];
  const hasBracer = dress.sleeve !== Sleeve.CLOTH && !isBare(dress);
  return { shoulder, hand, drawing: join(sleeve, hasBracer && bracer) };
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
  const shield = shields[Math.min(HIGHEST_RANK, dress.rank)](dress);
  return move(x + 2, y, turn(-joints.lean / 2, 0, 0, shield), dress.face ? 1.05 : 0.95);
}

const belt = ({ trim }: Dress): string => stroke('M-11 -3 Q1 0 12 -3', '#4d3420', 4) + stroke('M4 -2.4 H8', trim, 4);

/** The weapon in the near hand. A bow is in the far hand, and the near hand draws it. */
function drawWeapon(dress: Dress, near: Arm, far: Arm, joints: Pose): string {
  if (dress.weapon === 'bow') return bow(far.hand, near.hand, joints, dress) + drawFist(dress, far);
  const weapon = weapons[dress.weapon](dress);
  return move(near.hand[0], near.hand[1], turn(dress.aim, 0, 0, weapon), dress.weaponScale ?? 1);
}

/** What a figure carries on its back. */
const drawBack = (dress: Dress): string =>
  (dress.cape ? cape(dress.sway, dress.cape) : '') + (dress.weapon === 'bow' ? QUIVER : '');

/** The far arm without a shield. The hand of an archer is drawn with the bow that it holds. */
const farArmWithHand = (dress: Dress, far: Arm): string =>
  far.drawing + (dress.weapon === 'bow' ? '' : drawFist(dress, far));

/** The near arm with its hand. The beard lies on the shoulder. */
const nearArmWithHand = (dress: Dress, near: Arm, joints: Pose): string =>
  near.drawing +
  (hasIronSleeves(dress) ? move(near.shoulder[0], near.shoulder[1], pauldron(dress)) : '') +
  (dress.beard ? fromPortrait(dress.beard, joints) : '') +
  drawFist(dress, near);

/** Everything above the hips, which are at 0,0. Drawn from the back to the front. */
function upperBody(dress: Dress, joints: Pose): string {
  const farArm = drawArm(dress, 'far', [joints.farHandX, joints.farHandY]);
  const nearArm = drawArm(dress, 'near', [joints.handX, joints.handY]);
  const head = drawHead(dress, joints);
  // The coat covers the neck of a portrait. Plain heads have no neck.
  const [headBehindCoat, headAboveCoat] = dress.face ? [head, ''] : ['', head];
  // The far arm is behind the body, unless it holds a shield.
  const [armBehindBody, armWithShield] = dress.shield
    ? ['', farArm.drawing + drawShield(dress, farArm, joints)]
    : [farArmWithHand(dress, farArm), ''];
  return [
    drawBack(dress),
    armBehindBody,
    headBehindCoat,
    coats[dress.coat](dress),
    isBare(dress) ? '' : belt(dress),
    headAboveCoat,
    armWithShield,
    drawWeapon(dress, nearArm, farArm, joints),
    nearArmWithHand(dress, nearArm, joints),
  ].join('');
}

const leaningBody = (dress: Dress, joints: Pose): string => turn(joints.lean, 0, 0, upperBody(dress, joints));

/** The ankle rises by this for each degree by which the toes point down. */
const ANKLE_RISE = 0.1;

/** Where a leg begins. `hipX` and `hipY` are the middle of both hips. */
const legStart = (side: Side, hipX: number, hipY: number): Point => [hipX + (side === 'far' ? 4 : -3), hipY + 2];

/** Draws a person on foot. */
function walker(dress: Dress, joints: Pose): string {
  const hipX = joints.x;
  const hipY = HIP_Y + joints.y - (dress.longerLegs ?? 0);
  const leg = (side: Side, { ahead, up, toeDown }: Foot) => {
    const ankleY = ANKLE_Y - up - Math.max(0, toeDown) * ANKLE_RISE;
    return drawLeg(dress, side, legStart(side, hipX, hipY), [ahead, ankleY], toeDown);
  };
  const [nearFoot, farFoot] = joints.feet;
  return leg('far', farFoot) + leg('near', nearFoot) + move(hipX, hipY, leaningBody(dress, joints));
}

/** Draws a rider on the place `seat` of his mount, which hides his far leg. */
function rider(dress: Dress, joints: Pose, [seatX, seatY]: Point): string {
  const hipY = joints.y * 0.6 + seatY;
  const stirrup: Point = [seatX + 11, seatY + 24];
  return move(seatX, hipY, leaningBody(dress, joints)) + drawLeg(dress, 'near', [seatX - 1, hipY + 2], stirrup, 0);
}

/**
 * The whole equipment of a figure: what is `wanted`, else what its kind has, else what its rank has. Only the helmet
 * depends on both kind and rank.
 */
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

/** The pose of a figure a little earlier in its move. */
function earlierPose(dress: Dress, name: Move, phase: number): Pose {
  // Walking repeats, so a moment 0.86 later is the same as one 0.14 earlier, also at the beginning.
  const earlierPhase = name === 'walk' ? phase + 0.86 : Math.max(0, phase - 0.12);
  return pose(name, earlierPhase, dress.weapon);
}

/** The beast that a figure rides, or the beast that the figure itself is. */
const mountOf = ({ steed, beast: ownBody }: Dress): string | undefined => steed ?? ownBody;

/** How far the wind blows clothes back. The wind is stronger the faster a figure moves. */
function windFor(dress: Dress, name: Move): number {
  if (name !== 'walk') return 2;
  return mountOf(dress) ? 16 : 9;
}

/**
 * How far capes, plumes and tails swing back: by the wind, and because they follow each movement of the body a little
 * late.
 */
function swayOf(dress: Dress, name: Move, phase: number, joints: Pose): number {
  // While the figure walks, clothes swing once with each of its two steps.
  const swingsInMove = name === 'walk' ? 2 : 1;
  const delayInRadians = 1.2;
  const flutter = 3 * Math.sin(phase * 2 * Math.PI * swingsInMove - delayInRadians);
  const earlier = earlierPose(dress, name, phase);
  const movedAhead = joints.x - earlier.x;
  const leantAhead = joints.lean - earlier.lean;
  const movedDown = joints.y - earlier.y;
  return windFor(dress, name) + flutter + movedAhead * 1.1 + leantAhead * 0.5 - movedDown * 0.8;
}

/** A four-legged beast, with its rider if it is the steed of one. It rears up when it strikes or is hit. */
function mountWithRider(mount: string, dress: Dress, name: Move, phase: number, joints: Pose): string {
  const rearing = name === 'strike' ? -joints.x / 2 : name === 'hit' ? joints.lean * 0.3 : 0;
  const drawing =
    beast(mount, joints, phase, name === 'walk', dress) + (dress.steed ? rider(dress, joints, beasts[mount].seat) : '');
  return move(joints.x * 0.6, -joints.hop * 0.7, turn(rearing, -18, 36, drawing));
}

/** Draws a creature, a beast with or without its rider, or a person on foot. */
function drawBody(dress: Dress, name: Move, phase: number, joints: Pose): string {
  if (dress.creature) return creatures[dress.creature](joints, phase, dress, name === 'walk');
  const mount = mountOf(dress);
  return mount ? mountWithRider(mount, dress, name, phase, joints) : walker(dress, joints);
}

/** The shadow of a figure. While the figure falls backwards (`roll` below 0), its shadow gets longer and follows it. */
const shadowOf = ({ roll }: Pose, isLong: boolean): string =>
  `<ellipse cx="${roll / 3}" cy="${GROUND_Y}" rx="${(isLong ? 36 : 18) - roll * 0.2}" ry="${isLong ? 6.5 : 5}" fill="#15100c" opacity=".3"/>`;

const isOnTwoLegs = ({ steed, beast: ownBody, creature }: Dress): boolean => !(steed ?? ownBody ?? creature);

/** Turns a figure that falls around its heels. A creature has no legs to fall from: it only tips over a little. */
function fall(dress: Dress, { roll }: Pose, body: string): string {
  const heelX = isOnTwoLegs(dress) ? -12 : -24;
  const heelY = 38;
  return turn(dress.creature ? roll * 0.2 : roll, heelX, heelY, body);
}

/**
 * A figure at one moment of a move (`phase`, from 0 to 1). The figure is 100 high around 0,0, and the ground is at y =
 * 40. `wanted` replaces parts of the usual equipment of its `kind`.
 */
export function figure(kind: string, wanted: Partial<Dress>, name: Move, phase: number): string {
  const equipment = dressOf(kind, wanted);
  const joints = pose(name, phase, equipment.weapon);
  // Clothes and weapons are drawn from `dress` alone, so it also has their state at this moment.
  const dress: Dress = {
    ...equipment,
    sway: swayOf(equipment, name, phase, joints),
    aim: joints.aim - joints.lean * 0.5,
    glow: joints.glow,
    rider: !!equipment.steed,
  };
  const body = fall(dress, joints, drawBody(dress, name, phase, joints));
  const scale = (dress.heroScale ?? 1) * (dress.scale ?? 1);
  // Feet stay on the ground at any scale.
  const shiftY = GROUND_Y - GROUND_Y * scale;
  return move(0, shiftY, shadowOf(joints, !isOnTwoLegs(dress)) + body, scale);
}
