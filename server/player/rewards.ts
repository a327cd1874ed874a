import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { together } from '../../src/core/together';
import { attributesOf, changeAttribute, changeAttributes, EXPERIENCE, GOLD, LEVEL } from './attributes';
import type { Context } from '../core/Context';
import { countDeed, Deed } from '../tasks/deeds';
import type { Player } from '../core/Player';
import { addOwed } from '../core/records';
import { need } from '../core/Refusal';
import { row } from '../core/tables';
import { experienceBonus } from '../lords/worldLevel';
import { translate } from '../core/translation';

export const ITEM = 3;
export const HERO = 4;
export const TROOP = 13;

type Giver = (context: Context, id: number, count: number) => void;
const givers = new Map<number, Giver>([[ITEM, giveItem]]);

/** How things of a type other than items reach the player. */
export function onReward(type: number, give: Giver): void {
  givers.set(type, give);
}

const itemGivers = new Map<number, Giver>();

/** How items of a type reach the player that do not lie in the bag by number. */
export function onItemType(type: number, give: Giver): void {
  itemGivers.set(type, give);
}

interface Piece {
  type: number;
  id: number;
  count: number;
}

/** Reads "type:id:count,…". */
export function parseRewards(text: string): Piece[] {
  return splitList(text).map((piece) => {
    const [type, id, count = 1] = piece.split(':').map(Number);
    return { type, id, count };
  });
}

/** "300 Food, 2 Iron" */
export const rewardsInWords = (text: string, between = ', '): string =>
  parseRewards(text)
    .map(({ id, count }) => `${count} ${row('ITEM', id)?.name}`)
    .join(between);

/** A reward or cost for several at once. */
export function multiplyRewards(text: string, count: number): string {
  return parseRewards(text)
    .map(({ type, id, count: each }) => `${type}:${id}:${each * count}`)
    .join(',');
}

export { together };

/** Gives what a reward text names, and tells the client. The text itself goes into the reply. */
export function give(context: Context, text: string): void {
  if (!text) return;
  if (context.spoils) {
    context.spoils.push(text);
    return;
  }
  context.given.push(text);
  for (const { type, id, count } of parseRewards(text)) {
    const giver = givers.get(type);
    if (!giver) throw new Error(`nothing gives rewards of type ${type}`);
    giver(context, id, count);
  }
}

/** An empty cost is none that could be paid. */
export function canPay(player: Player, cost: string): boolean {
  const parts = parseRewards(cost);
  return parts.length > 0 && parts.every(({ id, count }) => countInBag(player, id) >= count);
}

/** Takes what a cost text names; refuses when anything is missing, and then takes nothing. */
export function pay(context: Context, text: string): void {
  const gold = take(context, text);
  if (gold) countDeed(context, Deed.SPENT, gold);
}

/** Takes gold that may still come back: it counts as spent only when it is gone for good. */
export function holdGold(context: Context, gold: number): void {
  take(context, `${ITEM}:${GOLD}:${gold}`);
}

function take(context: Context, text: string): number {
  const sums = new Map<number, number>();
  for (const { id, count } of parseRewards(text)) sums.set(id, (sums.get(id) ?? 0) + count);
  for (const [id, count] of sums) need(count >= 0 && countInBag(context.player, id) >= count, Text.NOT_ENOUGH);
  for (const [id, count] of sums) if (count) giveItem(context, id, -count);
  return sums.get(GOLD) ?? 0;
}

/** Gold that was held, or paid for nothing, comes back by mail. `what` follows upon "Gold for". */
export function repayGold(context: Context, gold: number, what: string): void {
  addOwed(context, { [translate('Gold for {s1}', what)]: [`${ITEM}:${GOLD}:${gold}`] });
}

/** Amounts by item id. What is also an attribute stands there instead. */
export function bagOf(player: Player): Record<string, number> {
  return player.slice('bag', () => ({}));
}

export function countInBag(player: Player, id: number): number {
  return attributesOf(player)[id] ?? bagOf(player)[id] ?? 0;
}

/** The cost in an item; another one stands in for what the player lacks of it. */
export function withStandIn(player: Player, item: number, standIn: number, count: number): string {
  const own = Math.min(count, countInBag(player, item));
  return [own && `${ITEM}:${item}:${own}`, count > own && `${ITEM}:${standIn}:${count - own}`]
    .filter(Boolean)
    .join(',');
}

function giveItem(context: Context, id: number, count: number): void {
  const other = count > 0 && itemGivers.get(Number(row('ITEM', id)?.type));
  if (other) {
    other(context, id, count);
  } else if (id === EXPERIENCE) {
    giveExperience(context, Math.floor(count * gainOf(context)));
  } else if (Object.hasOwn(attributesOf(context.player), id)) {
    changeAttribute(context, id, count);
  } else {
    const items = bagOf(context.player);
    const now = (items[id] ?? 0) + count;
    need(now >= 0, Text.NOT_ENOUGH);
    if (now) items[id] = now;
    else delete items[id];
    context.push('ProtoItem_ItemUpdateReq', { itemInfo: [{ itemType: ITEM, itemId: id, num: now }] });
  }
}

/** By how much a player's experience counts at his present level. */
export const gainOf = ({ server, player }: Context): number =>
  1 + experienceBonus(server, attributesOf(player)[LEVEL]) / 10_000;

/** A reward text as screens show it that tell a bonus apart from what was given. */
export const withGain = (text: string, gain: number): string =>
  gain === 1
    ? text
    : parseRewards(text)
        .map(({ type, id, count }) => `${type}:${id}:${id === EXPERIENCE ? Math.floor(count * gain) : count}`)
        .join(',');

/** Experience counts within the level; each new level brings its own reward. */
function giveExperience(context: Context, amount: number): void {
  const all = attributesOf(context.player);
  let level = all[LEVEL];
  let experience = all[EXPERIENCE] + amount;
  const rewards: string[] = [];
  for (
    let next = row('USERLV', level + 1);
    next && next.exp > 0 && experience >= next.exp;
    next = row('USERLV', level + 1)
  ) {
    experience -= next.exp;
    level++;
    rewards.push(next.rewards);
  }
  changeAttributes(context, { [EXPERIENCE]: experience - all[EXPERIENCE], [LEVEL]: level - all[LEVEL] });
  for (const text of rewards) give(context, text);
}
