import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig as Data } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { cellKey } from '../../src/fieldmap/grid';
import { MONSTER_ID_BASE } from '../../src/fieldmap/rules';
import { isOutranked, sameGroup } from '../../src/player/buffRules';
import { priceOf } from '../../src/shop/shopRules';
import { CityState } from '../../src/worldmap/cityRules';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Request } from '../../src/proto/Proto';
import { onBasicBonus } from '../player/bonuses';
import { startAutomaticBuilding, needAutomaticTime } from '../home/builders';
import { cityById, cityRow, isNormal } from '../cities/cities';
import type { Context } from '../core/Context';
import { givePiece, pieceEntry, type BagEntry } from './equipment';
import { postOf } from '../court/court';
import { hidingPlace } from '../field/hidingPlace';
import { sendSite } from '../field/marches';
import { OWN_REALM } from '../field/realms';
import { FULL_HEALTH } from '../field/March';
import { addSite } from '../field/sites';
import { HUNTED_LEVEL } from '../field/marchSteps';
import { isOpen } from '../player/functions';
import { afterEachAnswer, on } from '../core/handlers';
import { heroById, heroesOf, troopsOf } from '../heroes/heroes';
import { legionByUid, legionOf, membershipOf } from '../legion/legions';
import { playersOf } from '../legion/legionShares';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { give, HERO, ITEM, countInBag, pay, parseRewards, multiplyRewards, TROOP } from '../player/rewards';
import { type Row, numberSetting, row, table } from '../core/tables';
import { lowerLevel } from '../cities/cityBattles';
import { sendHeroProps } from '../heroes/heroRequests';

/** Values of `funid`, as in `RULES`. */
const USE_FIXED = 4;
const USE_FOREMAN = 120;
const USE_DEMOTION = 116;

interface Use {
  item: Row<'ITEM'>;
  count: number;
  /** How many of the `count` items the player buys with this request. */
  bought: number;
  /** The player's choice, such as a reward from a box. */
  choice: string;
}

/** Result of using an item. Rules only compute it and may refuse: nothing has been taken or given yet. */
interface Outcome {
  gives?: string;
  /** Price in addition to the item itself. */
  costs?: string;
  effect?: () => void;
}

type Rule = (use: Use, context: Context) => Outcome;

/** The rewards among which the player chooses when he opens this box. */
function choicesIn(box: string): string[] {
  return splitList(row('CHOOSE_BOX', box)?.item);
}

/** Gives a random reward from the item's boxes. */
const useRandomBox: Rule = ({ item, count }) => {
  const boxes = splitList(item.data);
  const rewards = [...table('RATE_BOX').values()]
    .filter(({ box }) => boxes.includes(String(box)))
    .map(({ item: reward }) => reward);
  need(rewards.length);
  const randomReward = () => rewards[Math.floor(Math.random() * rewards.length)];
  return { gives: Array.from({ length: count }, randomReward).join(',') };
};

const useFixedBox: Rule = ({ item, count }) => ({ gives: multiplyRewards(item.data, count) });

const useChoiceBox: Rule = ({ item, count, choice }) => {
  need(choicesIn(item.data).includes(choice));
  return { gives: multiplyRewards(choice, count) };
};

/** Gives fixed rewards, and one choice from each of several boxes: "reward,…|box,…". */
const useMixedBox: Rule = ({ item, count, choice }) => {
  const [rewards, boxList = ''] = item.data.split('|');
  const boxes = splitList(boxList);
  const choices = splitList(choice);
  need(boxes.length === choices.length && boxes.every((box, i) => choicesIn(box).includes(choices[i])));
  return { gives: multiplyRewards([...splitList(rewards), ...choices].join(','), count) };
};

/** Gives another copy of a hero or troop type that the player owns and that has the item's quality: "kind:quality". */
const useCopy: Rule = ({ item, count, choice }, { player }) => {
  const [kind, quality] = item.data.split(':');
  const [chosenUnit] = parseRewards(choice);
  const isForHeroes = kind === 'heroquality';
  need(chosenUnit?.type === (isForHeroes ? HERO : TROOP));
  const { type, id } = chosenUnit;
  const unitQuality = isForHeroes ? row('HERO', id)?.potential : row('ARMY', id)?.quality;
  need(ownsUnit(player, type, id) && Number(unitQuality) === Number(quality));
  return { gives: Array.from({ length: count }, () => `${type}:${id}:1`).join(',') };
};

