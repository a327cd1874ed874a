import { ComFunConfig } from '../core/ComFunConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { ComSlot } from '../ui/widgets/ComSlot';
import { flyRewards } from '../ui/widgets/flyRewards';
import { CLAIMABLE, OPEN, type TaskData } from './TaskData';

export type TaskItem = UiOf<'Task/task_row'>;

const SLOTS = ['com_item_0', 'com_item_1', 'com_item_2', 'com_item_3', 'com_item_4'] as const;
const NAME_TEXT = 108260;

export function drawTexts(item: TaskItem, name: string, progress: string, description: string): void {
  item.getChild('text_name').text = TemplateReader.getLanguageById2(NAME_TEXT, name);
  item.getChild('text_num').text = progress && `(${progress})`;
  item.getChild('text_des').text = description;
}

/** Progress such as "2/5"; empty for a task without a counter. */
export function progressText({ nStatus, nProgress, nTotalProgress }: TaskData): string {
  return nTotalProgress ? ComFunConfig.frameColorCurrAndNeed(nProgress, nTotalProgress, nStatus === OPEN ? 2 : 1) : '';
}

/** Shows the rewards in the five item frames of the row. */
export function drawRewards(item: TaskItem, rewards: string, clickable = true): void {
  const pieces = splitList(rewards);
  SLOTS.forEach((name, i) => {
    const slot = item.getChild(name);
    slot.visible = i < pieces.length;
    if (slot.visible) ComSlot.setComSlot(slot, pieces[i]).setOnClick(clickable);
  });
}

export function flyFromRow(item: TaskItem, rewards: string): void {
  flyRewards(splitList(rewards).slice(0, SLOTS.length), (i) => item.getChild(SLOTS[i]));
}

export function drawButton(item: TaskItem, status: number, open = Text.GO): void {
  const button = item.getChild('btn_ok');
  button.text = TemplateReader.getLanguageById([open, Text.CLAIM, Text.CLAIMED][status]);
  button.setPage('c_state', status);
  button.showRedPoint(status === CLAIMABLE);
}
