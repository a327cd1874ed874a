import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import {
  batchCount,
  batchLimit,
  boxesOf,
  FULL_HEALTH,
  rewardsFor,
  STAGES,
} from '../../src/pve/expedition/expeditionRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { attributesOf, LEVEL, VIP_LEVEL } from '../player/attributes';
import { enemyTeam, onBattle, onWithoutBattle, openStage } from '../battle/battles';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { dailyCountsOf, countUpTo } from '../core/daily';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { type Hero, heroesOf } from '../heroes/heroes';
import { nameOf } from '../lords/names';
import type { Player } from '../core/Player';
import { fairPower } from '../player/powers';
import { need } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import { MailKind, sendMail } from '../social/mails';
import { numberSetting, row, setting, table } from '../core/tables';
import { takeWounds, withWounds, type Wounds } from '../battle/wounds';
import { translate } from '../core/translation';

const TYPE = BattleType.COMBAT_TYPE_FB_YXYZ;
const { VALOUR_BOXES: BOXES, VALOUR_SWEEPS: BATCH, VALOUR_RESETS: RESETS } = Setting;
const RESETS_COUNTER = 'valourResets';
/**
 * Power of the first and the last enemy, as a share of `fairPower`. Heroes keep their wounds between battles, so even
 * the last enemy is weaker than the player.
 */
const FIRST_POWER_SHARE = 0.35;
const LAST_POWER_SHARE = 0.85;
const PASSED = 1;
const AHEAD = 2;

interface Run {
  /**
   * Random number that determines the enemies of a run. Each run has a new one, so that the player meets other enemies.
   */
  seed: number;
  level: number;
  /** Stages passed in this run. */
  passed: number;
  /** Index of the last stage ever passed, -1 for none. */
  best: number;
  wounds: Wounds;
  boxes: number[];
  swept: boolean;
}

const newRun = (player: Player) => ({
  level: attributesOf(player)[LEVEL],
  passed: 0,
  wounds: {},
  boxes: [],
  swept: false,
});
export const expeditionOf = (player: Player): Run =>
  player.slice('expedition', () => ({ ...newRun(player), seed: player.uid, best: -1 }));

function enemyOf({ seed, level }: Run, stage: number) {
  const share = FIRST_POWER_SHARE + ((LAST_POWER_SHARE - FIRST_POWER_SHARE) * stage) / (STAGES - 1);
  return { stage: `valour${seed}-${stage}`, level, power: Math.round(fairPower(level) * share) };
}

const heroState = (uid: string, hero: Hero, hp: number, soldierHp: number) => ({
  heroUid: BigInt(uid),
  heroId: hero.id,
  hp,
  soldierHp,
  star: hero.star,
  level: hero.level,
  soldierUid: hero.troop,
  soldierId: hero.troop,
  heroQuality: hero.quality ?? 0,
});

function info(context: Context) {
  const { player } = context;
  const run = expeditionOf(player);
  return {
    heroExpeditionIn: Array.from({ length: STAGES }, (_, stage) => {
      const enemy = enemyOf(run, stage);
      return {
        level: run.level,
        name: nameOf((run.seed * 31 + stage * 7) % 2000),
        status: stage < run.passed ? PASSED : AHEAD,
        passId: stage,
        power: enemy.power,
        defense: enemyTeam(enemy).map(({ heroInfo, armyInfo }) => ({
          heroId: heroInfo.defId,
          hp: FULL_HEALTH,
          soldierHp: FULL_HEALTH,
          star: heroInfo.star,
          level: run.level,
          soldierUid: armyInfo?.defId ?? 0,
          soldierId: armyInfo?.defId ?? 0,
          heroQuality: heroInfo.qua,
        })),
      };
    }),
    costTimes: dailyCountsOf(player, context.now)[RESETS_COUNTER] ?? 0,
    highPass: run.best,
    isSweep: Number(run.swept),
    attack: Object.entries(run.wounds).flatMap(([uid, { hp, soldierHp }]) =>
      heroesOf(player)[uid] ? [heroState(uid, heroesOf(player)[uid], hp, soldierHp)] : [],
    ),
    passReward: run.boxes.join(','),
  };
}

const sendInfo = (context: Context) => context.push('ProtoCampaign_CampaignHeroExpeditionInfoReq', info(context));
const rewardOf = (player: Player, stage: number) =>
  rewardsFor([...table('FB_YUANZHENG').values()], attributesOf(player)[LEVEL])[stage] ?? '';

