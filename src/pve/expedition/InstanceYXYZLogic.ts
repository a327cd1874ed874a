import { Text } from '../../core/texts';
import { BattleType } from '../../core/BattleType';
import { DELAY_SEND_MSG } from '../../core/DELAY_SEND_MSG';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { HeroData } from '../../hero/heroes/HeroData';
import { HeroTeam_Hero } from '../../hero/teams/HeroTeam_Hero';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import type { Messages } from '../../generated/proto/messages';
import { Proto, type Reply } from '../../proto/Proto';
import { showRewards } from '../../ui/widgets/showRewards';
import { batchCount, batchLimit, boxesOf, type ValourBox } from './expeditionRules';
import { setUpFight } from '../instanceFight';
import { ModeState } from '../ModeState';

const { API } = Proto;
const STATUS_AHEAD = 2;

export type ValourStage = Messages['ProtoCampaign.HeroExpeditionIn'];
type HeroHealth = Messages['ProtoCampaign.DefenseHero'];

/** Remaining health of a hero and his soldiers together, in per cent. */
export const healthOf = ({ hp, soldierHp, soldierUid }: HeroHealth): number =>
  num(soldierUid) > 0 ? (soldierHp + hp) / 200 : hp / 100;

/** The player's expedition of the day. */
export class InstanceYXYZData {
  /** Index of the highest stage (battle) ever passed; -1 for none. */
  maxPass = -1;
  /** Resets used today. */
  resetCount = 0;
  /** 1 if the player has already swept stages (passed them without a battle) in this run, otherwise 0. */
  isBatch = 0;
  objDenguon: ValourStage[] = [];
  /** Indexes of the stages whose chest has been claimed. */
  rewards = new Set<number>();
  /** Index of the next stage to fight; the number of stages when all are passed. */
  curPro = 0;
  /** The player's heroes who have fought in this run, with their remaining health. */
  private arrHeroMsg: HeroHealth[] = [];

  /** Reads the state of the expedition that the server has sent. */
  init(reply: Reply<'ProtoCampaign_CampaignHeroExpeditionInfoReq'>): void {
    this.maxPass = reply.highPass;
    this.resetCount = reply.costTimes;
    this.isBatch = reply.isSweep;
    this.objDenguon = reply.heroExpeditionIn;
    this.rewards = new Set(splitList(reply.passReward).map(Number));
    this.arrHeroMsg = reply.attack;
    const nextStage = this.objDenguon.findIndex(({ status }) => status === STATUS_AHEAD);
    const areAllPassed = nextStage < 0;
    this.curPro = areAllPassed ? this.objDenguon.length : nextStage;
  }

  /** The next stage to fight; the last one when all are passed. */
  get curInfo(): ValourStage | undefined {
    return this.objDenguon[this.curPro] ?? this.objDenguon.at(-1);
  }

  get isAllPass(): boolean {
    return this.curPro >= this.objDenguon.length;
  }

  get boxRewards(): Map<number, ValourBox> {
    return boxesOf(TemplateReader.getGameConfig(Setting.VALOUR_BOXES));
  }

  /** The player's heroes with their remaining health. */
  initHeroHp(): HeroTeam_Hero[] {
    return Object.values(HeroData.getHero()).map((hero) => {
      const candidate = new HeroTeam_Hero(hero);
      const wounded = this.arrHeroMsg.find(({ heroUid }) => num(heroUid) === hero.uid);
      candidate.nHeroHpPer = wounded ? healthOf(wounded) : 100;
      return candidate;
    });
  }

  get isSurviveHero(): boolean {
    return this.initHeroHp().some(({ nHeroHpPer }) => nHeroHpPer > 0);
  }

  get resetsLeft(): number {
    return Math.max(0, numberSetting(Setting.VALOUR_RESETS) - this.resetCount);
  }

  isShowRedP(): boolean {
    return this.resetsLeft > 0;
  }

  get batchLimit(): number {
    return this.limitBy(TemplateReader.getGameConfig(Setting.VALOUR_SWEEPS));
  }

  /**
   * Number of stages that one sweep can pass. `steps` is "level,stages|…"; a higher number by VIP level comes first.
   */
  private limitBy(steps: string): number {
    const byVip = TemplateReader.getTemplateById(TemplateReader.VIP, CharData.vipLv)?.yzBatch ?? 0;
    return batchLimit(steps, CharData.lv, byVip);
  }

