import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { Period, periodAt } from '../../src/pve/challengeTasks/challengeRules';
import { CARDS, isDuelOpen, levelsOf, ratedReward, rateCost, refreshCost } from '../../src/pve/peakDuel/duelRules';
import { sendAttempts } from './attempts';
import { attributesOf, GOLD, LEVEL, VIP_LEVEL } from '../player/attributes';
import { onBattle, onWithoutBattle, openStage } from '../battle/battles';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { heroById, heroRows } from '../heroes/heroes';
import { legionOf } from '../legion/legions';
import { addHabit } from '../lords/lords';
import type { Player } from '../core/Player';
import { fairPower } from '../player/powers';
import { profileOf } from '../player/profile';
import { prizeFor } from '../social/rankPrizes';
import { raiseRate } from '../shop/dayReward';
import { ofPeriod } from '../core/records';
import { need } from '../core/Refusal';
import { give, pay } from '../player/rewards';
import { rankBy } from '../core/Standings';
import { numberSetting, row, type Row, table } from '../core/tables';
import { teamsOf } from '../heroes/teams';
import { countChallenge } from '../tasks/challengeTasks';
import { translate } from '../core/translation';

const TYPE = BattleType.COMBAT_TYPE_FB_DFDJ;
const DUEL_RANKING = 505;
const PRIZES = 41;
const MOST_RANKED = 100;
const HERO_TALENT_STONE = 140_000;
/** Power of an opponent as a share of `fairPower`, which is that of a team of five heroes. */
const SINGLE_HERO_SHARE = 0.17;

interface Duels {
  day: number;
  cards: { heroId: number; done: boolean }[];
  /** Number of levels ever won, by hero id. */
  won: Record<string, number>;
  refreshes: number;
  stars: number;
  rate: number;
  rates: number;
  taken: boolean;
}

/**
 * Chooses the heroes who can fight today, one for each card (a duel that the player can choose). Heroes that the player
 * owns are more likely.
 */
function drawCards(player: Player): Duels['cards'] {
  return [...table('FB_DIANFENG').values()]
    .map(({ id }) => ({ heroId: id, order: Math.random() + (heroById(player, id) ? 0 : 0.7) }))
    .sort((a, b) => a.order - b.order)
    .slice(0, CARDS)
    .map(({ heroId }) => ({ heroId, done: false }));
}

const rewardOfDay = ({ stars, rate }: Duels): string => {
  const rewards = [...table('FB_DIANFENG_REWARDS').values()];
  return ratedReward(rewards[Math.min(stars, rewards.length - 1)].InstStr, rate);
};

export const duelsOf = ofPeriod<Duels>(
  'peakDuel',
  'day',
  ({ now }) => gameDay(now),
  ({ player }, { won = {} }) => ({
    won,
    cards: drawCards(player),
    refreshes: 0,
    stars: 0,
    rate: 1,
    rates: 0,
    taken: false,
  }),
  (_place, last) => ({ [translate('Peak Duel')]: last.stars && !last.taken ? [rewardOfDay(last)] : [] }),
);

function weekStars(player: Player, now: number): { week: number; stars: number } {
  const weekly = player.slice('duelStars', () => ({ week: 0, stars: 0 }));
  const week = periodAt(Period.WEEK, now);
  // After a stop of the server, computer players act with past times, so `week` may be an earlier week. Stars that they
  // win then count for the present week.
  if (weekly.week < week) {
    weekly.week = week;
    weekly.stars = 0;
  }
  return weekly;
}

/** Opponent at this level of a hero's duels, the same for all players. */
function opponentOf(ladder: Row<'FB_DIANFENG'>, level: number): { heroId: number; power: number; at: number } {
  const place = splitList(ladder.InstStr).indexOf(String(level));
  const heroIds = heroRows().flatMap(({ id }) => (id === ladder.id ? [] : id));
  const at = Number(splitList(ladder.fblv)[place]);
  return { heroId: heroIds[(level * 7) % heroIds.length], power: Math.round(fairPower(at) * SINGLE_HERO_SHARE), at };
}

