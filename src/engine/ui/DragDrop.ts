import type { PointerInfo } from '../Input';
import { stage } from '../Stage';
import { UiLoader } from './UiLoader';
import type { UiObject } from './UiObject';
import { root } from './UiRoot';

const PICTURE_SIZE = 84;

/**
 * Moves a picture along with the finger. When the finger is lifted, the object under the finger gets the event 'drop'
 * (data, source).
 */
class DragDrop {
  dragging = false;
  /** Whether a 'drop' listener has accepted the last drop by calling `accept`. */
  isAccepted = false;

  private agent: UiLoader | null = null;
  private data: unknown = null;
  private source: UiObject | null = null;

  start(source: UiObject, url: string, data: unknown): void {
    if (this.dragging) return;
    if (!this.agent) {
      this.agent = new UiLoader();
      this.agent.setSize(PICTURE_SIZE, PICTURE_SIZE);
      this.agent.setPivot(0.5, 0.5, true);
      this.agent.fill = 'fit';
      this.agent.align = 'center';
      this.agent.valign = 'middle';
      this.agent.touchable = false;
    }
    this.agent.url = url;
    this.agent.setScale(source.stageScale, source.stageScale);
    root.addChild(this.agent);
    this.data = data;
    this.source = source;
    this.dragging = true;
    this.isAccepted = false;
    const [touch] = stage.touches;
    if (touch) this.agent.setXY(touch.x, touch.y);
    stage.input.cancelClicks();
    stage.on('move', this, this.move);
    stage.on('up', this, this.drop);
  }

  /** Called by a 'drop' listener that accepts the dropped `data`. */
  accept(): void {
    this.isAccepted = true;
  }

  cancel(): void {
    if (!this.dragging) return;
    this.dragging = false;
    this.agent?.removeFromParent();
    stage.off('move', this, this.move);
    stage.off('up', this, this.drop);
    const source = this.source;
    this.source = null;
    source?.event('dragend', this.isAccepted);
  }

  private move(info: PointerInfo): void {
    this.agent?.setXY(info.stageX, info.stageY);
  }

  private drop(info: PointerInfo): void {
    const { source, data } = this;
    for (const node of stage.input.hitPath(info.stageX, info.stageY)) {
      if (!node.input?.hasListener('drop')) continue;
      node.input.event('drop', [data, source]);
      break;
    }
    this.cancel();
  }
}

export const dragDrop = new DragDrop();
