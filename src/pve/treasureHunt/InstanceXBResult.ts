import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { TemplateReader } from '../../core/TemplateReader';
import { Tween } from '../../engine/Tween';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ENDED_SHORT } from './huntRules';
import { InstanceXBLogic } from './InstanceXBLogic';
import type { XBResultInfosData } from './XBResultInfosData';

const FILL_MS = 300;
const NOTHING = 0;
const EXPLORED = 1;
const SOMETHING = 2;

/** Result of a run through the ruins. */
export class InstanceXBResult extends QF_Window<'FuBen/com_result'> {
  private stage = ENDED_SHORT;
  private counts: number[] = [];

  constructor() {
    super('FuBen/com_result', { autoCenter: false, mode: 'full' });
    this.view.getChild('com_btn').onClick(this, this.closeInterfaceAndRestore);
  }

  override onDisplay(record: XBResultInfosData): boolean {
    super.onDisplay(record);
    this.stage = record.tab;
    this.counts = record.curinfos;
    this.view.getChild('ani_flash').setPlaySettings(0, -1, 1, -1);
    this.update();
    if (this.stage !== ENDED_SHORT) InstanceXBLogic.inst.sendGetInfo();
    return true;
  }

  override onHide(): void {
    super.onHide();
    InstanceXBLogic.inst.m_resultAwards = [];
    GameEventManager.event(GameEventType.INSTANCE_XB_FINISH);
  }

  private update(): void {
    const { view, stage, counts } = this;
    const { m_data, m_resultAwards } = InstanceXBLogic.inst;
    if (!m_data) return;
    const isExplored = stage !== ENDED_SHORT;
    view.setPage('c_state', isExplored ? EXPLORED : m_resultAwards.length ? SOMETHING : NOTHING);
    view.getChild('text_desc4').text = String(counts[0] ?? 0);
    view.getChild('text_desc6').text = String(counts[1] ?? 0);
    fillRewards(view.getChild('lst_item'), m_resultAwards.join());
    const goal =
      TemplateReader.getTemplateById(TemplateReader.FB_DRUM, isExplored ? stage : m_data.curPass)?.evtcount ?? 0;
    const bar = view.getChild('bar_tansuodu');
    bar.max = goal;
    bar.value = 0;
    Tween.clearAll(bar);
    Tween.to(bar, { value: isExplored ? goal : Math.min(goal, m_data.nowVal) }, FILL_MS);
  }
}
