import { showGrade } from './gradePictures';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { TowerLogic } from '../pve/tower/TowerLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { incomeOf, showIncome } from '../worldmap/offices/officePay';
import { conditionPage } from './conditionPage';
import { GodOfWarData, type GradeRow } from './GodOfWarData';
import { type GodOfWarSettlementData, type MovedTeam, SettlementStyle, SettlementType } from './GodOfWarSettlementData';

const VICTORY_TEXT = 701029;
const DEFEAT_TEXT = 701030;
const SCORE_LOST_TEXT = 912056;
const SCORE_GAINED_TEXT = 912057;
const RESERVE_TEXT = 705011;
const CITY_TEXT = 503101;
const OFFICE_TEXT = 503102;
const SCORE_ANIMATION_MS = 600;
/** Counts as gained by a player who had no place. Any number above 0 shows the arrow that points up. */
const FIRST_PLACE_GAINED = 1;

const withSign = (change: number) => `${change >= 0 ? '+' : ''}${change}`;
const resultText = (isWon: boolean) => TemplateReader.getLanguageById(isWon ? VICTORY_TEXT : DEFEAT_TEXT);

/** Contests with a score are lost if the score does not rise. For the others, `style` says who has won. */
function isDefeat({ type, style, changeValue: scoreChange }: GodOfWarSettlementData): boolean {
  const hasScore = type === SettlementType.GOD_OF_WAR || type === SettlementType.PANTHEON;
  return hasScore ? scoreChange <= 0 : style === SettlementStyle.LOST;
}

/**
 * Window with the result of a fight: change of score, place, grade or tower layers, or the city office (official post)
 * that was won.
 */
export class GodOfWarSettlement extends QF_Window<'Arena/GodLayer2'> {
  private record!: GodOfWarSettlementData;
  private grade: GradeRow | null = null;

  constructor() {
    super('Arena/GodLayer2', { mode: 'full' });
    const { view } = this;
    view.getChild('lod_close').onClick(this, this.closeInterface);
    view.getChild('lst_change').setRenderer(this, this.drawTeam);
    view.getChild('btn_report').onClick(this, () => {
      this.closeInterfaceAndRestore();
      TowerLogic.sendReport();
    });
    view.getTransition('ani_rank').setHook(
      'change',
      Callback.of(this, () => this.showGrade(this.grade), [], false),
    );
  }

  /** Shows who has won, the reward, and what the fight has changed. */
  override onDisplay(record: GodOfWarSettlementData): boolean {
    super.onDisplay(record);
    this.record = record;
    const { view } = this;
    const { type, style, strRewards } = record;
    view.setPage('c_type', type);
    // After a match or a duel, `showMatch` and `showDuel` replace this outcome.
    this.showOutcome(style, style === SettlementStyle.WON);
    view.setPage('c_reward', !!strRewards);
    if (strRewards) ComSlot.setComSlot(view.getChild('com_item'), splitList(strRewards)[0]);
    const victoryFlash = view.getChild('ani_flash');
    if (isDefeat(record)) victoryFlash.visible = false;
    else victoryFlash.playOnce();

    // Each contest shows in its own way what the fight has changed.
    if (style === SettlementStyle.SCORE_CHANGE) this.showSummary();
    else if (type === SettlementType.GOD_OF_WAR) this.showMatch();
    else if (type === SettlementType.PANTHEON) this.showDuel();
    else if (type === SettlementType.TOWER) view.getChild('lst_change').numItems = record.aryChande.length;
    else if (type === SettlementType.OFFICER) this.showOffice();
    return true;
  }

  private showOutcome(style: SettlementStyle, isWon: boolean): void {
    this.view.setPage('c_style', style);
    this.view.getChild('text_result').text = resultText(isWon);
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    GameEventManager.event(GameEventType.GODOFWAR_SETTLEMENT_ONDISPLAY);
  }

  override onHide(): void {
    super.onHide();
    this.setClosable(true);
    guideDone();
  }

  override closeInterface(): void {
    super.closeInterface();
    GameEventManager.event(GameEventType.GODOFWAR_SETTLEMENT_CLOSE);
  }

  /** Shows how the score has changed since the player's last visit, because others have fought against him. */
  private showSummary(): void {
    const { type, scoreOld, changeValue } = this.record;
    this.view.getChild('text_integral3').text = String(scoreOld);
    this.view.getChild('text_change').text = withSign(changeValue);
    // The player has now seen this change: it is not shown again.
    if (type === SettlementType.GOD_OF_WAR) GodOfWarData.inst.integralChange = GodOfWarData.inst.selfScore;
  }

