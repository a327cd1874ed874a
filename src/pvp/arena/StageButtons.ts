import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ArenaData } from './ArenaData';
import { ArenaLogic } from './ArenaLogic';
import type { OpponentCards } from './OpponentCards';
import { drawLock, mayRiseTo, riseLevel, risePlace, stageName, stagePicture } from './stages';
import { STAGES } from './arenaRules';

const NEEDS_LEVEL_AND_PLACE_TEXT = 702266;
const RISE_QUESTION_TEXT = 702271;

/** The buttons of the arena's stages (leagues). The selected one decides whose cards the window shows. */
export class StageButtons {
  constructor(
    private readonly view: UiOf<'Arena/ArenaMain'>,
    private readonly cards: OpponentCards,
  ) {
    for (const stage of STAGES) {
      const button = this.gradeButton(stage);
      button.icon = stagePicture(stage);
      button.onClick(this, this.refreshArenaList, [stage]);
    }
  }

  private gradeButton(stage: (typeof STAGES)[number]) {
    return this.view.getChild(`btn_grade${stage}`);
  }

  /** Draws the buttons of all stages. Selects the stage `wanted` if the player has reached it. */
  refreshBtnGrade(wanted: number): void {
    const { stage: ownStage } = ArenaData;
    for (const stage of STAGES) drawLock(this.gradeButton(stage), stage);
    const isReached = wanted <= ownStage;
    if (isReached) {
      for (const stage of STAGES) this.gradeButton(stage).setPage('c_select', stage === wanted);
      this.cards.selectStage = wanted;
    }
    // Opponents are always from the player's own stage, so only that one has the button for other opponents.
    const isOwnStageSelected = this.cards.selectStage === ownStage;
    this.view.setPage('c_state', isOwnStageSelected);
  }

  /** Called when the player taps a stage: shows its best players, or says what he needs to enter it. */
  private refreshArenaList(stage: number): void {
    this.refreshBtnGrade(stage);
    if (mayRiseTo(stage)) offerRise();
    else if (stage <= ArenaData.stage) ArenaLogic.sendArenaRank(stage, false);
    else prompt(NEEDS_LEVEL_AND_PLACE_TEXT, riseLevel(stage), risePlace());
  }
}

/** Asks the player whether he wants to move up to the next stage. */
export function offerRise(): void {
  openPanel(P.COMMON_MESSAGEBOX, {
    content: TemplateReader.getLanguageById2(RISE_QUESTION_TEXT, stageName(ArenaData.stage + 1)),
    okHandler: Callback.of(null, ArenaLogic.sendUpgradeStage),
  });
}
