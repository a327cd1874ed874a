import { prompt } from '../../core/prompt';
import { stage } from '../../engine/Stage';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ResouMapData } from '../ResouMapData';
import { goToCell } from './places';
import type { RMapPosJumpData } from './RMapPosJumpData';

const NO_SUCH_PLACE_TEXT = 800112;

/** Window that jumps to a cell whose coordinates the player enters. */
export class RMapPosJump extends QF_Window<'Resource/RMapPosJumpPanel'> {
  constructor() {
    super('Resource/RMapPosJumpPanel', { maskAlpha: 0 });
    this.view.getChild('Btn_qianwang').onClick(this, this.go);
  }

  /** The window is at the top of the screen on the treasure map, and at the lower right in the king war. */
  override resize(): void {
    super.resize();
    const isTreasureMap = !ResouMapData.TiledResInt?.MapType;
    const [x, y] = isTreasureMap ? [0.5, 0.15] : [0.8, 0.85];
    this.view?.setXY(stage.width * x, stage.height * y);
  }

  /** Shows the coordinates of the cell in the middle of the screen until the player types others. */
  override onDisplay(record: RMapPosJumpData | null = null): boolean {
    super.onDisplay(record);
    if (!record || record.isBack()) return false;
    const { view } = this;
    view.getChild('text_InputX').prompt = String(record.pos.x);
    view.getChild('text_InputX').text = '';
    view.getChild('text_InputY').prompt = String(record.pos.y);
    view.getChild('text_InputY').text = '';
    return true;
  }

  /** Moves the map to the cell whose coordinates the player has typed. */
  private go(): void {
    const x = Number(this.view.getChild('text_InputX').text);
    const y = Number(this.view.getChild('text_InputY').text);
    const isOnMap = x > 0 && y > 0 && x <= ResouMapData.MapSizewidth && y <= ResouMapData.MapSizeheight;
    if (!isOnMap) {
      prompt(NO_SUCH_PLACE_TEXT);
      return;
    }
    this.closeInterface();
    goToCell({ x, y });
  }
}
