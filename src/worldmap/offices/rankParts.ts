/*
 * Fills interface parts with the data of a rank's table row: its icon and name in a label, and its
 * bonus text as list rows.
 */
import { ResConfig } from '../../core/ResConfig';
import type { RowOf, TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';

type Rank = RowOf<typeof TemplateReader.CITYOFFICERLEVEL>;

export function showRank(label: UiOf<'Reputation/rank'>, { image, name }: Rank): void {
  label.getChild('icon').url = ResConfig.getIconPrestige(image);
  label.getChild('title').text = name;
}

/** Lists the bonuses of a rank, one per line. */
export function fillBonuses(list: UiList, { desc2 }: Rank): void {
  // An empty text still splits into one empty line, so the list then gets one blank row.
  const lines = desc2.split('\n');
  list.itemRenderer = (index: number, item: UiOf<'Reputation/bonus'>) => (item.getChild('title').text = lines[index]);
  list.numItems = lines.length;
}