  /** Shows the score after a God of War match, and the promotion if the player has reached a higher grade. */
  private showMatch(): void {
    const { view } = this;
    const { changeValue: scoreChange, style, defeatStrongWithWeak } = this.record;
    const score = GodOfWarData.inst.selfScore;
    const previousGrade = GodOfWarData.getTemGrades(score - scoreChange);
    this.grade = GodOfWarData.getTemGrades(score);
    const isPromoted = this.grade.id > previousGrade.id;
    if (isPromoted) {
      this.showOutcome(SettlementStyle.PROMOTION, scoreChange > 0);
      this.showGrade(previousGrade);
      // The window cannot be closed until the new grade has replaced the old one.
      this.setClosable(false);
      view.getTransition('ani_rank').play(Callback.of(null, () => this.setClosable(true)));
    } else {
      const usualStyle = defeatStrongWithWeak ? SettlementStyle.UNDERDOG : SettlementStyle.MATCH;
      const isExtraMatch = style === SettlementStyle.EXTRA_MATCH;
      this.showOutcome(isExtraMatch ? style : usualStyle, scoreChange > 0);
      this.showGrade(this.grade);
    }

    // Counts from the old score to the new one, and shows the score of the next grade, as in "1040/1050".
    const changeText = scoreChange > 0 ? SCORE_GAINED_TEXT : SCORE_LOST_TEXT;
    view.getChild('text_integral').text = TemplateReader.getLanguageById2(changeText, Math.abs(scoreChange));
    const isTopGrade = this.grade.rankmax < 0;
    view.getChild('text_integral_denominator').text = isTopGrade ? '' : `/${this.grade.rankmax + 1}`;
    const scoreText = view.getChild('text_integral_molecule');
    ManageBasis.TweenEffect.playNum(score - scoreChange, score, scoreText, SCORE_ANIMATION_MS, false);
  }

  /** Whether a tap closes the window, on its content and on the dark layer behind it. */
  private setClosable(isClosable: boolean): void {
    this.view.getChild('lod_close').touchable = isClosable;
    this.setMaskClick(isClosable);
  }

  private showGrade(grade: GradeRow | null): void {
    if (!grade) return;
    showGrade(this.view, grade);
  }

  /** Shows the player's score and place before and after a duel in the pantheon. */
  private showDuel(): void {
    const { view } = this;
    const { changeValue: scoreChange, scoreOld, score } = this.record;
    const isWon = scoreChange > 0;
    this.showOutcome(isWon ? SettlementStyle.WON : SettlementStyle.LOST, isWon);
    view.getChild('text_pointL').text = String(scoreOld);
    view.getChild('text_pointR').text = String(score);
    const change = view.getChild('text_pointChange');
    change.text = withSign(scoreChange);
    change.color = isWon ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;

    // A player who had no place before the duel has risen.
    const { rankOld: oldPlace, rank: place } = this.record;
    const hadPlace = !!oldPlace;
    const placesGained = hadPlace ? oldPlace - place : FIRST_PLACE_GAINED;
    view.getChild('text_noRank').visible = !hadPlace;
    view.getChild('text_rankL').visible = hadPlace;
    view.getChild('text_rankL').text = String(oldPlace);
    view.getChild('text_rankR').text = String(place);
    const arrow = view.getChild('lod_rankChange');
    arrow.visible = place !== oldPlace;
    arrow.url = ResConfig.getArrowbyState(placesGained);
  }

  /** Shows on which layer of the tower a team was, and where it is now. */
  private drawTeam(index: number, item: UiOf<'Arena/GodLayer2.lst_change_item'>): void {
    const team = this.record.aryChande[index];
    showLayer(item.getChild('com_before'), team, team.beforeLayer);
    showLayer(item.getChild('com_next'), team, team.layer);
  }

  /** Shows the city office (official post) that the player has won, and what it pays. */
  private showOffice(): void {
    const { view } = this;
    const { cityTm: city, officerTm: office } = this.record;
    view.getChild('text_city').text = TemplateReader.getLanguageById2(CITY_TEXT, city?.name ?? '');
    view.getChild('text_office').text = TemplateReader.getLanguageById2(OFFICE_TEXT, office?.name ?? '');
    const officer = view.getChild('com_cityofficer');
    PlayerHeadFrameLogic.updateHead(officer.getChild('com_player'));
    officer.getChild('icon').url = ResConfig.getIconAPosition(office?.image ?? '');
    showIncome(view.getChild('lst_output'), city && office ? incomeOf(city.id, office) : []);
  }
}

/** Shows a tower team on a layer. Layer 0 is the reserve. */
function showLayer(place: UiOf<'Arena/moved_team'>, { index, first: firstHero }: MovedTeam, layer: number): void {
  ComSlot.createEx(place.getChild('slot').getChild('hero'), { type: ComSlot.HERO, itemID: firstHero });
  place.getChild('com_job').setPage('c_state', conditionPage(index));
  place.getChild('text_num').text =
    layer > 0 ? TemplateReader.getLanguageById2(Text.LAYER, layer) : TemplateReader.getLanguageById(RESERVE_TEXT);
}
