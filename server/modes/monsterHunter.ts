import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { nextPrice } from '../../src/core/nextPrice';
import { Text } from '../../src/core/texts';
import { cellOfKey } from '../../src/fieldmap/grid';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { ratedReward } from '../../src/pve/peakDuel/duelRules';
import { MASTER, FIRST_LEVEL, SUMMONED } from '../../src/pve/monsterHunt/hunterRules';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { FULL_HEALTH } from '../field/March';
import { siteAt } from '../field/sites';
import { isOpen } from '../player/functions';
import type { Player } from '../core/Player';
import { ofPeriod } from '../core/records';
import { need } from '../core/Refusal';
import { existingRow, table } from '../core/tables';
import { translate } from '../core/translation';
import { type Slot, newMonster } from './hunterMonsters';

// A player as a hunter of monsters: his level, the monsters that he can summon, and what he has done today.

export const { INSTANCE_GWLR } = FunctionManageIdx;
/** Number of monsters in a hunter's list that he can summon, without the master. */
export const SLOTS = 3;

export interface Hunter {
  /** Stage and level as digits: 203 is level 3 of stage 2. */
  level: number;
  exp: number;
  /** The monsters that the player can summon, and at the index `MASTER` the master of his stage. */
  slots: Slot[];
  day: number;
  // The following fields start again every day:
  /** Monsters summoned today. A monster that leaves unhunted returns its summon, so the count may be below 0. */
  summons: number;
  refreshes: number;
  /** Stars for hunted monsters. They decide the reward of the day. */
  stars: number;
  /** Factor on the reward of the day. */
  rate: number;
  /** How often the player has raised the rate today. */
  rates: number;
  /** When the player claimed the reward of the day, 0 if he has not. */
  taken: number;
}

const newDay = { summons: 0, refreshes: 0, stars: 0, rate: 1, rates: 0, taken: 0 };

export const hunterOf = (player: Player): Hunter =>
  player.slice('monsterHunt', () => ({ level: FIRST_LEVEL, exp: 0, slots: [], day: 0, ...newDay }));

export const rewardOfDay = ({ stars, rate }: Hunter): string =>
  ratedReward(existingRow('FB_HUNTER_REWARDS', Math.min(stars, table('FB_HUNTER_REWARDS').size)).rewards, rate);

const hunterOfDay = ofPeriod<Hunter>({
  name: 'monsterHunt',
  periodField: 'day',
  currentPeriod: ({ now }) => gameDay(now),
  resetFields: (_someone, { summons = 0 }) => ({ ...newDay, summons: Math.min(0, summons) }),
  unclaimedRewards: (_place, last) => ({
    [translate('Monster Hunt')]: last.stars && !last.taken ? [rewardOfDay(last)] : [],
  }),
});

/** The player's state in the monster hunt, with a monster in each slot. */
export function hunterToday(context: Context): Hunter {
  // Creates the slice: `hunterOfDay` sets only the fields that start again every day.
  hunterOf(context.player);
  const hunter = hunterOfDay(context);
  for (let slot = 0; slot < SLOTS; slot++) hunter.slots[slot] ??= newMonster(hunter.level);
  return hunter;
}

const ELEMENT_IDS = { monster: 4001, master: 5001 };

export const elementIdOf = (index: number) => (index === MASTER ? ELEMENT_IDS.master : ELEMENT_IDS.monster);

/** A monster of the hunter's list for the client. */
export const slotRecord = (slot: Slot, index: number): Init<Messages['ProtoPlayerMonsterHunter.MonsterHunter']> => {
  const { x, y } = cellOfKey(slot.cell);
  return {
    index,
    status: slot.status,
    HIMapElementId: elementIdOf(index),
    destinationCoordinateInfo: { X: x, Y: y },
    summonMonsterTime: slot.since,
    monsterPotential: slot.quality,
    name: slot.name,
    leader: slot.leader,
    npcLv: slot.level,
    dropItem: slot.drop,
    power: slot.power,
    wildMonsterHPRate: String(FULL_HEALTH),
  };
};

/** Like `slotRecord`, with the monster's remaining health and the number of players who have helped. */
export function liveSlotRecord({ server, player }: Context, slot: Slot, index: number): ReturnType<typeof slotRecord> {
  const site = slot.status === SUMMONED ? siteAt(server, cellOfKey(slot.cell)) : undefined;
  const isOwnMonster = site?.quarry?.finder === player.uid;
  return {
    ...slotRecord(slot, index),
    wildMonsterHPRate: String(isOwnMonster ? site.health : FULL_HEALTH),
    factionHelpNum: isOwnMonster ? site.quarry!.helpers.length : 0,
  };
}

export const slotsOf = (context: Context): ReturnType<typeof slotRecord>[] =>
  hunterToday(context).slots.flatMap((slot, index) => (slot ? liveSlotRecord(context, slot, index) : []));

/**
 * The hunter's level, used attempts and reward of the day, for the client. `wait`: seconds before the client shows a
 * new level, so that the player sees the fight first.
 */
export function hunterRecord(context: Context, wait = 0) {
  const hunter = hunterToday(context);
  return {
    playerUid: context.player.uid,
    hunterLv: hunter.level,
    hunterExp: hunter.exp,
    summonHunterNum: Math.max(0, hunter.summons),
    refreshHunterNum: hunter.refreshes,
    treasureDayRewardInfo: {
      hunterStar: Math.min(hunter.stars, table('FB_HUNTER_REWARDS').size),
      rate: hunter.rate,
      refreshCost: rateCost(hunter),
      dayRewardsTime: hunter.taken,
    },
    battleTime: wait,
  };
}

/** Price in gold of each attempt to increase today's reward rate. The first one is free. */
const RATE_PRICES = [0, 10, 20, 40, 60];

/** Price in gold for raising the rate of the daily reward once more. */
export const rateCost = ({ rates }: Hunter) => nextPrice(RATE_PRICES, rates);
export const sendHunter = (context: Context, wait = 0) =>
  context.push('ProtoPlayerMonsterHunter_PlayerMonsterHunterGetPlayerHunterReq', {
    playerHunter: hunterRecord(context, wait),
  });

export const needOpen = (player: Player) => need(isOpen(player, INSTANCE_GWLR), Text.NOT_OPEN);
