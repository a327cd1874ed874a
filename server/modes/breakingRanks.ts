import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { COMMANDER, layerOf, addDueSweeps, type EnemyRow } from '../../src/pve/breakingRanks/breakingRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { sendAttempts } from './attempts';
import { attributesOf, LEVEL } from '../player/attributes';
import { needTeam } from '../battle/bans';
import { onBattle } from '../battle/battles';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { dailyCountsOf, countUpTo } from '../core/daily';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { numberSetting, row, table } from '../core/tables';
import { teamOf } from '../heroes/teams';
import type { NpcTeam } from '../../src/battle/rules';
import { openStage } from '../battle/battleSetup';

// Breaking the ranks: each layer has some guards and a commander, who can be fought when all guards are beaten. A hero
// can beat only one guard of a layer. After the commander the next layer opens, and all heroes can fight again. A reset
// brings the beaten enemies of the present layer back.
//
// A sweep gives the reward of a guard without a battle. The player regains one sweep every four hours.

const RANKS = BattleType.COMBAT_TYPE_FB_BZLL;

interface Ranks {
  layer: number;
  /** Ids of the beaten enemies of this layer. */
  beaten: number[];
  /** Uids of the heroes that have beaten a guard of this layer. They cannot fight another one. */
  used: number[];
  /** Number of battles lost against commanders. */
  defeats: number;
  /** Sweeps that the player has now, and the server time at which he regains the next one. */
  sweeps: number;
  next: number;
}

/** The player's progress as it was saved. `ranksWithDueSweeps` first adds the sweeps that he has regained since. */
export const breakingRanksOf = (player: Player): Ranks =>
  player.slice('breakingRanks', () => ({ layer: 1, beaten: [], used: [], defeats: 0, sweeps: 5, next: 0 }));

// Battles

const COMMANDERS_COUNTER = 'ranksCommanders';

onBattle(RANKS, {
  /** Prepares the battle against a guard or the commander of the player's layer. */
  open(context, id) {
    const { player, now } = context;
    const ranks = ranksWithDueSweeps(context);
    const enemy = row('FBTOWER', id);
    need(enemy && isOpen(player, FunctionManageIdx.INSTANCE_BZLL));
    const { num: layer, userlv: neededLevel } = enemy;
    need(layer === ranks.layer && !ranks.beaten.includes(id));
    need(attributesOf(player)[LEVEL] >= neededLevel);
    if (enemy.type === COMMANDER) {
      need(areGuardsBeaten(ranks), Text.STAGES_BEFORE_FIRST);
      const beatenToday = dailyCountsOf(player, now)[COMMANDERS_COUNTER] ?? 0;
      need(beatenToday < numberSetting(Setting.COMMANDERS_A_DAY), Text.NO_ATTEMPT_LEFT);
    }
    const heroUids = teamOf(player, RANKS).split(',').map(Number);
    need(!heroUids.some((uid) => ranks.used.includes(uid)), Text.AGAINST_RULES);
    needTeam(player, RANKS, enemy.ban);
    return openStage(player, RANKS, id, enemyTeams(enemy));
  },
  useAttempt({ player, now }, { instId }) {
    const today = dailyCountsOf(player, now);
    if (row('FBTOWER', instId)?.type === COMMANDER) today[COMMANDERS_COUNTER] = (today[COMMANDERS_COUNTER] ?? 0) + 1;
  },
  /** Gives the reward for a beaten guard or commander. Counts the defeats against commanders. */
  end(context, { instId: id, stars: isWon, setup }) {
    const ranks = breakingRanksOf(context.player);
    const enemy = row('FBTOWER', id);
    need(enemy);
    const isCommander = enemy.type === COMMANDER;

    let dropStr = '';
    if (isWon && isCommander) {
      const hasNextLayer = !!layerAt(ranks.layer + 1).commander;
      if (hasNextLayer) Object.assign(ranks, { layer: ranks.layer + 1, beaten: [], used: [] });
      else ranks.beaten.push(id);
      dropStr = enemy.rewards;
    } else if (isWon) {
      ranks.beaten.push(id);
      // The heroes who have won cannot fight other guards of this layer.
      ranks.used.push(...setup.atkInfos.map(({ heroInfo }) => Number(heroInfo.heroUid)));
      // All heroes may fight the commander, also those who have fought his guards.
      if (areGuardsBeaten(ranks)) ranks.used = [];
      dropStr = guardReward(ranks);
    } else if (isCommander) ranks.defeats++;

    give(context, dropStr);
    sendInfo(context);
    return { dropStr };
  },
});

const areGuardsBeaten = ({ layer, beaten }: Ranks): boolean =>
  layerAt(layer).guards.every(({ id }) => beaten.includes(id));

const layerAt = (layer: number) => layerOf([...table('FBTOWER').values()], layer);

