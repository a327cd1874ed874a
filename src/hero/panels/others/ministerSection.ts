import { type RowOf, TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { Messages } from '../../../generated/proto/messages';
import { Page } from '../../../ui/framework/Page';
import { attributeLines } from '../shared/attributeLines';
import { showLastList } from './sections';

/** Number of posts at court. Each gives a power that has its own level. */
const POSTS = 5;
const ALPHA_WITHOUT_POWER = 0.35;
type PowerCell = UiOf<'Hero3/com_minister.list_minister_item'>;
type PowerRow = RowOf<typeof TemplateReader.MINISTERPOWER>;

/** Section with another player's levels in the powers of the posts at court, and the attributes that they give. */
export class HeroDetailMinisterPower extends Page<'Hero3/com_minister'> {
  constructor() {
    super('Hero3/com_minister');
  }

  /**
   * Shows the player's powers, the best one first, and the attributes `prop` that they give together. `minister` has
   * the row ids of the reached levels.
   */
  show({ minister, prop }: Messages['ProtoHero.OtherMinisterPower']): boolean {
    const powers = Object.values(minister)
      .flatMap((id) => TemplateReader.getTemplateById(TemplateReader.MINISTERPOWER, id) ?? [])
      .sort((a, b) => b.grade - a.grade || b.star - a.star || a.item - b.item);
    const highestGrade = TemplateReader.getTemplateArray(TemplateReader.MINISTERPOWER).at(-1)?.grade;
    const list = this.view.getChild('list_minister');
    list.itemRenderer = (index: number, cell: PowerCell) => {
      const power = powers.at(index);
      // The highest grade has only one level, so stars would say nothing.
      const hasStars = power?.grade !== highestGrade;
      drawPower(cell, power, hasStars);
    };
    list.numItems = POSTS;
    showLastList(this, this.view.getChild('list_text2'), attributeLines(prop));
    return powers.length > 0 || prop.length > 0;
  }
}

/** Shows the power of a post at court; a pale cell if `power` is undefined. */
function drawPower(cell: PowerCell, power: PowerRow | undefined, hasStars: boolean): void {
  const { item: post = 1, name = '', star = 0 } = power ?? {};
  cell.setPage('c_type', post - 1);
  cell.alpha = power ? 1 : ALPHA_WITHOUT_POWER;
  cell.getChild('text_name').text = name;
  cell.getChild('com_star').visible = hasStars;
  cell.getChild('com_star').setPage('c_star', star);
}
