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
/** Value of `openType`. */
const ACTIVATED = 0;

type LevelBlock = UiOf<'Hero3/fate_level'>;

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

  /** Shows a newly activated or raised bond. Its new star appears after the opening animation. */
  private init(record: HeroFateUpgradeData): void {
    const { view } = this;
    const { star: levelBefore, lastProp, lastskillId, newProp, newskillId } = record;
    const isRaised = record.openType !== ACTIVATED;
    view.getChild('text_name').text = record.name;
    view.setPage('c_up', isRaised);
    // A new bond has only its first level here. A raised one has the previous level here, and the new one beside it.
    const firstBlock = view.getChild('com_skill1');
    showLevel(firstBlock, lastProp, lastskillId);
    showStars(firstBlock, levelBefore);
    const newBlock = isRaised ? view.getChild('com_skill2') : firstBlock;
    if (isRaised) {
      showLevel(newBlock, newProp, newskillId, lastProp);
      showStars(newBlock, levelBefore);
    }
    // Plays the opening animation. Taps do nothing until the new star has appeared.
    this.celebrate(view.getTransition(isRaised ? 'ani_up' : 'ani_up2'), view.getChild('ani_flash'), STAR_SHOWN_MS);
    this.animateNewStar(newBlock, record);
  }

  /** Each level of a bond is a star. Adds the star of the new level after the opening animation. */
  private animateNewStar(block: LevelBlock, { star: levelBefore, maxLv, openType }: HeroFateUpgradeData): void {
    const isRaised = openType !== ACTIVATED;
    const newLevel = isRaised ? levelBefore + 1 : 1;
    const stars = block.getChild('com_aniStar');
    stars.setPage('c_star', starPage(newLevel));
    const flashBeforeStar = () => this.newStarBurst.play(stars, stars.getChild('img_1'));
    const addStar = () => {
      showStars(block, newLevel);
      if (isRaised) this.starBurst.play(stars, stars.getChild('img_2'));
    };
    if (levelBefore < maxLv) timer.once(STAR_FLASH_MS, this, flashBeforeStar);
    timer.once(STAR_SHOWN_MS, this, addStar);
  }
}

/** Page with the stars of a level. The pages count the levels from 0. */
const starPage = (level: number): number => Math.max(level - 1, 0);

function showStars(block: LevelBlock, level: number): void {
  block.getChild('com_star').setPage('c_star', starPage(level));
}

/**
 * Shows the attributes and the skill of a level. With `propBefore`, the attributes of the previous level, the increase
 * is added.
 */
function showLevel(block: LevelBlock, prop: string, skill: number, propBefore?: string): void {
  const attributes = readProps(prop);
  const attributesBefore = propBefore === undefined ? [] : readProps(propBefore);
  const list = block.getChild('lst_prop');
  list.itemRenderer = (index: number, line: UiOf<'Hero3/fate_prop'>) => {
    line.getChild('text_prop').text = propLine(attributes[index], attributesBefore[index]);
    // Coloured like a level that is in effect.
    line.setPage('c_state', true);
  };
  list.numItems = attributes.length;
  const hasSkill = !!skill;
  block.setPage('c_style', hasSkill);
  block.getChild('text_skill').text = skillDesc(skill);
}
