import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { hasId } from '../../core/hasId';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { Prop } from '../../core/readProps';
import { Requests } from '../../core/Requests';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { MOST_STARS } from '../../core/stageStars';
import { Text } from '../../core/texts';
import { attributeValue, parseAttributes, propName } from '../../core/attr';
import { HeroData } from '../../hero/heroes/HeroData';
import type { Messages } from '../../generated/proto/messages';
import { Proto, type Reply } from '../../proto/Proto';
import { VipData } from '../../shop/VipData';
import { showRewards } from '../../ui/widgets/showRewards';
import { buyAttempts } from '../instanceFight';
import { ModeState } from '../ModeState';
import { chapterOf } from '../trials/trialRules';
import {
  enemyBuffs,
  MOST_GUARDS,
  nextStage,
  ownBuffs,
  reachedChapter,
  readGuards,
  securityOf,
  waitingOffers,
  numberInChapter,
} from './westRules';

const { API } = Proto;
const BATTLE_TYPE = BattleType.COMBAT_TYPE_ZSXY;
const { INSTANCE_ZSXY } = FunctionManageIdx;
const STAGE_TEXT = 906003;

export type WestStage = RowOf<typeof TemplateReader.FB_WEST>;
type Pair = Messages['ProtoCampaign.FbWest'];
type Ranked = Messages['ProtoCampaign.FbWestRankUser'];

const exists = (stage: number) => !!TemplateReader.getTemplateById(TemplateReader.FB_WEST, stage);
const propOf = (buff: number) => TemplateReader.getTemplateById(TemplateReader.HBUFF, buff)?.prop;
const chapters = () => TemplateReader.getTemplateArray(TemplateReader.FB_WEST_LIST);
const valuesOf = (pairs: readonly Pair[]): Record<number, number> =>
  Object.fromEntries(pairs.map(({ id, str }) => [id, Number(str)]));
const lastStage = (pairs: readonly Pair[]) => pairs.at(-1)?.id ?? 0;

/** State of a reward that the player gets for a number of stars. */
export enum RewardState {
  OPEN,
  CLAIMABLE,
  CLAIMED,
}

/** The heroes who guard a chapter that the player has passed. */
export class PlayerGroupItemData {
  constructor(
    /** Id of the chapter. */
    readonly nUID: number,
    readonly uids: readonly number[],
  ) {}

  /** Ids of the heroes, without those that the player no longer has. */
  get aryValidHeroID(): number[] {
    return this.uids.map((uid) => HeroData.HeroUidToId(uid)).filter((id) => id > 0);
  }

  get strength(): number {
    return HeroData.getTeamPower(this.aryValidHeroID.map(HeroData.getHeroById));
  }
}

/** A player's entry in the ranking of the western campaign. */
export class InstanceZSXYRankData {
  readonly playerUID: number;
  readonly rank: number;
  readonly name: string;
  /** The sum of the player's best stars in all stages (battles). */
  readonly maxPass: number;
  readonly strHead: string;
  readonly strLegionFlagName: string;
  readonly nKXBlueStr: string;

  constructor({ playerUid, ranking, name, hstar, headFrame, armyName, kxBlue }: Ranked) {
    this.playerUID = num(playerUid);
    this.rank = ranking;
    this.name = name;
    this.maxPass = hstar;
    this.strHead = headFrame;
    this.strLegionFlagName = armyName;
    this.nKXBlueStr = kxBlue;
  }
}

/** Today's run, the player's records, and the guards of the chapters he has passed. */
export class InstanceZSXYData {
  /** Best number of stars by stage (battle), and the highest stage with stars. */
  trialsInfo: Record<number, number> = {};
  maxPass = 0;
  /** Stars of today's run by stage (battle), and the highest stage with stars. */
  fbStarInfo: Record<number, number> = {};
  curPass = 0;
  /** Chosen buff (1 to 3) by stage (battle), and the last stage with a choice. */
  buffInfo: Record<number, number> = {};
  curBuff = 0;
  maxStar = 0;
  curStar = 0;
  useStar = 0;
  resetCount = 0;
  sweepCount = 0;
  teams: Record<number, PlayerGroupItemData> = {};
  /** Numbers of stars whose reward has been claimed, separated by commas. */
  starRewardStr = '';
  aryRank: InstanceZSXYRankData[] = [];
  /** The player's place in the ranking; 0 for none. */
  ownRank = 0;
  ownRankInfo: InstanceZSXYRankData | null = null;
  /** The last victory has improved neither the player's records nor today's run: the server's result text was empty. */
  battleFlag = false;
  /** Id of the stage (battle) won last, until the map has shown the victory. */
  private unseenVictory = 0;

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
   * Reads the result of a battle: "battle,best stars,today's stars,stage:best,stage:today". Empty fields have not
   * changed. The text is empty after a defeat, and after a victory that has improved nothing.
   */
  setBattleResult(star: number, params: string): void {
    const isWon = star === 1;
    const hasImprovedNothing = !params;
    this.battleFlag = isWon && hasImprovedNothing;
    const [, bestStars, starsOfToday, bestInStage, todayInStage] = params.split(',');
    this.updateBest(bestStars, bestInStage);
    this.updateToday(starsOfToday, todayInStage);
  }

