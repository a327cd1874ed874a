import { nameRow } from '../battle/contestants';
import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { seeded } from '../../src/core/seeded';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { chapterOf, MOST_STARS } from '../../src/pve/trials/trialRules';
import {
  enemyBuffs,
  MOST_GUARDS,
  nextStage,
  ownBuffs,
  reachedChapter,
  readGuards,
  waitingOffers,
} from '../../src/pve/west/westRules';
import { attemptsLeft, takeAttempts } from './attempts';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import { onBattle, onWithoutBattle, openStage } from '../battle/battles';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { heroesOf, powerOf } from '../heroes/heroes';
import { addHabit } from '../lords/lords';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { prizeFor } from '../social/rankPrizes';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { rankBy } from '../core/Standings';
import { strengthen } from '../battle/strengthen';
import { numberSetting, row, setting, table } from '../core/tables';
import { restrictShop } from '../shop/shop';
import { translate } from '../core/translation';

const TYPE = BattleType.COMBAT_TYPE_ZSXY;
const RANKING = 511;
const PRIZES = 40;
const MOST_RANKED = 100;

/** State that starts again every day and after every reset. */
interface Run {
  stars: Record<string, number>;
  /** Stars spent on buffs. */
  spent: number;
  /** Option chosen at each stage that offers buffs, 0 for none. */
  choices: Record<string, number>;
  sweeps: number;
}

interface West {
  /** Most stars ever won, by stage. */
  best: Record<string, number>;
  claimed: number[];
  /** Hero uids by the chapter that they guard. */
  guards: Record<string, number[]>;
  day: number;
  resets: number;
  run: Run;
}

const newRun = (): Run => ({ stars: {}, spent: 0, choices: {}, sweeps: 0 });

export const westernCampaignOf = (player: Player): West =>
  player.slice('west', () => ({ best: {}, claimed: [], guards: {}, day: 0, resets: 0, run: newRun() }));

function westToday({ player, now }: Context): West {
  const west = westernCampaignOf(player);
  const day = gameDay(now);
  if (west.day < day) Object.assign(west, { day, resets: 0, run: newRun() });
  return west;
}

const stageExists = (stage: number) => !!row('FB_WEST', stage);
const propOf = (buff: number) => row('HBUFF', buff)?.prop;
/** The last stage among the keys. JavaScript sorts keys that are integers, so the highest stage is last. */
const lastStage = (stages: object) => Number(Object.keys(stages).pop() ?? 0);
const sumOfStars = (stars: Record<string, number>) => Object.values(stars).reduce((all, one) => all + one, 0);
const pairs = (values: Record<string, number>) =>
  Object.entries(values).map(([id, value]) => ({ id: Number(id), str: String(value) }));
const guardsText = ({ guards }: West) =>
  Object.entries(guards)
    .map(([chapter, uids]) => [chapter, ...uids].join(':'))
    .join(',');

function guardPower(player: Player, chapter: number): number {
  const guards = (westernCampaignOf(player).guards[chapter] ?? []).flatMap((uid) => heroesOf(player)[uid] ?? []);
  return powerOf(player, guards);
}

function info(context: Context) {
  const west = westToday(context);
  const { best, claimed, resets, run } = west;
  return {
    hfloor: pairs(best),
    nfloor: pairs(run.stars),
    hstar: sumOfStars(best),
    nstar: sumOfStars(run.stars),
    ustar: run.spent,
    buff: pairs(run.choices),
    teams: guardsText(west),
    btimes: run.sweeps,
    ftimes: resets,
    stars: claimed.join(','),
  };
}

on('ProtoCampaign_CampaignGetFbWestReq', (_request, context) => info(context));

// Battles, sweeps, resets and buffs

const needOpen = (player: Player) => need(isOpen(player, FunctionManageIdx.INSTANCE_ZSXY), Text.NOT_OPEN);