/** The reward for a guard, or for a sweep. Only the first guard of a layer has it in the table. */
const guardReward = ({ layer }: Ranks): string => layerAt(layer).guards[0].rewards_show;

/**
 * Power of each of the two teams of a commander (main enemy of a layer), as a share of the commander's power. Two such
 * teams are as hard to beat as one team with his full power.
 */
const POWER_SHARE_OF_TWO = 0.75;

/**
 * The team of a guard, or the two teams of a commander: his vanguard, which fights first, and his own one. In layers
 * with many guards their teams are smaller, because the player needs other heroes for each.
 */
function enemyTeams({ type, id, num: layer, userlv: level, power_show: power, spine: chief }: EnemyRow) {
  const team: NpcTeam = { stage: `ranks${id}`, level, power, chief };
  if (type !== COMMANDER) return { ...team, heroes: Math.max(1, 5 - Math.floor(layerAt(layer).guards.length / 2)) };
  const powerOfEach = power * POWER_SHARE_OF_TWO;
  return [
    { stage: `vanguard${id}`, level, power: powerOfEach },
    { ...team, power: powerOfEach },
  ];
}

const RESETS_COUNTER = 'ranksResets';

/** Brings back the beaten enemies of the player's layer. */
on('ProtoCampaign_CampaignArmyResetReq', (_request, context) => {
  const ranks = breakingRanksOf(context.player);
  const today = dailyCountsOf(context.player, context.now);
  // `countUpTo` also counts this reset.
  need(
    ranks.beaten.length && countUpTo(today, RESETS_COUNTER, numberSetting(Setting.RANK_RESETS)),
    Text.NO_ATTEMPT_LEFT,
  );
  ranks.beaten = [];
  ranks.used = [];
  sendInfo(context);
});

// Sweeps

const SECONDS_PER_SWEEP = 4 * 3600;

/** The player's progress, with the sweeps that he has regained since the last call. */
function ranksWithDueSweeps({ player, now }: Context): Ranks {
  const ranks = breakingRanksOf(player);
  const mostSweeps = numberSetting(Setting.MOST_RANK_SWEEPS);
  return Object.assign(ranks, addDueSweeps(ranks.sweeps, ranks.next, now, mostSweeps, SECONDS_PER_SWEEP));
}

/** Gives the reward for a guard of the player's layer without a battle. */
function sweepGuard(context: Context): string {
  const ranks = ranksWithDueSweeps(context);
  need(isOpen(context.player, FunctionManageIdx.INSTANCE_BZLL) && ranks.sweeps > 0, Text.NO_ATTEMPT_LEFT);
  const wasFull = ranks.sweeps === numberSetting(Setting.MOST_RANK_SWEEPS);
  // Sweeps are regained only while some are missing.
  if (wasFull) ranks.next = context.now + SECONDS_PER_SWEEP;
  ranks.sweeps--;
  const reward = guardReward(ranks);
  give(context, reward);
  sendAttempts(context, RANKS, ranks.sweeps);
  return reward;
}

on('ProtoCampaign_CampaignArmyCopyMopUpReq', (_request, context) => {
  const mopUpReward = sweepGuard(context);
  const { sweeps, next } = breakingRanksOf(context.player);
  return { mopUpReward, surplusCount: sweeps, seconds: Math.floor(next * 1000) };
});

councilSweeps.set(FBInteriorID.BZLL, { sweep: sweepGuard });

on('ProtoCampaign_CampaignArmyTimeCheckReq', (_request, context) => {
  const { sweeps, next } = ranksWithDueSweeps(context);
  return { surplusMopUpCount: sweeps, seconds: Math.floor(next * 1000) };
});

// The player's progress for the client

on('ProtoCampaign_CampaignArmyCopyInfoReq', (_request, context) => ranksInfo(context));

const sendInfo = (context: Context) => context.push('ProtoCampaign_CampaignArmyCopyInfoReq', ranksInfo(context));

/** The player's progress in breaking the ranks, for the client. */
function ranksInfo(context: Context) {
  const ranks = ranksWithDueSweeps(context);
  const { layer, beaten: beatenEnemies, used: usedHeroes, sweeps: sweepsLeft, next: nextSweepAt } = ranks;
  const today = dailyCountsOf(context.player, context.now);
  const resetsToday = today[RESETS_COUNTER] ?? 0;
  const commandersBeatenToday = today[COMMANDERS_COUNTER] ?? 0;
  return {
    pass: beatenEnemies,
    resetCount: resetsToday,
    surplusMopUpCount: sweepsLeft,
    // In spite of its name, the field is a time in milliseconds.
    seconds: Math.floor(nextSweepAt * 1000),
    layerPass: layer,
    heroId: usedHeroes.join(','),
    fail: ranks.defeats,
    alreadyPassCount: commandersBeatenToday,
  };
}
