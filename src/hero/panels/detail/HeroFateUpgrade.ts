import { guideDone } from '../../../core/guide';
import { readProps } from '../../../core/readProps';
import { timer } from '../../../engine/Timers';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { Celebration } from '../shared/Celebration';
import { propLine, skillDesc } from '../shared/fates';
import { StarBurst } from '../../../ui/widgets/StarBurst';
import type { HeroFateUpgradeData } from './fateRecords';

const STAR_FLASH_MS = 1833;
const STAR_SHOWN_MS = 2125;
const BURST_SCALE = 4;
const ACTIVATED = 0;

type Block = UiOf<'Hero3/fate_level'>;

/** Window that opens when a bond between heroes has been activated or has gained a level. */
export class HeroFateUpgrade extends Celebration<'Hero3/com_upgrade_fate'> {
  private readonly newStarBurst = new StarBurst('ani_star_new', BURST_SCALE);
  private readonly starBurst = new StarBurst('ani_star');

  constructor() {
    super('Hero3/com_upgrade_fate');
  }

  override onDisplay(record: HeroFateUpgradeData): boolean {
    super.onDisplay(record);
    this.init(record);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.newStarBurst.hide();
    this.starBurst.hide();
  }

  override closeInterfaceAndRestore(): void {
    super.closeInterfaceAndRestore();
    guideDone();
  }

  private init(record: HeroFateUpgradeData): void {
    const { view } = this;
    const { star, maxLv, lastProp, newProp, lastskillId, newskillId, openType } = record;
    const before = view.getChild('com_skill1');
    const after = view.getChild('com_skill2');
    const raised = openType !== ACTIVATED;
    view.getChild('text_name').text = record.name;
    view.setPage('c_up', raised);
    showLevel(before, lastProp, lastskillId);
    showStars(before, Math.max(star - 1, 0));
    if (raised) {
      showLevel(after, newProp, newskillId, lastProp);
      showStars(after, Math.max(star - 1, 0));
    }
    this.celebrate(view.getTransition(raised ? 'ani_up' : 'ani_up2'), view.getChild('ani_flash'));
    const block = raised ? after : before;
    const reached = raised ? star : 0;
    const stars = block.getChild('com_aniStar');
    stars.setPage('c_star', reached);
    if (star < maxLv) timer.once(STAR_FLASH_MS, this, () => this.newStarBurst.play(stars, stars.getChild('img_1')));
    timer.once(STAR_SHOWN_MS, this, () => {
      showStars(block, reached);
      if (raised) this.starBurst.play(stars, stars.getChild('img_2'));
    });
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
  block.setPage('c_style', skill ? 1 : 0);
  block.getChild('text_skill').text = skillDesc(skill);
}
