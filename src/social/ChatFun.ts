/*
 * Places a small popup at the coordinates its opener passes in, and closes it on a tap of any of
 * three buttons.
 */
import type { ComPublicData } from '../core/ComPublicData';
import { QF_Window } from '../ui/framework/QF_Window';

/** The menu next to a chat message. Its buttons only close the menu. */
export class ChatFun extends QF_Window<'Chat/ChatFun'> {
  constructor() {
    super('Chat/ChatFun');
    const view = this.view;
    for (const name of ['btn_copy', 'btn_translate', 'btn_report'] as const)
      view.getChild(name).onClick(this, this.closeInterface);
  }

  override onDisplay(record: (ComPublicData & { x?: number; y?: number }) | null = null): boolean {
    super.onDisplay(record);
    const content = this.view;
    // Needs both coordinates, otherwise no position is set here. With a height of 200, a `y` of 60
    // becomes 100.
    if (record?.x !== undefined && record.y !== undefined)
      content.setXY(record.x, Math.max(record.y, content.height / 2));
    return true;
  }
}
