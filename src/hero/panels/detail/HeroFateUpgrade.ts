import { guideDone } from '../../../core/guide';
import { readProps } from '../../../core/readProps';
import { Callback } from '../../../engine/Callback';
import { timer } from '../../../engine/Timers';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiMovieClip } from '../../../engine/ui/UiMovieClip';
import { UiPackage } from '../../../engine/ui/UiPackage';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { propLine, skillDesc } from '../shared/fates';
import type { HeroFateUpgradeData } from './fateRecords';

const STAR_COMES = 1833;
const STAR_STANDS = 2125;
const BURST_SCALE = 4;
const ACTIVATED = 0;

type Block = UiOf<'Hero3/fate_level'>;

/** A bond between heroes has become active, or has reached its next level. */
export class HeroFateUpgrade extends QF_Window {
  private readonly view = this.m_comBase as UiOf<'Hero3/com_upgrade_fate'>;
  private readonly effects = new Map<string, UiMovieClip>();

  constructor() {
    super('Hero3', 'com_upgrade_fate', false, QF_Window.WINDOW_MASK_DEFAULT_alpha, 'full');
  }

  override onDisplay(record: HeroFateUpgradeData): boolean {
    super.onDisplay(record);
    this.init(record);
    return true;
  }

  override onHide(): void {
    super.onHide();
    timer.clearAll(this);
    for (const effect of this.effects.values()) effect.visible = false;
  }

  override closeInterfaceAndRestore(): void {
    super.closeInterfaceAndRestore();
    guideDone();
  }

  private init(record: HeroFateUpgradeData): void {
    const { view } = this;
    const { star, maxLv, lastProp, newProp, lastskillId, newskillId, openType } = record;
    const [before, after] = [view.getChild('com_skill1'), view.getChild('com_skill2')];
    const raised = openType !== ACTIVATED;
    view.getChild('text_name').text = record.name;
    view.setPage('c_up', raised ? 1 : 0);
    showLevel(before, lastProp, lastskillId);
    showStars(before, Math.max(star - 1, 0));
    if (raised) {
      showLevel(after, newProp, newskillId, lastProp);
      showStars(after, Math.max(star - 1, 0));
    }
    const flash = view.getChild('ani_flash');
    flash.setPlaySettings(0, -1, 1);
    flash.playing = true;
    this.closeAfter(view.getTransition(raised ? 'ani_up' : 'ani_up2'));
    const block = raised ? after : before;
    const reached = raised ? star : 0;
    block.getChild('com_aniStar').setPage('c_star', reached);
    if (star < maxLv) timer.once(STAR_COMES, this, this.burst, ['ani_star_new', block, 'img_1', BURST_SCALE]);
    timer.once(STAR_STANDS, this, () => {
      showStars(block, reached);
      if (raised) this.burst('ani_star', block, 'img_2', 1);
    });
  }

  /** Nobody taps the news away before it is seen. */
  private closeAfter(transition: { play(done?: Callback): void }): void {
    const area = this.view.getChild('lod_point2');
    area.offAll(this);
    this.setMaskClick(false);
    transition.play(Callback.of(this, () => {
      area.onClick(this, this.closeInterfaceAndRestore);
      this.setMaskClick(true);
    }));
  }

  private burst(name: 'ani_star' | 'ani_star_new', block: Block, at: 'img_1' | 'img_2', scale: number): void {
    const stars = block.getChild('com_aniStar');
    let effect = this.effects.get(name);
    if (!effect) {
      effect = UiPackage.create('UIAni', name) as UiMovieClip;
      effect.blendMode = 'add';
      effect.touchable = false;
      effect.setScale(scale, scale);
      this.effects.set(name, effect);
    }
    const shown = effect;
    stars.addChild(shown as never);
    const { x, y } = stars.getChild(at);
    shown.setXY(x - 0.5 * shown.width * scale, y - 0.5 * shown.height * scale);
    shown.visible = true;
    shown.setPlaySettings(0, -1, 1, -1, Callback.of(this, () => (shown.visible = false)));
    shown.playing = true;
  }
}

function showStars(block: Block, stars: number): void {
  block.getChild('com_star').setPage('c_star', stars);
}

function showLevel(block: Block, prop: string, skill: number, before?: string): void {
  const props = readProps(prop);
  const old = before === undefined ? [] : readProps(before);
  const list = block.getChild('lst_prop');
  list.itemRenderer = (index: number, line: UiOf<'Hero3/fate_prop'>) => {
    line.getChild('text_prop').text = propLine(props[index], old[index]);
    line.setPage('c_state', 1);
  };
  list.numItems = props.length;
  block.setPage('c_style', Number(skill) ? 1 : 0);
  block.getChild('text_skill').text = skillDesc(skill);
}