on('ProtoCampaign_CampaignHeroExpeditionInfoReq', (_request, context) => info(context));

onBattle(TYPE, {
  isBinding: true,
  open({ player }, stage) {
    const run = expeditionOf(player);
    need(isOpen(player, FunctionManageIdx.INSTANCE_YXYZ) && stage === run.passed && stage < STAGES);
    const setup = withWounds(openStage(player, TYPE, stage, enemyOf(run, stage)), run.wounds);
    need(setup.atkInfos.length, Text.NO_TEAM);
    return setup;
  },
  stake: ({ player }) => ({ seed: expeditionOf(player).seed }),
  end(context, { instId: stage, stars, outcome, setup, stake }) {
    const { player } = context;
    const run = expeditionOf(player);
    // The player may have reset the expedition during the battle.
    const isSameRun = run.seed === stake.seed;
    if (isSameRun) {
      if (stage < run.passed) return;
      takeWounds(setup, outcome, run.wounds);
      if (stars) run.passed = stage + 1;
    }
    let dropStr = '';
    if (stars) {
      run.best = Math.max(run.best, stage);
      dropStr = rewardOf(player, stage);
      give(context, dropStr);
    }
    sendInfo(context);
    return { dropStr };
  },
});

/** Opens the closed chests behind passed stages and returns their rewards. */
function openBoxes(run: Run): string[] {
  return [...boxesOf(setting(BOXES))].flatMap(([stage, { rewards }]) => {
    if (stage > run.passed || run.boxes.includes(stage - 1)) return [];
    run.boxes.push(stage - 1);
    return [rewards];
  });
}

/** Resets the expedition. Rewards of chests that are still closed are sent by mail. */
function resetRun(context: Context): void {
  const { player, server } = context;
  need(countUpTo(dailyCountsOf(player, context.now), RESETS_COUNTER, numberSetting(RESETS)), Text.NO_ATTEMPT_LEFT);
  const run = expeditionOf(player);
  const boxRewards = openBoxes(run);
  if (boxRewards.length)
    sendMail(server, player, {
      kind: MailKind.SYSTEM,
      title: translate('Chests of the expedition'),
      text: translate('You set out anew, my lord, and these chests were still closed. They are yours.'),
      rewards: mergeRewards(boxRewards),
      sender: translate('The Chancellor'),
    });
  Object.assign(run, newRun(player), { seed: run.seed + 1 });
}

on('ProtoCampaign_CampaignExpeditionResetReq', (_request, context) => {
  resetRun(context);
  sendInfo(context);
});

on('ProtoCampaign_CampaignExpeditionPassRewardReq', ({ passId }, context) => {
  const run = expeditionOf(context.player);
  const box = boxesOf(setting(BOXES)).get(passId + 1);
  need(box && passId < run.passed && !run.boxes.includes(passId));
  run.boxes.push(passId);
  give(context, box.rewards);
  return { reward: String(passId + 1) };
});

/** Number of stages that a sweep would now pass without a battle. */
function stagesToSweep(player: Player): number {
  const run = expeditionOf(player);
  const { [LEVEL]: level, [VIP_LEVEL]: vip } = attributesOf(player);
  const limit = batchLimit(setting(BATCH), level, Number(row('VIP', vip)?.yzBatch));
  return run.swept ? 0 : batchCount(run.best, limit, run.passed);
}

function sweep(context: Context): { passId: number; dropStr: string }[] {
  const { player } = context;
  const run = expeditionOf(player);
  const count = stagesToSweep(player);
  need(count > 0);
  run.swept = true;
  return Array.from({ length: count }, () => {
    const passId = run.passed++;
    const dropStr = rewardOf(player, passId);
    give(context, dropStr);
    return { passId, dropStr };
  });
}

onWithoutBattle('ProtoCampaign_CampaignExpeditionSweepAwayReq', (_request, context) => ({ reward: sweep(context) }));

/** Also opens the chests behind the swept stages. */
councilSweeps.set(FBInteriorID.YXYZ, {
  sweep(context) {
    const run = expeditionOf(context.player);
    if (!stagesToSweep(context.player)) resetRun(context);
    const drops = sweep(context).map(({ dropStr }) => dropStr);
    const boxes = openBoxes(run);
    give(context, boxes.join());
    sendInfo(context);
    return [...drops, ...boxes].join();
  },
});
