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
import { attributesOf, GOLD, SILVER, VIP_LEVEL } from '../player/attributes';
import { onBasicBonus } from '../player/bonuses';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { gameDay } from '../core/daily';
import { hidingPlace } from '../field/hidingPlace';
import { goalsOn, sendSite } from '../field/marches';
import { onQuarry, type Quarry } from '../field/quarries';
import { addSite, removeSite, siteAt, sitesOf } from '../field/sites';
import { FIGHT_SECONDS } from '../field/marchSteps';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { sendHeroProps } from '../heroes/heroRequests';
import { heroesOf, heroRows } from '../heroes/heroes';
import { membershipOf } from '../legion/legions';
import { addHabit } from '../lords/lords';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { raiseRate } from '../shop/dayReward';
import { ofPeriod } from '../core/records';
import { need } from '../core/Refusal';
import { give, pay, parseRewards } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { numberSetting, row, setting, table } from '../core/tables';
import { translate } from '../core/translation';

const { INSTANCE_GWLR } = FunctionManageIdx;
const TROPHY_ITEM = 20817;
const SLOTS = 3;
/** `refreshType` of a refresh that costs gold. This refresh also replaces monsters that have not been summoned yet. */
const PAID_REFRESH = 1;
/**
 * `power` is that of a monster on the first level. Each further level adds `perLevel`, and each higher quality adds the
 * share `perQuality`. `master` is the factor for the master at the end of a stage.
 */
const MONSTERS = { power: 150_000, perLevel: 3200, perQuality: 0.05, master: 1.05 };
/** Percentage of monsters of each quality, from the lowest. */
const QUALITIES = [32, 28, 20, 11, 6, 3];
const TITLES = [
  translate('Poacher'),
  translate('Raider'),
  translate('Marauder'),
  translate('Outlaw'),
  translate('Warchief'),
  translate('Terror'),
];
const ELEMENTS = { monster: 4001, master: 5001 };
/** Price in gold of each attempt to increase today's reward rate. The first one is free. */
const RATE_PRICES = [0, 10, 20, 40, 60];

interface Slot extends Omit<Quarry, 'finder' | 'finderName' | 'legion' | 'slot' | 'since' | 'helpers'> {
  status: number;
  since: number;
  cell: number;
}

