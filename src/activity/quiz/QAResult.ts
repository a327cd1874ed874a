import type { ComPublicData } from '../../core/ComPublicData';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ActivityQALogic } from './ActivityQALogic';
import { drawRanking } from './quizRanking';

/** What a quiz has come to; whoever closes it leaves the arena as well. */
export class QAResult extends QF_Window<'QuestionsAnswer/QAResult'> {
  constructor() {
    super('QuestionsAnswer/QAResult');
  }

  /** `tab` 1 tells who leads in place of the player's own line, or with a `param` that it is over. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const { view } = this;
    view.setPage('c_state', record?.tab ? 1 : 0);
    view.getChild('text_tips').text = ActivityQALogic.tipOf(!!record?.param);
    drawRanking(view.getChild('lst_rank'), view.getChild('com_player'));
    return true;
  }

  override onHide(): void {
    super.onHide();
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.ACTIVITY_QA);
  }
}
