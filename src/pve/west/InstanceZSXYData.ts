import { numberSetting } from '../../core/numberSetting';
import type { Prop } from '../../core/readProps';
import { Setting } from '../../core/settings';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { Messages } from '../../generated/proto/messages';
import type { Reply } from '../../proto/Proto';
import { chapterOf } from '../trials/trialRules';
import { PlayerGroupItemData } from './PlayerGroupItemData';
import type { InstanceZSXYRankData } from './westRanking';
import {
  enemyBuffs,
  followingStage,
  ownBuffs,
  reachedChapter,
  readGuards,
  waitingOffers,
  numberInChapter,
} from './westRules';

export type WestStage = RowOf<typeof TemplateReader.FB_WEST>;
type Pair = Messages['ProtoCampaign.FbWest'];

/** Whether there is a stage with this id. */
export const exists = (stage: number) => !!TemplateReader.getTemplateById(TemplateReader.FB_WEST, stage);
export const chapters = () => TemplateReader.getTemplateArray(TemplateReader.FB_WEST_LIST);
export const chapterRow = (chapter: number) => TemplateReader.getTemplateById(TemplateReader.FB_WEST_LIST, chapter);
const propOf = (buff: number) => TemplateReader.getTemplateById(TemplateReader.HBUFF, buff)?.prop;
/** Reads the server's values by stage. Its lists begin with the first stage. */
const valuesOf = (pairs: readonly Pair[]): Record<number, number> =>
  Object.fromEntries(pairs.map(({ id, str }) => [id, Number(str)]));
const lastStage = (pairs: readonly Pair[]) => pairs.at(-1)?.id ?? 0;

/**
 * The player's progress in the western campaign: today's run, his records, the buffs that he has bought for this run,
 * and the heroes who guard the chapters that he has passed. The id of a stage (battle) begins with its chapter: 102 is
 * the second stage of chapter 1, which players see as "1-2". `init` stores what the server has sent, and
 * `setBattleResult` the result of a battle.
 */
export class InstanceZSXYData {
  // The player's records

  /** His best stars by stage (battle), and their sum. */
  private trialsInfo: Record<number, number> = {};
  maxStar = 0;
  /** The highest stage that he has ever won; 0 for none. */
  maxPass = 0;
  /** Numbers of stars whose reward he has claimed, separated by commas. */
  starRewardStr = '';

  // Today's run, which the player can begin again by a reset

  /** The stars won in this run by stage (battle), and their sum. */
  private fbStarInfo: Record<number, number> = {};
  curStar = 0;
  /** The stage that was won last; 0 for none. */
  curPass = 0;
  /** How often stages were swept (won without a battle) in this run, and how often the player has reset it. */
  sweepCount = 0;
  resetCount = 0;
  /** Whether the last battle was a victory that has improved neither the player's records nor this run. */
  battleFlag = false;
  /** Id of the stage that was won last, until the map has shown the victory. */
  private unseenVictory = 0;

  // Buffs (bonuses for this run), of which the player chooses one after some stages

  /** His choice by stage: 1 to 3, or 0 if he wanted none. */
  buffInfo: Record<number, number> = {};
  /** The last stage whose offer of buffs he has answered. */
  curBuff = 0;
  /** The stars that he has spent on them. */
  useStar = 0;

  // Guards and ranking

  /** The heroes who guard a chapter, by chapter. */
  teams: Record<number, PlayerGroupItemData> = {};
  aryRank: InstanceZSXYRankData[] = [];
  /** The player's place in the ranking; 0 for none. */
  ownRank = 0;
  ownRankInfo: InstanceZSXYRankData | null = null;

  /** Takes over today's run, the player's records and his guards as the server has sent them. */
  init(reply: Reply<'ProtoCampaign_CampaignGetFbWestReq'>): void {
    const { hfloor: bestStars, hstar: totalOfBest, stars: claimedRewards } = reply;
    this.trialsInfo = valuesOf(bestStars);
    this.maxPass = lastStage(bestStars);
    this.maxStar = totalOfBest;
    this.starRewardStr = claimedRewards;
    const { nfloor: starsOfRun, nstar: totalOfRun, btimes: sweeps, ftimes: resets } = reply;
    this.setRun(starsOfRun, totalOfRun, sweeps);
    this.resetCount = resets;
    const { buff: chosenBuffs, ustar: spentStars, teams: guards } = reply;
    this.setBuffs(chosenBuffs, spentStars);
    this.setTeams(guards);
  }

  setRun(stars: readonly Pair[], total: number, sweeps: number): void {
    this.fbStarInfo = valuesOf(stars);
    this.curPass = lastStage(stars);
    this.curStar = total;
    this.sweepCount = sweeps;
  }

  setBuffs(buffs: readonly Pair[], spent: number): void {
    this.buffInfo = valuesOf(buffs);
    this.curBuff = lastStage(buffs);
    this.useStar = spent;
  }

  setTeams(text: string): void {
    this.teams = {};
    for (const [chapter, uids] of readGuards(text)) this.teams[chapter] = new PlayerGroupItemData(chapter, uids);
  }

