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
import { onBasicBonus } from '../player/bonuses';
import { startAutomaticBuilding, needAutomaticTime } from '../home/builders';
import { cityById, cityRow, isNormal } from '../cities/cities';
import type { Context } from '../core/Context';
import { givePiece, pieceEntry, type BagEntry } from './equipment';
import { postOf } from '../court/court';
import { hidingPlace } from '../field/hidingPlace';
import { sendSite } from '../field/marches';
import { OWN_REALM } from '../field/realms';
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

function boxOf(id: string): string[] {
  return splitList(row('CHOOSE_BOX', id)?.item);
}

const useRandomBox: Rule = ({ item, count }) => {
  const boxes = splitList(item.data);
  const contents = [...table('RATE_BOX').values()]
    .filter((one) => boxes.includes(String(one.box)))
    .map((one) => one.item);
  need(contents.length);
  return {
    gives: Array.from({ length: count }, () => contents[Math.floor(Math.random() * contents.length)]).join(','),
  };
};

const useFixedBox: Rule = ({ item, count }) => ({ gives: multiplyRewards(item.data, count) });

const useChoiceBox: Rule = ({ item, count, choice }) => {
  need(boxOf(item.data).includes(choice));
  return { gives: multiplyRewards(choice, count) };
};

/** Gives fixed rewards, and one choice from each of several boxes. */
const useMixedBox: Rule = ({ item, count, choice }) => {
  const [rewards, boxes = ''] = item.data.split('|');
  const choices = splitList(choice);
  need(
    splitList(boxes).length === choices.length && splitList(boxes).every((box, i) => boxOf(box).includes(choices[i])),
  );
  return { gives: multiplyRewards([...splitList(rewards), ...choices].join(','), count) };
};

/** Gives another copy of a hero or troop type that the player owns. */
const useCopy: Rule = ({ item, count, choice }, { player }) => {
  const [kind, grade] = item.data.split(':');
  const [chosenOne] = parseRewards(choice);
  const ofHeroes = kind === 'heroquality';
  need(chosenOne?.type === (ofHeroes ? HERO : TROOP));
  const { id } = chosenOne;
  const fits = ofHeroes
    ? Object.values(heroesOf(player)).some((hero) => hero.id === id) &&
      Number(row('HERO', id)?.potential) === Number(grade)
    : !!troopsOf(player)[id] && Number(row('ARMY', id)?.quality) === Number(grade);
  need(fits);
  return { gives: Array.from({ length: count }, () => `${chosenOne.type}:${id}:1`).join(',') };
};

/**
 * Exchanges souls of heroes for souls of other heroes of the same quality. Standards of troop types are exchanged in
 * the same way.
 */
const useTrade: Rule = ({ item, count, choice }) => {
  const [, kind, grade, number] = item.data.split(',').map(Number);
  const [out, back, ...more] = parseRewards(choice);
  const tradable = new Set(
    kind
      ? [...table('ARMY').values()].filter((one) => one.quality === grade).map((one) => one.needSoul)
      : [...table('HERO').values()].filter((one) => one.potential === grade).map((one) => one.needSoul),
  );
  need(count === 1 && out && back && !more.length && out.id !== back.id);
  need([out, back].every((one) => one.count === number && tradable.has(one.id)));
  return { costs: `${ITEM}:${out.id}:${number}`, gives: `${ITEM}:${back.id}:${number}` };
};

const useMerge: Rule = ({ item, count }) => {
  const [each, product] = item.data.split(',');
  need(count >= Number(each) && count % Number(each) === 0, Text.TOO_FEW_TO_MERGE);
  return { gives: multiplyRewards(product, count / Number(each)) };
};

const gradeOf = (id: string) => row('HBUFF', id)?.gp ?? 0;
const hasStronger = (context: Context, buff: Row<'HBUFF'>) =>
  isOutranked(buff.gp, Object.keys(buffsOf(context)).map(gradeOf));

function addBuff(context: Context, buff: Row<'HBUFF'>, count: number): void {
  const buffs = buffsOf(context);
  // The remaining time of the same buff is added. Weaker buffs of its group continue afterwards.
  const from = Math.max(context.now, (buffs[buff.id] ?? 0) / 1000);
  for (const id of Object.keys(buffs))
    if (sameGroup(gradeOf(id), buff.gp) && buffs[id] > 0) buffs[id] += buff.time * count * 1000;
  buffs[buff.id] = buff.time < 0 ? -1 : Math.floor((from + buff.time * count) * 1000);
  context.push('ProtoBuff_BuffGetItemBuffsReq', { itemBuffs: toBigInts({ [buff.id]: buffs[buff.id] }) });
  sendHeroProps(context, Object.values(heroesOf(context.player)));
}

const useBuff: Rule = ({ item, count }, context) => {
  const buff = row('HBUFF', item.data);
  need(buff);
  need(!hasStronger(context, buff), Text.STRONGER_EFFECT);
  return { effect: () => addBuff(context, buff, count) };
};

/** Gives a buff to other players too, and sends them the name of the player who has used the item. */
function shareBuff({ item, count }: Use, context: Context, receivers: Iterable<Player>): Outcome {
  const { server, player, now } = context;
  const buff = row('HBUFF', item.data);
  need(buff);
  need(!hasStronger(context, buff), Text.STRONGER_EFFECT);
  const { legion } = membershipOf(player);
  const notice = {
    itemId: item.id,
    usedPlayerUid: player.uid,
    usedPlayerName: profileOf(player).name,
    serverId: OWN_REALM,
    useNum: count,
    factionUid: legion,
    factionJob: legionByUid(server, legion)?.members[player.uid]?.job ?? 0,
    endTime: Math.floor((now + buff.time * count) * 1000),
  };
  const help = (one: Context) => {
    if (!hasStronger(one, buff)) addBuff(one, buff, count);
    one.push('ProtoItem_ItemBuffNoticeReq', notice);
  };
  return {
    effect: () => {
      help(context);
      for (const other of new Set(receivers)) if (other !== player) changePlayer(server, other, help);
    },
  };
}