onBattle(TYPE, {
  open(context, instId) {
    const { player } = context;
    needOpen(player);
    const { best, run } = westToday(context);
    const id = Math.floor(instId / 100);
    const boss = instId % 100;
    const stage = row('FB_WEST', id);
    need(stage && boss >= 1 && boss <= MOST_STARS);
    need(id === nextStage(lastStage(run.stars), stageExists, true), Text.STAGES_BEFORE_FIRST);
    const level = row('FB_WEST_LIST', chapterOf(id))!.fblv;
    need(attributesOf(player)[LEVEL] >= level, Text.STAGES_BEFORE_FIRST);
    need(attemptsLeft(context, TYPE) > 0, Text.NO_ATTEMPT_LEFT);
    const setup = openStage(player, TYPE, instId, {
      stage: `west${instId}`,
      level,
      power: Number(splitList(stage.power_show)[boss - 1]),
      chief: Number(splitList(stage.boss_show)[boss - 1]),
    });
    strengthen(
      setup.atkInfos,
      ownBuffs(run.choices, (offer) => row('FB_WEST', offer)?.buff, propOf),
    );
    strengthen(
      setup.defInfos,
      enemyBuffs(
        [...table('FB_WEST_LIST').values()],
        reachedChapter(lastStage(best), stageExists),
        (chapter) => guardPower(player, chapter),
        propOf,
        numberSetting(Setting.WEST_SECURITY),
      ),
    );
    return setup;
  },
  useAttempt: (context) => takeAttempts(context, TYPE),
  end(context, { instId, stars: won, isOfToday }) {
    if (!won) return;
    const { best, run } = westToday(context);
    const id = Math.floor(instId / 100);
    const stars = instId % 100;
    const { rewards, rewards_show: again } = row('FB_WEST', id)!;
    const dropStr = best[id] ? again : rewards;
    best[id] = Math.max(best[id] ?? 0, stars);
    // After a reset during the battle the new run still begins with the first stage, so the victory does not count in
    // it.
    if (isOfToday && id === nextStage(lastStage(run.stars), stageExists, true)) run.stars[id] = stars;
    const reached = lastStage(run.stars);
    give(context, dropStr);
    const most = `${sumOfStars(best)},${sumOfStars(run.stars)},${id}:${best[id]}`;
    return { dropStr, params: `${instId},${most},${reached}:${run.stars[reached] ?? 0}` };
  },
});

/**
 * Sweeps the next stages (passes them without a battle), up to the first one whose strongest boss the player has never
 * beaten.
 */
function sweep(context: Context): { id: number; str: string }[] {
  needOpen(context.player);
  const { best, run } = westToday(context);
  const stageToSweep = () => nextStage(lastStage(run.stars), stageExists, true);
  need(!run.sweeps && best[stageToSweep()] === MOST_STARS, Text.STAGES_BEFORE_FIRST);
  run.sweeps++;
  const rewardStr = [];
  for (let id = stageToSweep(); best[id] === MOST_STARS; id = stageToSweep()) {
    run.stars[id] = MOST_STARS;
    const { rewards_show: str } = row('FB_WEST', id)!;
    give(context, str);
    rewardStr.push({ id, str });
  }
  return rewardStr;
}

onWithoutBattle('ProtoCampaign_CampaignSweepFbWestReq', (_request, context) => {
  const rewardStr = sweep(context);
  const { run } = westToday(context);
  return { nfloor: pairs(run.stars), nstar: sumOfStars(run.stars), rewardStr, btimes: run.sweeps };
});

function resetRun(context: Context): number {
  const west = westToday(context);
  const { restTimes } = row('FB_LIST', FunctionManageIdx.INSTANCE_ZSXY)!;
  need(lastStage(west.run.stars) && west.resets < restTimes, Text.NO_ATTEMPT_LEFT);
  west.resets++;
  west.run = newRun();
  return west.resets;
}

on('ProtoCampaign_CampaignResetFbWestReq', (_request, context) => ({ ftimes: resetRun(context) }));

councilSweeps.set(FBInteriorID.ZSXY, {
  sweep(context) {
    const { best, run } = westToday(context);
    if (run.sweeps || best[nextStage(lastStage(run.stars), stageExists, true)] !== MOST_STARS) resetRun(context);
    const drops = sweep(context).map(({ str }) => str);
    context.push('ProtoCampaign_CampaignGetFbWestReq', info(context));
    return drops.join();
  },
});

