import { prompt } from '../../core/prompt';
import { MOST_STARS } from '../../core/stageStars';
import { Text } from '../../core/texts';
import { DELAY_SEND_MSG } from '../../core/DELAY_SEND_MSG';
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { VipData } from '../../shop/vip/VipData';
import { opensPanel } from '../../ui/framework/panelRequests';
import { showRewards } from '../../ui/widgets/showRewards';
import { ChallengeTaskData } from '../challengeTasks/ChallengeTaskData';
import { BATTLE, BOX, openElites } from './endlessRules';
import { setUpFight } from '../instanceFight';
import { ModeState } from '../ModeState';
import { InstanceWJSLData } from './InstanceWJSLData';

const { API } = Proto;
const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_WJSL;
const ELITE_BATTLE_TYPE = BattleType.COMBAT_TYPE_WJ_ELITE;

export type EndlessStage = RowOf<typeof TemplateReader.FB_SHILIAN>;
export type EliteStage = RowOf<typeof TemplateReader.FBSHILIAN_ELITE>;

interface EliteRecord {
  stars: number;
  /** The reward of the first victory can be claimed. */
  isClaimable: boolean;
}

const stageRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.FB_SHILIAN, id);

/**
 * The endless trial: a long row of stages (battles and chests), and its elite battles. `onChallenge` plays the current
 * stage. After a battle, the server sends the player's new progress (`recvGetInfo`). The player can go back to the
 * first stage (reset), and then sweep the stages up to his record: he passes them without a battle.
 */
export class InstanceWJSLLogic {
  private static _inst: InstanceWJSLLogic | null = null;
  static m_data: InstanceWJSLData | null = null;
  static m_GQData: EliteRecord[] | null = null;

  static get inst(): InstanceWJSLLogic {
    return (InstanceWJSLLogic._inst ??= new InstanceWJSLLogic());
  }

  private static readonly trialState = new ModeState({
    functionId: FunctionManageIdx.INSTANCE_WJSL,
    delay: DELAY_SEND_MSG.Instance_WJSL,
    request: () => Requests.send(API.ProtoCampaign_CampaignEndlessInfoReq),
  });
  private static readonly eliteState = new ModeState({
    functionId: FunctionManageIdx.INSTANCE_WJELITE,
    delay: DELAY_SEND_MSG.Instance_WJSL,
    request: () => Requests.send(API.ProtoCampaign_CampaignGetEndlessEliteReq),
  });

