import { MOST_STARS } from '../../src/core/stageStars';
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
import { chapterOf } from '../../src/pve/trials/trialRules';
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
import { onBattle } from '../battle/battles';
import { onWithoutBattle } from '../battle/leftBattles';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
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
import type { BattleSetup } from '../../src/battle/sim/types';
import { powerOf } from '../heroes/heroPower';
import { openStage } from '../battle/battleSetup';

// The western campaign: stages with three bosses each, of which the strongest gives three stars. Each day the player
// begins a new run, and pays with its stars for buffs. Heroes who guard the chapters that he has won keep the enemies
// weak.

const WEST = BattleType.COMBAT_TYPE_ZSXY;
const RANKING = 511;
const PRIZES = 40;
const MOST_RANKED = 100;

/** State that starts again every day and after every reset. */
interface Run {
  /** Stars won, by the id of the stage. */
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
  /** Numbers of stars whose reward the player has claimed. */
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

/** The player's campaign. His run starts again on each new day. */
function westToday({ player, now }: Context): West {
  const west = westernCampaignOf(player);
  const today = gameDay(now);
  if (west.day < today) Object.assign(west, { day: today, resets: 0, run: newRun() });
  return west;
}

const stageExists = (stage: number) => !!row('FB_WEST', stage);
const bonusOf = (buff: number) => row('HBUFF', buff)?.prop;
/** The last stage that was won. JavaScript sorts keys that are integers, so the highest stage is last. */
const lastStage = (stages: object) => Number(Object.keys(stages).pop() ?? 0);
/** The stage after the last one that was won. After the last stage of the table: an id that does not exist. */
const stageAfter = (stages: object) => nextStage(lastStage(stages), stageExists, true);
const sumOfStars = (stars: Record<string, number>) => Object.values(stars).reduce((sum, ofStage) => sum + ofStage, 0);
const recordsById = (values: Record<string, number>) =>
  Object.entries(values).map(([id, value]) => ({ id: Number(id), str: String(value) }));
/** Writes the guards of all chapters as "chapter:uid:uid,…". */
const guardsText = ({ guards }: West) =>
  Object.entries(guards)
    .map(([chapter, uids]) => [chapter, ...uids].join(':'))
    .join(',');

/**
 * The player's records, his run and his guards, for the client. The fields `h…` are the best stars of all runs, the
 * fields `n…` those of the present run.
 */
function campaignInfo(context: Context) {
  const west = westToday(context);
  const { best, claimed, resets, run } = west;
  return {
    hfloor: recordsById(best),
    nfloor: recordsById(run.stars),
    hstar: sumOfStars(best),
    nstar: sumOfStars(run.stars),
    ustar: run.spent,
    buff: recordsById(run.choices),
    teams: guardsText(west),
    btimes: run.sweeps,
    ftimes: resets,
    stars: claimed.join(','),
  };
}

on('ProtoCampaign_CampaignGetFbWestReq', (_request, context) => campaignInfo(context));

// Battles, sweeps, resets and buffs

const needOpen = (player: Player) => need(isOpen(player, FunctionManageIdx.INSTANCE_ZSXY), Text.NOT_OPEN);

/**
 * Reads the id of a battle: the id of the stage, followed by the two digits of the boss. Beating boss 3, the strongest,
 * gives three stars.
 */
const readBattleId = (instId: number) => ({ stageId: Math.floor(instId / 100), boss: instId % 100 });

onBattle(WEST, {
  /** Prepares a battle in the next stage, against the boss who gives one, two or three stars. */
  open(context, instId) {
    const { player } = context;
    needOpen(player);
    const west = westToday(context);
    const { stageId, boss } = readBattleId(instId);
    const stage = row('FB_WEST', stageId);
    need(stage && boss >= 1 && boss <= MOST_STARS);
    need(stageId === stageAfter(west.run.stars), Text.STAGES_BEFORE_FIRST);
    const level = row('FB_WEST_LIST', chapterOf(stageId))!.fblv;
    need(attributesOf(player)[LEVEL] >= level, Text.STAGES_BEFORE_FIRST);
    need(attemptsLeft(context, WEST) > 0, Text.NO_ATTEMPT_LEFT);
    const setup = openStage(player, WEST, instId, {
      stage: `west${instId}`,
      level,
      power: Number(splitList(stage.power_show)[boss - 1]),
      chief: Number(splitList(stage.boss_show)[boss - 1]),
    });
    addBuffs(setup, player, west);
    return setup;
  },
  useAttempt: (context) => takeAttempts(context, WEST),
  /** Records the stars of a victory and gives the reward of the stage. The first victory there brings more. */
  end(context, { instId, stars: isWon, isOfToday }) {
    if (!isWon) return;
    const { best: bestStars, run } = westToday(context);
    const { stageId, boss } = readBattleId(instId);
    // Boss 1 gives one star, boss 3 three.
    const starsWon = boss;
    const { rewards: firstReward, rewards_show: usualReward } = row('FB_WEST', stageId)!;
    const dropStr = bestStars[stageId] ? usualReward : firstReward;
    bestStars[stageId] = Math.max(bestStars[stageId] ?? 0, starsWon);
    // The player may have begun a new run during the battle. The victory counts only if the stage is still his next
    // one.
    const isNextStage = isOfToday && stageId === stageAfter(run.stars);
    if (isNextStage) run.stars[stageId] = starsWon;
    give(context, dropStr);
    return { dropStr, params: resultText(instId, bestStars, run) };
  },
});

/** The buffs chosen in this run help the player. The enemies are stronger if earlier chapters have few guards. */
function addBuffs({ atkInfos, defInfos }: BattleSetup, player: Player, { best, guards, run }: West): void {
  const buffsOffered = (stage: number) => row('FB_WEST', stage)?.buff;
  strengthen(atkInfos, ownBuffs(run.choices, buffsOffered, bonusOf));

  const chapters = [...table('FB_WEST_LIST').values()];
  const currentChapter = reachedChapter(lastStage(best), stageExists);
  const heroes = heroesOf(player);
  const guardPowerOf = (chapter: number) =>
    powerOf(
      player,
      (guards[chapter] ?? []).flatMap((uid) => heroes[uid] ?? []),
    );
  const neededSecurity = numberSetting(Setting.WEST_SECURITY);
  strengthen(defInfos, enemyBuffs(chapters, currentChapter, guardPowerOf, bonusOf, neededSecurity));
}

/**
 * Result of a victory for the client: "battle,best stars,stars of the run,stage:its best stars,last stage:its stars in
 * the run".
 */
function resultText(instId: number, best: West['best'], { stars }: Run): string {
  const { stageId } = readBattleId(instId);
  const bestOfStage = `${stageId}:${best[stageId]}`;
  const last = lastStage(stars);
  const lastOfRun = `${last}:${stars[last] ?? 0}`;
  return [instId, sumOfStars(best), sumOfStars(stars), bestOfStage, lastOfRun].join();
}

/**
 * Sweeps the next stages (passes them without a battle), up to the first one whose strongest boss the player has never
 * beaten. Possible once in each run.
 */
function sweepStages(context: Context): { id: number; str: string }[] {
  needOpen(context.player);
  const west = westToday(context);
  const { run } = west;
  need(canSweep(west), Text.STAGES_BEFORE_FIRST);
  run.sweeps++;
  const rewardStr = [];
  while (isNextMastered(west)) {
    const id = stageAfter(run.stars);
    run.stars[id] = MOST_STARS;
    const { rewards_show: str } = row('FB_WEST', id)!;
    give(context, str);
    rewardStr.push({ id, str });
  }
  return rewardStr;
}

/** Whether the player has ever beaten the strongest boss of the next stage. */
const isNextMastered = ({ best, run }: West): boolean => best[stageAfter(run.stars)] === MOST_STARS;
const canSweep = (west: West): boolean => !west.run.sweeps && isNextMastered(west);

onWithoutBattle('ProtoCampaign_CampaignSweepFbWestReq', (_request, context) => {
  const rewardStr = sweepStages(context);
  const { run } = westToday(context);
  return { nfloor: recordsById(run.stars), nstar: sumOfStars(run.stars), rewardStr, btimes: run.sweeps };
});

/** Begins a new run. Returns the number of resets today. */
function resetRun(context: Context): number {
  const west = westToday(context);
  const { restTimes: mostResets } = row('FB_LIST', FunctionManageIdx.INSTANCE_ZSXY)!;
  const hasBegun = lastStage(west.run.stars) > 0;
  need(hasBegun && west.resets < mostResets, Text.NO_ATTEMPT_LEFT);
  west.resets++;
  west.run = newRun();
  return west.resets;
}

on('ProtoCampaign_CampaignResetFbWestReq', (_request, context) => ({ ftimes: resetRun(context) }));

councilSweeps.set(FBInteriorID.ZSXY, {
  sweep(context) {
    if (!canSweep(westToday(context))) resetRun(context);
    const rewards = sweepStages(context).map(({ str }) => str);
    context.push('ProtoCampaign_CampaignGetFbWestReq', campaignInfo(context));
    return rewards.join();
  },
});

/** The player chooses a buff at a stage that offers some, and pays with stars of this run. Option 0 is none. */
on('ProtoCampaign_CampaignBuyFbWestBuffReq', ({ type: option }, context) => {
  const { run } = westToday(context);
  const [stage] = waitingOffers([...table('FB_WEST').values()], lastStage(run.choices), lastStage(run.stars));
  const prices = [0, ...splitList(setting(Setting.WEST_BUFF_PRICES)).map(Number)];
  need(stage && option in prices && prices[option] <= sumOfStars(run.stars) - run.spent);
  run.choices[stage.id] = option;
  run.spent += prices[option];
  return { ustar: run.spent, buff: recordsById(run.choices) };
});

// Guards and rewards

/** Sets the guards of the chapters that the request names. A request without chapters removes all guards. */
on('ProtoCampaign_CampaignSetFbWestTeamsReq', ({ teams }, context) => {
  const west = westernCampaignOf(context.player);
  const changes = readGuards(teams);
  const guards = changes.size ? { ...west.guards } : {};
  for (const [chapter, uids] of changes) {
    need(chapter < reachedChapter(lastStage(west.best), stageExists) && uids.length <= MOST_GUARDS);
    if (uids.length) guards[chapter] = uids;
    else delete guards[chapter];
  }
  const heroUids = Object.values(guards).flat();
  const isEachOnce = new Set(heroUids).size === heroUids.length;
  need(isEachOnce && heroUids.every((uid) => heroesOf(context.player)[uid]));
  west.guards = guards;
  return { teams: guardsText(west) };
});

/** Gives the reward for a number of stars. Only the best result of each stage counts. */
on('ProtoCampaign_CampaignGetFbWestStarsAwardReq', ({ id }, context) => {
  const { best, claimed } = westernCampaignOf(context.player);
  const award = row('FB_WEST_REWARDS', id);
  need(award && sumOfStars(best) >= award.star && !claimed.includes(award.star));
  claimed.push(award.star);
  give(context, award.rewards);
  return { stars: claimed.join(','), rewardsStr: award.rewards };
});

/** Goods with a chapter (`fblv`) are for players who have won a stage there. */
restrictShop(
  GameDataConfig.SHOP_TYPE_ZSXY,
  ({ player }, { fblv: chapter }) => chapterOf(lastStage(westernCampaignOf(player).best)) >= chapter,
);

// The ranking

rankBy(RANKING, (player) => {
  const { best } = westernCampaignOf(player);
  return lastStage(best) ? { score: [sumOfStars(best)], shown: null, name: profileOf(player).name } : null;
});
prizeFor({ ranking: RANKING, awards: PRIZES, name: translate('Western Campaign'), days: 1 });

on('ProtoCampaign_CampaignGetFbWestRankReq', ({ count }, { server, player }) => {
  const rankRecord = (uid: number, [stars]: number[], ranking: number) => ({
    ranking,
    hstar: stars,
    ...nameRow(server, uid),
  });
  const allRank = server.standings
    .top(RANKING, Math.min(count, MOST_RANKED))
    .map(({ uid, score }, i) => rankRecord(uid, score, i + 1));
  const ownPlace = server.standings.of(RANKING, player.uid);
  return {
    allRank,
    ownRank: ownPlace?.rank ?? 0,
    ownRankInfo: ownPlace && rankRecord(player.uid, ownPlace.score, ownPlace.rank),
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
  for (const surplus of Object.keys(best).slice(goal)) delete best[surplus];
  for (let i = 0; i < 3 && Object.keys(best).length < goal; i++) {
    const stageId = stageAfter(best);
    const stage = row('FB_WEST', stageId);
    if (!stage || attributesOf(lord)[LEVEL] < row('FB_WEST_LIST', chapterOf(stageId))!.fblv) return;
    const powerWithLuck = attributesOf(lord)[POWER] * (0.8 + 0.4 * random());
    const beatenBosses = splitList(stage.power_show).filter((bossPower) => Number(bossPower) <= powerWithLuck).length;
    if (!beatenBosses) return;
    best[stageId] = beatenBosses;
  }
});
