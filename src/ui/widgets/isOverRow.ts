import type { PointerInfo } from '../../engine/Input';
import type { UiList } from '../../engine/ui/UiList';

/** Whether a press meets an entry of a list, and not the room between or beside them. */
export function isOverRow(list: UiList, { stageX, stageY }: PointerInfo): boolean {
  return list.children.some((row) => {
    const { x, y } = row.stageToLocal(stageX, stageY);
    return x >= 0 && y >= 0 && x < row.width && y < row.height;
  });
}
