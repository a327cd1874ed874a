/*
 * Builds a single progress line for all tasks of a mode and period. The tasks come from
 * `ChallengeTaskData`, `goalOf` extracts what each one counts, and counter, mode and period
 * together select the text id.
 */
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { goalOf, Period } from './challengeRules';
import { ChallengeTaskData } from './ChallengeTaskData';

const WON_TEXTS: Record<Period, TextId> = { [Period.DAY]: 601597, [Period.WEEK]: 601598, [Period.SEASON]: 601598 };
const DONE_TEXTS: Record<Period, TextId> = { [Period.DAY]: 601714, [Period.WEEK]: 601715, [Period.SEASON]: 601715 };
const POWER_SPENT_TEXTS: Record<Period, TextId> = {
  [Period.DAY]: 601599,
  [Period.WEEK]: 601600,
  [Period.SEASON]: 601715,
};

/**
 * Text with the player's progress in a mode, such as "Wins today: 3"; empty if the mode's tasks count different things.
 */
export function challengeProgress(functionId: FunctionManageIdx | number, period: Period): string {
  const tasks = ChallengeTaskData.inst.getMapInfo(functionId, period);
  const counters = new Set(tasks.map(({ row }) => goalOf(row.param).counter));
  // Without tasks the set is empty, and `win:3` beside a task with another counter gives two
  // entries. Both cases end here, so `tasks[0]` below exists.
  if (counters.size !== 1) return '';
  const [counter] = counters;
  return TemplateReader.getLanguageById2(textsFor(functionId, counter)[period], tasks[0].value);
}

function textsFor(functionId: FunctionManageIdx | number, counter: string): Record<Period, TextId> {
  // The counter is checked before the mode, so `win` tasks of `INSTANCE_XB` get the won texts too.
  if (counter === 'win') return WON_TEXTS;
  return functionId === FunctionManageIdx.INSTANCE_XB ? POWER_SPENT_TEXTS : DONE_TEXTS;
}
