import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { COMMANDER, layerOf, recovered } from '../../src/pve/breakingRanks/breakingRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { tellAttempts } from './attempts';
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
const SWEEP_EVERY = 4 * 3600;
/**
 * Power of each of a commander's two teams, as a share of his power. The two are as hard to beat as one team with all
 * of it.
 */
const SHARE_OF_TWO = 0.75;
const RESETS_USED = 'ranksResets';
const COMMANDERS_BEATEN = 'ranksCommanders';

interface Ranks {
  layer: number;
  beaten: number[];
  /** Uids of the heroes that have fought in this layer. */
  used: number[];
  defeats: number;
  sweeps: number;
  /** Server time at which the next sweep is regained. */
  next: number;
}

export const breakingRanksOf = (player: Player): Ranks =>
  player.slice('breakingRanks', () => ({ layer: 1, beaten: [], used: [], defeats: 0, sweeps: 5, next: 0 }));

/** Adds the sweeps regained since the last call. */
function current({ player, now }: Context): Ranks {
  const own = breakingRanksOf(player);
  return Object.assign(own, recovered(own.sweeps, own.next, now, numberSetting(Setting.MOST_RANK_SWEEPS), SWEEP_EVERY));
}

function info(context: Context) {
  const own = current(context);
  const today = dailyCountsOf(context.player, context.now);
  return {
    pass: own.beaten,
    resetCount: today[RESETS_USED] ?? 0,
    surplusMopUpCount: own.sweeps,
    seconds: Math.floor(own.next * 1000),
    layerPass: own.layer,
    heroId: own.used.join(','),
    fail: own.defeats,
    alreadyPassCount: today[COMMANDERS_BEATEN] ?? 0,
  };
}

const tell = (context: Context) => context.push('ProtoCampaign_CampaignArmyCopyInfoReq', info(context));
const rows = () => [...table('FBTOWER').values()];

on('ProtoCampaign_CampaignArmyCopyInfoReq', (_request, context) => info(context));

on('ProtoCampaign_CampaignArmyTimeCheckReq', (_request, context) => {
  const { sweeps, next } = current(context);
  return { surplusMopUpCount: sweeps, seconds: Math.floor(next * 1000) };
});

onBattle(TYPE, {
  open(context, id) {
    const { player } = context;
    const own = current(context);
    const enemy = row('FBTOWER', id);
    const { guards } = layerOf(rows(), own.layer);
    need(isOpen(player, FunctionManageIdx.INSTANCE_BZLL) && enemy?.num === own.layer && !own.beaten.includes(id));
    need(attributesOf(player)[LEVEL] >= enemy.userlv);
    const isCommander = enemy.type === COMMANDER;
    if (isCommander) {
      need(
        guards.every((guard) => own.beaten.includes(guard.id)),
        Text.STAGES_BEFORE_FIRST,
      );
      need(
        (dailyCountsOf(player, context.now)[COMMANDERS_BEATEN] ?? 0) < numberSetting(Setting.COMMANDERS_A_DAY),
        Text.NO_ATTEMPT_LEFT,
      );
    }
    need(
      !teamOf(player, TYPE)
        .split(',')
        .some((uid) => own.used.includes(Number(uid))),
      Text.AGAINST_RULES,
    );
    needTeam(player, TYPE, enemy.ban);
    const { userlv: level, power_show: power, spine } = enemy;
    const team = { stage: `ranks${id}`, level, chief: spine };
    if (!isCommander)
      return openStage(player, TYPE, id, { ...team, power, heroes: Math.max(1, 5 - Math.floor(guards.length / 2)) });
    // The commander's vanguard fights first, then his own team.
    const share = power * SHARE_OF_TWO;
    const vanguard = { stage: `vanguard${id}`, level, power: share };
    return openStage(player, TYPE, id, [vanguard, { ...team, power: share }]);
  },
  useAttempt({ player, now }, { instId }) {
    const today = dailyCountsOf(player, now);
    if (row('FBTOWER', instId)?.type === COMMANDER) today[COMMANDERS_BEATEN] = (today[COMMANDERS_BEATEN] ?? 0) + 1;
  },
  end(context, { instId: id, stars, setup }) {
    const { player } = context;
    const own = breakingRanksOf(player);
    const enemy = row('FBTOWER', id);
    need(enemy);
    const { type, rewards } = enemy;
    let dropStr = '';
    if (!stars) {
      if (type === COMMANDER) own.defeats++;
    } else if (type === COMMANDER) {
      dropStr = rewards;
      if (layerOf(rows(), own.layer + 1).commander) {
        own.layer++;
        own.beaten = [];
        own.used = [];
      } else own.beaten.push(id);
    } else {
      own.beaten.push(id);
      dropStr = layerOf(rows(), own.layer).guards[0].rewards_show;
      own.used.push(...setup.atkInfos.map(({ heroInfo }) => Number(heroInfo.heroUid)));
      // All heroes may fight the commander, also those who have fought his guards.
      if (layerOf(rows(), own.layer).guards.every((guard) => own.beaten.includes(guard.id))) own.used = [];
    }
    give(context, dropStr);
    tell(context);
    return { dropStr };
  },
});

function sweep(context: Context): string {
  const own = current(context);
  need(isOpen(context.player, FunctionManageIdx.INSTANCE_BZLL) && own.sweeps > 0, Text.NO_ATTEMPT_LEFT);
  if (own.sweeps === numberSetting(Setting.MOST_RANK_SWEEPS)) own.next = context.now + SWEEP_EVERY;
  own.sweeps--;
  const mopUpReward = layerOf(rows(), own.layer).guards[0].rewards_show;
  give(context, mopUpReward);
  tellAttempts(context, TYPE, own.sweeps);
  return mopUpReward;
}

on('ProtoCampaign_CampaignArmyCopyMopUpReq', (_request, context) => {
  const mopUpReward = sweep(context);
  const { sweeps, next } = breakingRanksOf(context.player);
  return { mopUpReward, surplusCount: sweeps, seconds: Math.floor(next * 1000) };
});

councilSweeps.set(FBInteriorID.BZLL, { sweep });

on('ProtoCampaign_CampaignArmyResetReq', (_request, context) => {
  const own = breakingRanksOf(context.player);
  const today = dailyCountsOf(context.player, context.now);
  need(own.beaten.length && countUpTo(today, RESETS_USED, numberSetting(Setting.RANK_RESETS)), Text.NO_ATTEMPT_LEFT);
  own.beaten = [];
  own.used = [];
  tell(context);
});
