import { GOLD, join, part, path, type Point, stroke } from './drawing';
import { type Dress, HIGHEST_RANK } from './equipment';
import type { Pose } from './poses';

export const quiver = (): string =>
  part('M-16 -26 L-9 -28 L-4 -6 L-10 -4Z', '#7a5230') + stroke('M-15 -27 l-2 -6 M-11 -28 l-1 -7', '#f4ecd8', 2.4);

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
export function bow(grip: Point, pull: Point, joints: Pose, dress: Dress): string {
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
