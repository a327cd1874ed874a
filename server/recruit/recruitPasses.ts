import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import type { SettingId } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { onActivity } from '../activities/state';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { mailMissedRewards, cardUntil, onCardDays, paysToday, takeCardDay } from '../shop/cardDays';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { onSign } from '../player/signs';
import { numberSetting, setting, table } from '../core/tables';
import { translate } from '../core/translation';

// The recruit passes, which players buy with money. Each brings a reward at once and another one every day.

/** The two passes. The setting `rewards` holds "reward of the purchase|reward of each day". */
const PASSES: Record<number, { name: string; product: number; days: SettingId; rewards: SettingId }> = {
  1: { name: translate('Recruit Pass'), product: GameDataConfig.ACTIVTYU_RECRUIT_SUB, days: 915030, rewards: 915087 },
  2: {
    name: translate('Grand Recruit Pass'),
    product: GameDataConfig.ACTIVTYU_RECRUIT_SUB_2,
    days: 920003,
    rewards: 915088,
  },
};
const PASS_TYPES = [1, 2];
const BOX_OF_BOTH = 41009;
const BOTH_PASSES = translate('Both Recruit Passes');

interface Pass {
  /** Server time until which the pass is paid for. */
  until: number;
  /** Game day of the last claimed reward. */
  taken: number;
}

const passesOf = ({ player }: Pick<Context, 'player'>) =>
  player.slice<Record<string, Pass>>('recruitPasses', () => ({}));
const endOf = (player: Player, type: number) => passesOf({ player })[type]?.until ?? 0;
const hasPass = ({ player, now }: Context, type: number) => paysToday(endOf(player, type), now);

const purchaseReward = (type: number) => setting(PASSES[type].rewards).split('|')[0];
const dayReward = (type: number) => setting(PASSES[type].rewards).split('|')[1];
for (const type of PASS_TYPES)
  onCardDays(PASSES[type].name, { until: (player) => endOf(player, type), reward: () => dayReward(type) });
onCardDays(BOTH_PASSES, { until: (player) => Math.min(endOf(player, 1), endOf(player, 2)), reward: drawFromBox });

const info = (context: Context) => ({
  recruitSubscribe: Object.entries(passesOf(context)).map(([type, { until, taken }]) => ({
    type: Number(type),
    open: paysToday(until, context.now) ? 1 : 0,
    receive: taken >= gameDay(context.now) ? 1 : 0,
    surplusDay: Math.max(gameDay(until) - gameDay(context.now), 0),
    invalidTime: Math.floor(until * 1000),
  })),
});

onActivity(ACTIVITY_TAB.ACTIVITY_RECRUIT_SUBSCRIBE, {
  show: () => ({}),
  products: Object.values(PASSES).map(({ product }) => product),
  /** Sells a pass, which brings a reward at once and another one every day. */
  sell(context, run, _deeds, product) {
    const type = PASS_TYPES.find((passType) => PASSES[passType].product === product.id);
    need(type && !hasPass(context, type), Text.BOUGHT);
    return {
      name: run.plan.name,
      // Runs when the player has paid.
      credit() {
        // Mails the unclaimed rewards of the last pass. Otherwise the new one would pay for those days too.
        mailMissedRewards(context);
        const days = numberSetting(PASSES[type].days);
        // 0: there is no earlier pass that the new one continues.
        passesOf(context)[type] = { until: cardUntil(0, days, context.now), taken: 0 };
        give(context, purchaseReward(type));
        context.push('ProtoActivity_ActivityRecruitSubscribeInfoReq', info(context));
      },
    };
  },
});

on('ProtoActivity_ActivityRecruitSubscribeInfoReq', (_request, context) => info(context));

on('ProtoActivity_ActivityRecruitSubscribeRewardReq', ({ type }, context) => {
  const pass = passesOf(context)[type];
  need(pass && hasPass(context, type) && pass.taken < gameDay(context.now), Text.CLAIMED);
  pass.taken = gameDay(context.now);
  takeCardDay(context, PASSES[type].name);
  give(context, dayReward(type));
  context.push('ProtoActivity_ActivityRecruitSubscribeInfoReq', info(context));
});

/** Players with both passes open a box every day. */
onSign('recruitSpe', (_value, context, signs) => {
  // "time of the last claim in milliseconds_item_count"
  const [lastClaim] = (signs.recruitSpe_com ?? '0').split('_').map(Number);
  const hasClaimedToday = gameDay(lastClaim / 1000) >= gameDay(context.now);
  need(hasPass(context, 1) && hasPass(context, 2) && !hasClaimedToday, Text.CLAIMED);
  takeCardDay(context, BOTH_PASSES);
  const reward = drawFromBox();
  const [, id, count] = reward.split(':');
  signs.recruitSpe_com = `${Math.floor(context.now * 1000)}_${id}_${count}`;
  // The client shows the reward that the sign contains, so the reply names none.
  give(context, reward);
  return '';
});

function drawFromBox(): string {
  const items = [...table('RATE_BOX').values()].filter(({ box }) => box === BOX_OF_BOTH).map(({ item }) => item);
  return items[Math.floor(Math.random() * items.length)];
}