interface Hunter {
  level: number;
  exp: number;
  slots: Slot[];
  day: number;
  // The following fields start again every day:
  /** Monsters summoned today. A monster that leaves unhunted returns its summon, so the count may be below 0. */
  summons: number;
  refreshes: number;
  stars: number;
  rate: number;
  rates: number;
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

function hunterToday(context: Context): Hunter {
  hunterOf(context.player);
  const hunter = hunterOfDay(context);
  for (let slot = 0; slot < SLOTS; slot++) hunter.slots[slot] ??= newMonster(hunter.level);
  return hunter;
}

// Creating monsters

const stages = () => table('FBHUNTER').size / 10;

function monsterSlot(level: number, quality: number, name: string, leader: number, strength: number): Slot {
  const [stage, step] = stageAndLevel(level);
  const rate = Number(splitList(setting(Setting.HUNT_RATES))[quality - 1].split(':')[1]) / 10000;
  const power = MONSTERS.power + MONSTERS.perLevel * (10 * (stage - 1) + step - 1);
  const worth = (amount: number) => Math.round(amount * rate * strength);
  return {
    status: WAITING,
    since: 0,
    cell: 0,
    quality,
    name,
    leader,
    level: 10 * (stage - 1) + step,
    power: Math.round(power * strength * (1 + MONSTERS.perQuality * (quality - 1))),
    // The third entry is experience for the hunter's badge, not an item.
    drop: `3:${TROPHY_ITEM}:${worth(5 + stage)},3:${SILVER}:${worth(2000 + 500 * stage)},3:${EXPERIENCE}:${worth(10)}`,
  };
}

function newMonster(level: number): Slot {
  let chance = 100 * Math.random();
  const quality = 1 + QUALITIES.findIndex((share) => (chance -= share) < 0);
  const leaders = heroRows();
  const { id, name } = leaders[Math.floor(leaders.length * Math.random())];
  return monsterSlot(level, quality, `${TITLES[quality - 1]} ${name}`, id, 1);
}

/** The master (main monster) at the end of a stage. Each stage always has the same one. */
function newMaster(level: number): Slot {
  const [stage] = stageAndLevel(level);
  const leaders = heroRows().filter(({ potential }) => potential >= 5);
  const { id, name } = leaders[(5 * stage) % leaders.length];
  return monsterSlot(level, TITLES.length, translate('{s1} the Untamed', name), id, MONSTERS.master);
}

// State for the client

const slotRecord = (slot: Slot, index: number): Init<Messages['ProtoPlayerMonsterHunter.MonsterHunter']> => {
  const { x, y } = cellOfKey(slot.cell);
  return {
    index,
    status: slot.status,
    HIMapElementId: index === MASTER ? ELEMENTS.master : ELEMENTS.monster,
    destinationCoordinateInfo: { X: x, Y: y },
    summonMonsterTime: slot.since,
    monsterPotential: slot.quality,
    name: slot.name,
    leader: slot.leader,
    npcLv: slot.level,
    dropItem: slot.drop,
    power: slot.power,
    wildMonsterHPRate: '10000',
  };
};

/** Like `slotRecord`, with the monster's remaining health and the number of players who have helped. */
function liveSlotRecord({ server, player }: Context, slot: Slot, index: number): ReturnType<typeof slotRecord> {
  const site = slot.status === SUMMONED ? siteAt(server, cellOfKey(slot.cell)) : undefined;
  const monsterSite = site?.quarry?.finder === player.uid ? site : undefined;
  return {
    ...slotRecord(slot, index),
    wildMonsterHPRate: String(monsterSite?.health ?? 10000),
    factionHelpNum: monsterSite?.quarry?.helpers.length ?? 0,
  };
}

const slotsOf = (context: Context): ReturnType<typeof slotRecord>[] =>
  hunterToday(context).slots.flatMap((slot, index) => (slot ? liveSlotRecord(context, slot, index) : []));

/** `wait`: seconds before the client shows a new level, so that the player sees the fight first. */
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

const summonsADay = (player: Player): number =>
  Number(row('FB_LIST', INSTANCE_GWLR)?.restTimes) + Number(row('VIP', attributesOf(player)[VIP_LEVEL])?.getcallNum);

function needSummon(context: Context): Hunter {
  needOpen(context.player);
  const hunter = hunterToday(context);
  need(hunter.summons < summonsADay(context.player), Text.NO_ATTEMPT_LEFT);
  return hunter;
}

on('ProtoPlayerMonsterHunter_PlayerMonsterHunterSummonMonsterReq', ({ index }, context) => {
  const { server, player, now } = context;
  const hunter = needSummon(context);
  if (index === MASTER) {
    need(isMasterDue(hunter.level, stages()) && hunter.slots[MASTER]?.status !== SUMMONED);
    hunter.slots[MASTER] = newMaster(hunter.level);
  }
  const slot = hunter.slots[index];
  need(slot?.status === WAITING);
  const { x, y } = hidingPlace(server);
  hunter.summons++;
  Object.assign(slot, { status: SUMMONED, since: now, cell: cellKey(x, y) });
  const { name, leader, level, power, quality, drop } = slot;
  const goods = splitList(drop).filter((piece) => parseRewards(piece)[0].id !== EXPERIENCE);
  addSite(server, slot.cell, {
    id: index === MASTER ? ELEMENTS.master : ELEMENTS.monster,
    left: 0,
    health: 10000,
    opened: [],
    quarry: {
      name,
      leader,
      level,
      power,
      quality,
      drop: goods.join(),
      finder: player.uid,
      finderName: profileOf(player).name,
      legion: membershipOf(player).legion,
      slot: index,
      since: now,
      helpers: [],
    },
  });
  sendSite(server, slot.cell);
  sendHunter(context);
  return { monsterHunter: slotRecord(slot, index) };
});

on('ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshMonsterHunterReq', ({ refreshType }, context) => {
  needOpen(context.player);
  const hunter = hunterToday(context);
  const isPaid = refreshType === PAID_REFRESH;
  const changed = hunter.slots
    .slice(0, SLOTS)
    .flatMap(({ status }, i) => (status === HUNTED || (isPaid && status === WAITING) ? [i] : []));
  need(changed.length);
  if (isPaid) {
    const price = refreshCost(setting(Setting.HUNT_REFRESHES), hunter.refreshes);
    if (price) pay(context, `3:${GOLD}:${price}`);
    hunter.refreshes++;
    sendHunter(context);
  }
  for (const slot of changed) hunter.slots[slot] = newMonster(hunter.level);
  return { monsterHunter: slotsOf(context), refreshType };
});

// Results of hunts

function gainExperience(context: Context, amount: number, stars: number, isMaster = false): void {
  const hunter = hunterToday(context);
  const before = hunter.level;
  const experienceNeeded = (level: number) => row('FBHUNTER', level)?.exp;
  if (isMaster) {
    hunter.level = 100 * (stageAndLevel(hunter.level)[0] + 1) + 1;
    hunter.exp = 0;
  } else Object.assign(hunter, addExperience(hunter.level, hunter.exp, amount, experienceNeeded));
  hunter.stars += stars;
  if (hunter.level !== before) sendHeroProps(context, Object.values(heroesOf(context.player)));
}

const experienceOf = (drop: string): number => parseRewards(drop).find(({ id }) => id === EXPERIENCE)?.count ?? 0;

/**
 * After every fight, the player who has summoned the monster gets its new state. He gains experience when it is beaten,
 * also if another player has beaten it.
 */
onQuarry((server, { finder, slot: index }, won) => {
  const player = server.playerByUid(finder);
  if (!player) return;
  changePlayer(server, player, (context) => {
    const hunter = hunterToday(context);
    const slot = hunter.slots[index];
    if (won) {
      slot.status = HUNTED;
      gainExperience(context, experienceOf(slot.drop), slot.quality, index === MASTER);
    }
    context.push('ProtoPlayerMonsterHunter_PlayerMonsterHunterReturnMonsterReq', {
      monsterHunter: liveSlotRecord(context, slot, index),
    });
    if (won) sendHunter(context, FIGHT_SECONDS);
  });
});

const nextCheck = new WeakMap<GameServer, number>();
/** Monsters removed at one check. After a stop of the server there may be hundreds. */
const MOST_REMOVED_AT_ONCE = 20;

const secondsUntilLeaving = ({ slot }: Quarry): number => (slot === MASTER ? numberSetting(Setting.HUNT_LASTS) : DAY);

/** Removes monsters that were not hunted in time. */
everySecond((server) => {
  if (server.now < (nextCheck.get(server) ?? 0)) return;
  nextCheck.set(server, server.now + 10);
  const expired = Object.entries(sitesOf(server)).flatMap(([key, { quarry }]) =>
    quarry && server.now >= quarry.since + secondsUntilLeaving(quarry) ? [{ key: Number(key), ...quarry }] : [],
  );
  const marchGoals = expired.length ? goalsOn(server) : new Set();
  // Do not remove a monster while a march is on its way to it. Masters leave nevertheless.
  const leaving = expired.filter(({ key, slot }) => slot === MASTER || !marchGoals.has(key));
  for (const { key, slot, finder } of leaving.slice(0, MOST_REMOVED_AT_ONCE)) {
    removeSite(server, key);
    sendSite(server, key);
    const player = server.playerByUid(finder);
    if (player) changePlayer(server, player, (context) => returnToSlot(context, slot));
  }
});

/** Puts a monster that has left back into its slot, where it can be summoned again. */
function returnToSlot(context: Context, index: number): void {
  const hunter = hunterToday(context);
  if (index === MASTER) hunter.slots[MASTER] = newMaster(hunter.level);
  else {
    Object.assign(hunter.slots[index], { status: WAITING, since: 0, cell: 0 });
    hunter.summons--;
  }
  context.push('ProtoPlayerMonsterHunter_PlayerMonsterHunterReturnMonsterReq', {
    monsterHunter: slotRecord(hunter.slots[index], index),
  });
  if (index !== MASTER) sendHunter(context);
}

/** Every badge earned so far strengthens all heroes. */
onBasicBonus((player) => {
  const { level } = hunterOf(player);
  const [stage] = stageAndLevel(level);
  if (level === FIRST_LEVEL) return '';
  const passed = Array.from({ length: stage - 1 }, (_, i) => 100 * (i + 1) + 10);
  return [...passed, level].map((id) => row('FBHUNTER', id)?.prop_show ?? '').join();
});

// The reward of the day

on('ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshDayRewardRateReq', (_request, context) => {
  const hunter = hunterToday(context);
  raiseRate(context, hunter, rateCost(hunter), numberSetting(Setting.HUNT_REWARD_RATE));
  return { rate: hunter.rate, refreshCost: rateCost(hunter) };
});

on('ProtoPlayerMonsterHunter_PlayerMonsterHunterReceiveMonsterHunterDayRewardReq', (_request, context) => {
  const hunter = hunterToday(context);
  need(hunter.stars && !hunter.taken);
  hunter.taken = Math.floor(context.now);
  const dayRewards = rewardOfDay(hunter);
  give(context, dayRewards);
  return { dayRewards, playerHunter: hunterRecord(context) };
});

// Sweeps by the council of war

/** A sweep uses up a summon. The player must have gained at least one hunter level. */
councilSweeps.set(FBInteriorID.GWLR, {
  sweep(context) {
    const hunter = needSummon(context);
    need(hunter.level > FIRST_LEVEL, Text.STAGES_BEFORE_FIRST);
    hunter.summons++;
    const drop = row('FBHUNTER', hunter.level)!.sweepReward;
    gainExperience(context, experienceOf(drop), 1);
    give(
      context,
      splitList(drop)
        .filter((piece) => parseRewards(piece)[0].id !== EXPERIENCE)
        .join(),
    );
    sendHunter(context);
    return drop;
  },
});

/** Most days a computer player gains a hunter level. */
addHabit(DAY, (lord, { random }) => {
  if (!isOpen(lord, INSTANCE_GWLR)) return;
  const hunter = hunterOf(lord);
  const [stage, level] = stageAndLevel(hunter.level);
  if (random() < 0.7 && (stage < stages() || level < 10))
    hunter.level = level < 10 ? hunter.level + 1 : 100 * (stage + 1) + 1;
});
