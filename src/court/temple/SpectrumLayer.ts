import type { ComPublicData } from '../../core/ComPublicData';
import { guideDone } from '../../core/guide';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { QF_Window } from '../../ui/framework/QF_Window';
import { StarBurst } from '../../ui/widgets/StarBurst';
import { TempleData } from '../TempleData';
import { drawScoreSkill, gainLines, showNewStar, scoreIcon, scoreSkillText } from './lines';

const STAR_SOUND = 135;
const MS_BEFORE_STAR = 1991;
const TRANSITIONS = ['ani_up', 'ani_up2', 'ani_up3'] as const;

enum Kind {
  STEP,
  STAR,
  FIRST_STAR,
}

/** Shows what a new step or star of a musical score has changed. */
export class SpectrumLayer extends QF_Window<'Temple/SpectrumLayer'> {
  private lines: string[] = [];
  private isAnimationOver = false;
  private readonly burst = new StarBurst('ani_star_new', 2);

  constructor() {
    super('Temple/SpectrumLayer', { mode: 'full', autoCenter: false });
    const { view } = this;
    view
      .getChild('lst_prop2')
      .setRenderer(this, (i: number, row: UiOf<'Temple/gain_line'>) => (row.getChild('title').text = this.lines[i]));
    view.getChild('lod').onClick(this, () => this.isAnimationOver && this.closeInterface());
  }

  override onDisplay(record: ComPublicData): boolean {
    const part = TempleData.drumSpectrumDt?.dts[Number(record.param)];
    if (!part) return false;
    super.onDisplay(record);
    const { view } = this;
    const kind = record.tab as Kind;
    view.setPage('c_style', kind);
    view.getChild('ani_flash').setPlaySettings(0, -1, 1, -1);
    view.getChild('ani_flash').playing = true;
    if (kind === Kind.STEP) {
      view.getChild('lod_icon').url = view.getChild('lod_icon2').url = scoreIcon(part.index);
      view.getChild('text_ltx').text = TemplateReader.getLanguageById2(Text.SCORE_STEP, part.star, part.state - 1);
      view.getChild('text_ltx2').text = TemplateReader.getLanguageById2(Text.SCORE_STEP, part.star, part.state);
    } else {
      const describe = (name: 'com_skill' | 'com_skill2', text: 'text_skill' | 'text_skill2', star: number) => {
        drawScoreSkill(view.getChild(name), part, star, part.star - 1);
        view.getChild(text).text = scoreSkillText(part.index, star);
      };
      describe('com_skill', 'text_skill', kind === Kind.STAR ? part.star - 1 : part.star);
      if (kind === Kind.STAR) describe('com_skill2', 'text_skill2', part.star);
      const growing = view.getChild(kind === Kind.STAR ? 'com_skill2' : 'com_skill');
      timer.once(MS_BEFORE_STAR, this, () => {
        showNewStar(growing.getChild('star'), part.star, this.burst);
        QF_SoundManager.playOtherSound(STAR_SOUND);
      });
    }
    this.lines = gainLines(TempleData.drumSpectrumDt!.upPropArr);
    TempleData.drumSpectrumDt!.upPropArr = [];
    view.getChild('lst_prop2').numItems = this.lines.length;
    this.isAnimationOver = false;
    view.getTransition(TRANSITIONS[kind]).play(Callback.of(null, () => (this.isAnimationOver = true)));
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
    return true;
  }

  override onHide(): void {
    super.onHide();
    timer.clearAll(this);
    this.burst.hide();
    this.view.getChild('lst_prop2').numItems = 0;
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
  }
}
