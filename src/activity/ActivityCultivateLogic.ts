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

type Target = RowOf<typeof TemplateReader.DILIGENCE>;

/**
 * The player's purchases and claims in one stage of a diligence track (a series of rewards for something that the
 * player does often).
 */
export interface CultivateInfo {
  buy: number;
  gt: number;
  /** One digit for each target: 1 free reward claimed, 2 paid reward claimed, 3 both. */
  award: string;
}

/** Ids of the diligence tracks that are opened from the windows of instances (battles against the computer). */
export enum CULTIVATE_ID {
  CULTIVATE_ID_WJSL = 5,
  CULTIVATE_ID_YXYZ = 6,
  CULTIVATE_ID_BZLL = 7,
}

const PER_FUNCTION = 1;
export const FREE = 1;
export const PAID = 2;

/**
 * Diligence tracks count how often the player does something. Each target has a free reward, and a paid reward for
 * players who have bought the stage.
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

  static getCurVal(type: number): number {
    const row = TemplateReader.getTemplateById(TemplateReader.DILIGENCETYPE, type);
    return row ? PlayerLogic.getAccumulateVal(row.type, row.funType === PER_FUNCTION ? row.function : 0) : 0;
  }

  static getProc(type: number, target: number): boolean {
    return ActivityCultivateLogic.getCurVal(type) >= target;
  }

  static getState({ type, tab, sort }: Pick<Target, 'type' | 'tab' | 'sort'>): number {
    return Number(ActivityCultivateLogic.getInfo(type, tab)?.award[sort - 1] ?? 0);
  }

  /**
   * State of a target's reward; `line` is `FREE` or `PAID`. 0 not reached or not bought, 1 can be claimed, 2 claimed.
   */
  static statusOf(target: Target, line: number): number {
    if (ActivityCultivateLogic.getState(target) & line) return 2;
    const isOpen = line === FREE || ActivityCultivateLogic.getBought(target.type, target.tab);
    return isOpen && ActivityCultivateLogic.getProc(target.type, target.data) ? 1 : 0;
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
  static checkAllGet(type: number, tab: number, line: number): boolean {
    const targets = ActivityCultivateLogic.targetsOf(type, tab);
    return targets.every((target) => (ActivityCultivateLogic.getState(target) & line) === line);
  }

  static getTabRed(type: number, tab: number): boolean {
    return ActivityCultivateLogic.targetsOf(type, tab).some((target) =>
      [FREE, PAID].some((line) => ActivityCultivateLogic.statusOf(target, line) === 1),
    );
  }

  static getTypeRed(type: number): boolean {
    const tabs = Array.from({ length: ActivityCultivateLogic.getMaxTab(type) }, (_, at) => at + 1);
    return tabs.some((tab) => ActivityCultivateLogic.getTabRed(type, tab));
  }

  static openTypes(): RowOf<typeof TemplateReader.DILIGENCETYPE>[] {
    return TemplateReader.getTemplateArray(TemplateReader.DILIGENCETYPE)
      .filter((row) => row.isShow && isOpen(row.function))
      .sort((a, b) => a.id - b.id);
  }

  static getShowRed(): boolean {
    return ActivityCultivateLogic.openTypes().some(({ id }) => ActivityCultivateLogic.getTypeRed(id));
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

  static recvCultivateGetResp({ cultivateInfos }: Reply<'ProtoPlayer_CultivateGetReq'>): void {
    const { dataMap, hasReq } = ActivityCultivateLogic;
    for (const [key, { buy, gt, award }] of Object.entries(cultivateInfos)) {
      const before = dataMap.get(key)?.award ?? '';
      dataMap.set(key, { buy: buy ? 1 : 0, gt: num(gt), award });
      if (hasReq && award !== before) showClaimed(key, before, award);
    }
    GameEventManager.event(hasReq ? GameEventType.CULTIVATE_UPDATE : GameEventType.CULTIVATE_INIT);
    ActivityCultivateLogic.hasReq = true;
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }
}

/** Finds the claimed reward by comparing the digits of `award` before and after the claim. */
function claimedIn(before: string, after: string): { sort: number; line: number } | null {
  for (let at = 0; at < after.length; at++) {
    const line = Number(after[at]) & ~Number(before[at] ?? 0);
    if (line) return line === FREE || line === PAID ? { sort: at + 1, line } : null;
  }
  return null;
}

function showClaimed(key: string, before: string, after: string): void {
  const [type, tab] = key.split(':').map(Number);
  const claimed = claimedIn(before, after);
  const targets = ActivityCultivateLogic.targetsOf(type, tab);
  const target = targets.find(({ sort }) => sort === claimed?.sort);
  if (!claimed || !target) return;
  const item = (claimed.line === PAID ? target.payRewards : target.freeRewards).split(',');
  // The offer of the paid rewards is shown together with the first free reward of a stage, unless the player has bought
  // the stage.
  const isOffered =
    claimed.line === FREE &&
    !ActivityCultivateLogic.getBought(type, tab) &&
    !ActivityCultivateLogic.ActiveOnceShow[key];
  if (!isOffered) return showRewards(item);
  const Showitem = targets.flatMap(({ payRewards }) => payRewards.split(','));
  openPanel(PanelManageIdx.WELFATE_OBTAIN_DOUBLEITEM, { item, Showitem, type, tab });
}
