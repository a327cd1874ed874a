import type { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { BagData } from '../../items/BagData';
import type { Messages } from '../../generated/proto/messages';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { goalOf, Period } from './challengeRules';

export type TaskRow = RowOf<typeof TemplateReader.MISSION_CHALLENGE>;

export enum TaskState {
  OPEN,
  REACHED,
  CLAIMED,
}

export interface ChallengeTask {
  row: TaskRow;
  state: TaskState;
  value: number;
  goal: number;
}

/** Button that opens the challenge tasks; a bubble above it shows the next reward. */
export type ChallengeButton = UiOf<
  'Common/btn_challenge' | 'Arena/ArenaMain.btn_challenge' | 'Arena/Tower.btn_challenge'
>;

const ANY_PERIOD = -1;
const READY_TEXT = 108132;

const missingFor = ({ goal, value }: ChallengeTask): number => goal - value;

/**
 * Text and rewards for the bubble above a mode's button: all rewards that can be claimed, or else those of the task
 * nearest to its goal, be it for the day or for longer. There is no bubble (null) if nothing can be claimed and the
 * player has completed all tasks of the day.
 */
function bubbleOf(tasks: ChallengeTask[]): { text: string; rewards: string } | null {
  const reachedTasks = tasks.filter(({ state }) => state === TaskState.REACHED);
  if (reachedTasks.length) {
    const rewards = reachedTasks.flatMap(({ row }) => row.rewards.split(','));
    const mergedRewards = BagData.ClearUpItemArray(rewards);
    return { text: TemplateReader.getLanguageById(READY_TEXT), rewards: mergedRewards.join(',') };
  }
  const openTasks = tasks.filter(({ state }) => state === TaskState.OPEN);
  const areDailyTasksDone = !openTasks.some(({ row }) => row.type === Period.DAY);
  if (areDailyTasksDone) return null;
  const nearest = openTasks.reduce((best, task) => (missingFor(task) < missingFor(best) ? task : best));
  const text = nearest.row.desc1.replace('{s1}', () => String(missingFor(nearest)));
  return { text, rewards: nearest.row.rewards };
}

/** Challenge tasks of all game modes, with the player's progress in the current day, week or contest season. */
export class ChallengeTaskData {
  private static _inst: ChallengeTaskData | null = null;

  static get inst(): ChallengeTaskData {
    return (ChallengeTaskData._inst ??= new ChallengeTaskData());
  }

  /** The player's counters by game mode (its id in `FunctionManageIdx`) and then by `Period`. */
  private readonly mapInfo = new Map<number, Messages['ProtoMission.ChallengeFunInfo']['data']>();
  /** Ids of claimed tasks by game mode (the id of the mode in `FunctionManageIdx`). */
  private readonly mapRewardsState = new Map<number, number[]>();

  clearData(): void {
    this.mapInfo.clear();
    this.mapRewardsState.clear();
  }

  update({ funId, data }: Messages['ProtoMission.ChallengeFunInfo']): void {
    this.mapInfo.set(funId, data);
    this.mapRewardsState.set(
      funId,
      Object.values(data).flatMap(({ state }) => state),
    );
  }

  claimed(row: TaskRow): void {
    const funId = row.funid;
    this.mapRewardsState.set(funId, [...(this.mapRewardsState.get(funId) ?? []), row.id]);
  }

  hasData(functionId: FunctionManageIdx | 0): boolean {
    return this.mapInfo.has(functionId);
  }

  /** Tasks of a game mode with the player's progress; none until the server has sent the mode's data. */
  getMapInfo(functionId: FunctionManageIdx, period: Period | typeof ANY_PERIOD = ANY_PERIOD): ChallengeTask[] {
    const progress = this.mapInfo.get(functionId);
    if (!progress) return [];
    const claimedTasks = this.mapRewardsState.get(functionId) ?? [];
    return TemplateReader.getTemplateArray(TemplateReader.MISSION_CHALLENGE)
      .filter(({ funid, type }) => funid === functionId && (period === ANY_PERIOD || type === period))
      .map((row) => {
        // A goal is such as "win:3": the counter `win` must reach 3 within the day, week or season of the task.
        const { counter, goal } = goalOf(row.param);
        const value = progress[row.type]?.value[counter] ?? 0;
        const isClaimed = claimedTasks.includes(row.id);
        const unclaimedState = value >= goal ? TaskState.REACHED : TaskState.OPEN;
        return { row, state: isClaimed ? TaskState.CLAIMED : unclaimedState, value, goal };
      });
  }

  isShowRedP(functionId: FunctionManageIdx, period: Period | typeof ANY_PERIOD = ANY_PERIOD): boolean {
    return this.getMapInfo(functionId, period).some(({ state }) => state === TaskState.REACHED);
  }

  /** Fills the bubble above a mode's button with the rewards that the player can claim, or can get next. */
  showRewards(functionId: FunctionManageIdx, button: ChallengeButton): void {
    const tasks = this.getMapInfo(functionId);
    if (!tasks.length) return;
    const bubble = bubbleOf(tasks);
    const rewards = bubble?.rewards ?? '';
    if (bubble) button.getChild('text_desc').text = bubble.text;
    button.setPage('c_bubble', !!rewards);
    const list = button.getChild('lis_reward');
    fillRewards(list, rewards);
    // A tap on the rewards counts as a tap on the button.
    list.touchable = false;
    if (rewards) list.scrollToView(0);
  }
}