/**
 * Exchanges souls of a hero for souls of another hero of the same quality. Standards of troop types are exchanged in
 * the same way. The item's data are "…,kind,quality,amount", the choice is "given souls,received souls".
 */
const useTrade: Rule = ({ item, count, choice }) => {
  const [, isForTroops, quality, amount] = item.data.split(',').map(Number);
  const [given, received, ...more] = parseRewards(choice);
  const tradable = new Set(
    isForTroops
      ? [...table('ARMY').values()].filter((troop) => troop.quality === quality).map(({ needSoul }) => needSoul)
      : [...table('HERO').values()].filter((hero) => hero.potential === quality).map(({ needSoul }) => needSoul),
  );
  need(count === 1 && given && received && !more.length && given.id !== received.id);
  need([given, received].every((souls) => souls.count === amount && tradable.has(souls.id)));
  return { costs: `${ITEM}:${given.id}:${amount}`, gives: `${ITEM}:${received.id}:${amount}` };
};

/** Merges parts of something, such as of a map. The item's data are "number of parts,product". */
const useMerge: Rule = ({ item, count }) => {
  const [partsText, product] = item.data.split(',');
  const parts = Number(partsText);
  need(count >= parts && count % parts === 0, Text.TOO_FEW_TO_MERGE);
  return { gives: multiplyRewards(product, count / parts) };
};

/** Group and grade of a buff in one number. Of the buffs of a group, only the one with the highest grade works. */
const gradeOf = (id: string) => row('HBUFF', id)?.gp ?? 0;
const hasStronger = (context: Context, buff: Row<'HBUFF'>) =>
  isOutranked(buff.gp, Object.keys(buffsOf(context)).map(gradeOf));

/** End of a buff that never ends, in the list of running buffs. */
const NEVER = -1;

/** When a buff ends, in milliseconds. If the same buff is already running, the new time follows the remaining one. */
function endOfBuff(context: Context, buff: Row<'HBUFF'>, count: number): number {
  const isEndless = buff.time < 0;
  if (isEndless) return NEVER;
  const currentEnd = buffsOf(context)[buff.id] ?? 0;
  const start = Math.max(context.now, currentEnd / 1000);
  return Math.floor((start + buff.time * count) * 1000);
}

/** Starts or extends a buff, which strengthens the player's heroes for some time, and sends the change. */
function addBuff(context: Context, buff: Row<'HBUFF'>, count: number): void {
  const end = endOfBuff(context, buff, count);
  const buffs = buffsOf(context);
  prolongWeakerBuffs(buffs, buff, buff.time * count);
  buffs[buff.id] = end;
  context.push('ProtoBuff_BuffGetItemBuffsReq', { itemBuffs: toBigInts({ [buff.id]: buffs[buff.id] }) });
  sendHeroProps(context, Object.values(heroesOf(context.player)));
}

const useBuff: Rule = ({ item, count }, context) => {
  const buff = row('HBUFF', item.data);
  need(buff);
  need(!hasStronger(context, buff), Text.STRONGER_EFFECT);
  return { effect: () => addBuff(context, buff, count) };
};

/** Weaker buffs of the same group do not work while a stronger one does, so they last longer by its time. */
function prolongWeakerBuffs(buffs: ReturnType<typeof buffsOf>, stronger: Row<'HBUFF'>, seconds: number): void {
  for (const id of Object.keys(buffs)) {
    const isOfGroup = sameGroup(gradeOf(id), stronger.gp);
    if (isOfGroup && buffs[id] !== NEVER) buffs[id] += seconds * 1000;
  }
}

