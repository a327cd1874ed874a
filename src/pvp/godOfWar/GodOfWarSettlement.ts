import { drawMovedTeam, showDuel, showOffice, withSign } from './fightResults';
import { showGrade } from './gradePictures';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { TowerLogic } from '../../pve/tower/TowerLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { GodOfWarData, type GradeRow } from './GodOfWarData';
import { type GodOfWarSettlementData, SettlementStyle, SettlementType } from './GodOfWarSettlementData';

const VICTORY_TEXT = 701029;
const DEFEAT_TEXT = 701030;
const SCORE_LOST_TEXT = 912056;
const SCORE_GAINED_TEXT = 912057;
const SCORE_ANIMATION_MS = 600;

/**
 * Window with the result of a fight in one of four contests (`record.type`), and with what the fight has changed: the
 * score and grade in the God of War contest, score and place in the pantheon, layers of the tower, or the city office
 * (official post) that the player has won.
 *
 * The window also opens without a fight, to show how the player's score (`showScoreChange`) or his tower teams have
 * moved while he was away.
 */
export class GodOfWarSettlement extends QF_Window<'Arena/GodLayer2'> {
  private record!: GodOfWarSettlementData;
  /** The player's grade after a God of War match. The animation of a promotion shows it when the old grade is gone. */
  private newGrade: GradeRow | null = null;

  constructor() {
    super('Arena/GodLayer2', { mode: 'full' });
    const { view } = this;
    view.getChild('lod_close').onClick(this, this.closeInterface);
    view
      .getChild('lst_change')
      .setRenderer(this, (index: number, item: UiOf<'Arena/GodLayer2.lst_change_item'>) =>
        drawMovedTeam(item, this.record.aryChande[index]),
      );
    view.getChild('btn_report').onClick(this, () => {
      this.closeInterfaceAndRestore();
      TowerLogic.sendReport();
    });
    const showNewGrade = () => this.newGrade && showGrade(view, this.newGrade);
    view.getTransition('ani_rank').setHook('change', Callback.of(this, showNewGrade, [], false));
  }

  /** Shows the reward, who has won, and what has changed. */
  override onDisplay(record: GodOfWarSettlementData): boolean {
    super.onDisplay(record);
    this.record = record;
    const { view } = this;
    const { type, style, strRewards, changeValue: scoreChange, aryChande: movedTeams } = record;
    view.setPage('c_type', type);
    view.setPage('c_reward', !!strRewards);
    if (strRewards) ComSlot.setComSlot(view.getChild('com_item'), splitList(strRewards)[0]);
    const isGodOfWar = type === SettlementType.GOD_OF_WAR;
    const isWon = isGodOfWar ? scoreChange > 0 : style !== SettlementStyle.LOST;
    view.getChild('text_result').text = TemplateReader.getLanguageById(isWon ? VICTORY_TEXT : DEFEAT_TEXT);
    const victoryFlash = view.getChild('ani_flash');
    if (isWon) victoryFlash.playOnce();
    else victoryFlash.visible = false;

    // The layout for a match also depends on the player's grade, so `showMatch` selects it.
    const isMatch = isGodOfWar && style !== SettlementStyle.SCORE_CHANGE;
    if (!isMatch) view.setPage('c_style', style);
    switch (type) {
      case SettlementType.GOD_OF_WAR:
        if (isMatch) this.showMatch();
        else this.showScoreChange();
        break;
      case SettlementType.PANTHEON:
        showDuel(view, record);
        break;
      case SettlementType.TOWER:
        view.getChild('lst_change').numItems = movedTeams.length;
        break;
      case SettlementType.OFFICER:
        showOffice(view, record);
    }
    return true;
  }

  /** Shows how the score has changed since the player's last visit, because others have fought against him. */
  private showScoreChange(): void {
    const { scoreOld, changeValue } = this.record;
    this.view.getChild('text_integral3').text = String(scoreOld);
    this.view.getChild('text_change').text = withSign(changeValue);
    // `integralChange` is the score that the player saw last. The next visit shows only later changes.
    const { inst: godOfWar } = GodOfWarData;
    godOfWar.integralChange = godOfWar.selfScore;
  }

  /** Shows the score after a God of War match, and the promotion if the player has reached a higher grade. */
  private showMatch(): void {
    const { view } = this;
    const { changeValue: scoreChange, style, defeatStrongWithWeak } = this.record;
    const score = GodOfWarData.inst.selfScore;
    const oldGrade = GodOfWarData.getTemGrades(score - scoreChange);
    const newGrade = GodOfWarData.getTemGrades(score);
    this.newGrade = newGrade;
    const isPromoted = newGrade.id > oldGrade.id;
    if (isPromoted) {
      view.setPage('c_style', SettlementStyle.PROMOTION);
      showGrade(view, oldGrade);
      // The window cannot be closed until the new grade has replaced the old one.
      this.setClosable(false);
      view.getTransition('ani_rank').play(Callback.of(null, () => this.setClosable(true)));
    } else {
      const isUnderdog = defeatStrongWithWeak && style === SettlementStyle.MATCH;
      view.setPage('c_style', isUnderdog ? SettlementStyle.UNDERDOG : style);
      showGrade(view, newGrade);
    }

    // Counts from the old score to the new one, and shows the score of the next grade, as in "1040/1050".
    const changeText = scoreChange > 0 ? SCORE_GAINED_TEXT : SCORE_LOST_TEXT;
    view.getChild('text_integral').text = TemplateReader.getLanguageById2(changeText, Math.abs(scoreChange));
    const isTopGrade = newGrade.rankmax < 0;
    view.getChild('text_integral_denominator').text = isTopGrade ? '' : `/${newGrade.rankmax + 1}`;
    const scoreText = view.getChild('text_integral_molecule');
    ManageBasis.TweenEffect.playNum(score - scoreChange, score, scoreText, SCORE_ANIMATION_MS, false);
  }

  /** Whether a tap closes the window, on its content and on the dark layer behind it. */
  private setClosable(isClosable: boolean): void {
    this.view.getChild('lod_close').touchable = isClosable;
    this.setMaskClick(isClosable);
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    GameEventManager.event(GameEventType.GODOFWAR_SETTLEMENT_ONDISPLAY);
  }

  override closeInterface(): void {
    super.closeInterface();
    GameEventManager.event(GameEventType.GODOFWAR_SETTLEMENT_CLOSE);
  }

  override onHide(): void {
    super.onHide();
    this.setClosable(true);
    guideDone();
  }
}