  /**
   * Whether stages can be swept (passed without a battle) in this run. With `runs` above 0: whether they can be swept
   * in a new run after a reset.
   */
  isCanBatch(runs = 0): boolean {
    const { getGameConfig } = TemplateReader;
    const firstStep = `${getGameConfig(Setting.VALOUR_SWEEPS_FROM)},${getGameConfig(Setting.VALOUR_STAGES_SWEPT)}`;
    const limit = this.limitBy(firstStep);
    if (runs) return batchCount(this.maxPass, limit, 0) > 0;
    return !this.isBatch && !this.isAllPass && batchCount(this.maxPass, limit, this.curPro) > 0;
  }
}

/**
 * The expedition of valour: twelve battles (stages) in a row, with chests after some of them. Heroes keep their wounds
 * from battle to battle. A reset begins a new expedition. Once in each, the player can sweep stages that he has passed
 * before: he gets their rewards without a battle.
 *
 * `fight` opens the team window for the next battle. After it, and after a reset or a sweep, the server sends the whole
 * state (`recvYXYZInfo`).
 */
export class InstanceYXYZLogic {
  static data = new InstanceYXYZData();

  private static readonly state = new ModeState({
    functionId: FunctionManageIdx.INSTANCE_YXYZ,
    delay: DELAY_SEND_MSG.Instance_YXYZ,
    daily: true,
    request: () => Requests.send(API.ProtoCampaign_CampaignHeroExpeditionInfoReq),
  });

  static receiveLogin(): void {
    InstanceYXYZLogic.state.receiveLogin();
  }

  static clearData(): void {
    InstanceYXYZLogic.state.clearData();
    InstanceYXYZLogic.data = new InstanceYXYZData();
  }

  static sendInitMsg(): void {
    InstanceYXYZLogic.state.requestPending();
  }

  static sendYXYZInfo(): void {
    InstanceYXYZLogic.state.request();
  }

  static recvYXYZInfo(reply: Reply<'ProtoCampaign_CampaignHeroExpeditionInfoReq'>): void {
    InstanceYXYZLogic.data.init(reply);
    GameEventManager.event(GameEventType.INSTANCE_YXYZ_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  /** Opens the team window for the next stage, with the health that the player's heroes have left. */
  static fight(): void {
    const { data } = InstanceYXYZLogic;
    if (data.isAllPass) return;
    setUpFight({
      type: BattleType.COMBAT_TYPE_FB_YXYZ,
      instId: data.curPro,
      power: num(data.curInfo!.power),
      heroes: data.initHeroHp(),
    });
  }

  static sendReset(): void {
    Requests.send(API.ProtoCampaign_CampaignExpeditionResetReq, {}, { once: true });
  }

  static sendCampaignExpeditionPassRewardReq(passId: number): void {
    Requests.send(API.ProtoCampaign_CampaignExpeditionPassRewardReq, { passId }, { once: passId });
  }

  /** Shows the rewards of the chests that the player has just opened. `reward` lists their stages, counted from 1. */
  static recvCampaignExpeditionPassRewardResp({
    reward: newStages,
  }: Reply<'ProtoCampaign_CampaignExpeditionPassRewardReq'>): void {
    const { boxRewards: chests, rewards: openedChests } = InstanceYXYZLogic.data;
    const rewards = splitList(newStages).flatMap((stage) => {
      const chest = chests.get(Number(stage));
      if (!chest) return [];
      const stageIndex = Number(stage) - 1;
      openedChests.add(stageIndex);
      return [chest.rewards];
    });
    // The war council hides the map of the expedition, and shows the rewards of its sweeps itself.
    const isCouncilOpen = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.FB_INTERIOR);
    if (isCouncilOpen) return;
    showRewards(BagData.ClearUpItemArray(rewards));
    GameEventManager.event(GameEventType.INSTANCE_YXYZ_UPDATE);
  }

  static sendExpeditionSweepAwayReq(): void {
    Requests.send(API.ProtoCampaign_CampaignExpeditionSweepAwayReq, {}, { once: true });
  }

  /** Shows the rewards of each stage that was swept (passed without a battle). */
  static recvExpeditionSweepAway({ reward }: Reply<'ProtoCampaign_CampaignExpeditionSweepAwayReq'>): void {
    InstanceYXYZLogic.sendYXYZInfo();
    openPanel(PanelManageIdx.COMMON_OBTAIN_SWAP, {
      textID: Text.STAGE_OF_SWEEP,
      data: reward.map(({ passId, dropStr }) => ({ idx: passId, rewardStr: dropStr, tisp: '', topRightPrompt: '' })),
    });
  }
}