/** Message that a player has used an item which strengthens others too. */
function noticeOfBuff({ server, player, now }: Context, { item, count }: Use, buff: Row<'HBUFF'>) {
  const { legion } = membershipOf(player);
  return {
    itemId: item.id,
    usedPlayerUid: player.uid,
    usedPlayerName: profileOf(player).name,
    serverId: OWN_REALM,
    useNum: count,
    factionUid: legion,
    factionJob: legionByUid(server, legion)?.members[player.uid]?.job ?? 0,
    endTime: Math.floor((now + buff.time * count) * 1000),
  };
}

/** Gives a buff to the player and to `receivers`. All of them see who has used the item. */
function shareBuff(usedItem: Use, context: Context, receivers: Iterable<Player>): Outcome {
  const { server, player } = context;
  const buff = row('HBUFF', usedItem.item.data);
  need(buff);
  need(!hasStronger(context, buff), Text.STRONGER_EFFECT);
  const notice = noticeOfBuff(context, usedItem, buff);
  const giveBuff = (receiver: Context) => {
    // A player with a stronger buff keeps it, and only gets the notice.
    if (!hasStronger(receiver, buff)) addBuff(receiver, buff, usedItem.count);
    receiver.push('ProtoItem_ItemBuffNoticeReq', notice);
  };
  const giveToAll = () => {
    giveBuff(context);
    for (const other of new Set(receivers)) if (other !== player) changePlayer(server, other, giveBuff);
  };
  // `effect` runs when the item has been taken from the player's bag.
  return { effect: giveToAll };
}

/** Strengthens all members of the player's legion. */
const useLegionBuff: Rule = (use, context) => {
  need(membershipOf(context.player).legion, Text.NO_LEGION);
  const members = playersOf(legionOf(context)!).flatMap((uid) => context.server.playerByUid(uid) ?? []);
  return shareBuff(use, context, members);
};

/** Strengthens all online players. Only players with a post at court may use it. */
const useRealmBuff: Rule = (use, context) => {
  const { server, player } = context;
  need(postOf(server, player.uid), Text.NO_PERMISSION);
  const onlinePlayers = [...server.everyone].flatMap((connection) => connection.player ?? []);
  return shareBuff(use, context, onlinePlayers);
};

/**
 * Places a monster on the field map: of the level that the player chooses, or of the highest level that he can attack.
 */
const useMonsterCall: Rule = ({ item, count, choice }, { server, player }) => {
  need(isOpen(player, FunctionManageIdx.RMAP), Text.NOT_OPEN);
  const [lowest, highest] = item.data.split(',').map(Number);
  const isChosen = item.funid === Data.ITEM_USE_FUNID_110;
  const highestAttackable = countInBag(player, HUNTED_LEVEL) + 1;
  // A chosen level has the form "0:level:0".
  const level = isChosen ? Number(choice.split(':')[1]) : Math.min(highest, highestAttackable);
  const monster = MONSTER_ID_BASE + level;
  need(count === 1 && level >= lowest && level <= highest && row('HLMAPELEMENT', monster));
  const { x, y } = hidingPlace(server);
  return {
    effect: () => {
      const called = { by: player.uid, item: item.id, at: server.now };
      addSite(server, cellKey(x, y), { id: monster, left: 0, health: FULL_HEALTH, opened: [], called });
      sendSite(server, cellKey(x, y));
    },
  };
};

/** Starts automatic building. Its time limit does not apply to items that the player buys with this request. */
const useForeman: Rule = ({ item, count, bought }, context) => {
  const seconds = Number(item.data);
  if (count > bought) needAutomaticTime(context, seconds * (count - bought));
  return { effect: () => startAutomaticBuilding(context, seconds * count) };
};

/** Lowers the level of a city that the player's legion does not own, so that it is easier to conquer. */
const useDemotion: Rule = ({ count, choice }, { server, player }) => {
  const city = cityById(server, Number(choice));
  need(city && isNormal(city.id) && (!city.owner || city.owner !== membershipOf(player).legion));
  need(city.state <= CityState.DECLARED, Text.NOT_DURING_WAR);
  need(city.level - count >= cityRow(city.id).cityLvMin);
  return { effect: () => lowerLevel(server, city, count) };
};

