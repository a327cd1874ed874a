import { colourOf, type Relief } from '../relief/relief';
import { beast } from './beasts';
import { bossHeads } from './bossHeads';
import { bow, quiver } from './bow';
import { cape } from './cape';
import { creatures } from './creatures';
import { fine, INK, join, move, outline, part, path, type Point, shade, stroke, turn, type Piece } from './drawing';
import { coats, type Dress, grades, helmets, kinds, plainFace, shields, HIGHEST_RANK, Sleeve } from './equipment';
import { GROUND_Y, type Limb } from './limbs';
import { type Move, pose, type Pose } from './poses';
import { weapons } from './weapons';
import { Bend, reach } from './reach';
import type { Foot } from './walking';
import { beasts } from './beastShapes';

/** The armour on a shoulder, in the style of the figure's realm. */
const pauldron = (dress: Dress): string =>
  dress.realm === 'east'
    ? turn(-8, 0, 0, part('M-8 -5 H7 L8 10 H-9Z', dress.team) + stroke('M-7 0 H7 M-8 5 H7', dress.trim, 2))
    : part('M-8 3 C-9 -8 7 -9 8 2 Q0 7 -8 3Z', dress.realm === 'south' ? dress.trim : dress.metal) +
      stroke('M-6 2 Q0 5 6 1', dress.trim, 2);

/** Heights of the hips, and of an ankle on the ground, as y. */
const HIP_Y = 14;
const ANKLE_Y = 36.5;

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

