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

  override resize(): void {
    super.resize();
    const isTreasureMap = !ResouMapData.TiledResInt?.MapType;
    const [x, y] = isTreasureMap ? [0.5, 0.15] : [0.8, 0.85];
    this.view?.setXY(stage.width * x, stage.height * y);
  }

  override onDisplay(record: RMapPosJumpData | null = null): boolean {
    super.onDisplay(record);
    if (!record || record.isBack()) return false;
    for (const [name, value] of [
      ['text_InputX', record.pos.x],
      ['text_InputY', record.pos.y],
    ] as const) {
      this.view.getChild(name).prompt = String(value);
      this.view.getChild(name).text = '';
    }
    return true;
  }

  private go(): void {
    const [x, y] = (['text_InputX', 'text_InputY'] as const).map((name) => Number(this.view.getChild(name).text));
    if (x > 0 && y > 0 && x <= ResouMapData.MapSizewidth && y <= ResouMapData.MapSizeheight) {
      this.closeInterface();
      goToCell({ x, y });
    } else prompt(NO_SUCH_PLACE_TEXT);
  }
}
