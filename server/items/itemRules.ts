import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig as Data } from '../../src/core/GameDataConfig';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { cellKey } from '../../src/fieldmap/grid';
import { MONSTER_ID_BASE } from '../../src/fieldmap/rules';
import { CityState } from '../../src/worldmap/cityRules';
import { startAutomaticBuilding, needAutomaticTime } from '../home/builders';
import { cityById, cityRow, isNormal } from '../cities/cities';
import type { Context } from '../core/Context';
import { postOf } from '../court/court';
import { hidingPlace } from '../field/hidingPlace';
import { sendSite } from '../field/marchUpdates';
import { OWN_REALM } from '../field/realms';
import { FULL_HEALTH } from '../field/March';
import { addSite } from '../field/sites';
import { HUNTED_LEVEL } from '../field/monsterFights';
import { isOpen } from '../player/functions';
import { heroById } from '../heroes/heroes';
import { troopsOf } from '../troops/troops';
import { legionByUid, legionOf, membershipOf } from '../legion/legions';
import { playersOf } from '../legion/legionShares';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { HERO, ITEM, countInBag, parseRewards, multiplyRewards, TROOP } from '../player/rewards';
import { type Row, row, table } from '../core/tables';
import { lowerLevel } from '../cities/battlefields';
import { hasStrongerBuff, addBuff } from './itemBuffs';

// What each kind of item does. A rule checks the use of an item and computes what the player gets; nothing is taken or
// given yet.

/** Values of `funid`, as in `RULES`. */
export const USE_FIXED = 4;
const USE_FOREMAN = 120;
const USE_DEMOTION = 116;

export interface Use {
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

export function ownsUnit(player: Player, type: number, id: number): boolean {
  return type === HERO ? !!heroById(player, id) : type === TROOP && !!troopsOf(player)[id];
}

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

/** Strengthens the player's own heroes for some time. */
const useBuff: Rule = ({ item, count }, context) => {
  const buff = row('HBUFF', item.data);
  need(buff);
  need(!hasStrongerBuff(context, buff), Text.STRONGER_EFFECT);
  return { effect: () => addBuff(context, buff, count) };
};

/** Gives a buff to the player and to `receivers`. All of them see who has used the item. */
function shareBuff({ item, count }: Use, context: Context, receivers: Iterable<Player>): Outcome {
  const { server, player, now } = context;
  const buff = row('HBUFF', item.data);
  need(buff);
  need(!hasStrongerBuff(context, buff), Text.STRONGER_EFFECT);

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

  const giveBuff = (receiver: Context) => {
    // A player with a stronger buff keeps it, and only gets the notice.
    if (!hasStrongerBuff(receiver, buff)) addBuff(receiver, buff, count);
    receiver.push('ProtoItem_ItemBuffNoticeReq', notice);
  };

  return {
    effect() {
      giveBuff(context);
      for (const other of new Set(receivers)) if (other !== player) changePlayer(server, other, giveBuff);
    },
  };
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
export const RULES: Record<number, Rule> = {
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