on('ProtoCampaign_CampaignBuyFbWestBuffReq', ({ type: option }, context) => {
  const { run } = westToday(context);
  const [stage] = waitingOffers([...table('FB_WEST').values()], lastStage(run.choices), lastStage(run.stars));
  const prices = [0, ...splitList(setting(Setting.WEST_BUFF_PRICES)).map(Number)];
  need(stage && option in prices && prices[option] <= sumOfStars(run.stars) - run.spent);
  run.choices[stage.id] = option;
  run.spent += prices[option];
  return { ustar: run.spent, buff: pairs(run.choices) };
});

// Guards and rewards

/** Sets the guards of the chapters that the request names. A request without chapters removes all guards. */
on('ProtoCampaign_CampaignSetFbWestTeamsReq', ({ teams }, context) => {
  const west = westernCampaignOf(context.player);
  const wanted = readGuards(teams);
  const guards = { ...west.guards };
  if (!wanted.size) for (const chapter of Object.keys(guards)) delete guards[chapter];
  for (const [chapter, uids] of wanted) {
    need(chapter < reachedChapter(lastStage(west.best), stageExists) && uids.length <= MOST_GUARDS);
    if (uids.length) guards[chapter] = uids;
    else delete guards[chapter];
  }
  const heroUids = Object.values(guards).flat();
  need(new Set(heroUids).size === heroUids.length && heroUids.every((uid) => heroesOf(context.player)[uid]));
  west.guards = guards;
  return { teams: guardsText(west) };
});

on('ProtoCampaign_CampaignGetFbWestStarsAwardReq', ({ id }, context) => {
  const { best, claimed } = westernCampaignOf(context.player);
  const award = row('FB_WEST_REWARDS', id);
  need(award && sumOfStars(best) >= award.star && !claimed.includes(award.star));
  claimed.push(award.star);
  give(context, award.rewards);
  return { stars: claimed.join(','), rewardsStr: award.rewards };
});

restrictShop(
  GameDataConfig.SHOP_TYPE_ZSXY,
  ({ player }, { fblv }) => chapterOf(lastStage(westernCampaignOf(player).best)) >= fblv,
);

// The ranking

rankBy(RANKING, (player) => {
  const { best } = westernCampaignOf(player);
  return lastStage(best) ? { score: [sumOfStars(best)], shown: null, name: profileOf(player).name } : null;
});
prizeFor({ ranking: RANKING, awards: PRIZES, name: translate('Western Campaign'), days: 1 });

on('ProtoCampaign_CampaignGetFbWestRankReq', ({ count }, { server, player }) => {
  const place = (uid: number, score: number[], ranking: number) => ({
    ranking,
    hstar: score[0],
    ...nameRow(server, uid),
  });
  const allRank = server.standings
    .top(RANKING, Math.min(count, MOST_RANKED))
    .map(({ uid, score }, i) => place(uid, score, i + 1));
  const ownRank = server.standings.of(RANKING, player.uid);
  return {
    allRank,
    ownRank: ownRank?.rank ?? 0,
    ownRankInfo: ownRank && place(player.uid, ownRank.score, ownRank.rank),
  };
});

/** Number of stages that a computer player will ever win. Most win few, which leaves the higher ranks to players. */
const goalOf = ({ uid }: Player): number => Math.floor(table('FB_WEST').size * (1 - Math.cbrt(seeded(uid)())));

/** A computer player wins up to three stages a day, as long as he is strong enough. */
addHabit(DAY, (lord, { random }) => {
  if (!isOpen(lord, FunctionManageIdx.INSTANCE_ZSXY)) return;
  const { best } = westernCampaignOf(lord);
  const goal = goalOf(lord);
  // In worlds of older versions, hundreds of computer players have won all stages.
  for (const id of Object.keys(best).slice(goal)) delete best[id];
  for (let i = 0; i < 3 && Object.keys(best).length < goal; i++) {
    const id = nextStage(lastStage(best), stageExists, true);
    const stage = row('FB_WEST', id);
    if (!stage || attributesOf(lord)[LEVEL] < row('FB_WEST_LIST', chapterOf(id))!.fblv) return;
    const power = attributesOf(lord)[POWER] * (0.8 + 0.4 * random());
    const stars = splitList(stage.power_show).filter((needed) => Number(needed) <= power).length;
    if (!stars) return;
    best[id] = stars;
  }
});
