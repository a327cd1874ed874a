import { MOST_STARS } from '../../src/core/stageStars';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { openElites } from '../../src/pve/endlessTrial/endlessRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { attemptsLeft, takeAttempts, useAttempts } from './attempts';
import { buyAttempts } from './attemptSales';
import { attributesOf, LEVEL } from '../player/attributes';
import { onBattle } from '../battle/battles';
import { onWithoutBattle } from '../battle/leftBattles';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { existingRow, row, table } from '../core/tables';
import { openStage } from '../battle/battleSetup';
import { resetClimb, sweepClimb } from './endlessTrial';
import { endlessTrialOf, sendInfo } from './endlessClimb';

// The elite stages beside the endless trial. They open one after the other, when the player has won the one before and
// has climbed high enough in the trial. A stage that he has won with all stars can be swept: won again without a
// battle.

const ELITE = BattleType.COMBAT_TYPE_WJ_ELITE;

/** The result of an elite stage as "stars:1", or "stars:0" while its first reward is not claimed. */
const eliteText = (player: Player, id: number) => {
  const elite = endlessTrialOf(player).elites[id - 1];
  return `${elite.stars}:${Number(elite.taken)}`;
};
const elitesInfo = ({ player }: Context) => ({
  eliteInfo: endlessTrialOf(player).elites.map((_, i) => eliteText(player, i + 1)),
});

on('ProtoCampaign_CampaignGetEndlessEliteReq', (_request, context) => elitesInfo(context));

onBattle(ELITE, {
  /** Prepares a battle in an elite stage. Each opens when the player has won the one before and climbed high enough. */
  open(context, id) {
    const { player } = context;
    const { elites, high } = endlessTrialOf(player);
    const stage = row('FBSHILIAN_ELITE', id);
    const allStages = [...table('FBSHILIAN_ELITE').values()];
    // The next stage after those that the player has won, if his level and his record suffice for it.
    const lastOpen = openElites(allStages, elites.length, attributesOf(player)[LEVEL], high);
    need(stage && isOpen(player, FunctionManageIdx.INSTANCE_WJELITE) && id <= lastOpen, Text.STAGES_BEFORE_FIRST);
    need(attemptsLeft(context, ELITE) > 0, Text.NO_ATTEMPT_LEFT);
    const { hero: chief, userLv: level, power } = stage;
    return openStage(player, ELITE, id, { stage: `elite${id}`, level, power, chief });
  },
  useAttempt: (context) => takeAttempts(context, ELITE),
  /** Records the stars of a victory in an elite stage and gives its reward. */
  end(context, { instId: id, stars }) {
    if (!stars) return { level: id };
    const { elites } = endlessTrialOf(context.player);
    elites[id - 1] ??= { stars: 0, taken: false };
    elites[id - 1].stars = Math.max(elites[id - 1].stars, stars);
    const dropStr = existingRow('FBSHILIAN_ELITE', id).reward;
    give(context, dropStr);
    context.push('ProtoCampaign_CampaignGetEndlessEliteReq', elitesInfo(context));
    return { dropStr, level: id };
  },
});

/** Gives the reward for the first victory in an elite stage. */
on('ProtoCampaign_CampaignGetEliteRewardReq', ({ id }, context) => {
  const elite = endlessTrialOf(context.player).elites[id - 1];
  need(elite && !elite.taken);
  elite.taken = true;
  const rewardStr = existingRow('FBSHILIAN_ELITE', id).rewardFirst;
  give(context, rewardStr);
  return { id, rewardStr, eliteInfo: eliteText(context.player, id) };
});

/** Wins an elite stage again without a battle. The player must have won it with all stars. */
function sweepElite(context: Context, id: number): string {
  need(endlessTrialOf(context.player).elites[id - 1]?.stars === MOST_STARS, Text.STAGES_BEFORE_FIRST);
  useAttempts(context, ELITE);
  const rewardStr = existingRow('FBSHILIAN_ELITE', id).reward;
  give(context, rewardStr);
  return rewardStr;
}

onWithoutBattle('ProtoCampaign_CampaignEliteSweepReq', ({ id }, context) => ({ rewardStr: sweepElite(context, id) }));

councilSweeps.set(FBInteriorID.SSMJ, {
  /** Part 0 sweeps the climb, part 1 the elite stages. */
  sweep(context, _choice, part) {
    const climb = endlessTrialOf(context.player);
    if (part) {
      // Sweeps the last elite stage that the player has won with all stars. Buys an attempt if none is left.
      if (attemptsLeft(context, ELITE) <= 0) buyAttempts(context, ELITE, 1);
      const lastPerfectStage = climb.elites.findLastIndex(({ stars }) => stars === MOST_STARS) + 1;
      return sweepElite(context, lastPerfectStage);
    }
    // A player who has already reached his record starts again first.
    if (climb.now > climb.high) resetClimb(context);
    const rewards = sweepClimb(context).join();
    sendInfo(context);
    return rewards;
  },
});