function info(context: Context) {
  const duels = duelsOf(context);
  return {
    infos: duels.cards.map(({ heroId, done }) => {
      const ladder = row('FB_DIANFENG', heroId)!;
      return {
        heroDefId: heroId,
        state: Number(done),
        checkPoint: duels.won[heroId] ?? 0,
        data: Object.fromEntries(
          splitList(ladder.InstStr).map((level) => {
            const { heroId: enemy, power } = opponentOf(ladder, Number(level));
            return [level, `${enemy}_${power}`];
          }),
        ),
      };
    }),
    refreshCost: refreshCost(duels.refreshes),
    giftState: Number(duels.taken),
    victoryTimes: duels.cards.filter(({ done }) => done).length,
    refreshTimes: duels.refreshes,
  };
}

const sendInfo = (context: Context) => context.push('ProtoDianFeng_DianFengGetInfoReq', info(context));
const awardInfo = (context: Context) => {
  const { stars, rate, rates } = duelsOf(context);
  return { starTotalNum: stars, rate, refreshCost: rateCost(rates) };
};

type Card = Duels['cards'][number];

const hasLevel = ({ InstStr }: Row<'FB_DIANFENG'>, level: number) => splitList(InstStr).includes(String(level));
const ladderOf = (level: number) => [...table('FB_DIANFENG').values()].find((ladder) => hasLevel(ladder, level))!;
const fitsLevel = ({ heroId, done }: Card, level: number) => !done && hasLevel(row('FB_DIANFENG', heroId)!, level);

/**
 * Returns today's card whose hero can fight at this level, with the hero and his row of levels. Refuses if that card is
 * done or duels are closed.
 */
function needCard(context: Context, level: number) {
  const { player, now } = context;
  need(isOpen(player, FunctionManageIdx.INSTANCE_DFDJ) && isDuelOpen(now), Text.NOT_OPEN);
  const card = duelsOf(context).cards.find((one) => fitsLevel(one, level));
  const hero = card && heroById(player, card.heroId);
  need(hero);
  return { card, hero, ladder: row('FB_DIANFENG', card.heroId)! };
}

function giveReward(context: Context, ladder: Row<'FB_DIANFENG'>, level: number, first: boolean): string {
  const place = splitList(ladder.InstStr).indexOf(String(level));
  const amount = (list: unknown) => splitList(list)[place];
  const soul = row('HERO', ladder.heroID)!.needSoul;
  const text = `3:${soul}:${amount(first ? ladder.FirstRewards : ladder.UsualRewards)},3:${HERO_TALENT_STONE + ladder.heroID}:${amount(ladder.rewards)}`;
  give(context, text);
  return text;
}

function finishDuel(context: Context, card: Card | undefined, stars: number): void {
  const duels = duelsOf(context);
  if (card) card.done = true;
  duels.stars += stars;
  weekStars(context.player, context.now).stars += stars;
  countChallenge(context, FunctionManageIdx.INSTANCE_DFDJ);
  sendInfo(context);
  context.push('ProtoDianFeng_DianFengTodayAwardInfoReq', awardInfo(context));
}

on('ProtoDianFeng_DianFengGetInfoReq', (_request, context) => info(context));

onBattle(TYPE, {
  open(context, level) {
    const { player } = context;
    const { hero, ladder } = needCard(context, level);
    const { next, had } = levelsOf(ladder, duelsOf(context).won[hero.id] ?? 0, attributesOf(player)[LEVEL]);
    need(level === next && next !== had, Text.STAGES_BEFORE_FIRST);
    teamsOf(player)[TYPE] = [hero.uid, -1, -1, -1, -1, -1].join(',');
    const { heroId: chief, power, at } = opponentOf(ladder, level);
    return openStage(player, TYPE, level, { stage: `duel${level}`, level: at, power, chief, heroes: 1 });
  },
  end(context, { instId: level, stars, isOfToday }) {
    if (!stars) return;
    const duels = duelsOf(context);
    const ladder = ladderOf(level);
    // A new day may have begun during the duel, with new cards.
    const card = isOfToday ? duels.cards.find(({ heroId }) => heroId === ladder.id) : undefined;
    if (card?.done) return;
    duels.won[ladder.id] = (duels.won[ladder.id] ?? 0) + 1;
    const dropStr = giveReward(context, ladder, level, true);
    finishDuel(context, card, stars);
    return { dropStr };
  },
});

