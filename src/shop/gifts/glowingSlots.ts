import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { itemRow } from '../../items/itemRow';
import { ComSlot } from '../../ui/widgets/ComSlot';

const GLOW = 'ui://UIAni/ani_potential';

/** Lists rewards in glowing slots. A tap on a slot shows the details of its reward. */
export function fillGlowingSlots(list: UiList, rewards: string): void {
  const entries = splitList(rewards);
  list.itemRenderer = (index: number, slot: UiComponent) => {
    ComSlot.setComSlot(slot, entries[index]).setOnClick(false);
    const glow = slot.findChild('lod_ani');
    if (glow) glow.url = GLOW;
    slot.offAll(list);
    slot.onClick(list, () => showDetails(entries[index]));
  };
  list.numItems = entries.length;
}

/**
 * Opens details of a reward, "type:id:count". For a troop type, or fragments that the player collects for one, the
 * troop type itself is shown.
 */
function showDetails(reward: string): void {
  const [type, id] = reward.split(':').map(Number);
  const item = type === GameDataConfig.COST_TYPE_ITEM ? itemRow(id) : undefined;
  const isFragment = item?.type === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT;
  const troopOfFragment = isFragment ? Number(item.data) : 0;
  const troop = type === GameDataConfig.COST_TYPE_ARMY ? id : troopOfFragment;
  if (troop) openPanel(PanelManageIdx.CAMP_SHARE, { id: troop, isPreview: true });
  else ComSlot.ShowItemInfo(type, id);
}
