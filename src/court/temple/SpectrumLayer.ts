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
import { DrumSpectrumPartDt } from '../DrumSpectrumDt';
import { TempleData } from '../TempleData';
import { drawScoreSkill, gainLines, showNewStar, scoreIcon, scoreSkillText } from './lines';

const STAR_SOUND = 135;
const MS_BEFORE_FLASH = 1700;
const MS_BEFORE_STAR = 1991;
const TRANSITIONS = ['ani_up', 'ani_up2', 'ani_up3'] as const;
/** Names of the children that show the skill before and after a new star. The first star only uses the first ones. */
const FIRST_PLACE = { icon: 'com_skill', text: 'text_skill' } as const;
const SECOND_PLACE = { icon: 'com_skill2', text: 'text_skill2' } as const;

/** What the player has reached. */
enum Kind {
  STEP,
  STAR,
  FIRST_STAR,
}

/** Shows what a new step or star of a musical score has changed. */
export class SpectrumLayer extends QF_Window<'Temple/SpectrumLayer'> {
  private lines: string[] = [];
  /** Whether a tap closes the window: after the animation, and when the new star has appeared. */
  private canClose = false;
  /** The flash that announces a new star, and the one with which it appears. */
  private readonly flash = new StarBurst('ani_star_new', 4);
  private readonly burst = new StarBurst('ani_star');

  constructor() {
    super('Temple/SpectrumLayer', { mode: 'full', autoCenter: false });
    const { view } = this;
    view
      .getChild('lst_prop2')
      .setRenderer(this, (i: number, row: UiOf<'Temple/gain_line'>) => (row.getChild('title').text = this.lines[i]));
    view.getChild('lod').onClick(this, () => this.canClose && this.closeInterface());
  }

  /** Shows the new step or star (`record.tab`) of the score `record.param` with the attributes that it brings. */
  override onDisplay(record: ComPublicData): boolean {
    const score = TempleData.drumSpectrumDt?.dts[Number(record.param)];
    if (!score) return false;
    super.onDisplay(record);
    const { view } = this;
    const kind = record.tab as Kind;
    view.setPage('c_style', kind);
    view.getChild('ani_flash').playOnce();
    this.allowClosing(false);
    const allowClosing = Callback.of(this, this.allowClosing, [true]);
    view.getTransition(TRANSITIONS[kind]).play(kind === Kind.STEP ? allowClosing : undefined);
    if (kind === Kind.STEP) this.showStep(score);
    else this.showStar(score, kind === Kind.FIRST_STAR);
    this.showGains();
    // Ends the tutorial step that has led the player here.
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
    return true;
  }

  private allowClosing(isAllowed: boolean): void {
    this.canClose = isAllowed;
    this.view.getChild('text_close').visible = isAllowed;
  }

  /** Shows the previous and the new step. */
  private showStep({ index, star, state: step }: DrumSpectrumPartDt): void {
    const { view } = this;
    view.getChild('lod_icon').url = view.getChild('lod_icon2').url = scoreIcon(index);
    view.getChild('text_ltx').text = TemplateReader.getLanguageById2(Text.SCORE_STEP, star, step - 1);
    view.getChild('text_ltx2').text = TemplateReader.getLanguageById2(Text.SCORE_STEP, star, step);
  }

  /** Shows the skill before and after the new star. The first star brings the skill, which is then shown alone. */
  private showStar(score: DrumSpectrumPartDt, isFirstStar: boolean): void {
    const { star: newStar } = score;
    const newPlace = isFirstStar ? FIRST_PLACE : SECOND_PLACE;
    if (!isFirstStar) this.describeSkill(FIRST_PLACE, score, newStar - 1);
    this.describeSkill(newPlace, score, newStar);
    const stars = this.view.getChild(newPlace.icon).getChild('star');
    timer.once(MS_BEFORE_FLASH, this, () => this.flash.play(stars, placeOfStar(stars, newStar)));
    timer.once(MS_BEFORE_STAR, this, () => {
      showNewStar(stars, newStar, this.burst);
      this.allowClosing(true);
      QF_SoundManager.playOtherSound(STAR_SOUND);
    });
  }

  /** Shows the skill that the score has at `star`. The new star is left out: it appears later with an effect. */
  private describeSkill(
    { icon, text }: typeof FIRST_PLACE | typeof SECOND_PLACE,
    score: DrumSpectrumPartDt,
    star: number,
  ): void {
    const previousStar = score.star - 1;
    drawScoreSkill(this.view.getChild(icon), score, star, previousStar);
    this.view.getChild(text).text = scoreSkillText(score.index, star);
  }

  private showGains(): void {
    const scores = TempleData.drumSpectrumDt!;
    this.lines = gainLines(scores.upPropArr);
    // Each gain is shown only once.
    scores.upPropArr = [];
    this.view.getChild('lst_prop2').numItems = this.lines.length;
  }

  override onHide(): void {
    super.onHide();
    timer.clearAll(this);
    this.flash.hide();
    this.burst.hide();
    this.view.getChild('lst_prop2').numItems = 0;
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
  }
}

/** Where the last star will be once there are `count` stars. They stand side by side in the middle of `stars`. */
function placeOfStar(stars: UiOf<'Temple/score_stars'>, count: number): { x: number; y: number } {
  const starWidth = stars.getChild('lod_s1').width;
  return { x: stars.width / 2 + ((count - 1) * starWidth) / 2, y: stars.height / 2 };
}
