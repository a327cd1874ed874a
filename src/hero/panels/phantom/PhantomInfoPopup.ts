import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { StringToAttributes } from '../../../items/equipTexts';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';
import type { PhantomInfoPopupData } from './phantomRecords';

const WORN_BY_TEXT = 212141;

/** Shows the attributes and the skill of a phantom skin. */
export class PhantomInfoPopup extends QF_Window<'Common/Com_PhantomTips'> {
  constructor() {
    super('Common/Com_PhantomTips');
  }

  /** Opens the popup for the skin `record.ptId`. If `record.state` is 1, it also shows who wears the phantom card. */
  override onDisplay(record: PhantomInfoPopupData): boolean {
    const row = TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, record.ptId);
    if (!row) return false;
    super.onDisplay(record);
    const { view } = this;
    view.setPage('c_see', record.state);

    const attributes = splitList(row.prop).map(StringToAttributes);
    const list = view.getChild('lst_prop');
    list.itemRenderer = (index: number, line: UiOf<'Common/Com_PhantomTips.lst_prop_item'>) => {
      const { name, Per, base } = attributes[index];
      line.getChild('text_prop').text = name;
      // Both are texts: the fixed value and the percentage.
      line.getChild('text_value').text = base + Per;
    };
    list.numItems = attributes.length;

    view.getChild('text_limited').text = row.desc;
    view.getChild('text_name').text = row.name;
    // "kind:id"
    const [, skill] = row.skill.split(':');
    view.getChild('text_notes').text = skill ? HeroData.getSkillCommonDesc(skill, 0) : '';
    view.getChild('text_own').text = TemplateReader.getLanguageById2(WORN_BY_TEXT, record.bingHero || '--');
    ComSlot.setComSlot(view.getChild('com_icon'), `${ComSlot.PHANTOM_SKIN}:${row.id}:1`).setOnClick(false);
    return true;
  }
}