  /** Stores the player's best results: his stars in all stages, and "stage:stars" for the stage that he has just won. */
  private updateBest(allStars: string | undefined, wonStage: string | undefined): void {
    if (allStars) this.maxStar = Number(allStars);
    if (!wonStage) return;
    const [stage, stars] = wonStage.split(':').map(Number);
    this.trialsInfo[stage] = stars;
    this.maxPass = Math.max(this.maxPass, stage);
  }

  /** Stores the results of today's run, in the same form as `updateBest`. */
  private updateToday(allStars: string | undefined, wonStage: string | undefined): void {
    if (allStars) this.curStar = Number(allStars);
    if (!wonStage) return;
    const [stage, stars] = wonStage.split(':').map(Number);
    this.fbStarInfo[stage] = stars;
    this.curPass = stage;
    this.unseenVictory = stage;
  }

  /** Returns the id of the stage (battle) won last and clears it, so that the victory is shown once; 0 for none. */
  takeWon(): number {
    const { unseenVictory: wonStage } = this;
    this.unseenVictory = 0;
    return wonStage;
  }

  getTrialsInfo(): Record<number, number> {
    return this.trialsInfo;
  }

  getFbStarInfo(): Record<number, number> {
    return this.fbStarInfo;
  }

  // Stages (battles) of the western campaign

  /** The next stage of today's run. When all stages are won: the last stage, or with `isBeyond` a higher number. */
  getCurCanBattle(isBeyond = false): number {
    return nextStage(this.curPass, exists, isBeyond);
  }

  /** Id of the next stage of today's run. When all stages are won: a higher id than that of the last stage. */
  get nextStage(): number {
    return this.getCurCanBattle(true);
  }

  /** The stage after the best run that the player has ever made. See `getCurCanBattle`. */
  getCurMaxCanBattle(isBeyond = false): number {
    return nextStage(this.maxPass, exists, isBeyond);
  }

  /** The first chapter that the player has not passed. */
  get reached(): number {
    return reachedChapter(this.maxPass, exists);
  }

  isAllPass(): boolean {
    // Both ids are the same until the last stage is won.
    return this.nextStage > this.getCurCanBattle();
  }

  /** Text for a stage such as "2-5", or with `isPair` both numbers. */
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

  /** The chapter that a hero guards. */
  getGroupIdx(heroId: number): number | undefined {
    return Object.values(this.teams).find(({ aryValidHeroID }) => aryValidHeroID.includes(heroId))?.nUID;
  }

  strengthOf(chapter: number): number {
    return this.teams[chapter]?.strength ?? 0;
  }

  isOnGuard(uid: number): boolean {
    return Object.values(this.teams).some(({ uids }) => uids.includes(uid));
  }
}

/**
 * The western campaign: one run a day through its chapters, with a choice of three bosses in every stage. The better the
 * victory, the more stars the player wins, with which he buys buffs for this run. Heroes guard the chapters that he has passed.
 * The replies are stored in `data`, and `changed` redraws the windows.
 */
export class InstanceZSXYLogic {
  static data = new InstanceZSXYData();

  private static readonly state = new ModeState({
    functionId: INSTANCE_ZSXY,
    daily: true,
    request: () => Requests.send(API.ProtoCampaign_CampaignGetFbWestReq),
  });

  static receiveLogin(): void {
    InstanceZSXYLogic.state.receiveLogin();
  }

  static clearData(): void {
    InstanceZSXYLogic.state.clearData();
    InstanceZSXYLogic.data = new InstanceZSXYData();
  }

