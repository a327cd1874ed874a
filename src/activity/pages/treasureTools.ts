import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { showPrice } from '../../ui/widgets/costLine';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE } from '../ActivityItemInfo';
import { rowsOf, tablesOf } from '../activityRows';

// What the page of the treasure hunt shows around the spots.

type Ground = UiOf<'Welfare/TreasureExploration.com_ground'>;

interface Chapters {
  /** The shown chapter. */
  current: number;
  lastOpen: number;
  count: number;
  /** Chapters in which the player can dig now. */
  chaptersToDig: readonly number[];
  /** Whether the player has not looked at the last open chapter yet. */
  isLastUnseen: boolean;
}

/**
 * Draws the buttons that lead to earlier and later chapters. They have a red dot if the player can dig there, or has
 * not yet seen a new chapter.
 */
export function drawChapterButtons(
  ground: Ground,
  { current, lastOpen, count, chaptersToDig, isLastUnseen }: Chapters,
): void {
  ground.getChild('text_change').text = `${current}/${count}`;
  const back = ground.getChild('btn_left');
  back.visible = current > 1;
  back.showRedPoint(chaptersToDig.some((chapter) => chapter < current));
  const forward = ground.getChild('btn_right');
  forward.visible = current < lastOpen;
  forward.showRedPoint(isLastUnseen || chaptersToDig.some((chapter) => chapter > current));
}

/** Draws what it costs to dig and how much of it the player has, and whether a task has a reward to claim. */
export function drawTools(ground: Ground, activity: ActivityInfo, digCost: string): void {
  const tool = Number(digCost.split(':')[1]);
  ground.getChild('btn_have').url = ResConfig.getUItemIconUrl(tool);
  ground.getChild('text_number').text = TemplateReader.getLanguageById2(Text.PLAIN_TIMES, CharData.getResValue(tool));
  showPrice(ground.getChild('com_cost'), digCost);

  const [, taskTable = ''] = tablesOf(activity);
  const hasTaskReward = rowsOf(taskTable, activity.worldLv).some(
    ({ id }) => activity.mapItem.get(id)?.status === CLAIMABLE,
  );
  ground.getChild('btn_more').showRedPoint(hasTaskReward);
}
