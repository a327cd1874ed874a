import { isOpen } from '../core/FunctionManage';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { PlayerLogic } from '../player/PlayerLogic';
import { CLAIMED, CLAIMABLE, WAITING } from './ActivityItemInfo';

// Diligence tracks: rewards for things that the player does often. A track (`type`), such as battles won, has several
// stages (`tab`), and a stage has several targets (`sort`), such as 30 battles. Each target has a free reward, and a
// paid one for players who have bought the stage. The next stage opens when all free rewards of a stage are claimed.

export type Track = RowOf<typeof TemplateReader.DILIGENCETYPE>;
export type Target = RowOf<typeof TemplateReader.DILIGENCE>;

/** Kinds of rewards. Each kind is a bit in the digits of `award`. */
export const FREE = 1;
export const PAID = 2;

/** The player's purchases and claims in one stage. */
interface CultivateInfo {
  /** 1 if the player has bought the paid rewards of the stage. */
  buy: number;
  gt: number;
  /** One digit for each target: 1 free reward claimed, 2 paid reward claimed, 3 both. */
  award: string;
}

/** Purchases and claims by stage. The key "1:2" is stage 2 of track 1. `ActivityCultivateLogic` receives them. */
export const dataMap = new Map<string, CultivateInfo>();

/** Value of `funType` for tracks that count the victories in one game mode, `function`. */
const PER_FUNCTION = 1;

/** Table rows of the targets of a track or, with `tab`, of one stage. */
export function targetsOf(type: number, tab?: number): Target[] {
  return TemplateReader.getTemplateArray(TemplateReader.DILIGENCE).filter(
    (row) => row.type === type && (tab === undefined || row.tab === tab),
  );
}

/** The tracks that the player has unlocked. */
export function openTypes(): Track[] {
  return TemplateReader.getTemplateArray(TemplateReader.DILIGENCETYPE)
    .filter((row) => row.isShow && isOpen(row.function))
    .sort((a, b) => a.id - b.id);
}

/** How often the player has done what the track counts. */
export function getCurVal(type: number): number {
  const track = TemplateReader.getTemplateById(TemplateReader.DILIGENCETYPE, type);
  return track ? PlayerLogic.getAccumulateVal(track.type, track.funType === PER_FUNCTION ? track.function : 0) : 0;
}

/** Whether the player has reached a target. */
export function getProc(type: number, target: number): boolean {
  return getCurVal(type) >= target;
}

function getInfo(type: number, tab: number): CultivateInfo | undefined {
  return dataMap.get(`${type}:${tab}`);
}

/** Whether the player has bought the paid rewards of a stage. */
export function getBought(type: number, tab: number): boolean {
  return !!getInfo(type, tab)?.buy;
}

/** Claimed rewards of a target: the bits `FREE` and `PAID`. */
export function getState({ type, tab, sort }: Pick<Target, 'type' | 'tab' | 'sort'>): number {
  return Number(getInfo(type, tab)?.award[sort - 1] ?? 0);
}

/** State of a target's reward; `kind` is `FREE` or `PAID`. 0 not reached or not bought, 1 can be claimed, 2 claimed. */
export function statusOf(target: Target, kind: number): number {
  const isClaimed = (getState(target) & kind) > 0;
  if (isClaimed) return CLAIMED;
  const isAvailable = kind === FREE || getBought(target.type, target.tab);
  return isAvailable && getProc(target.type, target.data) ? CLAIMABLE : WAITING;
}

/** The highest open stage of a track. */
export function getMaxTab(type: number): number {
  const lastTab = Math.max(1, ...targetsOf(type).map(({ tab }) => tab));
  for (let tab = 1; tab < lastTab; tab++) if (!checkAllGet(type, tab, FREE)) return tab;
  return lastTab;
}

/** Whether all rewards in a stage are claimed: the `FREE` ones, the `PAID` ones, or both (3). */
function checkAllGet(type: number, tab: number, kinds: number): boolean {
  const targets = targetsOf(type, tab);
  return targets.every((target) => (getState(target) & kinds) === kinds);
}

/** Whether a reward in a stage can be claimed. */
export function getTabRed(type: number, tab: number): boolean {
  return targetsOf(type, tab).some((target) => [FREE, PAID].some((kind) => statusOf(target, kind) === CLAIMABLE));
}

/** Whether a reward in the open stages of a track can be claimed. */
export function getTypeRed(type: number): boolean {
  const openStages = Array.from({ length: getMaxTab(type) }, (_, index) => index + 1);
  return openStages.some((tab) => getTabRed(type, tab));
}

/** Whether a reward of any track can be claimed. */
export function getShowRed(): boolean {
  return openTypes().some(({ id }) => getTypeRed(id));
}
