import { propName } from '../core/attr';
import { readProps, type Prop } from '../core/readProps';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { MilitaryLogic, rankOf } from './MilitaryLogic';
import { propValue } from './props';

export type RankRow = RowOf<'Military'>;

export const rankRow = (id: number): RankRow | undefined => TemplateReader.getTemplateById('Military', id);

export function rowsOfRank(rank: number): RankRow[] {
  return TemplateReader.getTemplateArray('Military').filter((row) => rankOf(row.id) === rank);
}

/** The attributes of a rank's row, including those that experience within the star has added. */
export function rankProps(id: number, exp: number): Prop[] {
  return readProps(rankRow(id)?.prop).map((prop) => ({
    ...prop,
    share: prop.share > 0 ? prop.share + MilitaryLogic.inst.getAddAttr(prop.key, id, exp, 1) : 0,
    flat: prop.flat > 0 ? prop.flat + MilitaryLogic.inst.getAddAttr(prop.key, id, exp, 2) : 0,
  }));
}

export function showStars(stars: UiOf<'Bag/rank_stars'>, id: number): void {
  const list = stars.getChild('lst_star');
  list.itemRenderer = (index: number, item: UiOf<'Bag/rank_stars.lst_star_item'>) =>
    item.setPage('c_type', id % 100 > index);
  list.numItems = rowsOfRank(rankOf(id)).length - 1;
}

export function drawProp(prop: Prop, item: UiOf<'Bag/rank_prop'>): void {
  item.getChild('text_prop').text = propName(prop.key, prop.kind);
  item.getChild('text_value').text = propValue(prop);
}
