import { getAryActByDefine } from '../../activity/heldActivities';
import type { ActivityInfo } from '../../activity/ActivityInfo';
import { WAITING } from '../../activity/ActivityItemInfo';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { tablesOf } from '../../activity/activityRows';
import { isWonAt, SEEN } from '../../activity/ladders';
import { isNotice, isStart } from '../../activity/runningActivities';
import { timeLeft } from '../../activity/timeLeft';
import { ActivityDefineType } from '../../core/ActivityDefineType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { setUpFight } from '../instanceFight';
import { isStageOf } from './heroLadderRules';

export type LadderRow = RowOf<'HeroChallenge_1'>;

const EVENT_IS_OVER_TEXT = 1106017;

/**
 * Kind of ladder, an activity whose stages are won in order. `panel` is the window of one ladder; `list` is the window
 * that opens when several ladders run.
 */
export interface LadderKind {
  type: ActivityDefineType;
  panel: PanelManageIdx;
  list: PanelManageIdx;
}

export const HERO_CHALLENGES: LadderKind = {
  type: ActivityDefineType.ACTIVITY_YXLZ,
  panel: PanelManageIdx.ACTIVITY_GOD_WILL_CHALLENGE,
  list: PanelManageIdx.ACTIVITY_GOD_WILL_CHALLENGE_TOTAL,
};
export const SINGLE_BATTLES: LadderKind = {
  type: ActivityDefineType.ACTIVITY_TPCW,
  panel: PanelManageIdx.ACTIVITY_TIMELIMIT_ACT_SINGLE,
  list: PanelManageIdx.ACTIVITY_TIMELIMIT_ACT,
};

export const runningLadders = ({ type }: LadderKind): ActivityInfo[] => getAryActByDefine(type);

/**
 * Marks a ladder as seen when its window closes. If several ladders run, opens their list again, unless the player is
 * leaving for a battle.
 */
export function leaveLadder(kind: LadderKind, { activityId }: ActivityInfo): void {
  const savedList: unknown = ComFunConfig.LoadLocalUserData(SEEN[kind.type]!);
  const seenLadders = Array.isArray(savedList) ? (savedList as { activityId: number }[]) : [];
  if (!seenLadders.some((ladder) => ladder.activityId === activityId))
    ComFunConfig.SaveLocalUserData(SEEN[kind.type]!, [...seenLadders, { activityId }]);
  const { PanelManage, SceneManage } = ManageBasis;
  const isLeavingForBattle = SceneManage.IsChangeScene || PanelManage.IsPanelShow(PanelManageIdx.HERO_TEAM_WND);
  if (runningLadders(kind).length > 1 && !isLeavingForBattle) openPanel(kind.list);
}

/** Stages of a ladder (activity whose stages are won in order), the first one first. */
export function ladderOf(activity: ActivityInfo): LadderRow[] {
  const table = tablesOf(activity)[0] as 'HeroChallenge_1';
  return TemplateReader.getTemplateArray(table).filter((row) => isStageOf(row, activity.temActivityPlan.level1));
}

export const isWon = (activity: ActivityInfo, { id }: LadderRow): boolean =>
  isWonAt(activity, activity.mapItem.get(id)?.status ?? WAITING);

/** Number of the current stage, from 1; the last one when all are won. */
export function currentStage(activity: ActivityInfo, ladder = ladderOf(activity)): number {
  const open = ladder.findIndex((row) => !isWon(activity, row));
  return open < 0 ? ladder.length : open + 1;
}

/** Whether the ladder is running and the player is strong enough for a stage that he has not won yet. */
export const canBeat = (activity: ActivityInfo, row: LadderRow): boolean =>
  isStart(activity.activityId) && !isWon(activity, row) && CharData.TotalPower >= row.powershow;

/** Whether the ladder is running. If not, a message says when the ladder starts, or that it is over. */
function checkRunning(activity: ActivityInfo): boolean {
  const { activityId } = activity;
  if (isStart(activityId)) return true;
  prompt(isNotice(activityId) ? timeLeft(activity) : EVENT_IS_OVER_TEXT);
  return false;
}

/**
 * Opens the team window for a stage. The ladder may end while the player is choosing his team: then the window closes
 * instead of starting the battle.
 */
export function fightStage(activity: ActivityInfo, stage: LadderRow): void {
  if (!checkRunning(activity)) return;
  setUpFight({
    type: stage.formationid,
    instId: stage.id,
    power: stage.powershow,
    ban: stage.ban,
    banTip: stage.bantxt,
    params: String(activity.activityId),
    canStart() {
      if (checkRunning(activity)) return true;
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.HERO_TEAM_WND);
      return false;
    },
  });
}

/** The next stage of the ladder that the player viewed last. */
function nextOnLadder(): { activity: ActivityInfo; row: LadderRow } | null {
  const activity = ActivityLogic.inst.getData(ActivityLogic.GodWillID);
  const row = activity && ladderOf(activity).find((stage) => activity.mapItem.has(stage.id) && !isWon(activity, stage));
  return activity && row ? { activity, row } : null;
}

export const isShowIcon = (): boolean => !!nextOnLadder();

export function getCountinue(): void {
  const next = nextOnLadder();
  if (next) fightStage(next.activity, next.row);
}
