import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { hasId } from '../../core/hasId';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { Prop } from '../../core/readProps';
import { Requests } from '../../core/Requests';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { MOST_STARS } from '../../core/stageStars';
import { Text } from '../../core/texts';
import { attributeValue, parseAttributes, propName } from '../../core/attr';
import { HeroData } from '../../hero/heroes/HeroData';
import { Proto, type Reply } from '../../proto/Proto';
import { VipData } from '../../shop/VipData';
import { showRewards } from '../../ui/widgets/showRewards';
import { buyAttempts } from '../instanceFight';
import { ModeState } from '../ModeState';
import { chapters, exists, InstanceZSXYData } from './InstanceZSXYData';
import { InstanceZSXYRankData } from './westRanking';
import { MOST_GUARDS, nextStage, securityOf } from './westRules';

const { API } = Proto;
const BATTLE_TYPE = BattleType.COMBAT_TYPE_ZSXY;
const { INSTANCE_ZSXY } = FunctionManageIdx;
const STAGE_TEXT = 906003;

/** State of a reward that the player gets for a number of stars. */
export enum RewardState {
  OPEN,
  CLAIMABLE,
  CLAIMED,
}

/**
 * The western campaign: one run a day through its chapters, with a choice of three bosses in every stage. The better
 * the victory, the more stars the player wins, with which he buys buffs for this run. Heroes guard the chapters that he
 * has passed. The replies are stored in `data`, and `changed` redraws the windows.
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

  /** How often the player can still begin today's run again. */
  static getResetCount(): number {
    const resetsADay = TemplateReader.getTemplateById(TemplateReader.FB_LIST, INSTANCE_ZSXY)?.restTimes ?? 0;
    return Math.max(0, resetsADay - InstanceZSXYLogic.data.resetCount);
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
