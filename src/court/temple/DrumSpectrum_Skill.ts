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

const STARS = [1, 2, 3, 4, 5] as const;
const SKILL_TAB = 0;

/**
 * Shows one voice of a musical score (each step has six), which the player can activate here, or the skill of the score
 * at each star.
 */
export class DrumSpectrum_Skill extends QF_Window<'Temple/DrumSpectrum_Skill'> {
  private score = 0;
  private place = 0;
  private lines: string[] = [];

  constructor() {
    super('Temple/DrumSpectrum_Skill');
    const { view } = this;
    view
      .getChild('lst_propL')
      .setRenderer(this, (i: number, row: UiOf<'Temple/gain_row'>) => (row.getChild('title').text = this.lines[i]));
    view.getChild('btn_lvup').onClick(this, this.activate);
    view.getChild('com_cost1').onClick(this, () => showSource(voicePrice(this.part, this.place)));
  }

  private get part() {
    return TempleData.drumSpectrumDt!.dts[this.score];
  }

  override onDisplay(record: ComPublicData): boolean {
    if (!TempleData.drumSpectrumDt) return false;
    super.onDisplay(record);
    [this.score, this.place = 0] = String(record.param).split(':').map(Number);
    this.view.setPage('c_style', record.tab);
    if (record.tab === SKILL_TAB) this.showSkill();
    else this.showVoice();
    return true;
  }

  protected override belongingsChanged(): void {
    if (this.m_PanelData.tab === SKILL_TAB) return;
    // The score may have been completed since the window opened: then there is no next step to show.
    if (this.part.row) this.showVoice();
    else this.closeInterface();
  }

  private showVoice(): void {
    const { view, part, place } = this;
    const badge = badgeOf(part, place)!;
    const price = voicePrice(part, place);
    view.setPage('c_state', part.acts[place] ? 1 : 0);
    ComSlot.setComSlot(view.getChild('com_slot'), `${ComSlot.ITEM}:${badge.id}:0`, false);
    view.getChild('text_name').text = badge.name;
    view.getChild('text_level').text = TemplateReader.getLanguageById2(Text.BUILDING_LEVEL, badge.level);
    const cost = view.getChild('com_cost1');
    ComSlot.setComSlot(cost.getChild('icon'), price, false).setOnClick(false);
    cost.title = ComFunConfig.frameColorCurrItem2(price);
    view.getChild('btn_lvup').setPage('c_ani', canPay(price));
    view.getChild('btn_lvup').showRedPoint(canPay(price));
    this.lines = gainLines(splitList((part.row as Record<string, unknown> | undefined)?.[`prop${place + 1}`]));
    view.getChild('lst_propL').numItems = this.lines.length;
  }

  private activate(): void {
    if (!payOrSource(voicePrice(this.part, this.place))) return;
    TempleLogic.sendDrumSpectrumReq(this.score + 1, ScoreOperation.ACTIVATE, this.place + 1);
    this.closeInterface();
  }

  private showSkill(): void {
    const { view, part } = this;
    view.setPage('c_state', part.star ? 0 : 1);
    view.getChild('title').text = scoreName(this.score);
    drawScoreSkill(view.getChild('Com_spectrumskill'), part, part.star);
    for (const star of STARS) {
      const row = view.getChild(`com_skill_star${star}`);
      row.setPage('c_star', star - 1);
      row.setPage('c_state', star === part.star);
      row.getChild('text_skill').text = scoreSkillText(part.index, star);
    }
  }
}
