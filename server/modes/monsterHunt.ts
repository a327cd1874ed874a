import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { nextPrice } from '../../src/core/nextPrice';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { cellKey, cellOfKey } from '../../src/fieldmap/grid';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { ratedReward } from '../../src/pve/peakDuel/duelRules';
import {
  MASTER,
  EXPERIENCE,
  FIRST_LEVEL,
  addExperience,
  HUNTED,
  isMasterDue,
  refreshCost,
  stageAndLevel,
  SUMMONED,
  WAITING,
} from '../../src/pve/monsterHunt/hunterRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { attributesOf, GOLD, VIP_LEVEL } from '../player/attributes';
import { onBasicBonus } from '../player/bonuses';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { gameDay } from '../core/daily';
import { FULL_HEALTH } from '../field/March';
import { hidingPlace } from '../field/hidingPlace';
import { goalsOn } from '../field/marches';
import { sendSite } from '../field/marchUpdates';
import { onQuarry, type Quarry } from '../field/quarries';
import { addSite, removeSite, siteAt, sitesOf } from '../field/sites';
import { FIGHT_SECONDS } from '../field/marchFights';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { sendHeroProps } from '../heroes/heroRequests';
import { heroesOf } from '../heroes/heroes';
import { membershipOf } from '../legion/legions';
import { addHabit } from '../lords/lords';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { raiseRate } from '../shop/dayReward';
import { ofPeriod } from '../core/records';
import { need } from '../core/Refusal';
import { give, pay, parseRewards, ITEM } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { numberSetting, row, setting, table } from '../core/tables';
import { translate } from '../core/translation';
import { type Slot, newMonster, LEVELS_PER_STAGE, newMaster } from './hunterMonsters';

// The monster hunt: a player has a list of monsters and summons them to the field map. Teams hunt them there
// (`onQuarry`), his own and those of others. He gains experience for his badge, whose level strengthens his heroes, and
// stars for a daily reward.

const { INSTANCE_GWLR } = FunctionManageIdx;
/** Number of monsters in a hunter's list that he can summon, without the master. */
const SLOTS = 3;
/** `refreshType` of a refresh that costs gold. This refresh also replaces monsters that have not been summoned yet. */
const PAID_REFRESH = 1;
const ELEMENT_IDS = { monster: 4001, master: 5001 };
/** Price in gold of each attempt to increase today's reward rate. The first one is free. */
const RATE_PRICES = [0, 10, 20, 40, 60];

