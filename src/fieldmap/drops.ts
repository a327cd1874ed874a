import { ResConfig } from '../core/ResConfig';
import type { ManResClass } from './ManResClass';
import type { Label } from './RMap_ResTeamUILayer';

/** On maps of the king war, shows an icon of the element's first item above the element. */
export function showDrops({ up, under, under2 }: Label, { MapType, dropItem }: ManResClass): void {
  for (const part of [up, under, under2]) part.setPage('c_area1', MapType ? 1 : 0);
  if (!MapType) return;
  const [, id = '', count = ''] = dropItem.split(',')[0].split(':');
  under2.getChild('lod_icon').icon = id && ResConfig.getUItemIconUrl(id);
  up.getChild('text_num').text = count;
}
