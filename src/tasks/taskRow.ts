import { ComFunConfig } from '../core/ComFunConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { ComSlot } from '../ui/widgets/ComSlot';
import { flyRewards } from '../ui/widgets/flyRewards';
import { CLAIMABLE, OPEN, type TaskData, TAKEN } from './TaskData';

export type TaskItem = UiOf<'Task/task_row'>;

const SLOTS = ['com_item_0', 'com_item_1', 'com_item_2', 'com_item_3', 'com_item_4'] as const;
const NAME_TEXT = 108260;

/** Writes the name of a task, its progress in brackets, and what the player must do. */
export function drawTexts(item: TaskItem, name: string, progress: string, description: string): void {
  item.getChild('text_name').text = TemplateReader.getLanguageById2(NAME_TEXT, name);
  item.getChild('text_num').text = progress && `(${progress})`;
  item.getChild('text_des').text = description;
}

/** Progress such as "2/5"; empty for a task without a counter. */
export function progressText({ nProgress, nTotalProgress }: TaskData): string {
  return nTotalProgress ? ComFunConfig.frameColorCurrAndNeed(nProgress, nTotalProgress) : '';
}

/** Shows the rewards in the five item frames of the row. With `opensDetails`, a tap on a reward describes it. */
export function drawRewards(item: TaskItem, rewards: string, { opensDetails = true } = {}): void {
  const entries = splitList(rewards);
  SLOTS.forEach((name, i) => {
    const slot = item.getChild(name);
    slot.visible = i < entries.length;
    if (slot.visible) ComSlot.setComSlot(slot, entries[i]).setOnClick(opensDetails);
  });
}

/** Lets the rewards of a claimed task fly from its row to the main interface. */
export function flyFromRow(item: TaskItem, rewards: string): void {
  flyRewards(splitList(rewards).slice(0, SLOTS.length), (i) => item.getChild(SLOTS[i]));
}

/** Draws the button that claims a completed task. While the task is open, the button leads to it, with `openText`. */
export function drawButton(item: TaskItem, status: number, openText = Text.GO): void {
  const button = item.getChild('btn_ok');
  const textByStatus: Record<number, TextId> = { [OPEN]: openText, [CLAIMABLE]: Text.CLAIM, [TAKEN]: Text.CLAIMED };
  button.text = TemplateReader.getLanguageById(textByStatus[status]);
  button.setPage('c_state', status);
  button.showRedPoint(status === CLAIMABLE);
}
