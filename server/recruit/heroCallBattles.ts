import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { BattleType } from '../../src/core/BattleType';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { rowsOf, needRunning, runningOf, stillRunning } from '../activities/schedule';
import { runProgressOf } from '../activities/state';
import { sendActivityChanges } from '../activities/activityChanges';
import { attributesOf, GOLD, LEVEL } from '../player/attributes';
import { onBattle } from '../battle/battles';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, pay } from '../player/rewards';
import { setting } from '../core/tables';
import { teamPower } from '../heroes/heroPower';
import { openStage } from '../battle/battleSetup';
import { heroOfCall } from './featuredHero';
import { challengesOf } from './heroCall';

// Battles of the hero call, against a team that the featured hero leads. Some are free, and the player can buy more.

/** Power of the enemies as a share of the power of the player's strongest team. */
const ENEMY_POWER_SHARE = 0.8;

on('ProtoActivity_ActivityHeroRecruitBuyReq', ({ activityId }, context) => {
  const run = needRunning(context, activityId, PanelManageIdx.ACTIVITY_HERO_RECRUIT);
  const { counters, forSale } = challengesOf(context.player, run);
  need(forSale > 0, Text.NONE_LEFT_FOR_YOU);
  pay(context, `3:${GOLD}:${setting(Setting.CALL_CHALLENGE_PRICE)}`);
  counters.buyTime = (counters.buyTime ?? 0) + 1;
  sendActivityChanges(context, run);
});

onBattle(BattleType.COMBAT_TYPE_HERO_RECRUIT, {
  isBinding: true,
  /** Sets up a battle against a team that is led by the featured hero and a little weaker than the player's. */
  open(context, instId) {
    const run = runningOf(context, PanelManageIdx.ACTIVITY_HERO_RECRUIT);
    const { player } = context;
    need(challengesOf(player, run).battlesLeft > 0, Text.NONE_LEFT_FOR_YOU);
    const featuredHero = heroOfCall(run, runProgressOf(player, run));
    return openStage(player, BattleType.COMBAT_TYPE_HERO_RECRUIT, instId, {
      stage: `${run.activityId}-${featuredHero}`,
      level: attributesOf(player)[LEVEL],
      power: ENEMY_POWER_SHARE * teamPower(player),
      chief: featuredHero,
    });
  },
  stake(context) {
    const run = runningOf(context, PanelManageIdx.ACTIVITY_HERO_RECRUIT);
    return { activityId: run.activityId, dropStr: [...rowsOf(run, 'FBHeroRecruit', 2).values()].at(-1)!.rewards };
  },
  /**
   * Gives the reward of a victory. The battle counts, even a lost one, unless the hero call (the event) is over.
   * `stake` has the event and the reward at the start of the battle.
   */
  end(context, { stars, stake: { activityId, dropStr } }) {
    const run = stillRunning(context, activityId);
    if (run) {
      const { counters } = challengesOf(context.player, run);
      counters.atkTime = (counters.atkTime ?? 0) + 1;
      sendActivityChanges(context, run);
    }
    const isVictory = stars > 0;
    if (!isVictory) return;
    give(context, dropStr);
    return { dropStr };
  },
});
