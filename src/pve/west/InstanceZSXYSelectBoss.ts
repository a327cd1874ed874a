import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
import { splitPlaces } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { showEnemy } from '../figures';
import { setUpFight } from '../instanceFight';
import { InstanceZSXYLogic } from './InstanceZSXYLogic';
import { type WestStage } from './InstanceZSXYData';
import type { ZSXYSelectBossData } from './ZSXYSelectBossData';

const NO_ATTEMPT_LEFT_TEXT = 920012;
const BOSSES = ['lod_star1', 'lod_star2', 'lod_star3'] as const;

/** Chooses one of the three bosses of a stage (battle). Stronger ones give more stars. */
export class InstanceZSXYSelectBoss extends QF_Window<'FuBen/WestSelectBoss'> {
  private stage!: WestStage;

  constructor() {
    super('FuBen/WestSelectBoss');
  }

  override onDisplay(record: ZSXYSelectBossData): boolean {
    const stage = TemplateReader.getTemplateById(TemplateReader.FB_WEST, record.tempId);
    if (!stage) return false;
    super.onDisplay(record);
    this.stage = stage;
    this.belongingsChanged();
    GameEventManager.on(GameEventType.INSTANCE_ZSXY_UPDATE, this, this.closeIfPassed);
    return true;
  }

  protected override belongingsChanged(): void {
    BOSSES.forEach((_, boss) => this.drawBoss(this.stage, boss));
  }

  /** Closes the window when the run has moved to another stage, for example on a new day. */
  private closeIfPassed(): void {
    if (InstanceZSXYLogic.data.nextStage !== this.stage.id) this.closeWithPopups();
  }

  /** Draws a boss with his power, and the rewards. Index 0 is the weakest boss, who gives one star. */
  private drawBoss(stage: WestStage, index: number): void {
    const box = this.view.getChild(BOSSES[index]);
    showEnemy(box.getChild('com_hero').getChild('icon'), splitPlaces(stage.boss_show)[index]);
    box.getChild('text_monstername').text = splitPlaces(stage.boss_name)[index] ?? '';
    const power = Number(splitPlaces(stage.power_show)[index]);
    box.getChild('text_needPower').text = recommendedPower(power);
    const bestStars = InstanceZSXYLogic.data.getTrialsInfo()[stage.id] ?? 0;
    const wasBeaten = bestStars > index;
    box.setPage('c_win', wasBeaten);
    box.setPage('c_stars', index);
    // The first victory in a stage brings more.
    const isFirstVictory = !bestStars;
    fillRewards(box.getChild('lst_reward'), isFirstVictory ? stage.rewards : stage.rewards_show, isFirstVictory);
    const button = box.getChild('btn_fight');
    button.offAll(this);
    button.onClick(this, () => this.fight(stage.id, index, power));
  }

  /** Opens the team window for the fight against a boss. `boss` counts from 0. */
  private fight(stage: number, boss: number, power: number): void {
    if (!InstanceZSXYLogic.attemptsLeft) {
      prompt(NO_ATTEMPT_LEFT_TEXT);
      return;
    }
    setUpFight({
      type: BattleType.COMBAT_TYPE_ZSXY,
      // The id of the stage, followed by two digits for the boss, from 01 to 03.
      instId: stage * 100 + boss + 1,
      power,
      onStart: () => this.closeInterface(),
    });
  }
}

/** Text with the power that a boss has. Red if the player is weaker. */
function recommendedPower(power: number): string {
  const text = TemplateReader.getLanguageById(Text.RECOMMENDED_POWER) + ComFunConfig.frameValue2(power);
  const isTooStrong = power > CharData.getTotalPower();
  return isTooStrong ? ComFunConfig.frameColor(text, GameDataConfig.RGB_C_JINGSHIHONGColor) : text;
}
