import type { Callback } from '../../engine/Callback';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ObtainItemDialogData } from './ObtainItemDialogData';

/** Opens the reward window for reward entries (joined by "," if `text` is a string). Does nothing if there are none. */
export function showRewards(
  text: string | readonly string[],
  more: Partial<ObtainItemDialogData> = {},
  shown: Callback | null = null,
): void {
  const item = (typeof text === 'string' ? text.split(',') : [...text]).filter(Boolean);
  if (item.length)
    ManageBasis.PanelManage.showPanel(
      PanelManageIdx.COMMON_OBTAIN_DIALOG,
      Object.assign(new ObtainItemDialogData(), more, { item }),
      shown,
    );
}