/** The upper edge of a boot, across the leg. */
function cuff([topX, topY]: Point, [ankleX, ankleY]: Point, colour: string): string {
  const length = Math.hypot(ankleX - topX, ankleY - topY);
  const [acrossX, acrossY] = [((ankleY - topY) / length) * 3.2, ((topX - ankleX) / length) * 3.2];
  const edge = path([
    [topX - acrossX, topY - acrossY],
    [topX + acrossX, topY + acrossY],
  ]);
  return stroke(edge, INK, 4.4) + stroke(edge, colour, 2.6);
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
  return (
    join(
      [path([start, knee, ankle]), shade(legColour, light), 7 * girth],
      [path([topOfBoot, ankle, toesOf(ankle, toeDown)]), shade(footColour, light), 6.5 * girth],
    ) + fine(isBare(dress) ? '' : cuff(topOfBoot, ankle, shade(dress.trim, light)))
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
  const fist = `<circle r="${3.9 * (dress.girth ?? 1)}" fill="${color}" stroke="${INK}" stroke-width="2"/>`;
  return move(x, y, fist + fine(stroke('M-.4 -1.7 H3.4 M-.2 0 H3.8 M-.4 1.7 H3.4', INK, 0.6, 0.7)));
}

/** Places a part of a portrait, such as its face, on the small figure. */
const fromPortrait = (drawing: string, joints: Pose): string =>
  move(
    0,
    -35,
    turn(joints.head, 0, 8, `<g transform="translate(-39 -42) scale(.0735)" fill="none">${drawing}</g>`),
    0.8,
  );

/** Width of the outlines of hats and beards, in units of the portrait. */
const HAT_OUTLINE = 28;
const withHatOutline = (drawing: string): string =>
  `<g stroke="${INK}" stroke-width="${HAT_OUTLINE}" stroke-linejoin="round" stroke-linecap="round">${drawing}</g>`;

/** The face of a hero's portrait, or a plain face with a helmet. */
function drawHead(dress: Dress, joints: Pose): string {
  const { face, headgear = '' } = dress;
  if (face) {
    // The face is drawn twice: the first copy makes the outline.
    const outlineOfFace = `<g stroke="${INK}" stroke-width="${outline * 12}" stroke-linejoin="round">${face}</g>`;
    return fromPortrait(outlineOfFace + face + withHatOutline(headgear), joints);
  }
  const boss = bossHeads[dress.helmet];
  const head = boss ? boss(dress) : plainFace(dress) + (helmets[dress.helmet] ?? helmets.none)(dress);
  return move(1, -37, turn(joints.head, 0, 10, head), (dress.girth ?? 1) > 1 ? 0.8 : 1);
}

/** The shield in front of the hand that holds it. */
function drawShield(dress: Dress, { hand: [x, y] }: Arm, joints: Pose): string {
  const shield = shields[Math.min(HIGHEST_RANK, dress.rank)](dress);
  return move(x + 2, y, turn(-joints.lean / 2, 0, 0, shield), dress.face ? 1.05 : 0.95);
}

const belt = ({ trim }: Dress): string => stroke('M-11 -3 Q1 0 12 -3', '#4d3420', 4) + stroke('M4 -2.4 H8', trim, 4);

/** The weapon in the near hand. A bow is in the far hand, and the near hand draws it. */
function drawWeapon(dress: Dress, near: Arm, far: Arm, joints: Pose): Limb {
  if (dress.weapon === 'bow')
    return {
      name: 'bow',
      drawing: bow(far.hand, near.hand, joints, dress) + drawFist(dress, far),
      joint: far.shoulder,
    };
  const weapon = turn(dress.aim, 0, 0, weapons[dress.weapon](dress));
  return {
    name: 'weapon',
    drawing: move(near.hand[0], near.hand[1], weapon, dress.weaponScale ?? 1),
    joint: near.hand,
  };
}

/** The far arm without a shield. The hand of an archer is drawn with the bow that it holds. */
const farArmWithHand = (dress: Dress, far: Arm): string =>
  far.drawing + (dress.weapon === 'bow' ? '' : drawFist(dress, far));

const HIPS: Point = [0, 0];
const NECK: Point = [0, -26];

/** What a figure carries on its back. The hips are at 0,0. */
const drawBack = (dress: Dress): Limb => ({
  name: 'cape',
  drawing: (dress.cape ? cape(dress) : '') + (dress.weapon === 'bow' ? quiver() : ''),
  joint: NECK,
});

/** Everything else above the hips, which are at 0,0. Drawn from the back to the front. */
function upperBody(dress: Dress, joints: Pose): Limb[] {
  const farArm = drawArm(dress, 'far', [joints.farHandX, joints.farHandY]);
  const nearArm = drawArm(dress, 'near', [joints.handX, joints.handY]);
  const head: Limb = { name: 'head', drawing: drawHead(dress, joints), joint: NECK };
  const coat = coats[dress.coat](dress) + (isBare(dress) ? '' : belt(dress));
  const body: Limb = { name: 'body', drawing: coat, joint: HIPS };
  const shoulderPiece = hasIronSleeves(dress) ? move(...nearArm.shoulder, pauldron(dress)) : '';
  const limbs: (Limb | false | undefined | '')[] = [
    // The far arm is behind the body, unless it holds a shield.
    !dress.shield && { name: 'farArm', drawing: farArmWithHand(dress, farArm), joint: farArm.shoulder },
    // The coat covers the neck of a portrait. Plain heads have no neck.
    ...(dress.face ? [head, body] : [body, head]),
    dress.shield && {
      name: 'shield',
      drawing: farArm.drawing + drawShield(dress, farArm, joints),
      joint: farArm.shoulder,
    },
    drawWeapon(dress, nearArm, farArm, joints),
    { name: 'arm', drawing: nearArm.drawing + shoulderPiece, joint: nearArm.shoulder },
    // The beard lies on the shoulder.
    dress.beard && { name: 'beard', drawing: fromPortrait(withHatOutline(dress.beard), joints), joint: NECK },
    { name: 'hand', drawing: drawFist(dress, nearArm), joint: nearArm.shoulder },
  ];
  return limbs.filter((limb) => !!limb);
}

/** Moves limbs of the upper body to the hips of the figure, which leans forward or back. */
const onHips = (limbs: Limb[], { lean }: Pose, hipX: number, hipY: number): Limb[] =>
  limbs.map(({ name, drawing, joint: [x, y] }) => ({
    name,
    drawing: move(hipX, hipY, turn(lean, 0, 0, drawing)),
    joint: [hipX + x, hipY + y],
  }));

/** The ankle rises by this for each degree by which the toes point down. */
const ANKLE_RISE = 0.1;

/** Where a leg begins. `hipX` and `hipY` are the middle of both hips. */
const legStart = (side: Side, hipX: number, hipY: number): Point => [hipX + (side === 'far' ? 4 : -3), hipY + 2];

/** Draws a person on foot. The legs are in front of the cape. */
function walker(dress: Dress, joints: Pose): Limb[] {
  const hipX = joints.x;
  const hipY = HIP_Y + joints.y - (dress.longerLegs ?? 0);
  const leg = (side: Side, { ahead, up, toeDown }: Foot) => {
    const ankleY = ANKLE_Y - up - Math.max(0, toeDown) * ANKLE_RISE;
    return drawLeg(dress, side, legStart(side, hipX, hipY), [ahead, ankleY], toeDown);
  };
  const [nearFoot, farFoot] = joints.feet;
  return [
    ...onHips([drawBack(dress)], joints, hipX, hipY),
    { name: 'legs', drawing: leg('far', farFoot) + leg('near', nearFoot), joint: [0, GROUND_Y] },
    ...onHips(upperBody(dress, joints), joints, hipX, hipY),
  ];
}

/** Draws a rider on the place `seat` of his mount, which hides his far leg. */
function rider(dress: Dress, joints: Pose, [seatX, seatY]: Point): Limb[] {
  const hipY = joints.y * 0.6 + seatY;
  const stirrup: Point = [seatX + 11, seatY + 24];
  const nearLeg = drawLeg(dress, 'near', [seatX - 1, hipY + 2], stirrup, 0);
  return [
    ...onHips([drawBack(dress), ...upperBody(dress, joints)], joints, seatX, hipY),
    { name: 'nearLeg', drawing: nearLeg, joint: [seatX, hipY] },
  ];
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
  return pose(name, earlierPhase, dress.hold ?? dress.weapon);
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

const drawLimbs = (limbs: Limb[]): string => limbs.map(({ drawing }) => drawing).join('');

/** A four-legged beast, with its rider if it is the steed of one. */
const mountWithRider = (mount: string, dress: Dress, name: Move, phase: number, joints: Pose): Limb[] => [
  ...beast(mount, joints, phase, name === 'walk', dress),
  ...(dress.steed ? rider(dress, joints, beasts[mount].seat) : []),
];

/** Draws a creature, a beast with or without its rider, or a person on foot. */
function drawBody(dress: Dress, name: Move, phase: number, joints: Pose): string {
  if (dress.creature) return creatures[dress.creature](joints, phase, dress, name === 'walk');
  const mount = mountOf(dress);
  if (!mount) return drawLimbs(walker(dress, joints));
  const body = drawLimbs(mountWithRider(mount, dress, name, phase, joints));
  // A beast rears up when it strikes or is hit.
  const rearing = name === 'strike' ? -joints.x / 2 : name === 'hit' ? joints.lean * 0.3 : 0;
  return move(joints.x * 0.6, -joints.hop * 0.7, turn(rearing, -18, 36, body));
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

/** The equipment of a figure at one moment of a move, and its joints. */
function dressedPose(kind: string, wanted: Partial<Dress>, name: Move, phase: number): { dress: Dress; joints: Pose } {
  const equipment = dressOf(kind, wanted);
  const joints = pose(name, phase, equipment.hold ?? equipment.weapon);
  // Clothes and weapons are drawn from `dress` alone, so it also has their state at this moment.
  const dress: Dress = {
    ...equipment,
    sway: swayOf(equipment, name, phase, joints),
    aim: joints.aim - joints.lean * 0.5,
    glow: joints.glow,
    rider: !!equipment.steed,
  };
  return { dress, joints };
}

const scaleOf = ({ heroScale = 1, scale = 1 }: Dress): number => heroScale * scale;
/** How light gives volume to a figure that is drawn with `scale` pixels per unit. */
export function reliefOf(kind: string, wanted: Partial<Dress>, scale: number): Relief {
  const dress = dressOf(kind, wanted);
  return { scale: scale * scaleOf(dress), skin: colourOf(dress.skin) };
}

/** Scales a drawing. Feet stay on the ground at any scale. */
const scaleFromGround = (drawing: string, scale: number): string =>
  move(0, GROUND_Y - GROUND_Y * scale, drawing, scale);

/**
 * A figure at one moment of a move (`phase`, from 0 to 1). The figure is 100 high around 0,0, and the ground is at y =
 * 40. `wanted` replaces parts of the usual equipment of its `kind`.
 */
export function figure(kind: string, wanted: Partial<Dress>, name: Move, phase: number): string {
  const { dress, joints } = dressedPose(kind, wanted, name, phase);
  const body = fall(dress, joints, drawBody(dress, name, phase, joints));
  return scaleFromGround(shadowOf(joints, !isOnTwoLegs(dress)) + body, scaleOf(dress));
}

/** The limbs of a standing figure, from the back to the front. A creature is drawn as a whole. */
export function limbsOf(kind: string, wanted: Partial<Dress>): Limb[] {
  const { dress, joints } = dressedPose(kind, wanted, 'stand', 0);
  const mount = mountOf(dress);
  const limbs: Limb[] = dress.creature
    ? [{ name: 'body', drawing: drawBody(dress, 'stand', 0, joints), joint: [0, GROUND_Y] }]
    : mount
      ? mountWithRider(mount, dress, 'stand', 0, joints)
      : walker(dress, joints);
  const scale = scaleOf(dress);
  return limbs.map(({ name, drawing, joint: [x, y] }) => ({
    name,
    drawing: scaleFromGround(drawing, scale),
    joint: [x * scale, GROUND_Y + (y - GROUND_Y) * scale],
  }));
}
