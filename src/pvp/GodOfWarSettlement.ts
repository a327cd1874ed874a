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
import { incomeOf, showIncome } from '../worldmap/offices/officeRules';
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

const signed = (change: number) => `${change >= 0 ? '+' : ''}${change}`;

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

  override onDisplay(record: GodOfWarSettlementData): boolean {
    super.onDisplay(record);
    this.record = record;
    const { view } = this;
    const { type, style, strRewards, changeValue } = record;
    view.setPage('c_type', type);
    view.setPage('c_style', style);
    view.setPage('c_reward', strRewards ? 1 : 0);
    if (strRewards) ComSlot.setComSlot(view.getChild('com_item'), splitList(strRewards)[0]);
    view.getChild('text_result').text = TemplateReader.getLanguageById(
      style === SettlementStyle.WON ? VICTORY_TEXT : DEFEAT_TEXT,
    );
    const isLost =
      type === SettlementType.GOD_OF_WAR || type === SettlementType.PANTHEON
        ? changeValue <= 0
        : style === SettlementStyle.LOST;
    const burst = view.getChild('ani_flash');
    burst.visible = !isLost;
    burst.setPlaySettings(0, -1, 1);
    if (style === SettlementStyle.SCORE_CHANGE) this.showSummary();
    else if (type === SettlementType.GOD_OF_WAR) this.showMatch();
    else if (type === SettlementType.PANTHEON) this.showDuel();
    else if (type === SettlementType.TOWER) view.getChild('lst_change').numItems = record.aryChande.length;
    else if (type === SettlementType.OFFICER) this.showOffice();
    return true;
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

  private showSummary(): void {
    this.view.getChild('text_integral3').text = String(this.record.scoreOld);
    this.view.getChild('text_change').text = signed(this.record.changeValue);
    if (this.record.type === SettlementType.GOD_OF_WAR) GodOfWarData.inst.integralChange = GodOfWarData.inst.selfScore;
  }

  private showMatch(): void {
    const { view, record } = this;
    const { changeValue, style, defeatStrongWithWeak } = record;
    const score = GodOfWarData.inst.selfScore;
    const previousGrade = GodOfWarData.getTemGrades(score - changeValue);
    this.grade = GodOfWarData.getTemGrades(score);
    const isRisen = this.grade.id > previousGrade.id;
    view.setPage(
      'c_style',
      isRisen
        ? SettlementStyle.PROMOTION
        : style === SettlementStyle.EXTRA_MATCH
          ? style
          : defeatStrongWithWeak
            ? SettlementStyle.UNDERDOG
            : SettlementStyle.MATCH,
    );
    view.getChild('text_result').text = TemplateReader.getLanguageById(changeValue > 0 ? VICTORY_TEXT : DEFEAT_TEXT);
    this.showGrade(isRisen ? previousGrade : this.grade);
    if (isRisen) {
      this.setClosable(false);
      view.getTransition('ani_rank').play(Callback.of(null, () => this.setClosable(true)));
    }
    view.getChild('text_integral').text = TemplateReader.getLanguageById2(
      changeValue > 0 ? SCORE_GAINED_TEXT : SCORE_LOST_TEXT,
      Math.abs(changeValue),
    );
    view.getChild('text_integral_denominator').text = this.grade.rankmax < 0 ? '' : `/${this.grade.rankmax + 1}`;
    ManageBasis.TweenEffect.playNum(
      score - changeValue,
      score,
      view.getChild('text_integral_molecule'),
      SCORE_ANIMATION_MS,
      false,
    );
  }

  private setClosable(may: boolean): void {
    this.view.getChild('lod_close').touchable = may;
    this.setMaskClick(may);
  }

  private showGrade(grade: GradeRow | null): void {
    if (!grade) return;
    showGrade(this.view, grade);
  }

  private showDuel(): void {
    const { view } = this;
    const { changeValue, scoreOld, score, rankOld, rank } = this.record;
    view.setPage('c_style', changeValue > 0 ? SettlementStyle.WON : SettlementStyle.LOST);
    view.getChild('text_result').text = TemplateReader.getLanguageById(changeValue > 0 ? VICTORY_TEXT : DEFEAT_TEXT);
    view.getChild('text_pointL').text = String(scoreOld);
    view.getChild('text_pointR').text = String(score);
    const change = view.getChild('text_pointChange');
    change.text = signed(score - scoreOld);
    change.color = score > scoreOld ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
    view.getChild('text_noRank').visible = !rankOld;
    view.getChild('text_rankL').visible = !!rankOld;
    view.getChild('text_rankL').text = String(rankOld);
    view.getChild('text_rankR').text = String(rank);
    view.getChild('lod_rankChange').visible = rank !== rankOld;
    view.getChild('lod_rankChange').url = ResConfig.getArrowbyState(rankOld ? rankOld - rank : 1);
  }

  private drawTeam(index: number, item: UiOf<'Arena/GodLayer2.lst_change_item'>): void {
    const team = this.record.aryChande[index];
    showLayer(item.getChild('com_before'), team, team.beforeLayer);
    showLayer(item.getChild('com_next'), team, team.layer);
  }

  private showOffice(): void {
    const { view } = this;
    const { cityTm, officerTm } = this.record;
    view.getChild('text_city').text = TemplateReader.getLanguageById2(CITY_TEXT, cityTm?.name ?? '');
    view.getChild('text_office').text = TemplateReader.getLanguageById2(OFFICE_TEXT, officerTm?.name ?? '');
    const officer = view.getChild('com_cityofficer');
    PlayerHeadFrameLogic.updateHead(officer.getChild('com_player'));
    officer.getChild('icon').url = ResConfig.getIconAPosition(officerTm?.image ?? '');
    showIncome(view.getChild('lst_output'), cityTm && officerTm ? incomeOf(cityTm.id, officerTm) : []);
  }
}

function showLayer(place: UiOf<'Arena/moved_team'>, { index, first }: MovedTeam, layer: number): void {
  ComSlot.createEx(place.getChild('slot').getChild('hero'), { type: ComSlot.HERO, itemID: first });
  place.getChild('com_job').setPage('c_state', conditionPage(index));
  place.getChild('text_num').text =
    layer > 0 ? TemplateReader.getLanguageById2(Text.LAYER, layer) : TemplateReader.getLanguageById(RESERVE_TEXT);
}
