import { canPay } from '../../core/costs';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { payOrSource, showSource } from '../../ui/widgets/costLine';
import { badgeOf, TempleData, voicePrice } from '../TempleData';
import { ScoreOperation } from '../scoreRules';
import { TempleLogic } from '../TempleLogic';
import { drawScoreSkill, gainLines, scoreName, scoreSkillText } from './lines';
import { columnText } from '../../core/columnText';

const STARS = [1, 2, 3, 4, 5] as const;
const SKILL_TAB = 0;

/**
 * Shows one voice of a musical score (each step has six), which the player can activate here, or the skill of the score
 * at each star.
 */
export class DrumSpectrum_Skill extends QF_Window<'Temple/DrumSpectrum_Skill'> {
  private scoreIndex = 0;
  private voice = 0;
  private lines: string[] = [];

  constructor() {
    super('Temple/DrumSpectrum_Skill');
    const { view } = this;
    view
      .getChild('lst_propL')
      .setRenderer(this, (i: number, row: UiOf<'Temple/gain_row'>) => (row.getChild('title').text = this.lines[i]));
    view.getChild('btn_lvup').onClick(this, this.activate);
    view.getChild('com_cost1').onClick(this, () => showSource(voicePrice(this.score, this.voice)));
  }

  private get score() {
    return TempleData.drumSpectrumDt!.dts[this.scoreIndex];
  }

  /** Shows the voice or the skill that the player has tapped in the musical score. */
  override onDisplay(record: ComPublicData): boolean {
    if (!TempleData.drumSpectrumDt) return false;
    super.onDisplay(record);
    // "score:voice", or "score" for the skill
    [this.scoreIndex, this.voice = 0] = String(record.param).split(':').map(Number);
    this.view.setPage('c_style', record.tab);
    if (record.tab === SKILL_TAB) this.showSkill();
    else this.showVoice();
    return true;
  }

  protected override belongingsChanged(): void {
    if (this.m_PanelData.tab === SKILL_TAB) return;
    // The score may have been completed since the window opened: then there is no next step to show.
    if (this.score.row) this.showVoice();
    else this.closeInterface();
  }

  /** Shows a voice with its badge, the attributes that it gives, and what it costs to activate it. */
  private showVoice(): void {
    const { view, score, voice } = this;
    const badge = badgeOf(score, voice)!;
    const price = voicePrice(score, voice);
    const isActive = !!score.acts[voice];
    view.setPage('c_state', isActive);
    ComSlot.setComSlot(view.getChild('com_slot'), `${ComSlot.ITEM}:${badge.id}:0`, false);
    view.getChild('text_name').text = badge.name;
    view.getChild('text_level').text = TemplateReader.getLanguageById2(Text.BUILDING_LEVEL, badge.level);
    const cost = view.getChild('com_cost1');
    ComSlot.setComSlot(cost.getChild('icon'), price, false).setOnClick(false);
    cost.title = ComFunConfig.frameColorCurrItem2(price);
    const isAffordable = canPay(price);
    view.getChild('btn_lvup').setPage('c_ani', isAffordable);
    view.getChild('btn_lvup').showRedPoint(isAffordable);
    this.lines = gainLines(splitList(this.gainsOfVoice));
    view.getChild('lst_propL').numItems = this.lines.length;
  }

  /** Attributes of the shown voice. The table lists those of the six voices in the columns "prop1" to "prop6". */
  private get gainsOfVoice(): string {
    return columnText(this.score.row, `prop${this.voice + 1}`);
  }

  private activate(): void {
    if (!payOrSource(voicePrice(this.score, this.voice))) return;
    TempleLogic.sendDrumSpectrumReq(this.scoreIndex + 1, ScoreOperation.ACTIVATE, this.voice + 1);
    this.closeInterface();
  }

  /** Shows the skill of the score at each star. The present star is marked. */
  private showSkill(): void {
    const { view, score } = this;
    const hasNoStar = !score.star;
    view.setPage('c_state', hasNoStar);
    view.getChild('title').text = scoreName(this.scoreIndex);
    drawScoreSkill(view.getChild('Com_spectrumskill'), score, score.star);
    for (const star of STARS) {
      const row = view.getChild(`com_skill_star${star}`);
      row.setPage('c_star', star - 1);
      row.setPage('c_state', star === score.star);
      row.getChild('text_skill').text = scoreSkillText(score.index, star);
    }
  }
}
