import type { PointerInfo } from '../../engine/Input';
import type { UiList } from '../../engine/ui/UiList';

/** Whether the player tapped an entry of the list, and not the space between or beside the entries. */
export function isOverRow(list: UiList, { stageX, stageY }: PointerInfo): boolean {
  return list.children.some((row) => {
    const { x, y } = row.stageToLocal(stageX, stageY);
    return x >= 0 && y >= 0 && x < row.width && y < row.height;
  });
}
