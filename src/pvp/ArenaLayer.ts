import { GameDataConfig } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { ArenaData } from './ArenaData';
import { climbReward } from './arenaRules';
import { stageName, stagePicture } from './stages';

const PROMOTION = 1;

/** Window that congratulates the player on entering a higher arena stage (league). */
export class ArenaLayer extends QF_Window<'Arena/GodLayer2'> {
  constructor() {
    super('Arena/GodLayer2', { mode: 'full' });
    this.view.getChild('lod_close').onClick(this, this.closeInterface);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    const { stage, previewRank } = ArenaData;
    view.setPage('c_type', PROMOTION);
    view.setPage('c_style', PROMOTION);
    view.getChild('ani_flash').setPlaySettings(0, -1, 1);
    view.getTransition('ani_upgrade').play();
    if (stage < 2) return true;
    for (const [name, shown] of [
      ['btn_grade', stage - 1],
      ['btn_gradeup', stage],
    ] as const) {
      view.getChild(name).title = stageName(shown);
      view.getChild(name).icon = stagePicture(shown);
    }
    // A promotion pays the gold for all places between the player's final place in the old stage (league) and place 1.
    const gold = climbReward(TemplateReader.getTemplateArray(TemplateReader.ARENAREWARD), stage - 1, previewRank, 1);
    view.setPage('c_reward', previewRank === 1 ? 0 : 1);
    ComSlot.createEx(view.getChild('com_item'), { itemID: GameDataConfig.RESOURCE_ID_GOLD, itemValue: gold });
    return true;
  }
}
