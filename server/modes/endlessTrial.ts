import { nameRow } from '../battle/contestants';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { DAY } from '../../src/core/day';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Text } from '../../src/core/texts';
import { BATTLE, BOX, openElites, PAGE } from '../../src/pve/endlessTrial/endlessRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { attemptsLeft, buyAttempts, takeAttempts, useAttempts } from './attempts';
import { attributesOf, LEVEL, POWER, VIP_LEVEL } from '../player/attributes';
import { onBattle, onWithoutBattle, openStage } from '../battle/battles';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { dailyCountsOf } from '../core/daily';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { addHabit } from '../lords/lords';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { prizeFor } from '../social/rankPrizes';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { rankBy } from '../core/Standings';
import { memoize, row, type Row, table } from '../core/tables';
import { restrictShop } from '../shop/shop';
import { translate } from '../core/translation';

const TYPE = BattleType.COMBAT_TYPE_FB_WJSL;
const ELITE = BattleType.COMBAT_TYPE_WJ_ELITE;
const ENDLESS_RANKING = 501;
const PRIZES = 19;
const MOST_STARS = 3;
const RESETS_COUNTER = 'endlessResets';

interface Climb {
  /** Highest stage ever passed. */
  high: number;
  /** Next stage of the present climb (a run from the first stage upwards). */
  now: number;
  boxes: number[];
  /** The player's power when he last passed a battle stage for the first time. */
  power: number;
  elites: { stars: number; taken: boolean }[];
}

export const endlessTrialOf = (player: Player): Climb =>
  player.slice('endlessTrial', () => ({ high: 0, now: 1, boxes: [], power: 0, elites: [] }));

restrictShop(GameDataConfig.SHOP_TYPE_SSMJ, ({ player }, { fblv }) => endlessTrialOf(player).high >= fblv);

const stageRow = (id: number) => row('FB_SHILIAN', id);
const resetsUsed = ({ player, now }: Context) => dailyCountsOf(player, now)[RESETS_COUNTER] ?? 0;

function info(context: Context) {
  const { player } = context;
  const { high, now, boxes, power } = endlessTrialOf(player);
  return {
    highPass: high,
    nowPass: now,
    rewards: boxes.join(','),
    resetTimes: resetsUsed(context),
    endlessPassInfo: context.server.standings
      .within(ENDLESS_RANKING, high, high + 2 * PAGE, 2 * PAGE)
      .filter(({ uid }) => uid !== player.uid)
      .map(({ uid, score, shown }) => ({ playerUid: uid, nowPass: score[0] + 1, ...(shown as Shown) })),
    lastPassPower: power,
  };
}

const sendInfo = (context: Context) => context.push('ProtoCampaign_CampaignEndlessInfoReq', info(context));

on('ProtoCampaign_CampaignEndlessInfoReq', (_request, context) => info(context));

function needStage(context: Context, kind: number): Row<'FB_SHILIAN'> {
  const { player } = context;
  const stage = stageRow(endlessTrialOf(player).now);
  need(isOpen(player, FunctionManageIdx.INSTANCE_WJSL) && stage?.type === kind);
  need(attributesOf(player)[LEVEL] >= stage.fblv);
  return stage;
}

/** Moves the player past a stage, gives its rewards and returns them. */
function passStage(context: Context, stage: Row<'FB_SHILIAN'>): string {
  const climb = endlessTrialOf(context.player);
  const isRecord = stage.id > climb.high;
  if (isRecord) {
    climb.high = stage.id;
    climb.power = attributesOf(context.player)[POWER];
  }
  if (climb.now === stage.id) climb.now++;
  const dropStr = isRecord || stage.type === BOX ? stage.rewards : stage.rewards_show;
  give(context, dropStr);
  return dropStr;
}

