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

/** Pages of `c_state`. */
enum ResultPage {
  NO_REWARDS,
  EXPLORED,
  WITH_REWARDS,
}

/** Result of a run through the ruins. */
export class InstanceXBResult extends QF_Window<'FuBen/com_result'> {
  /** Id of the ruins that the player has now completely explored, or `ENDED_SHORT`. */
  private exploredRuins = ENDED_SHORT;
  /** Number of enemies defeated and of chests opened. */
  private counts: number[] = [];

  constructor() {
    super('FuBen/com_result', { autoCenter: false, mode: 'full' });
    this.view.getChild('com_btn').onClick(this, this.closeInterfaceAndRestore);
  }

  /** Shows whether the ruins are now completely explored, and what the player has done and won in the run. */
  override onDisplay(record: XBResultInfosData): boolean {
    super.onDisplay(record);
    this.exploredRuins = record.tab;
    this.counts = record.curinfos;
    this.view.getChild('ani_flash').playOnce();
    this.update();
    // The next ruins are open now.
    if (this.isExplored) InstanceXBLogic.inst.sendGetInfo();
    return true;
  }

  private get isExplored(): boolean {
    return this.exploredRuins !== ENDED_SHORT;
  }

  override onHide(): void {
    super.onHide();
    InstanceXBLogic.inst.m_resultAwards = [];
    GameEventManager.event(GameEventType.INSTANCE_XB_FINISH);
  }

  /** Shows the player's achievements and rewards, and fills a bar up to his progress in these ruins. */
  private update(): void {
    const { view, isExplored, counts } = this;
    const { m_data, m_resultAwards: rewards } = InstanceXBLogic.inst;
    if (!m_data) return;
    const [enemiesBeaten = 0, chestsOpened = 0] = counts;
    const earlyPage = rewards.length ? ResultPage.WITH_REWARDS : ResultPage.NO_REWARDS;
    view.setPage('c_state', isExplored ? ResultPage.EXPLORED : earlyPage);
    view.getChild('text_desc4').text = String(enemiesBeaten);
    view.getChild('text_desc6').text = String(chestsOpened);
    fillRewards(view.getChild('lst_item'), rewards.join());
    const ruinsId = isExplored ? this.exploredRuins : m_data.curPass;
    const goal = TemplateReader.getTemplateById(TemplateReader.FB_DRUM, ruinsId)?.evtcount ?? 0;
    const bar = view.getChild('bar_tansuodu');
    bar.max = goal;
    bar.value = 0;
    Tween.clearAll(bar);
    Tween.to(bar, { value: isExplored ? goal : Math.min(goal, m_data.nowVal) }, FILL_MS);
  }
}
