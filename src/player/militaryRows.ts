import { propName } from '../core/attr';
import { readProps, type Prop } from '../core/readProps';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { MilitaryLogic, rankOf, AttributePart, starOf } from './MilitaryLogic';
import { propValue } from './props';

export type RankRow = RowOf<'Military'>;

export const rankRow = (id: number): RankRow | undefined => TemplateReader.getTemplateById('Military', id);

export function rowsOfRank(rank: number): RankRow[] {
  return TemplateReader.getTemplateArray('Military').filter((row) => rankOf(row.id) === rank);
}

/** The attributes of a rank's row, including those that experience within the star has added. */
export function rankProps(id: number, exp: number): Prop[] {
  const added = (key: string, part: AttributePart) => MilitaryLogic.inst.getAddAttr(key, id, exp, part);
  return readProps(rankRow(id)?.prop).map((prop) => ({
    ...prop,
    share: prop.share > 0 ? prop.share + added(prop.key, AttributePart.PERCENTAGE) : 0,
    flat: prop.flat > 0 ? prop.flat + added(prop.key, AttributePart.FIXED) : 0,
  }));
}

/** Shows the stars of a rank. Those that the player has reached are bright. */
export function showStars(stars: UiOf<'Bag/rank_stars'>, id: number): void {
  const list = stars.getChild('lst_star');
  list.itemRenderer = (index: number, item: UiOf<'Bag/rank_stars.lst_star_item'>) =>
    item.setPage('c_type', starOf(id) > index);
  // The first row of a rank has no star.
  list.numItems = rowsOfRank(rankOf(id)).length - 1;
}

export function drawProp(prop: Prop, item: UiOf<'Bag/rank_prop'>): void {
  item.getChild('text_prop').text = propName(prop.key, prop.kind);
  item.getChild('text_value').text = propValue(prop);
}

/** What experience adds to the attributes. With luck, a payment gives as much experience as two, and counts as two. */
export function propsOfExperience(rowId: number, experience: number) {
  const row = rankRow(rowId);
  const payments = MilitaryLogic.inst.steps(row?.upCost, experience);
  return readProps(row?.add_range).map((perPayment) => ({
    ...perPayment,
    share: perPayment.share * payments,
    flat: perPayment.flat * payments,
  }));
}
