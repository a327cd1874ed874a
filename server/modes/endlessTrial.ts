import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Text } from '../../src/core/texts';
import { BATTLE, BOX, fightOf, PAGE } from '../../src/pve/endlessTrial/endlessRules';
import { attributesOf, LEVEL, POWER, VIP_LEVEL } from '../player/attributes';
import { onBattle } from '../battle/battles';
import { onWithoutBattle } from '../battle/leftBattles';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { row, type Row, memoize, table } from '../core/tables';
import { restrictShop } from '../shop/shop';
import { openStage } from '../battle/battleSetup';
import type { Player } from '../core/Player';
import { nameRow } from '../battle/contestants';
import { DAY } from '../../src/core/day';
import { addHabit } from '../lords/lords';
import { profileOf } from '../player/profile';
import { prizeFor } from '../social/rankPrizes';
import { rankBy } from '../core/Standings';
import { translate } from '../core/translation';

// The endless trial: the player climbs through stages with battles and treasuries, and can begin again from the first
// one after he has passed his record.
//
// The course: `passStage` rewards a victory and moves the player to the next stage. After a reset (`resetClimb`), he
// can pass all stages up to his record at once and without a battle (`sweepClimb`). `eliteStages` has the stages beside
// it.

/** A player's climb through the stages, which begins again after a reset. */
interface Climb {
  /** Highest stage ever passed. */
  high: number;
  /** Next stage of the present climb. */
  now: number;
  /** Ids of the treasuries that the player has opened. */
  boxes: number[];
  /** The player's power when he last passed a battle stage for the first time. */
  power: number;
  /** The elite stages that the player has won, in their order. `taken`: whether he has claimed the first reward. */
  elites: { stars: number; taken: boolean }[];
}

export const endlessTrialOf = (player: Player): Climb =>
  player.slice('endlessTrial', () => ({ high: 0, now: 1, boxes: [], power: 0, elites: [] }));

/** Goods with a stage (`fblv`) are for players who have passed it. */
restrictShop(GameDataConfig.SHOP_TYPE_SSMJ, ({ player }, { fblv: stage }) => endlessTrialOf(player).high >= stage);

// Stages

const ENDLESS = BattleType.COMBAT_TYPE_FB_WJSL;

onBattle(ENDLESS, {
  open(context, id) {
    const { power_show: power, fblv: level } = needBattleStage(context);
    need(id === endlessTrialOf(context.player).now, Text.STAGES_BEFORE_FIRST);
    const setup = openStage(context.player, ENDLESS, id, { stage: fightOf(id), level, power });
    // With an empty `battleStr`, a client that skips the battle computes its result itself.
    context.pushAfter('ProtoCampaign_CampaignBattleResultReq', { mask: setup.mask, battleStr: '' });
    return setup;
  },
  end(context, { instId: id, stars: isWon }) {
    // The player can also pass the stage without a battle while he is fighting.
    const wasPassed = id < endlessTrialOf(context.player).now;
    if (!isWon || wasPassed) return;
    const dropStr = passStage(context, stageRow(id)!);
    sendInfo(context);
    return { dropStr };
  },
});

/** Returns the player's next stage if it is a battle that his level allows. */
function needBattleStage({ player }: Context): Row<'FB_SHILIAN'> {
  const stage = stageRow(endlessTrialOf(player).now);
  need(isOpen(player, FunctionManageIdx.INSTANCE_WJSL) && stage?.type === BATTLE);
  need(attributesOf(player)[LEVEL] >= stage.fblv);
  return stage;
}

/** Moves the player past a battle stage and returns its reward, which is larger the first time. */
function passStage(context: Context, stage: Row<'FB_SHILIAN'>): string {
  const climb = endlessTrialOf(context.player);
  const isRecord = stage.id > climb.high;
  if (isRecord) {
    climb.high = stage.id;
    climb.power = attributesOf(context.player)[POWER];
  }
  // After a reset during the battle, the player is at the first stage again.
  if (climb.now === stage.id) climb.now++;
  const dropStr = isRecord ? stage.rewards : stage.rewards_show;
  give(context, dropStr);
  return dropStr;
}

const stageRow = (id: number) => row('FB_SHILIAN', id);

/**
 * Passes a stage without a battle. Allowed if the player's power at his record was at least that of the stage.
 * `onWithoutBattle` first ends his present battle, which could otherwise bring the same progress again.
 */
onWithoutBattle('ProtoCampaign_CampaignEndlessSkipPassReq', (_request, context) => {
  const stage = needBattleStage(context);
  need(endlessTrialOf(context.player).power >= stage.power_show);
  const dropStr = passStage(context, stage);
  sendInfo(context);
  return { dropStr: dropStr.split(',') };
});

/** Opens a treasury, a stage without a battle. */
on('ProtoCampaign_CampaignEndlessGetRewardReq', ({ passId: stageId }, context) => {
  const climb = endlessTrialOf(context.player);
  const stage = stageRow(stageId);
  const isReached = stageId <= climb.high + 1;
  need(stage?.type === BOX && isReached && !climb.boxes.includes(stageId), Text.STAGES_BEFORE_FIRST);
  need(attributesOf(context.player)[LEVEL] >= stage.fblv);
  climb.boxes.push(stageId);
  climb.high = Math.max(climb.high, stageId);
  if (climb.now === stageId) climb.now++;
  give(context, stage.rewards);
  sendInfo(context);
  return { rewards: climb.boxes.join(','), dropStr: stage.rewards };
});

