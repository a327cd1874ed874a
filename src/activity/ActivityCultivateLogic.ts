import { isOpen } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { PlayerLogic } from '../player/PlayerLogic';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { CLAIMED, CLAIMABLE, WAITING } from './ActivityItemInfo';

type Target = RowOf<typeof TemplateReader.DILIGENCE>;

/**
 * The player's purchases and claims in one stage of a diligence track (a series of rewards for something that the
 * player does often).
 */
export interface CultivateInfo {
  /** 1 if the player has bought the paid rewards of the stage. */
  buy: number;
  gt: number;
  /** One digit for each target: 1 free reward claimed, 2 paid reward claimed, 3 both. */
  award: string;
}

/** Reads the purchases and claims in one stage from a reply. */
const infoFrom = ({
  buy,
  gt,
  award,
}: Reply<'ProtoPlayer_CultivateGetReq'>['cultivateInfos'][string]): CultivateInfo => ({
  buy: buy ? 1 : 0,
  gt: num(gt),
  award,
});

/** Ids of the diligence tracks that are opened from the windows of instances (battles against the computer). */
export enum CULTIVATE_ID {
  CULTIVATE_ID_WJSL = 5,
  CULTIVATE_ID_YXYZ = 6,
  CULTIVATE_ID_BZLL = 7,
}

/** Value of `funType` for tracks that count the victories in one game mode, `function`. */
const PER_FUNCTION = 1;
/** Kinds of rewards. Each kind is a bit in the digits of `award`. */
export const FREE = 1;
export const PAID = 2;

/**
 * Diligence tracks: rewards for things that the player does often. A track (`type`), such as battles won, has several
 * stages (`tab`), and a stage has several targets (`sort`), such as 30 battles. Each target has a free reward, and a
 * paid one for players who have bought the stage. The next stage opens when all free rewards of a stage are claimed.
 *
 * `dataMap` contains the purchases and claims of each stage. Its key "1:2" is stage 2 of track 1.
 *
 * After a login, `sendCultivateGetReq` requests the claims in all stages. Later it claims single rewards.
 * `recvCultivateGetResp` receives both kinds of replies.
 */
export class ActivityCultivateLogic {
  private static hasReq = false;
  /** Purchases and claims, by "type:tab": the numbers of the diligence track and of its stage. */
  static readonly dataMap = new Map<string, CultivateInfo>();
  /** Stages of the diligence tracks ("type:tab") for which the offer of the paid rewards has been shown. */
  static ActiveOnceShow: Record<string, boolean> = {};

  static receiveLogin(): void {}

  /** Whether the server has sent the list of claimed rewards since the login. */
  static get isKnown(): boolean {
    return ActivityCultivateLogic.hasReq;
  }

  static clearData(): void {
    ActivityCultivateLogic.hasReq = false;
    ActivityCultivateLogic.ActiveOnceShow = {};
    ActivityCultivateLogic.dataMap.clear();
  }

  /**
   * Claims a reward of target `tid`: `tp` 1 is the free reward, 2 the paid one. `tid` 0 requests the list of claimed
   * rewards in all stages, once per login.
   */
  static sendCultivateGetReq(tid: number, tp: number): void {
    if (tid || !ActivityCultivateLogic.hasReq)
      Requests.send(Proto.API.ProtoPlayer_CultivateGetReq, { tid, tp }, { once: `${tid}:${tp}` });
    else GameEventManager.event(GameEventType.CULTIVATE_INIT);
  }

  /**
   * Receives purchases and claims. The first reply after a login contains all stages. Later replies contain the stage
   * in which the player has just bought or claimed something, and its new reward is shown.
   */
  static recvCultivateGetResp({ cultivateInfos }: Reply<'ProtoPlayer_CultivateGetReq'>): void {
    const { dataMap, hasReq: hasAllStages } = ActivityCultivateLogic;
    for (const [stage, info] of Object.entries(cultivateInfos)) {
      const { award: claims } = info;
      const claimsBefore = dataMap.get(stage)?.award ?? '';
      dataMap.set(stage, infoFrom(info));
      const hasNewClaim = hasAllStages && claims !== claimsBefore;
      if (hasNewClaim) showClaimed(stage, claimsBefore, claims);
    }
    GameEventManager.event(hasAllStages ? GameEventType.CULTIVATE_UPDATE : GameEventType.CULTIVATE_INIT);
    ActivityCultivateLogic.hasReq = true;
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }

  static targetsOf(type: number, tab?: number): Target[] {
    return TemplateReader.getTemplateArray(TemplateReader.DILIGENCE).filter(
      (row) => row.type === type && (tab === undefined || row.tab === tab),
    );
  }

  static getInfo(type: number, tab: number): CultivateInfo | undefined {
    return ActivityCultivateLogic.dataMap.get(`${type}:${tab}`);
  }

  static getBought(type: number, tab: number): boolean {
    return !!ActivityCultivateLogic.getInfo(type, tab)?.buy;
  }

