import { DAY } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { cellKey } from '../../src/fieldmap/grid';
import {
  MASTER,
  FIRST_LEVEL,
  HUNTED,
  isMasterDue,
  refreshCost,
  stageAndLevel,
  SUMMONED,
  WAITING,
} from '../../src/pve/monsterHunt/hunterRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { attributesOf, GOLD, VIP_LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { FULL_HEALTH } from '../field/March';
import { hidingPlace } from '../field/hidingPlace';
import { sendSite } from '../field/marchUpdates';
import { addSite } from '../field/sites';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { membershipOf } from '../legion/legions';
import { addHabit } from '../lords/lords';
import { profileOf } from '../player/profile';
import { raiseRate } from '../shop/dayReward';
import { need } from '../core/Refusal';
import { give, pay, ITEM } from '../player/rewards';
import { existingRow, numberSetting, row, setting } from '../core/tables';
import { newMonster, LEVELS_PER_STAGE, newMaster } from './hunterMonsters';
import {
  INSTANCE_GWLR,
  SLOTS,
  type Hunter,
  hunterOf,
  rewardOfDay,
  hunterToday,
  elementIdOf,
  slotRecord,
  slotsOf,
  hunterRecord,
  rateCost,
  sendHunter,
  needOpen,
} from './monsterHunter';
import { gainExperience, experienceOf, withoutExperience, stageCount, firstLevelOf } from './monsterHuntResults';

// The monster hunt: a player has a list of monsters and summons them to the field map. Teams hunt them there
// (`onQuarry`), his own and those of others. He gains experience for his badge, whose level strengthens his heroes, and
// stars for a daily reward.

// State for the client

on('ProtoPlayerMonsterHunter_PlayerMonsterHunterGetMonsterHunterReq', (_request, context) => {
  needOpen(context.player);
  return { monsterHunter: slotsOf(context) };
});

on('ProtoPlayerMonsterHunter_PlayerMonsterHunterGetPlayerHunterReq', (_request, context) => {
  needOpen(context.player);
  return { playerHunter: hunterRecord(context) };
});

// Summoning monsters

/** Returns the player's state if he can summon another monster today. */
function needSummon(context: Context): Hunter {
  needOpen(context.player);
  const hunter = hunterToday(context);
  const { [VIP_LEVEL]: vipLevel } = attributesOf(context.player);
  const mostSummons = Number(row('FB_LIST', INSTANCE_GWLR)?.restTimes) + Number(row('VIP', vipLevel)?.getcallNum);
  need(hunter.summons < mostSummons, Text.NO_ATTEMPT_LEFT);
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

/** `refreshType` of a refresh that costs gold. This refresh also replaces monsters that have not been summoned yet. */
const PAID_REFRESH = 1;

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
    const reward = existingRow('FBHUNTER', hunter.level).sweepReward;
    gainExperience(context, { experience: experienceOf(reward), stars: 1 });
    give(context, withoutExperience(reward));
    sendHunter(context);
    return reward;
  },
});

/** Most days a computer player gains a hunter level. */
addHabit(DAY, (computerPlayer, { random }) => {
  if (!isOpen(computerPlayer, INSTANCE_GWLR)) return;
  const hunter = hunterOf(computerPlayer);
  const [stage, level] = stageAndLevel(hunter.level);
  const isStageOver = level >= LEVELS_PER_STAGE;
  const canRise = !isStageOver || stage < stageCount();
  if (random() < 0.7 && canRise) hunter.level = isStageOver ? firstLevelOf(stage + 1) : hunter.level + 1;
});