const useLegionBuff: Rule = (use, context) => {
  need(membershipOf(context.player).legion, Text.NO_LEGION);
  return shareBuff(
    use,
    context,
    playersOf(legionOf(context)!).flatMap((uid) => context.server.playerByUid(uid) ?? []),
  );
};

/** Strengthens all online players. Only players with a post at court may use it. */
const useRealmBuff: Rule = (use, context) => {
  const { server, player } = context;
  need(postOf(server, player.uid), Text.NO_PERMISSION);
  return shareBuff(
    use,
    context,
    [...server.everyone].flatMap((line) => line.player ?? []),
  );
};

/**
 * Places a monster on the field map: of the level that the player chooses, or of the highest level that he can attack.
 */
const useMonsterCall: Rule = ({ item, count, choice }, { server, player }) => {
  need(isOpen(player, FunctionManageIdx.RMAP), Text.NOT_OPEN);
  const [lowest, highest] = item.data.split(',').map(Number);
  const chooses = item.funid === Data.ITEM_USE_FUNID_110;
  const level = chooses ? Number(choice.split(':')[1]) : Math.min(highest, countInBag(player, HUNTED_LEVEL) + 1);
  need(count === 1 && level >= lowest && level <= highest && row('HLMAPELEMENT', MONSTER_ID_BASE + level));
  const { x, y } = hidingPlace(server);
  return {
    effect: () => {
      const site = { id: MONSTER_ID_BASE + level, left: 0, health: 10000, opened: [] };
      addSite(server, cellKey(x, y), { ...site, called: { by: player.uid, item: item.id, at: server.now } });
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
  const itemBuffs = toBigInts({ ...remaining, ...Object.fromEntries(ended.map((id) => [id, 0])) });
  context.pushAfter('ProtoBuff_BuffGetItemBuffsReq', { itemBuffs });
  sendHeroProps(context, Object.values(heroesOf(player)));
});

on('ProtoBuff_BuffGetItemBuffsReq', (_request, context) => ({ itemBuffs: toBigInts(buffsOf(context)) }));

/** Price of missing items in the shop that the request names. */
function shopPrice(shopId: number, itemId: number, count: number): string {
  const goods = row('SHOP', shopId);
  const [sold] = parseRewards(goods?.item ?? '');
  need(
    goods && OPEN_SHOPS.includes(goods.type) && sold?.type === ITEM && sold.id === itemId && count % sold.count === 0,
  );
  return priceOf(goods, count / sold.count);
}

function ownsUnit(player: Player, type: number, id: number): boolean {
  return type === HERO ? !!heroById(player, id) : type === TROOP && !!troopsOf(player)[id];
}

/**
 * Gives rewards and returns the entries of the reward window. Each item of equipment has an entry with its own
 * attributes.
 */
function giveAndList(context: Context, text: string): BagEntry[] {
  const { player } = context;
  const sums = new Map<string, BagEntry & { num: number }>();
  const made: BagEntry[] = [];
  for (const { type, id, count } of parseRewards(text)) {
    if (type === ITEM && Number(row('ITEM', id)?.type) === Data.ITEM_TYPE_EQUIP) {
      for (let i = 0; i < count; i++) made.push(pieceEntry(player, givePiece(context, id)));
      continue;
    }
    const owned = Number(ownsUnit(player, type, id));
    const key = `${type}:${id}:${owned}`;
    const sum = sums.get(key) ?? { itemType: type, itemId: id, num: 0, owned };
    sum.num += count;
    sums.set(key, sum);
    give(context, `${type}:${id}:${count}`);
  }
  return [...sums.values(), ...made];
}

on('ProtoItem_ItemUseItemReq', ({ itemInfo, itemDefStr }, context) => {
  const { player } = context;
  need(itemInfo.length && new Set(itemInfo.map(({ itemId }) => itemId)).size === itemInfo.length);
  const uses = itemInfo.map(({ itemId, num, buyNum, shopId }) => {
    const item = row('ITEM', itemId);
    const count = Number(num) + buyNum;
    need(item && RULES[item.funid] && count > 0);
    need(item.type === Data.ITEM_TYPE_USE || item.funid === Data.ITEM_USE_FUNID_108);
    need(ANY_NUMBER.includes(item.funid) || count <= numberSetting(Setting.MOST_USED_AT_ONCE));
    need(attributesOf(player)[LEVEL] >= item.useLv, Text.NOT_OPEN);
    need(countInBag(player, itemId) >= Number(num), Text.NOT_ENOUGH);
    return {
      item,
      count,
      bought: buyNum,
      choice: itemDefStr,
      cost: `${ITEM}:${itemId}:${num},${buyNum ? shopPrice(shopId, itemId, buyNum) : ''}`,
    };
  });
  const outcomes = uses.map((use) => RULES[use.item.funid](use, context));
  pay(context, [...uses.map(({ cost }) => cost), ...outcomes.map(({ costs }) => costs)].filter(Boolean).join(','));
  for (const { effect } of outcomes) effect?.();
  return {
    itemInfo: giveAndList(
      context,
      outcomes
        .map(({ gives }) => gives)
        .filter(Boolean)
        .join(','),
    ),
  };
});