onWithoutBattle('ProtoDianFeng_DianFengMopUpReq', ({ heroDefId, instId }, context) => {
  const { card, hero, ladder } = needCard(context, instId);
  const place = splitList(ladder.InstStr).indexOf(String(instId));
  need(hero.id === heroDefId && place < (duelsOf(context).won[hero.id] ?? 0));
  const text = giveReward(context, ladder, instId, false);
  finishDuel(context, card, 3);
  return { itemInfos: text.split(',') };
});

onWithoutBattle('ProtoDianFeng_DianFengRefreshReq', (_request, context) => {
  const { player, now } = context;
  need(isDuelOpen(now), Text.DUELS_REST);
  const duels = duelsOf(context);
  const allowed =
    Number(row('FB_LIST', FunctionManageIdx.INSTANCE_DFDJ)?.restTimes) +
    Number(row('VIP', attributesOf(player)[VIP_LEVEL])?.dfCount);
  need(duels.refreshes < allowed, Text.NO_ATTEMPT_LEFT);
  const price = refreshCost(duels.refreshes);
  if (price) pay(context, `3:${GOLD}:${price}`);
  duels.refreshes++;
  duels.cards = drawCards(player);
  sendAttempts(context, TYPE, duels.refreshes);
  sendInfo(context);
});

// The reward of the day

on('ProtoDianFeng_DianFengTodayAwardInfoReq', (_request, context) => awardInfo(context));

on('ProtoDianFeng_DianFengRateRefreshReq', (_request, context) => {
  const duels = duelsOf(context);
  raiseRate(context, duels, rateCost(duels.rates), numberSetting(Setting.DFREWARD_PER));
  context.push('ProtoDianFeng_DianFengTodayAwardInfoReq', awardInfo(context));
});

on('ProtoDianFeng_DianFengDarwTodayAwardReq', (_request, context) => {
  const duels = duelsOf(context);
  need(duels.stars && !duels.taken);
  duels.taken = true;
  give(context, rewardOfDay(duels));
  return { giftState: 1 };
});

// The ranking of the week

/** Players with stars from this week rank above those with older stars. */
rankBy(DUEL_RANKING, (player, now) => {
  const { week, stars } = weekStars(player, now);
  const { name, icon } = profileOf(player);
  return stars ? { score: [week, stars], shown: { name, icon }, name } : null;
});
prizeFor({
  ranking: DUEL_RANKING,
  awards: PRIZES,
  name: translate('Peak Duel'),
  days: 7,
  counts: ([week], now) => week === periodAt(Period.WEEK, now),
});

function rankingRecord({ server }: Context, uid: number, rank: number, stars: number) {
  const player = server.playerByUid(uid)!;
  const { name, icon } = profileOf(player);
  return {
    playerUid: uid,
    playerName: name,
    starNum: stars,
    rank,
    photo: String(icon),
    factionUid: legionOf({ server, player })?.uid ?? 0,
  };
}

on('ProtoDianFeng_DianFengRankInfoReq', (_request, context) => {
  const { standings } = context.server;
  const week = periodAt(Period.WEEK, context.now);
  const ownRank = standings.of(DUEL_RANKING, context.player.uid);
  return {
    infos: standings
      .top(DUEL_RANKING, MOST_RANKED)
      .filter(({ score }) => score[0] === week)
      .map(({ uid, score }, i) => rankingRecord(context, uid, i + 1, score[1])),
    selfInfo:
      ownRank?.score[0] === week ? rankingRecord(context, ownRank.uid, ownRank.rank, ownRank.score[1]) : undefined,
  };
});

/** Computer players win up to 12 stars a day. */
addHabit(DAY, (lord, { now, random }) => {
  if (isOpen(lord, FunctionManageIdx.INSTANCE_DFDJ)) weekStars(lord, now).stars += Math.floor(13 * random());
});
