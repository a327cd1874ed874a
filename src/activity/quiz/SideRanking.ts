import type { UiOf } from '../../engine/ui/UiComponent';
import { ActivityQALogic as Quiz } from './ActivityQALogic';
import { drawRanking } from './quizRanking';

/** Pages of the controller `c_expand`. */
enum RankingPanel {
  CLOSED,
  OPEN,
}

/** The ranking of all players, which the player can open and close beside the arena. */
export class SideRanking {
  constructor(private readonly view: UiOf<'QuestionsAnswer/QuestionsAnswer'>) {
    view.getChild('com_rank').getChild('btn_unExpand').onClick(this, this.closeRank);
  }

  get isRankOpen(): boolean {
    return this.view.getController('c_expand').selectedIndex === RankingPanel.OPEN;
  }

  openRank(): void {
    this.view.setPage('c_expand', RankingPanel.OPEN);
    Quiz.sendQuestRankReq();
  }

  closeRank(): void {
    this.view.setPage('c_expand', RankingPanel.CLOSED);
  }

  draw(): void {
    const panel = this.view.getChild('com_rank');
    drawRanking(panel.getChild('lst_rank'), panel.getChild('com_player'));
  }
}
