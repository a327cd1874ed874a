import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { closedScopes } from './auctionRules';

// Each auction sells the items of one group, such as "Spoils of the Border". A group has several kinds of items, such
// as "Chests and Souls". One table has the rows of both: groups have the ids 100, 200 and so on, and the kinds of group
// 100 have the ids 101, 102 and so on.

/** Table row of a group or of a kind. */
export type AuctionRow = RowOf<typeof TemplateReader.AUCTION>;

const FIRST_GROUP = 100;

/** Number of the group to which a group or kind with this id belongs. */
export const groupOf = (id: number | string): number => Math.floor(Number(id) / 100);

export const isKind = ({ id }: AuctionRow): boolean => id % 100 !== 0;

/** The groups that are auctioned at present, in a season or outside, each with its kinds. */
export function auctionGroups(): Map<AuctionRow, AuctionRow[]> {
  const groups = new Map<AuctionRow, AuctionRow[]>();
  const rowOf = (id: number) => TemplateReader.getTemplateById(TemplateReader.AUCTION, id);
  const closed = closedScopes(CrossServerLogic.inst.isCrossService());
  // Groups have the ids 100, 200 and so on. The kinds of group 100 have the ids 101, 102 and so on.
  for (let group = rowOf(FIRST_GROUP); group; group = rowOf(group.id + 100)) {
    if (closed.includes(group.scope)) continue;
    const kinds: AuctionRow[] = [];
    for (let kind = rowOf(group.id + 1); kind; kind = rowOf(kind.id + 1)) kinds.push(kind);
    groups.set(group, kinds);
  }
  return groups;
}