/** How an item is used, by its column `funid`. */
const RULES: Record<number, Rule> = {
  [Data.ITEM_USE_FUNID_1]: useRandomBox,
  [Data.ITEM_USE_FUNID_2]: useRandomBox,
  [Data.ITEM_USE_FUNID_11]: useRandomBox,
  [USE_FIXED]: useFixedBox,
  [Data.ITEM_USE_FUNID_101]: useFixedBox,
  [Data.ITEM_USE_FUNID_3]: useChoiceBox,
  [Data.ITEM_USE_FUNID_13]: useChoiceBox,
  [Data.ITEM_USE_FUNID_5]: useMixedBox,
  [Data.ITEM_USE_FUNID_14]: useCopy,
  [Data.ITEM_USE_FUNID_15]: useTrade,
  [Data.ITEM_USE_FUNID_108]: useMerge,
  [Data.ITEM_USE_FUNID_111]: useBuff,
  [USE_FOREMAN]: useForeman,
  [USE_DEMOTION]: useDemotion,
  [Data.ITEM_USE_FUNID_113]: useLegionBuff,
  [Data.ITEM_USE_FUNID_115]: useRealmBuff,
  [Data.ITEM_USE_FUNID_110]: useMonsterCall,
  [Data.ITEM_USE_FUNID_114]: useMonsterCall,
};

/** Items of these kinds can be used in any number at once. */
const ANY_NUMBER: readonly number[] = [USE_FIXED, Data.ITEM_USE_FUNID_108];

/** Shops in which every player can buy missing items without a limit. */
const OPEN_SHOPS: readonly number[] = [
  Data.SHOP_TYPE_RES_BUNDLE,
  Data.SHOP_TYPE_EQUIP_MATERIAL,
  Data.SHOP_TYPE_BUILD_AUTO_CREATE,
];

/** Running buffs and their end in milliseconds; -1 never ends. */
function buffsOf({ player, now }: Context): Record<string, number> {
  const buffs = player.slice<Record<string, number>>('itemBuffs', () => ({}));
  for (const [id, end] of Object.entries(buffs)) if (end >= 0 && end <= now * 1000) delete buffs[id];
  return buffs;
}

function toBigInts(buffs: Record<string, number>): Record<string, bigint> {
  return Object.fromEntries(Object.entries(buffs).map(([id, end]) => [id, BigInt.asUintN(64, BigInt(end))]));
}

/** Running buffs strengthen the player's heroes. Only the strongest buff of each group works. */
onBasicBonus((player) => {
  const running = Object.keys(player.slice<Record<string, number>>('itemBuffs', () => ({})));
  const grades = running.map(gradeOf);
  return running
    .filter((id) => !isOutranked(gradeOf(id), grades))
    .map((id) => row('HBUFF', id)?.prop)
    .filter(Boolean)
    .join(',');
});

/** When a buff has ended, heroes lose its attributes. A weaker buff of the same group may take effect. */
afterEachAnswer((context) => {
  const { player } = context;
  const running = Object.keys(player.slice('itemBuffs', () => ({})));
  const remaining = running.length ? buffsOf(context) : {};
  const ended = running.filter((id) => !(id in remaining));
  if (!ended.length) return;
  // The client removes buffs that end at 0.
  const itemBuffs = toBigInts({ ...remaining, ...Object.fromEntries(ended.map((id) => [id, 0])) });
  context.pushAfter('ProtoBuff_BuffGetItemBuffsReq', { itemBuffs });
  sendHeroProps(context, Object.values(heroesOf(player)));
});

on('ProtoBuff_BuffGetItemBuffsReq', (_request, context) => ({ itemBuffs: toBigInts(buffsOf(context)) }));

/** Price of missing items. `shopId` is the product that contains them: one item, or several in a pack. */
function shopPrice(shopId: number, itemId: number, count: number): string {
  const product = row('SHOP', shopId);
  const [sold] = parseRewards(product?.item ?? '');
  need(product && OPEN_SHOPS.includes(product.type));
  need(sold?.type === ITEM && sold.id === itemId);
  const packs = count / sold.count;
  need(Number.isInteger(packs));
  return priceOf(product, packs);
}

