import { ResConfig } from '../../core/ResConfig';
import type { ManResClass } from './ManResClass';
import type { Label } from './elementLabels';

/**
 * On maps of the king war, shows icon and amount of the element's first reward above the element. `dropItem` is
 * "type:item:amount,…".
 */
export function showDrops({ up, under, under2 }: Label, { MapType, dropItem }: ManResClass): void {
  const isKingWar = MapType > 0;
  for (const part of [up, under, under2]) part.setPage('c_area1', isKingWar);
  if (!isKingWar) return;
  const [firstReward] = dropItem.split(',');
  const [, id = '', count = ''] = firstReward.split(':');
  under2.getChild('lod_icon').icon = id && ResConfig.getUItemIconUrl(id);
  up.getChild('text_num').text = count;
}