  receiveLogin(): void {
    InstanceWJSLLogic.trialState.receiveLogin();
    InstanceWJSLLogic.eliteState.receiveLogin();
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, InstanceWJSLLogic, InstanceWJSLLogic.everyDayReset);
  }

  clearData(): void {
    InstanceWJSLLogic.trialState.clearData();
    InstanceWJSLLogic.eliteState.clearData();
    GameEventManager.offAllCaller(InstanceWJSLLogic);
    InstanceWJSLLogic.m_data = null;
    InstanceWJSLLogic.m_GQData = null;
  }

  private static everyDayReset(): void {
    if (InstanceWJSLLogic.m_data) InstanceWJSLLogic.m_data.resetCount = 0;
    GameEventManager.event(GameEventType.INSTANCE_WJSL_UPDATE);
    GameEventManager.event(GameEventType.INSTANCE_WJSL_ELITE_UPDATE);
  }

  static sendInitMsg(): void {
    InstanceWJSLLogic.trialState.requestPending();
    InstanceWJSLLogic.eliteState.requestPending();
  }

  sendGetInfo(): void {
    InstanceWJSLLogic.trialState.request();
  }

  /** Stores the player's progress. The ranking has its own request, so it is kept. */
  static recvGetInfo(reply: Reply<'ProtoCampaign_CampaignEndlessInfoReq'>): void {
    const { aryRank = [], ownRank = 0 } = InstanceWJSLLogic.m_data ?? {};
    InstanceWJSLLogic.m_data = Object.assign(new InstanceWJSLData(), {
      aryRank,
      ownRank,
      maxPass: reply.highPass,
      curPass: reply.nowPass,
      resetCount: reply.resetTimes,
      // Before the player's first victory, the server sends 0: his present power counts then.
      lastPassPower: num(reply.lastPassPower) || CharData.getTotalPower(),
      mapRewards: new Set(splitList(reply.rewards).map(Number)),
      mapPlayerData: new Map(
        reply.endlessPassInfo.map(({ nowPass: stage, playerUid, icon, name }) => [
          stage,
          { playerUID: num(playerUid), playerHeadID: icon, playerName: name },
        ]),
      ),
    });
    InstanceWJSLLogic.changed();
  }

  private static changed(): void {
    GameEventManager.event(GameEventType.INSTANCE_WJSL_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  // Resets, sweeps (stages passed without a battle) and red dots

  /** Number of resets left today. The VIP level adds to the free ones. */
  static getResetCount(): number {
    const { m_data } = InstanceWJSLLogic;
    if (!m_data) return 0;
    const vipResets = TemplateReader.getTemplateById(TemplateReader.VIP, CharData.vipLv)?.wjReset ?? 0;
    const freeResets =
      TemplateReader.getTemplateById(TemplateReader.FB_LIST, FunctionManageIdx.INSTANCE_WJSL)?.restTimes ?? 0;
    return Math.max(0, vipResets + freeResets - m_data.resetCount);
  }

  /** Whether the mode gets a red dot: the player can sweep, reset, claim a task or play an elite stage. */
  static isShowRedDot(): boolean {
    const { m_data: progress } = InstanceWJSLLogic;
    if (!progress) return false;
    const canReset = progress.maxPass > 0 && InstanceWJSLLogic.getResetCount() > 0;
    return (
      progress.canSweep ||
      canReset ||
      ChallengeTaskData.inst.isShowRedP(FunctionManageIdx.INSTANCE_WJSL) ||
      InstanceWJSLLogic.getEliteRedPoint()
    );
  }

  /** Number of the last unlocked elite battle. */
  static getMaxPassLevel(): number {
    return openElites(
      TemplateReader.getTemplateArray(TemplateReader.FBSHILIAN_ELITE),
      InstanceWJSLLogic.m_GQData?.length ?? 0,
      CharData.lv,
      InstanceWJSLLogic.m_data?.maxPass ?? 0,
    );
  }

  /** Whether an elite battle can be fought, or the reward of a first victory can be claimed. */
  static getEliteRedPoint(): boolean {
    const { m_GQData: victories } = InstanceWJSLLogic;
    if (!victories) return false;
    const canFight = VipData.getSurplusValue(ELITE_BATTLE_TYPE) > 0 && InstanceWJSLLogic.getMaxPassLevel() > 0;
    return canFight || victories.some(({ isClaimable }) => isClaimable);
  }

  /** Whether the player has won an elite stage with all stars, so that it can be swept (won again without a battle). */
  static isMopupFun(): boolean {
    return !!InstanceWJSLLogic.m_GQData?.some(({ stars }) => stars === MOST_STARS);
  }

  static getCanSWeep(byAllowance = false): boolean {
    return VipData.getSurplusValue(ELITE_BATTLE_TYPE, byAllowance) > 0 && InstanceWJSLLogic.isMopupFun();
  }

  // Stages (battles and chests) of the endless trial

  /**
   * Starts the battle of the current stage, or opens its chest. `isNextBattle`: the player continues from the victory
   * screen, where he chooses whether he `skips` the battle (sees only its result).
   */
  static onChallenge(isNextBattle = false, skips = false): void {
    const { m_data: progress } = InstanceWJSLLogic;
    const stage = stageRow(progress?.curPass ?? 0);
    if (!progress || !stage) return;
    const { id, power_show: power } = stage;
    const lacksLevel = CharData.lv < stage.fblv;
    if (lacksLevel) {
      // Lists where to get more experience.
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_EXP });
    } else if (stage.type === BOX) {
      InstanceWJSLLogic.sendGetBoxReward(id);
    } else if (isNextBattle && skips) {
      // Only the result is shown. The player's team is the one of his last battle here.
      const isSkipped = true;
      ManageBasis.classes.CampaginLogic.reqBattleInfo(BATTLE_TYPE, id, '', isSkipped);
    } else if (!isNextBattle && canPassWithoutBattle(progress, stage)) {
      InstanceWJSLLogic.sendSkipCombat();
    } else {
      // Opens the window for the player's team, which starts the battle.
      setUpFight({ type: BATTLE_TYPE, instId: id, power });
    }
  }

  /**
   * Whether the victory screen of the stage `fought` offers the next battle: not after the player's first victory, and
   * not for the last stage.
   */
  static hasNext(fought: number): boolean {
    const next = stageRow(fought + 1);
    const record = InstanceWJSLLogic.m_data?.maxPass ?? 0;
    if (!next || !stageRow(fought + 2) || record === 1) return false;
    const isBelowRecord = fought + 1 <= record;
    return isBelowRecord || CharData.lv >= next.fblv;
  }

  static recvArenaBattle(): void {
    InstanceWJSLLogic.inst.sendGetInfo();
  }

  static sendSkipCombat(): void {
    Requests.send(API.ProtoCampaign_CampaignEndlessSkipPassReq, {}, { once: true });
  }

  static recvSkipCombat({ dropStr }: Reply<'ProtoCampaign_CampaignEndlessSkipPassReq'>): void {
    showRewards(dropStr, { cState: 1 });
  }

  static sendGetBoxReward(passId: number): void {
    Requests.send(API.ProtoCampaign_CampaignEndlessGetRewardReq, { passId }, { once: passId });
  }

  /** Shows the reward of an opened chest. Red dots are updated when the player has closed the reward window. */
  static recvGetBoxReward({ rewards: openedBoxes, dropStr }: Reply<'ProtoCampaign_CampaignEndlessGetRewardReq'>): void {
    for (const id of splitList(openedBoxes)) InstanceWJSLLogic.m_data?.mapRewards.add(Number(id));
    showRewards(dropStr, { cHandler: Callback.of(null, InstanceWJSLLogic.changed) });
    GameEventManager.event(GameEventType.INSTANCE_WJSL_BOX_UPDATE);
  }

  static sendSweepAway(): void {
    Requests.send(API.ProtoCampaign_CampaignEndlessSweepAwayReq, {}, { once: true });
  }

  /** Shows the rewards of each swept battle. A sweep passes all stages from the current one to the player's record. */
  static recvSweepAway({ dropStr: rewards }: Reply<'ProtoCampaign_CampaignEndlessSweepAwayReq'>): void {
    const { m_data: progress } = InstanceWJSLLogic;
    if (!progress) return;
    const sweptBattles = TemplateReader.getTemplateArray(TemplateReader.FB_SHILIAN).filter(
      ({ id, type }) => type === BATTLE && id >= progress.curPass && id <= progress.maxPass,
    );
    openPanel(PanelManageIdx.COMMON_OBTAIN_SWAP, {
      textID: Text.STAGE_OF_SWEEP,
      data: sweptBattles.map(({ id }, i) => ({
        // The window adds 1.
        idx: id - 1,
        rewardStr: rewards[i] ?? '',
        tisp: '',
        topRightPrompt: '',
      })),
    });
    progress.curPass = progress.maxPass + 1;
    InstanceWJSLLogic.changed();
  }

  static sendReset(): void {
    Requests.send(API.ProtoCampaign_CampaignEndlessResetReq, {}, { once: true });
  }

  static recvReset({ reset }: Reply<'ProtoCampaign_CampaignEndlessResetReq'>): void {
    const { m_data } = InstanceWJSLLogic;
    if (!m_data) return;
    m_data.resetCount = reset;
    m_data.curPass = 1;
    InstanceWJSLLogic.changed();
  }

  /** Requests the ranking. If `opens` is true, the window with the full ranking opens when the reply arrives. */
  static sendGetRank(count: number, opens = false): void {
    const options = opens ? { once: 'opens', context: opensPanel() } : {};
    Requests.send(API.ProtoCampaign_CampaignEndlessRankReq, { count }, options);
  }

  /** Stores the ranking by the highest stage passed. */
  static recvGetRank({ ownRank, allRank }: Reply<'ProtoCampaign_CampaignEndlessRankReq'>): void {
    const { m_data } = InstanceWJSLLogic;
    if (!m_data) return;
    m_data.ownRank = ownRank;
    m_data.aryRank = allRank.map(({ playerUid, ranking, name, highPass, headFrame, armyName }) => ({
      playerUID: num(playerUid),
      rank: ranking,
      name,
      maxPass: highPass,
      strHead: headFrame,
      strLegionFlagName: armyName,
    }));
    InstanceWJSLLogic.changed();
  }

  // Elite battles of the endless trial

  static recvCampainGElessElite({ eliteInfo }: Reply<'ProtoCampaign_CampaignGetEndlessEliteReq'>): void {
    InstanceWJSLLogic.m_GQData = eliteInfo.map(readElite);
    InstanceWJSLLogic.eliteChanged();
  }

  private static eliteChanged(): void {
    GameEventManager.event(GameEventType.INSTANCE_WJSL_ELITE_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  static fightElite({ id, power }: EliteStage): void {
    setUpFight({ type: ELITE_BATTLE_TYPE, instId: id, power });
  }

  static sendCampaignBuyElite(times: number): void {
    Requests.send(API.ProtoCampaign_CampaignBuyEliteTimesReq, { times }, { once: true });
  }

  static recvCampaignBuyElite(reply: Reply<'ProtoCampaign_CampaignBuyEliteTimesReq'>): void {
    if (reply.isBuy) prompt(Text.NOW_BOUGHT);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignTogetherBuyPurchaseReq, reply);
    GameEventManager.event(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE);
    InstanceWJSLLogic.eliteChanged();
  }

  static sendCampainReward(id: number): void {
    Requests.send(API.ProtoCampaign_CampaignGetEliteRewardReq, { id }, { once: id });
  }

  static recvCampainReward({ id, eliteInfo, rewardStr }: Reply<'ProtoCampaign_CampaignGetEliteRewardReq'>): void {
    if (InstanceWJSLLogic.m_GQData) InstanceWJSLLogic.m_GQData[id - 1] = readElite(eliteInfo);
    showRewards(rewardStr);
    InstanceWJSLLogic.eliteChanged();
  }

  static sendSweepReward(id: number): void {
    Requests.send(API.ProtoCampaign_CampaignEliteSweepReq, { id }, { once: true });
  }

  static recvSweepReward({ rewardStr }: Reply<'ProtoCampaign_CampaignEliteSweepReq'>): void {
    showRewards(rewardStr);
  }
}

/**
 * Whether the current stage can be passed without a battle, because the player has already won against this power. The
 * tutorial and the player's first stage need a real battle.
 */
function canPassWithoutBattle(
  { maxPass, lastPassPower }: InstanceWJSLData,
  { power_show: power }: EndlessStage,
): boolean {
  return !SysGameConfig.GUIDE_ONGOING && maxPass > 0 && TemplateReader.isSkipCombat(BATTLE_TYPE, lastPassPower, power);
}

/** Reads "stars:claimed". */
function readElite(text: string): EliteRecord {
  const [stars, claimed] = text.split(':').map(Number);
  return { stars, isClaimable: claimed === 0 };
}
