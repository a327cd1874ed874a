import { attributesOf, changeAttributes, VIP_EXPERIENCE, VIP_LEVEL } from './attributes';
import type { Context } from '../core/Context';
import { table } from '../core/tables';

const POINTS_FOR_MONEY = 10;

/** Each unit of money counts towards the next VIP levels. */
export function addVipPoints(context: Context, money: number): void {
  const all = attributesOf(context.player);
  const points = money * POINTS_FOR_MONEY;
  const level = [...table('VIP').values()].findLast(({ needGold }) => needGold <= all[VIP_EXPERIENCE] + points)!.id;
  changeAttributes(context, { [VIP_EXPERIENCE]: points, [VIP_LEVEL]: Math.max(0, level - all[VIP_LEVEL]) });
}
