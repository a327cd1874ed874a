import type { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { BagData } from '../../items/BagData';
import type { Messages } from '../../generated/proto/messages';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { goalOf, type Period } from './challengeRules';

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

/** Challenge tasks of all game modes, with the player's progress in the current day, week or contest season. */
export class ChallengeTaskData {
  private static _inst: ChallengeTaskData | null = null;

  static get inst(): ChallengeTaskData {
    return (ChallengeTaskData._inst ??= new ChallengeTaskData());
  }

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

  /** Tasks of a game mode; none until the server has sent the mode's data. */
  getMapInfo(functionId: FunctionManageIdx, period: Period | typeof ANY_PERIOD = ANY_PERIOD): ChallengeTask[] {
    const info = this.mapInfo.get(functionId);
    if (!info) return [];
    const addClaimed = this.mapRewardsState.get(functionId) ?? [];
    return TemplateReader.getTemplateArray(TemplateReader.MISSION_CHALLENGE)
      .filter(({ funid, type }) => funid === functionId && (period === ANY_PERIOD || type === period))
      .map((row) => {
        const { counter, goal } = goalOf(row.param);
        const value = info[row.type]?.value[counter] ?? 0;
        const state = addClaimed.includes(row.id)
          ? TaskState.CLAIMED
          : value >= goal
            ? TaskState.REACHED
            : TaskState.OPEN;
        return { row, state, value, goal };
      });
  }

  isShowRedP(functionId: FunctionManageIdx, period: Period | typeof ANY_PERIOD = ANY_PERIOD): boolean {
    return this.getMapInfo(functionId, period).some(({ state }) => state === TaskState.REACHED);
  }

  /** Fills the bubble above a mode's button: rewards that can be claimed, or else the task nearest to its goal. */
  showRewards(functionId: FunctionManageIdx, button: ChallengeButton): void {
    const tasks = this.getMapInfo(functionId);
    if (!tasks.length) return;
    const reached = tasks.filter(({ state }) => state === TaskState.REACHED);
    const open = tasks.filter(({ state }) => state === TaskState.OPEN);
    let rewards = '';
    if (reached.length) {
      button.getChild('text_desc').text = TemplateReader.getLanguageById(READY_TEXT);
      rewards = BagData.ClearUpItemArray(reached.flatMap(({ row }) => row.rewards.split(','))).join(',');
    } else if (open.some(({ row }) => row.type === 0)) {
      const missing = ({ goal, value }: ChallengeTask) => goal - value;
      const next = open.reduce((best, task) => (missing(task) < missing(best) ? task : best));
      button.getChild('text_desc').text = next.row.desc1.replace('{s1}', () => String(missing(next)));
      ({ rewards } = next.row);
    }
    button.setPage('c_bubble', rewards ? 1 : 0);
    const list = button.getChild('lis_reward');
    fillRewards(list, rewards);
    list.touchable = false;
    if (rewards) list.scrollToView(0);
  }
}
