import { stage } from '../../engine/Stage';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { closeOnTapBeside } from '../../ui/widgets/bubble';
import { LegionBossData } from '../LegionBossData';
import { LegionData } from '../LegionData';
import type { LegionBossRankTipsData } from './bossRecords';

const MARGIN = 30;
/** Distances of the window from the centre of the boss's cell, in widths or heights of the cell. */
const CELLS_TO_THE_RIGHT = 0.45;
const CELLS_TO_THE_LEFT = 1.38;
const CELLS_BELOW = 0.41;

/** Lists the legions that are currently fighting this boss. */
export class LegionBossRankTips extends QF_Window<'Legion/com_rankTips'> {
  private record: LegionBossRankTipsData | null = null;

  constructor() {
    super('Legion/com_rankTips', { autoCenter: false });
    const list = this.view.getChild('lst_legion');
    list.setVirtual();
    list.setRenderer(this, this.drawLegion);
    this.removeMask();
    this.view.setPivot(0, 0.5, true);
  }

  override onDisplay(record: LegionBossRankTipsData): boolean {
    this.record = record;
    super.onDisplay(record);
    this.view.setPage('c_have', !this.legions.length);
    this.view.getChild('lst_legion').numItems = this.legions.length;
    return true;
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    closeOnTapBeside(this);
  }

  private drawLegion(index: number, item: UiOf<'Legion/com_rankTips.lst_legion_item'>): void {
    const { fUid, name, ratio } = this.legions[index];
    item.getChild('title').text = `${LegionData.getLegionSimpleInfo(fUid)?.strName ?? name}  ${ratio}%`;
  }

  /** Places the window to the right of the boss, or to the left if there is no room. */
  override resize(): void {
    super.resize();
    const bossCell = this.record?.MonCom;
    if (!bossCell) return;
    const { view } = this;
    const { scaleX, scaleY } = view;
    const centre = bossCell.localToStage(bossCell.width / 2, bossCell.height / 2);
    // The window with the boss has the same scale as this one.
    const [cellWidth, cellHeight] = [bossCell.width * scaleX, bossCell.height * scaleY];
    const xOnRight = centre.x + CELLS_TO_THE_RIGHT * cellWidth;
    const xOnLeft = centre.x - CELLS_TO_THE_LEFT * cellWidth;
    const fitsOnRight = xOnRight + view.width * scaleX + MARGIN <= stage.width;
    view.setXY(fitsOnRight ? xOnRight : xOnLeft, centre.y + CELLS_BELOW * cellHeight);
  }

  override onHide(): void {
    super.onHide();
    this.view.getChild('lst_legion').numItems = 0;
  }

  private get legions() {
    return LegionBossData.BossRankinfoArr?.[this.record?.Idx ?? -1] ?? [];
  }
}
