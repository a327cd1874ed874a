import { GameDataConfig } from '../../core/GameDataConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { ArenaData } from './ArenaData';
import { climbReward } from './arenaRules';
import { stageName, stagePicture } from './stages';

/** Page of `c_type` and `c_style` that shows a promotion. The component has pages for other contests too. */
const PROMOTION = 1;

/** Window that congratulates the player on entering a higher arena stage (league). */
export class ArenaLayer extends QF_Window<'Arena/GodLayer2'> {
  constructor() {
    super('Arena/GodLayer2', { mode: 'full' });
    this.view.getChild('lod_close').onClick(this, this.closeInterface);
  }

  /** Shows the old and the new stage, and the gold that the promotion has paid. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    const { stage: newStage } = ArenaData;
    const oldStage = newStage - 1;
    view.setPage('c_type', PROMOTION);
    view.setPage('c_style', PROMOTION);
    view.getChild('ani_flash').playOnce();
    view.getTransition('ani_upgrade').play();
    // There is no stage below the first one.
    if (oldStage < 1) return true;
    this.showStage('btn_grade', oldStage);
    this.showStage('btn_gradeup', newStage);
    this.showGold(oldStage);
    return true;
  }

  /** A promotion pays the gold for all places between the player's final place in the old stage and place 1. */
  private showGold(oldStage: number): void {
    const { view } = this;
    const { previewRank: finalPlace } = ArenaData;
    const hasGold = finalPlace !== 1;
    const gold = climbReward(TemplateReader.getTemplateArray(TemplateReader.ARENAREWARD), oldStage, finalPlace, 1);
    view.setPage('c_reward', hasGold);
    ComSlot.createEx(view.getChild('com_item'), { itemID: GameDataConfig.RESOURCE_ID_GOLD, itemValue: gold });
  }

  private showStage(name: 'btn_grade' | 'btn_gradeup', stage: number): void {
    const medallion = this.view.getChild(name);
    medallion.title = stageName(stage);
    medallion.icon = stagePicture(stage);
  }
}
