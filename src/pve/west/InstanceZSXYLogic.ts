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
import { VipData } from '../../shop/vip/VipData';
import { showRewards } from '../../ui/widgets/showRewards';
import { buyAttempts } from '../instanceFight';
import { ModeState } from '../ModeState';
import { chapters, exists, InstanceZSXYData } from './InstanceZSXYData';
import { InstanceZSXYRankData } from './westRanking';
import { MOST_GUARDS, securityOf, followingStage } from './westRules';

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
 * has passed. The replies are stored in `data`.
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
    GameEventManager.event(GameEventType.INSTANCE_ZSXY_UPDATE);
    updateRedDots();
  }

  static isShowRedDot(): boolean {
    return (
      InstanceZSXYLogic.checkCanSetZsTeam() ||
      InstanceZSXYLogic.checkGetMallReward() ||
      InstanceZSXYLogic.checkResetTimes() ||
      InstanceZSXYLogic.checkSweepAwayTimes()
    );
  }

  // Battles

  static get attemptsLeft(): number {
    return VipData.getSurplusValue(BATTLE_TYPE);
  }

  /** Opens the purchase of further attempts. */
  static onClickAdd(): void {
    buyAttempts(BATTLE_TYPE);
  }

  /** The result of a battle. `InstanceZSXYData.setBattleResult` explains `params`. */
  static recvCampaignBattleFbWest({ star, params }: Reply<'ProtoCampaign_CampaignBattleCallBackReq'>): void {
    InstanceZSXYLogic.data.setBattleResult(star, params);
    GameEventManager.event(GameEventType.INSTANCE_ZSXY_WIN_UPDATE);
    updateRedDots();
  }

  // Resets: the player begins today's run again

  /** How many resets the player has left today. */
  static getResetCount(): number {
    const resetsADay = TemplateReader.getTemplateById(TemplateReader.FB_LIST, INSTANCE_ZSXY)?.restTimes ?? 0;
    return Math.max(0, resetsADay - InstanceZSXYLogic.data.resetCount);
  }

  /** Whether the player can reset the run now. He must have won a stage in it. */
  static checkResetTimes(): boolean {
    const { curPass: lastWonStage } = InstanceZSXYLogic.data;
    return lastWonStage > 0 && InstanceZSXYLogic.getResetCount() > 0;
  }

  static sendReset(): void {
    Requests.send(API.ProtoCampaign_CampaignResetFbWestReq, {}, { once: true });
  }

  static recvReset({ ftimes }: Reply<'ProtoCampaign_CampaignResetFbWestReq'>): void {
    InstanceZSXYLogic.data.resetRun(ftimes);
    GameEventManager.event(GameEventType.INSTANCE_ZSXY_UPDATE);
    updateRedDots();
  }

  // Sweeps: the next stages are won without a battle, as long as the player has once won all stars in them

  /** Whether the player can sweep stages in this run, or with `afterReset` in a new one. Each run has one sweep. */
  static checkSweepAwayTimes(afterReset = false): boolean {
    const { data } = InstanceZSXYLogic;
    const nextStage = afterReset ? followingStage(0, exists) : data.nextStage;
    const hasSweepLeft = afterReset || data.sweepCount < 1;
    return hasSweepLeft && data.getTrialsInfo()[nextStage] === MOST_STARS;
  }

  /** Whether the player has ever won a stage with all stars, so that he can sweep it in some run. */
  static checkCanSweepAway(): boolean {
    return Object.values(InstanceZSXYLogic.data.getTrialsInfo()).includes(MOST_STARS);
  }

  static sendSweepAway(): void {
    Requests.send(API.ProtoCampaign_CampaignSweepFbWestReq, {}, { once: true });
  }

  /** Shows the rewards of the swept stages. */
  static recvSweepAway({ nfloor, nstar, btimes, rewardStr }: Reply<'ProtoCampaign_CampaignSweepFbWestReq'>): void {
    const { data } = InstanceZSXYLogic;
    data.setRun(nfloor, nstar, btimes);
    // This event may open the window that offers a buff. The rewards of the sweep open afterwards, so that they are in
    // front of that window.
    GameEventManager.event(GameEventType.INSTANCE_ZSXY_UPDATE);
    updateRedDots();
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

  // Buffs that the player buys for stars

  /** `type` is the number of the chosen buff, 1 to 3, or 0 for none. */
  static sendBuyFbWestBuff(type: number): void {
    Requests.send(API.ProtoCampaign_CampaignBuyFbWestBuffReq, { type }, { once: true });
  }

  static recvBuyFbWestBuff({ buff, ustar }: Reply<'ProtoCampaign_CampaignBuyFbWestBuffReq'>): void {
    InstanceZSXYLogic.data.setBuffs(buff, ustar);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignBuyFbWestBuffReq);
  }

  /** Text of an attribute that a buff changes, with its value. */
  static textPropsByNum({ key, share, flat, kind }: Prop): string {
    return Object.entries(parseAttributes(`${key}_${share}_${flat}${kind ? `_${kind}` : ''}`))
      .map(([name, entry]) => propName(name, entry.type) + attributeValue(entry))
      .join('');
  }

  // Rewards for the sum of the player's best stars

  /** State of the reward for a number of stars. */
  static stateOfReward(star: number): RewardState {
    const { starRewardStr: claimedRewards, maxStar: sumOfBestStars } = InstanceZSXYLogic.data;
    if (hasId(claimedRewards, star)) return RewardState.CLAIMED;
    return sumOfBestStars >= star ? RewardState.CLAIMABLE : RewardState.OPEN;
  }

  /** Whether the player can claim one of these rewards. */
  static checkGetMallReward(): boolean {
    return TemplateReader.getTemplateArray(TemplateReader.FB_WEST_REWARDS).some(
      ({ star }) => InstanceZSXYLogic.stateOfReward(star) === RewardState.CLAIMABLE,
    );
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
    GameEventManager.event(GameEventType.INSTANCE_ZSXY_STARREWARD_UPDATE);
    updateRedDots();
  }

  // Heroes who guard the chapters that the player has passed

  /** Whether the player has a free hero, and a chapter with too little security that has room for him. */
  static checkCanSetZsTeam(): boolean {
    const { data } = InstanceZSXYLogic;
    const { guards } = data;
    const hasFreeHero = Object.values(HeroData.getHero()).some(({ uid }) => !guards.includes(uid));
    if (!hasFreeHero) return false;
    const neededSecurity = numberSetting(Setting.WEST_SECURITY);
    const passedChapters = chapters().filter(({ id }) => id < data.reached);
    return passedChapters.some(({ id, power }) => {
      const guardsOfChapter = data.teams[id]?.aryValidHeroID.length ?? 0;
      return guardsOfChapter < MOST_GUARDS && securityOf(data.strengthOf(id), power) < neededSecurity;
    });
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
    updateRedDots();
  }

  // Ranking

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

/** Updates the red dots of the campaign, in its own windows and in the list of battle modes. */
function updateRedDots(): void {
  GameEventManager.event(GameEventType.INSTANCE_ZSXY_RED_UPDATE);
  GameEventManager.event(GameEventType.RED_DOT_UPDATE);
}
