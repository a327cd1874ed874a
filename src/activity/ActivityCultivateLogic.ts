import { targetsOf, getBought, dataMap, FREE, PAID } from './diligenceTracks';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';

/** Ids of the diligence tracks that are opened from the windows of instances (battles against the computer). */
export enum CULTIVATE_ID {
  CULTIVATE_ID_WJSL = 5,
  CULTIVATE_ID_YXYZ = 6,
  CULTIVATE_ID_BZLL = 7,
}

/**
 * Requests and claims rewards of the diligence tracks, which `diligenceTracks` explains. After a login,
 * `sendCultivateGetReq` requests the claims in all stages. Later it claims single rewards. `recvCultivateGetResp`
 * receives both kinds of replies.
 */
export class ActivityCultivateLogic {
  /** Whether the server has sent the claims in all stages since the login. */
  private static hasReq = false;
  /** Stages of the diligence tracks ("type:tab") for which the offer of the paid rewards has been shown. */
  static ActiveOnceShow: Record<string, boolean> = {};

  static get isKnown(): boolean {
    return ActivityCultivateLogic.hasReq;
  }

  static clearData(): void {
    ActivityCultivateLogic.hasReq = false;
    ActivityCultivateLogic.ActiveOnceShow = {};
    dataMap.clear();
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
    const { hasReq: hasAllStages } = ActivityCultivateLogic;
    for (const [stage, info] of Object.entries(cultivateInfos)) {
      const { award: claims } = info;
      const claimsBefore = dataMap.get(stage)?.award ?? '';
      dataMap.set(stage, { buy: info.buy ? 1 : 0, gt: num(info.gt), award: claims });
      const hasNewClaim = hasAllStages && claims !== claimsBefore;
      if (hasNewClaim) showClaimed(stage, claimsBefore, claims);
    }
    GameEventManager.event(hasAllStages ? GameEventType.CULTIVATE_UPDATE : GameEventType.CULTIVATE_INIT);
    ActivityCultivateLogic.hasReq = true;
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }
}

/**
 * Shows the reward that the player has just claimed in a stage ("type:tab"). With the first free reward of a stage, he
 * also sees the paid rewards of the stage and can buy them. `claimsBefore` and `claims` have a digit for each target: 1
 * if the free reward is claimed, 2 if the paid one is, 3 for both.
 */
function showClaimed(stage: string, claimsBefore: string, claims: string): void {
  const [type, tab] = stage.split(':').map(Number);
  const targets = targetsOf(type, tab);
  const claimed = claimedIn(claimsBefore, claims);
  const target = targets.find(({ sort: position }) => position === claimed?.position);
  if (!claimed || !target) return;

  const isFree = claimed.kind === FREE;
  const rewards = (isFree ? target.freeRewards : target.payRewards).split(',');
  const wasOfferShown = ActivityCultivateLogic.ActiveOnceShow[stage];
  const canOfferPaidRewards = !wasOfferShown && !getBought(type, tab);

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