interface Hunter {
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

const rewardOfDay = ({ stars, rate }: Hunter): string =>
  ratedReward(row('FB_HUNTER_REWARDS', Math.min(stars, table('FB_HUNTER_REWARDS').size))!.rewards, rate);

const hunterOfDay = ofPeriod<Hunter>(
  'monsterHunt',
  'day',
  ({ now }) => gameDay(now),
  (_someone, { summons = 0 }) => ({ ...newDay, summons: Math.min(0, summons) }),
  (_place, last) => ({ [translate('Monster Hunt')]: last.stars && !last.taken ? [rewardOfDay(last)] : [] }),
);

/** The player's state in the monster hunt, with a monster in each slot. */
function hunterToday(context: Context): Hunter {
  // Creates the slice: `hunterOfDay` sets only the fields that start again every day.
  hunterOf(context.player);
  const hunter = hunterOfDay(context);
  for (let slot = 0; slot < SLOTS; slot++) hunter.slots[slot] ??= newMonster(hunter.level);
  return hunter;
}

const stageCount = () => table('FBHUNTER').size / LEVELS_PER_STAGE;
const firstLevelOf = (stage: number) => 100 * stage + 1;
const lastLevelOf = (stage: number) => 100 * stage + LEVELS_PER_STAGE;

// State for the client

const elementIdOf = (index: number) => (index === MASTER ? ELEMENT_IDS.master : ELEMENT_IDS.monster);

/** A monster of the hunter's list for the client. */
const slotRecord = (slot: Slot, index: number): Init<Messages['ProtoPlayerMonsterHunter.MonsterHunter']> => {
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
function liveSlotRecord({ server, player }: Context, slot: Slot, index: number): ReturnType<typeof slotRecord> {
  const site = slot.status === SUMMONED ? siteAt(server, cellOfKey(slot.cell)) : undefined;
  const isOwnMonster = site?.quarry?.finder === player.uid;
  return {
    ...slotRecord(slot, index),
    wildMonsterHPRate: String(isOwnMonster ? site.health : FULL_HEALTH),
    factionHelpNum: isOwnMonster ? site.quarry!.helpers.length : 0,
  };
}

const slotsOf = (context: Context): ReturnType<typeof slotRecord>[] =>
  hunterToday(context).slots.flatMap((slot, index) => (slot ? liveSlotRecord(context, slot, index) : []));

/**
 * The hunter's level, used attempts and reward of the day, for the client. `wait`: seconds before the client shows a
 * new level, so that the player sees the fight first.
 */
function hunterRecord(context: Context, wait = 0) {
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

/** Price in gold for raising the rate of the daily reward once more. */
const rateCost = ({ rates }: Hunter) => nextPrice(RATE_PRICES, rates);
const sendHunter = (context: Context, wait = 0) =>
  context.push('ProtoPlayerMonsterHunter_PlayerMonsterHunterGetPlayerHunterReq', {
    playerHunter: hunterRecord(context, wait),
  });

const needOpen = (player: Player) => need(isOpen(player, INSTANCE_GWLR), Text.NOT_OPEN);

on('ProtoPlayerMonsterHunter_PlayerMonsterHunterGetMonsterHunterReq', (_request, context) => {
  needOpen(context.player);
  return { monsterHunter: slotsOf(context) };
});

on('ProtoPlayerMonsterHunter_PlayerMonsterHunterGetPlayerHunterReq', (_request, context) => {
  needOpen(context.player);
  return { playerHunter: hunterRecord(context) };
});

// Summoning monsters

/** How many monsters a player can summon each day. */
const mostSummons = (player: Player): number =>
  Number(row('FB_LIST', INSTANCE_GWLR)?.restTimes) + Number(row('VIP', attributesOf(player)[VIP_LEVEL])?.getcallNum);

/** Returns the player's state if he can summon another monster today. */
function needSummon(context: Context): Hunter {
  needOpen(context.player);
  const hunter = hunterToday(context);
  need(hunter.summons < mostSummons(context.player), Text.NO_ATTEMPT_LEFT);
  return hunter;
}

/**
 * Puts a monster of the hunter's list on the field map, where teams can hunt it: at first only his and those of his
 * legion.
 */
on('ProtoPlayerMonsterHunter_PlayerMonsterHunterSummonMonsterReq', ({ index }, context) => {
  const { server, player, now } = context;
  const hunter = needSummon(context);
  if (index === MASTER) {
    need(isMasterDue(hunter.level, stageCount()) && hunter.slots[MASTER]?.status !== SUMMONED);
    hunter.slots[MASTER] = newMaster(hunter.level);
  }
  const slot = hunter.slots[index];
  need(slot?.status === WAITING);
  const { x, y } = hidingPlace(server);
  hunter.summons++;
  Object.assign(slot, { status: SUMMONED, since: now, cell: cellKey(x, y) });

  const { name, leader, level, power, quality, drop } = slot;
  const quarry = {
    name,
    leader,
    level,
    power,
    quality,
    drop: withoutExperience(drop),
    finder: player.uid,
    finderName: profileOf(player).name,
    legion: membershipOf(player).legion,
    slot: index,
    since: now,
    helpers: [],
  };
  addSite(server, slot.cell, { id: elementIdOf(index), left: 0, health: FULL_HEALTH, opened: [], quarry });
  sendSite(server, slot.cell);
  sendHunter(context);
  return { monsterHunter: slotRecord(slot, index) };
});

/** Replaces hunted monsters for free. A refresh for gold also replaces those that have not been summoned yet. */
on('ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshMonsterHunterReq', ({ refreshType }, context) => {
  needOpen(context.player);
  const hunter = hunterToday(context);
  const isPaid = refreshType === PAID_REFRESH;
  const replaced = hunter.slots
    .slice(0, SLOTS)
    .flatMap(({ status }, i) => (status === HUNTED || (isPaid && status === WAITING) ? [i] : []));
  need(replaced.length);
  if (isPaid) {
    const price = refreshCost(setting(Setting.HUNT_REFRESHES), hunter.refreshes);
    if (price) pay(context, `${ITEM}:${GOLD}:${price}`);
    hunter.refreshes++;
    sendHunter(context);
  }
  for (const slot of replaced) hunter.slots[slot] = newMonster(hunter.level);
  return { monsterHunter: slotsOf(context), refreshType };
});

// Results of hunts

/** What a hunter gets for a monster, besides the reward. */
interface Gain {
  experience: number;
  stars: number;
  /** The monster was the master of the stage. */
  isMaster?: boolean;
}

/** Raises the hunter's level after a hunt. Beating a master opens the next stage. */
function gainExperience(context: Context, { experience, stars, isMaster }: Gain): void {
  const hunter = hunterToday(context);
  const levelBefore = hunter.level;
  const [stage] = stageAndLevel(hunter.level);
  const experienceNeeded = (level: number) => row('FBHUNTER', level)?.exp;
  if (isMaster) Object.assign(hunter, { level: firstLevelOf(stage + 1), exp: 0 });
  else Object.assign(hunter, addExperience(hunter.level, hunter.exp, experience, experienceNeeded));
  hunter.stars += stars;
  // Each level strengthens all heroes.
  if (hunter.level !== levelBefore) sendHeroProps(context, Object.values(heroesOf(context.player)));
}

/** Splits a reward text: experience for the hunter's badge is not an item that can be given. */
const experienceOf = (drop: string): number => parseRewards(drop).find(({ id }) => id === EXPERIENCE)?.count ?? 0;
const withoutExperience = (drop: string): string =>
  splitList(drop)
    .filter((piece) => parseRewards(piece)[0].id !== EXPERIENCE)
    .join();

/**
 * After every fight, the player who has summoned the monster gets its new state. He gains experience when it is beaten,
 * also if another player has beaten it.
 */
onQuarry((server, { finder, slot: index }, isBeaten) => {
  const player = server.playerByUid(finder);
  if (!player) return;
  changePlayer(server, player, (context) => {
    const slot = hunterToday(context).slots[index];
    if (isBeaten) {
      slot.status = HUNTED;
      const experience = experienceOf(slot.drop);
      gainExperience(context, { experience, stars: slot.quality, isMaster: index === MASTER });
    }
    context.push('ProtoPlayerMonsterHunter_PlayerMonsterHunterReturnMonsterReq', {
      monsterHunter: liveSlotRecord(context, slot, index),
    });
    if (isBeaten) sendHunter(context, FIGHT_SECONDS);
  });
});

const SECONDS_BETWEEN_CHECKS = 10;
/** When each server looks for expired monsters again. */
const nextCheck = new WeakMap<GameServer, number>();
/** Monsters removed at one check. After a stop of the server there may be hundreds. */
const MOST_REMOVED_AT_ONCE = 20;

const secondsUntilLeaving = ({ slot }: Quarry): number => (slot === MASTER ? numberSetting(Setting.HUNT_LASTS) : DAY);

/** Removes monsters that were not hunted in time. */
everySecond((server) => {
  if (server.now < (nextCheck.get(server) ?? 0)) return;
  nextCheck.set(server, server.now + SECONDS_BETWEEN_CHECKS);
  const expired = Object.entries(sitesOf(server)).flatMap(([cell, { quarry }]) =>
    quarry && server.now >= quarry.since + secondsUntilLeaving(quarry) ? [{ cell: Number(cell), ...quarry }] : [],
  );
  const marchGoals = expired.length ? goalsOn(server) : new Set();
  // Do not remove a monster while a march is on its way to it. Masters leave nevertheless.
  const leaving = expired.filter(({ cell, slot }) => slot === MASTER || !marchGoals.has(cell));
  for (const { cell, slot, finder } of leaving.slice(0, MOST_REMOVED_AT_ONCE)) {
    removeSite(server, cell);
    sendSite(server, cell);
    const player = server.playerByUid(finder);
    if (player) changePlayer(server, player, (context) => returnToSlot(context, slot));
  }
});

/**
 * Puts a monster that has left the map back into its slot of the hunter's window, where the player can summon it again.
 * The slot of a master gets a new one.
 */
function returnToSlot(context: Context, slot: number): void {
  const hunter = hunterToday(context);
  const isMaster = slot === MASTER;
  if (isMaster) hunter.slots[MASTER] = newMaster(hunter.level);
  else {
    Object.assign(hunter.slots[slot], { status: WAITING, since: 0, cell: 0 });
    // Returns the summon: `summons` counts those that are used up.
    hunter.summons--;
  }
  context.push('ProtoPlayerMonsterHunter_PlayerMonsterHunterReturnMonsterReq', {
    monsterHunter: slotRecord(hunter.slots[slot], slot),
  });
  if (!isMaster) sendHunter(context);
}

/** Every badge earned so far strengthens all heroes: the last one of each earlier stage, and the present one. */
onBasicBonus((player) => {
  const { level } = hunterOf(player);
  const [stage] = stageAndLevel(level);
  if (level === FIRST_LEVEL) return '';
  const earlierBadges = Array.from({ length: stage - 1 }, (_, i) => lastLevelOf(i + 1));
  return [...earlierBadges, level].map((badge) => row('FBHUNTER', badge)?.prop_show ?? '').join();
});

// The reward of the day

on('ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshDayRewardRateReq', (_request, context) => {
  const hunter = hunterToday(context);
  raiseRate(context, hunter, rateCost(hunter), numberSetting(Setting.HUNT_REWARD_RATE));
  return { rate: hunter.rate, refreshCost: rateCost(hunter) };
});

on('ProtoPlayerMonsterHunter_PlayerMonsterHunterReceiveMonsterHunterDayRewardReq', (_request, context) => {
  const hunter = hunterToday(context);
  const isClaimable = hunter.stars && !hunter.taken;
  need(isClaimable);
  hunter.taken = Math.floor(context.now);
  const dayRewards = rewardOfDay(hunter);
  give(context, dayRewards);
  return { dayRewards, playerHunter: hunterRecord(context) };
});

// Sweeps by the council of war

councilSweeps.set(FBInteriorID.GWLR, {
  /** Uses a summon to get the reward for a monster without a hunt. The player must have gained a hunter level. */
  sweep(context) {
    const hunter = needSummon(context);
    need(hunter.level > FIRST_LEVEL, Text.STAGES_BEFORE_FIRST);
    // `summons` counts the summons that are used up.
    hunter.summons++;
    const reward = row('FBHUNTER', hunter.level)!.sweepReward;
    gainExperience(context, { experience: experienceOf(reward), stars: 1 });
    give(context, withoutExperience(reward));
    sendHunter(context);
    return reward;
  },
});

/** Most days a computer player gains a hunter level. */
addHabit(DAY, (lord, { random }) => {
  if (!isOpen(lord, INSTANCE_GWLR)) return;
  const hunter = hunterOf(lord);
  const [stage, level] = stageAndLevel(hunter.level);
  const isStageOver = level >= LEVELS_PER_STAGE;
  const canRise = !isStageOver || stage < stageCount();
  if (random() < 0.7 && canRise) hunter.level = isStageOver ? firstLevelOf(stage + 1) : hunter.level + 1;
});