  static sendGetInfo(): void {
    InstanceZSXYLogic.state.request();
  }

  static recvGetInfo(reply: Reply<'ProtoCampaign_CampaignGetFbWestReq'>): void {
    InstanceZSXYLogic.data.init(reply);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignGetFbWestReq);
    InstanceZSXYLogic.changed(GameEventType.INSTANCE_ZSXY_UPDATE);
  }

  private static changed(event?: GameEventType): void {
    if (event) GameEventManager.event(event);
    GameEventManager.event(GameEventType.INSTANCE_ZSXY_RED_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  // Resets, sweeps (stages won without a battle) and rewards

  private static get resetsADay(): number {
    return TemplateReader.getTemplateById(TemplateReader.FB_LIST, INSTANCE_ZSXY)?.restTimes ?? 0;
  }

  static getResetCount(): number {
    return Math.max(0, InstanceZSXYLogic.resetsADay - InstanceZSXYLogic.data.resetCount);
  }

  static checkResetTimes(): boolean {
    return InstanceZSXYLogic.data.curPass > 0 && InstanceZSXYLogic.getResetCount() > 0;
  }

  /** Whether stages can be swept (won without a battle) in this run, or with `afterReset` in a new one. */
  static checkSweepAwayTimes(afterReset = false): boolean {
    const { data } = InstanceZSXYLogic;
    const next = afterReset ? nextStage(0, exists) : data.nextStage;
    // Each run has one sweep. The sweep covers only stages in which the player has once won all stars.
    const hasSweepLeft = afterReset || data.sweepCount < 1;
    return hasSweepLeft && data.trialsInfo[next] === MOST_STARS;
  }

  /** Whether the player has ever won a stage with all stars, so that he can sweep it in some run. */
  static checkCanSweepAway(): boolean {
    return Object.values(InstanceZSXYLogic.data.trialsInfo).includes(MOST_STARS);
  }

  static stateOfReward(star: number): RewardState {
    const { starRewardStr, maxStar } = InstanceZSXYLogic.data;
    if (hasId(starRewardStr, star)) return RewardState.CLAIMED;
    return maxStar >= star ? RewardState.CLAIMABLE : RewardState.OPEN;
  }

  static checkGetMallReward(): boolean {
    return TemplateReader.getTemplateArray(TemplateReader.FB_WEST_REWARDS).some(
      ({ star }) => InstanceZSXYLogic.stateOfReward(star) === RewardState.CLAIMABLE,
    );
  }

  /**
   * Whether the player has a hero who guards no chapter, and a chapter with too little security that has room for him.
   */
  static checkCanSetZsTeam(): boolean {
    const { data } = InstanceZSXYLogic;
    const hasFreeHero = Object.values(HeroData.getHero()).some(({ uid }) => !data.isOnGuard(uid));
    if (!hasFreeHero) return false;
    const neededSecurity = numberSetting(Setting.WEST_SECURITY);
    const passedChapters = chapters().filter(({ id }) => id < data.reached);
    return passedChapters.some(({ id, power }) => {
      const guards = data.teams[id]?.aryValidHeroID.length ?? 0;
      return guards < MOST_GUARDS && securityOf(data.strengthOf(id), power) < neededSecurity;
    });
  }

  static isShowRedDot(): boolean {
    return (
      InstanceZSXYLogic.checkCanSetZsTeam() ||
      InstanceZSXYLogic.checkGetMallReward() ||
      InstanceZSXYLogic.checkResetTimes() ||
      InstanceZSXYLogic.checkSweepAwayTimes()
    );
  }

  /** Text of an attribute with its value. */
  static textPropsByNum({ key, share, flat, kind }: Prop): string {
    return Object.entries(parseAttributes(`${key}_${share}_${flat}${kind ? `_${kind}` : ''}`))
      .map(([name, entry]) => propName(name, entry.type) + attributeValue(entry))
      .join('');
  }

  static onClickAdd(): void {
    buyAttempts(BATTLE_TYPE);
  }

  static get attemptsLeft(): number {
    return VipData.getSurplusValue(BATTLE_TYPE);
  }

  // Requests and replies

  static recvCampaignBattleFbWest({ star, params }: Reply<'ProtoCampaign_CampaignBattleCallBackReq'>): void {
    InstanceZSXYLogic.data.setBattleResult(star, params);
    InstanceZSXYLogic.changed(GameEventType.INSTANCE_ZSXY_WIN_UPDATE);
  }

  /** `type` is the number of the chosen buff, 1 to 3, or 0 for none. */
  static sendBuyFbWestBuff(type: number): void {
    Requests.send(API.ProtoCampaign_CampaignBuyFbWestBuffReq, { type }, { once: true });
  }

  static recvBuyFbWestBuff({ buff, ustar }: Reply<'ProtoCampaign_CampaignBuyFbWestBuffReq'>): void {
    InstanceZSXYLogic.data.setBuffs(buff, ustar);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignBuyFbWestBuffReq);
  }

  static sendSweepAway(): void {
    Requests.send(API.ProtoCampaign_CampaignSweepFbWestReq, {}, { once: true });
  }

  /** Shows the rewards of the stages that were swept (won without a battle). */
  static recvSweepAway({ nfloor, nstar, btimes, rewardStr }: Reply<'ProtoCampaign_CampaignSweepFbWestReq'>): void {
    const { data } = InstanceZSXYLogic;
    data.setRun(nfloor, nstar, btimes);
    // This event may open the window that offers a buff. The rewards of the sweep open afterwards, so that they are in
    // front of that window.
    InstanceZSXYLogic.changed(GameEventType.INSTANCE_ZSXY_UPDATE);
    openPanel(PanelManageIdx.COMMON_OBTAIN_SWAP, {
      textID: Text.STAGE_OF_SWEEP,
      data: rewardStr.map(({ id, str }, idx) => ({
        idx,
        rewardStr: str,
        tisp: TemplateReader.getLanguageById2(STAGE_TEXT, data.getArrOrStrByNum(id)),
        topRightPrompt: '',
      })),
    });
  }

  static sendReset(): void {
    Requests.send(API.ProtoCampaign_CampaignResetFbWestReq, {}, { once: true });
  }

  static recvReset({ ftimes }: Reply<'ProtoCampaign_CampaignResetFbWestReq'>): void {
    InstanceZSXYLogic.data.resetRun(ftimes);
    InstanceZSXYLogic.changed(GameEventType.INSTANCE_ZSXY_UPDATE);
  }

  /** Sets the guards of a chapter; without `uids` it removes them. */
  static saveHero(chapter: number, uids: readonly number[] = []): void {
    InstanceZSXYLogic.sendCampaignSetFbWestTeams([chapter, ...uids.filter((uid) => uid > 0)].join(':'));
  }

  /** Sets the guards of chapters. `teams` is "chapter:uid:uid,…"; an empty text removes the guards of all chapters. */
  static sendCampaignSetFbWestTeams(teams: string): void {
    Requests.send(API.ProtoCampaign_CampaignSetFbWestTeamsReq, { teams }, { once: true });
  }

  static recvCampaignSetFbWestTeams({ teams }: Reply<'ProtoCampaign_CampaignSetFbWestTeamsReq'>): void {
    InstanceZSXYLogic.data.setTeams(teams);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignSetFbWestTeamsReq);
    InstanceZSXYLogic.changed();
  }

  static sendCampaignGetFbWestStarsAward(id: number): void {
    Requests.send(API.ProtoCampaign_CampaignGetFbWestStarsAwardReq, { id }, { once: id });
  }

  static recvCampaignGetFbWestStarsAward({
    stars,
    rewardsStr,
  }: Reply<'ProtoCampaign_CampaignGetFbWestStarsAwardReq'>): void {
    InstanceZSXYLogic.data.starRewardStr = stars;
    showRewards(splitList(rewardsStr));
    InstanceZSXYLogic.changed(GameEventType.INSTANCE_ZSXY_STARREWARD_UPDATE);
  }

  static sendGetRank(count: number): void {
    Requests.send(API.ProtoCampaign_CampaignGetFbWestRankReq, { count });
  }

  static recvGetRank({ allRank, ownRank, ownRankInfo }: Reply<'ProtoCampaign_CampaignGetFbWestRankReq'>): void {
    Object.assign(InstanceZSXYLogic.data, {
      aryRank: allRank.map((one) => new InstanceZSXYRankData(one)),
      ownRank,
      ownRankInfo: ownRankInfo ? new InstanceZSXYRankData(ownRankInfo) : null,
    });
    GameEventManager.event(GameEventType.INSTANCE_ZSXY_RANK_UPDATE);
  }
}