function ownsUnit(player: Player, type: number, id: number): boolean {
  return type === HERO ? !!heroById(player, id) : type === TROOP && !!troopsOf(player)[id];
}

/** Gives several items of equipment. Each has an entry of its own in the reward window, with its random attributes. */
const giveEquipment = (context: Context, id: number, count: number): BagEntry[] =>
  Array.from({ length: count }, () => pieceEntry(context.player, givePiece(context, id)));

/**
 * Gives rewards and returns the entries of the reward window. Equal rewards share an entry, but a hero who was new has
 * another entry than the same hero given again.
 */
function giveAndList(context: Context, rewards: string): BagEntry[] {
  const { player } = context;
  const countedEntries = new Map<string, BagEntry & { num: number }>();
  const equipmentEntries: BagEntry[] = [];
  for (const { type, id, count } of parseRewards(rewards)) {
    const isEquipment = type === ITEM && Number(row('ITEM', id)?.type) === Data.ITEM_TYPE_EQUIP;
    if (isEquipment) {
      equipmentEntries.push(...giveEquipment(context, id, count));
      continue;
    }
    // `owned` is 1 if the player has had this hero or troop type before.
    const owned = Number(ownsUnit(player, type, id));
    const key = `${type}:${id}:${owned}`;
    const entry = countedEntries.get(key) ?? { itemType: type, itemId: id, num: 0, owned };
    entry.num += count;
    countedEntries.set(key, entry);
    give(context, `${type}:${id}:${count}`);
  }
  return [...countedEntries.values(), ...equipmentEntries];
}

type UsedItem = Request<'ProtoItem_ItemUseItemReq'>['itemInfo'][number];

/**
 * Refuses the use of items that the player cannot use or does not have. With the same request he can buy those that are
 * missing in his bag. The returned cost has the items from his bag and the price of the bought ones.
 */
function needUsable(
  { player }: Context,
  { itemId, num, buyNum: boughtCount, shopId }: UsedItem,
  choice: string,
): Use & { cost: string } {
  const countFromBag = Number(num);
  const count = countFromBag + boughtCount;
  const item = needUsableItem(player, itemId, count);
  need(countInBag(player, itemId) >= countFromBag, Text.NOT_ENOUGH);
  const price = boughtCount ? shopPrice(shopId, itemId, boughtCount) : '';
  // `pay` ignores an empty price.
  return { item, count, bought: boughtCount, choice, cost: `${ITEM}:${itemId}:${num},${price}` };
}

/** Refuses an item that players cannot use, not in this number, or not at the player's level. Returns its row. */
function needUsableItem(player: Player, itemId: number, count: number): Row<'ITEM'> {
  const item = row('ITEM', itemId);
  need(item && RULES[item.funid] && count > 0);
  // Parts are materials, but players merge them by using them.
  const isPart = item.funid === Data.ITEM_USE_FUNID_108;
  need(item.type === Data.ITEM_TYPE_USE || isPart);
  const isNumberLimited = !ANY_NUMBER.includes(item.funid);
  need(!isNumberLimited || count <= numberSetting(Setting.MOST_USED_AT_ONCE));
  need(attributesOf(player)[LEVEL] >= item.useLv, Text.NOT_OPEN);
  return item;
}

/** Uses one or more kinds of items from the bag. Missing items are bought. */
on('ProtoItem_ItemUseItemReq', ({ itemInfo: usedItems, itemDefStr: choice }, context) => {
  const isEachListedOnce = new Set(usedItems.map(({ itemId }) => itemId)).size === usedItems.length;
  need(usedItems.length && isEachListedOnce);
  const uses = usedItems.map((used) => needUsable(context, used, choice));
  const outcomes = uses.map((use) => RULES[use.item.funid](use, context));
  const costs = [...uses.map(({ cost }) => cost), ...outcomes.map((outcome) => outcome.costs)];
  pay(context, costs.filter(Boolean).join(','));
  for (const { effect } of outcomes) effect?.();
  const rewards = outcomes.map(({ gives }) => gives).filter(Boolean);
  return { itemInfo: giveAndList(context, rewards.join(',')) };
});