  /** How often the player has done what the diligence track counts. */
  static getCurVal(type: number): number {
    const track = TemplateReader.getTemplateById(TemplateReader.DILIGENCETYPE, type);
    return track ? PlayerLogic.getAccumulateVal(track.type, track.funType === PER_FUNCTION ? track.function : 0) : 0;
  }

  /** Whether the player has reached a target. */
  static getProc(type: number, target: number): boolean {
    return ActivityCultivateLogic.getCurVal(type) >= target;
  }

  /** Claimed rewards of a target: the bits `FREE` and `PAID`. */
  static getState({ type, tab, sort }: Pick<Target, 'type' | 'tab' | 'sort'>): number {
    return Number(ActivityCultivateLogic.getInfo(type, tab)?.award[sort - 1] ?? 0);
  }

  /**
   * State of a target's reward; `kind` is `FREE` or `PAID`. 0 not reached or not bought, 1 can be claimed, 2 claimed.
   */
  static statusOf(target: Target, kind: number): number {
    const isClaimed = (ActivityCultivateLogic.getState(target) & kind) > 0;
    if (isClaimed) return CLAIMED;
    const isAvailable = kind === FREE || ActivityCultivateLogic.getBought(target.type, target.tab);
    return isAvailable && ActivityCultivateLogic.getProc(target.type, target.data) ? CLAIMABLE : WAITING;
  }

  /**
   * The highest open stage of a diligence track (a series of rewards). A stage opens when all free rewards of the
   * previous stage are claimed.
   */
  static getMaxTab(type: number): number {
    const lastTab = Math.max(1, ...ActivityCultivateLogic.targetsOf(type).map(({ tab }) => tab));
    for (let tab = 1; tab < lastTab; tab++) if (!ActivityCultivateLogic.checkAllGet(type, tab, FREE)) return tab;
    return lastTab;
  }

  /** Whether all rewards in a stage of a diligence track are claimed: the `FREE` ones, the `PAID` ones, or both (3). */
  static checkAllGet(type: number, tab: number, kinds: number): boolean {
    const targets = ActivityCultivateLogic.targetsOf(type, tab);
    return targets.every((target) => (ActivityCultivateLogic.getState(target) & kinds) === kinds);
  }

  /** Whether a reward in a stage can be claimed. */
  static getTabRed(type: number, tab: number): boolean {
    return ActivityCultivateLogic.targetsOf(type, tab).some((target) =>
      [FREE, PAID].some((kind) => ActivityCultivateLogic.statusOf(target, kind) === CLAIMABLE),
    );
  }

  /** Whether a reward in the open stages of a diligence track can be claimed. */
  static getTypeRed(type: number): boolean {
    const openStages = Array.from({ length: ActivityCultivateLogic.getMaxTab(type) }, (_, index) => index + 1);
    return openStages.some((tab) => ActivityCultivateLogic.getTabRed(type, tab));
  }

  /** The diligence tracks that the player has unlocked. */
  static openTypes(): RowOf<typeof TemplateReader.DILIGENCETYPE>[] {
    return TemplateReader.getTemplateArray(TemplateReader.DILIGENCETYPE)
      .filter((row) => row.isShow && isOpen(row.function))
      .sort((a, b) => a.id - b.id);
  }

  static getShowRed(): boolean {
    return ActivityCultivateLogic.openTypes().some(({ id }) => ActivityCultivateLogic.getTypeRed(id));
  }
}

/**
 * Shows the reward that the player has just claimed in a stage ("type:tab"). With the first free reward of a stage, he
 * also sees the paid rewards of the stage and can buy them. `claimsBefore` and `claims` have a digit for each target: 1
 * if the free reward is claimed, 2 if the paid one is, 3 for both.
 */
function showClaimed(stage: string, claimsBefore: string, claims: string): void {
  const [type, tab] = stage.split(':').map(Number);
  const targets = ActivityCultivateLogic.targetsOf(type, tab);
  const claimed = claimedIn(claimsBefore, claims);
  const target = targets.find(({ sort: position }) => position === claimed?.position);
  if (!claimed || !target) return;

  const isFree = claimed.kind === FREE;
  const rewards = (isFree ? target.freeRewards : target.payRewards).split(',');
  const wasOfferShown = ActivityCultivateLogic.ActiveOnceShow[stage];
  const canOfferPaidRewards = !wasOfferShown && !ActivityCultivateLogic.getBought(type, tab);

  if (!isFree || !canOfferPaidRewards) return showRewards(rewards);
  const paidRewards = targets.flatMap(({ payRewards }) => payRewards.split(','));
  openPanel(PanelManageIdx.WELFATE_OBTAIN_DOUBLEITEM, { item: rewards, Showitem: paidRewards, type, tab });
}

/** Finds the claimed reward by comparing the digits of `award` before and after the claim. */
function claimedIn(before: string, after: string): { position: number; kind: number } | null {
  for (let index = 0; index < after.length; index++) {
    const newBits = Number(after[index]) & ~Number(before[index] ?? 0);
    if (newBits) return newBits === FREE || newBits === PAID ? { position: index + 1, kind: newBits } : null;
  }
  return null;
}