// Beginning again

const RESETS_COUNTER = 'endlessResets';

const resetsUsed = ({ player, now }: Context) => dailyCountsOf(player, now)[RESETS_COUNTER] ?? 0;

/** Lets the player climb from the first stage again, once he has passed his record. Returns the resets of today. */
export function resetClimb(context: Context): number {
  const { player, now } = context;
  const climb = endlessTrialOf(player);
  const { now: nextStage, high: highestStage } = climb;
  const hasPassedRecord = highestStage > 0 && nextStage > highestStage;
  const vipRow = row('VIP', attributesOf(player)[VIP_LEVEL]);
  const mostResets = Number(row('FB_LIST', FunctionManageIdx.INSTANCE_WJSL)?.restTimes) + Number(vipRow?.wjReset);
  need(hasPassedRecord && resetsUsed(context) < mostResets, Text.NO_ATTEMPT_LEFT);
  climb.now = 1;
  const resets = resetsUsed(context) + 1;
  dailyCountsOf(player, now)[RESETS_COUNTER] = resets;
  return resets;
}

on('ProtoCampaign_CampaignEndlessResetReq', (_request, context) => ({ reset: resetClimb(context) }));

/** Passes all stages up to the player's record without a battle. Returns the reward of each battle stage. */
export function sweepClimb(context: Context): string[] {
  const climb = endlessTrialOf(context.player);
  need(climb.now <= climb.high);
  const rewards: string[] = [];
  for (; climb.now <= climb.high; climb.now++) {
    const stage = stageRow(climb.now);
    // Treasuries give their reward only once, when the player opens them.
    if (stage?.type !== BATTLE) continue;
    rewards.push(stage.rewards_show);
    give(context, stage.rewards_show);
  }
  return rewards;
}

/**
 * The new state is pushed after the reply: the client numbers the rewards from the stage where the player was before
 * the sweep.
 */
onWithoutBattle('ProtoCampaign_CampaignEndlessSweepAwayReq', (_request, context) => {
  const dropStr = sweepClimb(context);
  context.pushAfter('ProtoCampaign_CampaignEndlessInfoReq', trialInfo(context));
  return { dropStr };
});

// Ranking

const ENDLESS_RANKING = 501;

/** What the ranking stores of a player for `trialInfo`. */
export interface Shown {
  name: string;
  icon: number;
}

rankBy(ENDLESS_RANKING, (player) => {
  const { high } = endlessTrialOf(player);
  const { name, icon } = profileOf(player);
  return high ? { score: [high], shown: { name, icon } satisfies Shown, name } : null;
});

const PRIZES = 19;

prizeFor({ ranking: ENDLESS_RANKING, awards: PRIZES, name: translate('Endless Trial'), days: 1 });

on('ProtoCampaign_CampaignEndlessRankReq', ({ count }, { server, player }) => ({
  ownRank: server.standings.of(ENDLESS_RANKING, player.uid)?.rank ?? 0,
  allRank: server.standings
    .top(ENDLESS_RANKING, Math.min(count, 100))
    .map(({ uid, score: [record] }, ranking) => ({ ranking, highPass: record, ...nameRow(server, uid) })),
}));

/** Number of stages that a player level allows. */
const stagesAt = memoize(
  (level: number) => [...table('FB_SHILIAN').values()].filter(({ fblv }) => fblv <= level).length,
);

/** Computer players reach 60 to 100 % of the stages that their level allows. */
addHabit(DAY, (lord, { random }) => {
  const climb = endlessTrialOf(lord);
  climb.high = Math.max(climb.high, Math.floor(stagesAt(attributesOf(lord)[LEVEL]) * (0.6 + 0.4 * random())));
  climb.now = climb.high + 1;
});

// The player's climb for the client

on('ProtoCampaign_CampaignEndlessInfoReq', (_request, context) => trialInfo(context));

export const sendInfo = (context: Context) => context.push('ProtoCampaign_CampaignEndlessInfoReq', trialInfo(context));

/** The client receives at most this many other players, whose records are at most this many stages ahead. */
const MOST_PLAYERS_AHEAD = 2 * PAGE;
const STAGES_SHOWN_AHEAD = 2 * PAGE;

/** The player's climb for the client, with players a little ahead of him, whom it shows beside their stages. */
function trialInfo(context: Context) {
  const { player, server } = context;
  const { high: record, now: nextStage, boxes: openedTreasuries, power: powerAtRecord } = endlessTrialOf(player);
  const playersAhead = server.standings
    .within(ENDLESS_RANKING, record, record + STAGES_SHOWN_AHEAD, MOST_PLAYERS_AHEAD)
    .filter(({ uid }) => uid !== player.uid);
  return {
    highPass: record,
    nowPass: nextStage,
    rewards: openedTreasuries.join(','),
    resetTimes: resetsUsed(context),
    endlessPassInfo: playersAhead.map(({ uid, score: [recordOfOther], shown: nameAndIcon }) => ({
      playerUid: uid,
      nowPass: recordOfOther + 1,
      ...(nameAndIcon as Shown),
    })),
    lastPassPower: powerAtRecord,
  };
}
