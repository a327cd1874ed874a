import { stage } from '../../engine/Stage';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { closeOnTapBeside } from '../../ui/widgets/bubble';
import { LegionBossData } from '../LegionBossData';
import { LegionData } from '../LegionData';
import type { LegionBossRankTipsData } from './bossRecords';

const MARGIN = 30;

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

  private get legions() {
    return LegionBossData.BossRankinfoArr?.[this.record?.Idx ?? -1] ?? [];
  }

  override onDisplay(record: LegionBossRankTipsData): boolean {
    this.record = record;
    super.onDisplay(record);
    this.view.setPage('c_have', this.legions.length ? 0 : 1);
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
    const cell = this.record?.MonCom;
    if (!cell) return;
    const { view } = this;
    const { scaleX, scaleY } = view;
    const centre = cell.localToStage(cell.width / 2, cell.height / 2);
    let x = centre.x + cell.width * scaleX * 0.45;
    if (x + view.width * scaleX + MARGIN > stage.width) x = centre.x - cell.width * scaleX * 1.38;
    view.setXY(x, centre.y + cell.height * scaleY * 0.41);
  }

  override onHide(): void {
    super.onHide();
    this.view.getChild('lst_legion').numItems = 0;
  }
}
