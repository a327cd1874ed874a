import type { PointerInfo } from '../Input';
import { stage } from '../Stage';
import { UiLoader } from './UiLoader';
import type { UiObject } from './UiObject';
import { root } from './UiRoot';

const PICTURE_SIZE = 84;

/** Creates the picture that the finger drags. Its middle lies under the finger. */
function createPicture(): UiLoader {
  const picture = new UiLoader();
  picture.setSize(PICTURE_SIZE, PICTURE_SIZE);
  picture.setPivot(0.5, 0.5, true);
  picture.fill = 'fit';
  picture.align = 'center';
  picture.valign = 'middle';
  // Presses must reach the objects below the picture.
  picture.touchable = false;
  return picture;
}

/**
 * Moves a picture along with the finger. When the finger is lifted, the object under the finger gets the event 'drop'
 * (data, source).
 */
class DragDrop {
  dragging = false;
  /** Whether a 'drop' listener has accepted the last drop by calling `accept`. */
  isAccepted = false;

  private picture: UiLoader | null = null;
  private data: unknown = null;
  private source: UiObject | null = null;

  /** Called while the player presses `source`: shows the picture `url` under the finger. `data` says what is dragged. */
  start(source: UiObject, url: string, data: unknown): void {
    if (this.dragging) return;
    const picture = (this.picture ??= createPicture());
    picture.url = url;
    picture.setScale(source.stageScale, source.stageScale);
    root.addChild(picture);
    this.data = data;
    this.source = source;
    this.dragging = true;
    this.isAccepted = false;
    const [touch] = stage.touches;
    if (touch) picture.setXY(touch.x, touch.y);
    // Lifting the finger must drop the picture, not click the object under the finger.
    stage.input.cancelClicks();
    stage.on('move', this, this.move);
    stage.on('up', this, this.drop);
  }

  /** Called by a 'drop' listener that accepts the dropped `data`. */
  accept(): void {
    this.isAccepted = true;
  }

  /** Removes the picture. `source` gets the event 'dragend' with whether the drop was accepted. */
  cancel(): void {
    if (!this.dragging) return;
    this.dragging = false;
    this.picture?.removeFromParent();
    stage.off('move', this, this.move);
    stage.off('up', this, this.drop);
    const source = this.source;
    this.source = null;
    source?.event('dragend', this.isAccepted);
  }

  private move(info: PointerInfo): void {
    this.picture?.setXY(info.stageX, info.stageY);
  }

  /** Called when the finger is lifted: offers `data` to the nearest object under the finger that listens to 'drop'. */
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
