import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import { BEST_CART, cargo, SYSTEM_CART, SYSTEM_STAGE } from '../../src/events/escortRules';
import { attributesOf, GOLD, LEVEL } from '../player/attributes';
import { onBattle } from '../battle/battles';
import { dailyCountsOf, countUpTo } from '../core/daily';
import { cartsOn, marchTimes, sendCart } from './carts';
import { baseInfo, cartRecord, countRaid, escortLimits, raidsLeft, sendTrade, tradeOf } from './escortTrade';
import { TREASURE } from './land';
import { marchesOf } from './marches';
import { runDueSteps } from './marchSteps';
import { isOpen } from '../player/functions';
import { membersOf } from '../troops/groups';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { need } from '../core/Refusal';
import { give, ITEM, pay } from '../player/rewards';
import { existingRow, numberSetting, row, setting } from '../core/tables';
import { openStage } from '../battle/battleSetup';

// Requests for escorts: a player searches for a good cart and sends it across the field map. Each raid on its way makes
// his reward smaller.

/** `refreshType` of a request that buys the best cart. */
const BUY_BEST = 1;

on('ProtoEscort_EscortGetBaseEscortInfoReq', (_request, context) => ({ baseInfo: baseInfo(context) }));

on('ProtoEscort_EscortGetAllEscortMarchTimeReq', () => ({ marchTime: marchTimes() }));

on('ProtoEscort_EscortGetAllEscortMarchRouteInfoReq', (_request, { server, player }) => ({
  escortMarchInfos: [...cartsOn(server).map(cartRecord), ...tradeOf(player).arrived],
}));

on('ProtoEscort_EscortExistEscortReq', () => ({}));

on('ProtoEscort_EscortGetEventLogReq', (_request, { player }) => ({ eventLog: tradeOf(player).log }));

/** Searches for a better cart, or buys the best one. The first search of a day is free. The quality never falls. */
on('ProtoEscort_EscortRefreshEscortQualityReq', ({ refreshType }, context) => {
  const { player, now } = context;
  const trade = tradeOf(player);
  const counts = dailyCountsOf(player, now);
  need(isOpen(player, FunctionManageIdx.EVENT_ESCORT) && trade.quality < BEST_CART);
  if (refreshType === BUY_BEST) {
    const price = Number(splitList(setting(Setting.ESCORT_BEST))[trade.quality - 1] ?? 0);
    if (price) pay(context, `${ITEM}:${GOLD}:${price}`);
    trade.quality = BEST_CART;
  } else {
    const price = counts.cartRefreshes ? numberSetting(Setting.ESCORT_REFRESH) : 0;
    if (price) pay(context, `${ITEM}:${GOLD}:${price}`);
    counts.cartRefreshes = (counts.cartRefreshes ?? 0) + 1;
    // The square makes good carts rare.
    const foundQuality = 1 + Math.floor(BEST_CART * Math.random() ** 2);
    trade.quality = Math.max(trade.quality, foundQuality);
  }
  return { baseInfo: baseInfo(context) };
});

on('ProtoEscort_EscortEscortMarchSetOffReq', ({ ownHeroIdsStr }, context) => {
  const { server, player, now } = context;
  need(isOpen(player, FunctionManageIdx.EVENT_ESCORT), Text.NOT_OPEN);
  const heroUids = membersOf(ownHeroIdsStr);
  const hasDuplicates = new Set(heroUids).size < heroUids.length;
  need(heroUids.length && heroUids.length <= MAX_TEAM_HEROES && !hasDuplicates, Text.NO_TEAM);
  const heroes = heroesOf(player);
  const withCarts = marchesOf(server, player).flatMap(({ cart, team }) => (cart ? team : []));
  const isFree = (uid: string) => heroes[uid] && !withCarts.some((hero) => hero.uid === Number(uid));
  need(heroUids.every(isFree), Text.ON_DUTY);
  need(countUpTo(dailyCountsOf(player, now), 'escorts', escortLimits().escorts), Text.NO_ATTEMPT_LEFT);
  const trade = tradeOf(player);
  need(sendCart(server, player, heroUids, trade.quality), Text.NO_TARGET);
  trade.quality = 1;
  sendTrade(context);
});

/** Gives the player the reward of a cart that has arrived. */
on('ProtoEscort_EscortReceiveEscortAwardReq', ({ escortUid }, context) => {
  const { server, player } = context;
  // The cart may have arrived after the last step of the map.
  runDueSteps(server, TREASURE);
  const trade = tradeOf(player);
  const cart = trade.arrived.find(({ escortUid: uid }) => uid === Number(escortUid));
  need(cart);
  trade.arrived = trade.arrived.filter((other) => other !== cart);
  const { reward1 } = existingRow('EXPRESS', cart.escortQuality!);
  const rewardStr = cargo([reward1, cart.rewardStr!], cart.rewardRate! * cart.timeRewardRate!);
  give(context, rewardStr);
  return { rewardStr };
});

/** Gives the player a reward for his experience in escorts. Its id is the experience that it needs. */
on('ProtoEscort_EscortReceiveEscortLvAwardReq', ({ awardId }, context) => {
  const trade = tradeOf(context.player);
  const award = row('EXPRESS_REWARD', awardId);
  need(award && trade.experience >= awardId && !trade.awards.includes(awardId));
  trade.awards.push(awardId);
  give(context, award.reward);
  return {};
});

/** The smugglers' cart is a battle that each player can fight while he has raids left for the day. */
onBattle(BattleType.COMBAT_TYPE_ESCORT2, {
  isBinding: true,
  /** Begins a battle against the smugglers. */
  open({ player, now }, stage) {
    need(stage === SYSTEM_STAGE && isOpen(player, FunctionManageIdx.EVENT_ESCORT));
    need(raidsLeft(player, now) > 0, Text.NO_ATTEMPT_LEFT);
    const smugglers = {
      stage: 'smugglers',
      level: attributesOf(player)[LEVEL],
      power: numberSetting(Setting.SYSTEM_CART_POWER),
    };
    return openStage(player, BattleType.COMBAT_TYPE_ESCORT2, stage, smugglers);
  },
  useAttempt: ({ player, now }) => countRaid(player, now),
  end(context, { stars }) {
    sendTrade(context);
    const hasWon = stars > 0;
    if (!hasWon) return;
    const dropStr = existingRow('EXPRESS', SYSTEM_CART).rewards3;
    give(context, dropStr);
    return { dropStr };
  },
});
