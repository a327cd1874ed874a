import { tipOf } from './quizRankingWindow';
import type { ComPublicData } from '../../core/ComPublicData';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { QF_Window } from '../../ui/framework/QF_Window';
import { drawRanking } from './quizRanking';

/** Final ranking of a quiz. Closing it also closes the window of the quiz. */
export class QAResult extends QF_Window<'QuestionsAnswer/QAResult'> {
  constructor() {
    super('QuestionsAnswer/QAResult');
  }

  /**
   * With `tab` 1, a text replaces the player's own row: it names the leader or, with a `param`, says that the quiz is
   * over.
   */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const { view } = this;
    view.setPage('c_state', !!record?.tab);
    view.getChild('text_tips').text = tipOf(!!record?.param);
    drawRanking(view.getChild('lst_rank'), view.getChild('com_player'));
    return true;
  }

  override onHide(): void {
    super.onHide();
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.ACTIVITY_QA);
  }
}
