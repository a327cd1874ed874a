import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { mergeRewards } from '../../src/core/mergeRewards';
import { attributesOf, changeAttribute, changeAttributes, EXPERIENCE, GOLD, LEVEL } from './attributes';
import type { Context } from '../core/Context';
import { countDeed, Deed } from '../tasks/deeds';
import type { Player } from '../core/Player';
import { addOwed } from '../core/records';
import { need } from '../core/Refusal';
import { row } from '../core/tables';
import { experienceBonus } from '../lords/worldLevel';
import { translate } from '../core/translation';

// Rewards and costs are texts: "type:id:count,…". `give` gives what such a text lists, and `pay` takes it. Resources,
// attributes and experience are items too. Features that have other kinds of rewards register how these are given.

export const ITEM = 3;
export const HERO = 4;
export const TROOP = 13;

// Reward texts

interface Reward {
  type: number;
  id: number;
  count: number;
}

/** Parses a reward text: "type:id:count,…". */
export function parseRewards(text: string): Reward[] {
  return splitList(text).map((piece) => {
    const [type, id, count = 1] = piece.split(':').map(Number);
    return { type, id, count };
  });
}

export { mergeRewards };

/** Multiplies all amounts of a reward or cost text. */
export function multiplyRewards(text: string, count: number): string {
  return parseRewards(text)
    .map(({ type, id, count: each }) => `${type}:${id}:${each * count}`)
    .join(',');
}

/** A reward text for players to read: "300 Food, 2 Iron". */
export const rewardsInWords = (text: string, between = ', '): string =>
  parseRewards(text)
    .map(({ id, count }) => `${count} ${row('ITEM', id)?.name}`)
    .join(between);

// Giving

/** Gives the rewards in a text, and pushes the changes to the client. */
export function give(context: Context, text: string): void {
  if (!text) return;
  // The player has left the battle that earns these rewards, so they are sent by mail.
  if (context.rewardsForMail) {
    context.rewardsForMail.push(text);
    return;
  }
  context.given.push(text);
  for (const { type, id, count } of parseRewards(text)) {
    const giver = givers.get(type);
    if (!giver) throw new Error(`nothing gives rewards of type ${type}`);
    giver(context, id, count);
  }
}

type Giver = (context: Context, id: number, count: number) => void;

const givers = new Map<number, Giver>([[ITEM, giveItem]]);

/** Adds the function that gives rewards of a type other than items. */
export function onReward(type: number, give: Giver): void {
  givers.set(type, give);
}

/** Gives `count` items to the player, or takes them if `count` is negative. Resources and experience are items too. */
function giveItem(context: Context, id: number, count: number): void {
  // Items such as equipment are not counted in the bag: each piece has its own state.
  const giveSpecialItem = count > 0 && itemGivers.get(Number(row('ITEM', id)?.type));
  if (giveSpecialItem) giveSpecialItem(context, id, count);
  else if (id === EXPERIENCE) giveExperience(context, Math.floor(count * experienceFactor(context)));
  else if (Object.hasOwn(attributesOf(context.player), id)) changeAttribute(context, id, count);
  else changeBag(context, id, count);
}

const itemGivers = new Map<number, Giver>();

/** Adds the function that gives items of a type that are not simply counted in the bag. */
export function onItemType(type: number, give: Giver): void {
  itemGivers.set(type, give);
}

/** Changes the number of an item in the player's bag and sends it to the client. Refuses to go below 0. */
function changeBag(context: Context, id: number, count: number): void {
  const items = bagOf(context.player);
  const total = (items[id] ?? 0) + count;
  need(total >= 0, Text.NOT_ENOUGH);
  if (total) items[id] = total;
  else delete items[id];
  context.push('ProtoItem_ItemUpdateReq', { itemInfo: [{ itemType: ITEM, itemId: id, num: total }] });
}

// Taking

/** Whether the player has everything in a cost text. False for an empty text. */
export function canPay(player: Player, cost: string): boolean {
  const parts = parseRewards(cost);
  return parts.length > 0 && parts.every(({ id, count }) => countInBag(player, id) >= count);
}

/** Takes everything in a cost text, or refuses and takes nothing if something is missing. */
export function pay(context: Context, text: string): void {
  const gold = take(context, text);
  if (gold) countDeed(context, Deed.SPENT, gold);
}

/** Takes gold that may be returned later. It does not count as spent yet. */
export function holdGold(context: Context, gold: number): void {
  take(context, `${ITEM}:${GOLD}:${gold}`);
}

/** Takes everything in a cost text, and returns how much gold was in it. Refuses if something is missing. */
function take(context: Context, text: string): number {
  // A text can contain the same item several times, so the sums are compared with the bag.
  const sums = new Map<number, number>();
  for (const { id, count } of parseRewards(text)) sums.set(id, (sums.get(id) ?? 0) + count);
  for (const [id, count] of sums) need(count >= 0 && countInBag(context.player, id) >= count, Text.NOT_ENOUGH);
  for (const [id, count] of sums) if (count) giveItem(context, id, -count);
  return sums.get(GOLD) ?? 0;
}

/**
 * Returns gold by mail that was held by `holdGold`, or paid for something that the player could not use. `what`
 * completes the text "Gold for …".
 */
export function repayGold(context: Context, gold: number, what: string): void {
  addOwed(context, { [translate('Gold for {s1}', what)]: [`${ITEM}:${GOLD}:${gold}`] });
}

/** The cost in one item. Missing pieces are replaced by the item `standIn`. */
export function withStandIn(player: Player, item: number, standIn: number, count: number): string {
  const available = Math.min(count, countInBag(player, item));
  return [available && `${ITEM}:${item}:${available}`, count > available && `${ITEM}:${standIn}:${count - available}`]
    .filter(Boolean)
    .join(',');
}

// The bag

/** Amounts by item id. Items that are also attributes are counted in `attributesOf`. */
export function bagOf(player: Player): Record<string, number> {
  return player.slice('bag', () => ({}));
}

export function countInBag(player: Player, id: number): number {
  return attributesOf(player)[id] ?? bagOf(player)[id] ?? 0;
}

// Experience

/** The factor on all experience that the player receives at his present level. */
export const experienceFactor = ({ server, player }: Context): number =>
  1 + experienceBonus(server, attributesOf(player)[LEVEL]) / 10_000;

/** A reward text with the factor applied to its experience, for windows that show the bonus separately. */
export const withExperienceFactor = (text: string, gain: number): string =>
  gain === 1
    ? text
    : parseRewards(text)
        .map(({ type, id, count }) => `${type}:${id}:${id === EXPERIENCE ? Math.floor(count * gain) : count}`)
        .join(',');

/**
 * Adds experience, and raises the player's level as often as it suffices. Each new level costs experience and has its
 * own reward.
 */
function giveExperience(context: Context, amount: number): void {
  const { [LEVEL]: levelBefore, [EXPERIENCE]: experienceBefore } = attributesOf(context.player);
  let level = levelBefore;
  let experience = experienceBefore + amount;
  const levelRewards: string[] = [];
  let nextLevel = row('USERLV', level + 1);
  while (nextLevel && nextLevel.exp > 0 && experience >= nextLevel.exp) {
    experience -= nextLevel.exp;
    level++;
    levelRewards.push(nextLevel.rewards);
    nextLevel = row('USERLV', level + 1);
  }
  changeAttributes(context, { [EXPERIENCE]: experience - experienceBefore, [LEVEL]: level - levelBefore });
  for (const reward of levelRewards) give(context, reward);
}