  /** Begins a new run. `resets` is the number of resets that the player has used today. */
  resetRun(resets: number): void {
    this.setRun([], 0, 0);
    this.setBuffs([], 0);
    this.resetCount = resets;
    this.unseenVictory = 0;
  }

  /**
   * Reads the result of a battle, such as "10201,250,14,102:3,102:2": the battle, the sums of the player's best stars
   * and of today's, his best stars in this stage, and the last stage of today's run with its stars. Empty fields have
   * not changed. The text is empty after a defeat, and after a victory that has improved nothing.
   */
  setBattleResult(star: number, params: string): void {
    const isWon = star === 1;
    const hasImprovedNothing = !params;
    this.battleFlag = isWon && hasImprovedNothing;
    const [, bestSum, sumOfToday, bestInStage, todayInStage] = params.split(',');
    if (bestSum) this.maxStar = Number(bestSum);
    if (sumOfToday) this.curStar = Number(sumOfToday);
    if (bestInStage) {
      const [stage, stars] = bestInStage.split(':').map(Number);
      this.trialsInfo[stage] = stars;
      this.maxPass = Math.max(this.maxPass, stage);
    }
    if (todayInStage) {
      const [stage, stars] = todayInStage.split(':').map(Number);
      this.fbStarInfo[stage] = stars;
      this.curPass = stage;
      this.unseenVictory = stage;
    }
  }

  /** Returns the id of the stage (battle) won last and clears it, so that the victory is shown once; 0 for none. */
  takeWon(): number {
    const { unseenVictory: wonStage } = this;
    this.unseenVictory = 0;
    return wonStage;
  }

  // Stages (battles) of the western campaign

  /** The player's best stars by stage. */
  getTrialsInfo(): Record<number, number> {
    return this.trialsInfo;
  }

  /** The stars won in today's run by stage. */
  getFbStarInfo(): Record<number, number> {
    return this.fbStarInfo;
  }

  /**
   * The stage at which the player's figure stands: the next one of today's run. When all are won: the last one, or with
   * `isBeyond` a higher id, which no stage has.
   */
  getCurCanBattle(isBeyond = false): number {
    return followingStage(this.curPass, exists, isBeyond);
  }

  /** The same for the player's best run. */
  getCurMaxCanBattle(isBeyond = false): number {
    return followingStage(this.maxPass, exists, isBeyond);
  }

  /** Id of the stage that the player has to win next in today's run. When all are won, no stage has this id. */
  get nextStage(): number {
    return this.getCurCanBattle(true);
  }

  isAllPass(): boolean {
    return this.nextStage > this.getCurCanBattle();
  }

  /** The first chapter that the player has never passed. */
  get reached(): number {
    return reachedChapter(this.maxPass, exists);
  }

  /** Text for stage 205: "2-5"; with `isPair`, both numbers. */
  getArrOrStrByNum(stage: number): string;
  getArrOrStrByNum(stage: number, isPair: true): [number, number];
  getArrOrStrByNum(stage: number, isPair = false): string | [number, number] {
    const pair: [number, number] = [chapterOf(stage), numberInChapter(stage)];
    return isPair ? pair : pair.join('-');
  }

  // Buffs that the player buys for stars

  /** Stars that the player can still spend on buffs. */
  getStarNum(): number {
    return Math.max(0, this.curStar - this.useStar);
  }

  /**
   * Stages (battles) after which the player has not answered the offer of a buff. After the last stage, buffs are of no
   * use any more.
   */
  getBuffCanBuyTimes(): WestStage[] {
    if (this.isAllPass()) return [];
    return waitingOffers(TemplateReader.getTemplateArray(TemplateReader.FB_WEST), this.curBuff, this.curPass);
  }

  checkBuffCanBuyTimes(): boolean {
    return this.getBuffCanBuyTimes().length > 0;
  }

  /** Attributes that the player's heroes gain from the buffs chosen in this run. */
  getMyBuffPropArr(): Prop[] {
    return ownBuffs(
      this.buffInfo,
      (stage) => TemplateReader.getTemplateById(TemplateReader.FB_WEST, stage)?.buff,
      propOf,
    );
  }

  /** Attributes that the enemies gain from chapters with weak guards, and lose from chapters with strong ones. */
  getBuffEnemyArr(): Prop[] {
    return enemyBuffs(
      chapters(),
      this.reached,
      (chapter) => this.strengthOf(chapter),
      propOf,
      numberSetting(Setting.WEST_SECURITY),
    );
  }

  // Guards: heroes who protect the chapters that the player has passed

  /** The chapter that a hero guards. `heroId` is the id of his row, not his uid. */
  getGroupIdx(heroId: number): number | undefined {
    return Object.values(this.teams).find(({ aryValidHeroID }) => aryValidHeroID.includes(heroId))?.nUID;
  }

  /** Strength of the heroes who guard a chapter. */
  strengthOf(chapter: number): number {
    return this.teams[chapter]?.strength ?? 0;
  }

  /** The uids of all heroes who guard a chapter. */
  get guards(): number[] {
    return Object.values(this.teams).flatMap(({ uids }) => uids);
  }
}
