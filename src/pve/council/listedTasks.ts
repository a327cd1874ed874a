import { TemplateReader } from '../../core/TemplateReader';
import type { Period } from '../challengeTasks/challengeRules';
import { TaskState, type ChallengeTask, ChallengeTaskData } from '../challengeTasks/ChallengeTaskData';
import { sweepsFor } from './taskSweeps';

const DONE_OF_TEXT = 919001;
const STATE_ORDER = [TaskState.REACHED, TaskState.OPEN, TaskState.CLAIMED];

/** The challenge tasks of a mode for a period. Tasks with an unclaimed reward come first, claimed ones last. */
export const tasksOf = (functionId: number, period: Period): ChallengeTask[] => {
  const tasks = ChallengeTaskData.inst.getMapInfo(functionId, period);
  return STATE_ORDER.flatMap((state) => tasks.filter((task) => task.state === state));
};

/**
 * The next challenge task of each mode. Tasks with an unclaimed reward come first, then those that sweeps (victories
 * without a battle) can complete.
 */
export function nextTasks(functions: readonly number[], period: Period): ChallengeTask[] {
  const tasks = functions.flatMap((id) => {
    const tasksOfMode = tasksOf(id, period);
    const nextTask = tasksOfMode.find(({ state }) => state !== TaskState.CLAIMED) ?? tasksOfMode.at(-1);
    return nextTask ? [nextTask] : [];
  });
  return tasks.sort((a, b) => orderOf(a) - orderOf(b) || a.row.funid - b.row.funid);
}

/** Order of a task in the list: by its state, then by whether sweeps can complete it today, later or never. */
function orderOf(task: ChallengeTask): number {
  const taskSweeps = sweepsFor(task);
  const orderOfSweeps = !taskSweeps ? 2 : Number(taskSweeps.exceedsToday);
  return 3 * STATE_ORDER.indexOf(task.state) + orderOfSweeps;
}

/** A text such as "Done: 2/7": in how many of the modes the player has completed all tasks. */
export function completedModesText(functions: readonly number[], period: Period): string {
  const taskLists = functions.map((id) => ChallengeTaskData.inst.getMapInfo(id, period)).filter(({ length }) => length);
  const completed = taskLists.filter((tasks) => tasks.every(({ state }) => state !== TaskState.OPEN));
  return TemplateReader.getLanguageById2(DONE_OF_TEXT, completed.length, taskLists.length);
}