onBattle(TYPE, {
  open(context, id) {
    const { power_show: power, fblv: level } = needStage(context, BATTLE);
    need(id === endlessTrialOf(context.player).now, Text.STAGES_BEFORE_FIRST);
    const setup = openStage(context.player, TYPE, id, { stage: `endless${id}`, level, power });
    // With an empty `battleStr`, a client that skips the battle computes its result itself.
    context.pushAfter('ProtoCampaign_CampaignBattleResultReq', { mask: setup.mask, battleStr: '' });
    return setup;
  },
  end(context, { instId: id, stars }) {
    if (!stars || id < endlessTrialOf(context.player).now) return;
    const dropStr = passStage(context, stageRow(id)!);
    sendInfo(context);
    return { dropStr };
  },
});

/** Passes a stage without a battle. Allowed if the player's power at his record was at least that of the stage. */
onWithoutBattle('ProtoCampaign_CampaignEndlessSkipPassReq', (_request, context) => {
  const stage = needStage(context, BATTLE);
  need(endlessTrialOf(context.player).power >= stage.power_show);
  const dropStr = passStage(context, stage);
  sendInfo(context);
  return { dropStr: dropStr.split(',') };
});

on('ProtoCampaign_CampaignEndlessGetRewardReq', ({ passId }, context) => {
  const climb = endlessTrialOf(context.player);
  const stage = stageRow(passId);
  need(stage?.type === BOX && passId <= climb.high + 1 && !climb.boxes.includes(passId), Text.STAGES_BEFORE_FIRST);
  need(attributesOf(context.player)[LEVEL] >= stage.fblv);
  climb.boxes.push(passId);
  const isRecord = passId > climb.high;
  if (isRecord) climb.high = passId;
  if (climb.now === passId) climb.now++;
  give(context, stage.rewards);
  sendInfo(context);
  return { rewards: climb.boxes.join(','), dropStr: stage.rewards };
});

function sweepClimb(context: Context): string[] {
  const climb = endlessTrialOf(context.player);
  need(climb.now <= climb.high);
  const dropStr: string[] = [];
  for (; climb.now <= climb.high; climb.now++) {
    const stage = stageRow(climb.now);
    if (stage?.type !== BATTLE) continue;
    dropStr.push(stage.rewards_show);
    give(context, stage.rewards_show);
  }
  return dropStr;
}

/**
 * The new state is pushed after the reply: the client numbers the rewards from the stage where the player was before
 * the sweep.
 */
onWithoutBattle('ProtoCampaign_CampaignEndlessSweepAwayReq', (_request, context) => {
  const dropStr = sweepClimb(context);
  context.pushAfter('ProtoCampaign_CampaignEndlessInfoReq', info(context));
  return { dropStr };
});

function resetClimb(context: Context): number {
  const { player } = context;
  const climb = endlessTrialOf(player);
  const allowed =
    Number(row('FB_LIST', FunctionManageIdx.INSTANCE_WJSL)?.restTimes) +
    Number(row('VIP', attributesOf(player)[VIP_LEVEL])?.wjReset);
  need(climb.high > 0 && climb.now > climb.high && resetsUsed(context) < allowed, Text.NO_ATTEMPT_LEFT);
  const reset = (dailyCountsOf(player, context.now)[RESETS_COUNTER] = resetsUsed(context) + 1);
  climb.now = 1;
  return reset;
}

on('ProtoCampaign_CampaignEndlessResetReq', (_request, context) => ({ reset: resetClimb(context) }));

// Rankings

interface Shown {
  name: string;
  icon: number;
}

rankBy(ENDLESS_RANKING, (player) => {
  const { high } = endlessTrialOf(player);
  const { name, icon } = profileOf(player);
  return high ? { score: [high], shown: { name, icon } satisfies Shown, name } : null;
});
prizeFor({ ranking: ENDLESS_RANKING, awards: PRIZES, name: translate('Endless Trial'), days: 1 });

on('ProtoCampaign_CampaignEndlessRankReq', ({ count }, { server, player }) => ({
  ownRank: server.standings.of(ENDLESS_RANKING, player.uid)?.rank ?? 0,
  allRank: server.standings
    .top(ENDLESS_RANKING, Math.min(count, 100))
    .map(({ uid, score }, ranking) => ({ ranking, highPass: score[0], ...nameRow(server, uid) })),
}));

