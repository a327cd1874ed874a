import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { COMMANDER, layerOf, addDueSweeps } from '../../src/pve/breakingRanks/breakingRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { sendAttempts } from './attempts';
import { attributesOf, LEVEL } from '../player/attributes';
import { needTeam } from '../battle/bans';
import { onBattle, openStage } from '../battle/battles';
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

const TYPE = BattleType.COMBAT_TYPE_FB_BZLL;
const SECONDS_PER_SWEEP = 4 * 3600;
/**
 * Power of each of the two teams of a commander (main enemy of a layer), as a share of the commander's power. Two such
 * teams are as hard to beat as one team with his full power.
 */
const POWER_SHARE_OF_TWO = 0.75;
const RESETS_COUNTER = 'ranksResets';
const COMMANDERS_COUNTER = 'ranksCommanders';

interface Ranks {
  layer: number;
  beaten: number[];
  /** Uids of the heroes that have fought in this layer. */
  used: number[];
  defeats: number;
  sweeps: number;
  /** Server time at which the player regains the next sweep (a victory without a battle). */
  next: number;
}

export const breakingRanksOf = (player: Player): Ranks =>
  player.slice('breakingRanks', () => ({ layer: 1, beaten: [], used: [], defeats: 0, sweeps: 5, next: 0 }));

/** Adds the sweeps regained since the last call. */
function currentRanks({ player, now }: Context): Ranks {
  const ranks = breakingRanksOf(player);
  return Object.assign(
    ranks,
    addDueSweeps(ranks.sweeps, ranks.next, now, numberSetting(Setting.MOST_RANK_SWEEPS), SECONDS_PER_SWEEP),
  );
}

function info(context: Context) {
  const ranks = currentRanks(context);
  const today = dailyCountsOf(context.player, context.now);
  return {
    pass: ranks.beaten,
    resetCount: today[RESETS_COUNTER] ?? 0,
    surplusMopUpCount: ranks.sweeps,
    seconds: Math.floor(ranks.next * 1000),
    layerPass: ranks.layer,
    heroId: ranks.used.join(','),
    fail: ranks.defeats,
    alreadyPassCount: today[COMMANDERS_COUNTER] ?? 0,
  };
}

const sendInfo = (context: Context) => context.push('ProtoCampaign_CampaignArmyCopyInfoReq', info(context));
const enemyRows = () => [...table('FBTOWER').values()];

on('ProtoCampaign_CampaignArmyCopyInfoReq', (_request, context) => info(context));

on('ProtoCampaign_CampaignArmyTimeCheckReq', (_request, context) => {
  const { sweeps, next } = currentRanks(context);
  return { surplusMopUpCount: sweeps, seconds: Math.floor(next * 1000) };
});

onBattle(TYPE, {
  open(context, id) {
    const { player } = context;
    const ranks = currentRanks(context);
    const enemy = row('FBTOWER', id);
    const { guards } = layerOf(enemyRows(), ranks.layer);
    need(isOpen(player, FunctionManageIdx.INSTANCE_BZLL) && enemy?.num === ranks.layer && !ranks.beaten.includes(id));
    need(attributesOf(player)[LEVEL] >= enemy.userlv);
    const isCommander = enemy.type === COMMANDER;
    if (isCommander) {
      need(
        guards.every((guard) => ranks.beaten.includes(guard.id)),
        Text.STAGES_BEFORE_FIRST,
      );
      need(
        (dailyCountsOf(player, context.now)[COMMANDERS_COUNTER] ?? 0) < numberSetting(Setting.COMMANDERS_A_DAY),
        Text.NO_ATTEMPT_LEFT,
      );
    }
    need(
      !teamOf(player, TYPE)
        .split(',')
        .some((uid) => ranks.used.includes(Number(uid))),
      Text.AGAINST_RULES,
    );
    needTeam(player, TYPE, enemy.ban);
    const { userlv: level, power_show: power, spine } = enemy;
    const team = { stage: `ranks${id}`, level, chief: spine };
    if (!isCommander)
      return openStage(player, TYPE, id, { ...team, power, heroes: Math.max(1, 5 - Math.floor(guards.length / 2)) });
    // The commander's vanguard fights first, then his own team.
    const share = power * POWER_SHARE_OF_TWO;
    const vanguard = { stage: `vanguard${id}`, level, power: share };
    return openStage(player, TYPE, id, [vanguard, { ...team, power: share }]);
  },
  useAttempt({ player, now }, { instId }) {
    const today = dailyCountsOf(player, now);
    if (row('FBTOWER', instId)?.type === COMMANDER) today[COMMANDERS_COUNTER] = (today[COMMANDERS_COUNTER] ?? 0) + 1;
  },
  end(context, { instId: id, stars, setup }) {
    const { player } = context;
    const ranks = breakingRanksOf(player);
    const enemy = row('FBTOWER', id);
    need(enemy);
    const { type, rewards } = enemy;
    let dropStr = '';
    if (!stars) {
      if (type === COMMANDER) ranks.defeats++;
    } else if (type === COMMANDER) {
      dropStr = rewards;
      if (layerOf(enemyRows(), ranks.layer + 1).commander) {
        ranks.layer++;
        ranks.beaten = [];
        ranks.used = [];
      } else ranks.beaten.push(id);
    } else {
      ranks.beaten.push(id);
      dropStr = layerOf(enemyRows(), ranks.layer).guards[0].rewards_show;
      ranks.used.push(...setup.atkInfos.map(({ heroInfo }) => Number(heroInfo.heroUid)));
      // All heroes may fight the commander, also those who have fought his guards.
      if (layerOf(enemyRows(), ranks.layer).guards.every((guard) => ranks.beaten.includes(guard.id))) ranks.used = [];
    }
    give(context, dropStr);
    sendInfo(context);
    return { dropStr };
  },
});

function sweep(context: Context): string {
  const ranks = currentRanks(context);
  need(isOpen(context.player, FunctionManageIdx.INSTANCE_BZLL) && ranks.sweeps > 0, Text.NO_ATTEMPT_LEFT);
  if (ranks.sweeps === numberSetting(Setting.MOST_RANK_SWEEPS)) ranks.next = context.now + SECONDS_PER_SWEEP;
  ranks.sweeps--;
  const mopUpReward = layerOf(enemyRows(), ranks.layer).guards[0].rewards_show;
  give(context, mopUpReward);
  sendAttempts(context, TYPE, ranks.sweeps);
  return mopUpReward;
}

on('ProtoCampaign_CampaignArmyCopyMopUpReq', (_request, context) => {
  const mopUpReward = sweep(context);
  const { sweeps, next } = breakingRanksOf(context.player);
  return { mopUpReward, surplusCount: sweeps, seconds: Math.floor(next * 1000) };
});

councilSweeps.set(FBInteriorID.BZLL, { sweep });

on('ProtoCampaign_CampaignArmyResetReq', (_request, context) => {
  const ranks = breakingRanksOf(context.player);
  const today = dailyCountsOf(context.player, context.now);
  need(
    ranks.beaten.length && countUpTo(today, RESETS_COUNTER, numberSetting(Setting.RANK_RESETS)),
    Text.NO_ATTEMPT_LEFT,
  );
  ranks.beaten = [];
  ranks.used = [];
  sendInfo(context);
});
