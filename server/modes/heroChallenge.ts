import { BattleType } from '../../src/core/BattleType';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { isStageOf } from '../../src/pve/heroLadder/heroLadderRules';
import { type Run, rowsOf, needRunning, stillRunning } from '../activities/schedule';
import { type RunProgress, runProgressOf, onActivity, OPEN, TAKEN } from '../activities/state';
import { sendActivityChanges } from '../activities/activityChanges';
import { needTeam } from '../battle/bans';
import { onBattle } from '../battle/battles';
import { openStage } from '../battle/battleSetup';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';

// Hero challenges: activities with stages that the player wins one after the other.

const PANELS = [PanelManageIdx.ACTIVITY_GOD_WILL_CHALLENGE, PanelManageIdx.ACTIVITY_TIMELIMIT_ACT];
const HERO_CHALLENGE = BattleType.COMBAT_TYPE_SJTZ;

/** Stages of a challenge in their order. The player must win one after the other. */
const stagesOf = (run: Run) =>
  [...rowsOf(run, 'HeroChallenge_1').values()].filter((row) => isStageOf(row, run.plan.level1));
const nextStage = (run: Run, { taken: won }: RunProgress) => stagesOf(run).find(({ id }) => !won[id]);

for (const panel of PANELS)
  onActivity(panel, {
    show: (_context, run, { taken: won }) => ({
      rows: Object.fromEntries(stagesOf(run).map(({ id }) => [id, { status: won[id] ? TAKEN : OPEN }])),
    }),
  });

/** Returns the running hero challenge with this activity id. Refuses any other activity. */
function needChallenge(context: Context, activityId: number): Run {
  const run = needRunning(context, activityId);
  need(PANELS.includes(run.define.panelid));
  return run;
}

/** `params` is the id of the activity. */
onBattle(HERO_CHALLENGE, {
  open(context, instId, params) {
    const { player } = context;
    const run = needChallenge(context, Number(params));
    const stage = nextStage(run, runProgressOf(player, run));
    need(stage?.id === instId, Text.STAGES_BEFORE_FIRST);
    needTeam(player, HERO_CHALLENGE, stage.ban);
    return openStage(player, HERO_CHALLENGE, instId, enemyOf(stage));
  },
  stake(context, instId, params) {
    const stage = rowsOf(needChallenge(context, Number(params)), 'HeroChallenge_1').get(String(instId))!;
    return { dropStr: stage.rewards };
  },
  /** Gives the reward of a stage that the player has won, also if the challenge has ended during the battle. */
  end(context, { instId, stars, params, stake: { dropStr } }) {
    if (!stars) return;
    const run = stillRunning(context, Number(params));
    if (run) runProgressOf(context.player, run).taken[instId] = 1;
    give(context, dropStr);
    if (run) sendActivityChanges(context, run);
    return { dropStr };
  },
});

/** The enemy team of a stage. The first hero in `herohead` leads it. */
export const enemyOf = ({ id, herohead, powershow }: { id: number; herohead: string | number; powershow: number }) => ({
  stage: `challenge${id}`,
  // The player level for which `fairPower` returns this power.
  level: Math.max(1, Math.round((powershow - 30_000) / 9700)),
  power: powershow,
  chief: Number(splitList(herohead)[0]),
});