const stagesAt = memoize(
  (level: number) => [...table('FB_SHILIAN').values()].filter(({ fblv }) => fblv <= level).length,
);

/** Computer players reach 60 to 100 % of the stages that their level allows. */
addHabit(DAY, (lord, { random }) => {
  const climb = endlessTrialOf(lord);
  climb.high = Math.max(climb.high, Math.floor(stagesAt(attributesOf(lord)[LEVEL]) * (0.6 + 0.4 * random())));
  climb.now = climb.high + 1;
});

// The elite stages

const eliteText = (player: Player, id: number) => {
  const elite = endlessTrialOf(player).elites[id - 1];
  return `${elite.stars}:${Number(elite.taken)}`;
};
const elites = ({ player }: Context) => ({
  eliteInfo: endlessTrialOf(player).elites.map((_, i) => eliteText(player, i + 1)),
});

on('ProtoCampaign_CampaignGetEndlessEliteReq', (_request, context) => elites(context));

onBattle(ELITE, {
  open(context, id) {
    const { player } = context;
    const climb = endlessTrialOf(player);
    const stage = row('FBSHILIAN_ELITE', id);
    const open = openElites(
      [...table('FBSHILIAN_ELITE').values()],
      climb.elites.length,
      attributesOf(player)[LEVEL],
      climb.high,
    );
    need(stage && isOpen(player, FunctionManageIdx.INSTANCE_WJELITE) && id <= open, Text.STAGES_BEFORE_FIRST);
    need(attemptsLeft(context, ELITE) > 0, Text.NO_ATTEMPT_LEFT);
    const { hero: chief, userLv: level, power } = stage;
    return openStage(player, ELITE, id, { stage: `elite${id}`, level, power, chief });
  },
  useAttempt: (context) => takeAttempts(context, ELITE),
  end(context, { instId: id, stars }) {
    if (!stars) return { level: id };
    const { elites: records } = endlessTrialOf(context.player);
    records[id - 1] ??= { stars: 0, taken: false };
    records[id - 1].stars = Math.max(records[id - 1].stars, stars);
    const dropStr = row('FBSHILIAN_ELITE', id)!.reward;
    give(context, dropStr);
    context.push('ProtoCampaign_CampaignGetEndlessEliteReq', elites(context));
    return { dropStr, level: id };
  },
});

on('ProtoCampaign_CampaignGetEliteRewardReq', ({ id }, context) => {
  const elite = endlessTrialOf(context.player).elites[id - 1];
  need(elite && !elite.taken);
  elite.taken = true;
  const rewardStr = row('FBSHILIAN_ELITE', id)!.rewardFirst;
  give(context, rewardStr);
  return { id, rewardStr, eliteInfo: eliteText(context.player, id) };
});

function sweepElite(context: Context, id: number): string {
  need(endlessTrialOf(context.player).elites[id - 1]?.stars === MOST_STARS, Text.STAGES_BEFORE_FIRST);
  useAttempts(context, ELITE);
  const rewardStr = row('FBSHILIAN_ELITE', id)!.reward;
  give(context, rewardStr);
  return rewardStr;
}

onWithoutBattle('ProtoCampaign_CampaignEliteSweepReq', ({ id }, context) => ({ rewardStr: sweepElite(context, id) }));

/**
 * Part 0 sweeps the stages of the climb (passes them without a battle). A finished climb is reset first. Part 1 sweeps
 * the last elite stage that was won with all stars.
 */
councilSweeps.set(FBInteriorID.SSMJ, {
  sweep(context, _choice, part) {
    const climb = endlessTrialOf(context.player);
    if (part) {
      if (attemptsLeft(context, ELITE) <= 0) buyAttempts(context, ELITE, 1);
      return sweepElite(context, climb.elites.findLastIndex(({ stars }) => stars === MOST_STARS) + 1);
    }
    if (climb.now > climb.high) resetClimb(context);
    const drops = sweepClimb(context).join();
    sendInfo(context);
    return drops;
  },
});
