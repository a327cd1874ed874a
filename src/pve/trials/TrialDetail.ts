import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { splitList } from '../../core/splitList';
import { MOST_STARS } from '../../core/stageStars';
import { TemplateReader } from '../../core/TemplateReader';
import { type TextId, Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { VipData } from '../../shop/vip/VipData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showEnemyLeader } from '../figures';
import { hasAttempt } from '../instanceFight';
import { troopOf, missingStandards, isMissingTroop } from '../standards';
import { InstanceYXSLLogic } from './InstanceYXSLLogic';
import { fightOf } from './trialRules';
import type { TrialStage } from './YXSLLogicData';

const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_YXSL;
const FIGHT_TEXT = 105194;
const FIRST_TRY_FREE_TEXT = 920023;
/** What the player must do in a battle for each of its three stars. */
const CONDITIONS: TextId[] = [901035, 901036, 901037];

/** The selected battle of the hero trials: its rule, its enemies, its rewards, and the button that fights it. */
export class TrialDetail {
  private stage: TrialStage | null = null;
  private rewards: { text: string; forStars: boolean }[] = [];

  constructor(private readonly view: UiOf<'FuBen/ChapterHero'>) {
    view.getChild('lst_rewards').setRenderer(this, this.drawReward);
    const detail = view.getChild('com_detail');
    detail.getChild('lst_condition').setRenderer(this, this.drawCondition);
    detail.getChild('btn_go').onClick(this, this.onClickGoToFight);
  }

  private get trials() {
    return InstanceYXSLLogic.data;
  }

  /** The player's stars in the battle; 0 if he has never won it. */
  private get stars(): number {
    return this.trials.getTrialsInfo()[this.stage?.id ?? 0]?.star ?? 0;
  }

  /**
   * Shows the selected battle: its rule for the team, its enemies' power, the conditions for stars, and its rewards.
   */
  show(stage: TrialStage): void {
    const { view } = this;
    this.stage = stage;
    const detail = view.getChild('com_detail');
    detail.getChild('text_name').text = stage.name;
    detail.getChild('text_bantext').text = stage.bantxt;
    showEnemyLeader(detail.getChild('lod_enemy'), fightOf(stage.id));
    detail.setPage('c_active', this.trials.getIsUnLockLevel(stage.id));
    detail.getChild('lst_condition').numItems = CONDITIONS.length;

    const isStrongEnough = CharData.TotalPower >= stage.power_show;
    const power = detail.getChild('text_recommend');
    power.text = TemplateReader.getLanguageById(Text.RECOMMENDED_POWER) + ComFunConfig.frameValue2(stage.power_show);
    power.color = isStrongEnough ? GameDataConfig.RGB_C_Yellow : GameDataConfig.RGB_C_JINGSHIHONGColor;

    const fightButton = detail.getChild('btn_go');
    fightButton.title = TemplateReader.getLanguageById(this.stars === MOST_STARS ? Text.SWEEP : FIGHT_TEXT);
    fightButton.showRedPoint(this.trials.isWinnable(stage.id));

    // The rewards of each victory, and after them those for the first victory with all stars.
    this.rewards = [
      ...splitList(stage.rewards_show).map((text) => ({ text, forStars: false })),
      ...splitList(stage.firstStarReward).map((text) => ({ text, forStars: true })),
    ];
    view.getChild('lst_rewards').numItems = this.rewards.length;
    // A reward may unlock a troop or raise its star. Then a note says how many more of these standards the player
    // needs.
    const standard = this.rewards.findLast(({ text }) => troopOf(text));
    detail.getChild('text_desc1').text = standard ? missingStandards(standard.text) : '';
    this.updateCount();
  }

  /** Shows the attempts left today. The first victory in a battle needs none. */
  updateCount(): void {
    const attemptsLeft = VipData.getSurplusValue(BATTLE_TYPE);
    this.view.getChild('com_detail').getChild('text_times').text = TemplateReader.getLanguageById2(
      this.stars ? Text.ATTEMPTS_LEFT : FIRST_TRY_FREE_TEXT,
      attemptsLeft,
    );
    const canSweep = this.stars === MOST_STARS && attemptsLeft > 0;
    this.view.getChild('ani_button').visible = canSweep;
  }

  private drawCondition(index: number, cell: UiOf<'FuBen/ChapterHero.com_detail.lst_condition_item'>): void {
    cell.getChild('title').text = TemplateReader.getLanguageById(CONDITIONS[index]);
    cell.setPage('c_active', index < this.stars);
  }

  /** Draws a reward, with marks if it is one for all stars, if the player has these, and if it unlocks a new troop. */
  private drawReward(index: number, cell: UiOf<'FuBen/ChapterHero.lst_rewards_item'>): void {
    const { text: reward, forStars } = this.rewards[index];
    const hasAllStars = this.stars === MOST_STARS;
    const unlocksNewTroop = isMissingTroop(troopOf(reward));
    cell.setPage('c_status', forStars);
    cell.setPage('c_had', hasAllStars);
    ComSlot.setComSlot(cell.getChild('com_icon'), reward);
    cell.setPage('c_have', unlocksNewTroop);
  }

  /** Fights the selected battle. If the player has all its stars, wins it again without a battle. */
  private onClickGoToFight(): void {
    const { stage, stars } = this;
    if (!stage) return;
    const isFree = !stars;
    if (!isFree && !hasAttempt(BATTLE_TYPE)) return;
    if (stars === MOST_STARS) InstanceYXSLLogic.sendHeroTrialsMopup({ instId: stage.id });
    else InstanceYXSLLogic.fight(stage.id);
  }
}
