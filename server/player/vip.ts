import { attributesOf, changeAttributes, VIP_EXPERIENCE, VIP_LEVEL } from './attributes';
import type { Context } from '../core/Context';
import { table } from '../core/tables';

const POINTS_PER_MONEY_UNIT = 10;

/** Adds VIP experience for a payment, and raises the VIP level if it is reached. */
export function addVipPoints(context: Context, money: number): void {
  const attributes = attributesOf(context.player);
  const points = money * POINTS_PER_MONEY_UNIT;
  const level = [...table('VIP').values()].findLast(
    ({ needGold }) => needGold <= attributes[VIP_EXPERIENCE] + points,
  )!.id;
  changeAttributes(context, { [VIP_EXPERIENCE]: points, [VIP_LEVEL]: Math.max(0, level - attributes[VIP_LEVEL]) });
}
