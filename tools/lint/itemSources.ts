import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import type { Tables } from './tables';

/** Nobody can have one, so nobody asks for it. */
const NOT_TO_BE_HAD = ['10031'];
/** Where the shop opens by itself. */
const MARKET = '8';
const SHOP = String(PanelManageIdx.SHOP_DLG);

/** Every item says where it can be got, and a shop that is named sells it. */
export function lintItemSources({ Item, DropFrom, Shop }: Tables): string[] {
  const cell = (table: Tables[string], row: unknown[], column: string) => String(row[table.key.indexOf(column)]);
  const sources = new Map<string, unknown[][]>();
  for (const row of DropFrom.data) {
    const from = cell(DropFrom, row, 'from');
    sources.set(from, [...(sources.get(from) ?? []), row]);
  }
  const sold = new Set(Shop.data.map((row) => `${cell(Shop, row, 'type')}:${cell(Shop, row, 'item').split(':')[1]}`));
  return Item.data.flatMap((row) => {
    const [id, name] = [cell(Item, row, 'id'), cell(Item, row, 'name')];
    const known = sources.get(cell(Item, row, 'drop'));
    const place = `content/tables/Item.json, row ${id} (${name}), drop`;
    if (!known) return NOT_TO_BE_HAD.includes(id) ? [] : [`${place}: it names no source of DropFrom.json`];
    return known.flatMap((source) => {
      const type = /\btype:(\d+)/.exec(cell(DropFrom, source, 'pl_param'))?.[1] ?? MARKET;
      const isShop = cell(DropFrom, source, 'pl_id').endsWith(`:${SHOP}`);
      return isShop && !sold.has(`${type}:${id}`) ? [`${place}: shop ${type} does not sell it`] : [];
    });
  });
}
